#include "Classes/Core/LocalFiles.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/Skills.h"
#include "Classes/GameLogic/United.h"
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
  // Opens or closes the panels with further buttons.
  static void togglePanels() {
    tap("panelToggle");
    run(0.5f);
  }
  // Simulates the server's list of red packets. It contains two packets, with the unique ids 77 and 78.
  static void receiveTwoRedPackets() {
    peer::Body packets;
    packets.u16(2);
    for (const uint64_t uid : {77, 78}) {
      packets.raw(peer::bytesOf(GameNet::_SRedPackInfo{.uid = uid}));
    }
    receive(2, RedPackets, packets);
  }
  static constexpr uint16_t kTooManyRedPackets = 11;  // the client has room for ten packets
};

TEST_F(Hub, FeatureIsAnnouncedAtTheLevelThatOpensIt) {
  // Returns the level from which a button of the hub works.
  const auto requiredLevel = [](const char* button) {
    return std::ranges::find(hubButtons(), std::string_view(button), &HubButton::name)->requirement.requiredNumber();
  };
  constexpr int kSecondSlot = 2;
  // The guild, the adventure hub, the reincarnation and the lineup.
  const std::pair<const char*, int> titlesAndLevels[] = {
      {"帮派", requiredLevel("m_BtnUnion")},
      {"奇遇", requiredLevel("adventures")},
      {"转生", requiredLevel("reincarnation")},
      {"布阵", tables().battlePosData.GetSBattlePosDataByID(kSecondSlot)->level}};
  for (const auto& [title, level] : titlesAndLevels) {
    const FunctionOpen* announcement = tables().openFunctionData.getFreshFunctionInfo(level);
    ASSERT_TRUE(announcement) << "level " << level << " must announce " << title;
    EXPECT_STREQ(announcement->title, title);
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
  EXPECT_FALSE(find("venture")) << "the panels are closed at first";
  tap("panelToggle");
  run(0.2f);
  tapAtOnce(find("panelToggle")->toWorldSpace({10, 10}));  // ignored, because the panels are still moving
  run(0.3f);
  EXPECT_TRUE(find("venture"));
  EXPECT_TRUE(find("reincarnation"));
  togglePanels();
  EXPECT_FALSE(find("venture"));

  togglePanels();
  Game::OpenInterface(Page::Battle);
  Game::OpenInterface(Page::Hub);
  run(0.1f);
  EXPECT_FALSE(find("venture")) << "the player has left the hub in between";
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

// The arena and the world boss open at a certain combat power.
TEST_F(Hub, ArenaBossAndMailAreMarkedWhileTheyAreNew) {
  constexpr int kBossCombatPower = 1500;
  guideFlags[ArenaSeen] = guideFlags[BossSeen] = 0;
  g_WriteGuideNum();
  addLeadHero(kArenaCombatPower - 1);
  openHub(1);
  EXPECT_FALSE(isMarked("m_BtnJingji") || isMarked("worldBoss") || isMarked("mail"))
      << "the combat power is too low, and there is no mail";

  setCombatPower(kBossCombatPower);  // also enough for the arena
  Data::g_player.mails[5] = {};      // an unread mail
  root()->updateScreens();
  EXPECT_TRUE(isMarked("m_BtnJingji") && isMarked("worldBoss") && isMarked("mail"));

  EXPECT_TRUE(isMarked("panelToggle")) << "the closed panel hides the marked button of the boss";
  tap("panelToggle");
  EXPECT_FALSE(isMarked("panelToggle")) << "the open panel shows the marked button";
  guideFlags[BossSeen] = 1;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("worldBoss")) << "the player has seen the boss";
}

TEST_F(Hub, FurnaceIsMarkedWhileThePlayerHasManySparePieces) {
  constexpr int kManyPieces = 30;
  constexpr uint16_t kHighestLevel = 14;  // the last one with this marker
  constexpr uint64_t kLastPiece = 7;
  addLeadHero(1500);  // puts on a piece later
  openHub(kHighestLevel);
  addEquipment(kManyPieces - 1);
  EXPECT_FALSE(isMarked("m_BtnSmelt"));

  Data::g_player.Put(Data::CEquip::CreateEquip(kPieceId, kLastPiece));
  root()->updateScreens();
  EXPECT_TRUE(isMarked("m_BtnSmelt"));
  Data::g_player.FindLeadHero()->PutOn(*Data::g_player.GetEquip(kLastPiece));
  root()->updateScreens();
  EXPECT_FALSE(isMarked("m_BtnSmelt")) << "a piece that a hero wears isn't spare";
}

TEST_F(Hub, VentureIsMarkedWhileItIsNewAndAChapterCanBeTried) {
  constexpr uint8_t kOpen = 1, kClosed = 0;
  openHub(14);  // at this level, the venture is new
  Data::g_player.trialChapters = {{.open = kOpen}, {.open = kClosed}};
  auto& attemptsLeftToday = Data::g_skills.chapterHasBattled;  // by chapter
  attemptsLeftToday = {0, 4, 4};
  root()->updateScreens();
  EXPECT_FALSE(isMarked("venture")) << "chapter 1 has no attempts left, and chapter 2 is closed";

  Data::g_player.trialChapters.push_back({.open = kOpen});
  root()->updateScreens();
  EXPECT_TRUE(isMarked("venture")) << "chapter 3 can be tried";
  Data::g_player.level = 16;
  root()->updateScreens();
  EXPECT_FALSE(isMarked("venture")) << "from level 16, the venture isn't new any more";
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

TEST_F(Hub, OneRechargeOfferIsShownAtATime) {
  static constexpr const char* kFirstRecharge = "m_pBtnFirstCharge";
  static constexpr const char* kSecondRecharge = "m_pBtnGrowGift";
  static constexpr const char* kLaterRecharge = "recharge";
  openHub(1);
  const auto shownOffers = [] {
    root()->updateScreens();
    std::vector<std::string> shown;
    for (const char* button : {kFirstRecharge, kSecondRecharge, kLaterRecharge}) {
      if (find(button)) shown.push_back(button);
    }
    return shown;
  };
  constexpr uint8_t kRecharged = 0x10, kGiftClaimed = 0x01;  // bits of firstRecharge
  constexpr uint8_t kSecondGiftClaimed = 2;                  // value of growGift
  EXPECT_THAT(shownOffers(), ElementsAre(kFirstRecharge));
  Data::g_player.firstRecharge = kRecharged;
  EXPECT_THAT(shownOffers(), ElementsAre(kFirstRecharge)) << "the player can still claim the gift";
  Data::g_player.firstRecharge = kRecharged | kGiftClaimed;
  EXPECT_THAT(shownOffers(), ElementsAre(kSecondRecharge));
  Data::g_player.growGift = kSecondGiftClaimed;
  EXPECT_THAT(shownOffers(), ElementsAre(kLaterRecharge));
}

// The gift button on the hub. It leads to a list of rewards, such as those for signing in and for the tasks of the main
// line.
class HubGifts : public Hub {
 protected:
  static constexpr uint64_t kClaimedToday = uint64_t{1} << 63;   // bit of loginRewards
  static constexpr uint64_t kNotClaimedToday = 1;                // any value of loginRewards without that bit
  static constexpr uint32_t kReachLevel4 = 1, kReachLevel7 = 2;  // bits of tasks

  // The player has reached the levels 4 and 7 and two ranks in the arena. He has claimed the rewards for level 4 and
  // the first rank.
  static void reachTasks() {
    player().level = 12;
    player().mainTasks[0] = {.claimed = kReachLevel4, .reached = kReachLevel4 | kReachLevel7};
    player().rankTargets[0] = {.rank = 4000, .claimed = 1};
    player().rankTargets[1] = {.rank = 900, .claimed = 0};
  }
  static Data::CPlayer& player() { return Data::g_player; }
};

TEST_F(HubGifts, NextMainLineTaskOfEachKindIsOffered) {
  reachTasks();
  constexpr int kClaimableTasks = 2;  // level 7 and the second rank
  constexpr int kOfferedTasks = 5;    // a task for each kind
  EXPECT_EQ(updateMainLineRewardNum(), kClaimableTasks);
  EXPECT_EQ(Data::g_events.cMainLineRewardLen, kOfferedTasks);

  enum TaskId : int { Level7 = 2, SecondRank = 11, FirstChapter = 4, FirstPartner = 7, EnhancedPiece = 9 };
  // The array has the ids of the offered tasks first.
  const std::vector offeredTasks(g_MainLineRewardID.begin(), g_MainLineRewardID.begin() + kOfferedTasks);
  EXPECT_THAT(offeredTasks, ElementsAre(Level7, SecondRank, FirstChapter, FirstPartner, EnhancedPiece))
      << "tasks with a claimable reward come first";
}

// A single reward isn't enough for the marker, except for the daily ingots of a card.
TEST_F(HubGifts, GiftsAreMarkedForTwoRewardsOrACard) {
  reachTasks();
  player().mainTasks[0].claimed = kReachLevel4 | kReachLevel7;
  player().loginRewards = kClaimedToday;
  EXPECT_FALSE(shouldMarkGifts()) << "the player can only claim the reward for his rank in the arena";
  player().loginRewards = kNotClaimedToday;
  EXPECT_TRUE(shouldMarkGifts()) << "the player can also claim today's reward for signing in";

  constexpr uint64_t kAllDays = 0x3FFFFFFF;  // a bit for each of 30 days
  player().loginRewards = kAllDays;
  EXPECT_FALSE(shouldMarkGifts()) << "the rewards for signing in are claimed, so only one reward is left";
  player().vipCards[1] = 30;  // days left
  EXPECT_TRUE(shouldMarkGifts()) << "the card brings ingots each day";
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
  const auto receiveBonusOfDay = [](int day) { receive(2, DayOfFirstWeek, peer::Body().i32(day)); };
  receiveBonusOfDay(1);
  EXPECT_TRUE(isMarked("board", Marker::RedPoint));
  tap("board");
  EXPECT_TRUE(wasTipShown(tables().newCharGiftData.GetSNewCharGiftDataByDays(1)->description))
      << "a tip describes the bonus";
  EXPECT_FALSE(isMarked("board", Marker::RedPoint)) << "the player has seen the bonus";
  receiveBonusOfDay(2);
  EXPECT_TRUE(isMarked("board", Marker::RedPoint)) << "the second day has another bonus";
}

// Vitality is a number of points for daily actions. They open chests.
TEST_F(Hub, VitalityIsMarkedWhileAChestCanBeClaimed) {
  constexpr uint16_t kFirstChest = 20;  // points
  const auto receivePoints = [](uint16_t points) {
    constexpr uint8_t kVitality = 1;  // sub id
    constexpr uint8_t kAction = 1, kTimesDone = 1;
    receive(14, kVitality, peer::Body().u8(kAction).u8(kTimesDone).u16(points));
  };
  openHub(9);
  receivePoints(kFirstChest - 1);
  EXPECT_FALSE(isMarked("panelToggle", Marker::Glow)) << "one point is missing";
  receivePoints(kFirstChest);
  EXPECT_TRUE(isMarked("panelToggle", Marker::Glow)) << "the closed panel hides the marked button";

  togglePanels();
  EXPECT_TRUE(isMarked("vitality", Marker::Glow));
  Data::g_player.SetVitalityGiftFlag(kFirstChest);
  root()->updateScreens();
  EXPECT_FALSE(isMarked("vitality", Marker::Glow)) << "the player has claimed the chest";
}

TEST_F(Hub, MissingDataAreRequestedWhenTheHubOpens) {
  Server server;
  connectTo(server);
  const auto nextRequests = [&](size_t count) {
    std::vector<std::string> received;
    while (received.size() < count) {
      const std::string request = server.request();
      const bool belongsToLogin = request.starts_with("1/");
      if (!belongsToLogin) received.push_back(request);
    }
    return received;
  };
  // Main and sub ids.
  const std::string redPackets = "2/78 ", wealthGod = "2/73 ", mall = "12/10 ", vipShop = "12/26 ";
  const std::string honourShop = "12/14 ", invitationCode = "17/2 ", escorts = "25/9 ", tradeSkills = "24/1 ";

  constexpr uint16_t kVipShopLevel = 50;
  constexpr uint32_t kCode = 1234567;
  Data::g_events.inviteCode = kCode;
  openHub(kVipShopLevel);
  EXPECT_THAT(nextRequests(8), ElementsAre(redPackets, wealthGod, mall, vipShop, honourShop,
                                           invitationCode + peer::Body().u32(kCode).bytes(), escorts, tradeSkills));

  // When the hub opens again, only the goods and the state of the trade are missing. The VIP shop is closed.
  Game::OpenInterface(Page::Battle);
  Data::g_player.shopsStale = true;  // the goods have changed
  openHub(kVipShopLevel - 1);
  EXPECT_THAT(nextRequests(4), ElementsAre(mall, honourShop, escorts, tradeSkills));
}

// The beginner's guide has two sequences of steps: for new players, and for those who get their first partner.
TEST_F(Hub, GuideContinuesAtTheRightStepAfterALogin) {
  enum FirstSequence : uint16_t { FirstStep = 2001, OpenEquipment = 2003, OpenMap = 2006, AfterFirstSequence = 2100 };
  enum PartnerSequence : uint16_t { FirstPartnerStep = 2101, FieldPartner = 2103, AfterPartnerSequence = 2200 };
  // Signs the player in with this saved step and this level. Returns the step at which the guide continues.
  const auto stepAfterLogin = [](uint16_t savedStep, uint16_t level) {
    root()->ReleaseGameInterface();
    g_guide.GuideId = savedStep;
    g_WriteGuideNum();
    openHub(level);
    return g_guide.GuideId;
  };

  // The sequence for new players.
  EXPECT_EQ(stepAfterLogin(FirstStep, 1), FirstStep);
  EXPECT_TRUE(find("mDescription")) << "the tutor speaks";
  EXPECT_EQ(stepAfterLogin(OpenEquipment, 1), GuideStep::Unarmed) << "this step leads back to the page with equipment";
  EXPECT_TRUE(find("mDescription")) << "the tutor speaks";
  EXPECT_EQ(stepAfterLogin(OpenMap, 3), GuideStep::Armed) << "this step leads back to the page with the map";
  EXPECT_EQ(stepAfterLogin(FirstStep, 4), AfterFirstSequence) << "a player of level 4 needs no first steps";

  // The sequence for the first partner, whom the player gets at level 15.
  EXPECT_EQ(stepAfterLogin(AfterFirstSequence, 15), AfterFirstSequence)
      << "the client doesn't have the player's heroes yet";
  addLeadHero(100);
  EXPECT_EQ(stepAfterLogin(AfterFirstSequence, 15), FirstPartnerStep);
  EXPECT_EQ(stepAfterLogin(AfterFirstSequence, 17), FirstPartnerStep) << "the player wasn't in the hub at level 15";
  EXPECT_EQ(stepAfterLogin(FieldPartner, 17), FirstPartnerStep) << "an unfinished sequence begins anew";
  EXPECT_EQ(stepAfterLogin(FirstStep, 17), AfterPartnerSequence) << "the player has learned it on another device";
}

TEST_F(Hub, RedPacketsAreOfferedOneAfterTheOther) {
  openHub(1);
  receiveTwoRedPackets();
  run(9.5f);
  EXPECT_FALSE(find("redPacket0")) << "the first offer begins after 10 seconds";
  run(1);
  EXPECT_TRUE(find("redPacket0"));
  run(20);
  EXPECT_FALSE(find("redPacket0")) << "an offer lasts 20 seconds";
  run(10);
  EXPECT_TRUE(find("redPacket0")) << "the next offer begins after a pause of 10 seconds";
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

TEST_F(Hub, ListWithTooManyRedPacketsOnlyRemovesTheFormerOnes) {
  openHub(1);
  receiveTwoRedPackets();
  run(10.5f);  // until the first offer
  receive(2, RedPackets, peer::Body().u16(kTooManyRedPackets));
  EXPECT_FALSE(find("redPacket0"));
  EXPECT_EQ(+Data::g_player.redPackets[0].uid, 0u) << "the client stores none of the new ones";
}

// Other players can send red packets at any time.
TEST_F(Hub, RedPacketsAreRequestedAgainWithOrWithoutAReply) {
  Server server;
  connectTo(server);
  openHub(1);
  const auto areRedPacketsRequested = [&] { return !nextRequest(server, "2/78").empty(); };
  EXPECT_TRUE(areRedPacketsRequested());
  const struct {
    const char* name;
    std::function<void()> reply;
  } cases[] = {{"no packets", [] { receive(2, RedPackets, peer::Body().u16(0)); }},
               {"no reply", [] {}},
               {"too many packets", [] { receive(2, RedPackets, peer::Body().u16(kTooManyRedPackets)); }}};
  for (const auto& each : cases) {
    each.reply();
    constexpr int kLongestPause = 300;  // seconds between two requests
    for (int second = 0; second < kLongestPause; ++second) {
      engine::director().stepWithoutDrawing(1);
    }
    EXPECT_TRUE(areRedPacketsRequested()) << each.name;
    EXPECT_FALSE(Data::isWaiting()) << "the player doesn't wait for red packets";
  }
}

}  // namespace
}  // namespace Halvorn
