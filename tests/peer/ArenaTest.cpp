#include <fstream>

#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;

class ArenaOfServers : public PeerTest {
 protected:
  void enterWith(const std::string& role, const std::vector<std::string>& more = {}) {
    const auto changes = folder_.path / "changes.json";
    std::ofstream(changes) << role;
    std::vector<std::string> options{"--prepare", changes};
    options.insert(options.end(), more.begin(), more.end());
    start("", 0, options);
    game_ = std::make_unique<Client>(enter("tour", "tour123"));
    game_->expect(2, 11);
  }
  uint32_t ownRank() {
    game_->send(10, 1);
    return at<uint32_t>(game_->expect(10, 2), 3);
  }
  std::unique_ptr<Client> game_;
};

constexpr const char* kStrong = R"({"level": 80, "ingots": 100, "arenaEnergy": 2, "arena": {"rank": 300},
  "heroes": [{"uid": 1, "id": 7, "position": 0}, {"uid": 2, "id": 10, "position": 1}, {"uid": 3, "id": 11, "position": 2}]})";

TEST_F(ArenaOfServers, TheStrongerTakesThePlace) {
  enterWith(kStrong);
  EXPECT_EQ(at<uint32_t>(game_->expect(12, 34), 3), 1u) << "leads the ladder";
  EXPECT_EQ(ownRank(), 300u);
  EXPECT_EQ(at<uint32_t>(game_->expect(10, 3), 0), 100u) << "honour for that place";

  game_->send(10, 4, Body().u32(299));
  const std::string rival = game_->expect(10, 6), record = game_->expect(8, 3);
  EXPECT_EQ(at<uint32_t>(rival, 0), 299u);
  EXPECT_GT(at<uint8_t>(record, 2), 0) << "won";
  EXPECT_EQ(at<uint8_t>(record, 4), 2) << "against a player";
  EXPECT_LT(at<uint8_t>(record, 26), 8) << "the stronger team has the first slots";
  EXPECT_EQ(ownRank(), 299u);

  game_->send(10, 4, Body().u32(1));
  game_->expect(8, 3);
  game_->send(10, 4, Body().u32(1));
  EXPECT_EQ(refusal(*game_), DoneForToday);
  game_->send(2, 22, Body().u8(2));
  EXPECT_EQ(at<uint32_t>(game_->expect(2, 22), 0), 1u);
}

TEST_F(ArenaOfServers, TheSeasonGoesItsWay) {
  enterWith(kStrong);
  const auto season = [&] {
    game_->send(2, 81);
    return game_->expect(2, 81);
  };
  EXPECT_EQ(season().size(), 34u + 5 * (2 + 2 * 55));
  game_->send(2, 84, Body().u8(0));
  EXPECT_EQ(at<uint8_t>(game_->expect(2, 84), 0), 0) << "not signed up";
  game_->send(2, 82);
  EXPECT_EQ(at<uint8_t>(game_->expect(2, 82), 0), 1);
  game_->send(2, 84, Body().u8(1));
  EXPECT_EQ(refusal(*game_), 204) << "nobody is announced";
  game_->send(2, 84, Body().u8(0));
  const std::string rival = game_->expect(2, 84);
  EXPECT_EQ(rival.size(), 2968u);
  game_->send(2, 83);
  EXPECT_EQ(refusal(*game_), 204) << "he stays until he is fought";
  const auto fightsLeft = at<uint32_t>(season(), 12);
  game_->send(2, 84, Body().u8(0));
  EXPECT_EQ(game_->expect(2, 84), rival);
  EXPECT_EQ(at<uint32_t>(season(), 12), fightsLeft) << "no other fight is counted";
  game_->send(2, 84, Body().u8(1));
  const bool won = at<uint8_t>(game_->expect(8, 3), 2) > 0;
  EXPECT_EQ(at<uint32_t>(season(), 16) > 0, won) << "the score";
  game_->send(2, 87);
  EXPECT_EQ(game_->expect(2, 87).size(), 2u + 33);
}

TEST_F(ArenaOfServers, AClosedSeasonTakesNobody) {
  enterWith(kStrong, {"--season", "closed"});
  game_->send(2, 82);
  EXPECT_EQ(at<uint8_t>(game_->expect(2, 82), 0), 0);
}

}  // namespace
