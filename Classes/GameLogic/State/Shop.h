#pragma once

#include <cstdint>

namespace Halvorn::Data {

// Draws of new heroes, and the mall.
struct ShopState {
  // Seconds until the player can draw for silver again, until a draw for ingots is free, and until ten draws for ingots
  // are cheaper.
  int32_t SilverPointCoolTime = 0;
  int32_t GoldPointCoolTime = 0;
  int32_t TenDrawsCoolTime = 0;

  // The player has used the free draw since the login. The next one comes with the server's next day, but no message
  // says when that begins. So screens show "tomorrow" instead of `GoldPointCoolTime`.
  bool isFreeDrawTomorrow = false;

  // The mall changes its goods at fixed times of the day. This is the index of the next one.
  uint8_t shopRefreshIndex = 0;
};
inline ShopState g_shop;

}  // namespace Halvorn::Data
