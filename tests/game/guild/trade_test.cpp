#include "Classes/UI/Guild/Trade.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/UI/Guild/ChooseCharacterLayer.h"
#include "Classes/UI/Guild/GHBusinessCaiyaoLayer.h"
#include "Classes/UI/Guild/GHBusinessDefenseLayer.h"
#include "Classes/UI/Guild/GHBusinessReportLayer.h"
#include "Classes/UI/Guild/GHBusinessSkillLayer.h"
#include "Classes/UI/Guild/GHCampLayer.h"
#include "Classes/UI/Guild/GHExerciseRoomLayer.h"
#include "Classes/UI/Guild/TradeScreens.h"
#include "tests/game/battle/BattleReplies.h"
#include "tests/game/guild/GuildTest.h"

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_player;

namespace texts {
constexpr uint32_t silver = 498, defeat = 1360, noCamp = 1372, noRobberiesLeft = 1383, tooManyEscorts = 1390,
                   noEscortFound = 1392, helpRequested = 1397, escortIsFarAway = 1402, askedForHelp = 1403,
                   skillLevelsGained = 1411, robberRepelled = 1412, robberSucceeded = 1413, tooLateToHelp = 1414,
                   heroIsAway = 1584, freePlace = 1969, alreadyHelping = 2197;
}

// Parts of the popups for escorts and herb trips.
constexpr const char* kSetOut = "m_BtnBegin";
constexpr const char* kRemainingTime = "m_pTime";
constexpr const char* kReport = "m_tips";
constexpr const char* kCollectRewards = "m_BtnConfire";
// Places for the heroes of other players in the popup of an escort.
constexpr const char* kSecondPlace = "m_ActorBg1";
constexpr const char* kThirdPlace = "m_ActorBg2";
// First hero in the popup where the player chooses one.
constexpr const char* kFirstHero = "hero0";

// The leader of a guild with a trade camp. His lead hero can escort goods, and his fourth partner can gather herbs.
class TradeTest : public GuildTest {
 protected:
  static constexpr uint32_t kEscort = 5001, kOtherEscort = 7;  // ids
  static constexpr uint16_t kLeadIcon = 1, kPartnerIcon = 10;  // pictures of heroes
  static constexpr int kLeadSlot = 0, kPartnerSlot = 1;        // slots of the bag
  static constexpr uint16_t kLeadId = 1, kGatherer = 13;       // hero ids
  static constexpr uint64_t kGathererUid = kPartner + 3;
  static constexpr uint8_t kEscortSkillLevel = 0, kHerbSkillLevel = 4;
  static constexpr uint8_t kNearMap = 1, kFarMap = 2;
  static constexpr uint32_t kNearMapSeconds = 600, kFarMapSeconds = 7500;

  // Sub ids of main id 24.
  enum HerbMessage : uint8_t { SkillList = 1, TripState = 3, HerbReport = 5 };
  // Sub ids of main id 25.
  enum EscortMessage : uint8_t { ViewedEscort = 4, EscortRewards = 7, EscortReport = 8, EscortList = 9 };
  enum CampMessage : uint8_t { CampLevel = 1, EscortUpdate = 11 };
  enum RobberyMessage : uint8_t { FoundEscort = 5, Defender = 6, RobberiesLeft = 10, RobberyResult = 12 };

  void SetUp() override {
    GuildTest::SetUp();
    receiveCamp(1);
  }
  // Sends the level of the guild's trade camp (0 without a camp), and the trade skills of the player's heroes.
  static void receiveCamp(uint8_t level) {
    constexpr uint8_t kHeroes = 2, kSkills = 1, kLowQuality = 1, kMiddleQuality = 2;
    constexpr uint8_t kEscorts = numberOf(TradeKind::Escort), kHerbs = numberOf(TradeKind::Herbs);
    Body skills;
    skills.u8(kHeroes);
    skills.u16(kLeadId).u8(kSkills).u8(kEscorts).u8(kLowQuality).u8(kEscortSkillLevel);
    skills.u16(kGatherer).u8(kSkills).u8(kHerbs).u8(kMiddleQuality).u8(kHerbSkillLevel);
    receive(24, SkillList, skills);
    receive(25, CampLevel, Body().u8(level));
    skipPendingReplies();
  }

  // Returns a place of an escort, with a player and his hero. Without arguments, the place is free.
  static Body place(uint32_t roleId = 0, uint16_t heroIcon = 0) {
    constexpr uint8_t kLevel = 40;
    return Body().u32(roleId).u16(heroIcon).u8(kLevel).zeros(1).text(roleId ? "Wu" : "", 24).zeros(1);
  }
  struct EscortFields {
    uint32_t owner = kOwnRole;
    uint16_t heroIcon = kLeadIcon;
    uint8_t map = kNearMap;
    uint32_t elapsed = 0;  // seconds since the departure
    uint32_t id = kEscort;
    Body secondPlace = place();
  };
  static Body escort(const EscortFields& fields) {
    constexpr uint8_t kOwnersVipLevel = 6;
    Body body;
    body.u32(fields.id).u8(fields.map).u32(fields.elapsed).u8(kOwnersVipLevel).zeros(1);
    body.raw(place(fields.owner, fields.heroIcon).bytes()).raw(fields.secondPlace.bytes());
    return body.raw(place().bytes()).raw(place().bytes()).raw(place().bytes());
  }
  // Sends an escort that one of the player's heroes leads or helps to protect.
  static void receiveEscort(const EscortFields& fields) { receive(25, EscortUpdate, escort(fields)); }
  // Sends an escort of another member, whom the player can help. This opens its popup.
  static void receiveEscortToHelp(uint8_t map, uint32_t elapsed = 0) {
    receive(25, ViewedEscort, escort({.owner = kOtherRole, .heroIcon = kPartnerIcon, .map = map, .elapsed = elapsed}));
  }
  // Sends an escort that the player can rob.
  static void receiveEscortToRob(uint32_t id) {
    constexpr uint8_t kFound = 0;
    constexpr uint32_t kDefendersPower = 900;
    const Body found = escort({.owner = kOtherRole, .heroIcon = kPartnerIcon, .id = id});
    receive(25, FoundEscort, Body().u8(kFound).raw(found.bytes()).u32(kDefendersPower));
  }
  // Sends the rewards of the player's escort, which ends with this. `rewards` begins with their number.
  static void receiveEscortRewards(const Body& rewards = Body().u8(0)) {
    constexpr uint8_t kNewSkillLevel = kEscortSkillLevel + 1;
    receive(25, EscortRewards, Body().u32(kEscort).raw(rewards.bytes()).u16(kLeadId).u8(kNewSkillLevel));
  }

  static Body reward(uint8_t kind, uint16_t id, uint32_t count, uint64_t uid = 0) {
    return Body().u8(kind).u16(id).u32(count).u64(uid).zeros(8);
  }
  static Body items(uint16_t id, uint32_t count, uint64_t uid = 0) { return reward(Thing::Item, id, count, uid); }
};

// The screens are refreshed whenever a battle ends. This can be while the player is choosing something.
TEST_F(TradeTest, PopupsKeepTheirStateUntilThePlayerLeavesTheGuild) {
  struct Case {
    const char* label;
    std::function<void()> open;
    std::string part, expectedText;  // a node of the popup and its text
  };
  const auto openMapsForRobbery = [] {
    openRobbery();
    skipPendingReplies();
    tap("m_pBtn_Searching");
  };
  const Case cases[]{
      {"exercise room with a chosen partner",
       [] {
         openPopup<CGHExerciseRoomLayer>();
         tap("m_pSpriteHead1");
       },
       "m_pSpriteRight1", ""},
      {"trade", openTradeMain, "m_pBtnEscort", ""},
      {"trade skills for herbs",
       [] {
         openTradeSkills();
         tap("m_pBtn_Herbs");
       },
       "row0/name", "墨鸦"},
      {"new escort with a chosen map",
       [] {
         openMostUrgentEscort();
         tap(kSetOut);
         tap(engine::Point{240, 400});
       },
       "m_pTip", "一个时辰"},
      {"heroes for an escort", [] { openPopup<CChooseCharacterLayer>(EscortPlace{kEscort, kNearMap, 1}); }, "m_Info3",
       "燕小羽"},
      {"maps for a herb trip",
       [] {
         openHerbTrip();
         skipPendingReplies();
         tap(kSetOut);
       },
       "map1", ""},
      {"maps for a robbery", openMapsForRobbery, "map1", ""},
      {"escort to rob",
       [&] {
         openMapsForRobbery();
         tap("map1");
         receiveEscortToRob(50);
       },
       "m_pLb_Fight", "900"},
      {"reports of robberies",
       [] {
         constexpr uint8_t kDefeat = 0;
         receive(25, RobberyResult, Body().u8(kDefeat));
         openPopup<CGHBusinessReportLayer>();
       },
       "row0/title", GameString(texts::defeat)},
  };
  g_player.level = 39;
  g_player.robberiesLeft = 1;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.label);
    receiveCamp(2);
    c.open();
    for (const char* moment : {"before the refresh", "after the refresh"}) {
      EXPECT_TRUE(find(c.part)) << moment;
      EXPECT_THAT(text(c.part), testing::HasSubstr(c.expectedText)) << moment;
      root()->updateScreens();
    }
    receiveMembership(kNoGuild);
    EXPECT_EQ(shownPage(), Page::Hub);
    EXPECT_EQ(root()->popupNode()->children().size(), 0u);
    skipPendingReplies();
    enterHall();
  }
}

TEST_F(TradeTest, TripTimeOmitsUnitsThatAreZero) {
  EXPECT_EQ(formatTripTime(86400 + 3600 + 60 + 1), "1天1小时1分1秒");
  EXPECT_EQ(formatTripTime(3600), "1小时");
  EXPECT_EQ(formatTripTime(0), "--------");
}

TEST_F(TradeTest, SkillListShowsHeroesOfTheSameNameOnce) {
  constexpr uint64_t kNamesake = 900;
  removeHero(kPartner + 1);  // makes room for the namesake
  g_player.Put(Data::CHero::CreateDropHero(partnerHero().GetID(), kNamesake));
  openPopup<CGHBusinessSkillLayer>();
  run(0.1f);
  std::vector<std::string> names;
  for (int row = 0; find(formatText("row%d/name", row)); ++row) {
    names.push_back(text(formatText("row%d/name", row)));
  }
  EXPECT_EQ(std::ranges::count(names, partnerHero().GetItemName()), 1);
  EXPECT_GT(names.size(), 1u) << "the list also shows the other heroes";
}

// --- Escorts ---

TEST_F(TradeTest, HeroIsAwayUntilTheRewardsOfHisEscortAreCollected) {
  receiveEscort({.owner = kOtherRole, .map = kFarMap, .id = kOtherEscort});
  EXPECT_FALSE(findEscortOfHero(kLeadSlot)) << "another player's hero can have the same picture";
  receiveEscort({.map = kFarMap});
  ASSERT_TRUE(findEscortOfHero(kLeadSlot));
  EXPECT_EQ(findEscortOfHero(kLeadSlot)->id, kEscort);
  receive(25, EscortList, Body().u8(0));
  EXPECT_FALSE(findEscortOfHero(kLeadSlot)) << "an escort that is missing in the list has ended";
  receive(25, EscortList, Body().u8(1).raw(escort({.map = kFarMap}).bytes()));

  openEscort(kLeadSlot);
  EXPECT_TRUE(find(kRemainingTime));
  skipPendingReplies();
  constexpr uint64_t kPile = 777;
  receiveEscortRewards(Body().u8(1).raw(items(502, 2, kPile).bytes()));
  EXPECT_FALSE(findEscortOfHero(kLeadSlot));
  EXPECT_TRUE(find(kSetOut)) << "the hero can lead the next escort";
  EXPECT_EQ(g_player.GetItem(kPile)->GetPileNum(), 2u);
  EXPECT_EQ(lead().GetHeroBusinessSkillLevel(numberOf(TradeKind::Escort)), kEscortSkillLevel + 1);
}

TEST_F(TradeTest, PlayerCanCallForHelpEveryThreeMinutes) {
  constexpr int kSecondsBetweenCalls = 180;
  receiveEscort({.map = kFarMap});
  openEscort(kLeadSlot);
  skipPendingReplies();
  engine::setClock(1000);
  run(0.1f);
  tap(kSecondPlace);
  EXPECT_TRUE(wasTipShown(texts::askedForHelp));
  EXPECT_EQ(text(kSecondPlace), GameString(texts::helpRequested));
  sleep(5);
  EXPECT_EQ(findEscortOfHero(kLeadSlot)->helpCountdown, kSecondsBetweenCalls - 5);
}

// Otherwise the player could neither collect the rewards nor start another escort.
TEST_F(TradeTest, FinishedEscortOpensEvenIfThePlayerCouldNotStartIt) {
  struct Case {
    const char* label;
    uint8_t campLevel, vipLevel;
  };
  const uint16_t partnersIcon = g_player.GetBag().getHero(kPartnerSlot)->GetIconId();
  const auto expectRewardsAndClose = [] {
    EXPECT_TRUE(find(kCollectRewards));
    skipPendingReplies();
    root()->popupNode()->removeAllChildren();
  };
  for (const Case& c : {Case{"escort of a partner, without VIP", 1, 0}, {"guild without a camp", 0, 8}}) {
    SCOPED_TRACE(c.label);
    receiveCamp(c.campLevel);
    g_player.vipLevel = c.vipLevel;
    receiveEscort({.heroIcon = partnersIcon, .elapsed = kNearMapSeconds});
    openMostUrgentEscort();
    expectRewardsAndClose();
    openEscort(kPartnerSlot);
    expectRewardsAndClose();
  }

  openMostUrgentEscort();
  skipPendingReplies();
  receiveEscortRewards();
  tap(kSetOut);
  EXPECT_TRUE(wasTipShown(texts::noCamp)) << "a new escort needs a camp";
}

TEST_F(TradeTest, HelpingHeroIsAwayAndAnotherOneCanSetOut) {
  const Body placeOfLead = place(kOwnRole, lead().GetIconId());
  receiveEscort({.owner = kOtherRole, .map = kFarMap, .id = kOtherEscort, .secondPlace = placeOfLead});
  openPopup<CGHCampLayer>();
  run(0.1f);
  EXPECT_EQ(text("m_lbHeroStatus0"), GameString(texts::heroIsAway));
  openEscort(kLeadSlot);
  EXPECT_TRUE(find(kRemainingTime));
  skipPendingReplies();
  EXPECT_EQ(text(kThirdPlace), GameString(texts::freePlace));
  tap(kThirdPlace);
  EXPECT_TRUE(wasTipShown(texts::alreadyHelping)) << "a player can help an escort with one hero only";
  root()->popupNode()->removeAllChildren();

  openMostUrgentEscort();
  EXPECT_TRUE(find(kSetOut)) << "another hero can lead an escort";
  root()->popupNode()->removeAllChildren();
  Data::CHero* heroWithSkill = g_player.GetBag().getHero(2);
  heroWithSkill->SetHeroBusinessSkill(numberOf(TradeKind::Escort), 1, 0);
  openMostUrgentEscort();
  EXPECT_THAT(text("leaderName"), testing::StartsWith(heroWithSkill->GetItemName()))
      << "a hero with the escort skill is offered first";
}

TEST_F(TradeTest, VipLevelLimitsTheNumberOfEscorts) {
  g_player.vipLevel = 0;  // allows one escort at once
  receiveEscort({.heroIcon = g_player.GetBag().getHero(kPartnerSlot)->GetIconId(), .map = kFarMap});
  openEscort(kLeadSlot);
  skipPendingReplies();
  tap(kSetOut);
  EXPECT_TRUE(wasTipShown(texts::tooManyEscorts));
  EXPECT_FALSE(find(kCollectRewards));
}

// The player looks at an escort that has just arrived. Two players have tried to rob it.
class EscortReportTest : public TradeTest {
 protected:
  void SetUp() override {
    TradeTest::SetUp();
    receiveEscort({.elapsed = kNearMapSeconds});
    openEscort(kLeadSlot);
    skipPendingReplies();
    receiveReport();
    run(0.1f);
  }
  static void receiveReport() {
    constexpr uint8_t kFormerSkillLevel = 3, kNewSkillLevel = 4, kRewards = 2;
    Body report;
    report.u8(kFormerSkillLevel).u32(kNearMapSeconds).u8(kRewards);
    report.raw(reward(Thing::Silver, 0, 3000).bytes()).raw(items(502, 2).bytes()).u16(kLeadId).u8(kNewSkillLevel);

    // Each attack has a robber, a number that the client ignores, the success (1 or 0) and the loot.
    receive(25, EscortReport, report.text("慕容晚晴#7#1#银两*1000|云边鹤#8#0#", 500));
  }
};

TEST_F(EscortReportTest, ReportListsRewardsAndRobbers) {
  saveGalleryPicture("escort_report.png");
  const std::string shownReport = text(kReport);
  for (const std::string& line :
       {GameString(texts::silver) + std::string("*3000"), gameText(texts::skillLevelsGained, "押镖", 1),
        gameText(texts::robberRepelled, "云边鹤"), gameText(texts::robberSucceeded, "慕容晚晴", "银两*1000")}) {
    EXPECT_THAT(shownReport, testing::HasSubstr(line));
  }
}

TEST_F(EscortReportTest, ReportDisappearsBeforeThatOfTheNextEscort) {
  receiveEscortRewards();
  run(1.1f);
  receiveEscort({.elapsed = kNearMapSeconds, .id = kEscort + 1});
  skipPendingReplies();
  EXPECT_TRUE(find(kCollectRewards));
  EXPECT_EQ(text(kReport), "");
  receiveReport();
  EXPECT_EQ(text(kReport), "") << "the popup hasn't requested the report of this escort yet";
  run(1.1f);
  receiveReport();
  EXPECT_NE(text(kReport), "");
}

TEST_F(TradeTest, NobodyCanHelpDuringTheLastHourOfALongEscort) {
  constexpr uint32_t kHour = 3600;
  receiveEscortToHelp(kFarMap, kFarMapSeconds - kHour);
  skipPendingReplies();
  tap(kSecondPlace);
  EXPECT_TRUE(wasTipShown(texts::tooLateToHelp));
}

TEST_F(TradeTest, PlayerChoosesAgainIfTheSkillOfHisHeroIsTooLowForTheMap) {
  receiveEscortToHelp(kFarMap);
  skipPendingReplies();
  tap(kSecondPlace);
  tap(kFirstHero);
  EXPECT_TRUE(find(kFirstHero)) << "the player can choose another hero";
  EXPECT_TRUE(hasSentNothing());
}

// The player can open his own escort by a tap on his former call for help in the chat.
TEST_F(TradeTest, PlayerCannotCallForHelpAfterTheEndOfHisEscort) {
  receive(25, ViewedEscort, escort({.map = kFarMap}));
  skipPendingReplies();
  tap(kSecondPlace);
  EXPECT_FALSE(wasTipShown(texts::askedForHelp));
}

TEST_F(TradeTest, HelpCanBecomeTooLateWhileThePlayerChoosesAHero) {
  constexpr uint32_t kLastMomentForHelp = kNearMapSeconds / 2;  // on short ways
  receiveEscortToHelp(kNearMap, kLastMomentForHelp - 2);
  skipPendingReplies();
  tap(kSecondPlace);
  EXPECT_FALSE(wasTipShown(texts::tooLateToHelp));
  sleep(3);
  run(1.1f);
  tap(kFirstHero);
  EXPECT_TRUE(wasTipShown(texts::tooLateToHelp));
  EXPECT_TRUE(hasSentNothing());
}

TEST_F(TradeTest, PopupsOpenWithoutWaitingForTheServer) {
  openTradeMain();
  EXPECT_FALSE(Data::isWaiting());
  openPopup<CGHCampLayer>();
  EXPECT_FALSE(Data::isWaiting());
}

// A player who wants to help an escort, but another player has taken the place before him. The server has refused his
// hero, and the client has requested the new state of the escort.
class RefusedHelperTest : public TradeTest {
 protected:
  void SetUp() override {
    constexpr int32_t kPlaceIsTaken = 204;
    TradeTest::SetUp();
    receiveEscortToHelp(kNearMap);
    skipPendingReplies();
    tap(kSecondPlace);
    tap(kFirstHero);
    ASSERT_TRUE(hasSentRequest());
    receive(2, PlayerReply::Refusal, Body().i32(kPlaceIsTaken));
    skipPendingReplies();
  }
  static bool isEscortOpen() { return findOpenScreen<CGHBusinessDefenseLayer>() != nullptr; }
};

TEST_F(RefusedHelperTest, PlayerCanTakeAnotherPlace) {
  tap(kThirdPlace);
  receiveEscortToHelp(kNearMap);
  EXPECT_TRUE(isEscortOpen());
  tap(kFirstHero);
  EXPECT_TRUE(Data::isWaiting()) << "the new state of the escort must not disturb the choice of a hero";
}

TEST_F(RefusedHelperTest, ClosedEscortStaysClosed) {
  root()->ClosePopups();
  receiveEscortToHelp(kNearMap);
  EXPECT_FALSE(isEscortOpen()) << "the new state of the escort must not open its popup";
  EXPECT_FALSE(Data::isWaiting());
}

TEST_F(TradeTest, NoReportIsRequestedWhileRewardsAreCollected) {
  receiveEscort({.elapsed = kNearMapSeconds});
  openEscort(kLeadSlot);
  tap(kCollectRewards);
  ASSERT_TRUE(hasSentRequest());
  const size_t requestsBefore = Data::g_pendingRequests.size();
  run(6);
  EXPECT_EQ(Data::g_pendingRequests.size(), requestsBefore);
}

// --- Herb trips ---

// A player whose gatherer has returned from a herb trip.
class HerbTripTest : public TradeTest {
 protected:
  static void openFinishedTrip(uint8_t map, uint32_t elapsedSeconds) {
    openPopup<CGHBusinessCaiyaoLayer>(kGathererUid);
    skipPendingReplies();
    receive(24, TripState, Body().u16(kGatherer).zeros(1).u8(map).u8(Data::HerbTrip::Finished).u32(elapsedSeconds));
  }
  static void receiveReport(uint32_t durationSeconds, const std::vector<Body>& rewards) {
    constexpr uint8_t kNewSkillLevel = kHerbSkillLevel + 1;
    Body report;
    report.u16(kGatherer).zeros(2).u32(durationSeconds).u8(kNewSkillLevel).u8(static_cast<uint8_t>(rewards.size()));
    for (const Body& reward : rewards) {
      report.raw(reward.bytes());
    }
    receive(24, HerbReport, report);
  }
};

TEST_F(HerbTripTest, ReportAddsUpRewardsOfTheSameKind) {
  g_player.vipLevel = 0;
  const std::vector<uint16_t> gatherers = GetCaiyaoHeroVec();
  EXPECT_THAT(gatherers, testing::Contains(kGatherer)) << "this hero gathers herbs without VIP, too";
  openFinishedTrip(kNearMap, kNearMapSeconds);
  EXPECT_FALSE(find(kCollectRewards)) << "the player first reads the report";
  constexpr uint16_t kUnknownItem = 9999;
  receiveReport(kNearMapSeconds, {items(501, 2), items(501, 3), reward(Thing::Silver, 0, 100),
                                  reward(Thing::Ingots, 0, 7), items(kUnknownItem, 1)});
  const std::string report = text(kReport);
  EXPECT_THAT(report, testing::HasSubstr("*5")) << "2 and 3 pieces of the same item";
  EXPECT_THAT(report, testing::HasSubstr(formatText("%s*100", GameString(texts::silver))));
  EXPECT_THAT(report, testing::HasSubstr("*7"));
  EXPECT_THAT(report, testing::HasSubstr(gameText(texts::skillLevelsGained, "采药", 1)));
}

TEST_F(HerbTripTest, LongReportStaysAboveTheButton) {
  openFinishedTrip(kFarMap, 0);
  std::vector<Body> rewards;
  for (const uint16_t item : {500, 501, 502, 503, 504, 505, 506, 507, 508, 509, 604, 1500}) {
    rewards.push_back(items(item, 10));
  }
  receiveReport(kFarMapSeconds, rewards);
  run(6);  // the tips disappear
  saveGalleryPicture("herbs.png");
  EXPECT_THAT(text(kReport), testing::HasSubstr(Data::CItem::CreateItem(604, 1)->GetItemName()));
  const engine::Node* button = find(kCollectRewards);
  const float bottomOfReport = find(kReport)->toWorldSpace({}).y;
  const float topOfButton = button->toWorldSpace({0, button->size().height}).y;
  EXPECT_GT(bottomOfReport, topOfButton);
}

// --- Robberies ---

// A player who has found an escort to rob, and can rob one today.
class RobberyTest : public TradeTest {
 protected:
  static constexpr const char* kRob = "m_pBtn_Battle";
  static constexpr const char* kSearch = "m_pBtn_Searching";
  static constexpr const char* kRobberiesLeft = "m_pLb_LeftCnt";
  static constexpr int kSecondsInReach = 300;  // time after the search in which the player can rob the escort

  void SetUp() override {
    TradeTest::SetUp();
    openRobbery();
    receive(25, RobberiesLeft, Body().u8(1));
    receiveEscortToRob(50);
    skipPendingReplies();
  }
};

TEST_F(RobberyTest, PlayerCanRobAnEscortForFiveMinutesAfterTheSearch) {
  EXPECT_EQ(text("m_pLb_Fight"), "900") << "the combat power of the defenders";
  root()->updateScreens();
  sleep(kSecondsInReach - 1);
  tap(kRob);
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_EQ(root()->popupNode()->children().size(), 0u) << "no popup may cover the battle";
}

// The server counts a robbery when its battle begins. Before that, it waits in the queue of battles.
TEST_F(RobberyTest, WaitingRobberiesCountForTheDailyLimit) {
  const auto findAnotherEscort = [](uint32_t id) {
    openRobbery();
    receiveEscortToRob(id);
  };
  receive(25, RobberiesLeft, Body().u8(2));
  tap(kRob);
  findAnotherEscort(51);
  EXPECT_EQ(text(kRobberiesLeft), "1");
  tap(kRob);
  EXPECT_EQ(Data::g_battle.queue.countWaiting<Data::Robbery>(), 2);
  findAnotherEscort(52);
  EXPECT_EQ(text(kRobberiesLeft), "0");
  tap(kRob);
  EXPECT_TRUE(wasTipShown(texts::noRobberiesLeft));
}

TEST_F(RobberyTest, PlayerSearchesAgainIfTheEscortIsTooFarAway) {
  sleep(kSecondsInReach + 2);
  tap(kRob);
  EXPECT_TRUE(wasTipShown(texts::escortIsFarAway));
  EXPECT_TRUE(find(kSearch));
  constexpr uint8_t kNothingFound = 1;
  receive(25, FoundEscort, Body().u8(kNothingFound));
  EXPECT_TRUE(wasTipShown(texts::noEscortFound));
  EXPECT_TRUE(find(kSearch));
}

TEST_F(RobberyTest, ReportsShowTheRobbedPlayerAndTheLoot) {
  constexpr uint8_t kDefeat = 0, kVictory = 1;
  const auto& reports = g_guild.PlunderReports;
  GameNet::_SCConvoyTeamInfo& foundEscort = g_guild.ConvoyTeamInfo;
  Data::g_battle.queue.add(Data::Robbery{foundEscort});
  Data::g_battle.queue.startNext();
  foundEscort.members[0].name[0] = '?';  // simulates that the player has found another escort
  Data::g_battle.queue.giveUpCurrent();  // simulates a late reply
  receive(25, Defender, Body().zeros(sizeof(GameNet::EscortDefender)));
  receive(25, RobberyResult, Body().u8(kDefeat));
  EXPECT_EQ(reports.back().won, 0);
  EXPECT_EQ(GameNet::textOf(reports.back().name), "Wu") << "this player's escort was robbed";

  constexpr uint16_t kUnknownItem = 9999;
  constexpr uint64_t kPile = 801;
  Body result;
  result.u8(kVictory).u8(2).raw(items(kUnknownItem, 1, 800).bytes()).raw(items(502, 4, kPile).bytes());
  receive(25, RobberyResult, result);
  ASSERT_EQ(reports.size(), 2u);
  const uint32_t firstCount = reports.back().loot[0].count;
  EXPECT_EQ(firstCount, 4u) << "the report omits the unknown item";
  EXPECT_EQ(g_player.GetItem(kPile)->GetPileNum(), 4u);
  tap("m_pBtn_ShowLog");
  EXPECT_EQ(text("row0/title"), GameString(texts::defeat));
  EXPECT_THAT(text("row1/loot"), testing::HasSubstr("*4"));

  result = Body().u8(kVictory).u8(5);
  result.raw(reward(Thing::Silver, 0, 3000).bytes()).raw(reward(Thing::Ingots, 0, 20).bytes());
  for (const uint16_t item : {503, 812, 817}) {
    result.raw(items(item, 12, 810u + item).bytes());
  }
  receive(25, RobberyResult, result);
  run(6);
  saveGalleryPicture("robberies.png");
  EXPECT_EQ(std::ranges::count(text("row2/loot"), '*'), 5) << "each kind of loot has its number";
}

}  // namespace
}  // namespace Halvorn
