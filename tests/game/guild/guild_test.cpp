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

namespace texts {
constexpr uint32_t notEnoughIngots = 434, playerLeftGuild = 839, ordinaryMember = 848, officer = 849, leader = 850,
                   newPost = 860, goodsLeft = 866, bossRecoversIn = 893, bossIsDefeated = 901, noExerciseRoom = 1373,
                   levelTooHighForRoom = 1374, noExercisesLeft = 1375;
}

// --- The hall ---

// At first, the guild has level 1, 300 points of experience and three members.
TEST_F(GuildTest, HallShowsTheGuildsValuesAfterEachChange) {
  const char *experience = "m_pExp", *members = "m_pMemberNum", *fund = "m_pContribution";
  ASSERT_EQ(shownPage(), Page::GuildHall);
  EXPECT_EQ(text(experience), "300/600") << "level 2 needs 600 points";
  EXPECT_EQ(text(members), "3/10") << "a guild of level 1 can have ten members";

  receiveGuildValues({.level = 2, .experience = 750, .fund = 700});
  EXPECT_EQ(text(experience), "750/1500") << "level 3 needs 1500 points";
  EXPECT_EQ(text(fund), "700");
}

TEST_F(GuildTest, HallShowsTheLongestNoticeThatTheServerCanSend) {
  constexpr uint8_t kLevel = 1;
  const char* const shownNotice = "m_pTipsContent";
  const std::string longestNotice(128, 'x');  // the server's message has 128 bytes for it
  receiveGuild(Leader, kLevel, longestNotice);
  EXPECT_EQ(text(shownNotice), longestNotice) << "the game must not expect a zero at the end of the notice";
}

TEST_F(GuildTest, ExperienceBarIsFullAtTheHighestLevel) {
  constexpr uint8_t kHighestLevel = 10;
  receiveGuild(Leader, kHighestLevel);
  const auto* experienceBar = dynamic_cast<engine::ProgressBar*>(find("m_pCurExp"));
  ASSERT_TRUE(experienceBar);
  EXPECT_EQ(experienceBar->percent(), 100);
}

class GuildRankingTest : public GuildTest {
 protected:
  // Scrolls to the end of the open ranking, and returns the number of its last row.
  static int countShownGuilds() {
    skipPendingReplies();
    for (int i = 0; i < 4; ++i) {
      drag({240, 200}, {240, 700});
      run(1);
    }
    int row = static_cast<int>(g_guild.SociatyRankArray.size());
    while (row > 0 && !find(formatText("row%d", row - 1))) {
      --row;
    }
    return row;
  }
};

TEST_F(GuildRankingTest, RankingsShowOnlyTheTenBestGuilds) {
  g_guild.SociatyRankArray.resize(12);  // guilds in the server's ranking
  Game::OpenInterface(Page::GuildRanks);
  EXPECT_EQ(countShownGuilds(), 10) << "on the page with the ranking of guilds";
  openPopup<CRankLayer>(CRankLayer::Guilds);
  EXPECT_EQ(countShownGuilds(), 10) << "in the popup with all rankings";
}

// A check-in is a member's daily donation to the guild.
TEST_F(GuildTest, DailyTaskOpensTheCheckInTogetherWithTheHall) {
  constexpr int32_t kCheckIn = 12;  // index of the daily task
  g_guild.GHEnterFlag = kCheckIn;   // set by a tap on the task
  receiveGuild();
  EXPECT_TRUE(findOpenScreen<CGHCheckinLayer>());

  root()->ClosePopups();
  receiveGuild();
  EXPECT_FALSE(findOpenScreen<CGHCheckinLayer>()) << "at the player's next visit, only the hall must open";
}

// Button for the highest of the three tiers of check-ins.
constexpr const char* kHighestCheckIn = "m_pBtnBuy_2";

TEST_F(GuildTest, HighestCheckInNeedsVipLevelEight) {
  openPopup<CGHCheckinLayer>();
  g_player.vipLevel = 8;
  root()->updateScreens();
  EXPECT_TRUE(find(kHighestCheckIn));

  g_player.vipLevel = 7;
  root()->updateScreens();
  EXPECT_FALSE(find(kHighestCheckIn));
}

// --- Data that arrive late ---

class LateGuildDataTest : public GuildTest {
 protected:
  // Opens the hub and taps the button of the guild. The guild hall opens when the server has replied.
  static void returnToHubAndRequestHall() {
    Game::OpenInterface(Page::Hub);
    openFromHub("OnMain_Union_Click");
  }
  static void askForAdmission() {
    receiveMembership(kNoGuild);
    Game::OpenInterface(Page::GuildList);
    makeRequest(message::JoinGuild, sizeof kGuild).U32(kGuild).Send(GameNet::Wait::SpinnerAtOnce);
  }
  static void receiveAdmission() {
    receiveMembership(kGuild);
    receive(message::JoinGuild);
    receiveGuild(Ordinary);
  }
};

// After an admission, the server sends the guild's data, which usually open the hall.
TEST_F(LateGuildDataTest, LateAdmissionDoesNotOpenTheHall) {
  askForAdmission();
  forgetRequest();  // the player stops waiting for the reply
  Game::OpenInterface(Page::Heroes);
  receiveAdmission();
  EXPECT_EQ(shownPage(), Page::Heroes) << "the hall must not disturb the player, who does something else now";

  returnToHubAndRequestHall();
  receiveGuild();
  EXPECT_EQ(shownPage(), Page::GuildHall) << "this time, the player waits for the hall";
}

// When a day begins, and after the connection was lost, the open hall requests the guild's new data.
TEST_F(LateGuildDataTest, ClosedHallStaysClosedWhenItsNewDataArrive) {
  constexpr uint8_t kNewLevel = 3;
  root()->requestDataOfOpenScreens();
  EXPECT_FALSE(Data::isWaiting()) << "the player can leave the hall before the reply";
  Game::OpenInterface(Page::Heroes);
  receiveGuild(Leader, kNewLevel);
  EXPECT_EQ(g_united.level, kNewLevel);
  EXPECT_EQ(shownPage(), Page::Heroes);
}

// The open hall requests new data with the same message as a player who wants to enter the hall.
TEST_F(LateGuildDataTest, PlayerCanEnterTheHallAgainBeforeItsNewDataHaveArrived) {
  root()->requestDataOfOpenScreens();
  returnToHubAndRequestHall();
  receiveGuild();  // the new data, which must not end the player's wait
  run(1);
  receiveGuild();  // the reply for which the player waits
  EXPECT_EQ(shownPage(), Page::GuildHall);
}

// --- The list of members ---

constexpr const char* kManage = "m_pBtnManage";
constexpr const char* kTakeOverLeadership = "m_pBtnBecomeManage";
constexpr int kSixDaysInHours = 6 * 24;

TEST_F(GuildTest, PostsAndButtonsInTheMemberListFollowEachChangeOfTheLeader) {
  const char *postOfOther = "row0/m_pTtfPosition", *postOfPlayer = "row1/m_pTtfPosition";
  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  EXPECT_TRUE(find(kManage)) << "the leader can manage the guild";

  receiveNewPost(kOtherRole, Leader);
  EXPECT_EQ(text(postOfOther), GameString(texts::leader));
  EXPECT_EQ(text(postOfPlayer), GameString(texts::ordinaryMember)) << "a guild has only one leader";
  EXPECT_FALSE(find(kManage)) << "the player is an ordinary member now";
  EXPECT_FALSE(find(kTakeOverLeadership)) << "nobody can replace the new leader, who is online";

  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  EXPECT_TRUE(find(kManage)) << "the new list says that the player is the leader again";
}

TEST_F(GuildTest, MembersCanReplaceALeaderWhoHasBeenAwayForSixDays) {
  const char* const statusOfLeader = "row0/m_pTtfStatus";
  receiveMembers({.ownPost = Ordinary, .otherPost = Leader, .otherHoursAway = kSixDaysInHours - 1});
  EXPECT_FALSE(find(kTakeOverLeadership));
  receiveMembers({.ownPost = Ordinary, .otherPost = Leader, .otherHoursAway = kSixDaysInHours});
  EXPECT_TRUE(find(kTakeOverLeadership));
  EXPECT_THAT(text(statusOfLeader), testing::HasSubstr("6")) << "the list must say for how many days he is away";
}

// An officer sees two buttons, and the button to take over the leadership appears between them.
TEST_F(GuildTest, ButtonToTakeOverTheLeadershipDoesNotMoveTheOthers) {
  const char* const leaveGuild = "m_pBtnQuit";
  const auto areaOf = [](const char* button) { return find(button)->boundingBox(); };
  receiveMembers({.ownPost = Officer, .otherPost = Leader});
  const auto manageArea = areaOf(kManage), leaveArea = areaOf(leaveGuild);
  receiveMembers({.ownPost = Officer, .otherPost = Leader, .otherHoursAway = kSixDaysInHours});
  EXPECT_TRUE(find(kTakeOverLeadership));
  EXPECT_EQ(areaOf(kManage), manageArea);
  EXPECT_EQ(areaOf(leaveGuild), leaveArea);
}

TEST_F(GuildTest, RepeatedExpulsionOfAMemberCountsOnce) {
  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  for (const char* attempt : {"first message", "repeated message"}) {
    receive(message::ExpelMember, Body().u32(kOtherRole));
    EXPECT_EQ(g_united.members, 1) << "only the player must be left after the " << attempt;
  }
}

TEST_F(GuildTest, PlayerGetsHisNewPostWithoutTheMemberList) {
  g_guild.SociatyMemberArray.clear();  // the player hasn't opened the list yet
  receiveGuild(Ordinary);
  receiveNewPost(kOwnRole, Officer);
  EXPECT_EQ(g_united.post, Officer);
  EXPECT_TRUE(wasTipShown(gameText(texts::newPost, Data::g_player.name, GameString(texts::officer))));
}

TEST_F(GuildTest, PlayerLosesTheLeadershipToAnotherMemberWithoutTheMemberList) {
  g_guild.SociatyMemberArray.clear();  // the player hasn't opened the list yet
  receiveNewPost(kOwnRole, Leader);
  receiveNewPost(kOtherRole, Leader);
  EXPECT_EQ(g_united.post, Ordinary) << "a guild has only one leader";
}

// --- The management ---

// The leader can change the combat power that new members need. The step depends only on the present power: 1000 up to
// 10000, 5000 up to 50000, 10000 up to 100000, and then 100000 up to the highest value of 2000000.
TEST_F(GuildTest, RequiredPowerChangesInLargerStepsForLargerValues) {
  struct Case {
    int power, nextHigher, nextLower;
  };
  for (const Case& c : {Case{.power = 0, .nextHigher = 1000, .nextLower = 0},
                        {.power = 500, .nextHigher = 1500, .nextLower = 0},
                        {.power = 9500, .nextHigher = 10500, .nextLower = 8500},
                        {.power = 10000, .nextHigher = 15000, .nextLower = 9000},
                        {.power = 10500, .nextHigher = 15500, .nextLower = 5500},
                        {.power = 50000, .nextHigher = 60000, .nextLower = 45000},
                        {.power = 100000, .nextHigher = 200000, .nextLower = 90000},
                        {.power = 1950000, .nextHigher = 2000000, .nextLower = 1850000},
                        {.power = 2000000, .nextHigher = 2000000, .nextLower = 1900000}}) {
    EXPECT_EQ(nextHigherPower(c.power), c.nextHigher) << "one step above a required power of " << c.power;
    EXPECT_EQ(nextLowerPower(c.power), c.nextLower) << "one step below a required power of " << c.power;
  }
}

// Parts of the popup for the management.
constexpr const char* kRequiredPower = "m_pTtfCondition";
constexpr const char* kRaiseRequiredPower = "m_pBtnPlus";
constexpr const char* kSaveChanges = "m_pBtnOK";

// The game refreshes all popups after each message.
TEST_F(GuildTest, RefreshKeepsTheRequiredPowerThatThePlayerHasChosen) {
  openPopup<CGHManageLayer>();
  tap(kRaiseRequiredPower);
  EXPECT_EQ(text(kRequiredPower), "2000") << "one step above the present value, 1000";
  receiveGuildValues({});
  EXPECT_EQ(text(kRequiredPower), "2000");
}

TEST_F(GuildTest, PlayerCanConfirmAnExpulsionAfterARefresh) {
  const char* const expelMember = "m_pBtnSet3";
  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  openPopup<CGHMemberSetLayer>(kOtherRole);
  tap(expelMember);
  EXPECT_TRUE(find(kYesButton)) << "the game must ask before it expels a member";
  receiveGuildValues({});  // the game refreshes all popups after each message
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(GuildTest, PopupsStayOpenUntilThePlayerLeavesTheGuild) {
  openPopup<CGHCheckinLayer>();
  openPopup<CGHManageLayer>();
  receiveMembership(kGuild);
  EXPECT_EQ(countPopups(), 2u) << "the player is still a member";

  receiveMembership(kNoGuild);
  EXPECT_EQ(shownPage(), Page::Hub);
  EXPECT_EQ(countPopups(), 0u);
  EXPECT_TRUE(wasTipShown(texts::playerLeftGuild));
  receiveMembership(kNoGuild);
  EXPECT_EQ(shownPage(), Page::Hub) << "a repeated message must not change anything";
}

TEST_F(GuildTest, ManagementSavesOnlyWhatThePlayerHasChanged) {
  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  openPopup<CGHManageLayer>();
  skipPendingReplies();
  receiveGuildValues({.requiredPower = 5000});  // an officer has changed the value
  EXPECT_EQ(text(kRequiredPower), "5000");
  tap(kSaveChanges);
  EXPECT_TRUE(hasSentNothing()) << "there is nothing to save, because the player himself has changed nothing";

  tap(kRaiseRequiredPower);  // from 5000 to 6000
  receiveGuildValues({.requiredPower = 3000});
  EXPECT_EQ(text(kRequiredPower), "6000")
      << "the player's choice must stay, although the officer has changed the value";
  tap(kSaveChanges);
  EXPECT_TRUE(hasSentRequest());
}

// --- The exercise room, where the player trains with a partner to get experience ---

constexpr uint16_t kLevelLimitOfRoom = 40;  // players need a lower level
constexpr const char* kFirstPartner = "m_pSpriteHead0";

TEST_F(GuildTest, ExerciseRoomRejectsPlayersOfLevel40AndAbove) {
  openPopup<CGHExerciseRoomLayer>();
  g_player.level = kLevelLimitOfRoom;
  tap(kFirstPartner);
  EXPECT_TRUE(hasSentNothing());
  EXPECT_TRUE(wasTipShown(gameText(texts::levelTooHighForRoom, kLevelLimitOfRoom)));
}

TEST_F(GuildTest, ExerciseCostsIngots) {
  constexpr uint32_t kTooFewIngots = 3;
  openPopup<CGHExerciseRoomLayer>();
  g_player.level = kLevelLimitOfRoom - 1;  // low enough for an exercise
  g_player.ingots = kTooFewIngots;
  tap(kFirstPartner);
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));
}

// Level 0 means that the guild has no exercise room yet. A tap on a partner then shows a tip that says so.
TEST_F(GuildTest, TapOnAPartnerDoesNothingIfTheLevelOfTheExerciseRoomIsInvalid) {
  constexpr int8_t kInvalidLevel = -1;
  openPopup<CGHExerciseRoomLayer>();
  g_united.exerciseLevel = kInvalidLevel;
  tap(kFirstPartner);
  EXPECT_FALSE(wasTipShown(texts::noExerciseRoom)) << "the game doesn't know whether the guild has a room";
}

TEST_F(GuildTest, PlayerExercisesWithAPartnerUntilNoExerciseIsLeftToday) {
  constexpr uint8_t kAllExercisesOfToday = 3, kGainedLevels = 0;
  constexpr uint32_t kGainedExperience = 3000;
  const char *tickOfFirstPartner = "m_pSpriteRight0", *exercise = "m_pBtnExcercise";
  g_player.level = kLevelLimitOfRoom - 1;  // low enough for an exercise
  g_united.exerciseLevel = 1;
  openPopup<CGHExerciseRoomLayer>();
  tap(kFirstPartner);
  EXPECT_TRUE(find(tickOfFirstPartner));
  root()->updateScreens();  // a refresh must keep the choice
  tap(exercise);
  EXPECT_TRUE(hasSentRequest());

  receive(message::Exercise, Body().u8(kAllExercisesOfToday).u32(kGainedExperience).u8(kGainedLevels));
  skipPendingReplies();
  EXPECT_FALSE(find(tickOfFirstPartner)) << "the player chooses a partner for each exercise";
  tap(kFirstPartner);
  EXPECT_TRUE(wasTipShown(texts::noExercisesLeft));
}

engine::Color colourOf(const char* label) { return dynamic_cast<engine::Label&>(*engine::findSeen(label)).color(); }

// Each level of the exercise room has a limit for the player's level. The room shows the limit of its next level, in
// red if the player has reached it.
TEST_F(GuildTest, ExerciseRoomWarnsIfItsNextLevelIsUselessForThePlayer) {
  constexpr uint16_t kLowLevel = 20, kLimitOfNextLevel = 55;
  const char* const shownLimit = "teaches";
  openPopup<CGHExerciseRoomLayer>();
  const auto colourOfLimitFor = [&](uint16_t playerLevel) {
    g_player.level = playerLevel;
    root()->updateScreens();
    return colourOf(shownLimit);
  };
  const auto usualColour = colourOfLimitFor(kLowLevel);
  EXPECT_EQ(colourOfLimitFor(kLimitOfNextLevel - 1), usualColour);
  EXPECT_NE(colourOfLimitFor(kLimitOfNextLevel), usualColour) << "the player has reached the limit";
}

// --- The shop ---

class GuildShopTest : public GuildTest {
 protected:
  void SetUp() override {
    GuildTest::SetUp();
    NewDay::receiveTasksWithoutProgress();  // the server sends this list at each login
  }
  // Simulates the server's list of goods, which has one offer. The game then opens the shop, unless the open shop has
  // requested the list for itself.
  static void receiveGoods(uint16_t stock = 4) {
    constexpr uint8_t kOffers = 1, kItemKind = 0, kPaidWithContribution = 12;
    constexpr uint16_t kOfferNumber = 1, kItemId = 500, kPrice = 10;
    Body goods;
    goods.u8(kOffers).u16(kOfferNumber).zeros(1).u8(kItemKind).u16(kItemId).zeros(2).u16(stock);
    receive(message::ViewGuildShop, goods.u8(kPaidWithContribution).u32(kPrice).zeros(1));
    skipPendingReplies();
  }
  static bool areGoodsRequested() { return countPendingRequests(message::ViewGuildShop) > 0; }
};

TEST_F(GuildShopTest, OpenShopRequestsNewGoodsAtMidnight) {
  constexpr uint16_t kYesterdaysStock = 4, kTodaysStock = 5;
  const char* const shownStock = "row0/m_pGoods0/m_PNum";
  receiveGoods(kYesterdaysStock);
  EXPECT_FALSE(areGoodsRequested()) << "the day hasn't changed yet";
  NewDay::begin();
  EXPECT_TRUE(areGoodsRequested());
  receiveGoods(kTodaysStock);
  EXPECT_EQ(text(shownStock), gameText(texts::goodsLeft, kTodaysStock)) << "the shop must show the new goods";
}

// Both popups open with their data. While they are open, they also request new data, as when a day begins.
TEST_F(GuildShopTest, ClosedPopupsStayClosedWhenTheirNewDataArrive) {
  const auto receiveData = [] {
    receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
    receiveGoods();
  };
  receiveData();
  ASSERT_EQ(countPopups(), 2u);

  root()->requestDataOfOpenScreens();
  root()->ClosePopups();
  receiveData();
  EXPECT_EQ(countPopups(), 0u);
  receiveData();
  EXPECT_EQ(countPopups(), 2u) << "these data aren't for open popups, so they must open the popups again";
}

TEST_F(GuildShopTest, NewGoodsDoNotOpenASecondShop) {
  const char *closeShop = "m_pBtnShopClose", *anyGoods = "row0";
  receiveGoods();
  NewDay::begin();  // the open shop requests new goods
  receiveGoods();
  tap(closeShop);
  EXPECT_FALSE(find(anyGoods)) << "there must not be another shop behind the closed one";
}

// --- The dungeon ---

// A player who looks at the first chapter of the guild's dungeon. All members fight its boss together, and others have
// wounded him already. He recovers some time after the first attack.
class GuildDungeonTest : public GuildTest {
 protected:
  static constexpr uint32_t kChapter = 1;
  static constexpr uint32_t kFullLife = 300000, kWoundedBoss = kFullLife - 60000, kDeadBoss = 0;  // life of the boss
  static constexpr uint32_t kDay = 86400, kHour = 3600, kMinute = 60;                             // seconds
  static constexpr uint32_t kRecoveryTime = kDay + kHour + kMinute + 1;
  static constexpr const char* kFightBoss = "m_pBtnBattle";
  static constexpr engine::Point kSecondChapterButton{200, 650};  // has no name
  static constexpr const char *kShownDamage = "m_pProgressNum", *kShownRecoveryTime = "m_pleftTime";

  void SetUp() override {
    GuildTest::SetUp();
    g_united.post = Ordinary;
    engine::setClock(1000);
    run(0.05f);
    constexpr uint32_t kChapters = 1, kChaptersWithOwnFights = 0;
    Body body;
    body.u32(kChapters).u32(kChapter).u32(kWoundedBoss).u32(kRecoveryTime).zeros(32).u32(kChaptersWithOwnFights);
    receive(message::ViewGuildDungeon, body);
    skipPendingReplies();
  }
  // Simulates the server's message with the new state of a chapter's boss. The message also says that this chapter is
  // the highest open one, so it opens a chapter that was closed before.
  static void receiveBoss(uint32_t life, uint32_t recoveryTime = kRecoveryTime, uint32_t chapter = kChapter) {
    const uint32_t highestOpenChapter = chapter;
    receive(message::GuildBossUpdate, Body().u32(highestOpenChapter).u32(chapter).u32(life).u32(recoveryTime));
  }
  static void letASecondPass() {
    sleep(1);
    run(1.1f);  // the clock stands still now, but the popup needs these frames to update its time
  }
  // Taps the button for the fight, and returns whether the game has requested one.
  static bool requestsFight() {
    tap(kFightBoss);
    const bool isFightRequested = hasSentRequest();
    skipPendingReplies();
    return isFightRequested;
  }
  // Fights the wounded boss, and simulates the result.
  static void fightBossDownToLife(uint32_t remainingLife) {
    constexpr uint32_t kSilver = 2000, kContribution = 20;
    const uint32_t damage = kWoundedBoss - remainingLife, totalDamage = damage;
    g_player.highestOpenChapter = 1;  // needed for a fight
    tap(kFightBoss);
    skipPendingReplies();
    Body result;
    result.u32(kChapter).u32(remainingLife).u32(damage).u32(totalDamage).u32(kSilver).u32(kContribution);
    receive(message::AttackGuildBoss, result);
    skipPendingReplies();
  }
  // Before a fight, a popup lets officers heal the boss instead.
  static void healBossAsOfficer() {
    g_united.post = Officer;
    tap(kFightBoss);
    tap("mBtnReset");
  }
};

TEST_F(GuildDungeonTest, PopupShowsTheStateOfTheBossAndTheFightsLeftToday) {
  EXPECT_EQ(text(kShownDamage), "60000/300000") << "others have wounded the boss";
  EXPECT_EQ(text("m_pRemainCount"), "2") << "the player can fight the boss twice a day";
}

// At first, the boss recovers in a day, an hour, a minute and a second.
TEST_F(GuildDungeonTest, PopupCountsDownUntilTheBossRecovers) {
  const auto expectRecoveryIn = [](const char* time) {
    EXPECT_EQ(text(kShownRecoveryTime), gameText(texts::bossRecoversIn, time));
  };
  expectRecoveryIn("1:01:01:01");
  letASecondPass();
  expectRecoveryIn("1:01:01:00");
  receiveBoss(kWoundedBoss, kHour - 1);
  expectRecoveryIn("00:59:59");  // the last day needs no number of days
}

TEST_F(GuildDungeonTest, OpenPopupCanShowTheBossOfAChapterThatHasJustOpened) {
  constexpr uint32_t kLifeOfSecondBoss = 500000, kNoRecovery = 0, kSecondChapter = 2;
  receiveBoss(kLifeOfSecondBoss, kNoRecovery, kSecondChapter);
  tap(kSecondChapterButton);
  EXPECT_EQ(text(kShownDamage), formatText("0/%d", kLifeOfSecondBoss));
  EXPECT_FALSE(find(kShownRecoveryTime)) << "nobody has attacked the new boss yet";
}

TEST_F(GuildDungeonTest, FightNeedsTheFirstChapterOfTheStory) {
  uint8_t& chapterOfStory = g_player.highestOpenChapter;
  chapterOfStory = 0;
  EXPECT_FALSE(requestsFight()) << "the first chapter is still closed";
  chapterOfStory = 1;
  EXPECT_TRUE(requestsFight());
}

TEST_F(GuildDungeonTest, ResultShowsThePlayersDamageInPercentOfTheBossesFullLife) {
  constexpr uint32_t kDamage = kFullLife / 8;
  const char* const damageInPercent = "m_lbProgress";
  fightBossDownToLife(kWoundedBoss - kDamage);
  EXPECT_THAT(text(damageInPercent), testing::HasSubstr("12.50%"));
}

TEST_F(GuildDungeonTest, PlayerCannotFightADeadBoss) {
  const char* const closeResult = "mBtnSure";
  fightBossDownToLife(0);
  tap(closeResult);
  EXPECT_FALSE(requestsFight());
  EXPECT_TRUE(wasTipShown(texts::bossIsDefeated));
}

TEST_F(GuildDungeonTest, OfficerConfirmsBeforeHealingAWoundedBoss) {
  receiveBoss(kWoundedBoss);
  healBossAsOfficer();
  EXPECT_FALSE(hasSentRequest()) << "the game must ask first, because the damage of all members would be undone";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(GuildDungeonTest, OfficerHealsADeadBossWithoutAQuestion) {
  receiveBoss(kDeadBoss);
  healBossAsOfficer();
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(GuildDungeonTest, QuestionAboutHealingClosesWhenAnotherMemberKillsTheBoss) {
  receiveBoss(kWoundedBoss);
  healBossAsOfficer();
  ASSERT_TRUE(find(kYesButton));
  receiveBoss(kDeadBoss);
  run(0.1f);
  EXPECT_FALSE(find(kYesButton));
}

}  // namespace
}  // namespace Halvorn
