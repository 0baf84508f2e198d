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
  constexpr FieldAt<uint16_t> kOfferedId{8}, kStock{12};  // fields of the first offer
  constexpr FieldAt<uint16_t> kBoughtId{5};               // field of the reply to a purchase
  constexpr size_t kSizeOfAllOffers = 148, kSizeOfPurchase = 47;
  send(ViewMall);
  const std::string offers = expect(ViewMall);
  EXPECT_EQ(offers.size(), kSizeOfAllOffers);
  const int stock = kStock.in(offers), wrongStock = stock + 1;
  const auto buyFirstOffer = [&](int stockSeen) { send(BuyInMall, purchase(1, static_cast<uint16_t>(stockSeen))); };
  buyFirstOffer(wrongStock);
  EXPECT_EQ(expectRefusal(), NotPossible) << "The player must get what he has seen, or nothing.";

  buyFirstOffer(stock);
  const std::string bought = expect(BuyInMall);
  EXPECT_EQ(bought.size(), kSizeOfPurchase);
  EXPECT_EQ(kBoughtId.in(bought), kOfferedId.in(offers));
  buyFirstOffer(stock);
  EXPECT_EQ(expectRefusal(), NotPossible) << "The offer is sold out.";
}

TEST_F(Shop, RestocksOfTheMallAreCounted) {
  constexpr FieldAt<uint16_t> kRestocksInReply{.offset = 1}, kRestocksInOffers{.offset = 0};
  send(RestockMall);
  EXPECT_EQ(kRestocksInReply.in(expect(RestockMall)), 1);
  send(ViewMall);
  EXPECT_EQ(kRestocksInOffers.in(expect(ViewMall)), 1);
}

TEST_F(Shop, MoneyTreeGivesSilverForTwoShakesADay) {
  constexpr uint32_t kLevel = 20, kSilverPerShake = 50000 + 2000 * kLevel;
  constexpr uint32_t kPriceOfTwoShakes = 20;  // ingots
  constexpr FieldAt<uint32_t> kSilverFromShakes{4}, kPrice{8};
  send(ShakeMoneyTree, Body().u32(3));
  EXPECT_EQ(expectRefusal(), DoneForToday) << "Players of VIP 0 can shake the tree twice a day.";

  send(ShakeMoneyTree, Body().u32(2));
  const std::string result = expect(ShakeMoneyTree);
  EXPECT_EQ(kSilverFromShakes.in(result), 2 * kSilverPerShake);
  EXPECT_EQ(kPrice.in(result), kPriceOfTwoShakes);
  EXPECT_EQ(expectSilver(), kSilverAtFirst + 2 * kSilverPerShake);
}

// Players can only buy the offers of ingots, such as the one with 60.
constexpr uint32_t kOfferedIngots = 60;

// While the event "triple recharge" runs, the first purchase of each offer in a week brings three times its ingots.
TEST_F(Shop, FirstPurchaseOfAnIngotOfferIsTripled) {
  constexpr FieldAt<uint32_t> kUsedOffers{1};       // has a bit for each offer
  constexpr uint32_t kBitOfOfferedIngots = 1 << 2;  // bit of the third offer
  payOrder(orderRecharge(kOfferedIngots));
  EXPECT_EQ(kUsedOffers.in(expect(RechargeReceived)), kBitOfOfferedIngots);
  EXPECT_EQ(expectIngots(), kIngotsAtFirst + 3 * kOfferedIngots);
}

TEST_F(Shop, LargeRechargeRaisesTheVipLevel) {
  payOrder(orderRecharge(kOfferedIngots));
  expect(Balances);  // money
  EXPECT_EQ(kNewVipLevel.in(expect(Balances)), 1);
}

TEST_F(Shop, RechargeWithoutAnOfferFails) {
  constexpr int kIngotsOfNoOffer = 61;
  EXPECT_EQ(orderRecharge(kIngotsOfNoOffer), "fail");
}

TEST_F(Shop, EachOrderIsCreditedOnce) {
  constexpr size_t kOffsetOfOrderId = 27, kOrderIdSize = 128;  // in Balances
  constexpr uint32_t kFromFirstOrder = 3 * kOfferedIngots;     // because the first purchase of an offer is tripled
  constexpr uint32_t kFromSecondOrder = kOfferedIngots;
  const std::string first = orderRecharge(kOfferedIngots), second = orderRecharge(kOfferedIngots);
  EXPECT_NE(first, second);
  payOrder(first);
  EXPECT_EQ(textAt(expect(Balances), kOffsetOfOrderId, kOrderIdSize), first);
  expect(Balances);  // a second message has the new VIP level

  payOrder(first);
  payOrder(second);
  EXPECT_EQ(expectIngots(), kIngotsAtFirst + kFromFirstOrder + kFromSecondOrder)
      << "The second payment of the first order must bring nothing.";
}

TEST_F(Shop, SecondMonthCardAddsItsDaysToTheFirst) {
  constexpr int kIngotsWithMonthCard = 250;  // identify the card's offer
  constexpr int kDaysOfCard = 30;
  constexpr FieldAt<uint8_t> kDaysLeft{0};
  for (const int days : {kDaysOfCard, 2 * kDaysOfCard}) {
    payOrder(orderRecharge(kIngotsWithMonthCard));
    EXPECT_EQ(kDaysLeft.in(expect(MonthCard)), days);
  }
}

TEST_F(Shop, VipPackageNeedsItsLevelAndIsSoldOnce) {
  constexpr FieldAt<uint8_t> kLevelOfPackage{0};
  const auto buyVipPackage = [&](uint8_t vipLevel) { send(BuyVipPackage, Body().u8(vipLevel)); };
  payOrder(orderRecharge(kOfferedIngots));
  expect(RechargeReceived);
  buyVipPackage(2);
  EXPECT_EQ(expectRefusal(), VipTooLow) << "The recharge has raised the player only to VIP 1.";
  buyVipPackage(1);
  EXPECT_EQ(kLevelOfPackage.in(expect(BuyVipPackage)), 1);
  buyVipPackage(1);
  EXPECT_EQ(expectRefusal(), DoneForToday)
      << "Each package is sold only once, and not once a day, as the reason seems to say.";
}

TEST_F(Shop, DrawForIngotsBringsASkillBookInAdditionToTheHero) {
  constexpr FieldAt<uint16_t> kGainedItems{0};
  send(Recruit, heroDraw(ForIngots));
  EXPECT_EQ(kGainedItems.in(expect(Gains)), 1) << "The book is the only item.";
}

TEST_F(Shop, TenDrawsNeedEnoughIngots) {
  send(Recruit, heroDraw(TenForIngots));
  EXPECT_EQ(expectRefusal(), TooFewIngots) << "Ten draws cost 2016 ingots, and the player has 500.";
}

TEST_F(Shop, PlayersMustWaitBetweenDrawsForSilver) {
  constexpr uint32_t kPriceInSilver = 20000;
  send(Recruit, heroDraw(ForSilver));
  EXPECT_EQ(expectSilver(), kSilverAtFirst - kPriceInSilver);
  send(Recruit, heroDraw(ForSilver));
  EXPECT_EQ(expectRefusal(), WaitNotOver);
}

// Ten draws are cheaper once a day. The player's last day was long ago, so his login begins a new one. His file has a
// later time for the next cheap draws, but a new day must reset it.
TEST_F(PreparedPlayer, TenDrawsAreCheaperAgainOnANewDay) {
  constexpr uint32_t kIngotsAtFirst = 9000, kReducedPrice = 2016;
  play(R"({"level": 40, "ingots": 9000, "today": 1, "recruits": {"nextCheapTen": )" + kDistantFuture + "}}");
  request(Recruit, heroDraw(TenForIngots));
  EXPECT_EQ(kIngots.in(received(Balances)), kIngotsAtFirst - kReducedPrice);
}

TEST_F(PreparedPlayer, BalanceComesBeforeTheReplyToADraw) {
  play(R"({"level": 40, "ingots": 9000})");
  EXPECT_THAT(request(Recruit, heroDraw(TenForIngots)), StartsWithMessages(std::vector{Gains, Balances, Recruit}));
}

TEST_F(PreparedPlayer, ReducedPriceForTenDrawsComesBackAtMidnight) {
  constexpr uint32_t kTwelveHours = 12 * 3600;
  constexpr FieldAt<uint32_t> kSecondsUntilReducedPrice{201};  // field of PlayerRecord
  const std::string noon = "12:00:00";
  play(R"({"level": 40, "ingots": 9000})", {"--clock", noon});
  request(Recruit, heroDraw(TenForIngots));
  Client again = enterWithPreparedRole();
  EXPECT_NEAR(kSecondsUntilReducedPrice.in(again.expect(PlayerRecord)), kTwelveHours, 60);
}

}  // namespace
