#include <map>

#include "Classes/Core/LocalFiles.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
#include "Classes/UI/Hub/RedPackets.h"
#include "Classes/UI/Hub/Rewards.h"
#include "Classes/UI/People/MailLayer.h"
#include "tests/game/HubTest.h"
#include "tests/game/NextRequest.h"

namespace Halvorn {
namespace {

using testing::ElementsAre;

// Sub ids of messages with main id 2.
enum HubMessage : uint8_t { DayOfFirstWeek = 46, RedPackets = 78, RedPacketShare = 79 };

class Hub : public HubTest {
 protected:
  // Sets the strength of the lead hero. All his other properties are 0, so this is the player's combat power.
  static void setCombatPower(int combatPower) {
    Data::g_player.FindLeadHero()->properties[Data::PROPERTY_STRENGTH] = static_cast<float>(combatPower);
  }
  // Returns the player level from which a button of the hub works.
  static int levelRequiredForButton(const char* button) {
    return std::ranges::find(hubButtons(), std::string_view(button), &HubButton::name)->requirement.requiredNumber();
  }
  // Returns the player level that opens slot 2 of the lineup. Slot 1 is that of the lead hero.
  static int levelRequiredForFirstPartner() { return tables().battlePosData.GetSBattlePosDataByID(2)->level; }
  // Returns the title of the announcement that a player sees at this level.
  static std::string featureAnnouncedAt(int level) {
    const FunctionOpen* announcement = tables().openFunctionData.getFreshFunctionInfo(level);
    return announcement ? announcement->title : "no announcement";
  }

  // Opens or closes the panels with further buttons.
  static void togglePanels() {
    tap("panelToggle");
    run(0.5f);
  }
  // Returns how many of the two panels are open. Each of these buttons is in one of them.
  static int countOpenPanels() {
    int count = 0;
    for (const char* buttonInPanel : {"venture", "reincarnation"}) {
      if (find(buttonInPanel)) ++count;
    }
    return count;
  }
  static constexpr int kWorldBossCombatPower = 1500;  // the lead hero needs it to fight the world boss
  // Lets the arena and the world boss count as new.
  static void markFeaturesAsUnseen() {
    guideFlags[ArenaSeen] = guideFlags[BossSeen] = 0;
    g_WriteGuideNum();
  }

  static void receiveBonusOfDay(int day) { receive(2, DayOfFirstWeek, peer::Body().i32(day)); }
  static std::string descriptionOfBonus(int day) {
    return tables().newCharGiftData.GetSNewCharGiftDataByDays(day)->description;
  }
  static void receiveVitality(uint16_t points) {
    constexpr uint8_t kVitality = 1;  // sub id
    constexpr uint8_t kAction = 1, kTimesDone = 1;
    receive(14, kVitality, peer::Body().u8(kAction).u8(kTimesDone).u16(points));
  }

  // Returns for which recharge the hub offers a gift, or "later" if it only offers recharges.
  static std::string offeredRecharge() {
    root()->updateScreens();
    std::string offers;
    if (find("m_pBtnFirstCharge")) offers += "first";
    if (find("m_pBtnGrowGift")) offers += "second";
    if (find("recharge")) offers += "later";
    return offers;
  }
  static void recharge() { Data::g_player.firstRecharge = 0x10; }
  static void claimFirstRechargeGift() { Data::g_player.firstRecharge = 0x11; }
  static void rechargeAgainAndClaimGift() { Data::g_player.growGift = 2; }

  // Simulates the server's list of red packets. It contains two packets, with the unique ids 77 and 78.
  static void receiveTwoRedPackets() {
    peer::Body packets;
    packets.u16(2);
    for (const uint64_t uid : {77, 78}) {
      packets.raw(peer::bytesOf(GameNet::_SRedPackInfo{.uid = uid}));
    }
    receive(2, RedPackets, packets);
  }
  // Simulates the beginning of such a list. It contains only the number of packets.
  static void receiveRedPacketCount(uint16_t count) { receive(2, RedPackets, peer::Body().u16(count)); }
  static constexpr uint16_t kTooManyRedPackets = 11;  // the client has room for ten packets
  static bool areRedPacketsRequested(Server& server) {
    return !nextRequest(server, peer::MessageId{2, RedPackets}).empty();
  }
  // Waits for the longest pause between two requests first.
  static bool areRedPacketsRequestedAgain(Server& server) {
    constexpr int kLongestPause = 300;  // seconds
    for (int second = 0; second < kLongestPause; ++second) {
      engine::director().stepWithoutDrawing(1);
    }
    EXPECT_FALSE(Data::isWaiting()) << "the request must not block the player's taps";
    return areRedPacketsRequested(server);
  }
  static int countRedPackets() {
    int count = 0;
    for (const GameNet::_SRedPackInfo& packet : Data::g_player.redPackets) {
      if (packet.uid != 0) ++count;
    }
    return count;
  }
  // Returns the index of the red packet that the hub offers, or -1.
  static int shownRedPacket() {
    constexpr size_t kFirstButton = 0;
    return find("redPacket0") ? offeredRedPacket(kFirstButton) : -1;
  }
};

TEST_F(Hub, FeatureIsAnnouncedAtTheLevelThatOpensIt) {
  const struct {
    const char* feature;
    int level;
    const char* title;  // title of the announcement
  } cases[] = {{"guild", levelRequiredForButton("m_BtnUnion"), "帮派"},
               {"adventure hub", levelRequiredForButton("adventures"), "奇遇"},
               {"reincarnation", levelRequiredForButton("reincarnation"), "转生"},
               {"lineup with partners", levelRequiredForFirstPartner(), "布阵"}};
  for (const auto& [feature, level, title] : cases) {
    EXPECT_EQ(featureAnnouncedAt(level), title) << feature << " opens at level " << level;
  }
}

TEST_F(Hub, FeatureOpensOnlyIfThePlayerMeetsItsRequirement) {
  // Ids of the tips.
  constexpr uint32_t kCombatPowerTooLow = 760, kNeedsLevel = 196, kReincarnationNeedsLevel = 227;
  constexpr uint32_t kOpensAtLevel = 1440, kVentureOpensAtLevel = 1441;
  constexpr uint32_t kOpensAtLevel18 = 876, kOpensAtLevel20 = 1517, kOpensAtLevel30 = 1126;
  const struct {
    const char* button;
    Requirement::Kind requirement;
    int requiredNumber;
    uint32_t tip;
  } cases[] = {{"worldBoss", Requirement::CombatPower, 1500, kCombatPowerTooLow},
               {"venture", Requirement::Level, 10, kVentureOpensAtLevel},
               {"wealthGod", Requirement::Level, 16, kNeedsLevel},
               {"m_BtnUnion", Requirement::Level, 18, kOpensAtLevel18},
               {"duels", Requirement::Level, 20, kOpensAtLevel20},
               {"demons", Requirement::Level, 20, kOpensAtLevel},
               {"m_BtnMingmen", Requirement::Level, 30, kOpensAtLevel30},
               {"reincarnation", Requirement::Level, 40, kReincarnationNeedsLevel},
               {"m_BtnJingji", Requirement::CombatPower, 1000, kCombatPowerTooLow}};
  addLeadHero(499);
  openHub(9);
  togglePanels();
  // Taps a button as a player with this level or this combat power, depending on `requirement`. The other of the two
  // numbers is as low as possible.
  const auto tapWith = [](const char* button, Requirement::Kind requirement, int number) {
    const bool needsLevel = requirement == Requirement::Level;
    Data::g_player.level = static_cast<uint16_t>(needsLevel ? number : 1);
    setCombatPower(needsLevel ? 0 : number);
    tap(button);
  };

  for (const auto& each : cases) {
    tapWith(each.button, each.requirement, each.requiredNumber - 1);
    EXPECT_TRUE(wasTipShown(gameText(each.tip, each.requiredNumber))) << each.button << " must stay closed";
  }
  forgetTips();
  for (const auto& each : cases) {
    tapWith(each.button, each.requirement, each.requiredNumber);
    EXPECT_FALSE(wasTipShown(gameText(each.tip, each.requiredNumber))) << each.button << " must open";
    root()->ClosePopups();
    const bool hasLeftHub = shownPage() != Page::Hub;
    if (hasLeftHub) {
      Game::OpenInterface(Page::Hub);
      togglePanels();
    }
  }
}

TEST_F(Hub, PanelsOpenWithATapAndCloseWhenThePlayerLeaves) {
  openHub(1);
  EXPECT_EQ(countOpenPanels(), 0);
  togglePanels();
  EXPECT_EQ(countOpenPanels(), 2);
  togglePanels();
  EXPECT_EQ(countOpenPanels(), 0);

  togglePanels();
  Game::OpenInterface(Page::Battle);
  Game::OpenInterface(Page::Hub);
  run(0.1f);
  EXPECT_EQ(countOpenPanels(), 0) << "the player has left the hub in between";
}

TEST_F(Hub, SecondTapIsIgnoredWhileThePanelsAreMoving) {
  openHub(1);
  const engine::Point toggle = engine::middleOf(*find("panelToggle"));
  tap(toggle);
  run(0.2f);
  tapImpatiently(toggle);  // tap() would wait until the panels stand still
  run(0.3f);
  EXPECT_EQ(countOpenPanels(), 2) << "the second tap must not close the panels";
}

TEST_F(Hub, MailboxOpensOnlyOnceAndClosesWithTheHub) {
  constexpr const char* kMailButton = "OnMain_Mail_Click";
  openHub(1);
  openFromHub(kMailButton);
  openFromHub(kMailButton);
  EXPECT_EQ(root()->popupNode()->children().size(), 1u) << "the mailbox is the only open popup";

  Game::OpenInterface(Page::Battle);
  EXPECT_FALSE(findOpenScreen<CMailLayer>()) << "the player has left the hub";
}

// The arena and the world boss open at a certain combat power of the lead hero.
TEST_F(Hub, ArenaAndWorldBossAreMarkedUntilThePlayerHasSeenThem) {
  constexpr const char *kArena = "m_BtnJingji", *kWorldBoss = "worldBoss";
  markFeaturesAsUnseen();
  addLeadHero(kArenaCombatPower - 1);
  openHub(1);
  EXPECT_FALSE(isMarked(kArena)) << "the combat power is too low";
  EXPECT_FALSE(isMarked(kWorldBoss)) << "the combat power is too low";

  setCombatPower(kWorldBossCombatPower);  // more than the arena needs
  root()->updateScreens();
  EXPECT_TRUE(isMarked(kArena));
  EXPECT_TRUE(isMarked(kWorldBoss));
  guideFlags[BossSeen] = 1;
  root()->updateScreens();
  EXPECT_TRUE(isMarked(kArena)) << "the player hasn't seen the arena yet";
  EXPECT_FALSE(isMarked(kWorldBoss));
}

TEST_F(Hub, MailboxIsMarkedWhileAMailIsUnread) {
  openHub(1);
  EXPECT_FALSE(isMarked("mail"));
  Data::g_player.mails[5] = {};  // an unread mail
  root()->updateScreens();
  EXPECT_TRUE(isMarked("mail"));
}

TEST_F(Hub, ToggleOfThePanelsIsMarkedWhileItHidesAMarkedButton) {
  markFeaturesAsUnseen();
  addLeadHero(kWorldBossCombatPower);
  openHub(1);
  EXPECT_TRUE(isMarked("panelToggle")) << "the closed panel hides the marked button of the world boss";
  tap("panelToggle");
  EXPECT_FALSE(isMarked("panelToggle")) << "the open panel shows this button";
}

TEST_F(Hub, FurnaceIsMarkedWhileThePlayerHas30SparePieces) {
  constexpr uint16_t kLevel = 14;  // higher levels have no marker
  addLeadHero();
  openHub(kLevel);
  EXPECT_FALSE(isMarked("m_BtnSmelt"));

  addEquipment(30);
  root()->updateScreens();
  EXPECT_TRUE(isMarked("m_BtnSmelt"));
  Data::g_player.FindLeadHero()->PutOn(*Data::g_player.GetEquip(kFirstPieceUid));
  root()->updateScreens();
  EXPECT_FALSE(isMarked("m_BtnSmelt")) << "a hero wears one of the pieces, so only 29 are spare";
}

TEST_F(Hub, VentureIsMarkedWhileItIsNewAndAChapterCanBeTried) {
  constexpr uint8_t kOpen = 1, kClosed = 0;
  constexpr uint16_t kLastLevelWhileNew = 15;
  auto& attemptsLeftToday = Data::g_skills.chapterHasBattled;
  openHub(kLastLevelWhileNew);
  Data::g_player.trialChapters = {{.open = kOpen}, {.open = kClosed}, {.open = kOpen}};
  attemptsLeftToday = {0, 4, 0};
  root()->updateScreens();
  EXPECT_FALSE(isMarked("venture")) << "the second chapter has attempts left, but is closed";
  attemptsLeftToday = {0, 4, 4};
  root()->updateScreens();
  EXPECT_TRUE(isMarked("venture")) << "the player can try the third chapter";

  Data::g_player.level = kLastLevelWhileNew + 1;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("venture"));
}

TEST_F(Hub, GuildIsMarkedAsNewUntilThePlayerOpensIt) {
  constexpr uint16_t kGuild = 1;
  uint16_t& openedFeatures = Data::isShowNewFuture;
  openedFeatures = 0;
  openHub(kGuildLevel);
  EXPECT_TRUE(isMarked("m_BtnUnion", Marker::New));
  openedFeatures = kGuild;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("m_BtnUnion", Marker::New)) << "the player has opened the guild";
}

TEST_F(Hub, NextRechargeOfferReplacesTheFormerOneOnceItsGiftIsClaimed) {
  openHub(1);
  EXPECT_EQ(offeredRecharge(), "first");
  recharge();
  EXPECT_EQ(offeredRecharge(), "first") << "the player can still claim the gift";
  claimFirstRechargeGift();
  EXPECT_EQ(offeredRecharge(), "second");
  rechargeAgainAndClaimGift();
  EXPECT_EQ(offeredRecharge(), "later");
}

// The gift button on the hub. It leads to a list of rewards, such as those for signing in and for the tasks of the main
// line.
class HubGifts : public Hub {
 protected:
  // Values of loginRewards.
  static constexpr uint64_t kClaimedToday = uint64_t{1} << 63;
  static constexpr uint64_t kNotClaimedToday = 1;  // any value without the bit for today
  static constexpr uint64_t kAllThirtyClaimed = 0x3FFFFFFF;

  void SetUp() override {
    Hub::SetUp();
    player().level = 12;  // high enough for all tasks below
  }

  // With each of these functions, the player reaches two tasks. He claims only the reward for the first one.
  static void claimFirstLevelTaskAndReachSecond() {
    constexpr uint32_t kLevel4 = 1, kLevel7 = 2;  // bits of tasks
    player().mainTasks[0] = {.claimed = kLevel4, .reached = kLevel4 | kLevel7};
  }
  static void claimFirstRankTaskAndReachSecond() {
    player().rankTargets[0] = {.rank = 4000, .claimed = 1};
    player().rankTargets[1] = {.rank = 900, .claimed = 0};
  }

  static std::vector<std::string> offeredTasks() {
    updateMainLineRewardNum();  // stores them
    const std::map<int, std::string> names = {{2, "level task 2"},
                                              {4, "chapter task 1"},
                                              {7, "partner task 1"},
                                              {9, "enhancement task 1"},
                                              {11, "rank task 2"}};
    std::vector<std::string> tasks;
    for (size_t i = 0; i < Data::g_events.cMainLineRewardLen; ++i) {
      const int id = g_MainLineRewardID[i];
      tasks.push_back(names.contains(id) ? names.at(id) : "task " + std::to_string(id));
    }
    return tasks;
  }
  static Data::CPlayer& player() { return Data::g_player; }
};

// The main line has tasks of several kinds, such as levels, chapters, and ranks in the arena.
TEST_F(HubGifts, OneMainLineTaskOfEachKindIsOfferedAndReachedOnesComeFirst) {
  claimFirstLevelTaskAndReachSecond();
  claimFirstRankTaskAndReachSecond();
  EXPECT_THAT(offeredTasks(),
              ElementsAre("level task 2", "rank task 2", "chapter task 1", "partner task 1", "enhancement task 1"))
      << "the player has reached only the first two of these";
}

TEST_F(HubGifts, ClaimableRewardsOfTheMainLineAreCounted) {
  claimFirstLevelTaskAndReachSecond();
  claimFirstRankTaskAndReachSecond();
  EXPECT_EQ(updateMainLineRewardNum(), 2) << "the player has reached a level and a rank";
}

// A single reward for signing in or for a task of the main line isn't enough for the marker. It isn't known why.
TEST_F(HubGifts, GiftsAreMarkedOnlyIfThePlayerCanClaimTwoRewards) {
  claimFirstRankTaskAndReachSecond();
  player().loginRewards = kClaimedToday;
  EXPECT_FALSE(shouldMarkGifts()) << "the player can only claim the reward for his rank in the arena";
  player().loginRewards = kNotClaimedToday;
  EXPECT_TRUE(shouldMarkGifts()) << "the player can also claim today's reward for signing in";
  player().loginRewards = kAllThirtyClaimed;
  EXPECT_FALSE(shouldMarkGifts()) << "there are only thirty rewards for signing in";
}

TEST_F(HubGifts, GiftsAreMarkedForTheDailyIngotsOfACard) {
  player().loginRewards = kClaimedToday;
  EXPECT_FALSE(shouldMarkGifts());
  uint16_t& daysOfWeekCard = player().vipCards[1];
  daysOfWeekCard = 7;
  EXPECT_TRUE(shouldMarkGifts()) << "the player can claim today's ingots of his week card";
}

// The player gets a reward for each chapter that he reaches, if the tables have one.
TEST_F(HubGifts, GiftsAreMarkedForAReachedChapterWithAReward) {
  player().loginRewards = kClaimedToday;
  player().clearanceClaimed = 0;
  player().clearanceReached = 1;
  EXPECT_TRUE(shouldMarkGifts()) << "the player can claim the reward for chapter 1";
  player().clearanceClaimed = 900;
  player().clearanceReached = 901;
  EXPECT_FALSE(shouldMarkGifts()) << "the tables have no reward for chapter 901";
}

TEST_F(Hub, BoardIsMarkedUntilThePlayerHasSeenTheBonusOfTheDay) {
  openHub(1);
  receiveBonusOfDay(1);
  EXPECT_TRUE(isMarked("board", Marker::RedPoint));
  tap("board");
  EXPECT_TRUE(wasTipShown(descriptionOfBonus(1)));
  EXPECT_FALSE(isMarked("board", Marker::RedPoint)) << "the player has seen the bonus";
  receiveBonusOfDay(2);
  EXPECT_TRUE(isMarked("board", Marker::RedPoint)) << "the second day has another bonus";
}

// Vitality is a number of points for daily actions. They open chests. While a closed panel hides the button for
// vitality, the toggle of the panels is marked in its place.
TEST_F(Hub, VitalityIsMarkedWhileAChestCanBeClaimed) {
  constexpr uint16_t kPointsForFirstChest = 20;
  openHub(1);
  receiveVitality(kPointsForFirstChest - 1);
  EXPECT_FALSE(isMarked("panelToggle")) << "one point is missing";
  receiveVitality(kPointsForFirstChest);
  EXPECT_TRUE(isMarked("panelToggle"));

  togglePanels();
  EXPECT_TRUE(isMarked("vitality"));
  Data::g_player.SetVitalityGiftFlag(kPointsForFirstChest);  // the player claims the first chest
  root()->updateScreens();
  EXPECT_FALSE(isMarked("vitality"));
}

// The data that the client requests when the hub opens.
class HubRequests : public Hub {
 protected:
  static constexpr uint32_t kInvitationCode = 1234567;
  static constexpr uint16_t kVipShopLevel = 50;  // opens the VIP shop
  static constexpr const char* kLastRequest = "24/1 ";

  void SetUp() override {
    Hub::SetUp();
    connectTo(server_);
  }
  // Opens the hub, and returns the names of all requests that this causes.
  std::vector<std::string> openHubAndReadRequests(uint16_t level) {
    const std::map<std::string, std::string> names = {
        {"2/78 ", "red packets"},  // main and sub id
        {"2/73 ", "wealth god"},
        {"12/10 ", "goods: mall"},
        {"12/26 ", "goods: VIP shop"},
        {"12/14 ", "goods: honour shop"},
        {"17/2 " + peer::Body().u32(kInvitationCode).bytes(), "invitation code"},
        {"25/9 ", "trade: escorts"},
        {kLastRequest, "trade: skills"}};
    openHub(level);
    std::vector<std::string> requests;
    bool isLast = false;
    while (!isLast) {
      const std::string request = server_.request();
      const bool belongsToLogin = request.starts_with("1/");
      if (!belongsToLogin) requests.push_back(names.contains(request) ? names.at(request) : request);
      isLast = request.empty() || request == kLastRequest;
    }
    return requests;
  }

 private:
  Server server_;
};

TEST_F(HubRequests, HubSendsAllItsRequestsAfterTheLogin) {
  Data::g_events.inviteCode = kInvitationCode;  // the server doesn't have this code yet
  EXPECT_THAT(openHubAndReadRequests(kVipShopLevel),
              ElementsAre("red packets", "wealth god", "goods: mall", "goods: VIP shop", "goods: honour shop",
                          "invitation code", "trade: escorts", "trade: skills"));
}

TEST_F(HubRequests, OnlyNewGoodsAndTradeAreRequestedWhenTheHubOpensAgain) {
  openHubAndReadRequests(kVipShopLevel);  // for the first time
  Game::OpenInterface(Page::Battle);
  Data::g_player.shopsStale = true;  // the shops have new goods
  EXPECT_THAT(openHubAndReadRequests(kVipShopLevel),
              ElementsAre("goods: mall", "goods: VIP shop", "goods: honour shop", "trade: escorts", "trade: skills"));
}

TEST_F(HubRequests, GoodsOfTheClosedVipShopAreNotRequested) {
  EXPECT_THAT(openHubAndReadRequests(kVipShopLevel - 1), testing::Not(testing::Contains("goods: VIP shop")));
}

// The beginner's guide, which continues when the hub opens after a login.
class HubGuide : public Hub {
 protected:
  // Steps of the guide. There are two sequences: the first steps, and those about partners.
  enum FirstSteps : uint16_t {
    FirstStep = 2001,
    OpenHeroes = 2002,
    OpenEquipment = 2003,
    OpenBattles = 2005,
    OpenMap = 2006,
    AfterFirstSteps = 2100
  };
  enum PartnerSteps : uint16_t { FirstPartnerStep = 2101, SendPartner = 2103, AfterPartnerSteps = 2200 };

  void SetUp() override {
    Hub::SetUp();
    guideFlags[PartnerSequenceDone] = 0;
  }
  // Signs the player in. Returns the step at which the guide continues.
  struct Login {
    uint16_t savedStep;
    uint16_t level;
  };
  static uint16_t stepAfterLogin(const Login& login) {
    root()->ReleaseGameInterface();
    g_guide.GuideId = login.savedStep;
    g_WriteGuideNum();
    openHub(login.level);
    return g_guide.GuideId;
  }
};

TEST_F(HubGuide, OnlyNewPlayersNeedTheFirstSteps) {
  EXPECT_EQ(stepAfterLogin({.savedStep = FirstStep, .level = 1}), FirstStep);
  EXPECT_TRUE(find("mDescription")) << "the tutor speaks";
  EXPECT_EQ(stepAfterLogin({.savedStep = FirstStep, .level = 4}), AfterFirstSteps) << "level 4 is too high";
}

// After a login, the hub is open. If the saved step takes place on another page, the guide first leads there.
TEST_F(HubGuide, GuideContinuesWithTheStepThatLeadsToThePageOfTheSavedStep) {
  EXPECT_EQ(stepAfterLogin({.savedStep = OpenEquipment, .level = 1}), OpenHeroes)
      << "the equipment opens from the heroes' page";
  EXPECT_TRUE(find("mDescription")) << "the tutor must explain this step";
  EXPECT_EQ(stepAfterLogin({.savedStep = OpenMap, .level = 1}), OpenBattles) << "the map opens from the battle page";
}

TEST_F(HubGuide, StepsAboutPartnersWaitForTheListOfHeroes) {
  EXPECT_EQ(stepAfterLogin({.savedStep = AfterFirstSteps, .level = 15}), AfterFirstSteps)
      << "the client doesn't have the heroes yet";
}

TEST_F(HubGuide, PlayersFromLevel15OnSeeTheStepsAboutPartners) {
  addLeadHero();
  EXPECT_EQ(stepAfterLogin({.savedStep = AfterFirstSteps, .level = 15}), FirstPartnerStep);
  EXPECT_EQ(stepAfterLogin({.savedStep = AfterFirstSteps, .level = 17}), FirstPartnerStep)
      << "a player who comes back at a later level needs these steps, too";
}

TEST_F(HubGuide, UnfinishedStepsAboutPartnersBeginAnew) {
  addLeadHero();
  EXPECT_EQ(stepAfterLogin({.savedStep = SendPartner, .level = 17}), FirstPartnerStep);
}

// The steps are saved on the device. If a player of a high level is at the first step, he has used another device.
TEST_F(HubGuide, PlayerAboveLevel15WithoutSavedStepsNeedsNoGuide) {
  addLeadHero();
  EXPECT_EQ(stepAfterLogin({.savedStep = FirstStep, .level = 17}), AfterPartnerSteps);
}

TEST_F(Hub, RedPacketsAreOfferedOneAfterTheOther) {
  constexpr int kNone = -1, kFirst = 0, kSecond = 1;
  openHub(1);
  receiveTwoRedPackets();
  run(9.5f);
  EXPECT_EQ(shownRedPacket(), kNone) << "the first offer begins after 10 seconds";
  run(1);
  EXPECT_EQ(shownRedPacket(), kFirst);
  run(20);
  EXPECT_EQ(shownRedPacket(), kNone) << "an offer lasts 20 seconds";
  run(10);
  EXPECT_EQ(shownRedPacket(), kSecond) << "the next offer begins after a pause of 10 seconds";
}

TEST_F(Hub, OpenedRedPacketIsNotOfferedAnyMore) {
  openHub(1);
  receiveTwoRedPackets();
  run(10.5f);  // until the first offer
  tap("redPacket0");
  constexpr uint16_t kItem = 502;
  constexpr uint32_t kCount = 3, kOpenedToday = 1;
  receive(2, RedPacketShare, peer::Body().u16(kItem).u32(kCount).u32(kOpenedToday));
  EXPECT_FALSE(find("redPacket0")) << "the player has taken his share";
}

TEST_F(Hub, ListWithTooManyRedPacketsRemovesTheFormerOnesAndAddsNone) {
  openHub(1);
  receiveTwoRedPackets();
  run(10.5f);  // until the first offer
  receiveRedPacketCount(kTooManyRedPackets);
  EXPECT_FALSE(find("redPacket0")) << "the offered packet is gone";
  EXPECT_EQ(countRedPackets(), 0);
}

// Other players can send red packets at any time, so the client requests them again and again.
TEST_F(Hub, RedPacketsAreRequestedAgainWhateverTheServerReplies) {
  Server server;
  connectTo(server);
  openHub(1);
  EXPECT_TRUE(areRedPacketsRequested(server));
  receiveRedPacketCount(0);
  EXPECT_TRUE(areRedPacketsRequestedAgain(server)) << "a list without packets must not end the requests";
  EXPECT_TRUE(areRedPacketsRequestedAgain(server)) << "a missing reply must not end the requests";
  receiveRedPacketCount(kTooManyRedPackets);
  EXPECT_TRUE(areRedPacketsRequestedAgain(server)) << "a list that is too long must not end the requests";
}

}  // namespace
}  // namespace Halvorn
