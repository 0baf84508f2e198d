#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "Classes/GameLogic/Hero.h"

namespace Halvorn::Data {

// Special training, and the acupoints of the lead hero.
struct HeroesState {
  // Special training offers a partner new values of five properties. Both maps are by the hero's unique id.
  std::map<uint64_t, std::array<uint8_t, 5>> specialTrainingOffers;  // until the player accepts or declines the offer
  std::map<uint64_t, std::array<bool, 5>> specialTrainingLocks;      // true for values that the next offer must keep

  uint16_t iAcupointID = 1;                 // next acupoint to open
  uint16_t iAcupointGroupID = 1;            // highest open group of acupoints (meridian)
  uint16_t iAcupointLuck = 0;               // grows with each failure; the next try succeeds when it is high enough
  std::array<int32_t, 20> iAcupointProp{};  // what the open acupoints add to each property
};
inline HeroesState g_heroes;

}  // namespace Halvorn::Data
