#pragma once

#include <array>
#include <cstdint>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

struct SkillsState {
  bool bRevTS = false;    // drops belong to an exploration
  bool bEveryTS = false;  // the last drop message carried something

  std::array<uint16_t, 7> chapterHasBattled{};  // heart-demon and rush-river chapters: attempts
  GameNet::_SReincarnationInfo pReincarnationInfo{.level = 0,
                                                  .properties = {},
                                                  .spiritLevel = 1,
                                                  .stagesCleared = 0,
                                                  .spiritExperience = 0,
                                                  .resets = 0,
                                                  .draws = 0,
                                                  .highestStage = 0};
};
inline SkillsState g_skills;

}  // namespace Halvorn::Data
