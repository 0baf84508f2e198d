#pragma once

#include <span>
#include <string>

#include "peer/Session.h"

namespace peer {

// What the game server tells a player about its own role, asked or not. All of them need a session that plays.

void sendRole(Session& session);
void sendBag(Session& session);
void sendHeroProperties(Session& session);
void sendMoney(Session& session);
void sendLevel(Session& session);

// A chest found in a battle. Without a key it stays closed and lies in the bag.
struct Chest {
  uint16_t item = 0;
  uint32_t silver = 0;  // that was in it; 0: closed
};
// Their number and records.
std::string chestList(std::span<const Chest> chests);
// The chapter in which the role fights, with the chests of the battle just over.
void sendChapter(Session& session, std::span<const Chest> chests = {});

// Seconds from the start of one battle in this chapter to the next.
int battleInterval(const World& world, int chapter);

// Milliseconds since 1970.
int64_t wallClock();

// What the role counts by the day begins anew on the next.
void turnDay(Role& role);

}  // namespace peer
