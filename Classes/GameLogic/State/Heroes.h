#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "Classes/GameLogic/Hero.h"

namespace Halvorn::Data {

// Special training, and the acupoints of the lead hero.
struct HeroesState {
  // --- Special training, by the partner's unique id

  // New values of five properties that the player has neither accepted nor declined yet.
  std::map<uint64_t, std::array<uint8_t, 5>> specialTrainingOffers;
  // Locks of the five properties. The next offer keeps the value of each locked one.
  std::map<uint64_t, std::array<bool, 5>> specialTrainingLocks;

  // --- Acupoints: points on the lead hero's body that add properties once they are open

  uint16_t iAcupointID = 1;       // next acupoint to open
  uint16_t iAcupointGroupID = 1;  // highest open meridian (group)
  // Grows with each failed attempt to open an acupoint. When it is full, the next attempt succeeds.
  uint16_t iAcupointLuck = 0;
  // Sum of the bonuses of all open acupoints, indexed by EHeroProperty.
  std::array<int32_t, 20> iAcupointProp{};
};
inline HeroesState g_heroes;

}  // namespace Halvorn::Data
