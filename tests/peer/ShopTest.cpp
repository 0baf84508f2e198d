#include "tests/peer/PeerTest.h"
#include "tests/peer/PlayerMessages.h"

namespace {

using namespace message;
using peer::Body;

enum DrawKind : uint32_t { ForSilver = 1, ForIngots = 2, TenForIngots = 3 };

// Positions of fields in Balances. The message has either the money or the level.
constexpr size_t kOrderId = 27, kVipLevel = 11;

// A player of level 20 with 500 ingots, whom a recharge of five more yuan would raise to VIP 1.
class Shop : public PeerTest {
 protected:
  void SetUp() override {
    constexpr size_t kRoleId = 78;
    startWithRole(R"({"level": 20, "silver": 900000, "ingots": 500, "recharged": 5})");
    game_ = std::make_unique<Client>(enterWithPreparedRole());
    role_ = at<uint32_t>(game_->expect(PlayerRecord), kRoleId);
    game_->expect(SupremeCard);
  }

  void request(MessageId message, const Body& body = {}) { game_->send(message, body); }
  std::string nextReply(MessageId message) { return game_->expect(message); }
  uint32_t nextSilver() { return kSilver.in(nextReply(Balances)); }
  uint32_t nextIngots() { return kIngots.in(nextReply(Balances)); }

  // Orders a recharge on the web page, and returns the id of the order.
  std::string order(int ingots) {
    const std::string reply =
        webPage(peer_->webPort(), "/order",
                "serverId=1&accountId=100&playerId=" + std::to_string(role_) + "&ingots=" + std::to_string(ingots));
    return reply.substr(reply.find("\r\n\r\n") + 4);
  }
  void pay(const std::string& orderId) { webPage(peer_->webPort(), "/paid", "order=" + orderId); }

  std::unique_ptr<Client> game_;
  uint32_t role_ = 0;
};

TEST_F(Shop, MallSellsItsStockOnce) {
  constexpr size_t kFirstOffer = 4, kOfferRecord = 16, kOfferedId = kFirstOffer + 4, kStock = kFirstOffer + 8;
  constexpr size_t kBoughtId = 5;
  request(ViewMall);
  const std::string offers = nextReply(ViewMall);
  ASSERT_EQ(offers.size(), kFirstOffer + 9 * kOfferRecord);
  const auto stock = at<uint16_t>(offers, kStock);

  const auto buyFirstOffer = [&](int count) { request(BuyInMall, Body().u16(1).u16(static_cast<uint16_t>(count))); };
  buyFirstOffer(stock + 1);
  EXPECT_EQ(refusal(*game_), NotPossible) << "The stock is smaller.";
  buyFirstOffer(stock);
  const std::string bought = nextReply(BuyInMall);
  EXPECT_EQ(bought.size(), 4u + 43);
  EXPECT_EQ(at<uint16_t>(bought, kBoughtId), at<uint16_t>(offers, kOfferedId));
  buyFirstOffer(stock);
  EXPECT_EQ(refusal(*game_), NotPossible) << "The offer is sold out.";

  request(RestockMall);
  EXPECT_EQ(at<uint16_t>(nextReply(RestockMall), 1), 1) << "number of times that the player has restocked today";
  request(ViewMall);
  EXPECT_EQ(at<uint16_t>(nextReply(ViewMall), 0), 1) << "number of times that the player has restocked today";
}

TEST_F(Shop, VipLevelLimitsShakesOfTheMoneyTree) {
  constexpr uint32_t kSilverPerShake = 50000 + 20 * 2000;  // depends on the level
  request(ShakeMoneyTree, Body().u32(3));
  EXPECT_EQ(refusal(*game_), DoneForToday);
  request(ShakeMoneyTree, Body().u32(2));
  const std::string result = nextReply(ShakeMoneyTree);
  EXPECT_EQ(at<uint32_t>(result, 4), 2 * kSilverPerShake);
  EXPECT_EQ(at<uint32_t>(result, 8), 20u) << "price in ingots";
  EXPECT_EQ(nextSilver(), 900000 + 2 * kSilverPerShake);
}

TEST_F(Shop, EachOrderIsCreditedOnce) {
  EXPECT_EQ(order(61), "fail") << "There is no offer of 61 ingots.";
  const std::string first = order(60), second = order(60);
  EXPECT_NE(first, second);
  pay(first);
  EXPECT_EQ(at<uint32_t>(nextReply(RechargeReceived), 1), 1u << 2) << "The third offer is marked as used.";
  const std::string balances = nextReply(Balances);
  EXPECT_EQ(kIngots.in(balances), 500 + 3 * 60u) << "The first recharge with an offer brings three times as much.";
  EXPECT_EQ(textAt(balances, kOrderId, 128), first);
  EXPECT_EQ(at<uint8_t>(nextReply(Balances), kVipLevel), 1);
  pay(first);
  pay(second);
  EXPECT_EQ(nextIngots(), 680 + 60u) << "Only the second order is credited.";

  const auto buyVipPackage = [&](uint8_t vipLevel) { request(BuyVipPackage, Body().u8(vipLevel)); };
  buyVipPackage(2);
  EXPECT_EQ(refusal(*game_), VipTooLow);
  buyVipPackage(1);
  EXPECT_EQ(nextReply(BuyVipPackage)[0], 1);
  buyVipPackage(1);
  EXPECT_EQ(refusal(*game_), DoneForToday);

  constexpr int kMonthCardPrice = 250;
  for (const int days : {30, 60}) {
    pay(order(kMonthCardPrice));
    EXPECT_EQ(nextReply(MonthCard)[0], days) << "A second month card adds its days to those of the first.";
  }
}

TEST_F(Shop, HeroesAreDrawnForSilverOrIngots) {
  const auto draw = [&](DrawKind kind) { request(Recruit, Body().u32(kind)); };
  draw(ForIngots);
  EXPECT_EQ(at<uint16_t>(nextReply(Gains), 0), 1) << "A draw for ingots also brings one item, a skill book.";
  draw(TenForIngots);
  EXPECT_EQ(refusal(*game_), TooFewIngots);
  draw(ForSilver);
  EXPECT_EQ(nextSilver(), 900000u - 20000);
  draw(ForSilver);
  EXPECT_EQ(refusal(*game_), WaitNotOver);
}

TEST_F(PreparedPlayer, TenDrawsAreCheaperOnceADay) {
  constexpr uint32_t kNoon = 12 * 3600, kReducedPrice = 2016;
  constexpr size_t kSecondsUntilReducedPrice = 201;  // field of PlayerRecord
  play(R"({"level": 40, "ingots": 9000, "today": 1, "recruits": {"nextCheapTen": 9000000000000}})", 0,
       {"--clock", "12:00:00"});
  EXPECT_THAT(request(Recruit, Body().u32(TenForIngots)), StartsWithMessages(std::vector{Gains, Balances, Recruit}))
      << "Clients need the new balance before the reply.";
  EXPECT_EQ(kIngots.in(received(Balances)), 9000 - kReducedPrice);
  Client again = enterWithPreparedRole();
  EXPECT_NEAR(at<uint32_t>(again.expect(PlayerRecord), kSecondsUntilReducedPrice), kNoon, 60)
      << "The price is reduced again from midnight on.";
}

}  // namespace
