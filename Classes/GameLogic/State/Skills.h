#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

// Exploration, feeding of skills, and cultivation: trials, heart methods and reincarnation.
struct SkillsState {
  // --- Skills

  int32_t iTSCDTime = 0;  // seconds until the next exploration

  // Feeding: one skill gains experience and consumes others, at most eight. These are their unique ids.
  uint64_t NowUpSkillUID = 0;
  std::vector<uint64_t> EatedSkillVector;

  // If SkillEnterLabel is 1, the page that feeds skills opens with the skill whose unique id is qwSkillGradeID. No
  // screen sets these fields yet.
  uint8_t SkillEnterLabel = 0;
  uint64_t qwSkillGradeID = 0;

  // --- Cultivation

  // The player's progress in the trials, which are chapters of five bosses. Indexed by number of the trial - 1.
  std::array<uint16_t, 7> chapterHasBattled{};    // attempts left today
  std::array<uint32_t, 7> chapterMaxIdBattled{};  // next boss, 1 to 5; 6 after all

  // Experience that the player can give to any heart method.
  int32_t mPlayerSoulMethodExp = 0;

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
