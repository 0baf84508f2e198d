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

TEST_F(GuildTest, HallShowsTheGuildsValuesAfterEachChange) {
  const char *experience = "m_pExp", *members = "m_pMemberNum", *fund = "m_pContribution";
  ASSERT_EQ(shownPage(), Page::GuildHall);
  EXPECT_EQ(text(experience), "300/600") << "level 2 needs 600 points";
  EXPECT_EQ(text(members), "3/10") << "a guild of level 1 can have ten members";

  receiveGuildValues({.level = 2, .experience = 750, .fund = 700});
  EXPECT_EQ(text(experience), "750/1500") << "level 3 needs 1500 points";
  EXPECT_EQ(text(fund), "700");
}

TEST_F(GuildTest, HallShowsANoticeThatFillsItsWholeField) {
  constexpr uint8_t kLevel = 1;
  const std::string longestNotice(128, 'x');
  receiveGuild(Leader, kLevel, longestNotice);
  EXPECT_EQ(text("m_pTipsContent"), longestNotice) << "the game must not expect a zero at the end of the notice";
}

TEST_F(GuildTest, ExperienceBarIsFullAtTheHighestLevel) {
  constexpr uint8_t kHighestLevel = 10;
  receiveGuild(Leader, kHighestLevel);
  const auto* experienceBar = dynamic_cast<engine::ProgressBar*>(find("m_pCurExp"));
  ASSERT_TRUE(experienceBar);
  EXPECT_EQ(experienceBar->percent(), 100);
}

TEST_F(GuildTest, RankingsShowOnlyTheTenBestGuilds) {
  constexpr uint32_t kFirstGuildId = 101;
  auto& ranking = g_guild.SociatyRankArray;
  ranking.resize(12);
  for (uint32_t i = 0; i < ranking.size(); ++i) {
    ranking[i].id = kFirstGuildId + i;
  }

  const std::pair<const char*, std::function<void()>> screensWithRanking[] = {
      {"page with the ranking of guilds", [] { Game::OpenInterface(Page::GuildRanks); }},
      {"popup with all rankings", [] { openPopup<CRankLayer>(CRankLayer::Guilds); }}};
  const char *tenthGuild = "row9", *eleventhGuild = "row10";
  const auto scrollToTheEnd = [] {
    for (int i = 0; i < 4; ++i) {
      drag({240, 200}, {240, 700});
      run(1);
    }
  };
  for (const auto& [label, open] : screensWithRanking) {
    SCOPED_TRACE(label);
    open();
    skipPendingReplies();
    scrollToTheEnd();
    EXPECT_TRUE(find(tenthGuild));
    EXPECT_FALSE(find(eleventhGuild));
  }
}

// Button for the highest of the three tiers of check-ins, the members' daily donations.
constexpr const char* kHighestCheckIn = "m_pBtnBuy_2";

TEST_F(GuildTest, DailyTaskOpensTheCheckInTogetherWithTheHall) {
  constexpr int32_t kCheckIn = 12, kNoPart = -1;
  int32_t& partThatOpensWithHall = g_guild.GHEnterFlag;
  partThatOpensWithHall = kCheckIn;  // set by a tap on the task
  receiveGuild(Leader);
  EXPECT_TRUE(find(kHighestCheckIn)) << "the check-in must open with the hall";
  EXPECT_EQ(partThatOpensWithHall, kNoPart) << "at the player's next visit, only the hall must open";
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

// --- Data that arrive late ---

// Opens the hub and taps the button of the guild. The guild hall opens when the server has replied.
void returnToHubAndRequestHall() {
  Game::OpenInterface(Page::Hub);
  openFromHub("OnMain_Union_Click");
}

// After the server has accepted a player, it sends the guild's data, which usually open the hall.
TEST_F(GuildTest, LateAdmissionDoesNotOpenTheHall) {
  receiveMembership(kNoGuild);
  Game::OpenInterface(Page::GuildList);
  makeRequest(message::JoinGuild, sizeof kGuild).U32(kGuild).Send(GameNet::Wait::SpinnerAtOnce);
  forgetRequest();  // the player stops waiting for the reply
  Game::OpenInterface(Page::Heroes);

  receiveMembership(kGuild);
  receive(message::JoinGuild);
  receiveGuild(Ordinary);
  EXPECT_EQ(shownPage(), Page::Heroes) << "the hall must not disturb the player, who does something else now";

  returnToHubAndRequestHall();
  receiveGuild(Ordinary);
  EXPECT_EQ(shownPage(), Page::GuildHall) << "this time, the player waits for the hall";
}

// When a day begins, and after the connection was lost, the open hall requests the guild's data for itself.
TEST_F(GuildTest, DataThatTheHallHasRequestedForItselfDoNotOpenIt) {
  constexpr uint8_t kNewLevel = 3;
  root()->requestDataOfOpenScreens();
  EXPECT_FALSE(Data::isWaiting()) << "the player can leave the hall before the reply";
  Game::OpenInterface(Page::Heroes);
  receiveGuild(Leader, kNewLevel);
  EXPECT_EQ(g_united.level, kNewLevel);
  EXPECT_EQ(shownPage(), Page::Heroes);
}

TEST_F(GuildTest, PlayerCanEnterTheHallAgainBeforeItsOwnDataHaveArrived) {
  Game::OpenInterface(Page::GuildHall);  // the hall requests the guild's data for itself
  returnToHubAndRequestHall();
  receiveGuild(Leader);  // reply to the hall
  run(1);
  receiveGuild(Leader);  // reply to the player
  EXPECT_EQ(shownPage(), Page::GuildHall);
}

// An open popup also requests new data for itself, and the player can close the popup before the reply.
TEST_F(GuildTest, ClosedPopupStaysClosedWhenItsNewDataArrive) {
  struct Popup {
    peer::MessageId data;
    const char* part;  // node of the popup
  };
  const auto receiveEmptyList = [](peer::MessageId id) { receive(id, Body().zeros(8)); };
  for (const Popup& popup :
       {Popup{message::ListMembers, "m_pTtfGHName"}, Popup{message::ViewGuildShop, "m_ShopTips"}}) {
    SCOPED_TRACE(popup.part);
    makeRequest(popup.data).Send();
    receiveEmptyList(popup.data);
    ASSERT_TRUE(find(popup.part)) << "the player has requested these data to open the popup";

    root()->requestDataOfOpenScreens();
    root()->ClosePopups();
    receiveEmptyList(popup.data);
    EXPECT_FALSE(find(popup.part)) << "the popup has requested these data for itself";

    makeRequest(popup.data).Send();
    receiveEmptyList(popup.data);
    EXPECT_TRUE(find(popup.part)) << "the player has requested these data to open the popup again";
    root()->ClosePopups();
  }
}

// --- The list of members ---

constexpr const char* kManage = "m_pBtnManage";
constexpr const char* kTakeOverLeadership = "m_pBtnBecomeManage";
constexpr int kSixDays = 6 * 24;  // hours

TEST_F(GuildTest, PlayerCannotManageTheGuildAfterAnotherMemberHasBecomeLeader) {
  const char *postOfOther = "row0/m_pTtfPosition", *postOfPlayer = "row1/m_pTtfPosition";
  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  EXPECT_TRUE(find(kManage));

  receiveNewPost(kOtherRole, Leader);
  EXPECT_EQ(text(postOfOther), GameString(texts::leader));
  EXPECT_EQ(text(postOfPlayer), GameString(texts::ordinaryMember)) << "a guild has only one leader";
  EXPECT_FALSE(find(kManage));
  EXPECT_FALSE(find(kTakeOverLeadership)) << "nobody can replace the new leader, who is online";

  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  EXPECT_TRUE(find(kManage)) << "the new list says that the player is the leader again";
}

TEST_F(GuildTest, MembersCanReplaceALeaderWhoHasBeenAwayForSixDays) {
  receiveMembers({.ownPost = Ordinary, .otherPost = Leader, .otherHoursAway = kSixDays - 1});
  EXPECT_FALSE(find(kTakeOverLeadership));
  receiveMembers({.ownPost = Ordinary, .otherPost = Leader, .otherHoursAway = kSixDays});
  EXPECT_TRUE(find(kTakeOverLeadership));
  EXPECT_THAT(text("row0/m_pTtfStatus"), testing::HasSubstr("6")) << "the list must say for how many days he is away";
}

// An officer sees two buttons, and the button to take over the leadership appears between them.
TEST_F(GuildTest, ButtonToTakeOverTheLeadershipDoesNotMoveTheOthers) {
  const char* const leaveGuild = "m_pBtnQuit";
  const auto areaOf = [](const char* button) { return find(button)->boundingBox(); };
  receiveMembers({.ownPost = Officer, .otherPost = Leader});
  const auto manageArea = areaOf(kManage), leaveArea = areaOf(leaveGuild);
  receiveMembers({.ownPost = Officer, .otherPost = Leader, .otherHoursAway = kSixDays});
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

  receiveNewPost(kOwnRole, Leader);
  receiveNewPost(kOtherRole, Leader);
  EXPECT_EQ(g_united.post, Ordinary) << "a guild has only one leader, and now it is the other member";
}

// --- The management ---

// The combat power that new members need. The step is 1000 up to a power of 10000, 5000 up to 50000, 10000 up to
// 100000, and then 100000 up to the highest value of 2000000.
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
  receiveGuildValues({.members = 2});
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
  g_player.level = kLevelLimitOfRoom - 1;
  g_player.ingots = kTooFewIngots;
  tap(kFirstPartner);
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));
}

TEST_F(GuildTest, PartnersIgnoreTapsIfTheServerHasSentANegativeLevelOfTheExerciseRoom) {
  openPopup<CGHExerciseRoomLayer>();
  g_united.exerciseLevel = -1;
  tap(kFirstPartner);
  EXPECT_FALSE(wasTipShown(texts::noExerciseRoom));
}

TEST_F(GuildTest, PlayerExercisesWithAPartnerUntilNoExerciseIsLeftToday) {
  constexpr uint8_t kAllExercisesOfToday = 3, kGainedLevels = 0;
  constexpr uint32_t kGainedExperience = 3000;
  const char *tickOfFirstPartner = "m_pSpriteRight0", *exercise = "m_pBtnExcercise";
  g_player.level = kLevelLimitOfRoom - 1;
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

// Each level of the exercise room has a limit for the player's level. The room shows the limit of its next level, in
// red if the player has reached it.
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
  static void receiveGoods(uint16_t stock) {
    constexpr uint8_t kOffers = 1, kItemKind = 0, kPaidWithContribution = 12;
    constexpr uint16_t kOfferNumber = 1, kItemId = 500, kPrice = 10;
    Body goods;
    goods.u8(kOffers).u16(kOfferNumber).zeros(1).u8(kItemKind).u16(kItemId).zeros(2).u16(stock);
    receive(message::ViewGuildShop, goods.u8(kPaidWithContribution).u32(kPrice).zeros(1));
    skipPendingReplies();
  }
  static bool areGoodsRequested() {
    return std::ranges::any_of(Data::g_pendingRequests, [](const Data::PendingRequest& request) {
      return peer::MessageId(request.mainId, request.subId) == message::ViewGuildShop;
    });
  }
};

TEST_F(GuildShopTest, OpenShopRequestsNewGoodsAtMidnight) {
  const char* const stock = "row0/m_pGoods0/m_PNum";
  receiveGoods(4);
  EXPECT_FALSE(areGoodsRequested()) << "the day hasn't changed yet";
  NewDay::begin();
  EXPECT_TRUE(areGoodsRequested());
  receiveGoods(5);
  EXPECT_EQ(text(stock), gameText(texts::goodsLeft, 5)) << "the shop must show the new goods";
}

TEST_F(GuildShopTest, NewGoodsDoNotOpenASecondShop) {
  const char *closeShop = "m_pBtnShopClose", *anyGoods = "row0";
  receiveGoods(4);
  NewDay::begin();  // the open shop requests new goods
  receiveGoods(5);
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
};

TEST_F(GuildDungeonTest, PopupShowsTheStateOfTheBossAndTheFightsLeftToday) {
  EXPECT_EQ(text(kShownDamage), "60000/300000") << "others have wounded the boss";
  EXPECT_EQ(text("m_pRemainCount"), "2") << "the player can fight the boss twice a day";
}

// The time has days, hours, minutes and seconds.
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

TEST_F(GuildDungeonTest, NextChapterOpensWhileThePopupIsOpen) {
  constexpr uint32_t kLifeOfNextBoss = 500000, kNoRecovery = 0, kNextChapter = 2;
  constexpr engine::Point kNextChapterButton{200, 650};
  receiveBoss(kLifeOfNextBoss, kNoRecovery, kNextChapter);
  tap(kNextChapterButton);
  EXPECT_EQ(text(kShownDamage), "0/500000") << "the popup must show the new boss";
  EXPECT_FALSE(find(kShownRecoveryTime)) << "nobody has attacked the new boss yet";
}

TEST_F(GuildDungeonTest, FightNeedsTheFirstChapterOfTheStory) {
  uint8_t& chapterOfStory = g_player.highestOpenChapter;
  chapterOfStory = 0;
  EXPECT_FALSE(requestsFight()) << "the first chapter is still closed";
  chapterOfStory = 1;
  EXPECT_TRUE(requestsFight());
}

TEST_F(GuildDungeonTest, PlayerSeesHisDamageAndCannotFightTheDeadBossAgain) {
  constexpr uint32_t kDamage = 12360, kSilver = 2000, kContribution = 20;
  const char *damageInPercent = "m_lbProgress", *closeResult = "mBtnSure";
  g_player.highestOpenChapter = 1;  // needed for a fight
  tap(kFightBoss);
  skipPendingReplies();

  const uint32_t totalDamage = kDamage;
  Body result;
  result.u32(kChapter).u32(kDeadBoss).u32(kDamage).u32(totalDamage).u32(kSilver).u32(kContribution);
  receive(message::AttackGuildBoss, result);
  EXPECT_THAT(text(damageInPercent), testing::HasSubstr("4.12%")) << "12360 of the boss's full life, 300000";
  skipPendingReplies();
  tap(closeResult);
  EXPECT_FALSE(requestsFight());
  EXPECT_TRUE(wasTipShown(texts::bossIsDefeated));
}

// Healing a wounded boss undoes the damage of all members, and its button is next to the one for the fight.
TEST_F(GuildDungeonTest, OfficerConfirmsBeforeHealingAWoundedBoss) {
  const auto healBoss = [] {
    const char* const healInstead = "mBtnReset";
    tap(kFightBoss);
    EXPECT_TRUE(find(healInstead)) << "officers can choose between fighting and healing the boss";
    tap(healInstead);
  };
  g_united.post = Officer;
  receiveBoss(kWoundedBoss);
  healBoss();
  EXPECT_FALSE(hasSentRequest()) << "the game must ask first, because the damage of all members would be undone";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
  skipPendingReplies();

  receiveBoss(kDeadBoss);
  healBoss();
  EXPECT_TRUE(hasSentRequest()) << "no question is needed, because the boss is dead";
  skipPendingReplies();

  receiveBoss(kWoundedBoss);
  healBoss();
  ASSERT_TRUE(find(kYesButton));
  receiveBoss(kDeadBoss);
  run(0.1f);
  EXPECT_FALSE(find(kYesButton)) << "the question must close, because another member has killed the boss";
}

}  // namespace
}  // namespace Halvorn
