#include "Classes/GameLogic/BattleRecord.h"

#include <algorithm>

#include "Classes/Data/BattleTables.h"

namespace Halvorn::Data {

void CBattleData::Reset() {
  storedRounds = totalRounds = result = 0;
  rounds = {};
  pveKind = PVE_NONE;
}

void CBattleData::Load(const CPlayBattle& script) {
  Reset();
  heroes = monsters = {};
  heroCount = monsterCount = 0;
  size_t place = 0;
  for (const _PlayBattleUnit& row : script) {
    const BattleUnit unit{.id = row.id, .life = row.life, .maxLife = row.life, .energy = 0, .maxEnergy = 0};
    if (place < heroes.size()) {
      heroes[place++] = unit;
      heroCount += unit.id != 0;
    } else if (monsterCount < monsters.size()) {
      monsters[monsterCount++] = unit;
    }
  }

  for (const _PlayBattleAction& row : script.actions) {
    if (row.actor == 0 || totalRounds == 0) {
      if (totalRounds == rounds.size()) break;
      totalRounds++;
    }
    BattleRound& round = rounds[totalRounds - 1];
    if (round.count == round.actions.size()) continue;
    BattleAction& action = round.actions[round.count++];
    action.head.slot = row.actor;
    action.head.skillId = row.skill;
    action.head.targets = row.targetCount;
    for (size_t i = 0; i < row.targets.size(); i++)
      action.targets[i] = {.slot = row.targets[i].slot, .flags = 0, .value = row.targets[i].value};
  }
  storedRounds = totalRounds;
}

CBattleData::Life CBattleData::PVEChangeMonsterInfo(size_t slot, int32_t change) {
  if (slot >= monsters.size()) return {true, 0, 0};
  BattleUnit& unit = monsters[slot];
  const int64_t most = std::max(unit.maxLife, 0);
  if (unit.life > 0) unit.life = static_cast<int32_t>(std::clamp<int64_t>(int64_t{unit.life} + change, 0, most));
  if (unit.life <= 0) return {true, 0, 0};
  return {false, unit.life, static_cast<float>(unit.life) / static_cast<float>(most)};
}

}  // namespace Halvorn::Data
