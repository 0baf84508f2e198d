#pragma once

#include <cstdint>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

namespace Halvorn::Data {

// Items that the player has received, and the pile to which they were added.
struct DroppedItem {
  CItem* item;     // the pile
  uint32_t count;  // number of new items
};

// Rewards that a screen still has to show.
struct DropState {
  // The player's objects that the last drop message has added. PlayerNumbers::lastDrops has the records of this
  // message.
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
