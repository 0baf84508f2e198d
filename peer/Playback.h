#pragma once

#include <initializer_list>
#include <vector>

#include "peer/Fight.h"
#include "peer/Session.h"

// Fights of the player's lineup: when they can begin, who takes part, and how clients play them back. For the playback,
// a client first needs the *units*, which are the fighters that take part (message 8/2), and then the record of the
// fight (message 8/3).
namespace peer {

// --- The time between battles ---

// Returns the seconds from the start of one battle to the start of the next one, for a player whose idle battles take
// place in this chapter.
int battleInterval(const World& world, int chapter);
// Returns whether the player can start a battle, because the interval since the last one is over.
bool isBattleDue(const World& world, const Role& role);

// --- Fights ---

using SkillSlots = decltype(Hero::battleSkills);

// Returns the heroes in the role's lineup as fighters, in the order of their slots. `leadSkills` are the skills that
// the lead hero uses: those for battles or those for duels. Partners always use their skills for battles.
std::vector<Fighter> lineup(const World& world, const Role& role, SkillSlots Hero::* leadSkills = &Hero::battleSkills);

// A battle or a duel after the fight. Both teams have the life and the states with which the fight has ended.
struct FoughtBattle {
  std::vector<Fighter> own;  // the player's team
  std::vector<Fighter> opponents;
  FightRecord record;

  bool isWon() const { return record.stars > 0; }
};

// Sends the units of a fight. The player's own team must be the first one.
void sendUnits(Session& session, std::initializer_list<const std::vector<Fighter>*> teams);
// Sends the record of a fight in as many messages as necessary. The first message also contains `origin`, which says
// what kind of fight it was.
void sendRecord(Session& session, const FightRecord& record, const Body& origin);

// --- Duels ---

// Rules that aren't the same for all kinds of duels.
struct DuelRules {
  // The highest number of heroes in the player's team and in the other one.
  size_t maxOwnHeroes = 8;
  size_t maxOpponents = 8;

  // Whether the team with the greater combat power gets the slots 0 to 7. Otherwise, the player's team always gets
  // them. Clients have the same rule for each kind of duel, because messages don't say which team has these slots.
  bool isStrongerFirst = true;
};

// Lets the lineups of two players fight. Sends nothing.
FoughtBattle fightDuel(World& world, const Role& player, const Role& opponent, const DuelRules& rules = {});
// Sends the record of a duel, and gives the player the forge points that each duel brings.
void finishDuel(Session& session, const FoughtBattle& duel);

}  // namespace peer
