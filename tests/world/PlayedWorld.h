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
#include "tests/peer/Messages.h"
#include "tests/peer/PeerProgram.h"
#include "tests/peer/Requests.h"
#include "tests/support/Places.h"

// The world of the test servers, without a network, and a player in it. The test sends the player's requests as clients
// do, and moves the clock.
class PlayedWorld {
 public:
  static constexpr int64_t kHour = 3600, kDay = 24 * kHour;  // seconds

  explicit PlayedWorld(uint64_t seed = 1, uint8_t characterClass = 1)
      : world({.data = folder_.path, .content = kContentFolder, .seed = seed}) {
    // Each test begins at seven in the evening of a Thursday that is the first day of a month. The weeks of the servers
    // begin on Thursdays. So the next week and the next month always begin after the same time, whenever the test runs.
    using namespace std::chrono;
    constexpr milliseconds kBeginning = (sys_days(2026y / October / 1) + 19h).time_since_epoch();
    world.skip(kBeginning.count() - world.now());
    role = &makeRole(world, "somebody", {.name = "LinChe", .race = characterClass});
    logIn();
  }

  void logIn() {
    session_.emplace(world, setup_);
    session_->close();  // a closed session stores its messages in the world, from which newMessages() takes them
    session_->play(*role);
    startNewDayIfDue(world, *role);
    newestChapter = role->highestChapter;  // clients read it in the player record
    chapter = role->chapter;
    sendRole(*session_);
    sendBag(*session_);
    sendStory(*session_);
    sendHeroProperties(*session_);
    callAreas(&peer::Area::onLogin, *session_);
  }
  void logOut() { session_.reset(); }

  // Returns all messages that the client has received since the last call.
  std::vector<peer::Packet> newMessages() {
    std::vector<peer::Packet> packets = std::exchange(world.undelivered[role->id], {});
    for (const peer::Packet& packet : packets) {
      if (idOf(packet) != message::Chapter) continue;
      chapter = peer::Reader(packet.body).u16();
      newestChapter = std::max(newestChapter, chapter);
    }
    return packets;
  }

  // --- Requests and fights ---
  //
  // These functions return the messages that the client receives for a request or a fight. They discard all earlier
  // messages, even if the test hasn't read them.

  std::vector<peer::Packet> request(peer::MessageId id, const peer::Body& body = {}) {
    newMessages();
    peer::Reader request(body.bytes());
    peer::findRequestHandler({id.first, id.second, ""}, peer::ServerKind::Game)->handle(*session_, request);
    return newMessages();
  }
  // Result of tryRequest() for a request that isn't refused.
  static constexpr std::nullopt_t kAccepted = std::nullopt;
  // Sends a request, and returns the reason if it is refused.
  std::optional<peer::Refusal> tryRequest(peer::MessageId id, const peer::Body& body = {}) {
    const std::vector<peer::Packet> replies = request(id, body);
    if (!isRefused(replies)) return kAccepted;
    return static_cast<peer::Refusal>(message::kReason.in(replies.front().body));
  }
  // Requests the next idle battle in a chapter, or a battle against the chapter's boss.
  std::vector<peer::Packet> fightInChapter(int number) {
    return request(message::FightInChapter, message::idleBattle(static_cast<uint16_t>(number)));
  }
  std::vector<peer::Packet> fightChapterBoss(int number) {
    return request(message::FightInChapter, message::bossBattle(static_cast<uint16_t>(number)));
  }
  std::vector<peer::Packet> requestDraw(message::DrawKind kind) {
    return request(message::Recruit, message::heroDraw(kind));
  }
  // Let the player fight without a request, so that no interval or limit applies.
  std::vector<peer::Packet> fight(const peer::Encounter& encounter) {
    newMessages();
    peer::fight(*session_, encounter);
    return newMessages();
  }
  std::vector<peer::Packet> fightAgainst(const peer::Role& opponent) {
    newMessages();
    const peer::FoughtBattle duel = fightDuel(world, *role, opponent);
    sendUnits(*session_, {&duel.own, &duel.opponents});
    finishDuel(*session_, duel);
    return newMessages();
  }

  // --- Replies ---

  static bool isRefused(const std::vector<peer::Packet>& replies) {
    return !replies.empty() && idOf(replies.front()) == message::Refused;
  }
  // Returns the body of the first message with this id. The test fails if there is none.
  peer::Reader find(std::vector<peer::Packet> packets, peer::MessageId id) {
    searched_ = std::move(packets);
    const auto found = std::ranges::find(searched_, id, idOf);
    if (found != searched_.end()) return peer::Reader(found->body);
    ADD_FAILURE() << "message " << +id.first << '/' << +id.second << " is missing";
    return peer::Reader("");
  }

  // Return the chapter of the idle battles, and the highest open one, as the client shows them.
  int shownIdleChapter() const { return chapter; }
  int shownHighestChapter() const { return newestChapter; }

  // Moves the clock forward. Then lets the world do once what it does every second.
  void wait(int64_t seconds) {
    world.skip(1000 * seconds);
    world.tick();
  }
  // Waits for the first world boss, who comes in the server's first second.
  void waitForFirstWorldBoss() { wait(1); }

  const peer::Row& row(const peer::Equipment& piece) const { return world.tables["EquipBaseData"][piece.id]; }
  const peer::Row& row(const peer::Hero& hero) const { return world.tables["HeroBaseData"][hero.id]; }
  const peer::Row& missionRow(int mission) const { return world.tables["MissionBaseData"][mission]; }

 private:
  const TemporaryFolder folder_;  // declared before the world, which saves its files there

 public:
  peer::World world;
  peer::Role* role = nullptr;
  // The highest open chapter and the chapter of the idle battles, as the client knows them from the login and from the
  // messages that newMessages() has returned.
  int newestChapter = 1;
  int chapter = 1;

 private:
  peer::Session::Setup setup_{peer::ServerKind::Game};
  std::optional<peer::Session> session_;
  std::vector<peer::Packet> searched_;  // find() returns a reader of a body in this list
};
