#pragma once

#include <vector>

#include "peer/Shops.h"

namespace peer {

// A player's place in the arena, which tasks ask for, too.
struct Arena {
  static constexpr const char* kName = "arena";
  uint32_t rank = 0;                            // 0: not in the arena yet
  uint8_t purchases = 0, staminaPurchases = 0;  // today
  bool isPaid = false;                          // today
  std::vector<Offer> goods;
  int refreshes = 0;
  uint8_t looks = 0;  // at the rivals, up to the one after a beginner's guided duel
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Arena, rank, purchases, staminaPurchases, isPaid, goods, refreshes, looks)
};

}  // namespace peer
