#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// Exploration, feeding of skills, and cultivation: trials, heart methods and reincarnation.
struct SkillsState {
  // --- Skills
  int32_t iTSCDTime = 0;  // seconds until the heroes can explore again

  // Unique ids of the skill that the player feeds, and of the skills that it will consume, at most eight.
  uint64_t NowUpSkillUID = 0;
  std::vector<uint64_t> EatedSkillVector;

  // A screen can set these fields before it opens the page that feeds skills. With label 1, the page begins with the
  // skill of this unique id. No screen does so yet.
  uint8_t SkillEnterLabel = 0;
  uint64_t qwSkillGradeID = 0;

  // --- Cultivation
  // By trial - 1. Trials 1 to 3 are the ventures, and 4 to 7 the heart demons.
  std::array<uint16_t, 7> chapterHasBattled{};    // attempts left today
  std::array<uint32_t, 7> chapterMaxIdBattled{};  // next boss, 1 to 5; 6 if all are beaten

  int32_t mPlayerSoulMethodExp = 0;  // stored, for any heart method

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
