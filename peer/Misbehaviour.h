#pragma once

#include <chrono>
#include <limits>
#include <set>
#include <string>
#include <string_view>

#include "peer/Wire.h"

namespace peer {

// The faults that one server shows on purpose, so that the client can be tested with them. Some faults happen at a
// certain frame: the frames that the server sends on a connection are counted from 1, without the key block.
struct Misbehaviour {
  static constexpr int kNever = std::numeric_limits<int>::max();
  static constexpr MessageId kNoMessage{0, 0};

  // --- The form of the sent bytes ---

  std::chrono::milliseconds keyDelay{0};  // delay before the key block
  bool keySplit = false;                  // key block arrives in two pieces
  bool keyCut = false;                    // key block lacks its last byte, and the connection ends
  bool bytewise = false;                  // frames arrive byte by byte
  bool joined = false;                    // frames sent together arrive as one piece
  bool shortPackets = false;              // each packet of a battle has only one round
  int overlongFrame = kNever;             // number of a frame that is longer than allowed

  // --- Missing messages ---

  // Number of the last frame that is sent. If it is 0, not even the key block is sent.
  int lastSentFrame = kNever;
  // Number of the frame after which the connection ends. If it is 0, the connection ends after the key block.
  int closeAfterFrame = kNever;
  // Message after which the connection ends, every time that it is sent.
  MessageId closeAfterMessage = kNoMessage;
  // Message after which the connection ends, but only the first time.
  MessageId closeOnceAfterMessage = kNoMessage;
  // Message that gets lost the first time, because the connection ends before it.
  MessageId lostMessage = kNoMessage;
  // Requests that the server ignores.
  std::set<MessageId> ignoredRequests;

  // --- Unusual replies ---

  int minRoles = 0;          // lowest number of roles per account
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
