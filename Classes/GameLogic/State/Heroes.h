#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <vector>

#include "Classes/GameLogic/Hero.h"

namespace Halvorn::Data {

struct HeroesState {
  // Whom the pages are about: who opens one fills it in. A hero may be gone when it is read: GetHero(uid).
  struct Chosen {
    uint64_t uid = 0;
    int tab = 0;  // of the training base
  } chosen;
  struct Transfer {
    uint64_t receiver = 0;
    std::vector<uint64_t> material;  // those who give him their strength
  } transfer;
  // What the picker picks for: `chosen`, `transfer`, or a place of the lineup.
  struct Picking {
    enum For { Training, Receiver, Material, Lineup } purpose = Training;
    int place = 0;
  } picking;

  // Of special training, by hero: what it offers until he takes it over, and the values that it leaves alone.
  std::map<uint64_t, std::array<uint8_t, 5>> enhancementOffers;
  std::map<uint64_t, std::array<bool, 5>> enhancementLocks;

  // The acupoint that is opened next, and what all of them give.
  uint16_t iAcupointID = 1, iAcupointGroupID = 1, iAcupointLuck = 0;
  std::array<int32_t, 20> iAcupointProp{};
};
inline HeroesState g_heroes;

}  // namespace Halvorn::Data
