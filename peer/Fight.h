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
  // 0 to 7 in the first team, and 8 to 15 in the second one.
  uint8_t slot = 0;
  uint16_t id = 0;  // row of HeroBaseData or MonsterBaseData
  int level = 1;
  Properties properties;
  int life = 0;
  int fullLife = 0;

  // Ids of the skills, in the order in which the fighter tries them.
  std::vector<int> skills;
  // Pays for the use of skills.
  int energy = 0;
  // Whether the fighter's attacks without a skill use inner force.
  bool hasInnerForce = false;

  // Remaining turns of each state, by its id in StateBaseData.
  std::array<int, 18> states{};
  // Whether nobody can daze the fighter before his next turn, because he has lost his last turn in this way.
  bool isImmuneToDaze = false;

  Fighter(uint8_t fighterSlot, uint16_t tableId, int fighterLevel, const Properties& fighterProperties,
          std::vector<int> skillIds);

  bool isAlive() const { return life > 0; }
  int value(Properties::Index property) const { return static_cast<int>(properties[property]); }

  // Adds a positive or negative number to the life, which stays between 0 and `fullLife`.
  void changeLife(int lifeChange);
  // Increases a property by a percentage. Call this only before the fight, because it can restore the full life.
  void increaseProperty(Properties::Index property, int percent);
  // Restores some energy, as at the beginning of each turn.
  void recoverEnergy();
};

// Creates a monster. At strength 1, it is as strong as `heroCount` heroes of its level with the usual equipment. Its
// row in MonsterBaseData can change its strength, too.
Fighter makeMonster(const Tables& tables, uint8_t slot, int id, double heroCount, double strength = 1);

// The course of a fight, with everything that clients show.
struct FightRecord {
  // The effect of an action on one fighter.
  struct Target {
    enum Flags : uint8_t { Critical = 1, Missed = 8 };
    uint8_t slot;
    uint8_t flags;
    int32_t change;  // change of the target's life
  };
  // One attack, or the use of one skill.
  struct Action {
    uint8_t slot = 0;             // slot of the acting fighter
    uint16_t skill = 0;           // 0 for a plain attack
    int32_t actorLifeChange = 0;  // caused by the fighter's states
    std::vector<Target> targets;
    // The states of all fighters after the action, by slot. Bit n stands for the state with the id n + 1.
    std::array<uint32_t, 16> states{};
  };
  using Round = std::vector<Action>;

  std::vector<Round> rounds;
  // 0 for a defeat of the first team, and 1 to 3 for its victory: 3 if no hero has fallen, 2 for one, and 1 for more.
  uint8_t stars = 0;
};

// Simulates a fight to the end. Afterwards, the fighters have the life and the states with which it has ended. If no
// team has won after 15 rounds, the first team has lost.
FightRecord fight(std::vector<Fighter>& heroes, std::vector<Fighter>& opponents, const Tables& tables, Random& random);

}  // namespace peer
