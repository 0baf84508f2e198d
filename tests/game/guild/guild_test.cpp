#include "Classes/GameLogic/State/Guild.h"
#include "Classes/Base/Popups.h"
#include "Classes/Extern/PaperColours.h"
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
    allowNextTap();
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

// A check-in is a member's daily donation to the guild. It is also one of his daily tasks.
TEST_F(GuildTest, HallOpensTheCheckInOnlyAfterATapOnItsDailyTask) {
  constexpr int32_t kCheckIn = 12;
  const auto tapDailyTask = [](int32_t task) { g_guild.GHEnterFlag = task; };
  const auto isCheckInOpen = [] { return findOpenScreen<CGHCheckinLayer>() != nullptr; };
  tapDailyTask(kCheckIn);
  enterHall();
  EXPECT_TRUE(isCheckInOpen());

  root()->ClosePopups();
  enterHall();
  EXPECT_FALSE(isCheckInOpen()) << "this time, the player hasn't tapped the task";
}

// A check-in is a member's daily donation to the guild. He can choose between three amounts.
TEST_F(GuildTest, LargestCheckInNeedsVipLevelEight) {
  const char* const donateLargestAmount = "m_pBtnBuy_2";
  openPopup<CGHCheckinLayer>();
  g_player.vipLevel = 8;
  root()->updateScreens();
  EXPECT_TRUE(find(donateLargestAmount));

  g_player.vipLevel = 7;
  root()->updateScreens();
  EXPECT_FALSE(find(donateLargestAmount));
}

// --- Data that arrive late ---

class LateGuildDataTest : public GuildTest {
 protected:
  // Opens the hub and taps the button of the guild. The guild hall opens when the server has replied.
  static void returnToHubAndRequestHall() {
    Game::OpenInterface(Page::Hub);
    openFromHub("OnMain_Union_Click");
  }
  static void askForAdmissionAndStopWaiting() {
    receiveMembership(kNoGuild);
    Game::OpenInterface(Page::GuildList);
    makeRequest(message::JoinGuild, sizeof kGuild).U32(kGuild).Send(GameNet::Wait::SpinnerAtOnce);
    forgetRequest();
  }
  static void receiveAdmissionAndGuild() {
    receiveMembership(kGuild);
    receive(message::JoinGuild);
    receiveGuild(Ordinary);
  }
};

// After an admission, the server sends the guild's data, which usually open the hall.
TEST_F(LateGuildDataTest, LateAdmissionDoesNotOpenTheHall) {
  askForAdmissionAndStopWaiting();
  Game::OpenInterface(Page::Heroes);
  receiveAdmissionAndGuild();
  EXPECT_EQ(shownPage(), Page::Heroes) << "the hall must not disturb the player, who does something else now";

  returnToHubAndRequestHall();
  receiveGuild();
  EXPECT_EQ(shownPage(), Page::GuildHall) << "this time, the player waits for the hall";
}

// When a day begins, and after the connection was lost, the open hall requests the guild's new data.
TEST_F(LateGuildDataTest, ClosedHallStaysClosedWhenItsNewDataArrive) {
  constexpr uint8_t kNewLevel = 3;
  letOpenScreensRequestNewData();
  EXPECT_FALSE(Data::isWaiting()) << "the player can leave the hall before the reply";
  Game::OpenInterface(Page::Heroes);
  receiveGuild(Leader, kNewLevel);
  EXPECT_EQ(g_united.level, kNewLevel);
  EXPECT_EQ(shownPage(), Page::Heroes);
}

// When a day begins, the hall requests new data. If the player leaves the hall then and returns at once, the server
// replies twice: first to the hall's own request, and then to that of the player.
TEST_F(LateGuildDataTest, PlayerWhoReturnsToTheHallWaitsForHisOwnReply) {
  letOpenScreensRequestNewData();
  returnToHubAndRequestHall();
  receiveGuild();
  EXPECT_TRUE(Data::isWaiting()) << "the first reply isn't for the player";
  receiveGuild();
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

  receiveNewPost(kOtherPlayer, Leader);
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

// An officer sees two buttons. If the leader is away for six days, the button to replace him appears between them.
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
    receive(message::ExpelMember, Body().u32(kOtherPlayer));
    EXPECT_EQ(g_united.members, 1) << "only the player must be left after the " << attempt;
  }
}

TEST_F(GuildTest, PostOfThePlayerChangesEvenIfHeHasNotOpenedTheMemberList) {
  g_guild.SociatyMemberArray.clear();
  receiveGuild(Ordinary);
  receiveNewPost(kPlayer, Officer);
  EXPECT_EQ(g_united.post, Officer);
  EXPECT_TRUE(wasTipShown(gameText(texts::newPost, g_player.name, GameString(texts::officer))));

  receiveNewPost(kPlayer, Leader);
  receiveNewPost(kOtherPlayer, Leader);
  EXPECT_EQ(g_united.post, Ordinary) << "a guild has only one leader";
}

// --- The management ---

// The leader can raise and lower the combat power that new members need, between 0 and 2000000. The steps are larger
// above 10000, 50000 and 100000.
TEST_F(GuildTest, RequiredPowerChangesInLargerStepsForLargerValues) {
  struct Case {
    int power, stepUp, stepDown;
  };
  for (const Case& c : {Case{.power = 0, .stepUp = 1000, .stepDown = 0},
                        {.power = 500, .stepUp = 1000, .stepDown = 500},  // down to 0
                        {.power = 9500, .stepUp = 1000, .stepDown = 1000},
                        {.power = 10000, .stepUp = 5000, .stepDown = 1000},
                        {.power = 10500, .stepUp = 5000, .stepDown = 5000},
                        {.power = 50000, .stepUp = 10000, .stepDown = 5000},
                        {.power = 100000, .stepUp = 100000, .stepDown = 10000},
                        {.power = 1950000, .stepUp = 50000, .stepDown = 100000},  // up to 2000000
                        {.power = 2000000, .stepUp = 0, .stepDown = 100000}}) {
    EXPECT_EQ(nextHigherPower(c.power), c.power + c.stepUp) << "one step above a required power of " << c.power;
    EXPECT_EQ(nextLowerPower(c.power), c.power - c.stepDown) << "one step below a required power of " << c.power;
  }
}

TEST_F(GuildTest, PlayerCanConfirmAnExpulsionAfterARefresh) {
  const char* const expelMember = "m_pBtnSet3";
  receiveMembers({.ownPost = Leader, .otherPost = Ordinary});
  openPopup<CGHMemberSetLayer>(kOtherPlayer);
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
}

TEST_F(GuildTest, HubStaysOpenIfTheServerRepeatsThatThePlayerHasLeftTheGuild) {
  receiveMembership(kNoGuild);
  receiveMembership(kNoGuild);
  EXPECT_EQ(shownPage(), Page::Hub);
}

// The leader and the officers can change the combat power that new members need.
TEST_F(GuildTest, RequiredPowerShowsChangesByOfficersUntilThePlayerChangesItHimself) {
  const char *requiredPower = "m_pTtfCondition", *raiseRequiredPower = "m_pBtnPlus", *saveChanges = "m_pBtnOK";
  openPopup<CGHManageLayer>();
  receiveGuildValues({.requiredPower = 5000});  // an officer has changed the value
  EXPECT_EQ(text(requiredPower), "5000");
  tap(saveChanges);
  EXPECT_TRUE(hasSentNothing()) << "there is nothing to save, because the player himself has changed nothing";

  tap(raiseRequiredPower);
  EXPECT_EQ(text(requiredPower), "6000") << "one step above the officer's value";
  receiveGuildValues({.requiredPower = 3000});
  EXPECT_EQ(text(requiredPower), "6000") << "another change by an officer must not replace the player's choice";
  tap(saveChanges);
  EXPECT_EQ(countPendingRequests(message::ChangeRequiredPower), 1) << "the player can still save his choice";
}

// --- The exercise room, where the player trains with a partner to get experience ---

// A player in the exercise room, whose level is low enough for it.
class ExerciseTest : public GuildTest {
 protected:
  void SetUp() override {
    GuildTest::SetUp();
    g_player.level = 39;
    openPopup<CGHExerciseRoomLayer>();
  }
  static constexpr const char* kChooseFirstPartner = "m_pSpriteHead0";

  // Simulates the result of an exercise. `exercisesToday` includes this one.
  static void receiveResultOfExercise(uint8_t exercisesToday = 1) {
    constexpr uint32_t kGainedExperience = 3000;
    constexpr uint8_t kGainedLevels = 0;
    receive(message::Exercise, Body().u8(exercisesToday).u32(kGainedExperience).u8(kGainedLevels));
    allowNextTap();
  }
};

TEST_F(ExerciseTest, PlayersOfLevel40AndAboveCannotChooseAPartner) {
  g_player.level = 40;
  tap(kChooseFirstPartner);
  EXPECT_TRUE(hasSentNothing());
  EXPECT_TRUE(wasTipShown(gameText(texts::levelTooHighForRoom, g_player.level)));
}

TEST_F(ExerciseTest, PlayerWhoCannotPayForAnExerciseCannotChooseAPartner) {
  constexpr uint32_t kPriceOfExercise = 4;
  g_player.ingots = kPriceOfExercise - 1;
  tap(kChooseFirstPartner);
  EXPECT_TRUE(wasTipShown(texts::notEnoughIngots));
}

// Level 0 means that the guild has no exercise room. If a faulty server sends a negative level, the game ignores taps.
TEST_F(ExerciseTest, RoomWithANegativeLevelIsNotReportedAsMissing) {
  g_united.exerciseLevel = -1;
  tap(kChooseFirstPartner);
  EXPECT_FALSE(wasTipShown(texts::noExerciseRoom));
}

TEST_F(ExerciseTest, ChoiceOfAPartnerLastsUntilTheEndOfTheExercise) {
  const char *tickOfFirstPartner = "m_pSpriteRight0", *beginExercise = "m_pBtnExcercise";
  tap(kChooseFirstPartner);
  root()->updateScreens();
  EXPECT_TRUE(find(tickOfFirstPartner)) << "a refresh must keep the choice";
  tap(beginExercise);
  EXPECT_TRUE(hasSentRequest());
  receiveResultOfExercise();
  EXPECT_FALSE(find(tickOfFirstPartner));
}

TEST_F(ExerciseTest, PlayerCanExerciseThreeTimesADay) {
  receiveResultOfExercise(/*exercisesToday=*/3);
  tap(kChooseFirstPartner);
  EXPECT_TRUE(wasTipShown(texts::noExercisesLeft));
}

// The guild can enlarge its exercise room. A note says that the larger room admits players below level 55.
TEST_F(ExerciseTest, NoteAboutTheLargerRoomIsRedForPlayersOfATooHighLevel) {
  constexpr engine::Color kGreen = onPaper::good, kRed = onPaper::lacking;
  const char* const noteAboutLargerRoom = "teaches";
  const auto colourForPlayerOfLevel = [&](uint16_t level) {
    g_player.level = level;
    root()->updateScreens();
    return dynamic_cast<engine::Label&>(*find(noteAboutLargerRoom)).color();
  };
  EXPECT_EQ(colourForPlayerOfLevel(54), kGreen);
  EXPECT_EQ(colourForPlayerOfLevel(55), kRed);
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
    allowNextTap();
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

// After a tap on its button, the member list or the shop opens as soon as its data arrive. While it is open, it also
// requests new data by itself, for example when a day begins.
TEST_F(GuildShopTest, PopupOpensOnlyWithDataThatThePlayerHasRequested) {
  struct Popup {
    const char* button;
    std::function<void()> receiveData;
  };
  const Popup memberList{"m_pMemBtn", [] { receiveMembers({.ownPost = Leader, .otherPost = Ordinary}); }};
  const Popup shop{"m_pShopBtn", [] { receiveGoods(); }};
  for (const auto& [button, receiveData] : {memberList, shop}) {
    SCOPED_TRACE(button);
    tap(button);
    receiveData();
    EXPECT_EQ(countPopups(), 1u) << "the player has requested the popup";

    letOpenScreensRequestNewData();
    root()->ClosePopups();
    receiveData();  // too late
    EXPECT_EQ(countPopups(), 0u) << "the player has closed the popup before its new data arrived";

    tap(button);
    receiveData();
    EXPECT_EQ(countPopups(), 1u) << "the player has requested the popup again";
    root()->ClosePopups();
  }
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
    allowNextTap();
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
  // Fights the wounded boss, and simulates the result.
  static void damageBoss(uint32_t damage) {
    constexpr uint32_t kSilver = 2000, kContribution = 20;
    const uint32_t remainingLife = kWoundedBoss - damage, totalDamage = damage;
    g_player.highestOpenChapter = 1;  // needed for a fight
    tap(kFightBoss);
    allowNextTap();
    Body result;
    result.u32(kChapter).u32(remainingLife).u32(damage).u32(totalDamage).u32(kSilver).u32(kContribution);
    receive(message::AttackGuildBoss, result);
    allowNextTap();
  }
  static void killBoss() { damageBoss(kWoundedBoss); }
  // Taps the button for healing in the popup that officers see before a fight.
  static void tapHealButtonAsOfficer() {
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
  expectRecoveryIn("00:59:59");  // no days, because less than one is left
}

TEST_F(GuildDungeonTest, PlayerCanLookAtTheBossOfAChapterThatHasJustOpened) {
  constexpr uint32_t kLifeOfSecondBoss = 500000, kNoRecovery = 0, kSecondChapter = 2;
  const std::string noDamage = formatText("0/%d", kLifeOfSecondBoss);
  receiveBoss(kLifeOfSecondBoss, kNoRecovery, kSecondChapter);
  tap(kSecondChapterButton);
  EXPECT_EQ(text(kShownDamage), noDamage) << "nobody has attacked the new boss yet";
  EXPECT_FALSE(find(kShownRecoveryTime)) << "a boss without damage has nothing to recover from";
}

TEST_F(GuildDungeonTest, FightNeedsTheFirstChapterOfTheStory) {
  g_player.highestOpenChapter = 0;
  tap(kFightBoss);
  EXPECT_FALSE(hasSentRequest()) << "the first chapter is still closed";
  g_player.highestOpenChapter = 1;
  tap(kFightBoss);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(GuildDungeonTest, ResultShowsThePlayersDamageInPercentOfTheFullLifeOfTheBoss) {
  const char* const damageInPercent = "m_lbProgress";
  damageBoss(kFullLife / 8);
  EXPECT_THAT(text(damageInPercent), testing::HasSubstr("12.50%"));
}

TEST_F(GuildDungeonTest, PlayerCannotFightADeadBoss) {
  const char* const closeResult = "mBtnSure";
  killBoss();
  tap(closeResult);
  tap(kFightBoss);
  EXPECT_FALSE(hasSentRequest());
  EXPECT_TRUE(wasTipShown(texts::bossIsDefeated));
}

TEST_F(GuildDungeonTest, OfficerMustConfirmTheHealingOfAWoundedBoss) {
  tapHealButtonAsOfficer();
  EXPECT_FALSE(hasSentRequest()) << "the game must ask first, because the damage of all members would be undone";
  tap(kYesButton);
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(GuildDungeonTest, OfficerHealsADeadBossWithoutConfirmation) {
  receiveBoss(kDeadBoss);
  tapHealButtonAsOfficer();
  EXPECT_TRUE(hasSentRequest());
}

TEST_F(GuildDungeonTest, QuestionAboutHealingClosesWhenAnotherMemberKillsTheBoss) {
  tapHealButtonAsOfficer();
  ASSERT_TRUE(find(kYesButton)) << "the game must ask before it heals a boss who is still alive";
  receiveBoss(kDeadBoss);
  run(0.1f);
  EXPECT_FALSE(find(kYesButton));
}

}  // namespace
}  // namespace Halvorn
