#pragma once

#include <span>
#include <string>

#include "peer/Session.h"
#include "peer/Things.h"

// Messages and records that describe a role to its player, or to other players.
namespace peer {

// --- Messages to the player about his own role. The session must have a role.

// Sends the record with which every login begins: the role's level, currencies, counters and so on.
void sendRole(Session& session);
// Sends the level, the experience and the VIP level.
void sendLevel(Session& session);
// Sends ingots, silver and glint. `order` is the number of the recharge that has changed them, if there is one.
void sendMoney(Session& session, const std::string& order = "");
// Sends all other currencies, and the remaining attempts of the day.
void sendPoints(Session& session);

// Sends all objects that the role owns.
void sendBag(Session& session);
// Sends the record of a hero, and his properties.
void sendHero(Session& session, const Hero& hero);
void sendSkills(Session& session);
void sendEquipment(Session& session, const Equipment& piece);

// Sends the battle properties of one hero, or of all.
void sendHeroProperties(Session& session, const Hero& hero);
void sendHeroProperties(Session& session);

// Tells the player what he has received. The client shows this list until the next one arrives. So an empty list isn't
// superfluous: it removes the former one.
void sendGains(Session& session, std::span<const Gain> gains);

// --- Records in messages

// Returns the 588 bytes of sendRole(). The areas of the game fill a part of them.
Record roleRecord(const World& world, const Role& role);

// Returns the 76 bytes that describe a piece of equipment.
Body record(const World& world, const Role& role, const Equipment& piece);
// Returns the 234 bytes that describe a hero.
Body record(const World& world, const Role& role, const Hero& hero);

// Returns the 702 bytes that describe a player in rankings and as an opponent.
Body rankRecord(const World& world, const Role& player, uint32_t rank);

// A chest from a battle. If the player has a key, the chest is opened at once, and its content is in the bag. Otherwise
// the chest itself is there.
struct Chest {
  uint16_t item = 0;     // id of the chest
  uint16_t content = 0;  // item id; 0 while closed
  uint32_t count = 1;    // number of closed chests
};
// Returns the number of chests and their records.
std::string chestList(std::span<const Chest> chests);

// --- Idle battles

// Returns the seconds from the start of one battle in the chapter to the start of the next one.
int battleInterval(const World& world, int chapter);

}  // namespace peer
