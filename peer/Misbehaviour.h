#pragma once

#include <chrono>
#include <cstdint>
#include <limits>
#include <set>
#include <string>
#include <string_view>
#include <utility>

namespace peer {

// The ways in which one of the two servers goes wrong on purpose. Frames are counted from 1 on each connection.
struct Misbehaviour {
  static constexpr int kNever = std::numeric_limits<int>::max();

  std::chrono::milliseconds keyLate{0};
  bool keySplit = false;
  bool keyCut = false;
  bool bytewise = false;
  bool joined = false;
  bool shortPackets = false;
  int overlong = kNever;                     // this frame is longer than any may be
  int silent = kNever;                       // nothing is sent after this frame; 0: not even the key block
  int close = kNever;                        // the connection ends after this frame; 0: after the key block
  std::pair<uint8_t, uint8_t> closeAfter{};  // the connection ends after this message
  std::pair<uint8_t, uint8_t> closeOnce{};   // and goes well from then on
  std::pair<uint8_t, uint8_t> lose{};        // this message is lost, and the connection with it; once, too
  std::set<std::pair<uint8_t, uint8_t>> mute;
  int roles = 0;
  bool noServers = false;
  bool refuseLogin = false;

  // What `--help` says about the switches.
  static std::string help();
};

struct Misbehaviours {
  Misbehaviour login;
  Misbehaviour game;

  // Reads the switches of a list such as "bytewise,game:close=3". Throws with a text for the user.
  static Misbehaviours parse(std::string_view list);
};

}  // namespace peer
