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
  for (uint32_t purchase = 1; purchase <= 2; ++purchase) {
    game_->send(2, 22, Body().u8(2));
    EXPECT_EQ(at<uint32_t>(game_->expect(2, 22), 0), purchase);
  }
  game_->expect(2, 15);  // the money
  EXPECT_EQ(at<uint32_t>(game_->expect(2, 15), 13), 100u) << "a place is paid once a day";
  game_->send(2, 22, Body().u8(2));
  EXPECT_EQ(refusal(*game_), DoneForToday) << "more with a VIP level";
}

TEST_F(ArenaOfServers, WhoIsFirstFightsOnAndStaysThere) {
  enterWith(R"({"level": 80, "arena": {"rank": 1}, "heroes": [{"uid": 1, "id": 7, "position": 0}]})");
  game_->send(10, 1);
  EXPECT_EQ(at<uint8_t>(game_->expect(10, 2), 2), 5) << "a full page";
  game_->expect(10, 2);
  for (const uint32_t rival : {2, 300}) {
    game_->send(10, 4, Body().u32(rival));
    game_->expect(8, 3);
    EXPECT_EQ(ownRank(), 1u) << rival;
    game_->expect(10, 2);
  }
}

TEST_F(ArenaOfServers, WhoIsBeatenGetsTheWinnersPlace) {
  constexpr uint32_t kNewcomer = 1002;
  enterWith(kStrong);
  Client other = newcomer();
  const auto rankOfOther = [&] {
    other.send(10, 1);
    return at<uint32_t>(other.expect(10, 2), 3);
  };
  ASSERT_EQ(rankOfOther(), 299u) << "the last one that is free";
  game_->send(10, 4, Body().u32(kNewcomer));
  EXPECT_GT(at<uint8_t>(game_->expect(8, 3), 2), 0) << "won";
  EXPECT_EQ(ownRank(), 299u);
  other.expect(10, 2);  // the second page of the first look
  EXPECT_EQ(rankOfOther(), 300u);
}

TEST_F(ArenaOfServers, NobodyPaysForAPlaceThatAFriendHasTaken) {
  enterWith(
      R"({"level": 80, "arenaEnergy": 1, "arena": {"rank": 300}, "heroes": [{"uid": 1, "id": 7, "position": 0}]})");
  Client friendly = newcomer();  // has place 299 now, and whoever had it has none
  friendly.send(10, 1);
  friendly.expect(10, 2);
  game_->send(10, 4, Body().u32(299));
  EXPECT_EQ(refusal(*game_), OthersWereFaster);
  game_->send(10, 4, Body().u32(298));
  EXPECT_GT(at<uint8_t>(game_->expect(8, 3), 2), 0) << "the attempt is still there";
  EXPECT_EQ(ownRank(), 298u);
}

TEST_F(ArenaOfServers, MidnightTakesNoAttempts) {
  for (const auto& [left, bought, next] : {std::tuple{3, 0, 10}, {12, 0, 12}, {4, 5, 14}}) {
    enterWith(R"({"arenaEnergy": )" + std::to_string(left) + R"(, "arena": {"bought": )" + std::to_string(bought) +
              "}}");
    start("", 0, {"--clock", std::to_string(24 * 3600)});
    EXPECT_EQ(at<int32_t>(enter("tour", "tour123").expect(2, 8), 12), next);
  }
}

TEST_F(ArenaOfServers, TheSeasonGoesItsWay) {
  enterWith(kStrong);
  const auto season = [&] {
    game_->send(2, 81);
    return game_->expect(2, 81);
  };
  EXPECT_EQ(at<uint32_t>(season(), 12), 5u);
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
  EXPECT_EQ(at<uint32_t>(season(), 12), 4u) << "it is counted before it is fought";
  game_->send(2, 84, Body().u8(0));
  EXPECT_EQ(game_->expect(2, 84), rival);
  EXPECT_EQ(at<uint32_t>(season(), 12), 4u) << "no other fight is counted";
  game_.reset();
  game_ = std::make_unique<Client>(enter("tour", "tour123"));
  EXPECT_EQ(at<uint32_t>(season(), 12), 5u) << "whoever logs in again has to ask for it again";
  game_->send(2, 84, Body().u8(0));
  EXPECT_EQ(game_->expect(2, 84), rival);
  game_->send(2, 84, Body().u8(1));
  const bool won = at<uint8_t>(game_->expect(8, 3), 2) > 0;
  EXPECT_EQ(at<uint32_t>(season(), 16) > 0, won) << "the score";
  game_->send(2, 87);
  EXPECT_EQ(game_->expect(2, 87).size(), 2u + 33);
}

TEST_F(ArenaOfServers, WhoPaysForAnotherRivalGetsAWeakerOne) {
  const auto meet = [&](int rival) {
    enterWith(R"({"level": 50, "ingots": 20, "season": {"joined": true, "rival": )" + std::to_string(rival) + "}}",
              {"--season", "fight"});
  };
  const auto power = [&] {
    game_->send(2, 84, Body().u8(0));
    return at<uint32_t>(game_->expect(2, 84), 52);
  };
  constexpr int kMiddle = 128, kWeakest = kMiddle + 19;
  meet(kMiddle);
  const uint32_t former = power();
  meet(kMiddle);
  game_->send(2, 83);
  game_->expect(2, 83);
  EXPECT_LT(power(), former);
  meet(kWeakest);
  game_->send(2, 83);
  EXPECT_EQ(refusal(*game_), NotFound) << "for nothing";
}

TEST_F(ArenaOfServers, WhoHasSignedUpStaysInHisGroup) {
  enterWith(R"({"level": 45, "season": {"joined": true, "group": 2}})");
  game_->send(2, 81);
  EXPECT_EQ(at<uint16_t>(game_->expect(2, 81), 2), 2);
}

TEST_F(ArenaOfServers, TellsWhatARivalOfTheSeasonWears) {
  constexpr size_t kPieces = 255, kPiece = 76;
  enterWith(R"({"level": 60, "mount": {"level": 3}, "heroes": [{"uid": 1, "id": 7, "position": 0}],
    "equipment": [{"uid": 9, "id": 103, "wearer": 1, "enhancement": 12}]})");
  game_->send(2, 95, Body().u32(5).u32(4).u32(1001));
  const std::string rival = game_->expect(2, 95);
  EXPECT_EQ(rival.size(), kPieces + 10 * kPiece);
  EXPECT_EQ(textAt(rival, 4, 24), "云游客");
  EXPECT_EQ(at<uint8_t>(rival, 44), 3) << "the mount";
  EXPECT_EQ(at<uint16_t>(rival, 45), 7);
  EXPECT_EQ(at<uint16_t>(rival, 47), 60);
  EXPECT_GT(at<int32_t>(rival, 49), 0);
  EXPECT_EQ(at<uint16_t>(rival, kPieces), 103) << "his weapon";
  EXPECT_EQ(at<uint16_t>(rival, kPieces + 13), 12);
  game_->send(2, 95, Body().u32(5).u32(4).u32(4711));
  EXPECT_EQ(refusal(*game_), NotPossible);
}

TEST_F(ArenaOfServers, AClosedSeasonTellsHowItEnded) {
  constexpr size_t kHead = 34, kRecord = 55;
  struct Case {
    const char* role;
    testing::Matcher<uint32_t> rank;
  };
  for (const Case& c : {Case{R"({"level": 85, "season": {"joined": true, "score": 5000}})", testing::Eq(1u)},
                        Case{R"({"level": 30, "season": {"joined": true, "score": 0}})", testing::Gt(10u)},
                        Case{R"({"level": 30, "season": {"joined": false, "score": 5000}})", testing::Eq(0u)}}) {
    SCOPED_TRACE(c.role);
    enterWith(c.role, {"--season", "closed"});
    game_->send(2, 81);
    const std::string season = game_->expect(2, 81);
    const auto rank = at<uint32_t>(season, 20);
    EXPECT_THAT(rank, c.rank);
    size_t next = kHead;
    for (int list = 0; list < 5; ++list) {
      const auto count = at<uint16_t>(season, next);
      uint32_t own = 0, weakest = UINT32_MAX;
      next += 2;
      for (int i = 0; i < count; ++i, next += kRecord) {
        if (at<uint32_t>(season, next + 24) == 1001) {
          own = at<uint32_t>(season, next + 46);
          continue;
        }
        const auto power = at<uint32_t>(season, next + 36);
        EXPECT_LE(power, std::exchange(weakest, power)) << "all that the list shows of who is how good";
      }
      EXPECT_EQ(own, list == 0 ? rank : 0) << "his group comes first";
      EXPECT_GT(count, 0);
    }
    EXPECT_EQ(season.size(), next);
  }
  game_->send(2, 82);
  EXPECT_EQ(at<uint8_t>(game_->expect(2, 82), 0), 0) << "and takes nobody";
}

}  // namespace
