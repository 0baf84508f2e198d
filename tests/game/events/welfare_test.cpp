#include "Classes/GameLogic/United.h"
#include "Classes/UI/Events/DailyTasks.h"
#include "tests/game/events/EventsTest.h"
#include "tests/game/events/NewDay.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;
using peer::Body;

namespace texts {
constexpr uint32_t weekCard = 796, vipLevelTooLowForBonus = 1202, enterAmount = 1429, balanceTooLow = 1430;
}

// Sub ids of messages with main id 2.
enum GiftMessage : uint8_t { CardClaimed = 39, SecondRechargeState = 59, SecondRechargeGift = 60, SignInReward = 64 };
enum DayMessage : uint8_t { DayOfFirstWeek = 46, DayOfFirstVipWeek = 49, TaskList = 65, TaskReward = 66 };
// Sub ids of messages with main id 14.
enum RewardMessage : uint8_t { Vitality = 1, VitalityChest = 2, MainTaskReward = 4, FirstSignIns = 6 };

// Rewards that players get without buying anything, and gifts for recharges.
class WelfareTest : public EventsTest {
 protected:
  // Button on the hub that opens the popup with the daily tasks. A tab of the popup has the same name.
  static constexpr const char* kDailyTasks = "m_pBtnAssist";
  static constexpr const char *kDailyGifts = "m_pBtnGift", *kSignIns = "m_pBtnDailySign";  // the popup's other tabs

  // Puts a finger on the screen and keeps it there until releaseFinger.
  static void pressFinger(engine::Point at) { engine::director().touches().began(0, at); }
  static void releaseFinger(engine::Point at) { engine::director().touches().ended(0, at); }

  // Marks the rewards of all daily tasks but one as claimed.
  static void claimAllTasksExcept(size_t task) {
    g_events.isReceiveReward.fill(true);
    g_events.isReceiveReward[task] = false;
  }
  // Taps the button of a daily task that leads to its page. Returns that page.
  static int openTask(size_t task) {
    claimAllTasksExcept(task);
    openHub(40);
    tap(kDailyTasks);
    tap("row0/m_pBtnGo");
    run(0.2f);
    return shownPage();
  }

  // Title of a partner's page. The lead hero's page lacks it.
  static constexpr const char* kPartnersTitle = "m_pTtfRoleName";
  static std::string titleOf(const Data::CHero& partner) { return formatText("%s  Lv.40", partner.GetItemName()); }
};

TEST_F(WelfareTest, ActivityCentreListsClaimableRewardsFirst) {
  constexpr uint16_t kClaimedToday = 0x100;
  constexpr int kMonthCardDays = 5, kWeekCardDays = 3;
  constexpr uint8_t kWeekCard = 1;
  const std::string titleOfWeekCard = gameText(texts::weekCard, kWeekCardDays);

  // The player can claim the reward of the week card and that of the second main task.
  g_player.vipCards = {kClaimedToday | kMonthCardDays, kWeekCardDays};
  g_player.mainTasks[0] = {.claimed = 0b01, .reached = 0b11};
  openHub(40);
  tap("gift");
  run(0.1f);
  saveGalleryPicture("welfare_centre.png");
  EXPECT_EQ(text("row0/m_pTitle"), titleOfWeekCard) << "this reward is claimable";

  EXPECT_TRUE(tapSendsRequest("row0"));
  receive(2, CardClaimed, Body().u8(kWeekCard).u8(kWeekCardDays));
  EXPECT_EQ(g_player.vipCards[kWeekCard], kClaimedToday | kWeekCardDays);
  run(0.1f);
  EXPECT_NE(text("row0/m_pTitle"), titleOfWeekCard) << "a claimed reward moves down";
}

TEST_F(WelfareTest, LongTouchInTheActivityCentreClaimsNothing) {
  g_player.mainTasks[0] = {.claimed = 0b01, .reached = 0b11};  // the player can claim the second reward
  openHub(40);
  tap("gift");
  run(0.1f);
  skipPendingReplies();
  const engine::Point row{200, find("row0")->toWorldSpace({0, 40}).y};
  pressFinger(row);
  run(1.2f);  // too long for a tap
  releaseFinger(row);
  EXPECT_TRUE(hasSentNothing());
}

TEST_F(WelfareTest, ClaimedRewardOfAMainTaskReachesTheBag) {
  constexpr uint8_t kTaskKind = 1, kRewards = 1;
  constexpr uint16_t kSecondTask = 2, kItem = 605;
  constexpr uint32_t kFirst = 0b01, kBoth = 0b11;  // masks with a bit for each task
  auto& tasks = g_player.mainTasks[kTaskKind - 1];
  tasks = {.claimed = kFirst, .reached = kBoth};
  receive(14, MainTaskReward, Body().u8(kTaskKind).u16(kSecondTask).u8(kRewards).raw(items(kItem, 1, 80).bytes()));
  EXPECT_EQ(tasks.claimed, kBoth) << "the second reward is claimed, too";
  EXPECT_TRUE(g_player.GetItemById(kItem));
}

TEST_F(WelfareTest, PlayerClaimsTheRewardOfAFinishedDailyTask) {
  constexpr size_t kBytesPerTask = 5, kTasksAfterSmelting = DailyTask::Count - DailyTask::Smelting - 1;
  constexpr int32_t kSmeltedPieces = 5;  // enough for the reward
  constexpr bool kIsClaimed = false;
  constexpr uint16_t kNoId = 0, kNoUid = 0;
  // The player has only smelted equipment today. The message has a record for each task.
  Body tasks;
  tasks.u8(DailyTask::Count).zeros(kBytesPerTask * DailyTask::Smelting).i32(kSmeltedPieces).u8(kIsClaimed);
  receive(2, TaskList, tasks.zeros(kBytesPerTask * kTasksAfterSmelting));

  openHub(40);
  tap(kDailyTasks);
  run(0.2f);
  saveGalleryPicture("daily_tasks.png");
  EXPECT_TRUE(find("row0/m_pBtnGet")) << "the player has smelted enough pieces";
  EXPECT_TRUE(tapSendsRequest("row0/m_pBtnGet"));
  receive(2, TaskReward, reward(Thing::Silver, kNoId, 1500, kNoUid));
  run(0.1f);
  EXPECT_FALSE(find("row0/m_pBtnGet")) << "no other task is finished";
}

TEST_F(WelfareTest, PlayerSignsInOnceADay) {
  openHub(40);
  tap(kDailyTasks);
  run(0.2f);
  tap(kDailyGifts);
  run(0.1f);
  saveGalleryPicture("daily_gifts.png");
  tap(kSignIns);
  run(0.1f);
  saveGalleryPicture("daily_calendar.png");
  EXPECT_TRUE(tapSendsRequest("m_pBtnSign"));
  receive(2, SignInReward, items(502, 5, 81));
  run(0.1f);
  saveGalleryPicture("daily_calendar_signed.png");
  EXPECT_FALSE(find("m_pBtnSign")) << "the player has signed in today";
  EXPECT_TRUE(find("signedToday"));
  EXPECT_EQ(g_events.SignDays, 1);
}

TEST_F(WelfareTest, PopupClosesWhenThePlayerGoesToATask) {
  openHub(40);
  tap(kDailyTasks);
  run(0.2f);
  tap("row0/m_pBtnGo");
  EXPECT_FALSE(find(kSignIns)) << "the popup's tabs must be gone";
}

TEST_F(WelfareTest, TaskListSaysWhenAllTasksAreDone) {
  openHub(40);
  g_events.isReceiveReward.fill(true);  // for all tasks
  tap(kDailyTasks);
  run(0.2f);
  saveGalleryPicture("daily_tasks_done.png");
  EXPECT_TRUE(find("empty")) << "a text must replace the empty list";
  tap(kDailyGifts);
  EXPECT_FALSE(find("empty")) << "this text belongs only to the tab with the tasks";
}

TEST_F(WelfareTest, TaskListOmitsTasksThatThePlayerCannotDo) {
  // Returns whether the list contains this task if the player has done all others.
  const auto isOffered = [](size_t task) {
    claimAllTasksExcept(task);
    root()->updateScreens();
    return find("row0") != nullptr;
  };
  g_player.vipLevel = 2;  // herb trips need this level
  auto& guild = Data::g_united;
  guild.id = 107;  // any guild
  openHub(40);
  tap(kDailyTasks);

  g_player.level = 24;
  EXPECT_FALSE(isOffered(DailyTask::HerbTrip)) << "the heroes who gather herbs aren't unlocked yet";
  g_player.level = 40;
  EXPECT_TRUE(isOffered(DailyTask::HerbTrip)) << "a hero who gathers herbs is unlocked at this level";

  EXPECT_TRUE(isOffered(DailyTask::Escort)) << "until the client has the guild's data, there may be a camp";
  guild.level = 1;
  EXPECT_FALSE(isOffered(DailyTask::Escort)) << "the guild has no camp";
  guild.campLevel = 1;
  EXPECT_TRUE(isOffered(DailyTask::Escort)) << "the guild has a camp now";

  constexpr uint16_t kFirstOfSecondMeridian = 11, kPills = 6010;
  uint16_t& nextAcupoint = Data::g_heroes.iAcupointID;
  EXPECT_TRUE(isOffered(DailyTask::Acupoint)) << "the next acupoint is in the first meridian, which is open";
  nextAcupoint = kFirstOfSecondMeridian;
  EXPECT_FALSE(isOffered(DailyTask::Acupoint)) << "this acupoint needs pills, and the player has none";
  give(kPills, 10);
  EXPECT_TRUE(isOffered(DailyTask::Acupoint)) << "the player has enough pills now";
}

TEST_F(WelfareTest, TaskOpensThePageOfAHeroWhoCanDoIt) {
  EXPECT_EQ(openTask(DailyTask::PartnerTraining), Page::Heroes);
  EXPECT_EQ(text(kPartnersTitle), titleOf(partnerHero())) << "the first partner of the lineup";
  EXPECT_EQ(openTask(DailyTask::Acupoint), Page::Heroes);
  EXPECT_FALSE(find(kPartnersTitle)) << "only the lead hero has acupoints";
}

TEST_F(WelfareTest, EnhancementTaskOpensThePageOfAHeroWithASuitablePiece) {
  constexpr uint16_t kOtherPieceId = 102;
  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Bag) << "no hero wears equipment";

  partnerHero(0).position = kReserve;
  Data::CEquip& firstPiece = wear(partnerHero(0), kPieceId, 300);
  Data::CEquip& secondPiece = wear(partnerHero(1), kPieceId, 301);
  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Heroes);
  EXPECT_EQ(text(kPartnersTitle), titleOf(partnerHero(1))) << "heroes in the lineup come first";

  for (Data::CEquip* piece : {&firstPiece, &secondPiece}) {
    piece->enhanceLevel = piece->GetMaxEnhanceLevel();
  }
  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Bag) << "all worn pieces have their highest level";
  wear(lead(), kOtherPieceId, 302);
  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Heroes);
  EXPECT_FALSE(find(kPartnersTitle)) << "the lead hero wears the only piece that can still be enhanced";
}

TEST_F(WelfareTest, PagesOpenWithoutWaitingForTheServer) {
  openHub(60);
  run(0.5f);
  for (const int page : {Page::Activities, Page::WorldBossIntro, Page::WorldBoss}) {
    Game::OpenInterface(page);
    EXPECT_EQ(shownPage(), page);
    EXPECT_FALSE(Data::isWaiting()) << "page " << page;
  }
}

TEST_F(WelfareTest, FirstSevenDaysHaveGiftsAndBonuses) {
  constexpr uint8_t kSignIns = 3, kClaimedGifts = 0b101;  // of the first and the third day
  constexpr int32_t kSecondDay = 2, kThirdDay = 3, kAfterFirstWeek = 0;
  g_player.level = 40;
  receive(14, FirstSignIns, Body().u8(kSignIns).u8(kClaimedGifts));
  receive(2, DayOfFirstWeek, Body().i32(kThirdDay));
  // The popup lists the gifts of all seven days.
  openHub(40);
  tap("sevenDays");
  run(0.1f);
  saveGalleryPicture("seven_days.png");
  EXPECT_TRUE(find("row0/claimed"));
  EXPECT_TRUE(tapSendsRequest("row1/m_pBtnGet")) << "the second gift isn't claimed yet";
  EXPECT_TRUE(find("row3/ahead")) << "the fourth day hasn't come yet";
  EXPECT_TRUE(find("more")) << "the player must scroll to see the last days";
  drag({100, 200}, {100, 640});
  run(1);
  EXPECT_TRUE(find("row6/ahead"));
  EXPECT_FALSE(find("more"));

  // Another tab shows the bonus of the day. After the first week, only VIPs have a bonus.
  tap("m_pBtnNewChar");
  run(0.1f);
  saveGalleryPicture("seven_days_bonus.png");
  receive(2, DayOfFirstWeek, Body().i32(kAfterFirstWeek));
  receive(2, DayOfFirstVipWeek, Body().i32(kSecondDay));
  run(0.1f);
  saveGalleryPicture("seven_days_vip.png");
  EXPECT_EQ(text("m_pStatus"), GameString(texts::vipLevelTooLowForBonus));
  tap("m_pBtnCrazy7");
  EXPECT_TRUE(find("row6/ahead")) << "the list of gifts is still scrolled to its end";
}

constexpr uint8_t kRecharged = 0x10, kGiftClaimed = 0x01;  // bits of firstRecharge

TEST_F(WelfareTest, FirstRechargeBringsAGiftWithDescribedItems) {
  openHub(40);
  tap("m_pBtnFirstCharge");
  run(0.1f);
  saveGalleryPicture("first_recharge.png");
  const engine::Node* sword = find("m_pItemNode0");
  ASSERT_TRUE(sword);
  pressFinger(sword->toWorldSpace({}));
  EXPECT_TRUE(find("mTTFGoodsName")) << "a bubble describes the item under the finger";
  saveGalleryPicture("first_recharge_bubble.png");
  releaseFinger(sword->toWorldSpace({}));
  EXPECT_FALSE(find("mTTFGoodsName")) << "the bubble must disappear with the finger";

  g_player.firstRecharge = kRecharged;
  EXPECT_TRUE(tapSendsRequest("m_pBtnCharge")) << "the button now claims the gift";
}

TEST_F(WelfareTest, SecondRechargeBringsAGift) {
  g_player.firstRecharge = kRecharged | kGiftClaimed;  // so that the next offer appears
  openHub(40);
  constexpr uint8_t kClaimable = 1, kClaimed = 2;
  receive(2, SecondRechargeState, Body().u8(kClaimable));
  run(0.1f);
  tap("m_pBtnGrowGift");
  run(0.1f);
  saveGalleryPicture("growth_gift.png");
  EXPECT_TRUE(tapSendsRequest("m_pBtnCharge"));
  constexpr uint16_t kItem = 1500, kCount = 20;
  constexpr size_t kTenRewards = 210;  // bytes; nine rewards are empty
  receive(2, SecondRechargeGift, Body().u8(Thing::Item).u16(kItem).u64(82).u16(kCount).padTo(kTenRewards));
  EXPECT_EQ(g_player.growGift, kClaimed);
  EXPECT_EQ(g_player.GetItemById(kItem)->GetPileNum(), kCount);
}

TEST_F(WelfareTest, InvitationRewardsCanBeClaimedInAnyOrder) {
  enum InvitationMessage : uint8_t { InvitedPlayers = 0, ClaimableReward = 3, ClaimedReward = 4 };  // main id 17
  constexpr int32_t kHasEnteredCode = 0, kPlayers = 3, kIsClaimed = 1;
  constexpr int32_t kForOnePlayer = 1, kForThreePlayers = 2;  // ids of rewards
  constexpr size_t kBytesPerPlayer = sizeof(GameNet::_str_invitation_info);
  constexpr const char* kInvitationTab = "tab4";
  openHub(40);
  receive(17, InvitedPlayers, Body().zeros(24).i32(kHasEnteredCode).i32(kPlayers).zeros(kPlayers * kBytesPerPlayer));
  receive(17, ClaimableReward, Body().i32(kForOnePlayer));
  receive(17, ClaimableReward, Body().i32(kForThreePlayers));
  // The player claims only the second reward.
  Game::OpenInterface(Page::Activities);
  tap(kInvitationTab);
  drag({200, 200}, {200, 400});  // scrolls down to the rewards
  run(1);
  receive(17, ClaimedReward, Body().i32(kForThreePlayers).i32(kIsClaimed));
  EXPECT_TRUE(find("row1/m_pSpriteBtn")) << "the reward for one player is still claimable";
  EXPECT_TRUE(find("row2/m_pLabelReceived"));
}

// A player who looks at the chests that he can open for his vitality, which are points for daily actions.
class VitalityTest : public WelfareTest {
 protected:
  static constexpr int kFirstChest = 20;                             // points
  static constexpr uint32_t kShakes = 9;                             // of the money tree, today
  static constexpr int kNoon = 12 * 3600, kAfterNoon = kNoon + 400;  // server's time, in seconds since midnight

  void SetUp() override {
    WelfareTest::SetUp();
    constexpr uint8_t kAction = 3, kTimesDone = 10;
    constexpr uint16_t kPoints = 55;
    receive(14, Vitality, Body().u8(kAction).u8(kTimesDone).u16(kPoints));
    Game::OpenInterface(Page::Vitality);
    run(0.2f);
  }
  static void setServerTime(int time) { g_player.clockOffset = time - static_cast<int>(engine::steadyClock()); }

  // Simulates the server's message about the guild's dungeon. The player has fought its boss so many times today.
  static void receiveGuildDungeon(uint32_t fights) {
    constexpr uint8_t kGuildDungeon = 17;  // sub id
    constexpr uint32_t kChapters = 1, kChapter = 1, kBossLife = 500, kOwnChapters = 1, kDamage = 40;
    Body dungeon;
    dungeon.u32(kChapters).u32(kChapter).u32(kBossLife).zeros(36).u32(kOwnChapters).u32(fights).u32(kDamage);
    receive(21, kGuildDungeon, dungeon);
  }
};

TEST_F(VitalityTest, VitalityOpensChests) {
  saveGalleryPicture("vitality.png");
  EXPECT_EQ(text("VitalityVal"), "55/20") << "the player's points, and those that the chest needs";
  EXPECT_TRUE(tapSendsRequest("mBtnReward")) << "these points are enough";
  constexpr uint8_t kItem = 0;  // this message counts the kinds from 0
  constexpr uint8_t kNoRewards = 0, kOneReward = 1;
  receive(14, VitalityChest, Body().u8(kOneReward).raw(reward(kItem, 500, 2, 83).bytes()));
  tap("btnClose");  // the list of received rewards
  EXPECT_TRUE(g_player.IsGetVitalityReward(kFirstChest));
  EXPECT_FALSE(find("mBtnReward")) << "the player has opened this chest";
  receive(14, VitalityChest, Body().u8(kNoRewards));  // the client must survive this message without a request
}

TEST_F(VitalityTest, SlowSwipeShowsTheNextChest) {
  skipPendingReplies();
  pressFinger({360, 500});
  // The finger moves slowly to the left.
  for (float x = 360; x > 120; x -= 20) {
    engine::director().touches().moved(0, {x, 500});
    run(0.02f);
  }
  releaseFinger({120, 500});
  run(1);
  EXPECT_EQ(text("VitalityVal"), "55/50") << "the second chest needs 50 points";
}

TEST_F(VitalityTest, NewDayResetsWhatThePlayerHasDone) {
  g_player.SetVitalityGiftFlag(kFirstChest);
  setServerTime(kAfterNoon);
  NewDay::receiveTasksWithoutProgress();  // belongs to the login
  g_player.moneyTreeShakes = kShakes;
  NewDay::begin();
  EXPECT_EQ(text("VitalityVal"), "0/20") << "no points are left";
  EXPECT_EQ(g_player.moneyTreeShakes, 0u);
  EXPECT_FALSE(g_player.IsGetVitalityReward(kFirstChest));
}

// If the player has done no task, only the time shows that a new day has begun. The client doesn't know the server's
// time zone, but in all of them, midnight is at a full quarter of an hour.
TEST_F(VitalityTest, NewDayBeginsAtAFullQuarterIfThePlayerHasDoneNoTask) {
  constexpr int kQuarterToOne = kNoon + 45 * 60;          // possibly the server's midnight
  constexpr uint32_t kFinishedRuns = 0x0100, kStage = 7;  // parts of dreamlandProgress
  setServerTime(kAfterNoon);
  NewDay::receiveTasksWithoutProgress();  // belongs to the login
  g_player.moneyTreeShakes = kShakes;
  g_player.dreamlandProgress = kFinishedRuns | kStage;
  NewDay::receiveTasksWithoutProgress();
  EXPECT_EQ(g_player.moneyTreeShakes, kShakes) << "it is still the same day";

  constexpr uint32_t kFightsPerDay = 2;
  receiveGuildDungeon(kFightsPerDay);  // fights made today
  EXPECT_EQ(text("m_pRemainCount"), "0") << "the player can't fight the guild's boss again today";

  setServerTime(kQuarterToOne - 1);  // the client's copy of the server's clock can be slow
  NewDay::receiveTasksWithoutProgress();
  EXPECT_EQ(g_player.moneyTreeShakes, 0u);
  EXPECT_EQ(g_player.dreamlandProgress, kStage) << "the current run through the dreamland continues";
  EXPECT_EQ(text("m_pRemainCount"), std::to_string(kFightsPerDay)) << "the player can fight the guild's boss again";
}

// Glint is the currency of the platform that sells the game. The player gets an ingot for 10 glint.
TEST_F(WelfareTest, GlintExchangeChecksTheTypedAmount) {
  g_player.exchangeableGlint = 25;
  openHub(40);
  g_pMainLayer->OpenLumoGlintExchangeLayer();
  run(1);
  EXPECT_EQ(text("m_pExchangeGlintGold"), "2") << "25 glint are enough for two ingots";
  saveGalleryPicture("partner_currency.png");
  for (const auto& [amount, tip] : {std::pair{"", texts::enterAmount},
                                    {"abc", texts::enterAmount},
                                    {"26", texts::balanceTooLow},
                                    {"-5", texts::balanceTooLow}}) {
    type("amount", amount);
    EXPECT_FALSE(tapSendsRequest("m_pBtnExchange")) << "amount: " << amount;
    EXPECT_TRUE(wasTipShown(tip)) << "amount: " << amount;
  }
  type("amount", "0025");
  EXPECT_TRUE(tapSendsRequest("m_pBtnExchange")) << "zeros before the amount don't matter";
}

}  // namespace
}  // namespace Halvorn
