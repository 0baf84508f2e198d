#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <optional>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/NewRole.h"
#include "peer/Playback.h"
#include "peer/Reports.h"
#include "tests/peer/PeerProgram.h"
#include "tests/support/Places.h"

// The peer's world without a wire: a role asks as clients do, and the clock goes as fast as the test likes.
class PlayedWorld {
 public:
  explicit PlayedWorld(uint64_t seed = 1, uint8_t race = 1)
      : world({.data = folder_.path, .content = kContentFolder, .seed = seed}) {
    // The evening of a day with which a week and a month begin, so that these end alike whenever it is played.
    using namespace std::chrono;
    constexpr milliseconds kBegins = (sys_days(2026y / October / 1) + 19h).time_since_epoch();
    world.skip(kBegins.count() - world.now());
    role = &makeRole(world, "somebody", {.name = "LinChe", .race = race});
    logIn();
  }

  void logIn() {
    session_.emplace(world, setup_);
    session_->close();  // so that the world keeps what nobody hears
    session_->play(*role);
    startNewDayIfDue(world, *role);
    newestChapter = role->highestChapter;  // the role's record tells of them
    chapter = role->chapter;
    sendRole(*session_);
    sendBag(*session_);
    sendStory(*session_);
    sendHeroProperties(*session_);
    callAreas(&peer::Area::onLogin, *session_);
  }
  void logOut() { session_.reset(); }

  // Gives back what the client is told.
  std::vector<peer::Packet> ask(uint8_t main, uint8_t sub, const peer::Body& body = {}) {
    told();
    peer::Reader request(body.bytes());
    peer::findRequestHandler({main, sub, ""}, peer::ServerKind::Game)->handle(*session_, request);
    return told();
  }
  // A fight that nobody has to wait for, as the client is told of it.
  std::vector<peer::Packet> fight(const peer::Encounter& encounter) {
    told();
    peer::fight(*session_, encounter);
    return told();
  }
  std::vector<peer::Packet> fightAgainst(const peer::Role& rival) {
    told();
    const peer::FoughtBattle duel = fightDuel(world, *role, rival);
    sendUnits(*session_, {&duel.own, &duel.opponents});
    finishDuel(*session_, duel);
    return told();
  }
  // What it has been told since.
  std::vector<peer::Packet> told() {
    std::vector<peer::Packet> packets = std::exchange(world.undelivered[role->id], {});
    for (const peer::Packet& packet : packets) {
      if (packet.main != 2 || packet.sub != 11) continue;
      chapter = peer::Reader(packet.body).u16();
      newestChapter = std::max(newestChapter, chapter);
    }
    return packets;
  }
  void wait(int64_t seconds) {
    world.skip(1000 * seconds);
    world.tick();
  }

  const peer::Row& row(const peer::Equipment& piece) const { return world.tables["EquipBaseData"][piece.id]; }
  const peer::Row& row(const peer::Hero& hero) const { return world.tables["HeroBaseData"][hero.id]; }

 private:
  const TemporaryFolder folder_;

 public:
  peer::World world;
  peer::Role* role = nullptr;
  // What the client knows of the story: the last chapter that is open, and the one in which the battles go on.
  int newestChapter = 1, chapter = 1;

 private:
  peer::Session::Setup setup_{peer::ServerKind::Game};
  std::optional<peer::Session> session_;
};
