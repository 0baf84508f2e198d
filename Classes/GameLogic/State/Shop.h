#pragma once

#include <cstdint>

namespace Halvorn::Data {

struct ShopState {
  int32_t SilverPointCoolTime = 0, GoldPointCoolTime = 0;  // seconds until a free draw
  int32_t TenDrawsCoolTime = 0;                            // until ten at once are cheaper again
  // The last free one was drawn after the login: no message tells how long the servers' day still is.
  bool isFreeDrawTomorrow = false;
  uint8_t shopRefreshIndex = 0;  // which of the mall's times comes next
};
inline ShopState g_shop;

}  // namespace Halvorn::Data
