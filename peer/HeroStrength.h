#pragma once

#include <cstdint>
#include <vector>

// The strength of a role's heroes, and the role's lineup.
namespace peer {

struct Hero;
struct Properties;
struct Role;
struct World;

// --- One hero ---

// Returns a hero's properties with all bonuses, as fights, rankings and messages use them.
Properties totalProperties(const World& world, const Role& role, const Hero& hero);
// Returns the combat power of a hero with these properties. It is the number by which players compare heroes and
// lineups.
int combatPower(const Properties& properties);

// Returns the hero's *potential*: the points that the player can still spend on his aptitude training. Each new level
// and each evolution of the hero adds some.
uint16_t potentialOf(const World& world, const Role& role, const Hero& hero);
// Returns the highest level that the hero's primordial spirit can reach. Evolutions of the hero can raise this limit.
uint8_t spiritLimitOf(const World& world, const Hero& hero);

// --- The lineup ---

// Returns the heroes in the role's lineup, in the order of their slots. The first one is the lead hero.
std::vector<const Hero*> lineupHeroes(const Role& role);
// Returns the number of lineup slots that a player has at this level. It includes the slot of the lead hero.
int openLineupSlots(const World& world, int level);

// Returns the sum of the combat powers of all heroes in the lineup.
int combatPower(const World& world, const Role& role);
// Returns the combat power of the lead hero, or 0 if the role has no heroes yet.
int leadHeroCombatPower(const World& world, const Role& role);

}  // namespace peer
