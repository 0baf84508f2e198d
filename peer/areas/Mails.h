#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "peer/States.h"
#include "peer/Things.h"

namespace peer {

// Allows saved structs, such as Mail, to contain things.
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(Thing, kind, id, count)

// A mail from the game to a player. He can claim the attached things, and delete the mail.
struct Mail {
  uint32_t id = 0;  // unique among the role's mails

  // UTF-8. Clients receive at most 35 bytes of the title and 299 bytes of the text.
  std::string title;
  std::string text;

  // The attachments. There is room for four objects, and for one amount each of ingots, silver, honour and forge
  // points. sendMail() accepts more.
  std::vector<Thing> things;
  bool taken = false;  // the attachments are claimed

  // The mail is deleted 30 days after the player's client has received it. `known` says whether it has, and `until` is
  // the day of the deletion, in days since 1970.
  bool known = false;
  int64_t until = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mail, id, title, text, things, taken, known, until)
};

// Stores a mail for the role. If the player is in the game, also sends it to him.
//
// Adds up equal things. If one mail has no room for all objects, sends several with the same text. So pass everything
// with the same cause in one call:
//
//   if (Role* winner = world.roles.find(id)) sendMail(world, *winner, {.title = "擂台奖励", .things = {ingots(50)}});
void sendMail(World& world, Role& role, Mail mail);

}  // namespace peer
