#include "tests/peer/PeerTest.h"
#include "tests/peer/PlayerMessages.h"

namespace {

using namespace message;
using peer::Body;

constexpr int kShortPatience = 300;  // ms

// Fixture for the option --misbehave, which makes the test servers imitate faults of servers and of the network. Its
// help describes the faults. In their values, message 2/7 is the heartbeat.
class Misbehaviour : public PeerTest {
 protected:
  // Sends three heartbeats, and returns the number of replies. Waits as long as necessary for the expected replies and
  // for the end of the connection. Waits only briefly for further replies, because the servers would send them at once.
  static int countRepliesTo3Heartbeats(Client& game, int expectedReplies, bool isEndExpected) {
    for (int i = 0; i < 3; ++i) {
      game.send(Heartbeat);
    }
    for (int replies = 0;; ++replies) {
      game.patience = replies < expectedReplies || isEndExpected ? Client::kLong : kShortPatience;
      if (!game.receive()) return replies;
    }
  }
};

TEST_F(Misbehaviour, ServersCanSendLateDividedOrJoinedFrames) {
  int players = 0;
  for (const std::string misbehaviour : {"key-late=100", "key-split", "bytewise", "joined", "short-packets"}) {
    SCOPED_TRACE(misbehaviour);
    start(misbehaviour);
    ++players;
    Client game = newcomer("Player" + std::to_string(players));
    game.send(FightInChapter, battle());
    const std::string rounds = game.expect(FightRounds);
    if (misbehaviour == "short-packets") {
      constexpr Field<uint8_t> kRoundsInMessage{1};
      EXPECT_EQ(kRoundsInMessage.in(rounds), 1) << "Each message must have only one round of the battle.";
    }
  }
}

TEST_F(Misbehaviour, ServersCanBecomeSilentOrCloseTheConnection) {
  struct Case {
    const char* misbehaviour;
    int replies;  // number of replies to three heartbeats
    bool isConnectionClosed;
    size_t longestFrame;
  };
  for (const Case& expected : std::initializer_list<Case>{{"key-cut", 0, true, 0},
                                                          {"silent=0", 0, false, 0},
                                                          {"silent=2", 2, false, 4},
                                                          {"close=0", 0, true, 0},
                                                          {"game:close=2", 2, true, 4},
                                                          {"login:close=2", 3, false, 4},
                                                          {"close-after=2/7", 1, true, 4},
                                                          {"overlong=2", 3, false, 5000},
                                                          {"mute=2/7", 0, false, 0}}) {
    SCOPED_TRACE(expected.misbehaviour);
    start(expected.misbehaviour);
    const bool isSilent = expected.replies == 0 && !expected.isConnectionClosed;
    Client game(peer_->gamePort(), Peer::kKey, isSilent ? kShortPatience : Client::kLong);
    EXPECT_EQ(countRepliesTo3Heartbeats(game, expected.replies, expected.isConnectionClosed), expected.replies);
    EXPECT_EQ(game.ended, expected.isConnectionClosed);
    EXPECT_EQ(game.longest, expected.longestFrame);
  }
}

TEST_F(Misbehaviour, SomeFaultsHappenOnlyInTheFirstConnection) {
  for (const auto& [misbehaviour, repliesBeforeEnd] : {std::pair{"close-once=2/7", 1}, {"lose=2/7", 0}}) {
    SCOPED_TRACE(misbehaviour);
    start(misbehaviour);
    Client first = gameServer();
    EXPECT_EQ(countRepliesTo3Heartbeats(first, repliesBeforeEnd, true), repliesBeforeEnd);
    EXPECT_TRUE(first.ended);
    Client second = gameServer();
    EXPECT_EQ(countRepliesTo3Heartbeats(second, 3, false), 3);
    EXPECT_FALSE(second.ended);
  }
}

TEST_F(Misbehaviour, AccountsCanHaveManyRoles) {
  constexpr size_t kRoles = 7, kFirstRole = 1, kRoleSize = 30, kFourthRole = kFirstRole + 3 * kRoleSize;
  constexpr Field<uint32_t> kIdInList{0};
  constexpr Field<uint16_t> kLevelInList{4};
  start("roles=7");
  const Account account = logIn();
  Client game = gameServer();
  game.send(RoleList, Body().text(account.name, 40).u16(0));
  const std::string roles = game.expect(RoleList);
  ASSERT_EQ(roles.size(), kFirstRole + kRoles * kRoleSize);
  game.send(EnterGame, entry(account, kIdInList.in(roles, kFourthRole)));
  EXPECT_EQ(kPlayerLevel.in(game.expect(PlayerRecord)), kLevelInList.in(roles, kFourthRole));
}

TEST_F(Misbehaviour, LoginServerCanRefuseLoginsAndHaveNoGameServers) {
  constexpr Field<uint16_t> kServerCount{0};
  start("no-servers,refuse-login");
  EXPECT_FALSE(logIn().accepted);
  Client login = loginServer();
  login.send(ServerList, Body().i32(0).text(kDevice, 64));
  EXPECT_EQ(kServerCount.in(login.expect(ServerList)), 0);
}

}  // namespace
