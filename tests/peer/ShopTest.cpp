#include <fstream>

#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;

// Somebody of level 20 with 500 ingots, whom five more yuan would make VIP 1.
class Shop : public PeerTest {
 protected:
  void SetUp() override {
    const auto changes = folder_.path / "changes.json";
    std::ofstream(changes) << R"({"level": 20, "silver": 900000, "ingots": 500, "recharged": 5})";
    start("", 0, {"--prepare", changes});
    game_ = std::make_unique<Client>(enter("tour", "tour123"));
    role_ = at<uint32_t>(game_->expect(2, 8), 78);
    game_->expect(2, 57);
  }
  uint32_t silver() { return at<uint32_t>(game_->expect(2, 15), 5); }
  std::string order(int ingots) {
    const std::string reply =
        webPage(peer_->webPort(), "/order",
                "serverId=1&accountId=100&playerId=" + std::to_string(role_) + "&ingots=" + std::to_string(ingots));
    return reply.substr(reply.find("\r\n\r\n") + 4);
  }
  void pay(const std::string& order) { webPage(peer_->webPort(), "/paid", "order=" + order); }

  std::unique_ptr<Client> game_;
  uint32_t role_ = 0;
};

TEST_F(Shop, SellsWhatLiesInItsPlaces) {
  constexpr size_t kHead = 4, kRecord = 16;
  game_->send(12, 10);
  const std::string goods = game_->expect(12, 10);
  ASSERT_EQ(goods.size(), kHead + 9 * kRecord);
  const auto count = at<uint16_t>(goods, kHead + 8);

  game_->send(12, 13, Body().u16(1).u16(static_cast<uint16_t>(count + 1)));
  EXPECT_EQ(refusal(*game_), NotPossible) << "so many don't lie there";
  game_->send(12, 13, Body().u16(1).u16(count));
  const std::string bought = game_->expect(12, 13);
  EXPECT_EQ(bought.size(), 4u + 43);
  EXPECT_EQ(at<uint16_t>(bought, 5), at<uint16_t>(goods, kHead + 4));
  game_->send(12, 13, Body().u16(1).u16(count));
  EXPECT_EQ(refusal(*game_), NotPossible) << "sold out";

  game_->send(12, 12);
  EXPECT_EQ(at<uint16_t>(game_->expect(12, 12), 1), 1);
  game_->send(12, 10);
  EXPECT_EQ(at<uint16_t>(game_->expect(12, 10), 0), 1) << "refreshes";
}

TEST_F(Shop, ShakesTheTreeAsOftenAsTheVipLevelAllows) {
  game_->send(12, 1, Body().u32(3));
  EXPECT_EQ(refusal(*game_), DoneForToday);
  game_->send(12, 1, Body().u32(2));
  const std::string shaken = game_->expect(12, 1);
  EXPECT_EQ(at<uint32_t>(shaken, 4), 2 * (50000u + 20 * 2000));
  EXPECT_EQ(at<uint32_t>(shaken, 8), 20u);
  EXPECT_EQ(silver(), 900000 + 180000u);
}

TEST_F(Shop, CreditsAnOrderOnce) {
  EXPECT_EQ(order(61), "fail") << "no such offer";
  const std::string first = order(60), second = order(60);
  EXPECT_NE(first, second);
  pay(first);
  EXPECT_EQ(at<uint32_t>(game_->expect(12, 8), 1), 4u) << "offer 3";
  const std::string money = game_->expect(2, 15);
  EXPECT_EQ(at<uint32_t>(money, 9), 500 + 180u) << "three times as much, once";
  EXPECT_EQ(textAt(money, 27, 128), first);
  EXPECT_EQ(at<uint8_t>(game_->expect(2, 15), 11), 1) << "VIP";
  pay(first);
  pay(second);
  EXPECT_EQ(at<uint32_t>(game_->expect(2, 15), 9), 680 + 60u);

  game_->send(2, 44, Body().u8(2));
  EXPECT_EQ(refusal(*game_), VipTooLow) << "for VIP 2";
  game_->send(2, 44, Body().u8(1));
  EXPECT_EQ(game_->expect(2, 44)[0], 1);
  game_->send(2, 44, Body().u8(1));
  EXPECT_EQ(refusal(*game_), DoneForToday);

  for (const int days : {30, 60}) {
    pay(order(250));
    EXPECT_EQ(game_->expect(2, 40)[0], days) << "a second month card adds its days";
  }
}

TEST_F(Shop, DrawsHeroes) {
  game_->send(12, 2, Body().u32(2));
  const std::string first = game_->expect(2, 16);
  EXPECT_EQ(at<uint16_t>(first, 0), 1) << "a book";
  game_->send(12, 2, Body().u32(3));
  EXPECT_EQ(refusal(*game_), TooFewIngots);
  game_->send(12, 2, Body().u32(1));
  EXPECT_EQ(silver(), 880000u);
  game_->send(12, 2, Body().u32(1));
  EXPECT_EQ(refusal(*game_), WaitNotOver);
}

TEST_F(PreparedPlayer, DrawsTenMoreCheaplyEachDay) {
  constexpr uint32_t kNoon = 12 * 3600, kUntilCheap = 201;
  play(R"({"level": 40, "ingots": 9000, "today": 1, "recruits": {"nextCheapTen": 9000000000000}})", 0,
       {"--clock", "12:00:00"});
  EXPECT_THAT(ask(12, 2, Body().u32(3)), testing::StartsWith("2/16 2/15 12/2")) << "the money comes before the answer";
  EXPECT_EQ(at<uint32_t>(bodies_[{2, 15}], 9), 9000u - 2016);
  EXPECT_NEAR(at<uint32_t>(enter("tour", "tour123").expect(2, 8), kUntilCheap), kNoon, 60) << "at midnight";
}

}  // namespace
