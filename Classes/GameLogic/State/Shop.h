#pragma once

#include <cstdint>

namespace Halvorn::Data {

// Draws, with which the player recruits heroes, and the mall.
struct ShopState {
  int32_t SilverPointCoolTime = 0;  // seconds until the next silver draw
  int32_t GoldPointCoolTime = 0;    // seconds until a free ingot draw
  int32_t TenDrawsCoolTime = 0;     // seconds until ten draws are cheaper

  // Whether the player has used his free draw since the login. GoldPointCoolTime is then only an estimate: the next
  // free draw comes with the server's next day, and no message says when that begins. So the screens show "tomorrow"
  // instead.
  bool isFreeDrawTomorrow = false;

  // The mall changes its goods at fixed times of the day. This is the index of the next of these times.
  uint8_t shopRefreshIndex = 0;
};
inline ShopState g_shop;

}  // namespace Halvorn::Data
