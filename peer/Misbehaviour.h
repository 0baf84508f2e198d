#pragma once

#include <chrono>
#include <limits>
#include <set>
#include <string>
#include <string_view>

#include "peer/Wire.h"

namespace peer {

// The faults that the login server or the game server shows on purpose, so that the client can be tested with them.
// Frames are counted from 1 on each connection, without the key block. A message id of 0/0 stands for no message.
struct Misbehaviour {
  static constexpr int kNever = std::numeric_limits<int>::max();

  // --- How bytes are sent ---

  std::chrono::milliseconds keyDelay{0};  // before the key block
  bool keySplit = false;                  // key block in two pieces
  bool keyCut = false;                    // last byte of the key block is missing, and the connection ends
  bool bytewise = false;                  // each byte separately
  bool joined = false;                    // frames that are sent together are one piece
  bool shortPackets = false;              // only one round of a battle in each packet
  int overlong = kNever;                  // number of a frame that is longer than allowed

  // --- What is missing ---

  int silent = kNever;       // number of the last frame that is sent; with 0, even the key block is missing
  int close = kNever;        // number of the frame after which the connection ends; with 0, after the key block
  MessageId closeAfter{};    // message after which the connection always ends
  MessageId closeOnce{};     // message after which the connection ends the first time
  MessageId lose{};          // message that is lost the first time, together with the connection
  std::set<MessageId> mute;  // requests that get no reply

  // --- Unusual answers ---

  int roles = 0;  // smallest number of roles that each account has
  bool noServers = false;
  bool refuseLogin = false;

  // Returns the lines of `--help` that describe the faults.
  static std::string help();
};

// The faults of both servers.
struct Misbehaviours {
  Misbehaviour login;
  Misbehaviour game;

  // Parses the value of the option `--misbehave`, such as "bytewise,game:close=3". Throws, with a text for the user, if
  // the value isn't valid.
  static Misbehaviours parse(std::string_view list);
};

}  // namespace peer
