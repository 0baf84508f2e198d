#pragma once

#include <cstdint>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

namespace Halvorn::Data {

// Items from a drop, and the player's pile that they have joined.
struct DroppedItem {
  CItem* item;
  uint32_t count;  // of the new items
};

// The objects from the last drop message, as the player owns them now. (PlayerNumbers::lastDrops has the message's
// records.)
struct DropState {
  std::vector<DroppedItem> DropItem;
  std::vector<CEquip*> DropEquip;
  std::vector<CSkill*> DropSkill;
  std::vector<CHero*> DropHero;

  // An amount of a currency.
  struct Money {
    int32_t kind;  // a ThingKind
    int64_t amount;
  };
  // Currencies from the last reward. The reward popup shows and clears them.
  std::vector<Money> ChallengeRewardVector;
};
inline DropState g_drops;

}  // namespace Halvorn::Data
