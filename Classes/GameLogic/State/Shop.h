#pragma once

#include <cstdint>

namespace Halvorn::Data {

// Draws of new heroes, and the mall.
struct ShopState {
  int32_t SilverPointCoolTime = 0;  // seconds until the next draw for silver
  int32_t GoldPointCoolTime = 0;    // seconds until the next free draw for ingots
  int32_t TenDrawsCoolTime = 0;     // seconds until ten draws for ingots are cheaper again

  // The player has used the free draw since the login. The next one comes with the server's next day, but no message
  // says when that begins. So screens show "tomorrow" instead of `GoldPointCoolTime`.
  bool isFreeDrawTomorrow = false;

  uint8_t shopRefreshIndex = 0;  // next one of the times of day at which the mall changes its goods
};
inline ShopState g_shop;

}  // namespace Halvorn::Data
