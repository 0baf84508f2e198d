#pragma once

#include <initializer_list>
#include <vector>

#include "peer/Fight.h"
#include "peer/Session.h"

namespace peer {

// Fights as clients play them back: first who takes part, then the record.

// Whether the one before is long enough ago.
bool isBattleDue(const World& world, const Role& role);

// The heroes whom a role sends into battle, by their places. Against other players the lead hero uses other skills.
using KnownSkills = std::array<uint64_t, 5>;
std::vector<Fighter> lineup(const World& world, const Role& role, KnownSkills Hero::* ofLead = &Hero::battleSkills);

// The player's team comes first.
void sendUnits(Session& session, std::initializer_list<const std::vector<Fighter>*> teams);
// In as many packets as the rounds take. The head says what kind of fight it was.
void sendRecord(Session& session, const FightRecord& record, const Body& head);

// The player's team against another, as the fight has left them. The record says where each of them stood.
struct Duel {
  std::vector<Fighter> own, rival;
  FightRecord record;
  bool isWon() const { return record.stars > 0; }
};
// Against the team of another player, in which places count anew.
struct DuelRules {
  size_t own = 8, rivals = 8;   // so many heroes on each side at the most
  bool isStrongerFirst = true;  // who has the slots 0 to 7; else the player, whoever is stronger
};
Duel fightDuel(World& world, const Role& player, const Role& rival, const DuelRules& rules = {});
void sendRecord(Session& session, const Duel& duel);  // and gives the points that every duel brings

}  // namespace peer
