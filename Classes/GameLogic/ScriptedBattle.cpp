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

// Reads both teams. The first eight rows of the script are the slots of the first team, with id 0 for an empty slot.
// The other rows are the second team.
void readTeams(const CPlayBattle& script, CBattleData& record) {
  record.heroes = {};
  record.heroCount = 0;
  record.monsters = {};
  record.monsterCount = 0;

  size_t rowIndex = 0;
  for (const _PlayBattleUnit& row : script) {
    BattleUnit unit{};
    unit.id = row.id;
    unit.life = row.life;
    unit.maxLife = row.life;

    if (rowIndex < record.heroes.size()) {
      record.heroes[rowIndex] = unit;
      if (unit.id != 0) ++record.heroCount;
    } else if (record.monsterCount < record.monsters.size()) {
      record.monsters[record.monsterCount] = unit;
      ++record.monsterCount;
    }
    ++rowIndex;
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
    // The script doesn't mark its rounds: each action of the first slot begins one, and so does the very first action.
    const bool beginsRound = row.actor == 0 || record.totalRounds == 0;
    if (beginsRound) {
      const bool isFull = record.totalRounds == record.rounds.size();
      if (isFull) break;
      ++record.totalRounds;
    }

    BattleRound& round = record.rounds[record.totalRounds - 1];
    const bool hasRoom = round.count < round.actions.size();
    if (!hasRoom) continue;
    round.actions[round.count] = toAction(row);
    ++round.count;
  }
  record.storedRounds = record.totalRounds;
}

// --- The guided duel ---

namespace {

constexpr size_t kTeamSize = CBattleHeros::kSlots;
constexpr size_t kFirstSlotOfOpponents = 8;  // slot number in the battle record

// One side of the simulated duel. `life` is the remaining life of each hero. The heroes themselves remain unchanged.
struct Team {
  const CBattleHeros& heroes;
  size_t firstSlot;  // team's first slot in the record
  std::array<int32_t, kTeamSize> life{};

  Team(const CBattleHeros& side, size_t firstRecordSlot) : heroes(side), firstSlot(firstRecordSlot) {
    for (size_t i = 0; i < life.size(); ++i) {
      const CHeroBase* hero = heroes.GetBattleHero(i);
      life[i] = hero ? std::max(hero->GetLife(), 0) : 0;
    }
  }

  bool isAlive(size_t index) const { return life[index] > 0; }

  bool isBeaten() const {
    return std::ranges::all_of(life, [](int32_t left) { return left == 0; });
  }

  size_t deadCount() const {
    size_t count = 0;
    for (size_t i = 0; i < life.size(); ++i) {
      const bool isDead = heroes.GetBattleHero(i) && !isAlive(i);
      if (isDead) ++count;
    }
    return count;
  }

  // Returns the index of the hero whom an attacker with this index attacks: the hero with the same index, or the first
  // living one if that hero is dead or missing.
  size_t targetOf(size_t attacker) const {
    if (isAlive(attacker)) return attacker;
    const auto firstAlive = std::ranges::find_if(life, [](int32_t left) { return left > 0; });
    return static_cast<size_t>(firstAlive - life.begin());
  }

  // Stores the life with which the heroes begin the duel.
  void writeStartLife(CBattleData& record) const {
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

// Returns the attack of one of the player's heroes.
Attack ownAttack(const CHeroBase& hero) {
  const float damage = hero.properties[PROPERTY_HIGH_ATTACK];
  return {.skillId = 0, .damage = static_cast<int32_t>(damage)};
}

// Returns the attack of an opponent, who does hardly any damage. He uses his skill only in the first round.
Attack opponentsAttack(const CHeroBase& opponent, bool isFirstRound) {
  if (isFirstRound) return {.skillId = opponent.getSkillId(0), .damage = 2};
  return {.skillId = 0, .damage = 1};
}

// Adds the attack of one hero to the round, and subtracts the damage from the target's life.
void addAttack(BattleRound& round, const Team& attackers, size_t attacker, Team& defenders, const Attack& attack) {
  const size_t target = defenders.targetOf(attacker);
  BattleAction& action = round.actions[round.count];
  ++round.count;

  action.head.slot = static_cast<uint8_t>(attackers.firstSlot + attacker);
  action.head.skillId = attack.skillId;
  action.head.targets = 1;
  action.targets[0] = {.slot = static_cast<uint8_t>(defenders.firstSlot + target), .flags = 0, .value = -attack.damage};

  defenders.life[target] = std::max(defenders.life[target] - attack.damage, 0);
}

// Returns the number of stars for a victory. Each dead hero costs one of three stars, but one star always remains.
uint8_t starsForVictory(size_t deadHeroes) {
  constexpr size_t kMostStars = 3;
  return static_cast<uint8_t>(kMostStars - std::min(deadHeroes, kMostStars - 1));
}

}  // namespace

void simulateGuidedDuel(const CBattleHeros& own, const CBattleHeros& opponents, CBattleData& record) {
  Team ownTeam(own, 0);
  Team otherTeam(opponents, kFirstSlotOfOpponents);
  record.Reset();
  ownTeam.writeStartLife(record);
  otherTeam.writeStartLife(record);

  const auto isOver = [&] { return ownTeam.isBeaten() || otherTeam.isBeaten(); };
  while (record.totalRounds < record.rounds.size() && !isOver()) {
    const bool isFirstRound = record.totalRounds == 0;
    BattleRound& round = record.rounds[record.totalRounds];
    ++record.totalRounds;

    for (size_t i = 0; i < kTeamSize && !isOver(); ++i) {
      if (ownTeam.isAlive(i)) {
        addAttack(round, ownTeam, i, otherTeam, ownAttack(*own.GetBattleHero(i)));
      }
      if (otherTeam.isAlive(i)) {
        addAttack(round, otherTeam, i, ownTeam, opponentsAttack(*opponents.GetBattleHero(i), isFirstRound));
      }
    }
  }
  record.storedRounds = record.totalRounds;

  const bool isWon = otherTeam.isBeaten();
  if (isWon) record.result = starsForVictory(ownTeam.deadCount());
}

}  // namespace Halvorn::Data
