#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "peer/Bytes.h"
#include "peer/Misbehaviour.h"
#include "peer/Sockets.h"
#include "peer/Wire.h"
#include "peer/World.h"

namespace peer {

// Why a request is refused. Clients look the text up in their table "errorcode".
enum class Refusal : int32_t {
  LoginOver = 18,      // clients close the connection
  LoggedInAgain = 19,  // clients log out
  NoMealNow = 105,
  TooEarly = 131,  // for the next battle, and for nothing else: clients wait for no answer to that
  NameUnfit = 201,
  NameTaken = 202,
  NotOpen = 203,
  NotPossible = 204,
  TooFewIngots = 205,
  TooLittleSilver = 206,
  TooFewItems = 207,
  TooFewPoints = 208,
  LevelTooLow = 209,
  VipTooLow = 210,
  DoneForToday = 211,
  BagFull = 212,
  TooFewLeft = 213,  // today, for so many at once
  TooSlow = 214,     // somebody else has it now
  NotYet = 215,      // a pause isn't over
  FundSpent = 216,   // by another officer of the guild
  NotFound = 220,
  GuildFull = 221,
  PostTooLow = 222,
  PowerTooLow = 223,
  CodeUnknown = 230,
  CodeUsed = 231,
  InviterUnknown = 232,
};

enum class ServerKind { Login, Game };

// One client on one of the two servers: what the answers know of it, and what they may do.
class Session : public Connection {
 public:
  struct Setup {
    ServerKind server;
    std::string handshakeKey;
    Misbehaviour misbehaviour;
    bool verbose = false;
  };

  // What goes wrong only once is taken out of the setup.
  Session(World& sharedWorld, Setup& setup);
  ~Session() override;

  World& world;
  const Misbehaviour& misbehaviour;
  std::string account;   // once its login was checked
  uint64_t key = 0;      // of that login
  Role* role = nullptr;  // once it plays

  void send(uint8_t main, uint8_t sub, const Body& body = {});
  void refuse(Refusal why) { send(2, 1, Body().i32(static_cast<int32_t>(why))); }
  // Once the request is answered, the client is told of this piece of equipment.
  void tellLater(uint64_t piece) { untold_.push_back(piece); }
  // Another session that plays the same role is logged out.
  void play(Role& chosen);
  void leave();

 private:
  void opened() override;
  size_t received(std::string_view bytes) override;
  void answer(const Packet& packet);
  void log(std::string_view what) const;

  // What no answer has had room for: clients know nothing of the strength of a hero that they have just been given.
  void tellTheRest();

  Setup& setup_;
  const Keys keys_ = Keys::random();
  ClientFrames frames_{keys_};
  int sent_ = 0;
  std::pair<uint8_t, uint8_t> asked_;  // the last request
  uint64_t lastHero_ = 0;              // whose strength the client knows
  std::vector<uint64_t> untold_;       // equipment
};

}  // namespace peer
