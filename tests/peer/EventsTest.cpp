#include <fstream>

#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;

// A role that has all that events ask for.
class Events : public PeerTest {
 protected:
  void SetUp() override {
    const auto changes = folder_.path / "changes.json";
    std::ofstream(changes)
        << R"({"level": 25, "vip": 4, "silver": 100000, "ingots": 2000, "partnerCoins": 34, "recharged": 36,
      "recharges": {"giftsAllowed": [1, 0, 0, 0, 0, 0, 0, 0, 0, 0]},
      "highestChapter": 2, "arena": {"rank": 120}, "deeds": [[7, 5], [3, 10]],
      "cards": {"month": {"days": 5}, "week": {"days": 2}, "supreme": true},
      "ledger": {"rechargedToday": 100, "recharged": 36, "largestRecharge": 30},
      "items": [{"id": 502, "count": 9}, {"id": 500, "count": 12}], "equipment": [{"uid": 204, "id": 201}],
      "world": {"board": {"secondsLeft": {"103": 0}}}})";
    start("", 0, {"--prepare", changes});
    game_ = std::make_unique<Client>(enter("tour", "tour123"));
    stones_ = at<uint64_t>(game_->expect(2, 9), 8 + 3);
    game_->expect(14, 6);
  }
  void again() {
    game_.reset();
    start();
    game_ = std::make_unique<Client>(enter("tour", "tour123"));
    game_->expect(14, 6);
  }

  std::unique_ptr<Client> game_;
  uint64_t stones_ = 0;
};

// Everything is given once: not again, and not after a restart either.
TEST_F(Events, GiveOnce) {
  struct Gift {
    const char* what;
    uint8_t main, sub;
    Body request;
  };
  const std::vector<Gift> gifts = {
      {"month card", 2, 39, Body().u8(0).u8(5)},
      {"week card", 2, 39, Body().u8(1).u8(2)},
      {"VIP award", 2, 43, {}},
      {"supreme card", 2, 58, {}},
      {"gift of the first day", 14, 7, Body().u8(1)},
      {"server gift", 2, 45, {}},
      {"growth gift", 2, 60, {}},
      {"daily task", 2, 66, Body().u8(7)},
      {"vitality chest", 14, 2, Body().u16(1)},
      {"main task", 14, 4, Body().u8(1).u16(4)},
      {"place in the arena", 14, 4, Body().u8(10).u16(200)},
      {"clearance", 14, 4, Body().u8(11).u16(1)},
      {"daily recharge", 12, 20, {}},
      {"recharge step", 12, 21, Body().u8(1)},
      {"single recharge", 12, 29, Body().u8(2)},
      {"gift for the card", 12, 30, Body().u16(0)},
      {"first recharge", 12, 9, {}},
      {"recharge gift", 12, 5, Body().u8(0)},
      {"fund", 12, 31, {}},
      {"fund step", 12, 32, Body().u8(1)},
  };
  for (const Gift& gift : gifts) {
    SCOPED_TRACE(gift.what);
    game_->send(gift.main, gift.sub, gift.request);
    game_->expect(gift.main, gift.sub);
    game_->send(gift.main, gift.sub, gift.request);
    EXPECT_GT(refusal(*game_), 200);
  }
  again();
  for (const Gift& gift : gifts) {
    SCOPED_TRACE(gift.what);
    game_->send(gift.main, gift.sub, gift.request);
    EXPECT_GT(refusal(*game_), 200);
  }
}

TEST_F(Events, RefuseWhatIsNotDeserved) {
  for (const auto& [main, sub, request] : std::vector<std::tuple<uint8_t, uint8_t, Body>>{
           {2, 39, Body().u8(2).u8(5)},      // no such card
           {14, 7, Body().u8(2)},            // tomorrow's
           {2, 66, Body().u8(1)},            // not done
           {2, 66, Body().u8(99)},           // no such task
           {14, 2, Body().u16(4)},           // too little vitality
           {14, 4, Body().u8(1).u16(31)},    // no such task
           {14, 4, Body().u8(10).u16(50)},   // a better place than the player's
           {14, 4, Body().u8(11).u16(2)},    // not before the first
           {12, 21, Body().u8(4)},           // recharged too little
           {12, 22, Body().u8(1)},           // the event is over
           {12, 19, Body().u16(101)},        // not for sale
           {12, 25, Body().u8(101)},         // no turntable
           {12, 32, Body().u8(1)},           // no fund yet
           {12, 33, Body().u16(3)},          // nothing to pay with
           {12, 33, Body().u16(99)},         // no such offer
           {23, 4, Body().u16(109).u32(10)}  // no score yet
       }) {
    game_->send(main, sub, request);
    EXPECT_GT(refusal(*game_), 200) << +main << "/" << +sub;
  }
}

TEST_F(Events, CountWhatIsDone) {
  constexpr uint64_t kShield = 204;
  constexpr int kEnhancement = 17;
  std::string vitality;
  for (int times = 1; times <= 3; ++times) {
    game_->send(4, 4, Body().u64(kShield).u8(1).u64(stones_).u16(1));
    const std::string task = game_->expect(2, 80);
    EXPECT_EQ(at<uint16_t>(task, 0), kEnhancement - 1);
    EXPECT_EQ(at<int32_t>(task, 2), times);
    const int before = times > 1 ? at<uint16_t>(vitality, 2) : 0;
    vitality = game_->expect(14, 1);
    EXPECT_EQ(at<uint8_t>(vitality, 0), kEnhancement);
    EXPECT_EQ(at<uint16_t>(vitality, 2) - before, times == 1 ? 25 : times == 2 ? 0 : 15) << "once it is done";
  }
}

TEST_F(Events, SellBarterAndDraw) {
  game_->send(12, 18);
  const std::string events = game_->expect(12, 18);
  EXPECT_EQ(at<uint16_t>(events, 0), 12) << "all but the one that is over";

  for (int left = 1; left >= 0; --left) {
    game_->send(12, 19, Body().u16(2));
    game_->expect(12, 19);
    const std::string now = game_->expect(12, 18);
    EXPECT_EQ(at<uint16_t>(now, 2 + 22), 2);
    EXPECT_EQ(at<uint32_t>(now, 2 + 22 + 6), static_cast<uint32_t>(left));
  }
  game_->send(12, 19, Body().u16(2));
  EXPECT_EQ(refusal(*game_), NotPossible);

  for (int draws = 5; draws > 0; --draws) {  // as many as VIP 4 has
    game_->send(12, 25, Body().u8(1));
    EXPECT_LT(at<uint8_t>(game_->expect(12, 25), 1), 6);
  }
  game_->send(12, 25, Body().u8(1));
  EXPECT_EQ(refusal(*game_), DoneForToday);

  game_->send(12, 33, Body().u16(1));
  const std::string bartered = game_->expect(12, 33);
  EXPECT_EQ(at<uint16_t>(bartered, 1), 1);
  EXPECT_EQ(at<uint32_t>(bartered, 4 + 9), 7u) << "of the twelve";

  game_->send(23, 3, Body().u16(109));
  EXPECT_EQ(game_->expect(23, 3).size(), 1u + 10 * 23);
  const std::string hunt = game_->expect(23, 1);
  EXPECT_EQ(at<uint16_t>(hunt, 1), 3) << "free draws are for single ones";
  EXPECT_EQ(at<uint32_t>(hunt, 5), 100u);
  game_->send(23, 5);
  const std::string best = game_->expect(23, 5);
  ASSERT_EQ(best.size(), 2u + 10 * 35);
  const auto score = [&](size_t place) { return at<uint32_t>(best, 2 + 35 * place + 30); };
  EXPECT_GT(score(0) - score(1), score(8) - score(9)) << "the best leave the others behind";

  for (const int coins : {25, 10}) {  // those that make no whole ingot stay
    game_->send(2, 61, Body().i32(coins));
    game_->expect(2, 61);
  }
  game_->send(2, 61, Body().i32(10));
  EXPECT_GT(refusal(*game_), 200) << "four are left";
}

}  // namespace
