#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <memory>
#include <string>

#include "tests/peer/Client.h"
#include "tests/peer/Messages.h"
#include "tests/peer/PeerProgram.h"

// Reasons for which the servers refuse a request.
enum Refusal {
  LoginExpired = 18,
  LoggedInElsewhere = 19,
  BattleTooEarly = 131,
  NameInvalid = 201,
  NameTaken = 202,
  NotOpen = 203,
  NotPossible = 204,
  TooFewIngots = 205,
  TooLittleSilver = 206,
  TooFewItems = 207,
  LevelTooLow = 209,
  TooFewPoints = 208,
  VipTooLow = 210,
  DoneForToday = 211,
  BagFull = 212,
  OthersWereFaster = 214,
  WaitNotOver = 215,
  FundJustUsed = 216,
  NotFound = 220,
  CodeUnknown = 230,
  CodeUsed = 231,
  InviterUnknown = 232,
};

// The login server's reply to a login.
struct Account {
  bool accepted = false;
  uint64_t key = 0;  // proves the login to the game server
  std::string name;
};

// Role id of the prepared role (see PeerTest::startWithRole()).
constexpr uint32_t kPreparedRoleId = 1001;

// --- Bodies of requests ---

// Returns the body of EnterGame. Without a role id, the server chooses the role with the highest level.
inline peer::Body entry(const Account& account, uint32_t role = 0) {
  return peer::Body().text(account.name, 40).u64(account.key).i32(0).u16(5).zeros(8).u32(role);
}
// Returns the body of CreateRole. `race` is the character class.
inline peer::Body newRole(const std::string& name, uint8_t race = 2) {
  constexpr uint8_t kSex = 1;
  constexpr uint32_t kPartner = 10;  // hero id
  return peer::Body().text(name, 24).u8(kSex).u8(race).u32(kPartner);
}

// Returns the body of FightInChapter.
inline peer::Body battle(uint16_t chapter = 1, bool boss = false) { return peer::Body().u16(chapter).u16(boss).u16(0); }
// Returns the body of StartSweep that requests quick battles.
inline peer::Body quickBattles(uint16_t chapter = 1) {
  constexpr uint16_t kNoSweep = 0;
  return peer::Body().u16(chapter).u16(kNoSweep);
}

// --- Replies ---

// Return the offset of the first skill and of the first hero in a Bag message. Items and equipment come before them.
inline size_t skillsAt(const std::string& bag) {
  using namespace message;
  return kBagHeadSize + kItemSize * kItemCount.in(bag) + kPieceSize * kPieceCount.in(bag);
}
inline size_t heroesAt(const std::string& bag) {
  return skillsAt(bag) + message::kSkillSize * message::kSkillCount.in(bag);
}

// Waits for the next refusal, and returns its reason.
inline int32_t refusal(Client& client) { return message::kReason.in(client.expect(message::Refused)); }

// Returns whether a message is about the world boss. Such messages can arrive at any time.
inline bool isAboutWorldBoss(const peer::Packet& packet) {
  constexpr uint8_t kWorldBoss = 19;  // main id
  return packet.main == kWorldBoss;
}

// Matches a list of message ids that ends with `id`.
MATCHER_P(EndsWithMessage, id, "") { return !arg.empty() && arg.back() == id; }

// Sends a request to the web server, and returns its whole response. The request is a POST if there is a form, and a
// GET otherwise.
inline std::string webPage(int port, const std::string& path, const std::string& form = "") {
  const peer::Descriptor socket = connectTo(port);
  const std::string request = (form.empty() ? "GET " : "POST ") + path +
                              " HTTP/1.1\r\nHost: localhost\r\nContent-Length: " + std::to_string(form.size()) +
                              "\r\n\r\n" + form;
  send(socket.number(), request.data(), request.size(), MSG_NOSIGNAL);
  std::string reply;
  char buffer[4096];
  for (ssize_t count; (count = recv(socket.number(), buffer, sizeof buffer, 0)) > 0;) {
    reply.append(buffer, static_cast<size_t>(count));
  }
  return reply;
}

// Fixture for tests that talk to the test servers as clients do.
class PeerTest : public testing::Test {
 protected:
  static constexpr const char* kDevice = "and_0123456789";

  // Starts the servers. If they are running, ends them first. They keep their saved files.
  void start(const std::string& misbehaviour = "", int interval = 0, const std::vector<std::string>& options = {}) {
    stop();
    peer_ = std::make_unique<Peer>(folder_.path, misbehaviour, interval, options);
  }
  // Starts the servers with a prepared role. `role` has the changes to a new role, in the format of the saved files.
  void startWithRole(const std::string& role, int interval = 0, std::vector<std::string> options = {}) {
    const auto changes = folder_.path / "changes.json";
    std::ofstream(changes) << role;
    options.insert(options.end(), {"--prepare", changes});
    start("", interval, options);
  }
  void stop() {
    if (!peer_) return;
    EXPECT_EQ(peer_->end(), 0);
    peer_.reset();
  }
  void TearDown() override { stop(); }

  Client loginServer() { return {peer_->loginPort(), Peer::kKey}; }
  Client gameServer() { return {peer_->gamePort(), Peer::kKey}; }

  // Logs in to the login server. Without a name and a password, creates a new account.
  Account logIn(const std::string& name = "", const std::string& password = "", const std::string& device = kDevice) {
    Client client = loginServer();
    client.send(message::LogIn, peer::Body().i32(0).text(name, 40).text(password, 24).text(device, 64).zeros(6));
    const std::string reply = client.expect(message::LogIn);
    constexpr uint32_t kAccepted = 0;
    return {
        .accepted = at<uint32_t>(reply, 0) == kAccepted, .key = at<uint64_t>(reply, 4), .name = textAt(reply, 14, 40)};
  }

  // Enters the game with an account's role.
  Client enter(const std::string& name, const std::string& password) {
    Client game = gameServer();
    game.send(message::EnterGame, entry(logIn(name, password)));
    return game;
  }
  // Enters the game with the prepared role.
  Client enterWithPreparedRole() { return enter("tour", "tour123"); }

  // Creates an account and a role, and enters the game with it.
  Client newcomer(const std::string& name = "LinChe", uint8_t race = 2) {
    Client game = gameServer();
    game.send(message::EnterGame, entry(logIn()));
    game.expect(message::NoRole);
    game.send(message::CreateRole, newRole(name, race));
    game.expect(message::Chapter);
    return game;
  }

  // Orders a recharge of the prepared role on the web page, and returns the id of the order.
  std::string orderRecharge(int ingots) {
    const std::string form = "serverId=1&accountId=100&playerId=" + std::to_string(kPreparedRoleId);
    const std::string response = webPage(peer_->webPort(), "/order", form + "&ingots=" + std::to_string(ingots));
    const std::string endOfHeaders = "\r\n\r\n";
    return response.substr(response.find(endOfHeaders) + endOfHeaders.size());
  }
  void payOrder(const std::string& orderId) { webPage(peer_->webPort(), "/paid", "order=" + orderId); }

  TemporaryFolder folder_;
  std::unique_ptr<Peer> peer_;
};

// Fixture for tests that play a prepared role.
class PreparedPlayer : public PeerTest {
 protected:
  // Starts the servers with this role (see startWithRole()), and enters the game with it.
  void play(const std::string& role, int interval = 0, const std::vector<std::string>& options = {}) {
    startWithRole(role, interval, options);
    game_ = std::make_unique<Client>(enterWithPreparedRole());
    game_->expect(message::AcupointState);
    // The reply arrives after all other messages that follow a login.
    game_->send(message::Heartbeat);
    game_->expect(message::Heartbeat);
  }

  // Sends a request, and returns the ids of the messages that arrive for it, in their order. received() returns their
  // bodies. The ids don't include messages that can arrive at any time: the progress of tasks, because nearly every
  // request counts for one, and the world boss. But they do after a request with the same main id.
  std::vector<peer::MessageId> request(peer::MessageId id, const peer::Body& body = {}) {
    game_->send(id, body);
    game_->send(message::Heartbeat);
    std::vector<peer::MessageId> replies;
    for (const peer::Packet& packet : game_->receiveUntil(message::Heartbeat)) {
      const peer::MessageId reply{packet.main, packet.sub};
      if (reply == message::Heartbeat) break;
      bodies_[{packet.main, packet.sub}] = packet.body;

      constexpr uint8_t kTasks = 14, kWorldBoss = 19;  // main ids
      const bool isAboutTasks = packet.main == kTasks || reply == message::DailyTaskProgress;
      const bool isAboutWorldBoss = packet.main == kWorldBoss;
      if (isAboutTasks && id.first != kTasks) continue;
      if (isAboutWorldBoss && id.first != kWorldBoss) continue;
      replies.push_back(reply);
    }
    return replies;
  }
  // Does the same, but returns the ids as a text such as "2/15 5/4".
  std::string ask(uint8_t main, uint8_t sub, const peer::Body& body) {
    std::string order;
    for (const auto& [replyMain, replySub] : request({main, sub}, body)) {
      order += (order.empty() ? "" : " ") + std::to_string(replyMain) + '/' + std::to_string(replySub);
    }
    return order;
  }
  // Sends a request, and returns whether the only reply is a refusal.
  bool isRefused(peer::MessageId id, const peer::Body& body = {}) {
    return request(id, body) == std::vector{message::Refused};
  }
  // Sends a request, and returns the reason for which it is refused, or 0 if it isn't.
  int32_t refusalOf(peer::MessageId id, const peer::Body& body = {}) {
    const std::vector<peer::MessageId> replies = request(id, body);
    const bool isRefused = std::ranges::find(replies, message::Refused) != replies.end();
    return isRefused ? message::kReason.in(received(message::Refused)) : 0;
  }

  // Returns the body of the last message with this id that request() has received, or an empty text.
  const std::string& received(peer::MessageId id) { return bodies_[id]; }

  std::unique_ptr<Client> game_;
  std::map<std::pair<int, int>, std::string> bodies_;  // keys are main id and sub id
};
