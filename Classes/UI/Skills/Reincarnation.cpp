/*
 * Derives the state of the reincarnation from the server's progress record, the tables and the
 * battle queue, and keeps no state of its own. The number of rebirths selects the row of the last
 * rebirth, whose difficulty in turn selects the range of stage ids.
 */
#include "Classes/UI/Skills/Reincarnation.h"

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Skills.h"

namespace Halvorn::Reincarnation {
namespace {

const PrimordialSpiritData& spiritTable() { return tables().primordialSpiritData; }

}  // namespace

const GameNet::_SReincarnationInfo& progress() { return Data::g_skills.pReincarnationInfo; }

// --- Stages ---

int difficulty() {
  constexpr int kHighestDifficulty = 2;
  const _ReincarnationData* lastRebirth = findLastRebirth();
  // Without a rebirth, or with a difficulty above 2 in the row, the result is 0.
  const bool isValid = lastRebirth && lastRebirth->difficulty <= kHighestDifficulty;
  return isValid ? lastRebirth->difficulty : 0;
}

int wonStages() { return progress().stagesCleared; }

// Each difficulty takes 12 consecutive ids: stage 5 of difficulty 2 has the id 12 * 2 + 5 = 29.
int stageId(int number) { return kStages * difficulty() + number; }

const _ReincarnationGuanKaConfig* findStage(int number) {
  return tables().reincarnationGuanKaData.getReincarnationGuanKaConfigById(stageId(number));
}

bool isBattlePending() {
  const bool isInQueue = Data::g_battle.queue.isDue<Data::ReincarnationBattle>();

  // The queue gives up a requested battle if its record is late. But the record may still arrive, so this flag stays
  // set until the end of the next battle.
  const bool isRequested = Data::g_battle.isReinBattleBegin;
  return isInQueue || isRequested;
}

// --- Rebirths ---

int rebirthCount() { return progress().level; }

const _ReincarnationData* findLastRebirth() {
  return rebirthCount() > 0 ? spiritTable().getReincarnationDataByLevel(rebirthCount()) : nullptr;
}

const _ReincarnationData* findNextRebirth() {
  const int nextRebirth = rebirthCount() + 1;
  // The number of rows serves as the highest rebirth, so the rows must be numbered from 1 without
  // gaps.
  const int rebirthsInTable = static_cast<int>(spiritTable().reincarnations.size());
  return nextRebirth <= rebirthsInTable ? spiritTable().getReincarnationDataByLevel(nextRebirth) : nullptr;
}

bool canSpiritRise() {
  const _ReincarnationData* nextRebirth = findNextRebirth();
  // If the next rebirth requires level 30, a spirit of level 29 can rise, but one of level 30
  // can't.
  return nextRebirth && progress().spiritLevel < nextRebirth->spiritLevel;
}

// --- Drawn properties ---

const _RandomPropertyData* findDrawnProperty(size_t slot) {
  const int propertyId = progress().properties[slot];
  // An id of 0 marks an empty slot, so the table isn't searched for it.
  return propertyId > 0 ? tables().reincarnationGuanKaData.getRandomPropertyDataById(propertyId) : nullptr;
}

}  // namespace Halvorn::Reincarnation
