#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstring>
#include <fstream>
#include <map>
#include <memory>
#include <string>

#include "tests/peer/Client.h"
#include "tests/peer/PeerProgram.h"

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
  InviterUnknown = 232,
};

template <typename T>
T at(const std::string& body, size_t offset) {
  T value{};
  EXPECT_LE(offset + sizeof value, body.size());
  if (offset + sizeof value <= body.size()) std::memcpy(&value, body.data() + offset, sizeof value);
  return value;
}

inline std::string textAt(const std::string& body, size_t offset, size_t size) {
  return peer::Reader(std::string_view(body).substr(offset)).text(size);
}

struct Account {
  bool accepted = false;
  uint64_t key = 0;
  std::string name;
};

inline peer::Body entry(const Account& account, uint32_t role = 0) {
  return peer::Body().text(account.name, 40).u64(account.key).i32(0).u16(5).zeros(8).u32(role);
}
inline peer::Body newRole(const std::string& name, uint8_t race = 2) {
  return peer::Body().text(name, 24).u8(1).u8(race).u32(10);
}
inline peer::Body battle(uint16_t chapter = 1, bool boss = false) { return peer::Body().u16(chapter).u16(boss).u16(0); }
// Where a bag message has its skills, behind items and equipment; heroes follow.
inline size_t skillsAt(const std::string& bag) { return 8u + 15 * at<uint16_t>(bag, 0) + 76 * at<uint16_t>(bag, 2); }
inline size_t heroesAt(const std::string& bag) { return skillsAt(bag) + 19 * at<uint16_t>(bag, 4); }

inline int32_t refusal(Client& client) { return at<int32_t>(client.expect(2, 1), 0); }

// The whole reply of the web server; with a form, to a POST.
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

// Conversations with the program, from outside.
class PeerTest : public testing::Test {
 protected:
  static constexpr const char* kDevice = "and_0123456789";

  // Also starts it anew, with what it kept.
  void start(const std::string& misbehaviour = "", int interval = 0, const std::vector<std::string>& options = {}) {
    stop();
    peer_ = std::make_unique<Peer>(folder_.path, misbehaviour, interval, options);
  }
  void stop() {
    if (!peer_) return;
    EXPECT_EQ(peer_->end(), 0);
    peer_.reset();
  }
  void TearDown() override { stop(); }

  Client loginServer() { return {peer_->loginPort(), Peer::kKey}; }
  Client gameServer() { return {peer_->gamePort(), Peer::kKey}; }

  // Without name and password, a new account.
  Account logIn(const std::string& name = "", const std::string& password = "", const std::string& device = kDevice) {
    Client client = loginServer();
    client.send(1, 6, peer::Body().i32(0).text(name, 40).text(password, 24).text(device, 64).zeros(6));
    const std::string body = client.expect(1, 6);
    return {at<uint32_t>(body, 0) == 0, at<uint64_t>(body, 4), textAt(body, 14, 40)};
  }

  // Enters the game with the only role of an account.
  Client enter(const std::string& name, const std::string& password) {
    Client game = gameServer();
    game.send(2, 29, entry(logIn(name, password)));
    return game;
  }

  // Has just entered the game with the first role of a new account.
  Client newcomer(const std::string& name = "LinChe", uint8_t race = 2) {
    Client game = gameServer();
    game.send(2, 29, entry(logIn()));
    game.expect(2, 6);
    game.send(2, 4, newRole(name, race));
    game.expect(2, 11);
    return game;
  }

  TemporaryFolder folder_;
  std::unique_ptr<Peer> peer_;
};

// Plays a role that fits the test, given as changes of its file.
class PreparedPlayer : public PeerTest {
 protected:
  void play(const std::string& role, int interval = 0, std::vector<std::string> options = {}) {
    const auto changes = folder_.path / "changes.json";
    std::ofstream(changes) << role;
    options.insert(options.end(), {"--prepare", changes});
    start("", interval, options);
    game_ = std::make_unique<Client>(enter("tour", "tour123"));
    game_->expect(22, 1);
    game_->send(2, 7);
    game_->expect(2, 7);  // whatever else a login brings is there by now
  }

  // The messages that come, without the progress of tasks: "2/15 5/4". `bodies_` keeps them.
  std::string ask(uint8_t main, uint8_t sub, const peer::Body& request) {
    game_->send(main, sub, request);
    game_->send(2, 7);
    std::string order;
    for (const peer::Packet& packet : game_->receiveUntil(2, 7)) {
      if (packet.main == 2 && packet.sub == 7) break;
      bodies_[{packet.main, packet.sub}] = packet.body;
      const bool isAboutTasks = packet.main == 14 || (packet.main == 2 && packet.sub == 80);
      if (isAboutTasks && main != 14) continue;       // nearly everything counts for one
      if (packet.main == 19 && main != 19) continue;  // events begin at any second
      order += (order.empty() ? "" : " ") + std::to_string(packet.main) + '/' + std::to_string(packet.sub);
    }
    return order;
  }

  std::unique_ptr<Client> game_;
  std::map<std::pair<int, int>, std::string> bodies_;
};
