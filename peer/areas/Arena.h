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
  // Arena energy that the player has bought. It can include energy that he has already used: renewAttempts corrects
  // this at the beginning of the next day.
  uint32_t bought = 0;

  std::vector<Offer> offers;  // today's goods in the honour shop
  int refreshes = 0;          // number of times that the player has paid today for other goods

  // Number of times that the player has requested his opponents. It is only counted until he receives the reward for
  // the duel of the beginner's guide.
  uint8_t looks = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Arena, rank, purchases, staminaPurchases, bought, paidDay, offers,
                                              refreshes, looks)
};

}  // namespace peer
