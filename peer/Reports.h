#pragma once

#include <span>
#include <string>

#include "peer/Session.h"
#include "peer/Things.h"

namespace peer {

// What the game server tells a player about its own role, asked or not. All of them need a session that plays.

void sendRole(Session& session);  // the record, which areas write their part of
Record roleRecord(const World& world, const Role& role);
void sendBag(Session& session);
void sendHero(Session& session, const Hero& hero);  // his record, and how strong he is
void sendSkills(Session& session);
void sendEquipment(Session& session, const Equipment& piece);
void sendHeroProperties(Session& session, const Hero& hero);
void sendHeroProperties(Session& session);                        // of all
void sendMoney(Session& session, const std::string& order = "");  // of the recharge that it comes from, if any
void sendPoints(Session& session);  // honour and all the others, and what is left of today's attempts
void sendLevel(Session& session);
// What has come into the bag. Without anything, clients still forget what came before.
void sendGains(Session& session, std::span<const Gain> gains);

// A chest found in a battle. Without a key it stays closed. It lies in the bag, or what it held.
struct Chest {
  uint16_t item = 0;
  uint16_t held = 0;   // an item; 0: closed
  uint32_t count = 1;  // of closed ones
};
// Their number and records.
std::string chestList(std::span<const Chest> chests);

// Seconds from the start of one battle in this chapter to the next.
int battleInterval(const World& world, int chapter);

// The records of 76 and 234 bytes that the bag and several replies carry.
Body record(const World& world, const Role& role, const Equipment& piece);
Body record(const World& world, const Role& role, const Hero& hero);

// How a player stands in lists and against rivals, in 702 bytes.
Body rankRecord(const World& world, const Role& player, uint32_t rank);

}  // namespace peer
