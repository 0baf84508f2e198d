/*
 * Claims gifts and takes part in events over game_, where send() is followed by expect() or
 * expectRefusal() to take in the answer. A gift counts as claimed when a message with the id of
 * its request comes back. All tests share the fixture's role, which makes some gifts available and
 * leaves others just out of reach. Claims and refusals are tables of requests that run through
 * loops, whereas the later tests mostly read single fields from replies. Some requests also bring
 * further messages, such as the progress of a task.
 */
#include "peer/Role.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;
using peer::DailyAction;

// Fixture with a role that can claim a gift of each kind. Today, the player has smelted five pieces and won ten
// battles.
class Events : public PreparedPlayer {
 protected:
  static constexpr uint64_t kStones = 301, kShield = 204;  // uids
  static constexpr int kVitalityAtFirst = 15 + 10;         // for the smelted pieces and the won battles

  void SetUp() override {
    // Several tests rely on exact values here: arena rank 120 lies between the tasks for 200 and
    // 50, event 103 has no seconds left and so is over, and the 12 items with id 500 pay the
    // merchant.
    play(R"({"level": 25, "vip": 4, "silver": 100000, "ingots": 2000, "partnerCoins": 20, "recharged": 36,
      "recharges": {"giftsAllowed": [1, 0, 0, 0, 0, 0, 0, 0, 0, 0]},
      "highestChapter": 2, "arena": {"rank": 120}, "deeds": [[7, 5], [3, 10]],
      "cards": {"month": {"days": 5}, "week": {"days": 2}, "supreme": true},
      "ledger": {"rechargedToday": 100, "recharged": 36, "largestRecharge": 30},
      "items": [{"uid": 301, "id": 502, "count": 9}, {"id": 500, "count": 12}],
      "equipment": [{"uid": 204, "id": 201}], "world": {"board": {"secondsLeft": {"103": 0}}}})");
  }
  // Sends a request, and returns whether it is refused for a reason that clients show to the player.
  bool isRefusedWithReasonForPlayer(MessageId id, const Body& body) {
    // Smaller numbers are refusals too, but clients don't show them, so a reason of 200 or less
    // makes the check fail.
    constexpr int32_t kFirstShownReason = 201;
    game_->send(id, body);
    return expectRefusal(*game_) >= kFirstShownReason;
  }

  // Wait for the messages that follow a daily action. They contain how often the player has done it today, and his
  // whole vitality.
  int expectTimesDone(DailyAction action) {
    constexpr FieldAt<uint16_t> kTaskIndex{0};  // the first action has the number 1, and its task the index 0
    constexpr FieldAt<int32_t> kTimesDone{2};
    const std::string task = game_->expect(DailyTaskProgress);
    EXPECT_EQ(kTaskIndex.in(task), static_cast<int>(action) - 1);
    return kTimesDone.in(task);
  }
  int expectVitalityAfter(DailyAction action) {
    // This message holds the action's own number, without the shift by one that the task index
    // has.
    constexpr FieldAt<uint8_t> kAction{0};
    constexpr FieldAt<uint16_t> kVitality{2};
    const std::string points = game_->expect(VitalityPoints);
    EXPECT_EQ(kAction.in(points), static_cast<int>(action));
    return kVitality.in(points);
  }
};

// --- Gifts ---

constexpr uint16_t kTreasureHunt = 109;  // id of the event

// Return the bodies of requests for one of several gifts, vitality chests or exchanges. Their numbers begin with 1.
Body gift(uint8_t number) { return Body().u8(number); }
// Chests and exchanges take a number of two bytes, gifts one of a single byte, so the helper must
// fit the request.
Body chest(uint16_t number) { return Body().u16(number); }
Body exchange(uint16_t number) { return Body().u16(number); }

TEST_F(Events, EachGiftCanBeClaimedOnce) {
  constexpr uint8_t kFirstRechargeGift = 0;  // these gifts are numbered from 0
  struct Gift {
    const char* name;
    MessageId claim;
    Body request;
  };
  // The days of the cards repeat those of the role. The fund must be bought before the entry that
  // claims its first payment, so these two can't change places.
  const std::vector<Gift> gifts = {
      {"ingots of the month card", ClaimCardIngots, cardIngots(Card::Month, 5)},
      {"ingots of the week card", ClaimCardIngots, cardIngots(Card::Week, 2)},
      {"VIP reward", ClaimVipReward, {}},
      {"ingots of the supreme card", ClaimSupremeCardIngots, {}},
      {"gift of the first day", ClaimDayGift, gift(1)},
      {"server gift", ClaimServerGift, {}},
      {"growth gift", ClaimGrowthGift, {}},
      {"daily task", ClaimDailyTask, dailyTask(DailyAction::Smelting)},
      {"vitality chest", OpenVitalityChest, chest(1)},
      {"main task for the level", ClaimMainTask, mainTask(MainTask::PlayerLevel, 4)},
      {"main task for the arena", ClaimMainTask, mainTask(MainTask::ArenaRank, 200)},
      {"main task for a chapter", ClaimMainTask, mainTask(MainTask::Chapter, 1)},
      {"daily recharge", ClaimDailyRecharge, {}},
      {"sum of recharges", ClaimForRecharges, gift(1)},
      {"single recharge", ClaimForSingleRecharge, gift(2)},
      {"gift for the month card", ClaimForMonthCard, {}},
      {"first recharge", ClaimFirstGift, {}},
      {"recharge gift", ClaimRechargeGift, Body().u8(kFirstRechargeGift)},
      {"fund", BuyFund, {}},
      {"payment of the fund", ClaimFromFund, gift(1)},
  };
  for (const auto& [name, claim, request] : gifts) {
    SCOPED_TRACE(name);
    game_->send(claim, request);
    game_->expect(claim);
    EXPECT_TRUE(isRefusedWithReasonForPlayer(claim, request)) << "The gift is claimed already.";
  }
  // The restart comes after the last claim, so that a single one tests the memory for the whole
  // list.
  restart();
  // No request here asks for this message. Waiting for it keeps the following claims from being
  // sent before the server has got that far.
  game_->expect(DayGifts);
  for (const auto& [name, claim, request] : gifts) {
    SCOPED_TRACE(name);
    EXPECT_TRUE(isRefusedWithReasonForPlayer(claim, request)) << "The servers must remember the claim after a restart.";
  }
}

// Each refusal must contain a reason that clients can show to the player.
TEST_F(Events, UnavailableGiftsAndOffersAreRefused) {
  // This is the right number for the month card, so only the card's number 99 is wrong in its
  // case.
  constexpr uint8_t kDaysLeft = 5;
  struct Case {
    const char* situation;
    MessageId claim;
    Body request;
  };
  // The cases expect refusals on an unchanged role, so they don't depend on their order. Chapter 2
  // is within the role's highest chapter, and its gift is refused only because that for chapter 1
  // is still unclaimed.
  const std::vector<Case> cases = {
      {"There is no card 99.", ClaimCardIngots, cardIngots(Card{99}, kDaysLeft)},
      {"The second gift is that of tomorrow.", ClaimDayGift, gift(2)},
      {"The player hasn't beaten a boss today.", ClaimDailyTask, dailyTask(DailyAction::BossFight)},
      {"There is no daily task 99.", ClaimDailyTask, dailyTask(DailyAction{99})},
      {"The player's vitality is too low for the fourth chest.", OpenVitalityChest, chest(4)},
      {"There is no task for level 31.", ClaimMainTask, mainTask(MainTask::PlayerLevel, 31)},
      {"The player's rank in the arena is worse than 50.", ClaimMainTask, mainTask(MainTask::ArenaRank, 50)},
      {"The gift for chapter 1 comes before that for chapter 2.", ClaimMainTask, mainTask(MainTask::Chapter, 2)},
      {"The player hasn't recharged enough for the fourth gift.", ClaimForRecharges, gift(4)},
      {"This event is over.", ClaimForHolidayRecharges, gift(1)},
      {"Event 101 has no pack.", BuyPack, Body().u16(101)},
      {"Event 101 has no turntable.", DrawAtTurntable, Body().u8(101)},
      {"The player hasn't bought the fund.", ClaimFromFund, gift(1)},
      {"The player lacks the items for the third exchange.", ExchangeWithMerchant, exchange(3)},
      {"There is no exchange 99.", ExchangeWithMerchant, exchange(99)},
      {"The player's score in the treasure hunt is below 10.", ClaimScoreReward, Body().u16(kTreasureHunt).u32(10)},
  };
  for (const Case& c : cases) {
    EXPECT_TRUE(isRefusedWithReasonForPlayer(c.claim, c.request)) << c.situation;
  }
}

// --- Tasks and events ---

TEST_F(Events, ThirdEnhancementCompletesADailyTaskAndBringsVitality) {
  constexpr int kVitalityForTask = 15;
  // The vitality stays at 25 for two enhancements and rises to 25 + 15 = 40 with the third. Only
  // the first element spells out its type, from which the list gets that of the others.
  for (const auto& [times, vitality] :
       {std::pair{1, kVitalityAtFirst}, {2, kVitalityAtFirst}, {3, kVitalityAtFirst + kVitalityForTask}}) {
    game_->send(Enhance, enhancement(kShield, kStones));
    EXPECT_EQ(expectTimesDone(DailyAction::Enhancement), times);
    EXPECT_EQ(expectVitalityAfter(DailyAction::Enhancement), vitality) << "after enhancement " << times;
  }
}

TEST_F(Events, ListLacksTheEventThatIsOver) {
  // Event 103 is the missing one, which leaves 13 - 1 = 12.
  constexpr int kEvents = 13;  // one of them is over
  constexpr FieldAt<uint16_t> kEventCount{0};
  game_->send(ListEvents);
  EXPECT_EQ(kEventCount.in(game_->expect(ListEvents)), kEvents - 1);
}

TEST_F(Events, EachPackCanBeBoughtTwice) {
  constexpr uint16_t kPack = 2;  // id
  constexpr FieldAt<uint16_t> kSecondPackInList{24};
  constexpr FieldAt<uint32_t> kPurchasesLeftOfSecondPack{30};
  // One purchase is left after the first, and none after the second. The list of events comes
  // unasked after each purchase.
  for (const uint32_t purchasesLeft : {1, 0}) {
    game_->send(BuyPack, Body().u16(kPack));
    game_->expect(BuyPack);
    const std::string events = game_->expect(ListEvents);
    // Checking the id first makes sure that the offsets still belong to pack 2, because its number
    // of purchases is read six bytes further on.
    EXPECT_EQ(kSecondPackInList.in(events), kPack);
    EXPECT_EQ(kPurchasesLeftOfSecondPack.in(events), purchasesLeft);
  }
  game_->send(BuyPack, Body().u16(kPack));
  EXPECT_EQ(expectRefusal(*game_), NotPossible) << "The player has bought the pack twice.";
}

TEST_F(Events, VipLevelLimitsDrawsAtTheTurntable) {
  constexpr int kDrawsPerDay = 5;  // at the player's VIP level
  constexpr int kSectors = 6;
  constexpr uint8_t kTurntable = 1;
  constexpr FieldAt<uint8_t> kSector{1};
  for (int draw = 0; draw < kDrawsPerDay; ++draw) {
    game_->send(DrawAtTurntable, Body().u8(kTurntable));
    // The test accepts each sector from 0 to 5 instead of expecting a certain one.
    EXPECT_LT(kSector.in(game_->expect(DrawAtTurntable)), kSectors) << "The turntable must stop at one of its sectors.";
  }
  game_->send(DrawAtTurntable, Body().u8(kTurntable));
  EXPECT_EQ(expectRefusal(*game_), DoneForToday) << "The player has used all draws of the day.";
}

TEST_F(Events, MerchantsTakeItemsForTheirGoods) {
  constexpr uint16_t kFirstOffer = 1;
  constexpr uint32_t kItemsAtFirst = 12, kPrice = 5;
  constexpr FieldAt<uint16_t> kExchangesMade{1};
  constexpr FieldAt<uint32_t> kItemsLeft{13};
  game_->send(ExchangeWithMerchant, exchange(kFirstOffer));
  const std::string reply = game_->expect(ExchangeWithMerchant);
  EXPECT_EQ(kExchangesMade.in(reply), 1) << "This was the first exchange.";
  EXPECT_EQ(kItemsLeft.in(reply), kItemsAtFirst - kPrice);
}

TEST_F(Events, TenDrawsInTheTreasureHuntUseNoFreeDraws) {
  constexpr uint32_t kDraws = 10, kPointsPerDraw = 10;
  constexpr int kFreeDrawsPerDay = 3;
  constexpr size_t kCountSize = 1, kPrizeSize = 23;
  constexpr FieldAt<uint16_t> kFreeDraws{1};
  constexpr FieldAt<uint32_t> kOwnScore{5};
  game_->send(DrawTenTimes, Body().u16(kTreasureHunt));
  // The reply has one byte for the count and 23 for each prize: 1 + 10 * 23 = 231.
  EXPECT_EQ(game_->expect(DrawTenTimes).size(), kCountSize + kDraws * kPrizeSize);
  const std::string hunt = game_->expect(TreasureHunt);
  EXPECT_EQ(kFreeDraws.in(hunt), kFreeDrawsPerDay) << "Only single draws can be free.";
  EXPECT_EQ(kOwnScore.in(hunt), kDraws * kPointsPerDraw);
}

TEST_F(Events, BestTreasureHuntersAreFarAheadOfTheOthers) {
  constexpr size_t kCountSize = 2, kPlayerSize = 35;
  constexpr FieldAt<uint32_t> kScore{30};
  game_->send(TreasureRanking);
  const std::string ranking = game_->expect(TreasureRanking);
  // The size must be 2 + 10 * 35 = 352. Otherwise, the assertion ends the test before fields
  // beyond the end of a short reply are read.
  ASSERT_EQ(ranking.size(), kCountSize + 10 * kPlayerSize);
  // Ranks begin with 1. For rank 2, the player's data begin at 2 + 35 = 37, and the score lies 30
  // bytes further.
  const auto scoreOfRank = [&](size_t rank) { return kScore.in(ranking, kCountSize + kPlayerSize * (rank - 1)); };
  EXPECT_GT(scoreOfRank(1) - scoreOfRank(2), scoreOfRank(9) - scoreOfRank(10))
      << "The differences must be greater at the top of the ranking.";
}

// Ten glint make an ingot. The player has 20 glint.
TEST_F(Events, GlintThatMakesNoWholeIngotIsKept) {
  // For a request that is accepted, refusalOf() returns this value instead of a reason.
  constexpr int kAccepted = 0;
  const auto exchangeGlint = [&](int32_t glint) { return refusalOf(ExchangeGlint, Body().i32(glint)); };
  EXPECT_EQ(exchangeGlint(15), kAccepted);
  // If the first exchange had taken all 15, only five would be left, and this one would be
  // refused.
  EXPECT_EQ(exchangeGlint(10), kAccepted) << "Only ten of the 15 glint made an ingot, so the player must have 20 - 10.";
  EXPECT_EQ(exchangeGlint(10), TooFewPoints) << "The two exchanges have used all glint.";
}

}  // namespace
