#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The record of one battle, which the server has decided and the battle screen plays back. It consists of rounds, and a
// round of actions. Slots 0 to 7 are the first team, 8 to 15 the second one.
namespace Halvorn::Data {

// --- Parts of the message ---

// Effect of an action on one unit.
struct [[gnu::packed]] BattleTarget {
  uint8_t slot;
  uint8_t flags;  // bit 0 critical hit, bit 3 miss
  int32_t value;  // change of the unit's life
};
static_assert(sizeof(BattleTarget) == 6);

// An action without its targets, which follow in the message.
struct [[gnu::packed]] BattleActionHead {
  uint8_t slot;      // of the actor
  uint16_t skillId;  // 0 for a plain attack

  // Change of the actor's life by its own states. If it is positive, the actor makes no move.
  int32_t actorLifeChange;

  // Number of targets. It is negative if the actor attacks from where it stands.
  int8_t targets;

  // Icons of the states that each unit has after the action, by slot. Bit n stands for icon n + 1.
  uint32_t states[16];
};
static_assert(sizeof(BattleActionHead) == 72);

// Mission to which a battle against the game belongs.
struct [[gnu::packed]] BattleInfo {
  uint16_t chapterId;  // or number of an event dungeon
  uint16_t boss;       // 1 for a chapter's boss
  uint16_t missionId;
};
static_assert(sizeof(BattleInfo) == 6);

// --- The stored record ---

struct BattleAction {
  BattleActionHead head;
  std::array<BattleTarget, 8> targets;

  // Returns the number of stored targets.
  int targetCount() const {
    const int count = head.targets < 0 ? -head.targets : head.targets;
    const int room = static_cast<int>(targets.size());
    return count < room ? count : room;
  }
};

struct BattleRound {
  uint8_t count;  // actions
  std::array<BattleAction, 16> actions;
};

// A fighter of either team at the start of the battle.
struct BattleUnit {
  uint16_t id;  // of the hero or monster, 0 for an empty slot
  int32_t life, maxLife;
  int32_t energy, maxEnergy;  // life and energy gained each round
};

// Kinds of battles against the game. The server may send other values, too.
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
  uint8_t result;  // stars, 0 for a defeat
  std::array<BattleRound, 40> rounds;

  int32_t pveKind;  // see PveKind
  BattleInfo info;  // only for battles against the game

  uint8_t heroCount;
  std::array<BattleUnit, 8> heroes;  // first team, only of a scripted battle
  uint8_t monsterCount;
  std::array<BattleUnit, 8> monsters;  // second team

  // Numbers at the start of the battle, by slot. The last two are the life and energy gained each round.
  std::array<int32_t, 16> life, maxLife, energy, maxEnergy;

  // Returns whether the opponent is the boss of a chapter. In a duel, `info` is left from the battle before.
  bool isBoss() const { return pveKind == PVE_STORY_BOSS || (pveKind != PVE_NONE && info.boss == 1); }

  // Index of a boss in its team. Its followers have the indexes after it.
  static constexpr int kBossPlace = 5;

  // Returns whether `info.chapterId` is a chapter of the story. Dungeons and events number their own chapters.
  bool isStory() const { return pveKind == PVE_STORY || pveKind == PVE_STORY_BOSS; }

  // Removes the rounds for a new battle. The teams and the numbers by slot stay until they are overwritten.
  void Reset();

  // --- Nobody calls these yet

  struct Life {
    bool dead;
    int32_t life;
    float fraction;  // of the maximum
  };
  // Changes the life of a unit of the second team, but not below 0 or above its maximum. Dead units stay dead.
  Life PVEChangeMonsterInfo(size_t slot, int32_t change);
};

inline CBattleData g_BattleData{};

}  // namespace Halvorn::Data
