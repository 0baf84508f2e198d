#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <fstream>
#include <map>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "tests/peer/Client.h"
#include "tests/peer/Messages.h"
#include "tests/peer/PeerProgram.h"
#include "tests/peer/Requests.h"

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
  TooFewPoints = 208,
  LevelTooLow = 209,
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

// Role id and name of the prepared role (see PeerTest::startWithRole()).
constexpr uint32_t kPreparedRoleId = 1001;
constexpr const char* kPreparedRoleName = "云游客";

// Options of the servers for tests that need the interval between battles. By default, there is none, so that tests can
// fight again at once.
inline const std::vector<std::string> kOneBattlePerHour{"--interval", "3600"};

// A moment in the format of the saved files.
inline const std::string kDistantFuture = "9000000000000";

// --- Bodies of requests for entering the game ---

// Returns the body of EnterGame. Without a role id, the server chooses the role with the highest level.
inline peer::Body entry(const Account& account, uint32_t role = 0) {
  constexpr uint16_t kServer = 5;  // number in the server list
  return peer::Body().text(account.name, 40).u64(account.key).zeros(4).u16(kServer).zeros(8).u32(role);
}
// Returns the body of CreateRole. `race` is the character class.
inline peer::Body newRole(const std::string& name, uint8_t race = 2) {
  constexpr uint8_t kSex = 1;
  constexpr uint32_t kPartner = 10;  // hero id
  return peer::Body().text(name, 24).u8(kSex).u8(race).u32(kPartner);
}
// Returns the body of RoleList.
inline peer::Body rolesOf(const Account& account) { return peer::Body().text(account.name, 40).zeros(2); }

// --- Replies ---

using MessageIds = std::vector<peer::MessageId>;

// The replies to a refused request.
inline const MessageIds kRefused{message::Refused};

// Match a list of message ids that ends with `id`, that begins with `ids`, or that contains `ids` without a gap.
MATCHER_P(EndsWithMessage, id, "") { return !arg.empty() && arg.back() == id; }
MATCHER_P(StartsWithMessages, ids, "") {
  return arg.size() >= ids.size() && std::equal(ids.begin(), ids.end(), arg.begin());
}
MATCHER_P(ContainsMessages, ids, "") { return !std::ranges::search(arg, ids).empty(); }

// Waits for the next refusal, and returns its reason, or 0 if none arrives.
inline int32_t expectRefusal(Client& client) {
  try {
    return message::kReason.in(client.expect(message::Refused));
  } catch (const std::runtime_error&) {
    return 0;  // the caller's comparison then fails, and says what should have been refused
  }
}

// Returns all messages that the game server has sent until now. The server handles requests in their order. So the
// reply to a heartbeat is the last message.
inline std::vector<peer::Packet> receiveAll(Client& game) {
  game.send(message::Heartbeat);
  std::vector<peer::Packet> packets = game.receiveUntil(message::Heartbeat);
  packets.pop_back();  // the reply to the heartbeat
  return packets;
}

// Returns whether a message is about the world boss. Such messages can arrive at any time.
constexpr uint8_t kWorldBossMainId = 19;
inline bool isAboutWorldBoss(const peer::Packet& packet) { return packet.main == kWorldBossMainId; }

// Sends a request to the web server, and returns its whole response. The request is a POST if there is a form, and a
// GET otherwise.
inline std::string webPage(int port, const std::string& path, const std::string& form = "") {
  const peer::Descriptor socket = connectTo(port);
  const std::string request = (form.empty() ? "GET " : "POST ") + path +
                              " HTTP/1.1\r\nHost: localhost\r\nContent-Length: " + std::to_string(form.size()) +
                              "\r\n\r\n" + form;
  send(socket.number(), request.data(), request.size(), MSG_NOSIGNAL);
  std::string response;
  char buffer[4096];
  for (ssize_t count; (count = recv(socket.number(), buffer, sizeof buffer, 0)) > 0;) {
    response.append(buffer, static_cast<size_t>(count));
  }
  return response;
}

// --- Fixtures ---

// Fixture for tests that talk to the test servers as clients do.
class PeerTest : public testing::Test {
 protected:
  static constexpr const char* kDevice = "and_0123456789";

  // Starts the servers with these options. Ends running servers first. The new ones continue with their saved files.
  void start(const std::vector<std::string>& options = {}) {
    constexpr const char* kNoMisbehaviour = "";
    constexpr int kNoInterval = 0;
    stop();
    peer_ = std::make_unique<Peer>(folder_.path, kNoMisbehaviour, kNoInterval, options);
  }
  // Starts the servers with a prepared role. `role` has the changes to a new role, in the format of the saved files. If
  // the test has prepared the role before, they are further changes to it.
  void startWithRole(const std::string& role, std::vector<std::string> options = {}) {
    const auto changes = folder_.path / "changes.json";
    std::ofstream(changes) << role;
    options.insert(options.end(), {"--prepare", changes});
    start(options);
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
    constexpr uint32_t kAccepted = 0;
    constexpr message::FieldAt<uint32_t> kResult{0};
    constexpr message::FieldAt<uint64_t> kKey{4};
    constexpr size_t kName = 14;
    Client client = loginServer();
    client.send(message::LogIn, peer::Body().zeros(4).text(name, 40).text(password, 24).text(device, 64).zeros(6));
    const std::string reply = client.expect(message::LogIn);
    return {.accepted = kResult.in(reply) == kAccepted, .key = kKey.in(reply), .name = textAt(reply, kName, 40)};
  }
  // Returns the login server's list of game servers, which also contains the accounts of this device.
  std::string serverList() {
    Client client = loginServer();
    client.send(message::ServerList, peer::Body().zeros(4).text(kDevice, 64));
    return client.expect(message::ServerList);
  }

  // Enters the game with an account's role.
  Client enter(const std::string& name, const std::string& password) {
    Client game = gameServer();
    game.send(message::EnterGame, entry(logIn(name, password)));
    return game;
  }
  // Enters the game with the prepared role, which always has this account.
  Client enterWithPreparedRole() { return enter("tour", "tour123"); }

  struct ListedRole {
    uint32_t id;
    uint16_t level;
    std::string name;
  };
  // Requests the roles of an account.
  static std::vector<ListedRole> listRoles(Client& game, const Account& account) {
    constexpr size_t kFirstRole = 1, kRoleSize = 30, kName = 6;
    constexpr message::FieldAt<uint32_t> kId{0};
    constexpr message::FieldAt<uint16_t> kLevel{4};
    game.send(message::RoleList, rolesOf(account));
    const std::string list = game.expect(message::RoleList);
    std::vector<ListedRole> roles;
    for (size_t role = kFirstRole; role < list.size(); role += kRoleSize) {
      roles.push_back(
          {kId.in(list, role), kLevel.in(list, role), textAt(list, role + kName, message::kPlayerNameSize)});
    }
    return roles;
  }

  // Creates an account and a role, and enters the game with it. `race` is the character class.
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
  void play(const std::string& role, const std::vector<std::string>& options = {}) {
    startWithRole(role, options);
    game_ = std::make_unique<Client>(enterWithPreparedRole());
    finishLogin();
    bodies_.clear();
  }
  // Starts the servers again with these options, and enters the game with the same role. The test can then receive the
  // messages that follow a login.
  void restart(const std::vector<std::string>& options = {}) {
    game_.reset();
    start(options);
    game_ = std::make_unique<Client>(enterWithPreparedRole());
  }
  // Skips all messages that follow a login.
  void finishLogin() {
    game_->expect(message::AcupointState);
    receiveAll(*game_);
  }

  // Sends a request, and returns the ids of the messages that arrive for it. received() returns the bodies.
  //
  // Messages about tasks and the world boss can arrive after any request. They are left out, unless the request belongs
  // to the same part of the game.
  MessageIds request(peer::MessageId id, const peer::Body& body = {}) {
    constexpr uint8_t kTasksMainId = 14;
    game_->send(id, body);
    MessageIds replies;
    for (const peer::Packet& packet : receiveAll(*game_)) {
      const peer::MessageId reply = idOf(packet);
      bodies_[reply] = packet.body;

      const bool isAboutTasks = packet.main == kTasksMainId || reply == message::DailyTaskProgress;
      if (isAboutTasks && id.first != kTasksMainId) continue;
      if (isAboutWorldBoss(packet) && id.first != kWorldBossMainId) continue;
      replies.push_back(reply);
    }
    return replies;
  }
  // Sends a request, and returns whether the only reply is a refusal.
  bool isRefused(peer::MessageId id, const peer::Body& body = {}) { return request(id, body) == kRefused; }
  // Sends a request, and returns the reason for which it is refused, or 0 if it isn't.
  int32_t refusalOf(peer::MessageId id, const peer::Body& body = {}) {
    const MessageIds replies = request(id, body);
    const bool hasRefusal = std::ranges::find(replies, message::Refused) != replies.end();
    return hasRefusal ? message::kReason.in(received(message::Refused)) : 0;
  }

  // Returns the body of the last message with this id that request() has received, or an empty text.
  const std::string& received(peer::MessageId id) { return bodies_[id]; }

  std::unique_ptr<Client> game_;
  std::map<peer::MessageId, std::string> bodies_;  // last received body of each message
};
