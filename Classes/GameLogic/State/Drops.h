#pragma once

#include <cstdint>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

namespace Halvorn::Data {

// What the last drop message gave, as owned by the player now, with how many of it were new.
struct DroppedItem {
  CItem* item;
  uint32_t count;
};
struct DropState {
  std::vector<DroppedItem> DropItem;
  std::vector<CEquip*> DropEquip;
  std::vector<CSkill*> DropSkill;
  std::vector<CHero*> DropHero;

  // Money that came with the last award; the reward popup takes it over.
  struct Money {
    int32_t kind;  // ThingKind::Honour, Silver or Ingots
    int64_t amount;
  };
  std::vector<Money> ChallengeRewardVector;
};
inline DropState g_drops;

}  // namespace Halvorn::Data
