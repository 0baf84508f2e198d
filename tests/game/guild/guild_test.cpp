#include "Classes/GameLogic/State/Guild.h"
#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHCheckinLayer.h"
#include "Classes/UI/Guild/GHExerciseRoomLayer.h"
#include "Classes/UI/Guild/GHManageLayer.h"
#include "Classes/UI/Guild/GHMemberListLayer.h"
#include "Classes/UI/Guild/GHMemberSetLayer.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "Classes/UI/People/RankLayer.h"
#include "engine/Progress.h"
#include "tests/game/events/NewDay.h"
#include "tests/game/guild/GuildTest.h"

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_player, Data::g_united;
using peer::Body;
namespace WaitPhase = Data::WaitPhase;

namespace texts {
constexpr uint32_t notEnoughIngots = 434, playerLeftGuild = 839, ordinaryMember = 848, officer = 849, leader = 850,
                   newPost = 860, goodsLeft = 866, bossRecoversIn = 893, bossIsDefeated = 901, noExerciseRoom = 1373,
                   levelTooHighForRoom = 1374, noExercisesLeft = 1375;
}

// Button of a confirmation box that agrees.
constexpr const char* kConfirm = "mBtnBuy";

TEST_F(GuildTest, HallShowsTheGuildsCurrentValues) {
  ASSERT_EQ(shownPage(), Page::GuildHall);
  EXPECT_EQ(text("m_pExp"), "300/600");
  EXPECT_EQ(text("m_pMemberNum"), "3/10");

  constexpr uint8_t kHighestLevel = 10;
  const std::string longestNotice(128, 'x');
  receiveGuild(Leader, kHighestLevel, longestNotice);
  EXPECT_EQ(text("m_pTipsContent"), longestNotice) << "a notice that fills its field has no zero at the end";
  const auto* experienceBar = dynamic_cast<engine::ProgressBar*>(find("m_pCurExp"));
  ASSERT_TRUE(experienceBar);
  EXPECT_EQ(experienceBar->percent(), 100) << "the bar is full at the highest level";

  receiveGuildValues({.members = 4, .level = 2, .experience = 750, .requiredPower = 0});
  EXPECT_EQ(text("m_pExp"), "750/1500");
  EXPECT_EQ(text("m_pContribution"), std::to_string(kNewFund));
}

TEST_F(GuildTest, RankingsShowOnlyTheTenBestGuilds) {
  constexpr size_t kGuilds = 12;
  g_guild.SociatyRankArray.resize(kGuilds);
  for (size_t i = 0; i < kGuilds; ++i) {
    g_guild.SociatyRankArray[i].id = static_cast<uint32_t>(101 + i);
  }

  const std::pair<const char*, std::function<void()>> rankings[] = {
      {"page of the guilds", [] { Game::OpenInterface(Page::GuildRanks); }},
      {"popup with all rankings", [] { openPopup<CRankLayer>(CRankLayer::Guilds); }}};
  for (const auto& [label, open] : rankings) {
    SCOPED_TRACE(label);
    open();
    skipPendingReplies();
    for (int i = 0; i < 4; ++i) {  // scrolls to the end
      drag({240, 200}, {240, 700});
      run(1);
    }
    EXPECT_TRUE(find("row9"));
    EXPECT_FALSE(find("row10"));
  }
}

TEST_F(GuildTest, DailyTaskOpensTheCheckInTogetherWithTheHall) {
  constexpr int32_t kCheckIn = 12, kNoPart = -1;
  const char* const dearestCheckIn = "m_pBtnBuy_2";
  g_guild.GHEnterFlag = kCheckIn;
  receiveGuild(Leader);
  EXPECT_TRUE(find(dearestCheckIn));
  EXPECT_EQ(g_guild.GHEnterFlag, kNoPart);

  g_player.vipLevel = 7;
  root()->updateScreens();
  EXPECT_FALSE(find(dearestCheckIn)) << "players need VIP level 8 for it";
}

TEST_F(GuildTest, LateAdmissionDoesNotOpenTheHall) {
  receiveMembership(kNoGuild);
  Game::OpenInterface(Page::GuildList);
  GameNet::Request(21, Joined, 4).U32(kGuild).Send(GameNet::Wait::SpinnerAtOnce);
  Data::g_Loading = WaitPhase::None;  // the player stops waiting for the reply
  Game::OpenInterface(Page::Heroes);

  receiveMembership(kGuild);
  receive(21, Joined);
  receiveGuild(Ordinary);
  EXPECT_EQ(shownPage(), Page::Heroes);
  receiveGuild(Ordinary);
  EXPECT_EQ(shownPage(), Page::GuildHall) << "this is the reply to a later request for the hall";
}

// Open screens request new data when a day begins, and after the connection was lost.
TEST_F(GuildTest, RefreshOfTheHallLeavesThePlayerFreeToGo) {
  root()->requestDataOfOpenScreens();
  EXPECT_FALSE(Data::isWaiting());
  Game::OpenInterface(Page::Heroes);
  receiveGuild(Leader, 3);
  EXPECT_EQ(g_united.level, 3);
  EXPECT_EQ(shownPage(), Page::Heroes);

  // The player leaves the hall and enters it again, before the reply to the refresh arrives.
  Game::OpenInterface(Page::GuildHall);
  Game::OpenInterface(Page::Hub);
  openFromHub("OnMain_Union_Click");
  receiveGuild(Leader);  // replies to the refresh
  run(1);
  receiveGuild(Leader);  // replies to the player
  EXPECT_EQ(shownPage(), Page::GuildHall);
}

TEST_F(GuildTest, LateRefreshDoesNotOpenAClosedPopupAgain) {
  const auto receiveEmptyList = [](uint8_t subId) { receive(21, subId, Body().zeros(8)); };
  for (const auto& [subId, partOfPopup] : {std::pair{MemberList, "m_pTtfGHName"}, {ShopGoods, "m_ShopTips"}}) {
    receiveEmptyList(subId);
    ASSERT_TRUE(find(partOfPopup));
    root()->requestDataOfOpenScreens();
    root()->ClosePopups();
    receiveEmptyList(subId);
    EXPECT_FALSE(find(partOfPopup));
    receiveEmptyList(subId);
    EXPECT_TRUE(find(partOfPopup)) << "this is the reply to a later request of the player";
    root()->ClosePopups();
  }
}

TEST_F(GuildTest, MemberListOffersWhatThePlayersPostAllows) {
  constexpr int kHoursUntilTakeover = 144;  // six days
  const char* const manage = "m_pBtnManage";
  const char* const takeOverLeadership = "m_pBtnBecomeManage";
  receiveMembers(Leader, Ordinary);
  EXPECT_TRUE(find(manage));

  receiveNewPost(kOtherRole, Leader);
  EXPECT_EQ(text("row0/m_pTtfPosition"), GameString(texts::leader));
  EXPECT_EQ(text("row1/m_pTtfPosition"), GameString(texts::ordinaryMember));
  EXPECT_FALSE(find(manage));
  EXPECT_FALSE(find(takeOverLeadership));
  receiveMembers(Ordinary, Leader, kHoursUntilTakeover - 1);
  EXPECT_FALSE(find(takeOverLeadership));
  receiveMembers(Ordinary, Leader, kHoursUntilTakeover);
  EXPECT_TRUE(find(takeOverLeadership));

  const auto areaOf = [](const char* button) { return find(button)->boundingBox(); };
  receiveMembers(Officer, Leader);
  const auto manageArea = areaOf(manage), leaveArea = areaOf("m_pBtnQuit");
  receiveMembers(Officer, Leader, kHoursUntilTakeover);
  EXPECT_TRUE(find(takeOverLeadership));
  EXPECT_EQ(areaOf(manage), manageArea) << "the additional button must not move the others";
  EXPECT_EQ(areaOf("m_pBtnQuit"), leaveArea);
  EXPECT_THAT(text("row0/m_pTtfStatus"), testing::HasSubstr("6")) << "the leader has been away for six days";

  receiveMembers(Leader, Ordinary);
  EXPECT_TRUE(find(manage)) << "the new list says that the player is the leader";
  receive(21, MemberLeft, Body().u32(kOtherRole));
  EXPECT_EQ(g_united.members, 1);
  receive(21, MemberLeft, Body().u32(kOtherRole));
  EXPECT_EQ(g_united.members, 1) << "a repeated message changes nothing";
}

TEST_F(GuildTest, NewPostAppliesWithoutTheMemberList) {
  g_guild.SociatyMemberArray.clear();
  receiveGuild(Ordinary);
  receiveNewPost(kOwnRole, Officer);
  EXPECT_EQ(g_united.post, Officer);
  EXPECT_TRUE(wasTipShown(gameText(texts::newPost, Data::g_player.name, GameString(texts::officer))));

  receiveNewPost(kOwnRole, Leader);
  receiveNewPost(kOtherRole, Leader);
  EXPECT_EQ(g_united.post, Ordinary) << "a guild has only one leader";
}

TEST_F(GuildTest, RequiredPowerChangesInLargerStepsForLargerValues) {
  struct Case {
    int power, higher, lower;
  };
  for (const Case& c : {Case{0, 1000, 0},
                        {500, 1500, 0},
                        {9500, 10500, 8500},
                        {10000, 15000, 9000},
                        {10500, 15500, 5500},
                        {50000, 60000, 45000},
                        {100000, 200000, 90000},
                        {1950000, 2000000, 1850000},
                        {2000000, 2000000, 1900000}}) {
    EXPECT_EQ(nextHigherPower(c.power), c.higher) << "above " << c.power;
    EXPECT_EQ(nextLowerPower(c.power), c.lower) << "below " << c.power;
  }
}

TEST_F(GuildTest, PopupsKeepTheirStateUntilThePlayerLeavesTheGuild) {
  const auto openPopups = [] { return root()->popupNode()->children().size(); };
  receiveMembers(Leader, Ordinary);
  openPopup<CGHCheckinLayer>();
  openPopup<CGHManageLayer>();
  tap("m_pBtnPlus");
  EXPECT_EQ(text("m_pTtfCondition"), "2000");
  openPopup<CGHMemberSetLayer>(kOtherRole);
  tap("m_pBtnSet3");
  EXPECT_TRUE(find(kConfirm)) << "the player must confirm the expulsion of a member";

  receiveGuildValues({.members = 2});
  receiveMembership(kGuild);
  tap(kConfirm);
  EXPECT_EQ(Data::g_Loading, WaitPhase::RequestSent) << "the confirmation box still knows whom to expel";
  skipPendingReplies();
  EXPECT_EQ(text("m_pTtfCondition"), "2000");
  EXPECT_EQ(openPopups(), 3u);

  receiveMembership(kNoGuild);
  EXPECT_EQ(shownPage(), Page::Hub);
  EXPECT_EQ(openPopups(), 0u);
  EXPECT_TRUE(wasTipShown(texts::playerLeftGuild));
  receiveMembership(kNoGuild);
  EXPECT_EQ(shownPage(), Page::Hub);
}

TEST_F(GuildTest, ManagementSavesOnlyWhatThePlayerHasChanged) {
  receiveMembers(Leader, Ordinary);
  openPopup<CGHManageLayer>();
  skipPendingReplies();
  receiveGuildValues({.requiredPower = 5000});  // another officer has changed it
  EXPECT_EQ(text("m_pTtfCondition"), "5000");
  tap("m_pBtnOK");
  EXPECT_EQ(Data::g_Loading, WaitPhase::None) << "the player himself has changed nothing";

  tap("m_pBtnPlus");
  receiveGuildValues({.requiredPower = 3000});
  EXPECT_EQ(text("m_pTtfCondition"), "6000");
  tap("m_pBtnOK");
  EXPECT_EQ(Data::g_Loading, WaitPhase::RequestSent);
}

TEST_F(GuildTest, ExerciseRoomChecksLevelPriceAndNumberOfExercises) {
  constexpr uint16_t kLevelLimit = 40, kLimitOfNextRoom = 55;
  const char* const firstPartner = "m_pSpriteHead0";
  const char* const markOfChoice = "m_pSpriteRight0";
  openPopup<CGHExerciseRoomLayer>();
  g_united.exerciseLevel = -1;
  tap(firstPartner);
  EXPECT_FALSE(wasTipShown(texts::noExerciseRoom)) << "only level 0 means that there is no room";
  g_united.exerciseLevel = 1;
  tap(firstPartner);
  EXPECT_EQ(Data::g_Loading, WaitPhase::None);
  EXPECT_TRUE(wasTipShown(gameText(texts::levelTooHighForRoom, kLevelLimit)));
  g_player.level = kLevelLimit - 1;
  g_player.ingots = 3;
  tap(firstPartner);
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));

  g_player.ingots = 100;
  tap(firstPartner);
  EXPECT_TRUE(find(markOfChoice));
  root()->updateScreens();
  tap("m_pBtnExcercise");
  EXPECT_EQ(Data::g_Loading, WaitPhase::RequestSent);
  constexpr uint8_t kExercisesToday = 3, kGainedLevels = 0;
  constexpr uint32_t kGainedExperience = 3000;
  receive(21, ExerciseResult, Body().u8(kExercisesToday).u32(kGainedExperience).u8(kGainedLevels));
  skipPendingReplies();
  EXPECT_FALSE(find(markOfChoice)) << "the player chooses a partner for each exercise";
  tap(firstPartner);
  EXPECT_TRUE(wasTipShown(texts::noExercisesLeft));

  const auto colourOfNextRoomAt = [](uint16_t playerLevel) {
    g_player.level = playerLevel;
    root()->updateScreens();
    return dynamic_cast<engine::Label&>(*find("teaches")).color();
  };
  EXPECT_EQ(colourOfNextRoomAt(kLimitOfNextRoom - 1), colourOfNextRoomAt(20));
  EXPECT_NE(colourOfNextRoomAt(kLimitOfNextRoom), colourOfNextRoomAt(kLimitOfNextRoom - 1));
}

TEST_F(GuildTest, OpenShopRequestsNewGoodsAtMidnight) {
  const auto receiveGoods = [](uint16_t stock) {
    constexpr uint8_t kCount = 1, kItem = 0, kContribution = 12;
    constexpr uint16_t kOffer = 1, kItemId = 500, kPrice = 10;
    Body goods;
    goods.u8(kCount).u16(kOffer).zeros(1).u8(kItem).u16(kItemId).zeros(2).u16(stock);
    receive(21, ShopGoods, goods.u8(kContribution).u32(kPrice).zeros(1));
    skipPendingReplies();
  };
  const auto isForGoods = [](const auto& request) { return request.mainId == 21 && request.subId == ShopGoods; };
  const auto areGoodsRequested = [&] { return std::ranges::any_of(Data::g_pendingRequests, isForGoods); };
  NewDay::receiveTasksWithoutProgress();  // part of each login
  receiveGoods(4);
  EXPECT_FALSE(areGoodsRequested());
  NewDay::begin();
  EXPECT_TRUE(areGoodsRequested());
  receiveGoods(5);
  EXPECT_EQ(text("row0/m_pGoods0/m_PNum"), gameText(texts::goodsLeft, 5));
  tap("m_pBtnShopClose");
  EXPECT_FALSE(find("row0")) << "the new goods must not open a second shop";
}

// --- The dungeon ---

// A player who looks at the first chapter of the guild's dungeon. He hasn't fought its boss yet.
class GuildDungeonTest : public GuildTest {
 protected:
  static constexpr uint32_t kChapter = 1;
  static constexpr uint32_t kWoundedBoss = 240000, kDeadBoss = 0;  // remaining life
  static constexpr uint32_t kRecoveryTime = 86400 + 3600 + 60 + 1;
  enum DungeonMessage : uint8_t { ChapterList = 17, FightResult = 19, ChapterState = 22 };

  void SetUp() override {
    GuildTest::SetUp();
    g_united.post = Ordinary;
    engine::setClock(1000);
    run(0.05f);
    constexpr uint32_t kChapters = 1, kOwnFights = 0;
    Body body;
    body.u32(kChapters).u32(kChapter).u32(kWoundedBoss).u32(kRecoveryTime).zeros(32).u32(kOwnFights);
    receive(21, ChapterList, body);
    skipPendingReplies();
  }
  static void receiveBoss(uint32_t life, uint32_t recoveryTime = kRecoveryTime, uint32_t chapter = kChapter) {
    const uint32_t newestChapter = chapter;
    receive(21, ChapterState, Body().u32(newestChapter).u32(chapter).u32(life).u32(recoveryTime));
  }
};

TEST_F(GuildDungeonTest, ShowsDamageAndRecoveryTimeOfTheBoss) {
  EXPECT_EQ(text("m_pProgressNum"), "60000/300000");
  EXPECT_EQ(text("m_pRemainCount"), "2");
  EXPECT_EQ(text("m_pleftTime"), gameText(texts::bossRecoversIn, "1:01:01:01"));
  sleep(1);
  run(1.1f);
  EXPECT_EQ(text("m_pleftTime"), gameText(texts::bossRecoversIn, "1:01:01:00"));
  receiveBoss(1000, 3599);
  EXPECT_EQ(text("m_pleftTime"), gameText(texts::bossRecoversIn, "00:59:59"));

  constexpr uint32_t kFullLife = 500000, kNoRecovery = 0, kNextChapter = 2;
  constexpr engine::Point kNextChapterButton{200, 650};
  receiveBoss(kFullLife, kNoRecovery, kNextChapter);
  tap(kNextChapterButton);
  EXPECT_EQ(text("m_pProgressNum"), "0/500000") << "the chapter has opened while the popup was open";
  EXPECT_FALSE(find("m_pleftTime"));
}

TEST_F(GuildDungeonTest, PlayerFightsOnlyALivingBossOfAReachedChapter) {
  const auto tryToFight = [] {
    tap("m_pBtnBattle");
    const bool isRequestSent = Data::g_Loading == WaitPhase::RequestSent;
    skipPendingReplies();
    return isRequestSent;
  };
  g_player.highestOpenChapter = 0;
  EXPECT_FALSE(tryToFight());
  g_player.highestOpenChapter = 1;
  EXPECT_TRUE(tryToFight());

  constexpr uint32_t kDamage = 12345, kSilver = 2000, kContribution = 20;
  const uint32_t totalDamage = kDamage;
  Body result;
  result.u32(kChapter).u32(kDeadBoss).u32(kDamage).u32(totalDamage).u32(kSilver).u32(kContribution);
  receive(21, FightResult, result);
  EXPECT_THAT(text("m_lbProgress"), testing::HasSubstr("4.12%")) << "the player's part of the boss's 300000 life";
  skipPendingReplies();
  tap("mBtnSure");
  EXPECT_FALSE(tryToFight());
  EXPECT_TRUE(wasTipShown(texts::bossIsDefeated));

  g_united.post = Officer;
  tap("m_pBtnBattle");
  EXPECT_TRUE(find("mBtnReset")) << "officers can heal the boss";
}

// Healing a wounded boss undoes the damage of all members, and its button is next to the one for the fight.
TEST_F(GuildDungeonTest, OfficerConfirmsBeforeHealingAWoundedBoss) {
  g_united.post = Officer;
  for (const uint32_t life : {kWoundedBoss, kDeadBoss}) {
    SCOPED_TRACE(life);
    const bool needsConfirmation = life > 0;
    receiveBoss(life);
    tap("m_pBtnBattle");
    tap("mBtnReset");
    EXPECT_EQ(Data::g_Loading == WaitPhase::RequestSent, !needsConfirmation);
    if (needsConfirmation) tap(kConfirm);
    EXPECT_EQ(Data::g_Loading, WaitPhase::RequestSent);
    skipPendingReplies();
  }

  receiveBoss(1000);
  tap("m_pBtnBattle");
  tap("mBtnReset");
  ASSERT_TRUE(find(kConfirm));
  receiveBoss(kDeadBoss);
  run(0.1f);
  EXPECT_FALSE(find(kConfirm)) << "the box closes when another member kills the boss";
}

}  // namespace
}  // namespace Halvorn
