#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "peer/Properties.h"
#include "peer/Random.h"
#include "peer/Tables.h"

// Simulates fights between two teams. Playback.h sends the result to clients.
namespace peer {

// A hero or a monster that takes part in a fight.
struct Fighter {
  uint8_t slot = 0;  // 0 to 7 in the first team, 8 to 15 in the second one
  uint16_t id = 0;   // in HeroBaseData or MonsterBaseData
  int level = 1;
  Properties properties;
  int life = 0;
  int fullLife = 0;
  int energy = 0;                // pays for skills
  std::vector<int> skills;       // ids, in the order in which the fighter tries them
  bool hasInnerForce = false;    // attacks with inner force when he uses no skill
  std::array<int, 18> states{};  // remaining turns of each state, by its id in StateBaseData
  bool isOnGuard = false;        // has just lost a turn because he was dazed, and can't be dazed before his next turn

  Fighter(uint8_t fighterSlot, uint16_t tableId, int fighterLevel, const Properties& fighterProperties,
          std::vector<int> skillIds);

  bool lives() const { return life > 0; }
  int value(Properties::Index property) const { return static_cast<int>(properties[property]); }

  // Adds to the life, which stays between 0 and `fullLife`.
  void change(int lifeChange);
  // Increases a property by a percentage. Call this only before the fight.
  void raise(Properties::Index property, int percent);
  // Restores the energy that a fighter gets at the beginning of each turn.
  void recover();
};

// Creates a monster. It is as strong as `heroCount` heroes of its level with the usual equipment, multiplied by
// `strength`. Its row in MonsterBaseData can make it even stronger.
Fighter monsterFighter(const Tables& tables, uint8_t slot, int id, double heroCount, double strength = 1);

// The course of a fight, with everything that clients show.
struct FightRecord {
  // The effect of an action on one fighter.
  struct Target {
    enum Flags : uint8_t { Critical = 1, Missed = 8 };
    uint8_t slot;
    uint8_t flags;
    int32_t change;  // of the life
  };
  // One attack, or the use of one skill.
  struct Action {
    uint8_t slot = 0;             // of the fighter who acts
    uint16_t skill = 0;           // id, or 0 for a plain attack
    int32_t actorLifeChange = 0;  // caused by his states
    std::vector<Target> targets;
    std::array<uint32_t, 16> states{};  // after the action, by slot; bit n for the state with id n + 1
  };
  using Round = std::vector<Action>;

  std::vector<Round> rounds;
  uint8_t stars = 0;  // of the first team: 0 for a defeat, 3 for a victory without losses
};

// Simulates a fight to the end. The fighters keep the life and the states that they have then. A fight without a result
// after 15 rounds is a defeat of the first team.
FightRecord fight(std::vector<Fighter>& heroes, std::vector<Fighter>& opponents, const Tables& tables, Random& random);

}  // namespace peer
