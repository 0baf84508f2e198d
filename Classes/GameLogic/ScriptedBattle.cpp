#include "Classes/GameLogic/ScriptedBattle.h"

#include <algorithm>
#include <array>

#include "Classes/Data/BattleTables.h"
#include "Classes/GameLogic/BattleRecord.h"
#include "Classes/GameLogic/BattleSide.h"
#include "Classes/GameLogic/Hero.h"

namespace Halvorn::Data {

// --- The scripted battle ---

namespace {

// The first rows are the first team, with an id of 0 for an empty slot. The others are the second team.
void readTeams(const CPlayBattle& script, CBattleData& record) {
  record.heroes = {};
  record.heroCount = 0;
  record.monsters = {};
  record.monsterCount = 0;

  size_t index = 0;
  for (const _PlayBattleUnit& row : script) {
    BattleUnit unit{};
    unit.id = row.id;
    unit.life = row.life;
    unit.maxLife = row.life;

    if (index < record.heroes.size()) {
      record.heroes[index] = unit;
      if (unit.id != 0) ++record.heroCount;
    } else if (record.monsterCount < record.monsters.size()) {
      record.monsters[record.monsterCount] = unit;
      ++record.monsterCount;
    }
    ++index;
  }
}

BattleAction toAction(const _PlayBattleAction& row) {
  BattleAction action{};
  action.head.slot = row.actor;
  action.head.skillId = row.skill;
  action.head.targets = row.targetCount;
  for (size_t i = 0; i < row.targets.size(); ++i) {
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
    if (beginsRound) {
      if (record.totalRounds == record.rounds.size()) break;
      ++record.totalRounds;
    }

    BattleRound& round = record.rounds[record.totalRounds - 1];
    if (round.count == round.actions.size()) continue;
    round.actions[round.count] = toAction(row);
    ++round.count;
  }
  record.storedRounds = record.totalRounds;
}

// --- The guided duel ---

namespace {

constexpr size_t kTeamSize = CBattleHeros::kSlots;

// One side of the simulated duel. It counts the life of its heroes, who don't change themselves.
struct Team {
  const CBattleHeros& heroes;
  size_t firstSlot;  // in the record
  std::array<int32_t, kTeamSize> life{};

  Team(const CBattleHeros& side, size_t slot) : heroes(side), firstSlot(slot) {
    for (size_t i = 0; i < life.size(); ++i) {
      const CHeroBase* hero = heroes.GetBattleHero(i);
      life[i] = hero ? std::max(hero->GetLife(), 0) : 0;
    }
  }

  bool isBeaten() const {
    return std::ranges::all_of(life, [](int32_t left) { return left == 0; });
  }

  size_t deadCount() const {
    size_t count = 0;
    for (size_t i = 0; i < life.size(); ++i) {
      if (heroes.GetBattleHero(i) && life[i] == 0) ++count;
    }
    return count;
  }

  // Returns the index of the target for an attacker with this index: the hero opposite, or the first living one.
  size_t targetFor(size_t attacker) const {
    if (life[attacker] > 0) return attacker;
    const auto firstAlive = std::ranges::find_if(life, [](int32_t left) { return left > 0; });
    return static_cast<size_t>(firstAlive - life.begin());
  }

  void writeLife(CBattleData& record) const {
    for (size_t i = 0; i < life.size(); ++i) {
      record.life[firstSlot + i] = life[i];
      record.maxLife[firstSlot + i] = life[i];
    }
  }
};

struct Attack {
  uint16_t skillId;  // 0 for a plain attack
  int32_t damage;
};

// Adds the attack of one hero to the round, and subtracts the damage from the target's life.
void addAttack(BattleRound& round, const Team& attackers, size_t attacker, Team& defenders, const Attack& attack) {
  const size_t target = defenders.targetFor(attacker);
  BattleAction& action = round.actions[round.count];
  ++round.count;
  action.head.slot = static_cast<uint8_t>(attackers.firstSlot + attacker);
  action.head.skillId = attack.skillId;
  action.head.targets = 1;
  action.targets[0] = {.slot = static_cast<uint8_t>(defenders.firstSlot + target), .flags = 0, .value = -attack.damage};
  defenders.life[target] = std::max(defenders.life[target] - attack.damage, 0);
}

}  // namespace

void simulateGuidedDuel(const CBattleHeros& own, const CBattleHeros& opponents, CBattleData& record) {
  constexpr size_t kSecondTeam = 8;
  Team ownTeam(own, 0);
  Team otherTeam(opponents, kSecondTeam);
  record.Reset();
  ownTeam.writeLife(record);
  otherTeam.writeLife(record);

  const auto isOver = [&] { return ownTeam.isBeaten() || otherTeam.isBeaten(); };
  while (record.totalRounds < record.rounds.size() && !isOver()) {
    const bool isFirstRound = record.totalRounds == 0;
    BattleRound& round = record.rounds[record.totalRounds];
    ++record.totalRounds;

    for (size_t i = 0; i < kTeamSize && !isOver(); ++i) {
      if (ownTeam.life[i] > 0) {
        const float attack = own.GetBattleHero(i)->properties[PROPERTY_HIGH_ATTACK];
        addAttack(round, ownTeam, i, otherTeam, {.skillId = 0, .damage = static_cast<int32_t>(attack)});
      }
      if (otherTeam.life[i] > 0) {
        // Each opponent shows his skill in the first round.
        Attack attack{.skillId = 0, .damage = 1};
        if (isFirstRound) attack = {.skillId = opponents.GetBattleHero(i)->getSkillId(0), .damage = 2};
        addAttack(round, otherTeam, i, ownTeam, attack);
      }
    }
  }
  record.storedRounds = record.totalRounds;

  // A victory has three stars, or two if one hero has died, or one if more have.
  const bool isWon = otherTeam.isBeaten();
  if (isWon) record.result = static_cast<uint8_t>(3 - std::min<size_t>(ownTeam.deadCount(), 2));
}

}  // namespace Halvorn::Data
