#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "peer/Bytes.h"
#include "peer/Misbehaviour.h"
#include "peer/Sockets.h"
#include "peer/Wire.h"
#include "peer/World.h"

namespace peer {

// Reason for which a server refuses a request (message 2/1). Clients show the text that their table `errorcode` has for
// this number.
enum class Refusal : int32_t {
  // A game master has thrown the player out. Clients log out.
  Kicked = 4,
  // The login is no longer valid. Clients close the connection.
  LoginExpired = 18,
  // Another client plays the role now. Clients log out.
  LoggedInElsewhere = 19,
  // The free meal isn't served now. Clients no longer offer it.
  NoMealNow = 105,
  // The next battle isn't due yet. This reason is only for requests of battles: after any other request, clients would
  // continue to wait for the reply.
  BattleTooEarly = 131,

  // For all reasons below, clients only show the text.

  NameInvalid = 201,  // too short, too long, or with characters that aren't allowed
  NameTaken = 202,
  NotOpen = 203,      // feature isn't open yet, or event isn't running
  NotPossible = 204,  // any other reason
  TooFewIngots = 205,
  TooLittleSilver = 206,
  TooFewItems = 207,
  TooFewPoints = 208,  // for all other currencies
  LevelTooLow = 209,
  VipTooLow = 210,
  DoneForToday = 211,
  BagFull = 212,
  TooFewAttemptsLeft = 213,  // fewer than the player has requested
  OthersWereFaster = 214,
  WaitNotOver = 215,
  FundJustUsed = 216,  // another officer has just spent the guild's money

  NotFound = 220,
  GuildFull = 221,
  PostTooLow = 222,   // post in the guild
  PowerTooLow = 223,  // combat power

  CodeUnknown = 230,  // gift code
  CodeUsed = 231,
  InviterUnknown = 232,
};

// The servers whose clients have sessions. The web server has no sessions.
enum class ServerKind { Login, Game };

// A client's connection to the login server or the game server. The handlers of requests receive it: it says who has
// sent the request, and sends the reply.
class Session : public Connection {
 public:
  // Settings of a server. All its sessions share them, because some faults should happen only once: the session in
  // which such a fault happens removes it from the settings.
  struct Setup {
    ServerKind server;
    std::string handshakeKey;
    Misbehaviour misbehaviour;
    bool verbose = false;  // logs all messages
  };

  Session(World& sharedWorld, Setup& setup);
  ~Session() override;

  World& world;
  const Misbehaviour& misbehaviour;

  // The account and the key of its login (see Accounts). They are set when the client has proved its login to the game
  // server.
  std::string account;
  uint64_t loginKey = 0;

  // The role that the client plays, or null if it isn't in the game. Changed by `play` and `leave`.
  Role* role = nullptr;

  // Sends a message. If the connection has ended, stores the message in `World::undelivered` instead. A message that is
  // too long for a frame is left out. But if the reply to the current request is too long, this function throws, so
  // that the request is refused.
  void send(uint8_t main, uint8_t sub, const Body& body = {});
  // Sends a refusal in place of a reply.
  void refuse(Refusal why) { send(2, 1, Body().i32(static_cast<int32_t>(why))); }
  // Makes the session send this piece of equipment after the current request is handled. Call this for new pieces if
  // the reply has no room for their values.
  void sendEquipmentLater(uint64_t pieceUid) { unsentEquipment_.push_back(pieceUid); }

  // Enters the game with a role. If another session plays this role, that session is logged out.
  void play(Role& chosen);
  // Leaves the game, but keeps the connection.
  void leave();

 private:
  void opened() override;
  size_t received(std::string_view bytes) override;
  void handle(const Packet& request);
  void sendMissingValues();
  void sendFrame(std::string frame);
  void closeIfFaulty(MessageId sentMessage);
  void log(std::string_view text) const;

  Setup& setup_;
  const Keys keys_ = Keys::random();
  ClientFrames frames_{keys_};
  int sentFrames_ = 0;
  MessageId lastRequest_;  // last request that wasn't ignored

  // Uids of the equipment that is sent after the current request, see sendEquipmentLater().
  std::vector<uint64_t> unsentEquipment_;
  // Highest uid of the heroes whose properties the client has received.
  uint64_t newestKnownHeroUid_ = 0;
};

}  // namespace peer
