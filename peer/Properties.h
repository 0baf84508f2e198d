#pragma once

#include <array>

#include "peer/Tables.h"

namespace peer {

// The battle properties of a hero or a monster. Tables and messages have the same numbers for them. Only the properties
// that the code of the servers needs have a name here.
//
// Attacks use *outer force* (muscles) or *inner force* (qi). Defence and blocking protect against outer force, and
// resistance protects against inner force.
struct Properties : std::array<float, 48> {
  enum Index {
    // The four attributes.
    Strength = 0,
    Agility = 1,
    Intelligence = 2,
    Stamina = 3,

    // These three properties count for the combat power, but have no effect in fights.
    NominalHitting = 4,
    NominalLowAttack = 5,
    NominalHighAttack = 6,

    Life = 7,
    Energy = 8,       // pays for skills
    LowAttack = 9,    // lowest damage to an unprotected target
    HighAttack = 10,  // highest damage to an unprotected target
    Defence = 11,
    Block = 12,
    Resistance = 13,
    Critical = 14,
    Hitting = 15,
    Dodging = 16,
    Toughness = 17,  // prevents critical hits

    // The properties below are fractions: 0.1 stands for 10 percent.

    AvoidedDamage = 19,  // part of each attack's damage
    FirstBonus = 21,     // first of nine, see addBonuses()

    // Parts of the damage that defence, blocking and resistance prevent.
    DefenceShare = 30,
    BlockShare = 31,
    ResistanceShare = 32,

    CriticalChance = 34,  // chance of a critical hit
    CriticalDamage = 38,  // additional damage of critical hits
  };
};

// --- The properties of a hero, in the order in which they are computed ---

// Returns the properties of a hero without training and equipment. `hero` is his row in HeroBaseData.
Properties heroProperties(const Row& hero, int level);

// Adds the effects of the four attributes on other properties.
void addAttributeEffects(Properties& properties, const Row& hero);

// Applies the nine bonuses that begin at FirstBonus. Each of them increases one other property by its fraction.
void addBonuses(Properties& properties);

// Adds the properties that only clients need: the effects of defence, blocking, resistance and critical hits, as
// fractions. Clients show each effect beside the value that causes it. Fights don't use these properties, but call the
// functions below.
void addShares(Properties& properties, int level);

// --- Effects in a fight ---

// Returns the part of the damage that defence or resistance prevents.
float defenceShare(float defence);
// Returns the part of the damage that blocking prevents if an attack is blocked.
float blockShare(float block);

// Returns the chance of a critical hit on an opponent without toughness. It can be greater than 1.
float baseCriticalChance(float critical, int level);
// Returns the number by which an opponent's toughness reduces the chance of critical hits on him. `level` is his level.
float criticalChanceReduction(float toughness, int level);

}  // namespace peer
