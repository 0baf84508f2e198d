#include "tests/peer/PeerTest.h"

namespace {

using namespace message;

constexpr int kShortPatience = 300;  // milliseconds

// Fixture for the option --misbehave, which makes the test servers imitate faults of servers and of the network. The
// program's help describes the faults. Some of them happen at a certain message, such as 2/7, the heartbeat.
class Misbehaviour : public PeerTest {
 protected:
  void startWith(const std::string& misbehaviour) { start({"--misbehave", misbehaviour}); }

  // Server's reaction to three heartbeats.
  struct Reaction {
    int replies;
    bool endsConnection;
  };
  // Sends three heartbeats, and returns the number of replies. Waits as long as necessary for the expected reaction.
  // Then waits only briefly for further replies, because the server would send them at once.
  static int countRepliesToThreeHeartbeats(Client& game, Reaction expected) {
    for (int i = 0; i < 3; ++i) {
      game.send(Heartbeat);
    }
    int replies = 0;
    while (true) {
      const bool isMoreExpected = replies < expected.replies || expected.endsConnection;
      game.patience = isMoreExpected ? Client::kLongPatience : kShortPatience;
      if (!game.receive()) return replies;
      ++replies;
    }
  }
};

// The faults in this test only concern the form of the sent bytes. So a player can still fight.
TEST_F(Misbehaviour, ServersCanSendLateDividedOrJoinedFrames) {
  int playerCount = 0;
  for (const std::string misbehaviour : {"key-late=100", "key-split", "bytewise", "joined"}) {
    SCOPED_TRACE(misbehaviour);
    startWith(misbehaviour);
    ++playerCount;
    Client game = newcomer("Player" + std::to_string(playerCount));
    game.send(FightInChapter, idleBattle());
    game.expect(FightRounds);
  }
}

TEST_F(Misbehaviour, ServersCanSendEachRoundOfABattleInAMessageOfItsOwn) {
  constexpr Field<uint8_t> kRoundsInMessage{1};
  startWith("short-packets");
  Client game = newcomer();
  game.send(FightInChapter, idleBattle());
  EXPECT_EQ(kRoundsInMessage.in(game.expect(FightRounds)), 1);
}

TEST_F(Misbehaviour, ServersCanBecomeSilentOrCloseTheConnection) {
  struct Case {
    const char* misbehaviour;
    Reaction reaction;
    size_t longestFrame;
  };
  constexpr bool kEnds = true, kStaysOpen = false;                       // the connection
  constexpr size_t kNoFrame = 0, kHeartbeatReply = 4, kOverlong = 5000;  // lengths of frames
  const Case cases[] = {{"key-cut", {0, kEnds}, kNoFrame},
                        {"silent=0", {0, kStaysOpen}, kNoFrame},
                        {"silent=2", {2, kStaysOpen}, kHeartbeatReply},  // sends only two frames
                        {"close=0", {0, kEnds}, kNoFrame},
                        {"game:close=2", {2, kEnds}, kHeartbeatReply},
                        {"login:close=2", {3, kStaysOpen}, kHeartbeatReply},  // concerns only the login server
                        {"close-after=2/7", {1, kEnds}, kHeartbeatReply},
                        {"overlong=2", {3, kStaysOpen}, kOverlong},  // the second frame is overlong
                        {"mute=2/7", {0, kStaysOpen}, kNoFrame}};    // ignores heartbeats
  for (const Case& expected : cases) {
    SCOPED_TRACE(expected.misbehaviour);
    startWith(expected.misbehaviour);
    const auto& [replies, endsConnection] = expected.reaction;
    const bool isSilent = replies == 0 && !endsConnection;  // perhaps not even the keys arrive
    Client game(peer_->gamePort(), Peer::kKey, isSilent ? kShortPatience : Client::kLongPatience);
    EXPECT_EQ(countRepliesToThreeHeartbeats(game, expected.reaction), replies);
    EXPECT_EQ(game.hasServerClosed, endsConnection);
    EXPECT_EQ(game.longestFrame, expected.longestFrame);
  }
}

TEST_F(Misbehaviour, SomeFaultsHappenOnlyInTheFirstConnection) {
  for (const auto& [misbehaviour, repliesBeforeEnd] : {std::pair{"close-once=2/7", 1}, {"lose=2/7", 0}}) {
    SCOPED_TRACE(misbehaviour);
    startWith(misbehaviour);
    Client first = gameServer();
    const Reaction fault{.replies = repliesBeforeEnd, .endsConnection = true};
    EXPECT_EQ(countRepliesToThreeHeartbeats(first, fault), repliesBeforeEnd);
    EXPECT_TRUE(first.hasServerClosed);

    Client second = gameServer();
    const Reaction usual{.replies = 3, .endsConnection = false};
    EXPECT_EQ(countRepliesToThreeHeartbeats(second, usual), 3);
    EXPECT_FALSE(second.hasServerClosed);
  }
}

// Clients can enter the game with any of the roles.
TEST_F(Misbehaviour, AccountsCanHaveManyRoles) {
  constexpr size_t kRoleCount = 7, kFirstRole = 1, kRoleSize = 30, kFourthRole = kFirstRole + 3 * kRoleSize;
  constexpr Field<uint32_t> kIdInList{0};
  constexpr Field<uint16_t> kLevelInList{4};
  startWith("roles=7");
  const Account account = logIn();
  Client game = gameServer();
  game.send(RoleList, rolesOf(account));
  const std::string roles = game.expect(RoleList);
  ASSERT_EQ(roles.size(), kFirstRole + kRoleCount * kRoleSize);

  game.send(EnterGame, entry(account, kIdInList.in(roles, kFourthRole)));
  EXPECT_EQ(kPlayerLevel.in(game.expect(PlayerRecord)), kLevelInList.in(roles, kFourthRole))
      << "The player must enter with the fourth role.";
}

TEST_F(Misbehaviour, LoginServerCanRefuseLoginsAndHaveNoGameServers) {
  constexpr Field<uint16_t> kServerCount{0};
  startWith("no-servers,refuse-login");
  EXPECT_FALSE(logIn().accepted);
  EXPECT_EQ(kServerCount.in(serverList()), 0);
}

}  // namespace
