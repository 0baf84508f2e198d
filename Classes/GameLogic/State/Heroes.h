#pragma once

#include <array>

#include "Classes/GameLogic/Hero.h"

namespace Halvorn::Data {

struct HeroesState {
  std::array<float, kHeroProperties> originalProps{};  // before a change that is to be reported
};
inline HeroesState g_heroes;

}  // namespace Halvorn::Data
