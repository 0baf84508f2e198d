#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "peer/Things.h"

namespace peer {

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Thing, kind, id, count)

struct Mail {
  uint32_t id = 0;
  std::string title;          // clients get up to 35 bytes of it
  std::string text;           // up to 299
  std::vector<Thing> things;  // ingots, silver, honour and forge points once each, and four objects
  bool taken = false;
  bool known = false;  // to the player: from then on its days are counted
  int64_t until = 0;   // the day on which it goes
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mail, id, title, text, things, taken, known, until)
};

// Puts a mail into a role's box, and tells the player, if it is there. Equal things are added up; those for which one
// mail has no room come in another one. So all that has one cause is sent at once.
//
//   if (Role* winner = world.roles.find(id)) sendMail(world, *winner, {.title = "擂台奖励", .things = {ingots(50)}});
void sendMail(World& world, Role& role, Mail mail);

}  // namespace peer
