#pragma once

#include <array>
#include <cstdint>
#include <map>

#include "Classes/GameLogic/Hero.h"

namespace Halvorn::Data {

struct HeroesState {
  // Of special training, by hero: what it offers until he takes it over, and the values that it leaves alone.
  std::map<uint64_t, std::array<uint8_t, 5>> specialTrainingOffers;
  std::map<uint64_t, std::array<bool, 5>> specialTrainingLocks;

  // The acupoint that is opened next, and what all of them give.
  uint16_t iAcupointID = 1, iAcupointGroupID = 1, iAcupointLuck = 0;
  std::array<int32_t, 20> iAcupointProp{};
};
inline HeroesState g_heroes;

}  // namespace Halvorn::Data
