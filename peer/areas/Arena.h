#pragma once

#include <vector>

#include "peer/Shops.h"

namespace peer {

// A role's state in the arena.
struct Arena {
  static constexpr const char* kName = "arena";

  uint32_t rank = 0;    // 0 before the role has first looked at the arena
  int64_t paidDay = 0;  // day of the last reward for the rank, in days since 1970

  // Today's purchases of arena energy and of stamina.
  uint8_t purchases = 0, staminaPurchases = 0;
  uint32_t bought = 0;  // arena energy that was bought, and may be used already; see renewAttempts

  // The honour shop.
  std::vector<Offer> offers;
  int refreshes = 0;  // number of times that the player has paid today for other goods

  uint8_t looks = 0;  // how often the list of opponents was sent; counted until the reward for the guided duel
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Arena, rank, purchases, staminaPurchases, bought, paidDay, offers,
                                              refreshes, looks)
};

}  // namespace peer
