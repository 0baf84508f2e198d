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
#include "tests/game/guild/GuildTest.h"

namespace Halvorn {
namespace {

using Data::g_guild, Data::g_player, Data::g_united;
namespace WaitPhase = Data::WaitPhase;

namespace texts {
constexpr uint32_t silver = 498, defeat = 1360, noCamp = 1372, noRobberiesLeft = 1383, tooManyEscorts = 1390,
                   noEscortFound = 1392, helpRequested = 1397, escortIsFarAway = 1402, askedForHelp = 1403,
                   skillLevelsGained = 1411, robberRepelled = 1412, robberSucceeded = 1413, tooLateToHelp = 1414,
                   heroIsAway = 1584, freePlace = 1969, alreadyHelping = 2197;
}

// Buttons of the popups for escorts and herb trips.
constexpr const char* kSetOut = "m_BtnBegin";
constexpr const char* kCollectRewards = "m_BtnConfire";
// Places of an escort for other players' heroes.
constexpr const char* kSecondPlace = "m_ActorBg1";
constexpr const char* kThirdPlace = "m_ActorBg2";

// The leader of a guild with a trade camp. His lead hero can escort goods, and his fourth partner can gather herbs.
class TradeTest : public GuildTest {
 protected:
  static constexpr uint32_t kEscort = 5001;
  static constexpr uint16_t kLeadIcon = 1, kPartnerIcon = 10;
  static constexpr uint16_t kLeadId = 1, kGatherer = 13;  // hero ids
  static constexpr uint64_t kGathererUid = kPartner + 3;
  static constexpr uint8_t kNearMap = 1, kFarMap = 2;
  static constexpr uint32_t kNearMapSeconds = 600, kFarMapSeconds = 7500;

  // Sub ids of main id 24.
  enum HerbMessage : uint8_t { SkillList = 1, TripState = 3, HerbReport = 5 };
  // Sub ids of main id 25.
  enum EscortMessage : uint8_t {
    CampLevel = 1,
    EscortState = 4,  // opens the popup with an escort in which the player has no hero
    FoundEscort = 5,
    Defender = 6,
    EscortRewards = 7,
    EscortReport = 8,
    EscortList = 9,
    RobberiesLeft = 10,
    OwnEscort = 11,
    RobberyResult = 12
  };

  void SetUp() override {
    GuildTest::SetUp();
    receiveCamp(1);
  }
  static void receiveCamp(uint8_t level) {
    constexpr uint8_t kHeroes = 2, kSkills = 1;
    Body skills;
    skills.u8(kHeroes);
    skills.u16(kLeadId).u8(kSkills).u8(numberOf(TradeKind::Escort)).u8(1).u8(0);   // quality 1, level 0
    skills.u16(kGatherer).u8(kSkills).u8(numberOf(TradeKind::Herbs)).u8(2).u8(4);  // quality 2, level 4
    receive(24, SkillList, skills);
    receive(25, CampLevel, Body().u8(level));
    skipPendingReplies();
  }

  // A place of an escort: a player and his hero, or nobody.
  static Body place(uint32_t roleId = 0, uint16_t heroIcon = 0) {
    constexpr uint8_t kLevel = 40;
    return Body().u32(roleId).u16(heroIcon).u8(kLevel).zeros(1).text(roleId ? "Wu" : "", 24).zeros(1);
  }
  struct EscortFields {
    uint32_t owner = kOwnRole;
    uint16_t heroIcon = kLeadIcon;
    uint8_t map = kNearMap;
    uint32_t elapsed = 0;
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
  static void receiveOwnEscort(const EscortFields& fields) { receive(25, OwnEscort, escort(fields)); }
  // Sends an escort of another player, whom the player can help.
  static void receiveEscortToHelp(uint8_t map, uint32_t elapsed = 0) {
    receive(25, EscortState, escort({.owner = kOtherRole, .heroIcon = kPartnerIcon, .map = map, .elapsed = elapsed}));
  }
  // Sends an escort of another player, whom the player can rob.
  static void receiveEscortToRob(uint32_t id) {
    constexpr uint8_t kFound = 0;
    constexpr uint32_t kDefendersPower = 900;
    const Body found = escort({.owner = kOtherRole, .heroIcon = kPartnerIcon, .id = id});
    receive(25, FoundEscort, Body().u8(kFound).raw(found.bytes()).u32(kDefendersPower));
  }
  // Sends the end of the player's escort, whose rewards he has collected.
  static void receiveEscortRewards(const Body& rewards = Body().u8(0)) {
    constexpr uint8_t kNewSkillLevel = 1;
    receive(25, EscortRewards, Body().u32(kEscort).raw(rewards.bytes()).u16(kLeadId).u8(kNewSkillLevel));
  }

  static Body reward(uint8_t kind, uint16_t id, uint32_t count, uint64_t uid = 0) {
    return Body().u8(kind).u16(id).u32(count).u64(uid).zeros(8);
  }
  static Body items(uint16_t id, uint32_t count, uint64_t uid = 0) { return reward(Thing::Item, id, count, uid); }
};

// Battles refresh all screens when they end, which can be at any time.
TEST_F(TradeTest, PopupsKeepTheirStateUntilThePlayerLeavesTheGuild) {
  struct Case {
    const char* label;
    std::function<void()> open;
    std::string part, textOfPart;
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
    for (int refresh = 0; refresh < 2; ++refresh) {
      EXPECT_TRUE(find(c.part));
      EXPECT_THAT(text(c.part), testing::HasSubstr(c.textOfPart));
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
  g_player.DestoryAssignItem(kPartner + 1, Data::EType::Hero);  // makes room for the namesake
  g_player.Put(Data::CHero::CreateDropHero(partnerHero().GetID(), kNamesake));
  openPopup<CGHBusinessSkillLayer>();
  run(0.1f);
  std::vector<std::string> names;
  for (int row = 0; find(formatText("row%d/name", row)); ++row) {
    names.push_back(text(formatText("row%d/name", row)));
  }
  EXPECT_EQ(std::ranges::count(names, partnerHero().GetItemName()), 1);
  EXPECT_GT(names.size(), 1u);
}

TEST_F(TradeTest, HeroIsAwayUntilTheRewardsOfHisEscortAreCollected) {
  receiveOwnEscort({.owner = kOtherRole, .map = kFarMap, .id = 7});
  EXPECT_FALSE(findEscortOfHero(0)) << "another player's hero can have the same picture";
  receiveOwnEscort({.map = kFarMap});
  ASSERT_TRUE(findEscortOfHero(0));
  EXPECT_EQ(findEscortOfHero(0)->id, kEscort);
  receive(25, EscortList, Body().u8(0));
  EXPECT_FALSE(findEscortOfHero(0)) << "an escort that the list lacks has ended";
  receive(25, EscortList, Body().u8(1).raw(escort({.map = kFarMap}).bytes()));

  openEscort(0);
  EXPECT_TRUE(find("m_pTime"));
  skipPendingReplies();
  engine::setClock(1000);
  run(0.1f);
  tap(kSecondPlace);
  EXPECT_TRUE(wasTipShown(texts::askedForHelp));
  EXPECT_EQ(text(kSecondPlace), GameString(texts::helpRequested));
  constexpr int kSecondsBetweenCalls = 180;
  sleep(5);
  EXPECT_EQ(findEscortOfHero(0)->helpCountdown, kSecondsBetweenCalls - 5);

  receiveEscortRewards(Body().u8(1).raw(items(502, 2, 777).bytes()));
  EXPECT_FALSE(findEscortOfHero(0));
  EXPECT_TRUE(find(kSetOut)) << "the hero can start the next escort";
  EXPECT_EQ(g_player.GetItem(777)->GetPileNum(), 2u);
  EXPECT_EQ(lead().GetHeroBusinessSkillLevel(numberOf(TradeKind::Escort)), 1);
}

// A finished escort prevents new ones until the player has collected its rewards.
TEST_F(TradeTest, FinishedEscortOpensEvenIfThePlayerCouldNotStartIt) {
  const uint16_t iconOfSecondHero = g_player.GetBag().getHero(1)->GetIconId();
  for (const bool hasCamp : {true, false}) {
    SCOPED_TRACE(hasCamp ? "the second hero, without VIP" : "a guild without a camp");
    receiveCamp(hasCamp ? 1 : 0);
    g_player.vipLevel = hasCamp ? 0 : 8;
    receiveOwnEscort({.heroIcon = iconOfSecondHero, .elapsed = kNearMapSeconds});
    for (const auto& open :
         {std::function<void()>([] { openMostUrgentEscort(); }), std::function<void()>([] { openEscort(1); })}) {
      open();
      EXPECT_TRUE(find(kCollectRewards));
      skipPendingReplies();
      root()->popupNode()->removeAllChildren();
    }
  }

  openMostUrgentEscort();
  skipPendingReplies();
  receiveEscortRewards();
  tap(kSetOut);
  EXPECT_TRUE(wasTipShown(texts::noCamp)) << "a new escort needs a camp";
}

TEST_F(TradeTest, HelpingHeroIsAwayAndAnotherOneCanSetOut) {
  receiveOwnEscort({.owner = kOtherRole, .map = kFarMap, .id = 7, .secondPlace = place(kOwnRole, lead().GetIconId())});
  openPopup<CGHCampLayer>();
  run(0.1f);
  EXPECT_EQ(text("m_lbHeroStatus0"), GameString(texts::heroIsAway));
  openEscort(0);
  EXPECT_TRUE(find("m_pTime"));
  skipPendingReplies();
  EXPECT_EQ(text(kThirdPlace), GameString(texts::freePlace));
  tap(kThirdPlace);
  EXPECT_TRUE(wasTipShown(texts::alreadyHelping)) << "a player can help an escort with one hero only";
  root()->popupNode()->removeAllChildren();

  openMostUrgentEscort();
  EXPECT_TRUE(find(kSetOut)) << "another hero can start an escort";
  root()->popupNode()->removeAllChildren();
  Data::CHero* heroWithSkill = g_player.GetBag().getHero(2);
  heroWithSkill->SetHeroBusinessSkill(numberOf(TradeKind::Escort), 1, 0);
  openMostUrgentEscort();
  EXPECT_THAT(text("leaderName"), testing::StartsWith(heroWithSkill->GetItemName()));
}

TEST_F(TradeTest, VipLevelLimitsTheNumberOfEscorts) {
  g_player.vipLevel = 0;
  receiveOwnEscort({.heroIcon = g_player.GetBag().getHero(1)->GetIconId(), .map = kFarMap});
  openEscort(0);
  skipPendingReplies();
  tap(kSetOut);
  EXPECT_TRUE(wasTipShown(texts::tooManyEscorts));
  EXPECT_FALSE(find(kCollectRewards));
}

TEST_F(TradeTest, EscortReportListsRewardsAndRobbers) {
  receiveOwnEscort({.elapsed = kNearMapSeconds});
  openEscort(0);
  skipPendingReplies();
  constexpr uint8_t kFormerSkillLevel = 3, kNewSkillLevel = 4, kRewards = 2;
  Body report;
  report.u8(kFormerSkillLevel).u32(kNearMapSeconds).u8(kRewards);
  report.raw(reward(Thing::Silver, 0, 3000).bytes()).raw(items(502, 2).bytes()).u16(kLeadId).u8(kNewSkillLevel);
  receive(25, EscortReport, report.text("慕容晚晴#7#1#银两*1000|云边鹤#8#0#", 500));
  run(0.1f);
  saveGalleryPicture("escort_report.png");
  const std::string shownReport = text("m_tips");
  for (const std::string& line :
       {GameString(texts::silver) + std::string("*3000"), gameText(texts::skillLevelsGained, "押镖", 1),
        gameText(texts::robberRepelled, "云边鹤"), gameText(texts::robberSucceeded, "慕容晚晴", "银两*1000")}) {
    EXPECT_THAT(shownReport, testing::HasSubstr(line));
  }

  // The next escort ends while the popup is open.
  receiveEscortRewards();
  run(1.1f);
  receiveOwnEscort({.elapsed = kNearMapSeconds, .id = kEscort + 1});
  skipPendingReplies();
  EXPECT_TRUE(find(kCollectRewards));
  EXPECT_EQ(text("m_tips"), "");
  receive(25, EscortReport, report);
  EXPECT_EQ(text("m_tips"), "") << "the popup hasn't requested this report yet";
  run(1.1f);
  receive(25, EscortReport, report);
  EXPECT_NE(text("m_tips"), "");
}

TEST_F(TradeTest, PlayerHelpsOnlyEscortsThatAreOpenToHim) {
  constexpr uint32_t kSecondsLeft = 3600;
  receiveEscortToHelp(kFarMap, kFarMapSeconds - kSecondsLeft);
  skipPendingReplies();
  tap(kSecondPlace);
  EXPECT_TRUE(wasTipShown(texts::tooLateToHelp));

  constexpr uint8_t kMapForHigherCamps = 2;
  receiveEscortToHelp(kMapForHigherCamps);
  skipPendingReplies();
  tap(kSecondPlace);
  tap("hero0");
  EXPECT_TRUE(find("hero0")) << "the hero can't go that far, so the player can choose another one";
  EXPECT_EQ(Data::g_Loading, WaitPhase::None);

  receive(25, EscortState, escort({.map = kFarMap}));
  skipPendingReplies();
  tap(kSecondPlace);
  EXPECT_FALSE(wasTipShown(texts::askedForHelp)) << "the player's own escort has ended since he called for help";
}

TEST_F(TradeTest, HelpCanBecomeTooLateWhileThePlayerChoosesAHero) {
  const auto chooseHeroAfter = [](uint32_t elapsed) {
    root()->popupNode()->removeAllChildren();
    receiveEscortToHelp(kNearMap, elapsed);
    skipPendingReplies();
    tap(kSecondPlace);
  };
  chooseHeroAfter(kNearMapSeconds / 2 - 2);
  EXPECT_FALSE(wasTipShown(texts::tooLateToHelp)) << "on short ways, players can help during the first half";
  sleep(3);
  run(1.1f);
  tap("hero0");
  EXPECT_TRUE(wasTipShown(texts::tooLateToHelp));
  EXPECT_EQ(Data::g_Loading, WaitPhase::None);
}

TEST_F(TradeTest, PopupsOpenWithoutWaitingForTheServer) {
  openTradeMain();
  EXPECT_FALSE(Data::isWaiting());
  openPopup<CGHCampLayer>();
  EXPECT_FALSE(Data::isWaiting());
}

// The server refuses a hero's help if another player was faster. The client then requests the escort's new state.
TEST_F(TradeTest, RefusedHelpUpdatesTheEscortOnlyIfItIsStillOpen) {
  constexpr int32_t kPlaceIsTaken = 204;
  for (const bool staysOpen : {true, false}) {
    SCOPED_TRACE(staysOpen ? "stays open" : "is closed");
    receiveEscortToHelp(kNearMap);
    skipPendingReplies();
    tap(kSecondPlace);
    tap("hero0");
    ASSERT_EQ(Data::g_Loading, WaitPhase::RequestSent);
    receive(2, 1, Body().i32(kPlaceIsTaken));
    skipPendingReplies();
    if (staysOpen) tap(kThirdPlace);
    if (!staysOpen) root()->ClosePopups();

    receiveEscortToHelp(kNearMap);
    EXPECT_EQ(findOpenScreen<CGHBusinessDefenseLayer>() != nullptr, staysOpen);
    if (staysOpen) tap("hero0");
    EXPECT_EQ(Data::isWaiting(), staysOpen) << "the choice of a hero for the third place must still work";
    skipPendingReplies();
    root()->ClosePopups();
  }
}

TEST_F(TradeTest, NoReportIsRequestedWhileRewardsAreCollected) {
  receiveOwnEscort({.elapsed = kNearMapSeconds});
  openEscort(0);
  tap(kCollectRewards);
  ASSERT_EQ(Data::g_Loading, WaitPhase::RequestSent);
  const size_t requestsBefore = Data::g_pendingRequests.size();
  run(6);
  EXPECT_EQ(Data::g_pendingRequests.size(), requestsBefore);
}

// A player whose gatherer has returned from a herb trip.
class HerbTripTest : public TradeTest {
 protected:
  static void openFinishedTrip(uint8_t map, uint32_t elapsed) {
    openPopup<CGHBusinessCaiyaoLayer>(kGathererUid);
    skipPendingReplies();
    receive(24, TripState, Body().u16(kGatherer).zeros(1).u8(map).u8(Data::HerbTrip::Finished).u32(elapsed));
  }
  static void receiveReport(uint32_t duration, const std::vector<Body>& rewards) {
    constexpr uint8_t kNewSkillLevel = 5;
    Body report;
    report.u16(kGatherer).zeros(2).u32(duration).u8(kNewSkillLevel).u8(static_cast<uint8_t>(rewards.size()));
    for (const Body& one : rewards) {
      report.raw(one.bytes());
    }
    receive(24, HerbReport, report);
  }
};

TEST_F(HerbTripTest, ReportAddsUpRewardsOfTheSameKind) {
  g_player.vipLevel = 0;
  EXPECT_THAT(GetCaiyaoHeroVec(), testing::Contains(kGatherer)) << "this hero gathers herbs without VIP, too";
  openFinishedTrip(kNearMap, kNearMapSeconds);
  EXPECT_FALSE(find(kCollectRewards)) << "the player first reads the report";
  constexpr uint16_t kUnknownItem = 9999;
  receiveReport(kNearMapSeconds, {items(501, 2), items(501, 3), reward(Thing::Silver, 0, 100),
                                  reward(Thing::Ingots, 0, 7), items(kUnknownItem, 1)});
  const std::string report = text("m_tips");
  EXPECT_THAT(report, testing::HasSubstr("*5"));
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
  const auto heightAt = [](const char* name, float partOfNode) {
    const engine::Node* node = find(name);
    return node->toWorldSpace({0, node->size().height * partOfNode}).y;
  };
  run(6);  // the tips disappear
  saveGalleryPicture("herbs.png");
  EXPECT_THAT(text("m_tips"), testing::HasSubstr(Data::CItem::CreateItem(604, 1)->GetItemName()));
  constexpr float kBottom = 0, kTop = 1;
  EXPECT_GT(heightAt("m_tips", kBottom), heightAt(kCollectRewards, kTop));
}

// A player who has found an escort to rob, and can rob one today.
class RobberyTest : public TradeTest {
 protected:
  static constexpr const char* kRob = "m_pBtn_Battle";
  static constexpr const char* kSearch = "m_pBtn_Searching";

  void SetUp() override {
    TradeTest::SetUp();
    openRobbery();
    receive(25, RobberiesLeft, Body().u8(1));
    receiveEscortToRob(50);
    skipPendingReplies();
  }
};

TEST_F(RobberyTest, PlayerCanAttackDuringTheFirstHalfOfTheWay) {
  EXPECT_EQ(text("m_pLb_Fight"), "900");
  root()->updateScreens();
  sleep(kNearMapSeconds / 2 - 1);
  tap(kRob);
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_EQ(root()->popupNode()->children().size(), 0u) << "no popup may cover the battle";
}

TEST_F(RobberyTest, WaitingRobberiesCountForTheDailyLimit) {
  const auto findAnotherEscort = [](uint32_t id) {
    openRobbery();
    receiveEscortToRob(id);
  };
  receive(25, RobberiesLeft, Body().u8(2));
  tap(kRob);
  findAnotherEscort(51);
  EXPECT_EQ(text("m_pLb_LeftCnt"), "1");
  tap(kRob);
  EXPECT_EQ(Data::g_battle.queue.countWaiting<Data::Robbery>(), 2);
  findAnotherEscort(52);
  EXPECT_EQ(text("m_pLb_LeftCnt"), "0");
  tap(kRob);
  EXPECT_TRUE(wasTipShown(texts::noRobberiesLeft));
}

TEST_F(RobberyTest, PlayerSearchesAgainIfTheEscortIsTooFarAway) {
  sleep(kNearMapSeconds / 2 + 2);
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
  Data::g_battle.queue.add(Data::Robbery{g_guild.ConvoyTeamInfo});
  Data::g_battle.queue.startNext();
  g_guild.ConvoyTeamInfo.members[0].name[0] = '?';  // simulates that the player has found another escort
  Data::g_battle.queue.giveUpCurrent();             // simulates a late reply
  receive(25, Defender, Body().zeros(sizeof(GameNet::EscortDefender)));
  receive(25, RobberyResult, Body().u8(kDefeat));
  EXPECT_EQ(g_guild.PlunderReports.back().won, 0);
  EXPECT_EQ(GameNet::textOf(g_guild.PlunderReports.back().name), "Wu") << "this player's escort was robbed";

  constexpr uint16_t kUnknownItem = 9999;
  Body result;
  result.u8(kVictory).u8(2).raw(items(kUnknownItem, 1, 800).bytes()).raw(items(502, 4, 801).bytes());
  receive(25, RobberyResult, result);
  ASSERT_EQ(g_guild.PlunderReports.size(), 2u);
  EXPECT_EQ(+g_guild.PlunderReports.back().loot[0].count, 4u) << "the report omits the unknown item";
  EXPECT_EQ(g_player.GetItem(801)->GetPileNum(), 4u);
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
