#pragma once

#include <cstdint>

namespace Halvorn::Data {

struct ShopState {
  int32_t SilverPointCoolTime = 0, GoldPointCoolTime = 0;  // seconds until a free draw
  int32_t iChargeLink = 1;
};
inline ShopState g_shop;

}  // namespace Halvorn::Data
