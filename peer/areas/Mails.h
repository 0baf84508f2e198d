#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "peer/States.h"
#include "peer/Things.h"

namespace peer {

// Lets saved structs, such as Mail, contain things.
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Thing, kind, id, count)

// A mail from the game to a player. The player can claim the attached things once, and delete the mail.
struct Mail {
  uint32_t id = 0;  // unique among the role's mails

  // UTF-8. Clients receive at most 35 bytes of the title and 299 bytes of the text.
  std::string title;
  std::string text;

  // The attached things. Clients receive at most four objects (items, equipment, skills and heroes), and one amount
  // each of ingots, silver, honour and forge points.
  std::vector<Thing> things;
  bool taken = false;  // the player has claimed the things

  // Whether the player's client has received the mail. If so, `until` is the day on which the mail is deleted, in days
  // since 1970.
  bool known = false;
  int64_t until = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mail, id, title, text, things, taken, known, until)
};

// Stores a mail for the role. If the player is in the game, also sends it to him.
//
// Attach everything that has the same cause to one mail. The function adds up equal things, and splits the mail if it
// still has more than four objects:
//
//   if (Role* winner = world.roles.find(id)) sendMail(world, *winner, {.title = "擂台奖励", .things = {ingots(50)}});
void sendMail(World& world, Role& role, Mail mail);

}  // namespace peer
