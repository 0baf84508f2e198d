#include "peer/Session.h"

#include <algorithm>
#include <iostream>
#include <utility>

#include "peer/Area.h"
#include "peer/Reports.h"

namespace peer {
namespace {

using namespace std::chrono_literals;

std::string nameOf(const Packet& packet) { return std::to_string(packet.main) + "/" + std::to_string(packet.sub); }

std::string describe(const Packet& packet) {
  return nameOf(packet) + ", " + std::to_string(packet.body.size()) + " bytes";
}

// Returns whether a fault has to happen at this message. If so, removes the fault from the settings of the server,
// because it should happen only once.
bool takeFault(MessageId& faultyMessage, MessageId message) {
  if (faultyMessage != message) return false;
  faultyMessage = Misbehaviour::kNoMessage;
  return true;
}

// Returns a frame that is longer than clients allow.
std::string overlongFrame() {
  constexpr uint16_t kLength = 5000;
  return Body().u16(kLength).zeros(kLength).bytes();
}

// Returns the highest uid of the role's heroes. New heroes always have higher uids than older ones.
uint64_t newestHeroUid(const Role& role) {
  uint64_t newestUid = 0;
  for (const Hero& hero : role.heroes) {
    newestUid = std::max(newestUid, hero.uid);
  }
  return newestUid;
}

}  // namespace

Session::Session(World& sharedWorld, Setup& setup)
    : world(sharedWorld), misbehaviour(setup.misbehaviour), setup_(setup) {}

Session::~Session() { leave(); }

// --- The game ---

void Session::play(Role& chosen) {
  leave();

  if (Session* earlier = world.sessionOf(chosen.id)) {
    earlier->refuse(Refusal::LoggedInElsewhere);
    earlier->leave();
    earlier->close();
  }

  role = &chosen;
  newestKnownHeroUid_ = newestHeroUid(chosen);  // the login sends the properties of all heroes
  world.activeSessions[chosen.id] = this;
}

void Session::leave() {
  if (role) world.activeSessions.erase(role->id);
  role = nullptr;
}

// --- Receiving ---

// Sends the key block, with which every connection begins.
void Session::opened() {
  const bool sendsNothing = misbehaviour.lastSentFrame == 0;
  if (sendsNothing) return;

  std::string block = keyBlock(keys_, setup_.handshakeKey);
  if (misbehaviour.keyCut) block.pop_back();
  if (misbehaviour.keySplit) {
    constexpr auto kPauseBetweenPieces = 200ms;
    const size_t half = block.size() / 2;
    write(block.substr(0, half), misbehaviour.keyDelay);
    write(block.substr(half), kPauseBetweenPieces);
  } else {
    write(std::move(block), misbehaviour.keyDelay);
  }

  if (misbehaviour.keyCut || misbehaviour.closeAfterFrame == 0) close();
}

size_t Session::received(std::string_view bytes) {
  std::string_view rest = bytes;
  try {
    while (const auto request = frames_.takePacket(rest)) {
      handle(*request);
    }
  } catch (const ClientFrames::Damaged& damage) {
    log(damage.what());
    close();
  }
  return bytes.size() - rest.size();
}

void Session::handle(const Packet& request) {
  if (setup_.verbose) log("received " + describe(request));

  const MessageId id{request.main, request.sub};
  if (misbehaviour.ignoredRequests.contains(id)) return;

  const RequestHandler* handler = findRequestHandler(request, setup_.server);
  if (!handler) return log("no handler for " + nameOf(request));
  const bool needsRole = handler->allowedSender == RequestHandler::Player;
  if (needsRole && !role) return log("ignored " + nameOf(request) + ", because the client plays no role yet");

  lastRequest_ = id;
  try {
    Reader reader(request.body);
    handler->handle(*this, reader);
  } catch (const std::exception& failure) {
    log("the handler of " + nameOf(request) + " failed: " + failure.what());
    refuse(Refusal::NotPossible);
  }

  if (!role) return;  // the client isn't in the game
  sendMissingValues();
  callAreas(&Area::sendProgress, *this);
}

// --- Sending ---

void Session::send(uint8_t main, uint8_t sub, const Body& body) {
  const Packet packet{main, sub, body.bytes()};
  const MessageId id{main, sub};

  // A reply has the ids of its request. If a reply is too long, serverFrame() throws below, and handle() refuses the
  // request, because the client waits for an answer. Any other message that is too long is only left out.
  const bool isReply = id == lastRequest_;
  const bool isTooLong = packet.body.size() > kLongestBody;
  if (isTooLong && !isReply) return log(nameOf(packet) + " is too long, and left out");

  const bool isLost = takeFault(setup_.misbehaviour.lostMessage, id);
  if (isLost) close();
  if (isClosing()) {
    if (role) world.undelivered[role->id].push_back(packet);
    return;
  }

  if (setup_.verbose) log("sends " + describe(packet));
  ++sentFrames_;
  const bool isSilent = sentFrames_ > misbehaviour.lastSentFrame;
  if (isSilent) return;

  std::string frame = serverFrame(packet, keys_);
  if (sentFrames_ == misbehaviour.overlongFrame) frame = overlongFrame();
  sendFrame(std::move(frame));
  closeIfFaulty(id);
}

// Ends the connection if one of the server's faults is that it ends after this message.
void Session::closeIfFaulty(MessageId sentMessage) {
  const bool endsOnce = takeFault(setup_.misbehaviour.closeOnceAfterMessage, sentMessage);
  const bool endsAlways = sentMessage == misbehaviour.closeAfterMessage;
  const bool endsAfterFrame = sentFrames_ == misbehaviour.closeAfterFrame;
  if (endsOnce || endsAlways || endsAfterFrame) close();
}

// Sends a frame as one separate piece. Some faults divide it into several pieces, or join it with the frame before it.
void Session::sendFrame(std::string frame) {
  if (misbehaviour.bytewise) {
    // Pauses between the first bytes, which are the length and the ids, ensure that they arrive separately. Pauses
    // between all bytes would take too long.
    constexpr size_t kBytesWithPause = 8;
    for (size_t i = 0; i < frame.size(); ++i) {
      write(frame.substr(i, 1), i < kBytesWithPause ? 1ms : 0ms);
    }
  } else if (misbehaviour.joined) {
    appendToLastPiece(frame);
  } else {
    write(std::move(frame));
  }
}

// Sends the values of new objects that the client still lacks after a reply. Replies have no room for the properties of
// new heroes, and some have none for the values of new equipment (see sendEquipmentLater()).
void Session::sendMissingValues() {
  for (const uint64_t pieceUid : unsentEquipment_) {
    const Equipment* piece = find(role->equipment, pieceUid);
    if (piece) sendEquipment(*this, *piece);
  }
  unsentEquipment_.clear();

  for (const Hero& hero : role->heroes) {
    const bool isNew = hero.uid > newestKnownHeroUid_;
    if (isNew) sendHeroProperties(*this, hero);
  }
  newestKnownHeroUid_ = newestHeroUid(*role);
}

void Session::log(std::string_view text) const {
  const char* const server = setup_.server == ServerKind::Login ? "login server" : "game server";
  std::cerr << server << ": " << text << std::endl;
}

}  // namespace peer
