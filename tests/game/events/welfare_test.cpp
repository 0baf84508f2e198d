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

// Rewards that players get without buying anything, and gifts for recharges.
class WelfareTest : public EventsTest {
 protected:
  // Puts a finger on the screen and keeps it there. Ends with releaseFinger.
  static void pressFinger(engine::Point at) { engine::director().touches().began(0, at); }
  static void releaseFinger(engine::Point at) { engine::director().touches().ended(0, at); }
};

TEST_F(WelfareTest, ActivityCentreListsClaimableRewardsFirst) {
  constexpr uint16_t kClaimedToday = 0x100;
  g_player.vipCards = {kClaimedToday | 5, 3};  // days left of the month card and the week card
  g_player.mainTasks[0].reached = 0b11;
  g_player.mainTasks[0].claimed = 0b01;
  goHome(40);
  tap("gift");
  run(0.1f);
  saveGalleryPicture("welfare_centre.png");
  EXPECT_EQ(text("row0/m_pTitle"), gameText(texts::weekCard, 3));
  EXPECT_TRUE(tapSendsRequest("row0"));
  constexpr uint8_t kWeekCard = 1, kDaysLeft = 3;
  receive(2, 39, Body().u8(kWeekCard).u8(kDaysLeft));
  EXPECT_EQ(g_player.vipCards[1], kClaimedToday | 3);
  run(0.1f);
  EXPECT_NE(text("row0/m_pTitle"), gameText(texts::weekCard, 3)) << "the claimed reward moves down";

  const engine::Point row{200, find("row0")->toWorldSpace({0, 40}).y};
  pressFinger(row);
  run(1.2f);
  releaseFinger(row);
  EXPECT_EQ(Data::g_Loading, Data::WaitPhase::None) << "a long touch claims nothing";

  constexpr uint8_t kTaskKind = 1, kRewards = 1;
  constexpr uint16_t kSecondTask = 2;
  receive(14, 4, Body().u8(kTaskKind).u16(kSecondTask).u8(kRewards).raw(items(605, 1, 80).bytes()));
  EXPECT_EQ(g_player.mainTasks[0].claimed, 0b11u);
  EXPECT_TRUE(g_player.GetItemById(605));
}

TEST_F(WelfareTest, PlayerClaimsADailyTaskAndSignsIn) {
  constexpr size_t kTaskRecord = 5, kSmelting = 1 + kTaskRecord * DailyTask::Smelting;  // offset in the message
  constexpr int32_t kSmeltedPieces = 5;
  receive(2, 65,
          Body().u8(DailyTask::Count).padTo(kSmelting).i32(kSmeltedPieces).padTo(1 + kTaskRecord * DailyTask::Count));
  goHome(40);
  tap("m_pBtnAssist");
  run(0.2f);
  saveGalleryPicture("daily_tasks.png");
  EXPECT_TRUE(find("row0/m_pBtnGet")) << "the player has smelted enough pieces";
  EXPECT_TRUE(tapSendsRequest("row0/m_pBtnGet"));
  receive(2, 66, reward(Thing::Silver, 0, 1500, 0));
  run(0.1f);
  EXPECT_FALSE(find("row0/m_pBtnGet"));

  tap("m_pBtnGift");
  run(0.1f);
  saveGalleryPicture("daily_gifts.png");
  tap("m_pBtnDailySign");
  run(0.1f);
  saveGalleryPicture("daily_calendar.png");
  EXPECT_TRUE(tapSendsRequest("m_pBtnSign"));
  receive(2, 64, items(502, 5, 81));
  run(0.1f);
  saveGalleryPicture("daily_calendar_signed.png");
  EXPECT_FALSE(find("m_pBtnSign"));
  EXPECT_TRUE(find("signedToday"));
  EXPECT_EQ(g_events.SignDays, 1);
  tap("m_pBtnAssist");
  tap("row0/m_pBtnGo");
  EXPECT_FALSE(find("m_pBtnDailySign")) << "the popup closes when the player goes to a task";
}

TEST_F(WelfareTest, TaskListSaysWhenAllTasksAreDone) {
  goHome(40);
  g_events.isReceiveReward.fill(true);
  tap("m_pBtnAssist");
  run(0.2f);
  saveGalleryPicture("daily_tasks_done.png");
  EXPECT_TRUE(find("empty"));
  tap("m_pBtnGift");
  EXPECT_FALSE(find("empty"));
}

// Leaves only one daily task whose reward isn't claimed.
void claimAllTasksExcept(size_t task) {
  g_events.isReceiveReward.fill(1);
  g_events.isReceiveReward[task] = 0;
}

TEST_F(WelfareTest, TaskListOmitsTasksThatThePlayerCannotDo) {
  const auto isOffered = [](size_t task) {
    claimAllTasksExcept(task);
    root()->updateScreens();
    return find("row0") != nullptr;
  };
  g_player.vipLevel = 2;
  Data::g_united.id = 107;
  goHome(40);
  tap("m_pBtnAssist");
  g_player.level = 24;
  EXPECT_FALSE(isOffered(DailyTask::HerbTrip)) << "no hero who gathers herbs is unlocked yet";
  g_player.level = 40;
  EXPECT_TRUE(isOffered(DailyTask::HerbTrip));

  EXPECT_TRUE(isOffered(DailyTask::Escort)) << "the client doesn't know yet whether the guild has a camp";
  Data::g_united.level = 1;
  EXPECT_FALSE(isOffered(DailyTask::Escort)) << "the guild has no camp";
  Data::g_united.campLevel = 1;
  EXPECT_TRUE(isOffered(DailyTask::Escort));

  constexpr uint16_t kFirstOfSecondMeridian = 11, kPills = 6010;
  EXPECT_TRUE(isOffered(DailyTask::Acupoint));
  Data::g_heroes.iAcupointID = kFirstOfSecondMeridian;
  EXPECT_FALSE(isOffered(DailyTask::Acupoint)) << "this acupoint needs pills";
  give(kPills, 10);
  EXPECT_TRUE(isOffered(DailyTask::Acupoint));
  Data::g_united.clean();
}

TEST_F(WelfareTest, TaskOpensThePageOfAHeroWhoCanDoIt) {
  const auto openTask = [](size_t task) {
    claimAllTasksExcept(task);
    goHome(40);
    tap("m_pBtnAssist");
    tap("row0/m_pBtnGo");
    run(0.2f);
    return shownPage();
  };
  const auto titleOf = [](const Data::CHero& hero) { return formatText("%s  Lv.40", hero.GetItemName()); };
  const char* const partnersTitle = "m_pTtfRoleName";  // the lead hero's page lacks it
  EXPECT_EQ(openTask(DailyTask::PartnerTraining), Page::Heroes);
  EXPECT_EQ(text(partnersTitle), titleOf(partnerHero())) << "the first partner of the lineup";
  EXPECT_EQ(openTask(DailyTask::Acupoint), Page::Heroes);
  EXPECT_FALSE(find(partnersTitle)) << "only the lead hero has acupoints";

  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Bag) << "no hero wears equipment";
  partnerHero().position = -1;  // not in the lineup
  for (const int index : {0, 1}) {
    wear(partnerHero(index), 101, 300u + static_cast<uint64_t>(index));
  }
  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Heroes);
  EXPECT_EQ(text(partnersTitle), titleOf(partnerHero(1))) << "heroes of the lineup come first";
  for (const uint64_t uid : {300, 301}) {
    Data::CEquip& piece = *g_player.GetEquip(uid);
    piece.enhanceLevel = piece.GetMaxEnhanceLevel();
  }
  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Bag) << "all worn pieces have their highest level";
  wear(lead(), 102, 302);
  EXPECT_EQ(openTask(DailyTask::Enhancement), Page::Heroes);
  EXPECT_FALSE(find(partnersTitle)) << "the lead hero wears the only piece that can rise";
}

TEST_F(WelfareTest, PagesOpenWithoutWaitingForTheServer) {
  goHome(60);
  run(0.5f);
  for (const int page : {Page::Activities, Page::WorldBossIntro, Page::WorldBoss}) {
    Game::OpenInterface(page);
    EXPECT_EQ(shownPage(), page);
    EXPECT_FALSE(Data::isWaiting()) << "page " << page;
  }
}

TEST_F(WelfareTest, FirstSevenDaysHaveGiftsAndBonuses) {
  constexpr uint8_t kSignIns = 3, kClaimedDays = 0b101;
  g_player.level = 40;
  receive(14, 6, Body().u8(kSignIns).u8(kClaimedDays));
  receive(2, 46, Body().i32(3));  // days since the role was created
  goHome(40);
  tap("sevenDays");
  run(0.1f);
  saveGalleryPicture("seven_days.png");
  EXPECT_TRUE(find("row0/claimed"));
  EXPECT_TRUE(tapSendsRequest("row1/m_pBtnGet"));
  EXPECT_TRUE(find("row3/ahead"));
  EXPECT_TRUE(find("more")) << "the player must scroll to see the last days";
  drag({100, 200}, {100, 640});
  run(1);
  EXPECT_TRUE(find("row6/ahead"));
  EXPECT_FALSE(find("more"));

  tap("m_pBtnNewChar");
  run(0.1f);
  saveGalleryPicture("seven_days_bonus.png");
  receive(2, 46, Body().i32(0));
  receive(2, 49, Body().i32(2));  // days since the player became a VIP
  run(0.1f);
  saveGalleryPicture("seven_days_vip.png");
  EXPECT_EQ(text("m_pStatus"), GameString(texts::vipLevelTooLowForBonus));
  tap("m_pBtnCrazy7");
  EXPECT_TRUE(find("row6/ahead")) << "the list of gifts is still scrolled to its end";
}

TEST_F(WelfareTest, FirstAndSecondRechargeBringGifts) {
  constexpr uint8_t kRecharged = 0x10, kGiftClaimed = 0x01;
  goHome(40);
  tap("m_pBtnFirstCharge");
  run(0.1f);
  saveGalleryPicture("first_recharge.png");
  const engine::Node* sword = find("m_pItemNode0");
  ASSERT_TRUE(sword);
  pressFinger(sword->toWorldSpace({}));
  EXPECT_TRUE(find("mTTFGoodsName")) << "a bubble describes the item under the finger";
  saveGalleryPicture("first_recharge_bubble.png");
  releaseFinger(sword->toWorldSpace({}));
  EXPECT_FALSE(find("mTTFGoodsName"));
  g_player.firstRecharge = kRecharged;
  EXPECT_TRUE(tapSendsRequest("m_pBtnCharge"));

  g_player.firstRecharge = kRecharged | kGiftClaimed;
  constexpr uint8_t kClaimable = 1, kClaimed = 2;
  receive(2, 59, Body().u8(kClaimable));
  run(0.1f);
  tap("m_pBtnGrowGift");
  run(0.1f);
  saveGalleryPicture("growth_gift.png");
  EXPECT_TRUE(tapSendsRequest("m_pBtnCharge"));
  constexpr uint16_t kItem = 1500, kCount = 20;
  constexpr size_t kTenRewards = 210;  // bytes; only the first reward isn't empty
  receive(2, 60, Body().u8(Thing::Item).u16(kItem).u64(82).u16(kCount).padTo(kTenRewards));
  EXPECT_EQ(g_player.growGift, kClaimed);
  EXPECT_EQ(g_player.GetItemById(kItem)->GetPileNum(), kCount);
}

TEST_F(WelfareTest, InvitationRewardsCanBeClaimedInAnyOrder) {
  constexpr int kInvitedPlayers = 3;
  constexpr int32_t kForOnePlayer = 1, kForThreePlayers = 2, kHasEnteredCode = 0, kIsClaimed = 1;
  goHome(40);
  receive(17, 0, Body().zeros(24).i32(kHasEnteredCode).i32(kInvitedPlayers).zeros(38 * kInvitedPlayers));
  for (const int32_t claimable : {kForOnePlayer, kForThreePlayers}) {
    receive(17, 3, Body().i32(claimable));
  }
  Game::OpenInterface(Page::Activities);
  tap("tab4");
  drag({200, 200}, {200, 400});
  run(1);
  receive(17, 4, Body().i32(kForThreePlayers).i32(kIsClaimed));
  EXPECT_TRUE(find("row1/m_pSpriteBtn"));
  EXPECT_TRUE(find("row2/m_pLabelReceived"));
}

// A player who looks at the chests that he can open for his vitality.
class VitalityTest : public WelfareTest {
 protected:
  static constexpr int kFirstChest = 20;  // vitality that it needs

  void SetUp() override {
    WelfareTest::SetUp();
    constexpr uint8_t kAction = 3, kTimesDone = 10;
    constexpr uint16_t kVitality = 55;
    receive(14, 1, Body().u8(kAction).u8(kTimesDone).u16(kVitality));
    Game::OpenInterface(Page::Vitality);
    run(0.2f);
  }
};

TEST_F(VitalityTest, VitalityOpensChests) {
  saveGalleryPicture("vitality.png");
  EXPECT_EQ(text("VitalityVal"), "55/20");
  EXPECT_TRUE(tapSendsRequest("mBtnReward"));
  constexpr uint8_t kItem = 0;  // this message counts the kinds from 0
  receive(14, 2, Body().u8(1).raw(reward(kItem, 500, 2, 83).bytes()));
  tap("btnClose");  // the list of received rewards
  EXPECT_TRUE(g_player.IsGetVitalityReward(kFirstChest));
  EXPECT_FALSE(find("mBtnReward"));
  receive(14, 2, Body().u8(0));  // a reply without a request

  pressFinger({360, 500});  // swipes slowly to the next chest
  for (float x = 360; x > 120; x -= 20) {
    engine::director().touches().moved(0, {x, 500});
    run(0.02f);
  }
  releaseFinger({120, 500});
  run(1);
  EXPECT_EQ(text("VitalityVal"), "55/50");
}

TEST_F(VitalityTest, NewDayResetsWhatThePlayerHasDone) {
  constexpr int kNoon = 12 * 3600, kQuarterToOne = kNoon + 45 * 60;
  constexpr uint32_t kShakes = 9;
  const auto setServerTime = [](int time) { g_player.clockOffset = time - static_cast<int>(engine::steadyClock()); };
  g_player.SetVitalityGiftFlag(kFirstChest);
  setServerTime(kNoon + 400);
  NewDay::receiveTasksWithoutProgress();  // part of each login
  g_player.moneyTreeShakes = kShakes;
  NewDay::begin();
  EXPECT_EQ(text("VitalityVal"), "0/20");
  EXPECT_EQ(g_player.moneyTreeShakes, 0u);
  EXPECT_FALSE(g_player.IsGetVitalityReward(kFirstChest));

  g_player.moneyTreeShakes = kShakes;
  NewDay::receiveTasksWithoutProgress();
  EXPECT_EQ(g_player.moneyTreeShakes, kShakes) << "it is still the same day";

  // If the player has done no task, only the time shows that a day begins. In some time zones, it is midnight now.
  setServerTime(kQuarterToOne - 1);
  constexpr uint32_t kFinishedRuns = 0x0100, kStage = 7;
  g_player.dreamlandProgress = kFinishedRuns | kStage;
  constexpr uint32_t kChapters = 1, kChapter = 1, kBossLife = 500, kOwnChapters = 1, kFights = 2, kDamage = 40;
  Body dungeon;
  dungeon.u32(kChapters).u32(kChapter).u32(kBossLife).zeros(36).u32(kOwnChapters).u32(kFights).u32(kDamage);
  receive(21, 17, dungeon);
  EXPECT_EQ(text("m_pRemainCount"), "0");
  NewDay::receiveTasksWithoutProgress();
  EXPECT_EQ(g_player.moneyTreeShakes, 0u);
  EXPECT_EQ(g_player.dreamlandProgress, kStage) << "the current run through the dreamland continues";
  EXPECT_EQ(text("m_pRemainCount"), "2") << "the player can fight the guild's boss again";
}

TEST_F(WelfareTest, GlintExchangeChecksTheTypedAmount) {
  g_player.exchangeableGlint = 25;
  goHome(40);
  g_pMainLayer->OpenLumoGlintExchangeLayer();
  run(1);
  EXPECT_EQ(text("m_pExchangeGlintGold"), "2");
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
  EXPECT_TRUE(tapSendsRequest("m_pBtnExchange"));
}

}  // namespace
}  // namespace Halvorn
