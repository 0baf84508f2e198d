#include "Classes/GameLogic/ScriptedBattle.h"

#include "Classes/Data/BattleTables.h"
#include "Classes/GameLogic/BattleRecord.h"

namespace Halvorn::Data {

namespace {

void readTeams(const CPlayBattle& script, CBattleData& record) {
  record.heroes = record.monsters = {};
  record.heroCount = record.monsterCount = 0;
  size_t place = 0;
  for (const _PlayBattleUnit& row : script) {
    const BattleUnit unit{.id = row.id, .life = row.life, .maxLife = row.life, .energy = 0, .maxEnergy = 0};
    if (place < record.heroes.size()) {
      record.heroes[place++] = unit;
      record.heroCount += unit.id != 0;
    } else if (record.monsterCount < record.monsters.size()) {
      record.monsters[record.monsterCount++] = unit;
    }
  }
}

BattleAction actionOf(const _PlayBattleAction& row) {
  BattleAction action{};
  action.head.slot = row.actor;
  action.head.skillId = row.skill;
  action.head.targets = row.targetCount;
  for (size_t i = 0; i < row.targets.size(); i++)
    action.targets[i] = {.slot = row.targets[i].slot, .flags = 0, .value = row.targets[i].value};
  return action;
}

}  // namespace

void LoadPlayBattle(const CPlayBattle& script, CBattleData& record) {
  record.Reset();
  readTeams(script, record);
  for (const _PlayBattleAction& row : script.actions) {
    const bool beginsRound = row.actor == 0 || record.totalRounds == 0;
    if (beginsRound && record.totalRounds == record.rounds.size()) break;
    record.totalRounds += beginsRound;
    BattleRound& round = record.rounds[record.totalRounds - 1];
    if (round.count < round.actions.size()) round.actions[round.count++] = actionOf(row);
  }
  record.storedRounds = record.totalRounds;
}

}  // namespace Halvorn::Data
