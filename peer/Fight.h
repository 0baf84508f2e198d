#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "peer/Random.h"
#include "peer/Tables.h"

namespace peer {

// The 48 numbers that say how strong a figure is. Those named here decide fights.
struct Properties : std::array<float, 48> {
  enum Index {
    Life = 7,
    Energy = 8,
    LowAttack = 9,
    HighAttack = 10,
    Defence = 11,
    Block = 12,
    Resistance = 13,  // to inner force
    Critical = 14,
    Hitting = 15,
    Dodging = 16,
    Toughness = 17,
    HarmShare = 19,  // that never reaches him
    FirstBonus = 21,
    DefenceShare = 30,
    BlockShare = 31,
    ResistanceShare = 32,
    CriticalShare = 34,
    CriticalForce = 38,  // beyond the usual
  };
};

// Of a hero without anything, by its row in HeroBaseData; without what his attributes give him.
Properties heroProperties(const Row& hero, int level);

// The first four are attributes: what they give to the others. One of them is that of the hero's race, and counts in
// his blows.
void addGifts(Properties& properties, const Row& hero);

// How much of an attribute a piece of equipment can bring besides its own values.
int mostStat(const Row& piece);
int wearingLevel(const Row& piece);  // from which heroes can put it on

// What the bonuses, which are shares of other properties, add to those.
void addBonuses(Properties& properties);

// What fights make of the others, as the shares that clients show: of the harm kept off, and of blows that hit hard.
void addShares(Properties& properties, int level);

struct Fighter {
  uint8_t slot = 0;  // 0 to 7 on the side of the heroes, 8 to 15 on the other
  uint16_t id = 0;
  int level = 1;
  Properties properties;
  int life = 0;
  int fullLife = 0;
  int energy = 0;
  std::vector<int> skills;       // tried in this order
  bool hasInnerForce = false;    // in his plain attacks
  std::array<int, 18> states{};  // turns left of each, by its id in StateBaseData
  bool isOnGuard = false;        // has lost a turn: nobody dazes him again before his next one

  Fighter(uint8_t place, uint16_t templateId, int itsLevel, const Properties& strength, std::vector<int> knownSkills);

  bool lives() const { return life > 0; }
  int value(Properties::Index property) const { return static_cast<int>(properties[property]); }
  void change(int by);
  void raise(Properties::Index property, int percent);  // before the fight
  void recover();                                       // some energy, before each turn
};

// Worth so many heroes of the monster's level, who wear what is found there.
Fighter monsterFighter(const Tables& tables, uint8_t slot, int id, double heroes, double strength = 1);

struct FightRecord {
  struct Target {
    enum Flags : uint8_t { Critical = 1, Missed = 8 };
    uint8_t slot;
    uint8_t flags;
    int32_t change;  // of its life
  };
  struct Action {
    uint8_t slot = 0;
    uint16_t skill = 0;           // 0: a plain attack
    int32_t actorLifeChange = 0;  // what a state does to the life of the one who acts
    std::vector<Target> targets;
    std::array<uint32_t, 16> states{};  // afterwards, by slot; a bit for each
  };
  using Round = std::vector<Action>;

  std::vector<Round> rounds;
  uint8_t stars = 0;  // 0: lost
};

// Fights to the end. The fighters keep the wounds.
FightRecord fight(std::vector<Fighter>& heroes, std::vector<Fighter>& monsters, const Tables& tables, Random& random);

}  // namespace peer
