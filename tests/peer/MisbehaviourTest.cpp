#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;

constexpr int kMoment = 300;  // ms

// Frames that come in answer to three heartbeats. What is expected may take its time; what isn't would come at once.
int answersTo3Heartbeats(Client& game, int expected, bool ends) {
  for (int i = 0; i < 3; ++i) {
    game.send(2, 7);
  }
  for (int frames = 0;; ++frames) {
    game.patience = frames < expected || ends ? Client::kLong : kMoment;
    if (!game.receive()) return frames;
  }
}

TEST_F(PeerTest, StaysUnderstandableWhenPiecesComeOddly) {
  int player = 0;
  for (const char* way : {"key-late=100", "key-split", "bytewise", "joined", "short-packets"}) {
    SCOPED_TRACE(way);
    start(way);
    Client game = newcomer("Player" + std::to_string(++player));
    game.send(8, 1, battle());
    const std::string record = game.expect(8, 3);
    if (std::string(way) == "short-packets") {
      EXPECT_EQ(record[1], 1) << "rounds in this packet";
    }
  }
}

TEST_F(PeerTest, BreaksOffOnDemand) {
  struct Case {
    const char* misbehaviour;
    int frames;  // that come in answer to three heartbeats
    bool ended;
    size_t longest;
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
    const bool isSilent = expected.frames == 0 && !expected.ended;
    Client game(peer_->gamePort(), Peer::kKey, isSilent ? kMoment : Client::kLong);
    EXPECT_EQ(answersTo3Heartbeats(game, expected.frames, expected.ended), expected.frames);
    EXPECT_EQ(game.ended, expected.ended);
    EXPECT_EQ(game.longest, expected.longest);
  }
}

TEST_F(PeerTest, BreaksOffOnceOnDemand) {
  for (const auto& [misbehaviour, frames] : {std::pair{"close-once=2/7", 1}, {"lose=2/7", 0}}) {
    SCOPED_TRACE(misbehaviour);
    start(misbehaviour);
    for (const int expected : {frames, 3}) {
      Client game(peer_->gamePort(), Peer::kKey);
      EXPECT_EQ(answersTo3Heartbeats(game, expected, expected < 3), expected);
      EXPECT_EQ(game.ended, expected < 3);
    }
  }
}

TEST_F(PeerTest, HasOddAccountsOnDemand) {
  start("roles=7");
  const Account account = logIn();
  Client game = gameServer();
  game.send(2, 72, Body().text(account.name, 40).u16(0));
  const std::string roles = game.expect(2, 72);
  ASSERT_EQ(roles.size(), 1u + 7 * 30);
  game.send(2, 29, entry(account, at<uint32_t>(roles, 1 + 3 * 30)));
  EXPECT_EQ(at<uint16_t>(game.expect(2, 8), 2), at<uint16_t>(roles, 1 + 3 * 30 + 4)) << "level";

  start("no-servers,refuse-login");
  EXPECT_FALSE(logIn().accepted);
  Client login = loginServer();
  login.send(1, 8, Body().i32(0).text(kDevice, 64));
  EXPECT_EQ(at<uint16_t>(login.expect(1, 8), 0), 0);
}

}  // namespace
