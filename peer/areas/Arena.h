#pragma once

#include <vector>

#include "peer/Shops.h"

namespace peer {

// A player's place in the arena, which tasks ask for, too.
struct Arena {
  static constexpr const char* kName = "arena";
  uint32_t rank = 0;                            // 0: not in the arena yet
  uint8_t purchases = 0, staminaPurchases = 0;  // today
  uint32_t bought = 0;                          // attempts, of which some may be used
  int64_t paidDay = 0;                          // the last one whose award has come; since 1970
  std::vector<Offer> offers;
  int refreshes = 0;
  uint8_t looks = 0;  // at the rivals, up to the one after a beginner's guided duel
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Arena, rank, purchases, staminaPurchases, bought, paidDay, offers,
                                              refreshes, looks)
};

}  // namespace peer
