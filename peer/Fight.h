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
  // One team has the slots 0 to 7, and the other one the slots 8 to 15.
  uint8_t slot = 0;
  uint16_t id = 0;  // row of HeroBaseData or MonsterBaseData
  int level = 1;
  Properties properties;
  int life = 0;
  int fullLife = 0;

  // Ids of the skills, in the order in which the fighter tries them.
  std::vector<int> skills;
  int energy = 0;  // pays for the use of skills
  // Whether the fighter's attacks without a skill use inner force (see Properties.h). Skills have a setting of their
  // own.
  bool hasInnerForce = false;

  // A *state* is a temporary effect, such as poison. The array has the remaining turns of each state, by its id in
  // StateBaseData.
  std::array<int, 18> states{};
  // Whether the fighter can't be dazed before his next turn, because he was dazed in the last one.
  bool isImmuneToDaze = false;

  Fighter(uint8_t fighterSlot, uint16_t tableId, int fighterLevel, const Properties& fighterProperties,
          std::vector<int> skillIds);

  bool isAlive() const { return life > 0; }
  // Returns a property as a whole number.
  int value(Properties::Index property) const { return static_cast<int>(properties[property]); }

  // Adds a positive or negative number to the life, which stays between 0 and `fullLife`.
  void changeLife(int lifeChange);
  // Increases a property by a percentage. An increase of the life also heals the fighter, so call this only before the
  // fight.
  void increaseProperty(Properties::Index property, int percent);
  // Restores some energy. Each turn of the fighter begins with this. The more intelligence he has, the more he
  // recovers.
  void recoverEnergy();
};

// Creates a monster. At strength 1, it is as strong as `heroCount` heroes of its level with the usual equipment. The
// number of heroes can be a fraction. The monster's row in MonsterBaseData can change its strength, too.
Fighter makeMonster(const Tables& tables, uint8_t slot, int id, double heroCount, double strength = 1);

// The record of a fight, from which clients play it back.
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
    uint8_t slot = 0;             // slot of the actor, the acting fighter
    uint16_t skill = 0;           // 0 for a plain attack
    int32_t actorLifeChange = 0;  // caused by the actor's states
    std::vector<Target> targets;
    // The states of all fighters after the action, by slot. Bit n stands for the state with the id n + 1.
    std::array<uint32_t, 16> states{};
  };
  using Round = std::vector<Action>;

  std::vector<Round> rounds;
  // 0 if the player's team has lost, and 1 to 3 if it has won: 3 if no hero has fallen, 2 for one, and 1 for more.
  uint8_t stars = 0;
};

// Simulates a fight between the player's team (`heroes`) and its opponents. Afterwards, the fighters have the life and
// the states with which the fight has ended. If no team has won after 15 rounds, the player's team has lost.
FightRecord fight(std::vector<Fighter>& heroes, std::vector<Fighter>& opponents, const Tables& tables, Random& random);

}  // namespace peer
