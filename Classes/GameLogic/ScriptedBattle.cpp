#include "Classes/GameLogic/ScriptedBattle.h"

#include <algorithm>
#include <array>

#include "Classes/Data/BattleTables.h"
#include "Classes/GameLogic/BattleRecord.h"
#include "Classes/GameLogic/BattleSide.h"
#include "Classes/GameLogic/Hero.h"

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
  for (size_t i = 0; i < row.targets.size(); i++) {
    action.targets[i] = {.slot = row.targets[i].slot, .flags = 0, .value = row.targets[i].value};
  }
  return action;
}

}  // namespace

void loadScriptedBattle(const CPlayBattle& script, CBattleData& record) {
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

namespace {

constexpr size_t kSecondTeam = 8;  // its first slot

// One side of the false battle, by what is left of its heroes.
struct Side {
  const CBattleHeros& heroes;
  std::array<int32_t, CBattleHeros::kSlots> life{};

  explicit Side(const CBattleHeros& side) : heroes(side) {
    for (size_t slot = 0; slot < life.size(); ++slot) {
      const CHeroBase* hero = side.GetBattleHero(slot);
      life[slot] = hero ? std::max(hero->GetLife(), 0) : 0;
    }
  }
  bool isBeaten() const {
    return std::ranges::all_of(life, [](int32_t left) { return left == 0; });
  }
  size_t fallen() const {
    size_t count = 0;
    for (size_t slot = 0; slot < life.size(); ++slot) {
      count += heroes.GetBattleHero(slot) && life[slot] == 0;
    }
    return count;
  }
  // Who stands opposite, or else the first who still stands.
  size_t target(size_t slot) const {
    if (life[slot] > 0) return slot;
    return static_cast<size_t>(std::ranges::find_if(life, [](int32_t left) { return left > 0; }) - life.begin());
  }
};

void strike(BattleRound& round, size_t actor, uint16_t skill, Side& side, size_t firstSlot, size_t opposite,
            int32_t damage) {
  const size_t target = side.target(opposite);
  BattleAction& action = round.actions[round.count++];
  action.head.slot = static_cast<uint8_t>(actor);
  action.head.skillId = skill;
  action.head.targets = 1;
  action.targets[0] = {.slot = static_cast<uint8_t>(firstSlot + target), .flags = 0, .value = -damage};
  side.life[target] = std::max(side.life[target] - damage, 0);
}

}  // namespace

void simulateGuidedDuel(const CBattleHeros& own, const CBattleHeros& opponents, CBattleData& record) {
  Side left(own), right(opponents);
  record.Reset();
  for (size_t slot = 0; slot < left.life.size(); ++slot) {
    record.life[slot] = record.maxLife[slot] = left.life[slot];
    record.life[kSecondTeam + slot] = record.maxLife[kSecondTeam + slot] = right.life[slot];
  }
  while (record.totalRounds < record.rounds.size() && !left.isBeaten() && !right.isBeaten()) {
    const bool isFirst = record.totalRounds == 0;
    BattleRound& round = record.rounds[record.totalRounds++];
    for (size_t slot = 0; slot < left.life.size() && !left.isBeaten() && !right.isBeaten(); ++slot) {
      const CHeroBase *hero = own.GetBattleHero(slot), *opponent = opponents.GetBattleHero(slot);
      if (left.life[slot] > 0) {
        strike(round, slot, 0, right, kSecondTeam, slot, static_cast<int32_t>(hero->properties[PROPERTY_HIGH_ATTACK]));
      }
      if (right.life[slot] > 0) {
        strike(round, kSecondTeam + slot, isFirst ? opponent->getSkillId(0) : 0, left, 0, slot, isFirst ? 2 : 1);
      }
    }
  }
  record.storedRounds = record.totalRounds;
  if (right.isBeaten()) record.result = static_cast<uint8_t>(3 - std::min<size_t>(left.fallen(), 2));
}

}  // namespace Halvorn::Data
