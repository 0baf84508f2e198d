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
                   noEscortFound = 1392, ingots = 1410, helpRequested = 1397, escortIsFarAway = 1402,
                   callForHelpSent = 1403, skillLevelsGained = 1411, robberRepelled = 1412, robberSucceeded = 1413,
                   tooLateToHelp = 1414, heroIsAway = 1584, freePlace = 1969, alreadyHelping = 2197;
}

// Parts of the popups for escorts and herb trips.
constexpr const char* kSetOut = "m_BtnBegin";
constexpr const char* kRemainingTime = "m_pTime";
constexpr const char* kReport = "m_tips";
constexpr const char* kCollectRewards = "m_BtnConfire";
// Places for the heroes of other players in the popup of an escort.
constexpr const char* kFirstHelpersPlace = "m_ActorBg1";
constexpr const char* kSecondHelpersPlace = "m_ActorBg2";
// First hero in the popup where the player chooses one.
constexpr const char* kFirstHero = "hero0";
// Parts of the popup for robberies.
constexpr const char* kSearch = "m_pBtn_Searching";
constexpr const char* kCombatPowerOfDefenders = "m_pLb_Fight";

constexpr uint16_t kOintment = 501, kUnknownItem = 9999;  // item ids

// Returns a list as messages contain it: the number of its records in one byte, and then the records.
peer::Body listOf(const std::vector<peer::Body>& records) {
  peer::Body list;
  list.u8(static_cast<uint8_t>(records.size()));
  for (const peer::Body& record : records) {
    list.raw(record.bytes());
  }
  return list;
}

// The leader of a guild with a trade camp. The lead hero can escort goods, and the fourth partner can gather herbs.
class TradeTest : public GuildTest {
 protected:
  static constexpr peer::MessageId kRobberyResult{25, 12};
  static constexpr uint32_t kEscort = 5001, kOtherEscort = 7;  // ids
  static constexpr uint16_t kLeadHeroIcon = 1, kPartnerIcon = 10;
  static constexpr int kLeadSlot = 0, kPartnerSlot = 1;  // slots of the bag
  static constexpr uint16_t kGatherer = kBeggar + 3;     // hero id of the fourth partner
  static constexpr uint64_t kGathererUid = kPartner + 3;
  static constexpr uint8_t kEscortSkillLevel = 0, kHerbSkillLevel = 4;
  static constexpr uint8_t kNearMap = 1, kFarMap = 2;
  static constexpr uint32_t kNearMapSeconds = 600, kFarMapSeconds = 7500;

  void SetUp() override {
    GuildTest::SetUp();
    receiveCampAndSkills(1);
  }
  // Puts a hero of the same kind as the first partner, and so with the same name, in the place of the second partner.
  static void replaceSecondPartnerByNamesakeOfFirst() {
    constexpr uint64_t kNamesake = 900;
    removeHero(kPartner + 1);
    g_player.Put(Data::CHero::CreateDropHero(partnerHero().GetID(), kNamesake));
  }
  // Opens the list of trade skills, and returns the names of the heroes in it.
  static std::vector<std::string> namesInSkillList() {
    openPopup<CGHBusinessSkillLayer>();
    run(0.1f);
    std::vector<std::string> names;
    for (int row = 0; find(formatText("row%d/name", row)); ++row) {
      names.push_back(text(formatText("row%d/name", row)));
    }
    return names;
  }
  static void teachEscortSkill(Data::CHero& hero) {
    constexpr uint8_t kLowestQuality = 1, kLowestLevel = 0;
    hero.SetHeroBusinessSkill(numberOf(TradeKind::Escort), kLowestQuality, kLowestLevel);
  }
  // Opens an escort of the lead hero, who stays away for two hours.
  static void openOwnEscort() {
    receiveEscort({.map = kFarMap});
    openEscort(kLeadSlot);
  }
  // Opens the popup where the player starts an escort. He must have no escort of his own yet.
  static void openNewEscort() { openMostUrgentEscort(); }
  static void openNewEscortOfLeadHero() { openEscort(kLeadSlot); }
  static Escort* findEscortOfLeadHero() { return findEscortOfHero(kLeadSlot); }
  // In the popup of the player's own escort, asks other players for help.
  static void callForHelp() {
    allowNextTap();
    tap(kFirstHelpersPlace);
  }
  // In the popup of another player's escort, opens the list from which the player chooses a hero as helper.
  static void offerHelp() {
    allowNextTap();
    tap(kFirstHelpersPlace);
  }

  // --- Time ---

  // Stops the clock. After that, only advanceClock() changes the time.
  static void stopClock() {
    engine::setClock(1000);
    run(0.1f);
  }
  // Advances the clock, and runs until the open popup has updated its times, which it does every second.
  static void advanceClock(int seconds) {
    sleep(seconds);
    run(1.1f);
  }

  // --- Messages of the server ---

  static constexpr uint8_t kNoCamp = 0;
  // Simulates the server's messages with the level of the guild's trade camp, and with the trade skills of the player's
  // heroes.
  static void receiveCampAndSkills(uint8_t campLevel) {
    constexpr uint8_t kHeroes = 2, kSkills = 1, kLowQuality = 1, kMiddleQuality = 2;
    constexpr uint8_t kEscortSkill = numberOf(TradeKind::Escort), kHerbSkill = numberOf(TradeKind::Herbs);
    Body skills;
    skills.u8(kHeroes);
    skills.u16(kLeadId).u8(kSkills).u8(kEscortSkill).u8(kLowQuality).u8(kEscortSkillLevel);
    skills.u16(kGatherer).u8(kSkills).u8(kHerbSkill).u8(kMiddleQuality).u8(kHerbSkillLevel);
    receive(message::TradeSkills, skills);
    receive(message::BuildCamp, Body().u8(campLevel));
    allowNextTap();
  }

  // Returns the record of a place of an escort, with a player and his hero. Without arguments, the place is free.
  static Body place(uint32_t roleId = 0, uint16_t heroIcon = 0, const std::string& playersName = "Wu") {
    constexpr uint8_t kLevel = 40;
    return Body().u32(roleId).u16(heroIcon).u8(kLevel).zeros(1).text(roleId ? playersName : "", 24).zeros(1);
  }
  struct EscortFields {
    uint32_t owner = kPlayer;           // role id
    uint16_t heroIcon = kLeadHeroIcon;  // icon of the owner's hero who leads the escort
    uint8_t map = kNearMap;
    uint32_t elapsed = 0;  // seconds since the departure
    uint32_t id = kEscort;
    Body secondPlace = place();
    std::string ownersName = "Wu";
  };
  // Returns the record of an escort. Its last three places are free.
  static Body escort(const EscortFields& fields) {
    constexpr uint8_t kOwnersVipLevel = 6;
    Body body;
    body.u32(fields.id).u8(fields.map).u32(fields.elapsed).u8(kOwnersVipLevel).zeros(1);
    body.raw(place(fields.owner, fields.heroIcon, fields.ownersName).bytes()).raw(fields.secondPlace.bytes());
    return body.raw(place().bytes()).raw(place().bytes()).raw(place().bytes());
  }
  // Simulates the server's message with the new state of an escort. One of the player's heroes leads the escort or
  // helps to protect it.
  static void receiveEscort(const EscortFields& fields) { receive(message::EscortUpdate, escort(fields)); }
  static void receiveFinishedEscortOfLeadHero() { receiveEscort({.elapsed = kNearMapSeconds}); }
  // Simulates the state of another player's escort that the lead hero helps to protect.
  static void sendLeadToHelpAnotherPlayer() {
    const Body placeOfLead = place(kPlayer, lead().GetIconId());
    receiveEscort({.owner = kOtherPlayer, .map = kFarMap, .id = kOtherEscort, .secondPlace = placeOfLead});
  }
  static void receiveListWithEscortOfLeadHero() { receive(message::ListEscorts, listOf({escort({})})); }
  static void receiveListWithoutEscorts() { receive(message::ListEscorts, listOf({})); }
  // Simulates the server's reply after the player has tapped a call for help in the chat. The game then opens the popup
  // with this escort.
  static void openEscortFromChat(const EscortFields& fields) { receive(message::ViewEscort, escort(fields)); }
  // Calls openEscortFromChat with the escort of another member, whom the player can help.
  static void receiveEscortToHelp(uint8_t map, uint32_t elapsed = 0) {
    openEscortFromChat({.owner = kOtherPlayer, .heroIcon = kPartnerIcon, .map = map, .elapsed = elapsed});
  }
  static constexpr uint32_t kDefendersPower = 900;  // combat power
  // Simulates the result of a search: an escort that the player can rob.
  static void receiveEscortToRob(uint32_t id, const std::string& owner = "Wu") {
    constexpr uint8_t kFound = 0;
    const Body found = escort({.owner = kOtherPlayer, .heroIcon = kPartnerIcon, .id = id, .ownersName = owner});
    receive(message::SearchEscort, Body().u8(kFound).raw(found.bytes()).u32(kDefendersPower));
  }
  // Simulates the server's message with the rewards of the player's escort. The escort ends with this message.
  static void receiveEscortRewards(const std::vector<Body>& rewards = {}, uint8_t newSkillLevel = 1) {
    receive(message::CollectEarnings, Body().u32(kEscort).raw(listOf(rewards).bytes()).u16(kLeadId).u8(newSkillLevel));
  }

  // These functions return the record of a reward. `kind` is a kind of Thing.
  static Body reward(uint8_t kind, uint16_t id, uint32_t count, uint64_t uid = 0) {
    return Body().u8(kind).u16(id).u32(count).u64(uid).zeros(8);
  }
  static Body items(uint16_t id, uint32_t count, uint64_t uid) { return reward(Thing::Item, id, count, uid); }
  static Body items(uint16_t id, uint32_t count) { return items(id, count, pileUid(id)); }
  static Body silver(uint32_t amount) { return reward(Thing::Silver, 0, amount); }
  static Body ingots(uint32_t amount) { return reward(Thing::Ingots, 0, amount); }
};

// The game refreshes all screens whenever a battle ends. This can be while the player is choosing something.
TEST_F(TradeTest, PopupsKeepTheirStateUntilThePlayerLeavesTheGuild) {
  struct Case {
    const char* label;
    std::function<void()> open;
    std::string node;  // shows the popup's state
    std::string textOfNode = "";
  };
  const auto openMapsForRobbery = [] {
    openRobbery();
    allowNextTap();
    tap(kSearch);
  };
  const Case cases[]{
      {.label = "exercise room with a chosen partner",
       .open =
           [] {
             const char* const secondPartner = "m_pSpriteHead1";
             openPopup<CGHExerciseRoomLayer>();
             tap(secondPartner);
           },
       .node = "m_pSpriteRight1"},
      {.label = "trade", .open = openTradeMain, .node = "m_pBtnEscort"},
      {.label = "trade skills for herbs",
       .open =
           [] {
             openTradeSkills();
             tap("m_pBtn_Herbs");
           },
       .node = "row0/name",
       .textOfNode = "墨鸦"},
      {.label = "new escort with a chosen map",
       .open =
           [] {
             constexpr engine::Point kMap{240, 400};
             openMostUrgentEscort();
             tap(kSetOut);
             tap(kMap);
           },
       .node = "m_pTip",
       .textOfNode = "一个时辰"},
      {.label = "heroes for an escort",
       .open =
           [] { openPopup<CChooseCharacterLayer>(EscortPlace{.escortId = kEscort, .mapId = kNearMap, .index = 1}); },
       .node = "m_Info3",
       .textOfNode = "燕小羽"},
      {.label = "maps for a herb trip",
       .open =
           [] {
             openHerbTrip();
             allowNextTap();
             tap(kSetOut);
           },
       .node = "map1"},
      {.label = "maps for a robbery", .open = openMapsForRobbery, .node = "map1"},
      {.label = "escort to rob",
       .open =
           [&] {
             openMapsForRobbery();
             tap("map1");
             receiveEscortToRob(kOtherEscort);
           },
       .node = kCombatPowerOfDefenders,
       .textOfNode = std::to_string(kDefendersPower)},
      {.label = "reports of robberies",
       .open =
           [] {
             constexpr uint8_t kDefeat = 0;
             receive(kRobberyResult, Body().u8(kDefeat));
             openPopup<CGHBusinessReportLayer>();
           },
       .node = "row0/title",
       .textOfNode = GameString(texts::defeat)},
  };
  g_player.level = 39;  // the exercise room only admits players below level 40
  g_player.robberiesLeft = 1;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.label);
    receiveCampAndSkills(2);
    c.open();
    for (const char* moment : {"before the refresh", "after the refresh"}) {
      EXPECT_TRUE(find(c.node)) << moment;
      EXPECT_THAT(text(c.node), testing::HasSubstr(c.textOfNode)) << moment;
      root()->updateScreens();
    }

    receiveMembership(kNoGuild);
    EXPECT_EQ(shownPage(), Page::Hub);
    EXPECT_EQ(countPopups(), 0u) << "the popup must close, because the player has left the guild";
    allowNextTap();
    enterHall();
  }
}

TEST_F(TradeTest, TripTimeOmitsUnitsThatAreZero) {
  constexpr int kDay = 86400, kHour = 3600, kMinute = 60;
  EXPECT_EQ(formatTripTime(kDay + kHour + kMinute + 1), "1天1小时1分1秒");
  EXPECT_EQ(formatTripTime(kHour), "1小时");
  EXPECT_EQ(formatTripTime(0), "--------") << "dashes stand for a time without any unit";
}

TEST_F(TradeTest, SkillListShowsHeroesOfTheSameNameOnce) {
  replaceSecondPartnerByNamesakeOfFirst();
  const std::string nameOfBothPartners = partnerHero().GetItemName();
  const std::vector<std::string> names = namesInSkillList();
  EXPECT_EQ(std::ranges::count(names, nameOfBothPartners), 1) << "both partners must share a row";
  EXPECT_GT(names.size(), 1u) << "the list must also show the other heroes";
}

// --- Escorts ---

// The game recognizes the hero who leads an escort by his icon. But a hero of another player can have the same one.
TEST_F(TradeTest, HeroLeadsOnlyTheEscortOfHisOwnPlayer) {
  receiveEscort({.owner = kOtherPlayer, .heroIcon = kLeadHeroIcon, .id = kOtherEscort});
  EXPECT_FALSE(findEscortOfLeadHero());
  receiveEscort({.owner = kPlayer, .heroIcon = kLeadHeroIcon, .id = kEscort});
  ASSERT_TRUE(findEscortOfLeadHero());
  EXPECT_EQ(findEscortOfLeadHero()->id, kEscort);
}

TEST_F(TradeTest, EscortHasEndedIfTheServersListOmitsIt) {
  receiveListWithEscortOfLeadHero();
  ASSERT_TRUE(findEscortOfLeadHero());
  receiveListWithoutEscorts();
  EXPECT_FALSE(findEscortOfLeadHero());
}

TEST_F(TradeTest, HeroIsAwayUntilTheRewardsOfHisEscortAreCollected) {
  receiveListWithEscortOfLeadHero();
  openEscort(kLeadSlot);
  EXPECT_TRUE(find(kRemainingTime)) << "the hero is away";
  receiveFinishedEscortOfLeadHero();
  receiveEscortRewards();
  EXPECT_FALSE(findEscortOfLeadHero());
  EXPECT_TRUE(find(kSetOut)) << "the hero can lead the next escort";
}

TEST_F(TradeTest, EscortOfTheLeadHeroBringsItemsAndRaisesHisSkill) {
  constexpr uint64_t kPileUid = 777;
  constexpr uint8_t kNewSkillLevel = kEscortSkillLevel + 1;
  receiveFinishedEscortOfLeadHero();
  receiveEscortRewards({items(kIronSand, 2, kPileUid)}, kNewSkillLevel);
  EXPECT_EQ(g_player.GetItem(kPileUid)->GetPileNum(), 2u);
  EXPECT_EQ(lead().GetHeroBusinessSkillLevel(numberOf(TradeKind::Escort)), kNewSkillLevel);
}

TEST_F(TradeTest, FreePlaceOfAnEscortShowsThatThePlayerHasCalledForHelp) {
  openOwnEscort();
  callForHelp();
  EXPECT_TRUE(wasTipShown(texts::callForHelpSent));
  EXPECT_EQ(text(kFirstHelpersPlace), GameString(texts::helpRequested));
}

TEST_F(TradeTest, CallForHelpBeginsACountdownOfThreeMinutesToTheNextOne) {
  openOwnEscort();
  stopClock();  // so that exactly five seconds pass
  callForHelp();
  advanceClock(5);
  EXPECT_EQ(findEscortOfLeadHero()->helpCountdown, 180 - 5);
}

// New escorts need a VIP level and a camp. If a finished escort needed them, too, the player could neither collect its
// rewards nor start another escort.
TEST_F(TradeTest, FinishedEscortOpensWithoutVipLevelAndCamp) {
  receiveEscort({.heroIcon = kPartnerIcon, .elapsed = kNearMapSeconds});  // has just arrived
  g_player.vipLevel = 0;
  receiveCampAndSkills(kNoCamp);
  openEscort(kPartnerSlot);
  EXPECT_TRUE(find(kCollectRewards));
  root()->ClosePopups();
  openMostUrgentEscort();
  EXPECT_TRUE(find(kCollectRewards)) << "the finished escort is the most urgent one";
}

// Without a camp, the player can still collect the rewards of his last escort. The popup then offers him the next one.
TEST_F(TradeTest, NextEscortNeedsACamp) {
  receiveFinishedEscortOfLeadHero();
  receiveCampAndSkills(kNoCamp);
  openEscort(kLeadSlot);
  allowNextTap();
  receiveEscortRewards();
  tap(kSetOut);
  EXPECT_TRUE(wasTipShown(texts::noCamp));
}

TEST_F(TradeTest, HeroWhoHelpsAnEscortIsAway) {
  const char* const statusOfLeadHero = "m_lbHeroStatus0";
  sendLeadToHelpAnotherPlayer();
  openPopup<CGHCampLayer>();
  run(0.1f);
  EXPECT_EQ(text(statusOfLeadHero), GameString(texts::heroIsAway));
  openEscort(kLeadSlot);
  EXPECT_TRUE(find(kRemainingTime)) << "the popup must show when he returns";
}

TEST_F(TradeTest, PlayerCannotSendASecondHeroToHelpTheSameEscort) {
  sendLeadToHelpAnotherPlayer();
  openEscort(kLeadSlot);  // the other player's escort
  allowNextTap();
  EXPECT_EQ(text(kSecondHelpersPlace), GameString(texts::freePlace));
  tap(kSecondHelpersPlace);
  EXPECT_TRUE(wasTipShown(texts::alreadyHelping));
}

TEST_F(TradeTest, GameProposesAHeroWithTheEscortSkillAsLeader) {
  const char* const proposedLeader = "leaderName";
  Data::CHero& secondPartner = partnerHero(/*index=*/1);
  sendLeadToHelpAnotherPlayer();  // the lead hero has the skill, too, and would be proposed if he were at home
  teachEscortSkill(secondPartner);
  openNewEscort();
  EXPECT_TRUE(find(kSetOut)) << "the popup must offer a new escort";
  EXPECT_THAT(text(proposedLeader), testing::StartsWith(secondPartner.GetItemName()))
      << "the first partner hasn't learned the skill";
}

TEST_F(TradeTest, VipLevelLimitsTheNumberOfEscorts) {
  const char* const confirmMap = "m_BtnConfire";
  g_player.vipLevel = 0;  // allows one escort at once
  receiveEscort({.heroIcon = kPartnerIcon});
  openNewEscortOfLeadHero();
  tap(kSetOut);
  EXPECT_TRUE(wasTipShown(texts::tooManyEscorts));
  EXPECT_FALSE(find(confirmMap)) << "the player must not get as far as the choice of a map";
}

// A player who looks at his escort, which has just arrived. Two players have tried to rob it.
class EscortReportTest : public TradeTest {
 protected:
  void SetUp() override {
    TradeTest::SetUp();
    receiveFinishedEscortOfLeadHero();
    openEscort(kLeadSlot);
    allowNextTap();
    receiveReport();
    run(0.1f);
  }
  // Collects the rewards of the shown escort. The popup then shows the next one, which has arrived, too.
  static void replaceByNextFinishedEscort() {
    receiveEscortRewards();
    run(1.1f);  // the popup checks its escort every second
    receiveEscort({.elapsed = kNearMapSeconds, .id = kEscort + 1});
    allowNextTap();
  }
  // Runs until the popup has noticed that the report is missing, for which it checks every second.
  static void letPopupRequestReport() { run(1.1f); }

  static constexpr uint32_t kSilverReward = 3000;
  static constexpr uint8_t kFormerSkillLevel = 3, kNewSkillLevel = 4;
  static constexpr const char *kSuccessfulRobber = "慕容晚晴", *kRepelledRobber = "云边鹤", *kStolen = "银两*1000";
  static void receiveReport() {
    Body report;
    report.u8(kFormerSkillLevel).u32(kNearMapSeconds).raw(listOf({silver(kSilverReward), items(kIronSand, 2)}).bytes());
    report.u16(kLeadId).u8(kNewSkillLevel);

    // Each attack has a robber, a number that the client ignores, the success (1 or 0) and the loot.
    constexpr size_t kAttacksField = 500;  // bytes
    const std::string attacks = formatText("%s#7#1#%s|%s#8#0#", kSuccessfulRobber, kStolen, kRepelledRobber);
    receive(message::EscortReport, report.text(attacks, kAttacksField));
  }
};

TEST_F(EscortReportTest, ReportListsRewardsAndRobbers) {
  saveGalleryPicture("escort_report.png");
  const char* const escortSkill = "押镖";
  const std::string silverReward = formatText("%s*%d", GameString(texts::silver), kSilverReward);
  const int gainedLevels = kNewSkillLevel - kFormerSkillLevel;
  const std::string shownReport = text(kReport);
  EXPECT_THAT(shownReport, testing::HasSubstr(silverReward));
  EXPECT_THAT(shownReport, testing::HasSubstr(gameText(texts::skillLevelsGained, escortSkill, gainedLevels)));
  EXPECT_THAT(shownReport, testing::HasSubstr(gameText(texts::robberRepelled, kRepelledRobber)));
  EXPECT_THAT(shownReport, testing::HasSubstr(gameText(texts::robberSucceeded, kSuccessfulRobber, kStolen)));
}

// At first, the popup shows an escort that has arrived, with its report.
TEST_F(EscortReportTest, ReportDisappearsWhenThePopupShowsTheNextEscort) {
  replaceByNextFinishedEscort();
  EXPECT_TRUE(find(kCollectRewards)) << "the popup must show the next escort, which has arrived, too";
  EXPECT_EQ(text(kReport), "") << "the report of the next escort hasn't arrived yet";
}

// The popup requests the report of each escort. A report that arrives before may be that of the former escort.
TEST_F(EscortReportTest, PopupShowsOnlyAReportThatItHasRequested) {
  replaceByNextFinishedEscort();
  receiveReport();
  EXPECT_EQ(text(kReport), "") << "the popup hasn't requested the report of the next escort yet";
  letPopupRequestReport();
  receiveReport();
  EXPECT_NE(text(kReport), "") << "the popup has requested this report";
}

// --- Helping with escorts ---

TEST_F(TradeTest, NobodyCanHelpDuringTheLastHourOfALongEscort) {
  constexpr uint32_t kHour = 3600;
  receiveEscortToHelp(kFarMap, kFarMapSeconds - kHour);
  offerHelp();
  EXPECT_TRUE(wasTipShown(texts::tooLateToHelp));
}

TEST_F(TradeTest, PlayerChoosesAgainIfTheSkillOfHisHeroIsTooLowForTheMap) {
  receiveEscortToHelp(kFarMap);  // needs a higher skill
  offerHelp();
  tap(kFirstHero);
  EXPECT_TRUE(find(kFirstHero)) << "the list of heroes must stay open, so that the player can choose another one";
  EXPECT_TRUE(hasSentNothing());
}

// The player's former call for help is still in the chat after the end of his escort. If he taps it, the server sends
// the former escort once more, and the popup shows it.
TEST_F(TradeTest, PlayerCannotCallForHelpAfterTheEndOfHisEscort) {
  const EscortFields formerEscort{.owner = kPlayer};
  receiveListWithoutEscorts();
  openEscortFromChat(formerEscort);
  callForHelp();
  EXPECT_FALSE(wasTipShown(texts::callForHelpSent));
}

// If an escort takes an hour or less, other players can help until half of the time has passed.
TEST_F(TradeTest, HelpCanBecomeTooLateWhileThePlayerChoosesAHero) {
  constexpr uint32_t kSecondsToHelp = 2;
  receiveEscortToHelp(kNearMap, kNearMapSeconds / 2 - kSecondsToHelp);
  offerHelp();
  EXPECT_FALSE(wasTipShown(texts::tooLateToHelp)) << "two seconds are left";

  advanceClock(kSecondsToHelp + 1);
  tap(kFirstHero);
  EXPECT_TRUE(wasTipShown(texts::tooLateToHelp));
  EXPECT_TRUE(hasSentNothing());
}

TEST_F(TradeTest, TradeAndCampOpenWithoutWaitingForTheServer) {
  openTradeMain();
  EXPECT_FALSE(Data::isWaiting());
  openPopup<CGHCampLayer>();
  EXPECT_FALSE(Data::isWaiting());
}

class TakenPlaceTest : public TradeTest {
 protected:
  // Offers a hero as the first helper of an escort. The server refuses him, because another player has taken this place
  // in the meantime. The game then requests the new state of the escort.
  static void offerHeroForTakenFirstPlace() {
    constexpr int32_t kPlaceIsTaken = 204;
    receiveEscortToHelp(kNearMap);
    offerHelp();
    tap(kFirstHero);
    ASSERT_TRUE(hasSentRequest());
    receive(message::Refused, Body().i32(kPlaceIsTaken));
    allowNextTap();
  }
  static void receiveNewStateOfEscort() { receiveEscortToHelp(kNearMap); }
  static bool isEscortOpen() { return findOpenScreen<CGHBusinessDefenseLayer>() != nullptr; }
};

// When the server refuses a hero because his place is taken, the game requests the new state of the escort.
TEST_F(TakenPlaceTest, PlayerCanOfferAHeroForTheSecondPlaceInstead) {
  offerHeroForTakenFirstPlace();
  tap(kSecondHelpersPlace);
  receiveNewStateOfEscort();
  EXPECT_TRUE(isEscortOpen()) << "the escort must stay open behind the list of heroes";
  tap(kFirstHero);
  EXPECT_TRUE(Data::isWaiting()) << "the game must request the second place for this hero";
}

// When the server refuses a hero because his place is taken, the game requests the new state of the escort.
TEST_F(TakenPlaceTest, ClosedPopupStaysClosedWhenTheNewStateOfTheEscortArrives) {
  offerHeroForTakenFirstPlace();
  root()->ClosePopups();
  receiveNewStateOfEscort();
  EXPECT_FALSE(isEscortOpen());
  EXPECT_FALSE(Data::isWaiting()) << "nothing may block the player's taps";
}

// When an escort has arrived, its popup requests the report, and repeats this every five seconds until the reply.
TEST_F(TradeTest, RequestForTheReportIsNotRepeatedWhileRewardsAreCollected) {
  receiveFinishedEscortOfLeadHero();
  openEscort(kLeadSlot);
  tap(kCollectRewards);
  ASSERT_TRUE(hasSentRequest()) << "the game must request the rewards";
  run(6);  // long enough for a repetition
  EXPECT_EQ(countPendingRequests(message::EscortReport), 1) << "there must only be the request from before the tap";
}

// --- Herb trips ---

// A player whose gatherer has returned from a herb trip.
class HerbTripTest : public TradeTest {
 protected:
  static void openFinishedTrip() {
    openPopup<CGHBusinessCaiyaoLayer>(kGathererUid);
    allowNextTap();
    receive(message::HerbTripState,
            Body().u16(kGatherer).zeros(1).u8(kFarMap).u8(Data::HerbTrip::Finished).u32(kFarMapSeconds));
  }
  // The last of these items is a silver key.
  static std::vector<Body> twelveKindsOfItems() {
    std::vector<Body> rewards;
    for (const uint16_t id : {500, 501, 502, 503, 504, 505, 506, 507, 508, 509, 1500, int{kSilverKey}}) {
      rewards.push_back(items(id, 10));
    }
    return rewards;
  }
  static std::string nameOfLastItem() { return lookOf({Thing::Item, kSilverKey}).name; }
  static void receiveReport(const std::vector<Body>& rewards, uint8_t gainedSkillLevels = 1) {
    const auto newSkillLevel = static_cast<uint8_t>(kHerbSkillLevel + gainedSkillLevels);
    Body report;
    report.u16(kGatherer).zeros(2).u32(kFarMapSeconds).u8(newSkillLevel).raw(listOf(rewards).bytes());
    receive(message::HerbTripReport, report);
  }
};

TEST_F(HerbTripTest, GathererNeedsNoVipLevel) {
  g_player.vipLevel = 0;
  EXPECT_THAT(GetCaiyaoHeroVec(), testing::Contains(kGatherer));
}

TEST_F(HerbTripTest, ReportAddsUpItemsOfTheSameKind) {
  openFinishedTrip();
  receiveReport({items(kOintment, 2), items(kOintment, 3)});
  EXPECT_THAT(text(kReport), testing::HasSubstr("*5"));
}

TEST_F(HerbTripTest, PlayerCanCollectTheRewardsOnceHeSeesTheReport) {
  openFinishedTrip();
  EXPECT_FALSE(find(kCollectRewards)) << "the report hasn't arrived yet";
  receiveReport({silver(100)});
  EXPECT_TRUE(find(kCollectRewards));
}

TEST_F(HerbTripTest, ReportListsSilverAndIngotsButNoUnknownItem) {
  openFinishedTrip();
  receiveReport({silver(100), ingots(7), items(kUnknownItem, 9)});
  EXPECT_THAT(text(kReport), testing::HasSubstr(formatText("%s*100", GameString(texts::silver))));
  EXPECT_THAT(text(kReport), testing::HasSubstr(formatText("%s*7", GameString(texts::ingots))));
  EXPECT_THAT(text(kReport), testing::Not(testing::HasSubstr("*9"))) << "the game has no name for the nine items";
}

TEST_F(HerbTripTest, ReportSaysHowManyLevelsTheSkillHasRisen) {
  constexpr uint8_t kGainedLevels = 2;
  const char* const herbSkill = "采药";
  openFinishedTrip();
  receiveReport({silver(100)}, kGainedLevels);
  EXPECT_THAT(text(kReport), testing::HasSubstr(gameText(texts::skillLevelsGained, herbSkill, kGainedLevels)));
}

TEST_F(HerbTripTest, LongReportIsCompleteAndStaysAboveTheButton) {
  openFinishedTrip();
  receiveReport(twelveKindsOfItems());
  forgetTips();  // tips would cover the picture
  saveGalleryPicture("herbs.png");
  const engine::Node* button = find(kCollectRewards);
  const float bottomOfReport = find(kReport)->toWorldSpace({}).y;
  const float topOfButton = button->toWorldSpace({0, button->size().height}).y;
  EXPECT_GT(bottomOfReport, topOfButton) << "the report must not cover the button";
  EXPECT_THAT(text(kReport), testing::HasSubstr(nameOfLastItem())) << "the report must not be cut off either";
}

// --- Robberies ---

// A player who has found an escort to rob, and can rob one today.
class RobberyTest : public TradeTest {
 protected:
  static constexpr const char* kRob = "m_pBtn_Battle";
  static constexpr const char* kRobberiesLeft = "m_pLb_LeftCnt";

  void SetUp() override {
    TradeTest::SetUp();
    openRobbery();
    receiveRobberiesLeft(1);
    receiveEscortToRob(50);
    allowNextTap();
  }
  static void receiveRobberiesLeft(uint8_t count) { receive(message::RobberiesLeft, Body().u8(count)); }
  // Robs the shown escort, which closes the popup. Then opens it again with another escort.
  static void robShownEscortAndFind(uint32_t nextEscort) {
    tap(kRob);
    openRobbery();
    receiveEscortToRob(nextEscort);
  }
  static void beginRobberyOf(const std::string& player) {
    receiveEscortToRob(51, player);
    Data::g_battle.queue.add(Data::Robbery{g_guild.ConvoyTeamInfo});
    Data::g_battle.queue.startNext();
  }
  static void receiveDefeat() {
    constexpr uint8_t kDefeat = 0;
    receive(kRobberyResult, Body().u8(kDefeat));
  }
  // Simulates a battle and its result, which arrive only after the player has stopped waiting for them.
  static void receiveBattleAndDefeat() {
    Data::g_battle.queue.giveUpCurrent();
    receive(message::RobEscort, Body().zeros(sizeof(GameNet::EscortDefender)));
    receiveDefeat();
  }
  static void receiveVictory(const std::vector<Body>& loot) {
    constexpr uint8_t kVictory = 1;
    receive(kRobberyResult, Body().u8(kVictory).raw(listOf(loot).bytes()));
  }
};

TEST_F(RobberyTest, PopupShowsTheCombatPowerOfTheFoundEscort) {
  EXPECT_EQ(text(kCombatPowerOfDefenders), std::to_string(kDefendersPower));
}

TEST_F(RobberyTest, FoundEscortCanBeRobbedForFiveMinutes) {
  constexpr int kFiveMinutes = 300;
  advanceClock(kFiveMinutes + 1);
  tap(kRob);
  EXPECT_TRUE(wasTipShown(texts::escortIsFarAway));
  EXPECT_TRUE(find(kSearch)) << "the player must be able to search again";

  receiveEscortToRob(kOtherEscort);
  advanceClock(kFiveMinutes - 1);
  tap(kRob);
  EXPECT_EQ(shownPage(), Page::Battle);
  EXPECT_EQ(countPopups(), 0u) << "the popup must not cover the battle";
}

// The server counts a robbery only when its battle begins. So the game itself must subtract those that still wait.
TEST_F(RobberyTest, WaitingRobberiesCountForTheDailyLimit) {
  constexpr uint32_t kSecondEscort = 7, kThirdEscort = 8;  // ids
  receiveRobberiesLeft(2);
  robShownEscortAndFind(kSecondEscort);
  EXPECT_EQ(text(kRobberiesLeft), "1") << "the first robbery is still waiting, but must count";

  robShownEscortAndFind(kThirdEscort);
  EXPECT_EQ(Data::g_battle.queue.countWaiting<Data::Robbery>(), 2);
  EXPECT_EQ(text(kRobberiesLeft), "0") << "both waiting robberies must count";
  tap(kRob);
  EXPECT_TRUE(wasTipShown(texts::noRobberiesLeft));
}

TEST_F(RobberyTest, PlayerCanSearchAgainIfNoEscortWasFound) {
  constexpr uint8_t kNothingFound = 1;
  receive(message::SearchEscort, Body().u8(kNothingFound));
  EXPECT_TRUE(wasTipShown(texts::noEscortFound));
  EXPECT_TRUE(find(kSearch));
}

// Before the battle of a robbery arrives, the player can search again and find the escort of somebody else.
TEST_F(RobberyTest, ReportOfADefeatNamesTheRobbedPlayerAndNotTheNextOne) {
  const std::string robbedPlayer = "Wu", nextPlayer = "Mo";
  beginRobberyOf(robbedPlayer);
  receiveEscortToRob(kOtherEscort, nextPlayer);
  receiveBattleAndDefeat();
  const auto& report = g_guild.PlunderReports.back();
  EXPECT_FALSE(report.won);
  EXPECT_EQ(GameNet::textOf(report.name), robbedPlayer);
}

TEST_F(RobberyTest, UnknownItemInTheLootIsSkipped) {
  receiveVictory({items(kUnknownItem, 1), items(kIronSand, 4)});
  EXPECT_EQ(g_player.CountOf(kIronSand), 4u) << "the player must get the rest of the loot";
  const auto& firstReportedItem = g_guild.PlunderReports.back().loot[0];
  EXPECT_EQ(firstReportedItem.count, 4u) << "the report must begin with the iron sand";
}

TEST_F(RobberyTest, ReportsShowDefeatsAndTheLootOfVictories) {
  const char *showReports = "m_pBtn_ShowLog", *titleOfDefeat = "row0/title", *lootOfVictory = "row1/loot";
  receiveDefeat();
  receiveVictory({silver(3000), ingots(20), items(kIronSand, 12), items(kOintment, 13), items(kSilverKey, 14)});
  tap(showReports);
  EXPECT_EQ(text(titleOfDefeat), GameString(texts::defeat));
  for (const char* count : {"*3000", "*20", "*12", "*13", "*14"}) {
    EXPECT_THAT(text(lootOfVictory), testing::HasSubstr(count));
  }
  forgetTips();  // tips would cover the picture
  saveGalleryPicture("robberies.png");
}

}  // namespace
}  // namespace Halvorn
