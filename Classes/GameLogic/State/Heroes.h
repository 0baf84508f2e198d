#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "Classes/GameLogic/Hero.h"

namespace Halvorn::Data {

// Special training, and the acupoints of the lead hero.
struct HeroesState {
  // --- Special training, by the partner's unique id
  // New values of five properties, until the player accepts or declines them.
  std::map<uint64_t, std::array<uint8_t, 5>> specialTrainingOffers;
  // True for values that the next offer must keep.
  std::map<uint64_t, std::array<bool, 5>> specialTrainingLocks;

  // --- Acupoints
  uint16_t iAcupointID = 1;       // next acupoint to open
  uint16_t iAcupointGroupID = 1;  // highest open group (meridian)
  // Grows each time an acupoint fails to open. When it is full, the next try succeeds.
  uint16_t iAcupointLuck = 0;
  std::array<int32_t, 20> iAcupointProp{};  // gained properties
};
inline HeroesState g_heroes;

}  // namespace Halvorn::Data
