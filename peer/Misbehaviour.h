#pragma once

#include <chrono>
#include <limits>
#include <set>
#include <string>
#include <string_view>

#include "peer/Wire.h"

namespace peer {

// The faults that one server shows on purpose, so that the client can be tested with them. The frames of each
// connection are numbered from 1. The key block doesn't count as a frame.
struct Misbehaviour {
  static constexpr int kNever = std::numeric_limits<int>::max();
  static constexpr MessageId kNoMessage{0, 0};

  // --- The form of the sent bytes ---

  std::chrono::milliseconds keyDelay{0};  // delay before the key block
  bool keySplit = false;                  // key block arrives in two pieces
  bool keyCut = false;                    // key block lacks its last byte, and the connection ends
  bool bytewise = false;                  // frames arrive byte by byte
  bool joined = false;                    // frames sent together are one piece
  bool shortPackets = false;              // each packet of a battle has only one round
  int overlong = kNever;                  // number of a frame that is longer than allowed

  // --- Missing messages ---

  // Number of the last frame that is sent. If it is 0, not even the key block is sent.
  int silent = kNever;
  // Number of the frame after which the connection ends. If it is 0, the connection ends after the key block.
  int close = kNever;
  // Message after which the connection ends, each time or only the first time.
  MessageId closeAfter = kNoMessage;
  MessageId closeOnce = kNoMessage;
  // Message before which the connection ends, but only the first time. So the message is lost.
  MessageId lose = kNoMessage;
  // Requests that get no reply.
  std::set<MessageId> mute;

  // --- Unusual replies ---

  int roles = 0;             // each account has at least so many roles
  bool noServers = false;    // server list is empty
  bool refuseLogin = false;  // nobody can log in to an account

  // Returns the lines of `--help` that describe the faults.
  static std::string help();
};

// The faults of the login server and of the game server.
struct Misbehaviours {
  Misbehaviour login;
  Misbehaviour game;

  // Parses the value of the option `--misbehave`, such as "bytewise,game:close=3". Throws, with a text for the user, if
  // it isn't valid.
  static Misbehaviours parse(std::string_view list);
};

}  // namespace peer
