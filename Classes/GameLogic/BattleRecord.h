#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The record of one battle. The server decides the battle and sends its record, and the battle screen plays it back. A
// record consists of rounds, and a round consists of actions.
//
// Slots 0 to 7 belong to the first team, slots 8 to 15 to the second team. The first team is the player's team, except
// in the rounds of duels in the arena or the season: there, it is the team with the higher combat power.
namespace Halvorn::Data {

// --- Parts of the message ---

// Effect of an action on one unit.
struct [[gnu::packed]] BattleTarget {
  uint8_t slot;
  uint8_t flags;  // bit 0 critical hit, bit 3 miss
  int32_t value;  // damage if negative, healing if positive, 0 for a miss
};
static_assert(sizeof(BattleTarget) == 6);

// Beginning of an action. Its targets follow in the message.
struct [[gnu::packed]] BattleActionHead {
  uint8_t slot;      // slot of the actor, the acting unit
  uint16_t skillId;  // 0 for a plain attack

  // Change of the actor's life by a state that acts on it. If the change is positive, the actor doesn't move, and only
  // the effects of the action are shown.
  int32_t actorLifeChange;

  // Number of targets. A negative number means that the actor attacks without leaping to its target.
  int8_t targets;

  // Icons of the states that each unit has after the action, by slot. Bit n stands for icon n + 1.
  uint32_t states[16];
};
static_assert(sizeof(BattleActionHead) == 72);

// Origin of a battle against monsters.
struct [[gnu::packed]] BattleInfo {
  uint16_t chapterId;  // chapter id, or number of an event dungeon
  uint16_t boss;       // 1 for a chapter's boss
  uint16_t missionId;
};
static_assert(sizeof(BattleInfo) == 6);

// --- The stored record ---

struct BattleAction {
  BattleActionHead head;
  std::array<BattleTarget, 8> targets;

  // Returns the number of stored targets. The message can have more, which are not stored.
  int targetCount() const {
    const int count = head.targets < 0 ? -head.targets : head.targets;
    const int room = static_cast<int>(targets.size());
    return count < room ? count : room;
  }
};

struct BattleRound {
  uint8_t count;  // number of actions
  std::array<BattleAction, 16> actions;
};

// A hero or monster at the start of the battle.
struct BattleUnit {
  uint16_t id;  // hero id or monster id, 0 for an empty slot
  int32_t life, maxLife;
  int32_t lifeGain, energyGain;  // life and energy gained each round
};

// Kinds of battles against monsters. The server may send other values, too.
enum PveKind : int32_t {
  PVE_NONE = 0,  // a duel
  PVE_STORY = 1,
  PVE_VALLEY = 2,
  PVE_RUSH_RIVER = 3,
  PVE_DREAMLAND = 4,
  PVE_STORY_BOSS = 5,
  PVE_NOBLE_HOUSE = 6,
};

// The record of the current battle, and the numbers with which both teams begin.
struct CBattleData {
  // The rounds arrive in one message or several. The record is complete when `storedRounds` reaches `totalRounds`.
  uint8_t storedRounds;
  uint8_t totalRounds;
  uint8_t result;  // 0 for a defeat, 1 to 3 stars for a victory
  std::array<BattleRound, 40> rounds;

  int32_t pveKind;  // a PveKind
  BattleInfo info;  // outdated during a duel

  // The first team. Only a scripted battle fills it, because otherwise this team is the player's lineup.
  uint8_t heroCount;
  std::array<BattleUnit, 8> heroes;

  // The second team.
  uint8_t monsterCount;
  std::array<BattleUnit, 8> monsters;

  // Values of all units at the start of the battle, by slot. The player's team always has the slots 0 to 7 here. The
  // last two arrays contain the life and energy gained each round.
  std::array<int32_t, 16> life, maxLife, lifeGain, energyGain;

  // Index of a chapter's boss in `monsters`. The boss's followers have the indexes after it.
  static constexpr int kBossIndex = 5;

  // Returns whether the opponent is a chapter's boss. A duel has no valid `info`.
  bool isBoss() const {
    const bool isDuel = pveKind == PVE_NONE;
    return pveKind == PVE_STORY_BOSS || (!isDuel && info.boss == 1);
  }

  // Returns whether `info.chapterId` is a chapter of the story. Dungeons and events have chapter numbers of their own.
  bool isStory() const { return pveKind == PVE_STORY || pveKind == PVE_STORY_BOSS; }

  // Clears the rounds, the result and the kind of the battle, before the record of a new battle is stored. Keeps the
  // units of both teams.
  void Reset();

  // --- Nobody calls these yet

  struct Life {
    bool dead;
    int32_t life;
    float fraction;  // fraction of the maximum life
  };
  // Adds `change` to the life of a unit of the second team, and returns the new life. This is at least 0 and at most
  // the unit's maximum life. Dead units remain dead.
  Life PVEChangeMonsterInfo(size_t slot, int32_t change);
};

inline CBattleData g_BattleData{};

}  // namespace Halvorn::Data
