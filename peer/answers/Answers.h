#pragma once

#include <span>

#include "peer/Session.h"

namespace peer {

// One message that a server answers.
//
// To answer a new one, write a function beside its kin in this folder and a line for it in the table at the end of that
// file. The function reads the request field by field and sends what it likes through the session. A new file also
// wants its table named below and in Answers.cpp.
struct Answer {
  enum Asker { Anyone, Player };  // a player is somebody whose role is in the game

  uint8_t main;
  uint8_t sub;
  Asker asker;
  void (*give)(Session& session, Reader& request);
};
using Answers = std::span<const Answer>;

Answers loginAnswers();  // the only ones of the login server
Answers enteringAnswers();
Answers hubAnswers();
Answers heroAnswers();
Answers battleAnswers();

// Gives the account "tour", password "tour123", a new role if it has none, and applies the JSON merge patch to it.
void prepareTour(World& world, const std::filesystem::path& patch);

// None when the server has no answer to this message.
const Answer* answerTo(const Packet& request, ServerKind server);

}  // namespace peer
