#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

// The course of one battle, decided elsewhere and played back by the battle screen. Slots 0 to 7 are the first team,
// 8 to 15 the second.
namespace Halvorn::Data {

struct [[gnu::packed]] BattleTarget {
  uint8_t slot;
  uint8_t flags;  // bit 0 critical hit; bit 3 with a value of 0 a miss
  int32_t value;  // negative damage, positive healing
};
static_assert(sizeof(BattleTarget) == 6);

// An action as it arrives; its targets follow it.
struct [[gnu::packed]] BattleActionHead {
  uint8_t slot;             // who acts
  uint16_t skillId;         // 0 for a plain attack
  int32_t actorLifeChange;  // of the actor's life, by a state; above 0 the actor only takes its hit
  int8_t targets;           // their number is the absolute value
  uint32_t states[16];      // icons by slot, bit j for icon j + 1
};
static_assert(sizeof(BattleActionHead) == 72);

// Which battle it was.
struct [[gnu::packed]] BattleInfo {
  uint16_t chapterId;
  uint16_t boss;  // 1 for a chapter's boss
  uint16_t missionId;
};
static_assert(sizeof(BattleInfo) == 6);

struct BattleAction {
  BattleActionHead head;
  std::array<BattleTarget, 8> targets;

  int targetCount() const {
    const int count = head.targets < 0 ? -head.targets : head.targets;
    return count < 8 ? count : 8;
  }
};

struct BattleRound {
  uint8_t count;
  std::array<BattleAction, 16> actions;
};

struct BattleUnit {
  uint16_t id;
  int32_t life, maxLife;
  int32_t energy, maxEnergy;
};

enum PveKind : int32_t {
  PVE_NONE = 0,
  PVE_STORY = 1,
  PVE_VALLEY = 2,
  PVE_RUSH_RIVER = 3,
  PVE_DREAMLAND = 4,
  PVE_STORY_BOSS = 5,
  PVE_NOBLE_HOUSE = 6,
};

struct CBattleData {
  uint8_t storedRounds;  // the battle is complete when they are `totalRounds`
  uint8_t totalRounds;
  uint8_t result;  // 0 lost, 1 to 3 stars won
  std::array<BattleRound, 40> rounds;
  BattleInfo info;

  uint8_t monsterCount;
  std::array<BattleUnit, 8> monsters;  // the second team
  int32_t pveKind;                     // a PveKind, or whatever else the server sent
  uint8_t heroCount;
  std::array<BattleUnit, 8> heroes;  // the first team of a scripted battle

  std::array<int32_t, 16> life, maxLife, energy, maxEnergy;  // by slot

  // Against the game only: a duel leaves the info of the battle before it. The boss has this place in its team, and its
  // followers those behind.
  bool isBoss() const { return pveKind == PVE_STORY_BOSS || (pveKind != PVE_NONE && info.boss == 1); }
  static constexpr int kBossPlace = 5;
  // Dungeons and events count their chapters for themselves.
  bool isStory() const { return pveKind == PVE_STORY || pveKind == PVE_STORY_BOSS; }

  // For a new battle. The teams and the values by slot stay until they are written again.
  void Reset();

  struct Life {
    bool dead;
    int32_t life;
    float fraction;  // of the maximum
  };
  // Changes the life of a unit of the second team, which stays within 0 and its maximum.
  Life PVEChangeMonsterInfo(size_t slot, int32_t change);
};

inline CBattleData g_BattleData{};

}  // namespace Halvorn::Data
