#pragma once

#include <cstdint>

namespace Halvorn::Data {

struct ShopState {
  int32_t SilverPointCoolTime = 0, GoldPointCoolTime = 0;  // seconds until a free draw
  uint32_t drawn = 0;                                      // the kind of draw that was asked for last
  bool buysStamina = false;                                // the purchase that waits for its answer
  uint8_t shopRefreshIndex = 0;                            // which of the mall's times comes next
};
inline ShopState g_shop;

}  // namespace Halvorn::Data
