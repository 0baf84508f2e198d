#pragma once

#include <initializer_list>
#include <vector>

#include "peer/Session.h"

namespace peer {

// Fights as clients play them back: first who takes part, then the record.

// Whether the one before is long enough ago.
bool isBattleDue(const World& world, const Role& role);

// The heroes whom a role sends into battle, by their places. Against other players the lead hero uses other skills.
using KnownSkills = std::array<uint64_t, 5>;
std::vector<Fighter> lineup(const World& world, const Role& role, KnownSkills Hero::*ofLead = &Hero::battleSkills);

// The player's team comes first.
void sendUnits(Session& session, std::initializer_list<const std::vector<Fighter>*> teams);
// In as many packets as the rounds take. The head says what kind of fight it was.
void sendRecord(Session& session, const FightRecord& record, const Body& head);

// The player's team against that of another: places count anew there. The record says where each of them stood.
struct Duel {
  std::vector<Fighter> own, rival;
  FightRecord record;
  bool isWon() const { return record.stars > 0; }
};
Duel fightDuel(World& world, const Role& player, const Role& rival, size_t heroes = 8);
void sendRecord(Session& session, const Duel& duel);  // and gives the points that every duel brings

}  // namespace peer
