#include "Classes/UI/Events/LotteryLayer.h"
#include "Classes/UI/People/GonggaoLayer.h"
#include "host/MouseAndKeys.h"
#include "tests/game/battle/BattleReplies.h"
#include "tests/game/events/EventsTest.h"

namespace Halvorn {
namespace {

using peer::Body;

namespace texts {
constexpr uint32_t notEnoughMaterials = 74, levelTooLow = 311, alreadyClaimed = 413, notEnoughIngots = 434,
                   eventIsOver = 1134, soldOut = 1136, goalNotReached = 1138, received = 1328, freeDraw = 1342,
                   noExchangesLeft = 1819;
}

// A player in the hub, where the announcement board offers events for a limited time.
class BoardEventTest : public EventsTest {
 protected:
  // Sub ids of messages with main id 12.
  enum BoardEventMessage : uint8_t { DailyRechargeGift = 20, TurntablePrize = 25, MerchantsGoods = 33 };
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
    openHub(40);
  }
};

TEST_F(BoardEventTest, DailyRechargeGiftIsClaimedOnceAndOnlyDuringTheEvent) {
  constexpr uint32_t kGoal = 100;  // recharged ingots
  constexpr int32_t kClaimed = 1;
  constexpr uint16_t kItem = 1500, kCount = 2;
  constexpr uint64_t kPile = 77;
  constexpr const char* kClaimGift = "m_pBtnBuy";
  receiveEvents({{.id = DailyRecharge, .progress = kGoal - 1}});
  openBoardEvent(DailyRecharge);
  openBoardEvent(TotalRecharge);  // ignored, because another event is open
  saveGalleryPicture("event_daily_recharge.png");
  EXPECT_FALSE(tapSendsRequest(kClaimGift));
  EXPECT_TRUE(wasTipShown(texts::goalNotReached));

  receiveEvents({{.id = DailyRecharge, .progress = kGoal}});
  EXPECT_TRUE(tapSendsRequest(kClaimGift));
  constexpr uint8_t kOneReward = 1;
  receive(12, DailyRechargeGift, Body().u8(kOneReward).raw(items(kItem, kCount, kPile).bytes()));
  EXPECT_EQ(Data::g_player.GetItem(kPile)->GetPileNum(), kCount);

  receiveEvents({{.id = DailyRecharge, .progress = kGoal, .claimed = kClaimed}});
  EXPECT_FALSE(tapSendsRequest(kClaimGift));
  EXPECT_TRUE(wasTipShown(texts::alreadyClaimed));

  receiveEvents({{.id = TotalRecharge}});  // the daily recharge is missing
  EXPECT_FALSE(tapSendsRequest(kClaimGift));
  EXPECT_TRUE(wasTipShown(texts::eventIsOver));
}

TEST_F(BoardEventTest, BoardSaysThatItIsEmptyOnlyAfterTheServersReply) {
  openPopup<CGonggaoLayer>(CGonggaoLayer::Events);
  EXPECT_FALSE(find("empty")) << "the client doesn't know yet whether there are events";
  receiveEvents({});
  EXPECT_TRUE(find("empty"));
}

TEST_F(BoardEventTest, RewardsForRechargesAndSpendingAreClaimableOnceReached) {
  constexpr int32_t kFirstReward = 1;  // bit of `claimed`
  struct Case {
    const char* label;
    uint16_t id;
    uint32_t ingots;  // recharged or spent
    bool isSecondRewardReached = false;
    bool hasRechargeButton = false;  // otherwise, a text shows the missing ingots
  };
  const Case cases[] = {{.label = "total recharge", .id = TotalRecharge, .ingots = 30, .isSecondRewardReached = true},
                        {.label = "spent ingots", .id = SpentIngots, .ingots = 300},
                        {.label = "single recharge",
                         .id = SingleRecharge,
                         .ingots = 30,
                         .isSecondRewardReached = true,
                         .hasRechargeButton = true}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.label);
    receiveEvents({{.id = each.id, .progress = each.ingots, .claimed = kFirstReward}});
    openBoardEvent(each.id);
    run(0.1f);
    saveGalleryPicture("event_steps_" + std::to_string(each.id) + ".png");
    EXPECT_TRUE(find("row0/claimed")) << "the player has claimed the first reward";
    EXPECT_EQ(find("row1/m_pBtnGet") != nullptr, each.isSecondRewardReached);
    EXPECT_EQ(find("m_pBtnCharge") != nullptr, each.hasRechargeButton);
    tap("btnClose");
  }
}

// In this event, `progress` is the number of packs that the player can still buy, and `claimed` the stock.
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

  receiveEvents({{.id = LimitedPack, .progress = 1, .claimed = 0}});  // the stock is empty
  EXPECT_FALSE(tapSendsRequest("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(texts::soldOut));
}

TEST_F(BoardEventTest, PictureOfTheRechargeOfferIsSaved) {
  receiveEvents({{.id = RechargeOffer}});
  openBoardEvent(RechargeOffer);
  saveGalleryPicture("event_recharge_offer.png");
}

TEST_F(BoardEventTest, OwnerOfAMonthCardClaimsAGift) {
  constexpr int32_t kUnclaimed = 1;  // value of `claimed` in this event
  uint16_t& daysOfMonthCard = Data::g_player.vipCards[0];
  daysOfMonthCard = 30;
  receiveEvents({{.id = MonthCard, .claimed = kUnclaimed}});
  openBoardEvent(MonthCard);
  saveGalleryPicture("event_month_card.png");
  EXPECT_TRUE(tapSendsRequest("m_pBtnGet"));
}

TEST_F(BoardEventTest, BuyerOfTheFundClaimsRewardsForHisLevel) {
  constexpr uint16_t kLevelForSecondReward = 20;
  constexpr uint32_t kIsBought = 1;
  constexpr int32_t kFirstReward = 1;  // bit of `claimed`
  receiveEvents({{.id = Fund}});
  openBoardEvent(Fund);
  Data::g_player.vipLevel = 4;  // high enough for the fund
  saveGalleryPicture("event_fund.png");
  EXPECT_FALSE(find("row0/m_pBtnGet")) << "the player hasn't bought the fund yet";
  EXPECT_TRUE(tapSendsRequest("m_pBtnCharge"));

  receiveEvents({{.id = Fund, .progress = kIsBought, .claimed = kFirstReward}});
  run(0.1f);
  saveGalleryPicture("event_fund_bought.png");
  EXPECT_TRUE(tapSendsRequest("row1/m_pBtnGet")) << "the player has level 40, which is enough";
  Data::g_player.level = kLevelForSecondReward;
  EXPECT_TRUE(tapSendsRequest("row1/m_pBtnGet"));
  Data::g_player.level = kLevelForSecondReward - 1;
  EXPECT_FALSE(tapSendsRequest("row1/m_pBtnGet"));
  EXPECT_TRUE(wasTipShown(texts::levelTooLow));
}

// A player at the turntable. Its needle turns from a draw until the server has sent the prize.
class TurntableTest : public BoardEventTest {
 protected:
  static constexpr const char* kDraw = "m_pBtnChoujiang";

  void SetUp() override {
    BoardEventTest::SetUp();
    receiveEvents({{.id = Turntable}});
    openBoardEvent(Turntable);
  }
  static constexpr int kPrize = 501, kPrizeCount = 3;  // item
  static void receivePrize(uint8_t sector) {
    constexpr uint8_t kWon = 0;
    receive(12, TurntablePrize, Body().u8(kWon).u8(sector).raw(items(kPrize, kPrizeCount, 90).bytes()));
  }
};

TEST_F(TurntableTest, PopupStaysOpenUntilTheNeedleStopsAtThePrize) {
  saveGalleryPicture("event_turntable.png");
  for (const uint8_t sector : {0, 3, 5}) {
    SCOPED_TRACE("sector " + std::to_string(sector));
    tap(kDraw);
    run(0.5f);
    receivePrize(sector);
    tap("btnClose");
    EXPECT_TRUE(find(kDraw)) << "the popup stays open while the needle turns";

    run(13);  // until the needle has stopped
    constexpr float kSectorAngle = 60;
    const float middleOfSector = kSectorAngle * sector;
    const float needleAngle = find("m_pNodeNeedle")->rotation();
    EXPECT_LT(std::abs(std::remainder(needleAngle - middleOfSector, 360.0f)), kSectorAngle / 2);
  }
  saveGalleryPicture("event_turntable_prize.png");

  constexpr int32_t kAnyReason = 205;
  tap(kDraw);
  receive(2, PlayerReply::Refusal, Body().i32(kAnyReason));
  tap("btnClose");
  EXPECT_FALSE(find(kDraw)) << "a refusal stops the needle, too";
}

TEST_F(TurntableTest, NeedleStopsWithoutAReplyAndATipShowsALatePrize) {
  tap(kDraw);
  run(12.5f);  // the client gives up after twelve seconds
  tap("btnClose");
  EXPECT_FALSE(find(kDraw)) << "the needle has stopped, so the popup must close";
  constexpr uint8_t kAnySector = 3;
  receivePrize(kAnySector);
  EXPECT_TRUE(wasTipShown(gameText(texts::received, lookOf({Thing::Item, kPrize}).name, kPrizeCount)))
      << "a tip shows the prize of a late reply";
}

// In this event, `progress` is the number of exchanges that the player has made, and `claimed` the weekly limit.
TEST_F(BoardEventTest, MerchantExchangesGoodsUntilTheWeeklyLimit) {
  constexpr uint16_t kGivenItem = 500, kReceivedItem = 501;
  constexpr int kWeeklyLimit = 10;
  const Event oneExchangeLeft{.id = Merchant, .progress = kWeeklyLimit - 1, .claimed = kWeeklyLimit};
  give(kGivenItem, 5);
  receiveEvents({oneExchangeLeft});
  openBoardEvent(Merchant);
  run(0.1f);
  saveGalleryPicture("event_merchant.png");
  tap("row3/m_pBtn_Exchange");
  EXPECT_TRUE(wasTipShown(texts::notEnoughMaterials));

  // The player makes the last exchange, for which he gives all his items.
  tap("row0/m_pBtn_Exchange");
  EXPECT_TRUE(tapSendsRequest(kYesButton));
  constexpr uint16_t kExchangesMade = kWeeklyLimit, kPaidPiles = 1, kCountLeft = 0;
  const uint64_t paidPile = Data::g_player.GetItemById(kGivenItem)->uid;
  Body exchange;
  exchange.u8(Merchant).u16(kExchangesMade).u8(kPaidPiles).u64(paidPile).u8(Thing::Item).u32(kCountLeft);
  receive(12, MerchantsGoods, exchange.raw(items(kReceivedItem, 5, 91).bytes()));
  EXPECT_FALSE(Data::g_player.GetItemById(kGivenItem));
  EXPECT_EQ(Data::g_player.GetItemById(kReceivedItem)->GetPileNum(), 5u);

  skipPendingReplies();
  tap("row0/m_pBtn_Exchange");
  EXPECT_TRUE(wasTipShown(texts::noExchangesLeft));
}

TEST_F(BoardEventTest, MerchantShowsWhenTheEventIsOver) {
  receiveEvents({{.id = Merchant}});
  openBoardEvent(Merchant);
  receiveEvents({{.id = Merchant, .secondsLeft = 0}});
  run(1.1f);  // the popup shows the time once a second
  EXPECT_EQ(text("m_pRetainTime"), GameString(texts::eventIsOver));
}

// A player in the treasure hunt, with two free draws today. He has claimed the first of the rewards for his score.
class TreasureHuntTest : public BoardEventTest {
 protected:
  // Sub ids of messages with main id 23.
  enum HuntMessage : uint8_t { HuntState = 1, Prize = 2, TenPrizes = 3, Ranking = 5 };

  void SetUp() override {
    BoardEventTest::SetUp();
    receiveEvents({{.id = TreasureHunt}});
    openBoardEvent(TreasureHunt);
    receiveFreeDraws(2);
    run(0.1f);
  }
  static void receiveFreeDraws(uint16_t freeDraws) {
    constexpr uint16_t kFirstReward = 1, kRank = 7;
    constexpr uint32_t kScore = 130;
    receive(23, HuntState, Body().u8(TreasureHunt).u16(freeDraws).zeros(2).u32(kScore).u16(kFirstReward).u16(kRank));
  }
};

TEST_F(TreasureHuntTest, RewardForTheScoreIsMarkedAndCanBeClaimed) {
  // The ranking of the players, which is only for the pictures.
  Body ranking;
  ranking.u16(2);
  for (const char* name : {"林澈", "武岑"}) {
    constexpr uint8_t kVipLevel = 3;
    constexpr uint32_t kScore = 800;
    ranking.zeros(6).text(name, 24).u32(kScore).u8(kVipLevel);
  }
  receive(23, Ranking, ranking);
  run(0.1f);
  saveGalleryPicture("event_hunt.png");
  EXPECT_TRUE(find("m_pRedPoint")) << "the player can claim the second reward";
  tap("m_pBtnScoreReward");
  run(0.1f);
  saveGalleryPicture("event_hunt_score.png");
  EXPECT_TRUE(tapSendsRequest("row1/m_pBtnGet"));

  tap("btnClose");
  tap("m_pBtnRankReward");
  run(0.1f);
  saveGalleryPicture("event_hunt_ranks.png");
}

TEST_F(TreasureHuntTest, PrizeIsShownWithThePriceOfTheNextDraw) {
  const auto isNextDrawFree = [] { return text("m_pTtfCostContinue") == GameString(texts::freeDraw); };
  EXPECT_TRUE(tapSendsRequest("m_pBtnOne"));
  receive(23, Prize, items(1500, 1, 95));
  run(1.2f);
  saveGalleryPicture("event_hunt_one.png");
  EXPECT_TRUE(isNextDrawFree()) << "one of two free draws is left";
  receiveFreeDraws(0);
  run(0.1f);
  EXPECT_FALSE(isNextDrawFree());
  receiveFreeDraws(3);
  run(0.1f);
  EXPECT_TRUE(isNextDrawFree()) << "a new day has brought free draws";

  constexpr engine::Point kBesidePopup{20, 240};
  tap(kBesidePopup);
  EXPECT_FALSE(find("m_pBtnContinue")) << "a tap beside the popup closes it";
}

TEST_F(TreasureHuntTest, TenDrawsArePaidAndCanBringMorePrizesThanThePopupShows) {
  constexpr uint32_t kPriceOfTen = 270;
  constexpr uint8_t kPrizes = 14;  // more than the popup shows
  constexpr uint64_t kPile = 96;
  receiveFreeDraws(0);
  Data::g_player.ingots = kPriceOfTen - 1;
  EXPECT_FALSE(tapSendsRequest("m_pBtnTen"));
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));

  // The prizes are items of one kind, and each record has one of them.
  Body prizes;
  prizes.u8(kPrizes);
  for (int i = 0; i < kPrizes; ++i) {
    prizes.raw(items(501, 1, kPile).bytes());
  }
  receive(23, TenPrizes, prizes);
  run(4);
  saveGalleryPicture("event_hunt_ten.png");
  EXPECT_EQ(Data::g_player.GetItem(kPile)->GetPileNum(), kPrizes);
  pressEscape();
  EXPECT_FALSE(find("m_pBtnContinue")) << "the key closes the popup";
}

}  // namespace
}  // namespace Halvorn
