#include "Classes/GameLogic/Dungeons.h"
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
// Sub ids of messages with main id 17.
enum InvitationMessage : uint8_t { InvitedPlayers = 0, ClaimableInvitationReward = 3, ClaimedInvitationReward = 4 };

// Rewards that players get without buying anything, and gifts for recharges.
class WelfareTest : public EventsTest {
 protected:
  // Opens the popup with the daily tasks from the hub. The constants are its other tabs.
  static void openDailyTasks() {
    openHub(kPlayerLevel);
    tap("m_pBtnAssist");
    run(0.2f);
  }
  static constexpr const char *kGiftTab = "m_pBtnGift", *kSignInTab = "m_pBtnDailySign";

  // Puts a finger on the screen and keeps it there until releaseFinger.
  static void pressFinger(engine::Point at) { engine::director().touches().began(0, at); }
  static void releaseFinger(engine::Point at) { engine::director().touches().ended(0, at); }

  // Opens the list of all rewards that the player can claim.
  static void openActivityCentre() {
    openHub(kPlayerLevel);
    tap("gift");
    run(0.1f);
    allowNextTap();
  }
  // Values of a card that brings the player ingots once a day, for three more days.
  static constexpr uint16_t kDaysLeft = 3, kCardWithUnclaimedIngots = 3, kCardWithClaimedIngots = 3 | 0x100;

  // Marks the rewards of all daily tasks but one as claimed.
  static void claimAllTasksExcept(size_t task) {
    g_events.isReceiveReward.fill(true);
    g_events.isReceiveReward[task] = false;
  }
  // Returns whether the open list offers this task if the player has done all others.
  static bool isOffered(size_t task) {
    claimAllTasksExcept(task);
    root()->updateScreens();
    return find("row0") != nullptr;
  }
  // Taps the button of a daily task that leads to its page. Returns that page.
  static int openTask(size_t task) {
    claimAllTasksExcept(task);
    openDailyTasks();
    tap("row0/m_pBtnGo");
    run(0.2f);
    return shownPage();
  }

  // Simulates the server's list of the daily tasks. The player has only done this one today.
  static void receiveOnlyProgress(int task, int32_t timesDone) {
    constexpr size_t kBytesPerTask = 5;
    constexpr uint8_t kUnclaimed = 0;
    Body tasks;
    tasks.u8(DailyTask::Count).zeros(kBytesPerTask * static_cast<size_t>(task)).i32(timesDone).u8(kUnclaimed);
    receive(2, TaskList, tasks.padTo(1 + kBytesPerTask * DailyTask::Count));
  }

  static void receiveRewardOfSecondMainTask(const Body& reward) {
    constexpr uint8_t kLevelTasks = 1, kRewards = 1;
    constexpr uint16_t kSecondTask = 2;
    receive(14, MainTaskReward, Body().u8(kLevelTasks).u16(kSecondTask).u8(kRewards).raw(reward.bytes()));
  }

  // --- Heroes ---

  // Returns the hero whose page is open: the name and level of a partner, or kLeadHero.
  static std::string shownHero() {
    constexpr const char* kNameOfPartner = "m_pTtfRoleName";  // missing on the lead hero's page
    return find(kNameOfPartner) ? text(kNameOfPartner) : kLeadHero;
  }
  static constexpr const char* kLeadHero = "lead hero";
  static std::string nameOf(const Data::CHero& partner) { return formatText("%s  Lv.40", partner.GetItemName()); }
  static Data::CEquip& wearSword(Data::CHero& hero) {
    constexpr uint64_t kFirstUid = 300;
    return wear(hero, kPieceId, kFirstUid + hero.uid);
  }

  // --- The guild ---

  static void joinGuild() { Data::g_united.id = 107; }
  // Sets the data that the client gets when the player opens the guild hall.
  struct GuildData {
    bool hasCamp;
  };
  static void setGuildData(const GuildData& guild) {
    Data::g_united.level = 1;
    Data::g_united.campLevel = guild.hasCamp ? 1 : 0;
  }

  // --- Gifts and invitations ---

  // The popup for a player's first seven days, with a tab for gifts and one for the bonus of the day.
  static void openSevenDays() {
    receiveDayOfFirstWeek(3);
    openHub(kPlayerLevel);
    tap("sevenDays");
    run(0.1f);
  }
  static constexpr const char *kSevenGiftsTab = "m_pBtnCrazy7", *kBonusTab = "m_pBtnNewChar";
  static void receiveDayOfFirstWeek(int32_t day) { receive(2, DayOfFirstWeek, Body().i32(day)); }
  static void receiveDayOfVipWeek(int32_t day) {
    constexpr int32_t kFirstWeekIsOver = 0;
    receiveDayOfFirstWeek(kFirstWeekIsOver);
    receive(2, DayOfFirstVipWeek, Body().i32(day));
  }

  // Opens the popup that exchanges glint for ingots.
  static void openGlintExchange() {
    openHub(kPlayerLevel);
    g_pMainLayer->OpenLumoGlintExchangeLayer();
    run(1);
  }

  // Opens the offer for the second recharge. The player has claimed the gift for the first one, and can claim this one.
  static void openSecondRecharge() {
    constexpr uint8_t kClaimable = 1;
    g_player.firstRecharge = kRecharged | kGiftClaimed;
    openHub(kPlayerLevel);
    receive(2, SecondRechargeState, Body().u8(kClaimable));
    run(0.1f);
    tap("m_pBtnGrowGift");
    run(0.1f);
  }
  static constexpr uint8_t kRecharged = 0x10, kGiftClaimed = 0x01;  // bits of firstRecharge
  static constexpr const char* kRechargeOrClaim = "m_pBtnCharge";
  static bool isSecondRechargeGiftClaimed() { return g_player.growGift == 2; }
  static void receiveSecondRechargeGift(uint16_t itemId, uint16_t count) {
    constexpr size_t kTenRewards = 210;  // bytes; nine rewards are empty
    Body gift;
    gift.u8(Thing::Item).u16(itemId).u64(pileUid(itemId)).u16(count);
    receive(2, SecondRechargeGift, gift.padTo(kTenRewards));
  }

  // Opens the list of rewards for invitations. The player has invited three others, and can claim these rewards.
  static void openInvitationRewards(std::initializer_list<int32_t> claimableIds) {
    constexpr int32_t kHasEnteredCode = 0, kInvited = 3;
    constexpr size_t kPlayerRecords = kInvited * sizeof(GameNet::_str_invitation_info);
    constexpr const char* kInvitationTab = "tab4";
    openHub(kPlayerLevel);
    receive(17, InvitedPlayers, Body().zeros(24).i32(kHasEnteredCode).i32(kInvited).zeros(kPlayerRecords));
    for (const int32_t id : claimableIds) {
      receive(17, ClaimableInvitationReward, Body().i32(id));
    }
    Game::OpenInterface(Page::Activities);
    tap(kInvitationTab);
    drag({200, 200}, {200, 400});  // scrolls down to the rewards
    run(1);
  }
};

TEST_F(WelfareTest, ClaimableRewardIsFirstInTheActivityCentreUntilThePlayerClaimsIt) {
  constexpr uint8_t kMonthCard = 0, kWeekCard = 1;
  const auto isWeekCardFirst = [] { return text("row0/m_pTitle") == gameText(texts::weekCard, kDaysLeft); };
  g_player.vipCards[kMonthCard] = kCardWithClaimedIngots;
  g_player.vipCards[kWeekCard] = kCardWithUnclaimedIngots;
  openActivityCentre();
  saveGalleryPicture("welfare_centre.png");
  EXPECT_TRUE(isWeekCardFirst());

  EXPECT_TRUE(tapSendsRequest("row0")) << "the first row claims the ingots of the week card";
  receive(2, CardClaimed, Body().u8(kWeekCard).u8(kDaysLeft));
  EXPECT_EQ(g_player.vipCards[kWeekCard], kCardWithClaimedIngots);
  run(0.1f);
  EXPECT_FALSE(isWeekCardFirst());
}

TEST_F(WelfareTest, LongTouchInTheActivityCentreClaimsNothing) {
  g_player.mainTasks[0] = {.claimed = 0b01, .reached = 0b11};  // the player can claim the second reward
  openActivityCentre();
  const engine::Point firstRow = engine::middleOf(*find("row0"));
  pressFinger(firstRow);
  run(1.2f);  // too long for a tap
  releaseFinger(firstRow);
  EXPECT_TRUE(hasSentNothing());
}

TEST_F(WelfareTest, ClaimedRewardOfAMainTaskReachesTheBagAndIsMarkedAsClaimed) {
  constexpr uint32_t kFirstTask = 0b01, kSecondTask = 0b10;  // bits
  auto& tasks = g_player.mainTasks[0];
  tasks = {.claimed = kFirstTask, .reached = kFirstTask | kSecondTask};
  receiveRewardOfSecondMainTask(items(kWine, 1));
  EXPECT_EQ(g_player.CountOf(kWine), 1u);
  EXPECT_EQ(tasks.claimed, kFirstTask | kSecondTask);
}

TEST_F(WelfareTest, PlayerClaimsTheRewardOfAFinishedDailyTask) {
  constexpr int32_t kSmeltedPieces = 5;  // enough for the reward
  receiveOnlyProgress(DailyTask::Smelting, kSmeltedPieces);
  openDailyTasks();
  saveGalleryPicture("daily_tasks.png");
  EXPECT_TRUE(find("row0/m_pBtnGet"));
  EXPECT_TRUE(tapSendsRequest("row0/m_pBtnGet"));
  receive(2, TaskReward, silver(1500));
  run(0.1f);
  EXPECT_FALSE(find("row0/m_pBtnGet")) << "no other task is finished";
}

TEST_F(WelfareTest, PlayerSignsInOnceADay) {
  openDailyTasks();
  tap(kSignInTab);
  run(0.1f);
  saveGalleryPicture("daily_calendar.png");
  EXPECT_TRUE(tapSendsRequest("m_pBtnSign"));
  receive(2, SignInReward, items(kWine, 5));
  run(0.1f);
  saveGalleryPicture("daily_calendar_signed.png");
  EXPECT_FALSE(find("m_pBtnSign")) << "the player has signed in today";
  EXPECT_TRUE(find("signedToday"));
  EXPECT_EQ(g_events.SignDays, 1);
}

TEST_F(WelfareTest, PopupClosesWhenThePlayerGoesToATask) {
  openDailyTasks();
  tap("row0/m_pBtnGo");
  EXPECT_FALSE(find(kSignInTab)) << "the popup's tabs must be gone";
}

TEST_F(WelfareTest, TaskListSaysWhenAllTasksAreDone) {
  g_events.isReceiveReward.fill(true);  // for all tasks
  openDailyTasks();
  saveGalleryPicture("daily_tasks_done.png");
  EXPECT_TRUE(find("empty")) << "a text must replace the empty list";
  tap(kGiftTab);
  run(0.1f);
  saveGalleryPicture("daily_gifts.png");
  EXPECT_FALSE(find("empty")) << "this text belongs only to the tab with the tasks";
}

TEST_F(WelfareTest, HerbTripIsOfferedOnceAHeroWhoGathersHerbsIsUnlocked) {
  constexpr uint16_t kUnlocksFirstHerbGatherer = 25;  // player level
  g_player.vipLevel = 2;                              // herb trips need this level
  joinGuild();                                        // herb trips begin in the guild hall
  openDailyTasks();
  g_player.level = kUnlocksFirstHerbGatherer - 1;
  EXPECT_FALSE(isOffered(DailyTask::HerbTrip));
  g_player.level = kUnlocksFirstHerbGatherer;
  EXPECT_TRUE(isOffered(DailyTask::HerbTrip));
}

TEST_F(WelfareTest, EscortIsOfferedIfTheGuildHasACampOrMayHaveOne) {
  joinGuild();
  openDailyTasks();
  EXPECT_TRUE(isOffered(DailyTask::Escort)) << "the client doesn't know yet whether the guild has a camp";
  setGuildData({.hasCamp = false});
  EXPECT_FALSE(isOffered(DailyTask::Escort));
  setGuildData({.hasCamp = true});
  EXPECT_TRUE(isOffered(DailyTask::Escort));
}

TEST_F(WelfareTest, AcupointIsOfferedIfThePlayerHasThePillsThatItNeeds) {
  constexpr uint16_t kFirstOfSecondMeridian = 11, kPills = 6010;
  uint16_t& nextAcupoint = Data::g_heroes.iAcupointID;
  openDailyTasks();
  EXPECT_TRUE(isOffered(DailyTask::Acupoint)) << "acupoints of the first meridian need no pills";
  nextAcupoint = kFirstOfSecondMeridian;
  EXPECT_FALSE(isOffered(DailyTask::Acupoint)) << "the second meridian needs pills, and the player has none";
  give(kPills, 10);
  EXPECT_TRUE(isOffered(DailyTask::Acupoint)) << "the player has enough pills now";
}

TEST_F(WelfareTest, TaskOpensThePageOfAHeroWhoCanDoIt) {
  EXPECT_EQ(openTask(DailyTask::PartnerTraining), Page::Heroes);
  EXPECT_EQ(shownHero(), nameOf(partnerHero(0))) << "he is the first partner of the lineup";
  EXPECT_EQ(openTask(DailyTask::Acupoint), Page::Heroes);
  EXPECT_EQ(shownHero(), kLeadHero) << "only the lead hero has acupoints";
}

TEST_F(WelfareTest, EnhancementTaskOpensTheBagUnlessAHeroInTheLineupWearsEquipment) {
  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Bag) << "the player can enhance the equipment in his bag there";
  partnerHero(0).position = kReserve;
  wearSword(partnerHero(0));
  wearSword(partnerHero(1));
  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Heroes);
  EXPECT_EQ(shownHero(), nameOf(partnerHero(1)));
}

TEST_F(WelfareTest, EnhancementTaskLeadsOnlyToAHeroWhosePieceCanStillBeEnhanced) {
  Data::CEquip& sword = wearSword(partnerHero(0));
  sword.enhanceLevel = sword.GetMaxEnhanceLevel();
  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Bag) << "no hero wears a piece that can still be enhanced";
  wearSword(lead());
  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Heroes);
  EXPECT_EQ(shownHero(), kLeadHero) << "only the lead hero's sword can still be enhanced";
}

TEST_F(WelfareTest, PagesOpenWithoutWaitingForTheServer) {
  openHub(kPlayerLevel);
  run(0.5f);
  for (const int page : {Page::Activities, Page::WorldBossIntro, Page::WorldBoss}) {
    Game::OpenInterface(page);
    EXPECT_EQ(shownPage(), page);
    EXPECT_FALSE(Data::isWaiting()) << "page " << page;
  }
}

TEST_F(WelfareTest, GiftsOfTheFirstSevenDaysCanBeClaimedOnceTheirDayHasCome) {
  constexpr uint8_t kSignIns = 3, kClaimedGifts = 0b101;  // of the first and the third day
  receive(14, FirstSignIns, Body().u8(kSignIns).u8(kClaimedGifts));
  openSevenDays();
  saveGalleryPicture("seven_days.png");
  EXPECT_TRUE(find("row0/claimed"));
  EXPECT_TRUE(tapSendsRequest("row1/m_pBtnGet")) << "the player hasn't claimed the second gift yet";
  EXPECT_TRUE(find("row3/ahead")) << "the fourth day hasn't come yet";
}

TEST_F(WelfareTest, ListOfSevenGiftsScrollsAndKeepsItsPlace) {
  constexpr const char* kLastGift = "row6/ahead";  // the label of a gift whose day hasn't come yet
  openSevenDays();
  EXPECT_TRUE(find("more")) << "the player must scroll to see the last gifts";
  drag({100, 200}, {100, 640});
  run(1);
  EXPECT_TRUE(find(kLastGift));
  EXPECT_FALSE(find("more")) << "this is the end of the list";

  tap(kBonusTab);
  saveGalleryPicture("seven_days_bonus.png");
  tap(kSevenGiftsTab);
  EXPECT_TRUE(find(kLastGift)) << "the list is still scrolled to its end";
}

// Each day of a player's first week as a VIP has a bonus. On day 2, it needs VIP level 2, and so on.
TEST_F(WelfareTest, BonusOfAVipWeekNeedsAHighEnoughVipLevel) {
  g_player.vipLevel = 1;
  openSevenDays();
  receiveDayOfVipWeek(2);
  tap(kBonusTab);
  saveGalleryPicture("seven_days_vip.png");
  EXPECT_EQ(text("m_pStatus"), GameString(texts::vipLevelTooLowForBonus));
}

TEST_F(WelfareTest, BubbleDescribesTheItemOfAGiftUnderTheFinger) {
  openHub(kPlayerLevel);
  tap("m_pBtnFirstCharge");
  run(0.1f);
  saveGalleryPicture("first_recharge.png");
  const engine::Node* firstItem = find("m_pItemNode0");
  ASSERT_TRUE(firstItem);
  pressFinger(firstItem->toWorldSpace({}));
  EXPECT_TRUE(find("mTTFGoodsName")) << "a bubble must show the name of the item";
  saveGalleryPicture("first_recharge_bubble.png");
  releaseFinger(firstItem->toWorldSpace({}));
  EXPECT_FALSE(find("mTTFGoodsName")) << "the bubble must disappear with the finger";
}

TEST_F(WelfareTest, GiftForTheFirstRechargeCanBeClaimed) {
  g_player.firstRecharge = kRecharged;
  openHub(kPlayerLevel);
  tap("m_pBtnFirstCharge");
  run(0.1f);
  EXPECT_TRUE(tapSendsRequest(kRechargeOrClaim)) << "the player has recharged, so this button claims the gift";
}

TEST_F(WelfareTest, SecondRechargeBringsAGift) {
  openSecondRecharge();
  saveGalleryPicture("second_recharge.png");
  EXPECT_TRUE(tapSendsRequest(kRechargeOrClaim)) << "the player has recharged, so this button claims the gift";
  receiveSecondRechargeGift(kWine, 20);
  EXPECT_TRUE(isSecondRechargeGiftClaimed());
  EXPECT_EQ(g_player.CountOf(kWine), 20u);
}

TEST_F(WelfareTest, ClaimedInvitationRewardLeavesTheOthersClaimable) {
  constexpr int32_t kForOneInvitation = 1, kForThreeInvitations = 2;  // ids of rewards, and numbers of their rows
  constexpr int32_t kIsClaimed = 1;
  openInvitationRewards({kForOneInvitation, kForThreeInvitations});
  receive(17, ClaimedInvitationReward, Body().i32(kForThreeInvitations).i32(kIsClaimed));
  EXPECT_TRUE(find("row2/m_pLabelReceived")) << "the player has claimed the reward for three invitations";
  EXPECT_TRUE(find("row1/m_pSpriteBtn")) << "the button still offers the reward for one invitation";
}

// A player who looks at the chests that he can open for his vitality, which are points for daily actions.
class VitalityTest : public WelfareTest {
 protected:
  static constexpr int kOwnPoints = 55, kForFirstChest = 20, kForSecondChest = 50;

  void SetUp() override {
    WelfareTest::SetUp();
    constexpr uint8_t kAction = 3, kTimesDone = 10;
    receive(14, Vitality, Body().u8(kAction).u8(kTimesDone).u16(kOwnPoints));
    Game::OpenInterface(Page::Vitality);
    run(0.2f);
  }
  static void openFirstChest() { g_player.SetVitalityGiftFlag(kForFirstChest); }
  static bool isFirstChestOpen() { return g_player.IsGetVitalityReward(kForFirstChest); }
  static void swipeSlowlyToTheLeft() {
    pressFinger({360, 500});
    for (float x = 360; x > 120; x -= 20) {
      engine::director().touches().moved(0, {x, 500});
      run(0.02f);
    }
    releaseFinger({120, 500});
  }
  // Sets the server's clock to a number of seconds since midnight.
  static void setServerTime(int time) { g_player.clockOffset = time - static_cast<int>(engine::steadyClock()); }
  static int timeOfDay(int hour, int minute) { return 3600 * hour + 60 * minute; }

  // Simulates the content of a chest that the player has opened: two bottles of wine.
  static void receiveChestWithWine() {
    constexpr uint8_t kRewards = 1, kItem = 0;  // kinds count from 0 in this message
    constexpr uint32_t kCount = 2;
    Body chest;
    chest.u8(kRewards).u8(kItem).u16(kWine).u32(kCount).u64(pileUid(kWine));
    receive(14, VitalityChest, chest.zeros(8));
  }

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
  EXPECT_EQ(text("VitalityVal"), formatText("%d/%d", kOwnPoints, kForFirstChest));
  EXPECT_TRUE(tapSendsRequest("mBtnReward"));
  receiveChestWithWine();
  tap("btnClose");  // the list of received rewards
  EXPECT_TRUE(isFirstChestOpen());
  EXPECT_FALSE(find("mBtnReward")) << "the player has opened this chest";
}

TEST_F(VitalityTest, ContentOfAChestWithoutARequestOpensNoChest) {
  constexpr uint8_t kNoRewards = 0;
  receive(14, VitalityChest, Body().u8(kNoRewards));
  EXPECT_FALSE(isFirstChestOpen());
}

TEST_F(VitalityTest, SlowSwipeShowsTheNextChest) {
  allowNextTap();
  swipeSlowlyToTheLeft();
  run(1);
  EXPECT_EQ(text("VitalityVal"), formatText("%d/%d", kOwnPoints, kForSecondChest));
}

TEST_F(VitalityTest, NewDayResetsWhatThePlayerHasDone) {
  openFirstChest();
  g_player.moneyTreeShakes = 9;
  EXPECT_EQ(text("VitalityVal"), formatText("%d/%d", kOwnPoints, kForFirstChest));
  NewDay::begin();
  EXPECT_THAT(text("VitalityVal"), testing::StartsWith("0/")) << "the player has no points yet";
  EXPECT_EQ(g_player.moneyTreeShakes, 0u);
  EXPECT_FALSE(isFirstChestOpen()) << "the player can open the chest again";
}

// At midnight, the server sends a list of daily tasks without progress. But it can also send one at a login. So the
// client must check the time. It doesn't know the server's time zone, but midnight is at a full quarter of an hour in
// all of them.
TEST_F(VitalityTest, TaskListWithoutProgressBeginsANewDayOnlyIfItCanBeMidnight) {
  const auto taskListBeginsNewDayAt = [](int serverTime) {
    g_player.moneyTreeShakes = 9;  // a new day resets this number
    setServerTime(serverTime);
    NewDay::receiveTasksWithoutProgress();
    return g_player.moneyTreeShakes == 0;
  };
  NewDay::receiveTasksWithoutProgress();  // the first list belongs to the login
  const int fullQuarter = timeOfDay(12, 45), secondBefore = fullQuarter - 1;
  EXPECT_FALSE(taskListBeginsNewDayAt(timeOfDay(12, 40))) << "it isn't midnight in any time zone";
  EXPECT_TRUE(taskListBeginsNewDayAt(fullQuarter)) << "it is midnight in some time zone";
  EXPECT_TRUE(taskListBeginsNewDayAt(secondBefore)) << "the client's copy of the server's clock can be a second slow";
}

TEST_F(VitalityTest, NewDayBringsNewRunsThroughTheDreamlandAndContinuesTheCurrentOne) {
  g_player.dreamlandProgress = 0x0107;  // one run has ended, and seven stages of the current one are won
  NewDay::begin();
  EXPECT_EQ(Data::DreamlandRun::runsEnded(), 0);
  EXPECT_EQ(Data::DreamlandRun::stagesWon(), 7);
}

TEST_F(VitalityTest, PlayerCanFightTheGuildsBossTwiceADay) {
  constexpr uint32_t kFightsToday = 2;
  const auto fightsLeft = [] { return text("m_pRemainCount"); };
  receiveGuildDungeon(kFightsToday);
  EXPECT_EQ(fightsLeft(), "0");
  NewDay::begin();
  EXPECT_EQ(fightsLeft(), "2");
}

// Glint is the currency of the platform that sells the game. The player gets an ingot for 10 glint.
TEST_F(WelfareTest, GlintExchangeChecksTheTypedAmount) {
  g_player.exchangeableGlint = 25;
  openGlintExchange();
  EXPECT_EQ(text("m_pExchangeGlintGold"), "2") << "25 glint are enough for two ingots";
  saveGalleryPicture("partner_currency.png");
  const struct {
    const char* amount;
    const char* fault;
    uint32_t tip;
  } cases[] = {{"", "no amount", texts::enterAmount},
               {"abc", "no number", texts::enterAmount},
               {"26", "more than the player has", texts::balanceTooLow},
               {"-5", "negative, which has the same tip as a high amount", texts::balanceTooLow}};
  for (const auto& [amount, fault, tip] : cases) {
    SCOPED_TRACE(fault);
    type("amount", amount);
    EXPECT_FALSE(tapSendsRequest("m_pBtnExchange"));
    EXPECT_TRUE(wasTipShown(tip));
  }
  type("amount", "0025");
  EXPECT_TRUE(tapSendsRequest("m_pBtnExchange")) << "zeros before the amount don't matter";
}

}  // namespace
}  // namespace Halvorn
