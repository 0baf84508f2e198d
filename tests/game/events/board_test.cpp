#include "Classes/UI/Events/LotteryLayer.h"
#include "Classes/UI/People/GonggaoLayer.h"
#include "host/MouseAndKeys.h"
#include "tests/game/events/EventsTest.h"

namespace Halvorn {
namespace {

using peer::Body;

namespace texts {
constexpr uint32_t notEnoughMaterials = 74, levelTooLow = 311, alreadyClaimed = 413, notEnoughIngots = 434,
                   eventIsOver = 1134, soldOut = 1136, goalNotReached = 1138, received = 1328, freeDraw = 1342,
                   noExchangesLeft = 1819;
}

// Board events: offers and contests that run for a limited time, on the announcement board.
class BoardEventTest : public EventsTest {
 protected:
  enum EventId : uint16_t {
    Turntable = 1,
    LimitedPack = 2,
    DailyRecharge = 101,
    TotalRecharge = 102,
    SpentIngots = 104,
    SingleRecharge = 106,
    MonthCard = 107,
    Fund = 108,
    TreasureHunt = 109,
    Merchant = 115,
    RechargeOffer = 1000
  };

  void SetUp() override {
    EventsTest::SetUp();
    goHome(40);
  }
};

TEST_F(BoardEventTest, DailyRechargeGiftIsClaimedOnceAndOnlyDuringTheEvent) {
  constexpr uint32_t kGoal = 100;  // recharged ingots
  receiveEvents({{.id = DailyRecharge, .progress = kGoal - 40}});
  openBoardEvent(DailyRecharge);
  openBoardEvent(TotalRecharge);  // does nothing, because another event is open
  saveGalleryPicture("event_daily_recharge.png");
  EXPECT_FALSE(tapSendsRequest("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(texts::goalNotReached));

  receiveEvents({{.id = DailyRecharge, .progress = kGoal}});
  EXPECT_TRUE(tapSendsRequest("m_pBtnBuy"));
  receive(12, 20, Body().u8(1).raw(items(1500, 2, 77).bytes()));
  EXPECT_EQ(Data::g_player.GetItem(77)->GetPileNum(), 2u);
  receiveEvents({{.id = DailyRecharge, .progress = kGoal, .claimed = 1}});
  EXPECT_FALSE(tapSendsRequest("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(texts::alreadyClaimed));

  receiveEvents({{.id = TotalRecharge, .progress = 500}});  // the daily recharge has left the list
  EXPECT_FALSE(tapSendsRequest("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(texts::eventIsOver));
}

TEST_F(BoardEventTest, BoardIsCalledEmptyOnlyAfterTheServersReply) {
  openPopup<CGonggaoLayer>(CGonggaoLayer::Events);
  EXPECT_FALSE(find("empty"));
  receiveEvents({});
  EXPECT_TRUE(find("empty"));
}

TEST_F(BoardEventTest, RechargingAndSpendingHaveSeveralRewards) {
  for (const uint16_t id : {TotalRecharge, SpentIngots, SingleRecharge}) {
    SCOPED_TRACE(id);
    receiveEvents({{.id = id, .progress = id == SpentIngots ? 300u : 30u, .claimed = 1}});  // the first reward
    openBoardEvent(id);
    run(0.1f);
    saveGalleryPicture("event_steps_" + std::to_string(id) + ".png");
    EXPECT_TRUE(find("row0/claimed"));
    EXPECT_EQ(find("row1/m_pBtnGet") != nullptr, id != SpentIngots) << "the second reward is for 500 spent ingots";
    EXPECT_EQ(find("m_pBtnCharge") != nullptr, id == SingleRecharge)
        << "the other events show there how much is missing for the next reward";
    tap("btnClose");
  }
}

// In this event, `progress` is how many packs the player can still buy, and `claimed` how many are in stock.
TEST_F(BoardEventTest, PackNeedsIngotsAndStock) {
  constexpr uint32_t kPrice = 68;
  receiveEvents({{.id = LimitedPack, .progress = 2, .claimed = 5}});
  openBoardEvent(LimitedPack);
  saveGalleryPicture("event_pack.png");
  Data::g_player.ingots = kPrice - 1;
  EXPECT_FALSE(tapSendsRequest("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));
  Data::g_player.ingots = kPrice;
  EXPECT_TRUE(tapSendsRequest("m_pBtnBuy"));
  receiveEvents({{.id = LimitedPack, .progress = 1, .claimed = 0}});
  EXPECT_FALSE(tapSendsRequest("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(texts::soldOut));
  tap("btnClose");

  receiveEvents({{.id = RechargeOffer}});
  openBoardEvent(RechargeOffer);
  saveGalleryPicture("event_recharge_offer.png");
}

TEST_F(BoardEventTest, OwnersOfMonthCardAndFundClaimRewards) {
  Data::g_player.vipCards[0] = 30;                                 // days left of the month card
  receiveEvents({{.id = MonthCard, .claimed = 1}, {.id = Fund}});  // 1 is an unclaimed gift
  openBoardEvent(MonthCard);
  saveGalleryPicture("event_month_card.png");
  EXPECT_TRUE(tapSendsRequest("m_pBtnGet"));
  tap("btnClose");

  openBoardEvent(Fund);
  Data::g_player.vipLevel = 4;
  saveGalleryPicture("event_fund.png");
  EXPECT_FALSE(find("row0/m_pBtnGet"));
  EXPECT_TRUE(tapSendsRequest("m_pBtnCharge"));
  constexpr int32_t kFirstReward = 1;
  receiveEvents({{.id = Fund, .progress = 1, .claimed = kFirstReward}});  // the player has bought the fund
  run(0.1f);
  saveGalleryPicture("event_fund_bought.png");
  EXPECT_TRUE(tapSendsRequest("row1/m_pBtnGet"));
  constexpr uint16_t kLevelForSecondReward = 20;
  Data::g_player.level = kLevelForSecondReward;
  EXPECT_TRUE(tapSendsRequest("row1/m_pBtnGet"));
  Data::g_player.level = kLevelForSecondReward - 1;
  EXPECT_FALSE(tapSendsRequest("row1/m_pBtnGet"));
  EXPECT_TRUE(wasTipShown(texts::levelTooLow));
}

TEST_F(BoardEventTest, TurntableStopsAtThePrizeAndClosesOnlyThen) {
  const char* const draw = "m_pBtnChoujiang";
  const auto receivePrize = [](uint8_t sector) {
    constexpr uint8_t kWon = 0;
    receive(12, 25, Body().u8(kWon).u8(sector).raw(items(501, 3, 90).bytes()));
  };
  receiveEvents({{.id = Turntable}});
  openBoardEvent(Turntable);
  saveGalleryPicture("event_turntable.png");
  for (const uint8_t sector : {0, 3, 5}) {
    tap(draw);
    run(0.5f);
    receivePrize(sector);
    tap("btnClose");
    EXPECT_TRUE(find(draw)) << "the popup stays open while the needle is turning";
    run(13);
    constexpr float kSectorAngle = 60;
    const float needleAngle = find("m_pNodeNeedle")->rotation();
    const float distanceToMiddle = std::remainder(needleAngle - kSectorAngle * sector, 360.0f);
    EXPECT_LT(std::abs(distanceToMiddle), kSectorAngle / 2) << "sector " << +sector;
  }
  saveGalleryPicture("event_turntable_prize.png");

  constexpr int32_t kAnyReason = 205;
  tap(draw);
  receive(2, 1, Body().i32(kAnyReason));
  tap("btnClose");
  EXPECT_FALSE(find(draw)) << "a refusal stops the needle";

  openBoardEvent(Turntable);
  tap(draw);
  run(12.5f);
  tap("btnClose");
  EXPECT_FALSE(find(draw)) << "the needle stops if there is no reply";
  receivePrize(3);
  EXPECT_TRUE(wasTipShown(gameText(texts::received, lookOf({Thing::Item, 501}).name, 3)))
      << "a tip shows the prize of a late reply";
}

// In this event, `progress` is the number of exchanges, and `claimed` the highest possible one.
TEST_F(BoardEventTest, MerchantExchangesGoodsUntilTheWeeklyLimit) {
  constexpr uint16_t kGivenItem = 500, kReceivedItem = 501;
  give(kGivenItem, 5);
  receiveEvents({{.id = Merchant, .progress = 9, .claimed = 10}});
  openBoardEvent(Merchant);
  run(0.1f);
  saveGalleryPicture("event_merchant.png");
  tap("row3/m_pBtn_Exchange");
  EXPECT_TRUE(wasTipShown(texts::notEnoughMaterials));

  tap("row0/m_pBtn_Exchange");
  EXPECT_TRUE(tapSendsRequest("mBtnBuy"));
  constexpr uint16_t kExchangesMade = 10, kPaidPiles = 1, kCountLeft = 0;
  const uint64_t paidPile = Data::g_player.GetItemById(kGivenItem)->uid;
  Body exchange;
  exchange.u8(Merchant).u16(kExchangesMade).u8(kPaidPiles).u64(paidPile).u8(Thing::Item).u32(kCountLeft);
  receive(12, 33, exchange.raw(items(kReceivedItem, 5, 91).bytes()));
  EXPECT_FALSE(Data::g_player.GetItemById(kGivenItem));
  EXPECT_EQ(Data::g_player.GetItemById(kReceivedItem)->GetPileNum(), 5u);
  skipPendingReplies();
  tap("row0/m_pBtn_Exchange");
  EXPECT_TRUE(wasTipShown(texts::noExchangesLeft));

  receiveEvents({{.id = Merchant, .progress = 9, .claimed = 10, .secondsLeft = 0}});
  run(1.1f);
  EXPECT_EQ(text("m_pRetainTime"), GameString(texts::eventIsOver));
}

TEST_F(BoardEventTest, TreasureHuntShowsPrizesAndThePriceOfTheNextDraw) {
  const auto receiveState = [](uint16_t freeDraws, uint32_t score) {
    constexpr uint16_t kFirstReward = 1, kRank = 7;
    receive(23, 1, Body().u8(TreasureHunt).u16(freeDraws).zeros(2).u32(score).u16(kFirstReward).u16(kRank));
  };
  receiveEvents({{.id = TreasureHunt}});
  openBoardEvent(TreasureHunt);
  receiveState(2, 120);
  Body ranking;
  ranking.u16(2);
  for (const char* name : {"林澈", "武岑"}) {
    constexpr uint8_t kVipLevel = 3;
    constexpr uint32_t kScore = 800;
    ranking.zeros(6).text(name, 24).u32(kScore).u8(kVipLevel);
  }
  receive(23, 5, ranking);
  run(0.1f);
  saveGalleryPicture("event_hunt.png");
  EXPECT_TRUE(find("m_pRedPoint")) << "the player can claim the second reward for his score";

  // A single draw.
  EXPECT_TRUE(tapSendsRequest("m_pBtnOne"));
  receive(23, 2, items(1500, 1, 95));
  run(1.2f);
  saveGalleryPicture("event_hunt_one.png");
  EXPECT_EQ(text("m_pTtfCostContinue"), GameString(texts::freeDraw));
  for (const uint16_t freeDraws : {0, 3}) {  // after the last free draw, and on the next day
    receiveState(freeDraws, 130);
    run(0.1f);
    EXPECT_EQ(text("m_pTtfCostContinue") == GameString(texts::freeDraw), freeDraws > 0);
  }
  constexpr engine::Point kBesidePopup{20, 240};
  tap(kBesidePopup);
  EXPECT_FALSE(find("m_pBtnContinue"));

  // Ten draws.
  constexpr uint32_t kPriceOfTen = 270;
  receiveState(0, 130);
  Data::g_player.ingots = kPriceOfTen - 1;
  EXPECT_FALSE(tapSendsRequest("m_pBtnTen"));
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));
  constexpr uint8_t kPrizes = 14;  // more than the popup has room for
  Body prizes;
  prizes.u8(kPrizes);
  for (int i = 0; i < kPrizes; ++i) {
    prizes.raw(items(501, 1, 96).bytes());
  }
  receive(23, 3, prizes);
  run(4);
  saveGalleryPicture("event_hunt_ten.png");
  EXPECT_EQ(Data::g_player.GetItem(96)->GetPileNum(), kPrizes);
  pressEscape();
  EXPECT_FALSE(find("m_pBtnContinue"));

  tap("m_pBtnScoreReward");
  run(0.1f);
  saveGalleryPicture("event_hunt_score.png");
  EXPECT_TRUE(tapSendsRequest("row1/m_pBtnGet"));
  tap("btnClose");
  tap("m_pBtnRankReward");
  run(0.1f);
  saveGalleryPicture("event_hunt_ranks.png");
}

}  // namespace
}  // namespace Halvorn
