#pragma once

#include <span>
#include <string>

#include "peer/Session.h"
#include "peer/Things.h"

// Messages and records that describe a role to its player, or to other players.
namespace peer {

// --- Messages to the player about his own role ---
//
// The session must have a role.

// Sends the role's record: its level, currencies, counters and so on. Every login begins with this message.
void sendRole(Session& session);
// Sends the level, the experience and the VIP level.
void sendLevel(Session& session);
// Sends the balances of ingots, silver and glint (the currency of the platform that sells the game). If a recharge has
// changed them, `order` is the id of its order.
void sendMoney(Session& session, const std::string& order = "");
// Sends the balances of all points, such as honour, and the numbers of duels, attempts at bosses and quick battles.
void sendPoints(Session& session);

// Sends all objects that the role owns.
void sendBag(Session& session);
// Sends a hero with his properties.
void sendHero(Session& session, const Hero& hero);
void sendSkills(Session& session);
void sendEquipment(Session& session, const Equipment& piece);

// Sends the battle properties of one hero, or of all.
void sendHeroProperties(Session& session, const Hero& hero);
void sendHeroProperties(Session& session);

// Sends the things that the player has received. Clients show this list until the next one arrives. So an empty list
// has an effect, too: it removes the old one.
void sendGains(Session& session, std::span<const Gain> gains);

// --- Records in messages ---

// Returns the record of 588 bytes that sendRole() sends. Some of its fields come from Area::fillPlayerRecord.
Record roleRecord(const World& world, const Role& role);

// Returns the record of 76 bytes that describes a piece of equipment.
Body record(const World& world, const Role& role, const Equipment& piece);
// Returns the record of 234 bytes that describes a hero.
Body record(const World& world, const Role& role, const Hero& hero);

// Returns the record of 702 bytes that describes a player in rankings and as an opponent.
Body rankRecord(const World& world, const Role& player, uint32_t rank);

// A chest from a battle, or several closed ones of the same kind. If the player has the key, the server opens a chest
// at once, and the bag receives the content instead of the chest.
struct Chest {
  uint16_t item = 0;     // id of the chest
  uint16_t content = 0;  // item id, or 0 if closed
  uint32_t count = 1;    // number of closed chests
};
// Returns the number of chests and their records.
std::string chestList(std::span<const Chest> chests);

}  // namespace peer
