#pragma once

#include <array>

#include "peer/Tables.h"

namespace peer {

// The battle properties of a hero or a monster. Tables and messages use the same numbers for them. A property has a
// name here only if some rule needs it.
//
// Attacks use *outer force* (muscles) or *inner force* (qi). Defence and blocking protect from the first one,
// resistance from the second one.
struct Properties : std::array<float, 48> {
  enum Index {
    // The four attributes.
    Strength = 0,
    Agility = 1,
    Intelligence = 2,
    Stamina = 3,

    Life = 7,
    Energy = 8,       // pays for skills
    LowAttack = 9,    // lowest damage of an attack
    HighAttack = 10,  // highest damage of an attack
    Defence = 11,
    Block = 12,
    Resistance = 13,
    Critical = 14,
    Hitting = 15,
    Dodging = 16,
    Toughness = 17,  // prevents critical hits

    // The properties below are fractions: 0.1 stands for 10 percent.

    AvoidedDamage = 19,  // part of all damage
    FirstBonus = 21,     // first of nine, see addBonuses()

    // Parts of the damage that defence, blocking and resistance prevent.
    DefenceShare = 30,
    BlockShare = 31,
    ResistanceShare = 32,

    CriticalShare = 34,  // chance of a critical hit
    CriticalForce = 38,  // additional damage of critical hits
  };
};

// --- The properties of a hero, in the order in which they are computed ---

// Returns the properties of a hero without training and equipment. `hero` is his row in HeroBaseData.
Properties heroProperties(const Row& hero, int level);

// Adds the effects of the four attributes on other properties.
void addGifts(Properties& properties, const Row& hero);

// Multiplies other properties by the nine bonuses that begin at FirstBonus.
void addBonuses(Properties& properties);

// Adds the effects of defence, blocking, resistance and critical hits as fractions, which clients show beside the
// values. Fights don't read these fractions. They use the functions below.
void addShares(Properties& properties, int level);

// --- Effects in a fight ---

// These functions return the part of the damage that a value prevents. `defence` can also be the resistance.
float defenceShare(float defence);
float blockShare(float block);

// Returns the chance of a critical hit on an opponent without toughness. It can be greater than 1.
float criticalShare(float critical, int level);
// Returns the number that an opponent's toughness subtracts from this chance. `level` is that of the opponent.
float toughnessShare(float toughness, int level);

}  // namespace peer
