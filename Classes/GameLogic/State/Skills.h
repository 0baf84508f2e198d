#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "Classes/GameLogic/Records.h"

namespace Halvorn::Data {

struct SkillsState {
  // --- Skills
  int32_t iTSCDTime = 0;  // seconds until the heroes have rested from exploring

  uint64_t NowUpSkillUID = 0;              // the skill that is being fed
  std::vector<uint64_t> EatedSkillVector;  // and its food, at most eight
  // Who opens the upgrade page with a skill to be fed sets label 1, and the skill.
  uint8_t SkillEnterLabel = 0;
  uint64_t qwSkillGradeID = 0;

  // --- Cultivation
  // By heart-demon and rush-river chapter: attempts that are left today, and the next stage, from 1; 6 when all are
  // beaten.
  std::array<uint16_t, 7> chapterHasBattled{};
  std::array<uint32_t, 7> chapterMaxIdBattled{};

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
