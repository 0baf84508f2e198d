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
  static constexpr Reaction kUsualReaction{.replies = 3, .endsConnection = false};
  static constexpr size_t kLengthOfHeartbeat = 4;  // length of the frame in which the server replies

  // Sends three heartbeats, and checks the server's reaction.
  static void expectReactionToHeartbeats(Client& game, const Reaction& expected) {
    for (int i = 0; i < 3; ++i) {
      game.send(Heartbeat);
    }
    for (int reply = 1; reply <= expected.replies; ++reply) {
      EXPECT_TRUE(game.receive()) << "Reply " << reply << " is missing.";
    }
    if (!expected.endsConnection) game.patience = kShortPatience;  // further replies would come at once
    EXPECT_FALSE(game.receive()) << "There are too many replies.";
    EXPECT_EQ(game.hasServerClosed, expected.endsConnection);
  }
};

// The servers imitate faults on purpose. These ones only change how bytes are sent, so a player can still fight.
TEST_F(Misbehaviour, ServersCanSendLateDividedOrJoinedBytes) {
  for (const auto& [fault, misbehaviour] : {std::pair{"keys come 100 milliseconds late", "key-late=100"},
                                            {"keys come in two pieces", "key-split"},
                                            {"frames come byte by byte", "bytewise"},
                                            {"several frames come as one piece", "joined"}}) {
    SCOPED_TRACE(fault);
    startWith(misbehaviour);
    Client game = newcomer(misbehaviour);  // a unique name for the new player
    game.send(FightInChapter, idleBattle());
    game.expect(FightRounds);
  }
}

TEST_F(Misbehaviour, ServersCanSendEachRoundOfABattleInAMessageOfItsOwn) {
  constexpr FieldAt<uint8_t> kRoundsInMessage{1};
  startWith("short-packets");
  Client game = newcomer();
  game.send(FightInChapter, idleBattle());
  EXPECT_EQ(kRoundsInMessage.in(game.expect(FightRounds)), 1);
}

// The server first sends the keys for the encryption. Then, it usually replies to each heartbeat with a frame. A number
// in an option says after how many frames the fault happens, and 2/7 is the id of a heartbeat.
TEST_F(Misbehaviour, ServersCanBecomeSilentOrCloseTheConnection) {
  struct Case {
    const char* fault;
    const char* misbehaviour;
    Reaction reaction;
  };
  for (const auto& [fault, misbehaviour, reaction] :
       {Case{"incomplete keys", "key-cut", {.replies = 0, .endsConnection = true}},
        Case{"end before the first frame", "close=0", {.replies = 0, .endsConnection = true}},
        Case{"end after a reply to a heartbeat", "close-after=2/7", {.replies = 1, .endsConnection = true}},
        Case{"silence after two frames", "silent=2", {.replies = 2, .endsConnection = false}},
        Case{"ignored heartbeats", "mute=2/7", {.replies = 0, .endsConnection = false}},
        Case{"end after two frames of the game server", "game:close=2", {.replies = 2, .endsConnection = true}},
        Case{"only a fault of the login server", "login:close=2", kUsualReaction}}) {
    SCOPED_TRACE(fault);
    startWith(misbehaviour);
    Client game = gameServer();
    expectReactionToHeartbeats(game, reaction);
    EXPECT_LE(game.longestFrame, kLengthOfHeartbeat)
        << "All replies to heartbeats are short, and nothing else may come.";
  }
}

TEST_F(Misbehaviour, ServersCanBeSilentFromTheBeginning) {
  const std::string silentAfterZeroFrames = "silent=0";
  startWith(silentAfterZeroFrames);
  Client game(peer_->gamePort(), Peer::kKey, kShortPatience);
  expectReactionToHeartbeats(game, {.replies = 0, .endsConnection = false});
  EXPECT_TRUE(game.keys.scramble.empty()) << "Not even the keys for the encryption must arrive.";
}

// The server replies to each heartbeat with a frame. This option makes the second one too long.
TEST_F(Misbehaviour, OptionForAnOverlongFrameOnlyChangesItsLength) {
  constexpr size_t kOverlong = 5000;
  startWith("overlong=2");
  Client game = gameServer();
  expectReactionToHeartbeats(game, kUsualReaction);
  EXPECT_EQ(game.longestFrame, kOverlong);
}

// These faults end a connection at the reply to a heartbeat, which has the id 2/7.
TEST_F(Misbehaviour, SomeFaultsHappenOnlyInTheFirstConnection) {
  struct Case {
    const char* fault;
    const char* misbehaviour;
    int repliesBeforeEnd;
  };
  for (const auto& [fault, misbehaviour, repliesBeforeEnd] :
       {Case{"end after the reply", "close-once=2/7", 1}, Case{"end before the reply, which is lost", "lose=2/7", 0}}) {
    SCOPED_TRACE(fault);
    startWith(misbehaviour);
    Client first = gameServer();
    expectReactionToHeartbeats(first, {.replies = repliesBeforeEnd, .endsConnection = true});
    Client second = gameServer();
    expectReactionToHeartbeats(second, kUsualReaction);
  }
}

// Clients can enter the game with any of the roles. Their levels are different, so a level identifies a role.
TEST_F(Misbehaviour, AccountsCanHaveManyRoles) {
  startWith("roles=7");
  const Account account = logIn();
  Client game = gameServer();
  const std::vector<ListedRole> roles = listRoles(game, account);
  ASSERT_EQ(roles.size(), 7u);
  const ListedRole& chosenRole = roles[3];
  game.send(EnterGame, entry(account, chosenRole.id));
  EXPECT_EQ(kPlayerLevel.in(game.expect(PlayerRecord)), chosenRole.level);
}

TEST_F(Misbehaviour, LoginServerCanRefuseLoginsAndHaveNoGameServers) {
  constexpr FieldAt<uint16_t> kServerCount{0};
  startWith("no-servers,refuse-login");
  EXPECT_FALSE(logIn().accepted);
  EXPECT_EQ(kServerCount.in(serverList()), 0);
}

}  // namespace
