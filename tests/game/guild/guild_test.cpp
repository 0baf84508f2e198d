#include "Classes/GameLogic/State/Guild.h"
#include "Classes/Base/Popups.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GHCheckinLayer.h"
#include "Classes/UI/Guild/GHExerciseRoomLayer.h"
#include "Classes/UI/Guild/GHManageLayer.h"
#include "Classes/UI/Guild/GHMemberListLayer.h"
#include "Classes/UI/Guild/GHMemberSetLayer.h"
#include "Classes/UI/Guild/GuildRequests.h"
#include "Classes/UI/Hub/HubButtons.h"
#include "Classes/UI/People/RankLayer.h"
#include "engine/Progress.h"
#include "tests/game/events/NewDay.h"
#include "tests/game/guild/GuildTest.h"

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_player, Data::g_united;

namespace texts {
constexpr uint32_t notEnoughIngots = 434, playerLeftGuild = 839, ordinaryMember = 848, officer = 849, leader = 850,
                   newPost = 860, goodsLeft = 866, bossRecoversIn = 893, bossIsDefeated = 901, noExerciseRoom = 1373,
                   levelTooHighForRoom = 1374, noExercisesLeft = 1375;
}

// Button with which the player agrees in a confirmation box.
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
  auto& bestGuilds = g_guild.SociatyRankArray;
  bestGuilds.resize(12);
  for (size_t i = 0; i < bestGuilds.size(); ++i) {
    bestGuilds[i].id = static_cast<uint32_t>(101 + i);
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
    EXPECT_TRUE(find("row9")) << "the tenth row";
    EXPECT_FALSE(find("row10"));
  }
}

// Button for the highest of three tiers of check-ins.
constexpr const char* kHighestCheckIn = "m_pBtnBuy_2";

TEST_F(GuildTest, DailyTaskOpensTheCheckInTogetherWithTheHall) {
  constexpr int32_t kCheckIn = 12, kNoPart = -1;
  int32_t& requestedPartOfHall = g_guild.GHEnterFlag;
  requestedPartOfHall = kCheckIn;  // by a tap on the task
  receiveGuild(Leader);
  EXPECT_TRUE(find(kHighestCheckIn));
  EXPECT_EQ(requestedPartOfHall, kNoPart) << "at the player's next visit, the hall opens alone";
}

TEST_F(GuildTest, HighestCheckInNeedsVipLevelEight) {
  openPopup<CGHCheckinLayer>();
  g_player.vipLevel = 8;
  root()->updateScreens();
  EXPECT_TRUE(find(kHighestCheckIn));
  g_player.vipLevel = 7;
  root()->updateScreens();
  EXPECT_FALSE(find(kHighestCheckIn));
}

TEST_F(GuildTest, LateAdmissionDoesNotOpenTheHall) {
  receiveMembership(kNoGuild);
  Game::OpenInterface(Page::GuildList);
  GameNet::Request(21, GuildRequest::Join, 4).U32(kGuild).Send(GameNet::Wait::SpinnerAtOnce);
  Data::g_Loading = Data::WaitPhase::None;  // the player stops waiting for the reply
  Game::OpenInterface(Page::Heroes);

  // The guild accepts the player. These messages belong together.
  receiveMembership(kGuild);
  receive(21, JoinReply);
  receiveGuild(Ordinary);
  EXPECT_EQ(shownPage(), Page::Heroes);

  receiveGuild(Ordinary);
  EXPECT_EQ(shownPage(), Page::GuildHall) << "the data open the hall when the player asks for it later";
}

// The hall requests the guild's data for itself when it opens, when a day begins, and after the connection was lost.
TEST_F(GuildTest, PlayerCanLeaveTheHallWhileItRequestsNewData) {
  constexpr uint8_t kNewLevel = 3;
  root()->requestDataOfOpenScreens();
  EXPECT_FALSE(Data::isWaiting());
  Game::OpenInterface(Page::Heroes);
  receiveGuild(Leader, kNewLevel);
  EXPECT_EQ(g_united.level, kNewLevel);
  EXPECT_EQ(shownPage(), Page::Heroes) << "the data that the hall has requested must not open it";

  // The player leaves the hall and enters it again before its data arrive.
  Game::OpenInterface(Page::GuildHall);
  Game::OpenInterface(Page::Hub);
  openFromHub("OnMain_Union_Click");
  receiveGuild(Leader);  // replies to the hall's request
  run(1);
  receiveGuild(Leader);  // replies to the player's request
  EXPECT_EQ(shownPage(), Page::GuildHall);
}

// Popups also request new data for themselves, and the player can close them before the reply.
TEST_F(GuildTest, ClosedPopupStaysClosedWhenItsNewDataArrive) {
  const char* const partOfMemberList = "m_pTtfGHName";
  const char* const partOfShop = "m_ShopTips";
  const auto receiveEmptyList = [](uint8_t subId) { receive(21, subId, Body().zeros(8)); };
  for (const auto& [subId, partOfPopup] :
       {std::pair<uint8_t, const char*>{MemberList, partOfMemberList}, {ShopGoods, partOfShop}}) {
    receiveEmptyList(subId);
    ASSERT_TRUE(find(partOfPopup));
    root()->requestDataOfOpenScreens();
    root()->ClosePopups();
    receiveEmptyList(subId);
    EXPECT_FALSE(find(partOfPopup));
    receiveEmptyList(subId);
    EXPECT_TRUE(find(partOfPopup)) << "the data open the popup when the player asks for it again";
    root()->ClosePopups();
  }
}

// Buttons in the list of members.
constexpr const char* kManage = "m_pBtnManage";
constexpr const char* kTakeOverLeadership = "m_pBtnBecomeManage";

TEST_F(GuildTest, OnlyOfficersAndTheLeaderCanManageTheGuild) {
  receiveMembers(Leader, Ordinary);
  EXPECT_TRUE(find(kManage));

  receiveNewPost(kOtherRole, Leader);
  EXPECT_EQ(text("row0/m_pTtfPosition"), GameString(texts::leader));
  EXPECT_EQ(text("row1/m_pTtfPosition"), GameString(texts::ordinaryMember));
  EXPECT_FALSE(find(kManage));
  EXPECT_FALSE(find(kTakeOverLeadership)) << "the new leader is online";
  receiveMembers(Leader, Ordinary);
  EXPECT_TRUE(find(kManage)) << "the new list says that the player is the leader";
}

TEST_F(GuildTest, MembersCanReplaceALeaderWhoHasBeenAwayForSixDays) {
  constexpr int kSixDays = 6 * 24;  // hours
  const char* const leaveGuild = "m_pBtnQuit";
  receiveMembers(Ordinary, Leader, kSixDays - 1);
  EXPECT_FALSE(find(kTakeOverLeadership));
  receiveMembers(Ordinary, Leader, kSixDays);
  EXPECT_TRUE(find(kTakeOverLeadership));

  const auto areaOf = [](const char* button) { return find(button)->boundingBox(); };
  receiveMembers(Officer, Leader);
  const auto manageArea = areaOf(kManage), leaveArea = areaOf(leaveGuild);
  receiveMembers(Officer, Leader, kSixDays);
  EXPECT_TRUE(find(kTakeOverLeadership));
  EXPECT_EQ(areaOf(kManage), manageArea) << "the additional button must not move the others";
  EXPECT_EQ(areaOf(leaveGuild), leaveArea) << "the additional button must not move the others";
  EXPECT_THAT(text("row0/m_pTtfStatus"), testing::HasSubstr("6")) << "the leader has been away for six days";
}

TEST_F(GuildTest, ExpelledMemberIsSubtractedOnce) {
  receiveMembers(Leader, Ordinary);
  for (const char* message : {"first message", "repeated message"}) {
    receive(21, MemberExpelled, Body().u32(kOtherRole));
    EXPECT_EQ(g_united.members, 1) << message;
  }
}

TEST_F(GuildTest, PlayerGetsHisNewPostWithoutTheMemberList) {
  g_guild.SociatyMemberArray.clear();  // the player hasn't opened the list yet
  receiveGuild(Ordinary);
  receiveNewPost(kOwnRole, Officer);
  EXPECT_EQ(g_united.post, Officer);
  EXPECT_TRUE(wasTipShown(gameText(texts::newPost, Data::g_player.name, GameString(texts::officer))));

  receiveNewPost(kOwnRole, Leader);
  receiveNewPost(kOtherRole, Leader);
  EXPECT_EQ(g_united.post, Ordinary) << "a guild has only one leader, and now it is the other member";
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

// Parts of the popup for the guild's management.
constexpr const char* kRequiredPower = "m_pTtfCondition";
constexpr const char* kRaiseRequiredPower = "m_pBtnPlus";

TEST_F(GuildTest, PopupsKeepTheirStateUntilThePlayerLeavesTheGuild) {
  const auto countPopups = [] { return root()->popupNode()->children().size(); };
  const std::string chosenPower = "2000";  // one step above the present value
  receiveMembers(Leader, Ordinary);
  openPopup<CGHCheckinLayer>();
  openPopup<CGHManageLayer>();
  tap(kRaiseRequiredPower);
  EXPECT_EQ(text(kRequiredPower), chosenPower);
  openPopup<CGHMemberSetLayer>(kOtherRole);
  tap("m_pBtnSet3");
  EXPECT_TRUE(find(kConfirm)) << "the player must confirm the expulsion of a member";

  receiveGuildValues({.members = 2});
  receiveMembership(kGuild);
  tap(kConfirm);
  EXPECT_TRUE(hasSentRequest()) << "the confirmation box still knows whom to expel";
  skipPendingReplies();
  EXPECT_EQ(text(kRequiredPower), chosenPower);
  EXPECT_EQ(countPopups(), 3u);

  receiveMembership(kNoGuild);
  EXPECT_EQ(shownPage(), Page::Hub);
  EXPECT_EQ(countPopups(), 0u);
  EXPECT_TRUE(wasTipShown(texts::playerLeftGuild));
  receiveMembership(kNoGuild);
  EXPECT_EQ(shownPage(), Page::Hub) << "a repeated message changes nothing";
}

TEST_F(GuildTest, ManagementSavesOnlyWhatThePlayerHasChanged) {
  receiveMembers(Leader, Ordinary);
  openPopup<CGHManageLayer>();
  skipPendingReplies();
  receiveGuildValues({.requiredPower = 5000});  // another officer has changed it
  EXPECT_EQ(text(kRequiredPower), "5000");
  tap("m_pBtnOK");
  EXPECT_TRUE(hasSentNothing()) << "the player himself has changed nothing";

  tap(kRaiseRequiredPower);
  receiveGuildValues({.requiredPower = 3000});
  EXPECT_EQ(text(kRequiredPower), "6000") << "the player has chosen this value, which is one step above 5000";
  tap("m_pBtnOK");
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(GuildTest, ExerciseRoomChecksLevelPriceAndNumberOfExercises) {
  constexpr uint16_t kLevelLimit = 40;  // players need a lower level
  const char* const firstPartner = "m_pSpriteHead0";
  const char* const tickOfFirstPartner = "m_pSpriteRight0";
  openPopup<CGHExerciseRoomLayer>();
  g_united.exerciseLevel = -1;
  tap(firstPartner);
  EXPECT_FALSE(wasTipShown(texts::noExerciseRoom)) << "level 0 means that there is no room, but -1 is invalid";
  g_united.exerciseLevel = 1;
  tap(firstPartner);
  EXPECT_TRUE(hasSentNothing());
  EXPECT_TRUE(wasTipShown(gameText(texts::levelTooHighForRoom, kPlayerLevel)));
  g_player.level = kLevelLimit - 1;
  g_player.ingots = 3;
  tap(firstPartner);
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));

  g_player.ingots = 100;
  tap(firstPartner);
  EXPECT_TRUE(find(tickOfFirstPartner));
  root()->updateScreens();
  tap("m_pBtnExcercise");
  EXPECT_TRUE(hasSentRequest());
  constexpr uint8_t kExercisesToday = 3, kGainedLevels = 0;
  constexpr uint32_t kGainedExperience = 3000;
  receive(21, ExerciseResult, Body().u8(kExercisesToday).u32(kGainedExperience).u8(kGainedLevels));
  skipPendingReplies();
  EXPECT_FALSE(find(tickOfFirstPartner)) << "the player chooses a partner for each exercise";
  tap(firstPartner);
  EXPECT_TRUE(wasTipShown(texts::noExercisesLeft));
}

TEST_F(GuildTest, ExerciseRoomWarnsIfItsNextLevelIsUselessForThePlayer) {
  constexpr uint16_t kLowLevel = 20, kLimitOfNextLevel = 55;
  openPopup<CGHExerciseRoomLayer>();
  const auto colourOfLimitFor = [](uint16_t playerLevel) {
    g_player.level = playerLevel;
    root()->updateScreens();
    return dynamic_cast<engine::Label&>(*find("teaches")).color();
  };
  const auto usualColour = colourOfLimitFor(kLowLevel);
  EXPECT_EQ(colourOfLimitFor(kLimitOfNextLevel - 1), usualColour);
  EXPECT_NE(colourOfLimitFor(kLimitOfNextLevel), usualColour);
}

TEST_F(GuildTest, OpenShopRequestsNewGoodsAtMidnight) {
  const auto receiveGoods = [](uint16_t stock) {
    constexpr uint8_t kOffers = 1, kItemKind = 0, kPaidWithContribution = 12;
    constexpr uint16_t kOfferNumber = 1, kItemId = 500, kPrice = 10;
    Body goods;
    goods.u8(kOffers).u16(kOfferNumber).zeros(1).u8(kItemKind).u16(kItemId).zeros(2).u16(stock);
    receive(21, ShopGoods, goods.u8(kPaidWithContribution).u32(kPrice).zeros(1));
    skipPendingReplies();
  };
  const auto isForGoods = [](const auto& request) { return request.mainId == 21 && request.subId == ShopGoods; };
  const auto areGoodsRequested = [&] { return std::ranges::any_of(Data::g_pendingRequests, isForGoods); };
  NewDay::receiveTasksWithoutProgress();  // belongs to the login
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

// A player who looks at the first chapter of the guild's dungeon. Other members have wounded its boss.
class GuildDungeonTest : public GuildTest {
 protected:
  static constexpr uint32_t kChapter = 1;
  static constexpr uint32_t kFullLife = 300000, kWoundedBoss = kFullLife - 60000, kDeadBoss = 0;  // life of the boss
  static constexpr uint32_t kRecoveryTime = 86400 + 3600 + 60 + 1;                                // seconds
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
    const uint32_t highestOpenChapter = chapter;
    receive(21, ChapterState, Body().u32(highestOpenChapter).u32(chapter).u32(life).u32(recoveryTime));
  }
};

TEST_F(GuildDungeonTest, PopupShowsDamageAndRecoveryTimeOfTheBoss) {
  EXPECT_EQ(text("m_pProgressNum"), "60000/300000");
  EXPECT_EQ(text("m_pRemainCount"), "2") << "the player can fight the boss twice a day";
  EXPECT_EQ(text("m_pleftTime"), gameText(texts::bossRecoversIn, "1:01:01:01"));
  sleep(1);
  run(1.1f);
  EXPECT_EQ(text("m_pleftTime"), gameText(texts::bossRecoversIn, "1:01:01:00"));
  receiveBoss(1000, 3599);
  EXPECT_EQ(text("m_pleftTime"), gameText(texts::bossRecoversIn, "00:59:59"));

  constexpr uint32_t kLifeOfNextBoss = 500000, kNoRecovery = 0, kNextChapter = 2;
  constexpr engine::Point kNextChapterButton{200, 650};
  receiveBoss(kLifeOfNextBoss, kNoRecovery, kNextChapter);
  tap(kNextChapterButton);
  EXPECT_EQ(text("m_pProgressNum"), "0/500000") << "the chapter has opened while the popup was open";
  EXPECT_FALSE(find("m_pleftTime"));
}

TEST_F(GuildDungeonTest, FightNeedsALivingBossAndAChapterOfTheStory) {
  const auto canFight = [] {
    tap("m_pBtnBattle");
    const bool isFightRequested = hasSentRequest();
    skipPendingReplies();
    return isFightRequested;
  };
  uint8_t& chapterOfStory = g_player.highestOpenChapter;
  chapterOfStory = 0;
  EXPECT_FALSE(canFight());
  chapterOfStory = 1;
  EXPECT_TRUE(canFight());

  constexpr uint32_t kDamage = 12345, kSilver = 2000, kContribution = 20;
  const uint32_t totalDamage = kDamage;
  Body result;
  result.u32(kChapter).u32(kDeadBoss).u32(kDamage).u32(totalDamage).u32(kSilver).u32(kContribution);
  receive(21, FightResult, result);
  EXPECT_THAT(text("m_lbProgress"), testing::HasSubstr("4.12%")) << "the player's part of the boss's full life";
  skipPendingReplies();
  tap("mBtnSure");
  EXPECT_FALSE(canFight());
  EXPECT_TRUE(wasTipShown(texts::bossIsDefeated));

  g_united.post = Officer;
  tap("m_pBtnBattle");
  EXPECT_TRUE(find("mBtnReset")) << "officers can heal the boss";
}

// Healing a wounded boss undoes the damage of all members, and its button is next to the one for the fight.
TEST_F(GuildDungeonTest, OfficerConfirmsBeforeHealingAWoundedBoss) {
  const auto healBoss = [] {
    tap("m_pBtnBattle");
    tap("mBtnReset");
  };
  g_united.post = Officer;
  receiveBoss(kWoundedBoss);
  healBoss();
  EXPECT_FALSE(hasSentRequest());
  tap(kConfirm);
  EXPECT_TRUE(hasSentRequest());
  skipPendingReplies();

  receiveBoss(kDeadBoss);
  healBoss();
  EXPECT_TRUE(hasSentRequest()) << "healing a dead boss needs no confirmation";
  skipPendingReplies();

  receiveBoss(kWoundedBoss);
  healBoss();
  ASSERT_TRUE(find(kConfirm));
  receiveBoss(kDeadBoss);
  run(0.1f);
  EXPECT_FALSE(find(kConfirm)) << "the box closes when another member kills the boss";
}

}  // namespace
}  // namespace Halvorn
