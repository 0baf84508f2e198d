#include <cmath>

#include "Classes/Base/OpenScreens.h"
#include "Classes/UI/Events/DayChargeGiftLayer.h"
#include "Classes/UI/Events/LotteryLayer.h"
#include "Classes/UI/Events/SerialChargeGiftLayer.h"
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

  // The gift for players who recharge enough ingots in a day.
  static constexpr uint32_t kDailyGoal = 100;
  static constexpr const char* kClaimDailyGift = "m_pBtnBuy";
  static void receiveDailyGift(const Body& reward) {
    constexpr uint8_t kRewards = 1;
    receive(12, DailyRechargeGift, Body().u8(kRewards).raw(reward.bytes()));
  }

  struct Packs {
    uint32_t purchasesLeft;
    int32_t stock;
  };
  static void receivePacks(const Packs& packs) {
    receiveEvents({{.id = LimitedPack, .progress = packs.purchasesLeft, .claimed = packs.stock}});
  }

  // The gift for owners of a month card. In this event, `claimed` is 1 until the player has claimed the gift.
  static constexpr Event kMonthCardWithUnclaimedGift{.id = MonthCard, .claimed = 1};

  // The merchant's first offer takes five wines and some silver. In this event, `progress` is the number of exchanges
  // that the player has made this week, and `claimed` is the limit.
  static constexpr const char* kExchangeWine = "row0/m_pBtn_Exchange";
  static constexpr uint32_t kWinesPerExchange = 5;
  static constexpr int kExchangesPerWeek = 10;
  static constexpr Event kMerchantWithOneExchangeLeft{
      .id = Merchant, .progress = kExchangesPerWeek - 1, .claimed = kExchangesPerWeek};
  // Simulates the server's reply to the last exchange of the week, for which the player has given all his wine.
  static void receiveReplyToLastExchange(const Body& receivedGoods) {
    constexpr uint8_t kPaidPiles = 1;
    constexpr uint32_t kCountLeft = 0;
    Body exchange;
    exchange.u8(Merchant).u16(kExchangesPerWeek).u8(kPaidPiles).u64(pileUid(kWine)).u8(Thing::Item).u32(kCountLeft);
    receive(12, MerchantsGoods, exchange.raw(receivedGoods.bytes()));
  }
  static constexpr uint16_t kReceivedItem = 501;

  void SetUp() override {
    EventsTest::SetUp();
    openHub(40);
  }
};

// Tests that only save pictures, for people to compare with earlier ones.
using BoardEventPicturesToCompareByEye = BoardEventTest;

TEST_F(BoardEventTest, PlayerClaimsAGiftOnceHeHasRechargedEnoughIngotsToday) {
  receiveEvents({{.id = DailyRecharge, .progress = kDailyGoal}});
  openBoardEvent(DailyRecharge);
  EXPECT_TRUE(tapSendsRequest(kClaimDailyGift));
  receiveDailyGift(items(kWine, 2));
  EXPECT_EQ(Data::g_player.CountOf(kWine), 2u);
}

TEST_F(BoardEventTest, TipSaysWhyThePlayerCannotClaimTheDailyRechargeGift) {
  const Event oneIngotMissing{.id = DailyRecharge, .progress = kDailyGoal - 1};
  const Event giftIsClaimed{.id = DailyRecharge, .progress = kDailyGoal, .claimed = 1};
  const Event onlyAnotherEvent{.id = TotalRecharge};
  receiveEvents({oneIngotMissing});
  openBoardEvent(DailyRecharge);
  saveGalleryPicture("event_daily_recharge.png");
  EXPECT_FALSE(tapSendsRequest(kClaimDailyGift));
  EXPECT_TRUE(wasTipShown(texts::goalNotReached));

  receiveEvents({giftIsClaimed});
  EXPECT_FALSE(tapSendsRequest(kClaimDailyGift));
  EXPECT_TRUE(wasTipShown(texts::alreadyClaimed));

  receiveEvents({onlyAnotherEvent});
  EXPECT_FALSE(tapSendsRequest(kClaimDailyGift));
  EXPECT_TRUE(wasTipShown(texts::eventIsOver));
}

TEST_F(BoardEventTest, OnlyOneBoardEventIsOpenAtATime) {
  using DailyRechargePopup = CDayChargeGiftLayer;
  using TotalRechargePopup = CSerialChargeGiftLayer;
  receiveEvents({{.id = DailyRecharge}, {.id = TotalRecharge}});
  openBoardEvent(DailyRecharge);
  openBoardEvent(TotalRecharge);
  EXPECT_TRUE(findOpenScreen<DailyRechargePopup>());
  EXPECT_FALSE(findOpenScreen<TotalRechargePopup>()) << "the second event must not open above the first one";
}

TEST_F(BoardEventTest, BoardSaysThatItIsEmptyOnlyAfterTheServersReply) {
  openPopup<CGonggaoLayer>(CGonggaoLayer::Events);
  EXPECT_FALSE(find("empty")) << "the client doesn't know yet whether there are events";
  receiveEvents({});
  EXPECT_TRUE(find("empty"));
}

TEST_F(BoardEventTest, RewardIsClaimableOnceThePlayerHasRechargedOrSpentEnough) {
  constexpr int32_t kFirstReward = 1;  // bit of `claimed`
  const struct {
    const char* label;
    uint16_t id;
    uint32_t neededForSecondReward;
  } cases[] = {{"total recharge", TotalRecharge, 30},
               {"spent ingots", SpentIngots, 500},
               {"single recharge", SingleRecharge, 30}};
  for (const auto& [label, id, needed] : cases) {
    SCOPED_TRACE(label);
    receiveEvents({{.id = id, .progress = needed - 1, .claimed = kFirstReward}});
    openBoardEvent(id);
    run(0.1f);
    EXPECT_TRUE(find("row0/claimed")) << "the player has claimed the first reward";
    EXPECT_FALSE(find("row1/m_pBtnGet")) << "he can't claim the second reward yet";

    receiveEvents({{.id = id, .progress = needed, .claimed = kFirstReward}});
    saveGalleryPicture("event_steps_" + std::to_string(id) + ".png");
    EXPECT_TRUE(find("row1/m_pBtnGet"));
    tap("btnClose");
  }
}

// A single recharge must reach the whole amount at once, so only the popup of this event offers to recharge.
TEST_F(BoardEventTest, OnlyTheSingleRechargeHasAButtonForRecharges) {
  for (const EventId id : {TotalRecharge, SpentIngots, SingleRecharge}) {
    SCOPED_TRACE("event " + std::to_string(id));
    receiveEvents({{.id = id}});
    openBoardEvent(id);
    run(0.1f);
    const bool hasRechargeButton = find("m_pBtnCharge") != nullptr;
    EXPECT_EQ(hasRechargeButton, id == SingleRecharge);
    tap("btnClose");
  }
}

TEST_F(BoardEventTest, PackNeedsIngotsAndStock) {
  constexpr uint32_t kPrice = 68;
  receivePacks({.purchasesLeft = 2, .stock = 5});
  openBoardEvent(LimitedPack);
  saveGalleryPicture("event_pack.png");
  Data::g_player.ingots = kPrice - 1;
  EXPECT_FALSE(tapSendsRequest("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));
  Data::g_player.ingots = kPrice;
  EXPECT_TRUE(tapSendsRequest("m_pBtnBuy"));

  receivePacks({.purchasesLeft = 1, .stock = 0});
  EXPECT_FALSE(tapSendsRequest("m_pBtnBuy"));
  EXPECT_TRUE(wasTipShown(texts::soldOut));
}

TEST_F(BoardEventPicturesToCompareByEye, PictureOfTheRechargeOfferIsSaved) {
  receiveEvents({{.id = RechargeOffer}});
  openBoardEvent(RechargeOffer);
  saveGalleryPicture("event_recharge_offer.png");
}

TEST_F(BoardEventTest, OwnerOfAMonthCardClaimsAGift) {
  uint16_t& daysOfMonthCard = Data::g_player.vipCards[0];
  daysOfMonthCard = 30;
  receiveEvents({kMonthCardWithUnclaimedGift});
  openBoardEvent(MonthCard);
  saveGalleryPicture("event_month_card.png");
  EXPECT_TRUE(tapSendsRequest("m_pBtnGet"));
}

TEST_F(BoardEventTest, FundHasNoRewardsUntilThePlayerBuysIt) {
  receiveEvents({{.id = Fund}});
  openBoardEvent(Fund);
  Data::g_player.vipLevel = 4;  // high enough for the fund
  saveGalleryPicture("event_fund.png");
  EXPECT_FALSE(find("row0/m_pBtnGet"));
  EXPECT_TRUE(tapSendsRequest("m_pBtnCharge")) << "this button buys the fund";
}

TEST_F(BoardEventTest, BuyerOfTheFundClaimsTheSecondRewardFromLevel20On) {
  constexpr uint32_t kIsBought = 1;
  constexpr int32_t kFirstReward = 1;  // bit of `claimed`
  const auto canClaimSecondRewardAt = [](uint16_t level) {
    Data::g_player.level = level;
    return tapSendsRequest("row1/m_pBtnGet");
  };
  receiveEvents({{.id = Fund, .progress = kIsBought, .claimed = kFirstReward}});
  openBoardEvent(Fund);
  run(0.1f);
  saveGalleryPicture("event_fund_bought.png");
  EXPECT_TRUE(canClaimSecondRewardAt(40));
  EXPECT_TRUE(canClaimSecondRewardAt(20));
  EXPECT_FALSE(canClaimSecondRewardAt(19));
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
  static bool isPopupOpen() { return find(kDraw) != nullptr; }
  // Draws a prize, and waits for the server's reply until the client gives up after twelve seconds.
  static void drawWithoutReply() {
    tap(kDraw);
    run(12.5f);
  }
  // Returns the number of the sector to which the needle points.
  static int sectorOfNeedle() {
    constexpr float kSectorAngle = 60;
    constexpr int kSectors = 6;
    return static_cast<int>(std::lround(find("m_pNodeNeedle")->rotation() / kSectorAngle)) % kSectors;
  }
  static constexpr int kPrize = 501, kPrizeCount = 3;  // item
  static std::string nameOfPrize() { return lookOf({Thing::Item, kPrize}).name; }
  static void receivePrize(uint8_t sector = 3) {
    constexpr uint8_t kWon = 0;
    receive(12, TurntablePrize, Body().u8(kWon).u8(sector).raw(items(kPrize, kPrizeCount).bytes()));
  }
};

TEST_F(TurntableTest, PopupStaysOpenWhileTheNeedleTurnsToThePrize) {
  constexpr uint8_t kFirstSector = 0, kMiddleSector = 3, kLastSector = 5;
  saveGalleryPicture("event_turntable.png");
  for (const uint8_t sector : {kFirstSector, kMiddleSector, kLastSector}) {
    tap(kDraw);
    run(0.5f);
    receivePrize(sector);
    tap("btnClose");
    EXPECT_TRUE(isPopupOpen()) << "the needle still turns to sector " << int{sector};
    run(13);  // until the needle has stopped
    EXPECT_EQ(sectorOfNeedle(), sector);
  }
  saveGalleryPicture("event_turntable_prize.png");
}

TEST_F(TurntableTest, RefusalStopsTheNeedle) {
  constexpr int32_t kAnyReason = 205;
  Data::endPendingRequests();  // otherwise, the refusal would count for a request of the hub
  tap(kDraw);
  receive(2, PlayerReply::Refusal, Body().i32(kAnyReason));
  tap("btnClose");
  EXPECT_FALSE(isPopupOpen()) << "the popup can close, because the needle has stopped";
}

TEST_F(TurntableTest, NeedleStopsIfTheServerDoesntReply) {
  drawWithoutReply();
  tap("btnClose");
  EXPECT_FALSE(isPopupOpen()) << "the popup can close, because the needle has stopped";
}

TEST_F(TurntableTest, TipShowsThePrizeOfALateReply) {
  drawWithoutReply();
  tap("btnClose");
  receivePrize();
  EXPECT_TRUE(wasTipShown(gameText(texts::received, nameOfPrize(), kPrizeCount)));
}

TEST_F(BoardEventTest, MerchantNeedsTheGoodsForAnExchangeAndHasAWeeklyLimit) {
  receiveEvents({kMerchantWithOneExchangeLeft});
  openBoardEvent(Merchant);
  run(0.1f);
  saveGalleryPicture("event_merchant.png");
  tap(kExchangeWine);
  EXPECT_TRUE(wasTipShown(texts::notEnoughMaterials)) << "the player has no wine";

  give(kWine, kWinesPerExchange);
  tap(kExchangeWine);
  EXPECT_TRUE(tapSendsRequest(kYesButton));
  receiveReplyToLastExchange(items(kReceivedItem, 1));
  EXPECT_EQ(Data::g_player.CountOf(kWine), 0u) << "the player has paid with all his wine";
  EXPECT_EQ(Data::g_player.CountOf(kReceivedItem), 1u);

  allowNextTap();
  tap(kExchangeWine);
  EXPECT_TRUE(wasTipShown(texts::noExchangesLeft)) << "the player has used up the exchanges of this week";
}

TEST_F(BoardEventTest, MerchantShowsThatTheEventIsOver) {
  receiveEvents({{.id = Merchant}});
  openBoardEvent(Merchant);
  receiveEvents({{.id = Merchant, .secondsLeft = 0}});
  run(1.1f);  // the popup updates the remaining time once a second
  EXPECT_EQ(text("m_pRetainTime"), GameString(texts::eventIsOver));
}

// A player in the treasure hunt.
class TreasureHuntTest : public BoardEventTest {
 protected:
  // Sub ids of messages with main id 23.
  enum HuntMessage : uint8_t { HuntState = 1, Prize = 2, TenPrizes = 3, Ranking = 5 };

  void SetUp() override {
    BoardEventTest::SetUp();
    receiveEvents({{.id = TreasureHunt}});
    openBoardEvent(TreasureHunt);
    receiveHunt({});
    allowNextTap();
  }
  // The player's state in the hunt. `claimed` is a mask of the rewards for his score that he has claimed.
  struct Hunt {
    uint16_t freeDraws = 2;
    uint32_t score = 0;
    uint16_t claimed = 0;
  };
  static void receiveHunt(const Hunt& hunt) {
    constexpr uint16_t kRank = 7;
    Body body;
    body.u8(TreasureHunt).u16(hunt.freeDraws).zeros(2).u32(hunt.score).u16(hunt.claimed).u16(kRank);
    receive(23, HuntState, body);
    run(0.1f);
  }
  static void receiveRanking() {
    constexpr uint16_t kPlayers = 2;
    constexpr uint8_t kVipLevel = 3;
    constexpr uint32_t kScore = 800;
    Body ranking;
    ranking.u16(kPlayers);
    for (const char* name : {"林澈", "武岑"}) {
      ranking.zeros(6).text(name, 24).u32(kScore).u8(kVipLevel);
    }
    receive(23, Ranking, ranking);
    run(0.1f);
  }
  // Simulates the server's reply to ten draws. Each prize is a bottle of wine. The popup shows them one after the
  // other.
  static void receiveBottlesOfWine(uint8_t count) {
    Body prizes;
    prizes.u8(count);
    for (int prize = 0; prize < count; ++prize) {
      prizes.raw(items(kWine, 1).bytes());
    }
    receive(23, TenPrizes, prizes);
    run(4);
  }
  // Draws a single bottle of wine, and waits until the popup with this prize accepts taps.
  static void drawWine() {
    EXPECT_TRUE(tapSendsRequest("m_pBtnOne"));
    receive(23, Prize, items(kWine, 1));
    run(1.2f);
  }
  static bool isPrizePopupOpen() { return find("m_pBtnContinue") != nullptr; }
};

using TreasureHuntPicturesToCompareByEye = TreasureHuntTest;

TEST_F(TreasureHuntTest, RewardForTheScoreIsMarkedAndCanBeClaimed) {
  constexpr uint32_t kScoreForSecondReward = 50;
  constexpr uint16_t kFirstReward = 1;  // bit of `claimed`
  receiveHunt({.score = kScoreForSecondReward, .claimed = kFirstReward});
  EXPECT_TRUE(find("m_pRedPoint")) << "the player can claim the second reward";
  tap("m_pBtnScoreReward");
  run(0.1f);
  saveGalleryPicture("event_hunt_score.png");
  EXPECT_TRUE(tapSendsRequest("row1/m_pBtnGet"));
}

TEST_F(TreasureHuntPicturesToCompareByEye, PicturesOfTheRankingAreSaved) {
  receiveRanking();
  saveGalleryPicture("event_hunt.png");
  tap("m_pBtnRankReward");
  run(0.1f);
  saveGalleryPicture("event_hunt_ranks.png");
}

TEST_F(TreasureHuntTest, PopupWithThePrizeSaysWhetherTheNextDrawIsFree) {
  const auto isNextDrawFree = [] { return text("m_pTtfCostContinue") == GameString(texts::freeDraw); };
  receiveHunt({.freeDraws = 2});
  drawWine();
  saveGalleryPicture("event_hunt_one.png");
  EXPECT_TRUE(isNextDrawFree()) << "one of two free draws is left";
  receiveHunt({.freeDraws = 0});
  EXPECT_FALSE(isNextDrawFree());
  receiveHunt({.freeDraws = 3});
  EXPECT_TRUE(isNextDrawFree()) << "a new day has brought free draws";
}

TEST_F(TreasureHuntTest, TapBesideThePopupWithThePrizeClosesIt) {
  constexpr engine::Point kBesidePopup{20, 240};
  drawWine();
  ASSERT_TRUE(isPrizePopupOpen());
  tap(kBesidePopup);
  EXPECT_FALSE(isPrizePopupOpen());
}

TEST_F(TreasureHuntTest, TenDrawsNeedEnoughIngots) {
  constexpr uint32_t kPriceOfTenDraws = 270;
  receiveHunt({.freeDraws = 0});
  Data::g_player.ingots = kPriceOfTenDraws - 1;
  EXPECT_FALSE(tapSendsRequest("m_pBtnTen"));
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));
}

// Ten draws can bring more than ten prizes, but the popup has room for only ten.
TEST_F(TreasureHuntTest, PlayerGetsAllPrizesOfTenDrawsEvenThoseThatThePopupDoesntShow) {
  constexpr uint8_t kPrizes = 14;
  receiveBottlesOfWine(kPrizes);
  saveGalleryPicture("event_hunt_ten.png");
  EXPECT_EQ(Data::g_player.CountOf(kWine), uint32_t{kPrizes});
}

TEST_F(TreasureHuntTest, EscapeKeyClosesThePopupWithThePrizes) {
  receiveBottlesOfWine(10);
  pressEscape();
  EXPECT_FALSE(isPrizePopupOpen());
}

}  // namespace
}  // namespace Halvorn
