#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <vector>

#include "peer/Fight.h"
#include "peer/Session.h"

// Fights as clients play them back. A client first needs the units that take part (8/2), and then the record of the
// fight (8/3).
namespace peer {

// Returns whether the player can start a battle, because the interval since the last one is over.
bool isBattleDue(const World& world, const Role& role);

using SkillSlots = std::array<uint64_t, 5>;  // uids, as in Hero

// Returns the heroes in the role's lineup as fighters, in the order of their slots. The lead hero has different skills
// for battles and for duels: `leadSkills` says which of them he uses.
std::vector<Fighter> lineup(const World& world, const Role& role, SkillSlots Hero::* leadSkills = &Hero::battleSkills);

// Sends the units of a fight. The player's own team must be the first one.
void sendUnits(Session& session, std::initializer_list<const std::vector<Fighter>*> teams);
// Sends the record of a fight in as many messages as necessary. `origin` is the part of the first message that says
// what kind of fight it was.
void sendRecord(Session& session, const FightRecord& record, const Body& origin);

// --- Duels ---

// A fight between the player's team and another one. Both teams are as the fight has left them, and `record` says how
// it went.
struct Duel {
  std::vector<Fighter> own;
  std::vector<Fighter> rival;
  FightRecord record;

  bool isWon() const { return record.stars > 0; }
};

// The rules in which kinds of duels differ.
struct DuelRules {
  // The highest number of heroes in the player's team and in the other one.
  size_t own = 8;
  size_t rivals = 8;

  // If true, the team with the greater combat power has the slots 0 to 7. If false, the player's team has them.
  bool isStrongerFirst = true;
};

// Simulates a duel between the lineups of two players.
Duel fightDuel(World& world, const Role& player, const Role& opponent, const DuelRules& rules = {});
// Sends the record of a duel, and gives the player the forge points that each duel brings.
void sendRecord(Session& session, const Duel& duel);

}  // namespace peer
