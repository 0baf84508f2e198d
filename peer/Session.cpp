#include "peer/Session.h"

#include <algorithm>
#include <iostream>
#include <utility>

#include "peer/Area.h"
#include "peer/Reports.h"

namespace peer {
namespace {

using namespace std::chrono_literals;

constexpr auto kKeyPause = 200ms;

std::string nameOf(const Packet& packet) { return std::to_string(packet.main) + "/" + std::to_string(packet.sub); }

// What goes wrong only once goes well from then on.
bool happensNow(std::pair<uint8_t, uint8_t>& once, std::pair<uint8_t, uint8_t> message) {
  if (once != message) return false;
  once = {};
  return true;
}

// They get their ids one after the other.
uint64_t newestHero(const Role& role) {
  uint64_t newest = 0;
  for (const Hero& hero : role.heroes) {
    newest = std::max(newest, hero.uid);
  }
  return newest;
}

}  // namespace

Session::Session(World& sharedWorld, Setup& setup)
    : world(sharedWorld), misbehaviour(setup.misbehaviour), setup_(setup) {}

Session::~Session() { leave(); }

void Session::opened() {
  if (misbehaviour.silent == 0) return;
  std::string block = keyBlock(keys_, setup_.handshakeKey);
  if (misbehaviour.keyCut) block.pop_back();
  const size_t first = misbehaviour.keySplit ? block.size() / 2 : block.size();
  write(block.substr(0, first), misbehaviour.keyLate);
  if (first < block.size()) write(block.substr(first), kKeyPause);
  if (misbehaviour.keyCut || misbehaviour.close == 0) close();
}

size_t Session::received(std::string_view bytes) {
  const size_t all = bytes.size();
  try {
    while (const auto packet = frames_.next(bytes)) {
      answer(*packet);
    }
  } catch (const ClientFrames::Damaged& damage) {
    log(damage.what());
    close();
  }
  return all - bytes.size();
}

void Session::answer(const Packet& packet) {
  if (setup_.verbose) log("asked " + nameOf(packet) + ", " + std::to_string(packet.body.size()) + " bytes");
  if (misbehaviour.mute.contains({packet.main, packet.sub})) return;
  const RequestHandler* known = findRequestHandler(packet, setup_.server);
  if (!known) return log("no answer to " + nameOf(packet));
  if (known->asker == RequestHandler::Player && !role) return log("nobody plays yet who could ask " + nameOf(packet));
  asked_ = {packet.main, packet.sub};
  try {
    Reader body(packet.body);
    known->handle(*this, body);
  } catch (const std::exception& failure) {
    log("the answer to " + nameOf(packet) + " failed: " + failure.what());
    refuse(Refusal::NotPossible);
  }
  if (role) tellTheRest();
  if (role) callAreas(&Area::afterRequest, *this);
}

void Session::tellTheRest() {
  for (const uint64_t uid : std::exchange(untold_, {})) {
    if (const Equipment* piece = find(role->equipment, uid)) sendEquipment(*this, *piece);
  }
  const uint64_t known = std::exchange(lastHero_, newestHero(*role));
  for (const Hero& hero : role->heroes) {
    if (hero.uid > known) sendHeroProperties(*this, hero);
  }
}

void Session::send(uint8_t main, uint8_t sub, const Body& body) {
  const Packet packet{main, sub, body.bytes()};
  // An answer that can't be sent is refused. Whatever else comes with it costs only itself.
  if (packet.body.size() > kLongestBody && std::pair(main, sub) != asked_) {
    return log(nameOf(packet) + " is too long, and left out");
  }
  if (happensNow(setup_.misbehaviour.lose, {main, sub})) close();
  if (isClosing()) {
    if (role) world.missed[role->id].push_back(packet);
    return;
  }
  if (setup_.verbose) log("sends " + nameOf(packet) + ", " + std::to_string(packet.body.size()) + " bytes");
  if (++sent_ > misbehaviour.silent) return;

  std::string frame = serverFrame(packet, keys_);
  if (sent_ == misbehaviour.overlong) frame = Body().u16(5000).zeros(5000).bytes();
  if (misbehaviour.bytewise) {
    // Pauses for the first bytes make sure that the length and the ids arrive apart; more would take too long.
    for (size_t i = 0; i < frame.size(); ++i) {
      write(frame.substr(i, 1), i < 8 ? 1ms : 0ms);
    }
  } else if (misbehaviour.joined) {
    writeWithLast(frame);
  } else {
    write(std::move(frame));
  }
  if (sent_ == misbehaviour.close || std::pair(main, sub) == misbehaviour.closeAfter) close();
  if (happensNow(setup_.misbehaviour.closeOnce, {main, sub})) close();
}

void Session::play(Role& chosen) {
  leave();
  if (const auto other = world.activeSessions.find(chosen.id); other != world.activeSessions.end()) {
    Session& earlier = *other->second;
    earlier.refuse(Refusal::LoggedInAgain);
    earlier.leave();
    earlier.close();
  }
  role = &chosen;
  lastHero_ = newestHero(chosen);  // a login tells of all
  world.activeSessions[chosen.id] = this;
}

void Session::leave() {
  if (role) world.activeSessions.erase(role->id);
  role = nullptr;
}

void Session::log(std::string_view what) const {
  std::cerr << (setup_.server == ServerKind::Login ? "login server: " : "game server: ") << what << std::endl;
}

}  // namespace peer
