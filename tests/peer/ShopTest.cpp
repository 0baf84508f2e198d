#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;

using enum DrawKind;

// A player of level 20 with 500 ingots, whom a recharge of five more yuan would raise to VIP 1.
class Shop : public PreparedPlayer {
 protected:
  static constexpr uint32_t kSilverAtFirst = 900000, kIngotsAtFirst = 500;

  void SetUp() override { play(R"({"level": 20, "silver": 900000, "ingots": 500, "recharged": 5})"); }

  void send(MessageId message, const Body& body = {}) { game_->send(message, body); }
  std::string expect(MessageId message) { return game_->expect(message); }
  uint32_t expectSilver() { return kSilver.in(expect(Balances)); }
  uint32_t expectIngots() { return kIngots.in(expect(Balances)); }
  int32_t expectRefusal() { return ::expectRefusal(*game_); }
};

// The player always buys the whole stock of an offer. The request contains the stock that he has seen.
TEST_F(Shop, MallSellsTheStockOfEachOfferOnce) {
  constexpr size_t kOfferCount = 9, kFirstOffer = 4, kOfferSize = 16, kBoughtThing = 4, kThingSize = 43;
  constexpr Field<uint16_t> kOfferedId{kFirstOffer + 4}, kStock{kFirstOffer + 8}, kBoughtId{kBoughtThing + 1};
  send(ViewMall);
  const std::string offers = expect(ViewMall);
  ASSERT_EQ(offers.size(), kFirstOffer + kOfferCount * kOfferSize);
  const int stock = kStock.in(offers), formerStock = stock + 1;

  const auto buyFirstOffer = [&](int stockSeen) { send(BuyInMall, purchase(1, static_cast<uint16_t>(stockSeen))); };
  buyFirstOffer(formerStock);
  EXPECT_EQ(expectRefusal(), NotPossible) << "The player must get what he has seen, or nothing.";

  buyFirstOffer(stock);
  const std::string bought = expect(BuyInMall);
  EXPECT_EQ(bought.size(), kBoughtThing + kThingSize);
  EXPECT_EQ(kBoughtId.in(bought), kOfferedId.in(offers));
  buyFirstOffer(stock);
  EXPECT_EQ(expectRefusal(), NotPossible) << "The offer is sold out.";
}

TEST_F(Shop, RestocksOfTheMallAreCounted) {
  constexpr Field<uint16_t> kRestocksInReply{1}, kRestocksInOffers{0};  // numbers of today
  send(RestockMall);
  EXPECT_EQ(kRestocksInReply.in(expect(RestockMall)), 1);
  send(ViewMall);
  EXPECT_EQ(kRestocksInOffers.in(expect(ViewMall)), 1);
}

TEST_F(Shop, MoneyTreeGivesSilverForTwoShakesADay) {
  constexpr uint32_t kLevel = 20, kSilverPerShake = 50000 + 2000 * kLevel;
  constexpr uint32_t kPriceOfTwoShakes = 20;  // ingots
  constexpr Field<uint32_t> kSilverFromShakes{4}, kPrice{8};
  send(ShakeMoneyTree, Body().u32(3));
  EXPECT_EQ(expectRefusal(), DoneForToday) << "Players of VIP 0 can shake the tree twice a day.";

  send(ShakeMoneyTree, Body().u32(2));
  const std::string result = expect(ShakeMoneyTree);
  EXPECT_EQ(kSilverFromShakes.in(result), 2 * kSilverPerShake);
  EXPECT_EQ(kPrice.in(result), kPriceOfTwoShakes);
  EXPECT_EQ(expectSilver(), kSilverAtFirst + 2 * kSilverPerShake);
}

// Players can only recharge the numbers of ingots that are offered.
constexpr uint32_t kIngotsOfThirdOffer = 60;

TEST_F(Shop, FirstRechargeWithAnOfferIsTripled) {
  constexpr Field<uint32_t> kUsedOffers{1};  // has a bit for each offer
  constexpr uint32_t kBitOfThirdOffer = 0b100;
  payOrder(orderRecharge(kIngotsOfThirdOffer));
  EXPECT_EQ(kUsedOffers.in(expect(RechargeReceived)), kBitOfThirdOffer);
  EXPECT_EQ(expectIngots(), kIngotsAtFirst + 3 * kIngotsOfThirdOffer);
  EXPECT_EQ(kNewVipLevel.in(expect(Balances)), 1) << "The recharge is large enough for VIP 1.";
}

TEST_F(Shop, RechargeWithoutAnOfferFails) {
  constexpr int kIngotsOfNoOffer = 61;
  EXPECT_EQ(orderRecharge(kIngotsOfNoOffer), "fail");
}

// The first recharge with an offer brings three times as many ingots as the next ones.
TEST_F(Shop, EachOrderIsCreditedOnce) {
  constexpr size_t kOrderId = 27, kOrderIdSize = 128;  // field of Balances about money
  constexpr uint32_t kFromFirstOrder = 3 * kIngotsOfThirdOffer, kFromSecondOrder = kIngotsOfThirdOffer;
  const std::string first = orderRecharge(kIngotsOfThirdOffer), second = orderRecharge(kIngotsOfThirdOffer);
  EXPECT_NE(first, second);
  payOrder(first);
  EXPECT_EQ(textAt(expect(Balances), kOrderId, kOrderIdSize), first);
  expect(Balances);  // VIP level

  payOrder(first);
  payOrder(second);
  EXPECT_EQ(expectIngots(), kIngotsAtFirst + kFromFirstOrder + kFromSecondOrder)
      << "The second payment of the first order must bring nothing.";
}

TEST_F(Shop, SecondMonthCardAddsItsDaysToTheFirst) {
  constexpr int kMonthCard = 250;  // ingots of the offer
  constexpr int kDaysOfCard = 30;
  constexpr Field<uint8_t> kDaysLeft{0};
  for (const int days : {kDaysOfCard, 2 * kDaysOfCard}) {
    payOrder(orderRecharge(kMonthCard));
    EXPECT_EQ(kDaysLeft.in(expect(MonthCard)), days);
  }
}

TEST_F(Shop, EachVipLevelHasAPackage) {
  constexpr Field<uint8_t> kLevelOfPackage{0};
  const auto buyVipPackage = [&](uint8_t vipLevel) { send(BuyVipPackage, Body().u8(vipLevel)); };
  payOrder(orderRecharge(kIngotsOfThirdOffer));
  expect(RechargeReceived);
  buyVipPackage(2);
  EXPECT_EQ(expectRefusal(), VipTooLow) << "The recharge has raised the player only to VIP 1.";
  buyVipPackage(1);
  EXPECT_EQ(kLevelOfPackage.in(expect(BuyVipPackage)), 1);
  buyVipPackage(1);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "The player has bought this package already.";
}

TEST_F(Shop, HeroesAreDrawnForSilverOrIngots) {
  constexpr uint32_t kPriceInSilver = 20000;
  const auto draw = [&](DrawKind kind) { send(Recruit, heroDraw(kind)); };
  draw(ForIngots);
  constexpr Field<uint16_t> kGainedItems{0};
  EXPECT_EQ(kGainedItems.in(expect(Gains)), 1) << "A draw for ingots also brings one item, a skill book.";
  draw(TenForIngots);
  EXPECT_EQ(expectRefusal(), TooFewIngots) << "The player has only 500 ingots.";

  draw(ForSilver);
  EXPECT_EQ(expectSilver(), kSilverAtFirst - kPriceInSilver);
  draw(ForSilver);
  EXPECT_EQ(expectRefusal(), WaitNotOver) << "The player must wait before the next draw for silver.";
}

// Ten draws are cheaper once a day. The player has used this on his last day, which was long ago.
TEST_F(PreparedPlayer, TenDrawsAreCheaperAgainOnANewDay) {
  constexpr uint32_t kIngotsAtFirst = 9000, kReducedPrice = 2016;
  play(R"({"level": 40, "ingots": 9000, "today": 1, "recruits": {"nextCheapTen": )" + kDistantFuture + "}}");
  EXPECT_THAT(request(Recruit, heroDraw(TenForIngots)), StartsWithMessages(std::vector{Gains, Balances, Recruit}))
      << "Clients need the new balance before the reply.";
  EXPECT_EQ(kIngots.in(received(Balances)), kIngotsAtFirst - kReducedPrice);
}

TEST_F(PreparedPlayer, NextCheaperTenDrawsArePossibleAtMidnight) {
  constexpr uint32_t kTwelveHours = 12 * 3600;
  constexpr Field<uint32_t> kSecondsUntilReducedPrice{201};  // field of PlayerRecord
  const std::string noon = "12:00:00";
  play(R"({"level": 40, "ingots": 9000})", {"--clock", noon});
  request(Recruit, heroDraw(TenForIngots));
  Client again = enterWithPreparedRole();
  EXPECT_NEAR(kSecondsUntilReducedPrice.in(again.expect(PlayerRecord)), kTwelveHours, 60);
}

}  // namespace
