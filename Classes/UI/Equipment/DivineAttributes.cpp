#include "Classes/UI/Equipment/DivineAttributes.h"

#include <algorithm>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"

namespace Halvorn {
namespace {

// Returns the effect of a stage, such as "暴击伤害 +5%".
std::string effectOf(const _SArtifactBasedata& stage) {
  // The string table has these texts in two ranges: for the properties below 35, and for those from 35 on.
  constexpr uint32_t kSecondRange = 35;
  constexpr uint32_t kTextOfProperty0 = 726, kTextOfProperty35 = 1143;
  const auto property = static_cast<uint32_t>(stage.property);
  const bool isInFirstRange = property < kSecondRange;
  const uint32_t textId = isInFirstRange ? kTextOfProperty0 + property : kTextOfProperty35 + (property - kSecondRange);
  const float percent = static_cast<float>(stage.value) / 100;  // the table has hundredths
  return gameText(textId, percent);
}

}  // namespace

const _SArtifactBasedata* findDivineStage(int32_t stageId) {
  return stageId > 0 ? tables().artifactBasedata.GetSArtifactBasedataByID(stageId) : nullptr;
}

std::string divineDescription(uint16_t stageId) {
  const _SArtifactBasedata* stage = findDivineStage(stageId);
  return stage ? stage->text : "";
}

std::string divineEffect(const std::array<uint16_t, 2>& stageIds) {
  constexpr uint32_t kEffectAndCondition = 625;
  constexpr int32_t kLowestShownEnhancement = 1;  // also shown if a stage requires no enhancement
  const _SArtifactBasedata* first = findDivineStage(stageIds[0]);
  const _SArtifactBasedata* second = findDivineStage(stageIds[1]);
  if (!first) return "";

  std::string effect = effectOf(*first);
  int32_t requiredEnhancement = std::max(kLowestShownEnhancement, first->requiredLevel);
  if (second) {
    effect = formatText("%s，%s", effect, effectOf(*second));
    requiredEnhancement = std::max(requiredEnhancement, second->requiredLevel);
  }
  return gameText(kEffectAndCondition, effect, requiredEnhancement);
}

// --- Experience ---
//
// The table has the experience for each stage, but only for pieces with one attribute. For pieces with two attributes,
// these functions compute the experience from the level of the stage. The server computes the same numbers.

namespace {

// Returns the experience that a piece with two attributes needs to get from a stage with this level to the next one.
int32_t experienceWithTwoAttributes(int32_t stageLevel) { return std::max(1, 3 * (stageLevel - 1)); }

// Returns the total experience that a piece has when it reaches a stage.
int32_t experienceAtStage(const Data::CEquip& piece, const _SArtifactBasedata& stage) {
  if (!hasTwoDivineAttributes(piece)) return stage.totalExperience;

  // The sum begins with level 0, because a piece is already worth a point at the first stage.
  int32_t experience = 0;
  for (int32_t level = 0; level < stage.level; ++level) {
    experience += experienceWithTwoAttributes(level);
  }
  return experience;
}

}  // namespace

int32_t experienceToNextDivineStage(const Data::CEquip& piece) {
  const _SArtifactBasedata* stage = findDivineStage(piece.divine[0]);
  const bool hasNextStage = stage && stage->next > 0;
  if (!hasNextStage) return 0;
  return hasTwoDivineAttributes(piece) ? experienceWithTwoAttributes(stage->level) : stage->experience;
}

int32_t divineFeedingValue(const Data::CEquip& piece) {
  constexpr int32_t kForSecondAttribute = 9;
  const _SArtifactBasedata* stage = findDivineStage(piece.divine[0]);
  if (!stage) return 0;
  const int32_t ownExperience = experienceAtStage(piece, *stage) + piece.divineExperience;
  return hasTwoDivineAttributes(piece) ? ownExperience + kForSecondAttribute : ownExperience;
}

int32_t missingDivineExperience(const Data::CEquip& piece) {
  constexpr int kMaxSteps = 100;  // ends the loop if a damaged table has a circle of stages
  const _SArtifactBasedata* stage = findDivineStage(piece.divine[0]);
  if (!stage) return 0;

  const _SArtifactBasedata* highest = stage;
  for (int i = 0; i < kMaxSteps; ++i) {
    const _SArtifactBasedata* next = findDivineStage(highest->next);
    if (!next) break;
    highest = next;
  }
  return experienceAtStage(piece, *highest) - experienceAtStage(piece, *stage) - piece.divineExperience;
}

}  // namespace Halvorn
