#pragma once

#include <vector>

#include "peer/Shops.h"

namespace peer {

// A role's state in the arena.
struct Arena {
  static constexpr const char* kName = "arena";

  uint32_t rank = 0;    // 0 until the player opens the arena for the first time
  int64_t paidDay = 0;  // day of the last reward for the rank, in days since 1970

  uint8_t purchases = 0;         // today's purchases of arena energy
  uint8_t staminaPurchases = 0;  // today's purchases of stamina
  // Bought points of arena energy. When a new day begins, renewAttempts() subtracts those that the player has used.
  uint32_t bought = 0;

  std::vector<Offer> offers;  // today's goods in the honour shop; empty until the player opens it
  int refreshes = 0;          // today's restocks for ingots

  // Number of times that the client of a beginner has requested the list of opponents, at most 2. The second request
  // shows that the player has fought the duel of the beginner's guide, and he gets the reward for it.
  uint8_t looks = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Arena, rank, purchases, staminaPurchases, bought, paidDay, offers,
                                              refreshes, looks)
};

}  // namespace peer
