#include "Classes/UI/Skills/Reincarnation.h"

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Skills.h"

namespace Halvorn::Reincarnation {
namespace {

const GameNet::_SReincarnationInfo& info() { return Data::g_skills.pReincarnationInfo; }
const PrimordialSpiritData& spiritTable() { return tables().primordialSpiritData; }

}  // namespace

// --- Stages ---

int difficulty() {
  constexpr int kHighestDifficulty = 2;
  const bool isReborn = info().level > 0;
  const auto* lastRebirth = isReborn ? spiritTable().getReincarnationDataByLevel(info().level) : nullptr;
  const bool isValid = lastRebirth && lastRebirth->difficulty <= kHighestDifficulty;
  return isValid ? lastRebirth->difficulty : 0;
}

int wonStages() { return info().stagesCleared; }

int stageId(int number) { return number + kStages * difficulty(); }

const _ReincarnationGuanKaConfig* findStage(int number) {
  return tables().reincarnationGuanKaData.getReincarnationGuanKaConfigById(stageId(number));
}

bool isBattlePending() {
  return Data::g_battle.isReinBattleBegin || Data::g_battle.queue.isDue<Data::ReincarnationBattle>();
}

// --- Rebirths ---

const _ReincarnationData* findNextRebirth() {
  const int level = info().level + 1;
  const int lastLevel = static_cast<int>(spiritTable().reincarnations.size());
  return level <= lastLevel ? spiritTable().getReincarnationDataByLevel(level) : nullptr;
}

bool canSpiritRise() {
  const _ReincarnationData* nextRebirth = findNextRebirth();
  return nextRebirth && info().spiritLevel < nextRebirth->spiritLevel;
}

// --- Properties ---

const _RandomPropertyData* property(size_t slot) {
  const int propertyId = info().properties[slot];
  return propertyId > 0 ? tables().reincarnationGuanKaData.getRandomPropertyDataById(propertyId) : nullptr;
}

}  // namespace Halvorn::Reincarnation
