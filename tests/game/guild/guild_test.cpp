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

TEST_F(GuildTest, HallShowsTheGuildsValuesAfterEachChange) {
  const char* const experience = "m_pExp";
  ASSERT_EQ(shownPage(), Page::GuildHall);
  EXPECT_EQ(text(experience), "300/600") << "level 2 needs 600 points";
  EXPECT_EQ(text("m_pMemberNum"), "3/10") << "a guild of level 1 can have ten members";

  receiveGuildValues({.members = 4, .level = 2, .experience = 750, .requiredPower = 0});
  EXPECT_EQ(text(experience), "750/1500") << "level 3 needs 1500 points";
  EXPECT_EQ(text("m_pContribution"), std::to_string(kNewFund)) << "in spite of its name, this label shows the fund";
}

TEST_F(GuildTest, HallShowsTheLongestNoticeAndTheHighestLevel) {
  constexpr uint8_t kHighestLevel = 10;
  const std::string longestNotice(128, 'x');
  receiveGuild(Leader, kHighestLevel, longestNotice);
  EXPECT_EQ(text("m_pTipsContent"), longestNotice) << "a notice that fills its field has no zero at the end";
  const auto* experienceBar = dynamic_cast<engine::ProgressBar*>(find("m_pCurExp"));
  ASSERT_TRUE(experienceBar);
  EXPECT_EQ(experienceBar->percent(), 100) << "the bar is full, because no further level follows";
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
    EXPECT_TRUE(find("row9")) << "rows are numbered from 0, so this is the tenth guild";
    EXPECT_FALSE(find("row10"));
  }
}

// Button for the highest of the three tiers of check-ins, the members' daily donations.
constexpr const char* kHighestCheckIn = "m_pBtnBuy_2";

TEST_F(GuildTest, DailyTaskOpensTheCheckInTogetherWithTheHall) {
  constexpr int32_t kCheckIn = 12, kNoPart = -1;
  int32_t& partThatOpensWithHall = g_guild.GHEnterFlag;
  partThatOpensWithHall = kCheckIn;  // set by a tap on the task
  receiveGuild(Leader);
  EXPECT_TRUE(find(kHighestCheckIn));
  EXPECT_EQ(partThatOpensWithHall, kNoPart) << "at the player's next visit, only the hall opens";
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
  forgetRequest();  // the player stops waiting for the reply
  Game::OpenInterface(Page::Heroes);

  // The server sends these three messages when the guild accepts the player.
  receiveMembership(kGuild);
  receive(message::JoinGuild);
  receiveGuild(Ordinary);
  EXPECT_EQ(shownPage(), Page::Heroes) << "the player does something else now";

  receiveGuild(Ordinary);
  EXPECT_EQ(shownPage(), Page::GuildHall) << "the player asks for these data later, and they open the hall";
}

// The hall requests the guild's data for itself when it opens, when a day begins, and after the connection was lost.
// The player needn't wait for this reply, so he can leave the hall before.
TEST_F(GuildTest, OnlyDataThatThePlayerHasRequestedOpenTheHall) {
  constexpr uint8_t kNewLevel = 3;
  root()->requestDataOfOpenScreens();
  EXPECT_FALSE(Data::isWaiting());
  Game::OpenInterface(Page::Heroes);
  receiveGuild(Leader, kNewLevel);
  EXPECT_EQ(g_united.level, kNewLevel);
  EXPECT_EQ(shownPage(), Page::Heroes) << "the hall has requested these data for itself";

  // The player leaves the hall and enters it again before its data arrive.
  Game::OpenInterface(Page::GuildHall);
  Game::OpenInterface(Page::Hub);
  openFromHub("OnMain_Union_Click");
  receiveGuild(Leader);  // reply to the hall's request
  run(1);
  receiveGuild(Leader);  // reply to the player's request
  EXPECT_EQ(shownPage(), Page::GuildHall);
}

// An open popup also requests new data for itself, and the player can close the popup before the reply.
TEST_F(GuildTest, ClosedPopupStaysClosedWhenItsNewDataArrive) {
  struct Popup {
    peer::MessageId data;  // opens the popup, unless the popup has requested it
    const char* part;      // node of the popup
  };
  const auto receiveEmptyList = [](peer::MessageId id) { receive(id, Body().zeros(8)); };
  for (const Popup& popup :
       {Popup{message::ListMembers, "m_pTtfGHName"}, Popup{message::ViewGuildShop, "m_ShopTips"}}) {
    SCOPED_TRACE(popup.part);
    receiveEmptyList(popup.data);
    ASSERT_TRUE(find(popup.part));
    root()->requestDataOfOpenScreens();
    root()->ClosePopups();
    receiveEmptyList(popup.data);
    EXPECT_FALSE(find(popup.part)) << "the closed popup has requested these data";
    receiveEmptyList(popup.data);
    EXPECT_TRUE(find(popup.part)) << "these data are a reply to the player, who opens the popup again";
    root()->ClosePopups();
  }
}

// Buttons in the list of members.
constexpr const char* kManage = "m_pBtnManage";
constexpr const char* kTakeOverLeadership = "m_pBtnBecomeManage";

TEST_F(GuildTest, OnlyOfficersAndTheLeaderCanManageTheGuild) {
  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  EXPECT_TRUE(find(kManage));

  receiveNewPost(kOtherRole, Leader);
  EXPECT_EQ(text("row0/m_pTtfPosition"), GameString(texts::leader));
  EXPECT_EQ(text("row1/m_pTtfPosition"), GameString(texts::ordinaryMember)) << "a guild has only one leader";
  EXPECT_FALSE(find(kManage));
  EXPECT_FALSE(find(kTakeOverLeadership)) << "the new leader is online";
  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  EXPECT_TRUE(find(kManage)) << "the new list says that the player is the leader";
}

TEST_F(GuildTest, MembersCanReplaceALeaderWhoHasBeenAwayForSixDays) {
  constexpr int kSixDays = 6 * 24;  // hours
  const char* const leaveGuild = "m_pBtnQuit";
  receiveMembers({.ownPost = Ordinary, .otherPost = Leader, .otherHoursAway = kSixDays - 1});
  EXPECT_FALSE(find(kTakeOverLeadership));
  receiveMembers({.ownPost = Ordinary, .otherPost = Leader, .otherHoursAway = kSixDays});
  EXPECT_TRUE(find(kTakeOverLeadership));

  // An officer sees two buttons, and the button to take over the leadership appears between them.
  const auto areaOf = [](const char* button) { return find(button)->boundingBox(); };
  receiveMembers({.ownPost = Officer, .otherPost = Leader});
  const auto manageArea = areaOf(kManage), leaveArea = areaOf(leaveGuild);
  receiveMembers({.ownPost = Officer, .otherPost = Leader, .otherHoursAway = kSixDays});
  EXPECT_TRUE(find(kTakeOverLeadership));
  EXPECT_EQ(areaOf(kManage), manageArea) << "the additional button must not move the others";
  EXPECT_EQ(areaOf(leaveGuild), leaveArea) << "the additional button must not move the others";
  EXPECT_THAT(text("row0/m_pTtfStatus"), testing::HasSubstr("6")) << "the leader has been away for six days";
}

TEST_F(GuildTest, RepeatedExpulsionOfAMemberCountsOnce) {
  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  for (const char* attempt : {"first message", "repeated message"}) {
    receive(message::ExpelMember, Body().u32(kOtherRole));
    EXPECT_EQ(g_united.members, 1) << "only the player is left after the " << attempt;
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
    int power, nextHigher, nextLower;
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
    EXPECT_EQ(nextHigherPower(c.power), c.nextHigher) << "above " << c.power;
    EXPECT_EQ(nextLowerPower(c.power), c.nextLower) << "below " << c.power;
  }
}

// Parts of the popup for the guild's management.
constexpr const char* kRequiredPower = "m_pTtfCondition";
constexpr const char* kRaiseRequiredPower = "m_pBtnPlus";
constexpr const char* kSaveChanges = "m_pBtnOK";

TEST_F(GuildTest, PopupsKeepTheirStateUntilThePlayerLeavesTheGuild) {
  const char* const expelMember = "m_pBtnSet3";
  const auto countPopups = [] { return root()->popupNode()->children().size(); };
  const std::string chosenPower = "2000";  // one step above the present value
  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  openPopup<CGHCheckinLayer>();
  openPopup<CGHManageLayer>();
  tap(kRaiseRequiredPower);
  EXPECT_EQ(text(kRequiredPower), chosenPower);
  openPopup<CGHMemberSetLayer>(kOtherRole);
  tap(expelMember);
  EXPECT_TRUE(find(kYesButton)) << "the player must confirm the expulsion of a member";

  // The game refreshes all popups after each message.
  receiveGuildValues({.members = 2});
  receiveMembership(kGuild);
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest()) << "the confirmation box still expels the member";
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
  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  openPopup<CGHManageLayer>();
  skipPendingReplies();
  receiveGuildValues({.requiredPower = 5000});  // an officer has changed the value
  EXPECT_EQ(text(kRequiredPower), "5000");
  tap(kSaveChanges);
  EXPECT_TRUE(hasSentNothing()) << "the player himself has changed nothing";

  tap(kRaiseRequiredPower);
  receiveGuildValues({.requiredPower = 3000});
  EXPECT_EQ(text(kRequiredPower), "6000") << "the player has chosen this value, which is one step above 5000";
  tap(kSaveChanges);
  EXPECT_TRUE(hasSentRequest());
}

// In the exercise room, the player trains with a partner to get experience.
TEST_F(GuildTest, ExerciseRoomChecksLevelPriceAndNumberOfExercises) {
  constexpr uint16_t kLevelLimit = 40;  // players need a lower level
  constexpr uint32_t kTooFewIngots = 3, kEnoughIngots = 100;
  const char* const firstPartner = "m_pSpriteHead0";
  const char* const tickOfFirstPartner = "m_pSpriteRight0";
  openPopup<CGHExerciseRoomLayer>();
  g_united.exerciseLevel = -1;
  tap(firstPartner);
  EXPECT_FALSE(wasTipShown(texts::noExerciseRoom)) << "partners ignore taps while the room's level is invalid";
  g_united.exerciseLevel = 1;
  tap(firstPartner);
  EXPECT_TRUE(hasSentNothing());
  EXPECT_TRUE(wasTipShown(gameText(texts::levelTooHighForRoom, kPlayerLevel)));
  g_player.level = kLevelLimit - 1;
  g_player.ingots = kTooFewIngots;
  tap(firstPartner);
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));

  g_player.ingots = kEnoughIngots;
  tap(firstPartner);
  EXPECT_TRUE(find(tickOfFirstPartner));
  root()->updateScreens();  // a refresh keeps the choice
  tap("m_pBtnExcercise");
  EXPECT_TRUE(hasSentRequest());
  constexpr uint8_t kAllExercisesOfToday = 3, kGainedLevels = 0;
  constexpr uint32_t kGainedExperience = 3000;
  receive(message::Exercise, Body().u8(kAllExercisesOfToday).u32(kGainedExperience).u8(kGainedLevels));
  skipPendingReplies();
  EXPECT_FALSE(find(tickOfFirstPartner)) << "the player chooses a partner for each exercise";
  tap(firstPartner);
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
  EXPECT_NE(colourOfLimitFor(kLimitOfNextLevel), usualColour);
}

TEST_F(GuildTest, OpenShopRequestsNewGoodsAtMidnight) {
  const auto receiveGoods = [](uint16_t stock) {
    constexpr uint8_t kOffers = 1, kItemKind = 0, kPaidWithContribution = 12;
    constexpr uint16_t kOfferNumber = 1, kItemId = 500, kPrice = 10;
    Body goods;
    goods.u8(kOffers).u16(kOfferNumber).zeros(1).u8(kItemKind).u16(kItemId).zeros(2).u16(stock);
    receive(message::ViewGuildShop, goods.u8(kPaidWithContribution).u32(kPrice).zeros(1));
    skipPendingReplies();
  };
  const auto areGoodsRequested = [] {
    return std::ranges::any_of(Data::g_pendingRequests, [](const Data::PendingRequest& request) {
      return peer::MessageId(request.mainId, request.subId) == message::ViewGuildShop;
    });
  };
  NewDay::receiveTasksWithoutProgress();  // the server sends the daily tasks at each login
  receiveGoods(4);
  EXPECT_FALSE(areGoodsRequested());
  NewDay::begin();
  EXPECT_TRUE(areGoodsRequested());
  receiveGoods(5);
  EXPECT_EQ(text("row0/m_pGoods0/m_PNum"), gameText(texts::goodsLeft, 5));
  tap("m_pBtnShopClose");
  EXPECT_FALSE(find("row0")) << "the new goods must not open a second popup behind the first one";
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
  // Passes the new state of a chapter's boss to the game. The message also says that this chapter is the highest open
  // one, so it opens a chapter that was closed before.
  static void receiveBoss(uint32_t life, uint32_t recoveryTime = kRecoveryTime, uint32_t chapter = kChapter) {
    const uint32_t highestOpenChapter = chapter;
    receive(message::GuildBossUpdate, Body().u32(highestOpenChapter).u32(chapter).u32(life).u32(recoveryTime));
  }
};

TEST_F(GuildDungeonTest, PopupShowsDamageAndRecoveryOfTheBossAndThenTheNextChapter) {
  const char *damage = "m_pProgressNum", *recoveryTime = "m_pleftTime";
  EXPECT_EQ(text(damage), "60000/300000");
  EXPECT_EQ(text("m_pRemainCount"), "2") << "the player can fight the boss twice a day";
  EXPECT_EQ(text(recoveryTime), gameText(texts::bossRecoversIn, "1:01:01:01"));
  sleep(1);
  run(1.1f);
  EXPECT_EQ(text(recoveryTime), gameText(texts::bossRecoversIn, "1:01:01:00"));
  receiveBoss(1000, kHour - 1);
  EXPECT_EQ(text(recoveryTime), gameText(texts::bossRecoversIn, "00:59:59")) << "the last day needs no number of days";

  constexpr uint32_t kLifeOfNextBoss = 500000, kNoRecovery = 0, kNextChapter = 2;
  constexpr engine::Point kNextChapterButton{200, 650};
  receiveBoss(kLifeOfNextBoss, kNoRecovery, kNextChapter);
  tap(kNextChapterButton);
  EXPECT_EQ(text(damage), "0/500000") << "the chapter has opened while the popup was open";
  EXPECT_FALSE(find(recoveryTime)) << "nobody has attacked the new boss yet";
}

TEST_F(GuildDungeonTest, FightNeedsALivingBossAndAChapterOfTheStory) {
  const auto requestsFight = [] {
    tap(kFightBoss);
    const bool isFightRequested = hasSentRequest();
    skipPendingReplies();
    return isFightRequested;
  };
  uint8_t& chapterOfStory = g_player.highestOpenChapter;
  chapterOfStory = 0;
  EXPECT_FALSE(requestsFight()) << "members need the first chapter of the story";
  chapterOfStory = 1;
  EXPECT_TRUE(requestsFight());

  constexpr uint32_t kDamage = 12345, kSilver = 2000, kContribution = 20;
  const uint32_t totalDamage = kDamage;
  Body result;
  result.u32(kChapter).u32(kDeadBoss).u32(kDamage).u32(totalDamage).u32(kSilver).u32(kContribution);
  receive(message::AttackGuildBoss, result);
  EXPECT_THAT(text("m_lbProgress"), testing::HasSubstr("4.12%")) << "the damage as a part of the boss's full life";
  skipPendingReplies();
  tap("mBtnSure");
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
  EXPECT_FALSE(hasSentRequest());
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
  skipPendingReplies();

  receiveBoss(kDeadBoss);
  healBoss();
  EXPECT_TRUE(hasSentRequest()) << "healing a dead boss needs no confirmation";
  skipPendingReplies();

  receiveBoss(kWoundedBoss);
  healBoss();
  ASSERT_TRUE(find(kYesButton));
  receiveBoss(kDeadBoss);
  run(0.1f);
  EXPECT_FALSE(find(kYesButton)) << "the box closes when another member kills the boss";
}

}  // namespace
}  // namespace Halvorn
