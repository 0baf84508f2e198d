#include "Classes/UI/Skills/Reincarnation.h"

#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Skills.h"

namespace Halvorn::Reincarnation {
namespace {

const auto& info() { return Data::g_skills.pReincarnationInfo; }
const PrimordialSpiritData& levels() { return tables().primordialSpiritData; }

}  // namespace

int difficulty() {
  constexpr int kHighest = 2;
  const auto* row = info().level > 0 ? levels().getReincarnationDataByLevel(info().level) : nullptr;
  return row && row->difficulty <= kHighest ? row->difficulty : 0;
}

int cleared() { return info().stagesCleared; }
int stageId(int stage) { return stage + kStages * difficulty(); }

const _ReincarnationGuanKaConfig* stageRow(int stage) {
  return tables().reincarnationGuanKaData.getReincarnationGuanKaConfigById(stageId(stage));
}

const _RandomPropertyData* property(size_t slot) {
  const int held = info().properties[slot];
  return held > 0 ? tables().reincarnationGuanKaData.getRandomPropertyDataById(held) : nullptr;
}

const _ReincarnationData* next() {
  const int level = info().level + 1;
  return level <= static_cast<int>(levels().reincarnations.size()) ? levels().getReincarnationDataByLevel(level)
                                                                   : nullptr;
}

bool isFightUnderWay() {
  return Data::g_battle.isReinBattleBegin || Data::g_battle.queue.isDue<Data::ReincarnationBattle>();
}

bool canSpiritRise() { return next() && info().spiritLevel < next()->spiritLevel; }

}  // namespace Halvorn::Reincarnation
