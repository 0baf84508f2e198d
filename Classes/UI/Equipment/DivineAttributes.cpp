#include "Classes/UI/Equipment/DivineAttributes.h"

#include <algorithm>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"

namespace Halvorn {
namespace {

// Returns the effect of a stage, such as "暴击伤害 +5%".
std::string effectOf(const _SArtifactBasedata& stage) {
  // Each property has a text. Its id is the number of the property plus an offset. From 35 on, the offset is higher.
  constexpr uint32_t kOffset = 726, kHigherOffset = 1108, kFirstWithHigherOffset = 35;
  const auto property = static_cast<uint32_t>(stage.property);
  const uint32_t offset = property < kFirstWithHigherOffset ? kOffset : kHigherOffset;
  const uint32_t textId = property + offset;
  const float percent = static_cast<float>(stage.value) / 100;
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
  constexpr uint32_t kEffectAndEnhancement = 625;
  const _SArtifactBasedata* first = findDivineStage(stageIds[0]);
  const _SArtifactBasedata* second = findDivineStage(stageIds[1]);
  if (!first) return "";

  std::string effect = effectOf(*first);
  int32_t requiredEnhancement = std::max(1, first->requiredLevel);
  if (second) {
    effect = formatText("%s，%s", effect, effectOf(*second));
    requiredEnhancement = std::max(requiredEnhancement, second->requiredLevel);
  }
  return gameText(kEffectAndEnhancement, effect, requiredEnhancement);
}

// --- Experience ---

namespace {

// Returns the total experience that a piece has received when it reaches a stage.
int32_t experienceAtStage(const Data::CEquip& piece, const _SArtifactBasedata& stage) {
  if (!hasTwoDivineAttributes(piece)) return stage.totalExperience;

  // The table only has the values for pieces with one attribute. With two, the stages begin at 1, 2, 5, 11, 20 etc.
  const int32_t level = stage.level;
  if (level <= 2) return std::max(level, 0);
  return (level - 1) * (3 * level - 6) / 2 + 2;
}

}  // namespace

int32_t experienceToNextDivineStage(const Data::CEquip& piece) {
  const _SArtifactBasedata* stage = findDivineStage(piece.divine[0]);
  const bool hasNextStage = stage && stage->next > 0;
  if (!hasNextStage) return 0;
  if (!hasTwoDivineAttributes(piece)) return stage->experience;
  return std::max(1, 3 * (stage->level - 1));
}

int32_t divineFeedingValue(const Data::CEquip& piece) {
  constexpr int32_t kForSecondAttribute = 9;
  const _SArtifactBasedata* stage = findDivineStage(piece.divine[0]);
  if (!stage) return 0;
  const int32_t received = experienceAtStage(piece, *stage) + piece.divineExperience;
  return hasTwoDivineAttributes(piece) ? received + kForSecondAttribute : received;
}

int32_t missingDivineExperience(const Data::CEquip& piece) {
  // This limit prevents an endless loop if the stages of a damaged table form a circle.
  constexpr int kMaxStages = 100;
  const _SArtifactBasedata* stage = findDivineStage(piece.divine[0]);
  if (!stage) return 0;

  const _SArtifactBasedata* highest = stage;
  for (int i = 0; i < kMaxStages; ++i) {
    const _SArtifactBasedata* next = findDivineStage(highest->next);
    if (!next) break;
    highest = next;
  }
  return experienceAtStage(piece, *highest) - experienceAtStage(piece, *stage) - piece.divineExperience;
}

}  // namespace Halvorn
