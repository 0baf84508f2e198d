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
  const _ReincarnationData* lastRebirth = findLastRebirth();
  const bool isValid = lastRebirth && lastRebirth->difficulty <= kHighestDifficulty;
  return isValid ? lastRebirth->difficulty : 0;
}

int wonStages() { return info().stagesCleared; }

int stageId(int number) { return kStages * difficulty() + number; }

const _ReincarnationGuanKaConfig* findStage(int number) {
  return tables().reincarnationGuanKaData.getReincarnationGuanKaConfigById(stageId(number));
}

bool isBattlePending() {
  // This flag is set from the request for the battle until the next playback ends. By then, the queue can have given
  // the battle up, although its record may still arrive.
  const bool isRequested = Data::g_battle.isReinBattleBegin;
  return isRequested || Data::g_battle.queue.isDue<Data::ReincarnationBattle>();
}

// --- Rebirths ---

const _ReincarnationData* findLastRebirth() {
  const int rebirths = info().level;
  return rebirths > 0 ? spiritTable().getReincarnationDataByLevel(rebirths) : nullptr;
}

const _ReincarnationData* findNextRebirth() {
  const int nextRebirth = info().level + 1;
  const int rebirthsInTable = static_cast<int>(spiritTable().reincarnations.size());
  return nextRebirth <= rebirthsInTable ? spiritTable().getReincarnationDataByLevel(nextRebirth) : nullptr;
}

bool canSpiritRise() {
  const _ReincarnationData* nextRebirth = findNextRebirth();
  return nextRebirth && info().spiritLevel < nextRebirth->spiritLevel;
}

// --- Properties ---

const _RandomPropertyData* findDrawnProperty(size_t slot) {
  const int propertyId = info().properties[slot];
  return propertyId > 0 ? tables().reincarnationGuanKaData.getRandomPropertyDataById(propertyId) : nullptr;
}

}  // namespace Halvorn::Reincarnation
