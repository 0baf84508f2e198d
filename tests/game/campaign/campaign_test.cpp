#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/Base/GuideMask.h"
#include "Classes/Base/Purse.h"
#include "Classes/GameLogic/Dungeons.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/Requests/Battle.h"
#include "Classes/UI/Battle/BattleEndLayer.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Campaign/BagRoom.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Campaign/StoryMainLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "tests/game/NextRequest.h"
#include "tests/game/battle/BattleReplies.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::kBossTicket;
using peer::Body;

namespace texts {
constexpr uint32_t noBossAttempt = 372, noAttemptForBossSweep = 260, noPurchaseForBossSweep = 60;
constexpr uint32_t quickBattles = 1617, longestAbsence = 2206, nobleHouse = 1114;
constexpr uint32_t lost = 2238, stageAlreadyWon = 377, stagesLeft = 2248, noRunsLeft = 261;
constexpr uint32_t noVictoryInChapter = 1855, bagFull = 718, allEquipment = 531;
}  // namespace texts

constexpr uint16_t kMission = 301;                           // in chapter 3
constexpr const char* kFightInRushRiver = "m_pBtnTiaoZhan";  // button

// Nodes of the popup with the sweep of a mission.
constexpr const char *kBeginSweep = "m_BtnSaoDang", *kEndSweep = kBeginSweep;  // a single button
constexpr const char* kBattlesLabel = "m_Num";  // number of battles, such as "6/10" during the sweep

// A player of level 40 who has beaten the bosses of two chapters.
class Campaign : public HeroesTest {
 protected:
  static constexpr int kBeatenChapter = 2, kNewestChapter = 3;

  void SetUp() override {
    HeroesTest::SetUp();
    g_player.highestOpenChapter = kNewestChapter;
    Data::g_campaign.LastSelectChapter = kBeatenChapter;
    openHub(40);
  }

  // Returns the name of a chapter's button on the story map.
  static std::string chapterButton(int chapter) { return formatText("m_pMission%d", chapter - 1); }

  // Opens the story map at a step of the beginner's guide that asks for this. The next step keeps the map still.
  static void openMapDuringGuide() {
    constexpr uint16_t kChooseChapter = 2016;
    g_guide.GuideId = GuideStep::ToSecondTown;
    open(Page::StoryMap);
    EXPECT_EQ(g_guide.GuideId, kChooseChapter) << "the guide continues on the map";
    guideFlags[LastAnnouncedLevel] = g_player.level;  // so that no announcement covers the map after the guide
  }
  // Opens the list of stages in the first gate of the valley.
  static void openStagesOfFirstGate() {
    open(Page::Adventures);
    tap("m_pBtnValley");
    tap("m_pBtnEnter");
    tap("gate0");
  }

  // Ends the player's wait for a reply, so that he can tap again. Returns whether he was waiting.
  static bool endWait() {
    const bool wasWaiting = !isWaitOver();
    forgetRequest();
    return wasWaiting;
  }
  // Taps a button. Returns whether the player then waits for the reply to a request. Ends this wait.
  static bool tapSendsRequest(const std::string& button) {
    tap(button);
    return endWait();
  }
  static bool quickTapSendsRequest(engine::Point button) {
    tapImpatiently(button);
    return endWait();
  }

  // --- Messages from the server ---

  // Simulates the server's refusal of the last request.
  static void receiveRefusal() {
    constexpr int32_t kNotPossible = 204;
    receive(2, PlayerReply::Refusal, Body().i32(kNotPossible));
  }
  // Simulates the server's reply that confirms the beginning of quick battles.
  static void receiveBeginningOfQuickBattles() { receive(8, BattleReply::SweepBegun, sweepBegun()); }
  // Simulates the server's report about battles that the player hasn't watched.
  static void receiveReport(const SweepReport& report) { receive(8, BattleReply::Report, bodyOf(report)); }
  // Simulates the server's record of a lost battle. It has a single round without any actions.
  static void receiveDefeat(Data::PveKind kind, uint16_t chapter, uint16_t mission) {
    constexpr uint8_t kIsFirstMessage = 1, kRounds = 1, kStars = 0, kActions = 0;
    const MonsterBattle battle{.kind = static_cast<uint8_t>(kind), .chapter = chapter, .mission = mission};
    Body record;
    record.u8(kIsFirstMessage).u8(kRounds).u8(kStars).u8(kRounds);
    receive(8, BattleReply::Record, record.raw(originOf(battle).bytes()).u8(kActions));
  }
  static void receiveDefeatInRushRiver(size_t dungeon) {
    const auto numberInMessages = static_cast<uint16_t>(dungeon + 1);
    constexpr uint16_t kStageMission = 1001;
    receiveDefeat(Data::PVE_RUSH_RIVER, numberInMessages, kStageMission);
  }
  // Simulates the server's message about the player who was the first to win a stage of the noble houses.
  static void receiveFirstWinner(uint16_t stage, const std::string& name) {
    constexpr uint16_t kStages = 1;
    constexpr size_t kNameField = 24;  // bytes
    receive(2, PlayerReply::NobleFirstWinners, Body().u16(kStages).u16(stage).text(name, kNameField).zeros(4));
  }
  // Sets the player's progress of today in the dreamland.
  struct DreamlandProgress {
    int runsEnded = 0;
    int stagesWon = 0;  // in the current run
  };
  static void setDreamlandProgress(const DreamlandProgress& progress) {
    g_player.dreamlandProgress = static_cast<uint16_t>(256 * progress.runsEnded + progress.stagesWon);
  }
  struct DreamlandOffer {
    uint16_t stage;
    uint32_t soulPoints = 900;       // points that aren't spent yet
    uint32_t soulPointsOfRun = 900;  // points received in this run
  };
  // Simulates the server's offer of three opponents for a stage of the dreamland. Each opponent is a mission. Only the
  // second one has a reward.
  static constexpr uint16_t kFirstOpponent = 1004, kSecondOpponent = 1007, kThirdOpponent = 1010;
  static void receiveDreamlandOffer(const DreamlandOffer& offer) {
    constexpr uint16_t kReward = 500;
    constexpr size_t kNoReward = 3;  // bytes
    Body body;
    body.u16(offer.stage).u16(kFirstOpponent).zeros(kNoReward);
    body.u16(kSecondOpponent).u16(kReward).u8(ThingKind::Item).u16(kThirdOpponent).zeros(kNoReward);
    receive(8, BattleReply::DreamlandOffer, body.u32(offer.soulPoints).u32(offer.soulPointsOfRun));
  }
  static void openDreamland() {
    open(Page::Adventures);
    tap("m_pBtnDreamland");
    tap("m_pBtnEnter");
  }
  // Simulates the server's report after a login. If the chapter that the player has chosen was too hard for his heroes,
  // they have fought in another one.
  struct Absence {
    uint32_t hours = 12;
    uint16_t chosenChapter = kBeatenChapter;
    uint16_t foughtChapter = kBeatenChapter;
  };
  static void receiveReportOfAbsence(const Absence& absence) {
    receive(2, PlayerReply::IdleChapter, idleChapter(absence.foughtChapter, 95));
    Data::g_campaign.chapterAtLogin = absence.chosenChapter;
    receiveReport({.experience = 5000, .silver = 900, .seconds = 3600 * absence.hours});
  }

  // --- Sweeps of missions ---

  // Fills the bag with equipment until it has room for only this number of further pieces.
  static void leaveRoomFor(size_t pieces) {
    for (uint64_t uid = 1000; Data::freeEquipmentCapacity() > pieces; ++uid) {
      g_player.Put(Data::CEquip::CreateEquip(kPieceId, uid));
    }
  }
  // Starts the bonus that doubles all drops on the second day of a player's first week.
  static void startDropBonus() {
    Data::g_events.ServerBufId = DropBonus;
    Data::g_events.NewCharDays = 2;
  }
  static constexpr size_t kTooLittleRoom = 17;  // a whole sweep of kMission can bring more pieces

  // Opens the story map during a sweep of ten battles. `secondsLeft` is kWholeSweep at its beginning, and
  // kAllBattlesOver when the player can collect the rewards.
  static constexpr uint32_t kSecondsPerBattle = 180, kWholeSweep = 10 * kSecondsPerBattle, kAllBattlesOver = 0;
  static constexpr uint32_t kInSecondBattle = kWholeSweep - kSecondsPerBattle - 20;
  // At this time, the seventh battle ends in a minute, and three further battles follow.
  static constexpr uint32_t kInSeventhBattle = 60 + 3 * kSecondsPerBattle;
  static constexpr uint32_t kDuringSweep = kInSeventhBattle;  // for tests in which any time would do
  static bool isSweepPopupOpen() { return find(kEndSweep) != nullptr; }
  static void openMapWithSweep(uint32_t secondsLeft, uint16_t mission = kMission) {
    g_player.missionSweep = {.missionId = mission, .battles = 10, .secondsLeft = secondsLeft};
    open(Page::StoryMap);
    run(0.5f);
  }
  // Loses the connection, and signs in again. According to the server, no sweep is running any more.
  static void reconnectAfterSweep() {
    Data::endPendingRequests();
    g_player.missionSweep = {};
    Game::g_RootScene->updateScreens();
  }
  // Opens the story map for a player with enough stamina for all sweeps. No other popup opens above their results.
  static void openMapForSweeps() {
    Data::g_people.lastLevelReport.level = g_player.level;
    guideFlags[LastAnnouncedLevel] = g_player.level;
    g_player.stamina = 500;
    open(Page::StoryMap);
  }
  // Opens the popup for a sweep in kBeatenChapter, and adds battles up to the daily limit. Returns their number.
  static std::string chooseLongestSweepAndReadBattles() {
    constexpr int kMoreThanDailyLimit = 12;
    tap(chapterButton(kBeatenChapter));
    tap("sweep");
    for (int battle = 0; battle < kMoreThanDailyLimit; ++battle) {
      tap("m_BtnAdd");
    }
    return text(kBattlesLabel);
  }
  static void beginChosenSweep() {
    constexpr uint32_t kQuickBattlesToday = 0;
    tap(kBeginSweep);
    receive(8, BattleReply::SweepBegun, sweepBegun(kQuickBattlesToday));
    allowNextTap();
  }

  // --- The end of a battle ---

  // Opens the popup that shows the result of a battle, here of one against the boss of chapter 1.
  static void openBattleEnd(uint8_t stars) {
    constexpr uint8_t kAgainstMonsters = 1;
    Data::g_battle.mPVPorPVE = kAgainstMonsters;
    Data::g_BattleData.Reset();
    Data::g_BattleData.result = stars;
    Data::g_BattleData.pveKind = Data::PVE_STORY;
    Data::g_BattleData.info = {.chapterId = 1, .boss = 1, .missionId = kBossMission};
    Data::g_people.lastLevelReport.level = g_player.level;  // so that no report of a new level opens
    openPopup<CBattleEndLayer>();
  }
  static constexpr uint16_t kBossMission = 110;
  static constexpr uint8_t kDefeat = 0, kVictory = 2;  // stars

  // Starts the event that doubles the experience from battles.
  static void startDoubleExperience() {
    constexpr int kDoubleExperience = 3;  // id of the event
    g_player.FindServerEvent(kDoubleExperience)->running = 1;
  }
  // Adds a partner to the lineup.
  static const Data::CHero& addPartnerOfLevel1() {
    constexpr uint16_t kId = 12, kLevel = 1;
    constexpr uint64_t kUid = 90;
    auto partner = Data::CHero::CreateDropHero(kId, kUid, kLevel);
    partner->position = 3;
    const Data::CHero& added = *g_player.Put(std::move(partner));
    g_player.initializeHeroDisplayList(added);
    return added;
  }
};

// Tests that only save pictures, for people to compare with earlier ones.
using CampaignPicturesToCompareByEye = Campaign;

TEST_F(Campaign, BossButtonDependsOnAttemptsTicketsAndIngots) {
  enum Outcome { Tip, Battle, Sweep, ConfirmationBox };
  struct Case {
    const char* label;
    int chapter = kBeatenChapter;  // only bosses of beaten chapters can be swept
    uint16_t level = 30;
    int attempts = 0, tickets = 0;
    uint8_t attemptsBought = 0;  // today; the VIP level limits them
    uint8_t vipLevel = 0;
    uint32_t ingots = 0;
    Outcome outcome = Tip;
    uint32_t tip = 0;  // text id
  };
  const Case cases[] = {
      {.label = "no attempt", .chapter = kNewestChapter, .level = 40, .ingots = 100, .tip = texts::noBossAttempt},
      {.label = "attempt", .chapter = kNewestChapter, .level = 40, .attempts = 1, .outcome = Battle},
      {.label = "ticket", .chapter = kNewestChapter, .level = 40, .tickets = 1, .outcome = ConfirmationBox},
      {.label = "level too low for sweeps", .level = 29, .ingots = 100, .tip = texts::noBossAttempt},
      {.label = "sweep without attempts", .ingots = 100, .tip = texts::noAttemptForBossSweep},
      {.label = "no purchase left", .attemptsBought = 1, .ingots = 100, .tip = texts::noPurchaseForBossSweep},
      {.label = "too few ingots", .attemptsBought = 1, .vipLevel = 3, .ingots = 5, .tip = kTooFewIngots},
      {.label = "sweep for ingots", .attemptsBought = 1, .vipLevel = 3, .ingots = 100, .outcome = ConfirmationBox},
      {.label = "sweep with a ticket", .tickets = 1, .outcome = ConfirmationBox},
      {.label = "sweep with an attempt", .attempts = 1, .outcome = Sweep}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.label);
    g_player.level = each.level;
    g_player.bossAttempts = each.attempts;
    g_player.bossAttemptsBought = each.attemptsBought;
    g_player.vipLevel = each.vipLevel;
    g_player.ingots = each.ingots;
    if (const Data::CItem* formerTicket = g_player.GetItemById(kBossTicket)) g_player.SetPile(formerTicket->uid, 0);
    if (each.tickets) give(kBossTicket, 1);
    open(Page::StoryMap);
    tap(chapterButton(each.chapter));
    const bool isSweepRequested = tapSendsRequest("m_pBtnBoss");

    const bool isConfirmationBoxOpen = find(kYesButton) != nullptr;
    EXPECT_EQ(shownPage() == Page::Battle, each.outcome == Battle);
    EXPECT_EQ(isConfirmationBoxOpen, each.outcome == ConfirmationBox);
    EXPECT_EQ(isSweepRequested, each.outcome == Sweep);
    if (each.outcome == Tip) {
      EXPECT_TRUE(wasTipShown(each.tip));
    }

    if (isConfirmationBoxOpen) tap(kNoButton);
    Game::OpenInterface(Page::Hub);
    forgetTips();
  }
}

TEST_F(Campaign, MapScrollsAfterTheGuideIsSkipped) {
  openMapDuringGuide();
  CGrayBackground::confirmClose();  // skips the guide
  const auto heightOnScreen = [] { return find(chapterButton(2))->toWorldSpace({}).y; };
  const float heightBefore = heightOnScreen();
  drag({40, 300}, {40, 200});
  EXPECT_NE(heightOnScreen(), heightBefore) << "the swipe must move the map";
}

TEST_F(Campaign, ReportSumsUpTheBattlesAndTheirRewards) {
  constexpr uint16_t kWinRate = 95;  // percent
  constexpr uint32_t kHour = 3600, kMinute = 60;
  receive(2, PlayerReply::IdleChapter, idleChapter(kBeatenChapter, kWinRate));
  receiveReport(
      {.experience = 5000,
       .silver = 900,
       .seconds = kHour + 2 * kMinute + 5,
       .battles = 200,
       .white = {.found = 3, .sold = 1},
       .blue = {.found = 2},
       .chests = {chestWithIngots(kIronChest, 120), chestWithIngots(kIronChest, 30), closedChest(kIronChest)}});
  saveGalleryPicture("report_of_battles.png");
  const std::string amounts = text("m_pAmounts"), rewards = text("m_pResultLayer");
  EXPECT_THAT(amounts, testing::HasSubstr("1小时2分5秒"));
  EXPECT_THAT(amounts, testing::HasSubstr("190")) << "the player has won 95 percent of 200 battles";
  EXPECT_THAT(amounts, testing::HasSubstr("5000"));
  EXPECT_THAT(rewards, testing::HasSubstr("白色装备*3（已售出1件）蓝色装备*2"))
      << "three white pieces, one sold; two blue ones";
  EXPECT_THAT(rewards, testing::HasSubstr("*150")) << "one line has the 120 and 30 ingots from the opened chests";
}

TEST_F(Campaign, OnlyOpenedChestsInAReportUseUpKeys) {
  give(kCopperKey, 1);  // for wooden chests
  give(kSilverKey, 2);  // for iron chests
  receiveReport(
      {.chests = {chestWithIngots(kWoodenChest, 70), chestWithIngots(kIronChest, 70), closedChest(kIronChest)}});
  EXPECT_FALSE(g_player.GetItemById(kCopperKey)) << "the wooden chest has used up the only key";
  EXPECT_EQ(g_player.CountOf(kSilverKey), 1u) << "only one of the iron chests was opened";
}

// Without a key, a chest stays closed. Then the server also sends it as a drop.
TEST_F(Campaign, ReportListsAClosedChestOnlyOnce) {
  receiveDrop(kItemDrop, kIronChest, pileUid(kIronChest));
  receiveReport({.chests = {closedChest(kIronChest)}});
  const std::string lineAboutChest = tables().itemBaseDataList.GetItemBaseByID(kIronChest)->name + std::string("*1");
  EXPECT_EQ(countIn(text("m_pResultLayer"), lineAboutChest), 1);
}

TEST_F(Campaign, OnlyTheFirstReportAfterTheStartOfQuickBattlesIsAboutThem) {
  receiveBeginningOfQuickBattles();
  receiveReport({});
  EXPECT_EQ(text("m_lbTitle"), GameString(texts::quickBattles));
  tap("m_BtnClose");
  receiveReport({});
  EXPECT_NE(text("m_lbTitle"), GameString(texts::quickBattles));
}

TEST_F(Campaign, ReportOfALongAbsenceSaysThatOnlyTwelveHoursCount) {
  receiveReportOfAbsence({.hours = 12});
  EXPECT_THAT(text("m_pResultLayer"), testing::StartsWith(GameString(texts::longestAbsence)));
}

TEST_F(Campaign, ReportOfAnAbsenceNamesTheChosenChapterIfItWasTooHard) {
  receiveReportOfAbsence({.chosenChapter = 3, .foughtChapter = 2});
  const std::string chosenChapter = tables().chapterBaseDataList.GetChapterBaseByID(3)->name;
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr(chosenChapter))
      << "the player must learn why his heroes have fought in chapter 2";
  saveGalleryPicture("sweep_night.png");
}

TEST_F(Campaign, NewReportOpensAboveTheFormerOne) {
  receiveReportOfAbsence({});
  receive(8, BattleReply::NobleSweep, nobleSweep(14));
  EXPECT_THAT(text("m_lbMapName"), testing::HasSubstr(GameString(texts::nobleHouse)))
      << "the newest report is about a noble house";
  saveGalleryPicture("sweep_noble.png");
}

TEST_F(Campaign, ClosePopupsClosesAllReports) {
  receiveReportOfAbsence({});
  receiveReportOfAbsence({});
  root()->ClosePopups();
  EXPECT_FALSE(find("m_lbMapName")) << "no report is open";
}

// --- Dungeons of the adventure hub ---

constexpr size_t kFirstGate = 0;  // first dungeon of the valley

void winNextStage(const Data::EventDungeons& dungeons, size_t dungeon) {
  dungeons.win(dungeon, static_cast<uint16_t>(dungeons.nextMission(dungeon)));
}
void winAllStages(const Data::EventDungeons& dungeons, size_t dungeon) {
  while (dungeons.progress(dungeon) < dungeons.stages(dungeon)) {
    winNextStage(dungeons, dungeon);
  }
}

TEST_F(Campaign, VictoriesAfterTheLastStageOfAGateDontCount) {
  auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  constexpr int kMoreThanAllStages = 9;
  for (int victory = 0; victory < kMoreThanAllStages; ++victory) {
    winNextStage(valley, kFirstGate);
  }
  EXPECT_EQ(valley.progress(kFirstGate), valley.stages(kFirstGate));
}

TEST_F(Campaign, GateOfTheValleyStaysPassedAfterAReset) {
  auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  winAllStages(valley, kFirstGate);
  EXPECT_TRUE(valley.wasPassed(kFirstGate));
  valley.reset(kFirstGate);
  EXPECT_EQ(valley.progress(kFirstGate), 0) << "the player can win the stages again";
  EXPECT_TRUE(valley.wasPassed(kFirstGate)) << "the next gate must stay open";
}

TEST_F(Campaign, LastPriceOfAResetAppliesToAllFurtherOnes) {
  auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  valley.record(kFirstGate)->resets = 900;  // more than there are prices
  EXPECT_EQ(valley.resetPrice(kFirstGate), valley.row(kFirstGate)->resetPrices.back());
}

TEST_F(Campaign, SwipeShowsTheNextDungeonOfTheRushRiver) {
  open(Page::Adventures);
  tap("m_pBtnEnter");
  run(0.2f);
  saveGalleryPicture("adventure_river.png");
  const std::string firstDungeon = text("m_pDescription");
  drag({350, 440}, {200, 440});
  EXPECT_NE(text("m_pDescription"), firstDungeon) << "a swipe to the left shows the next one";
  drag({200, 440}, {350, 440});
  EXPECT_EQ(text("m_pDescription"), firstDungeon) << "a swipe to the right leads back";
}

TEST_F(Campaign, RushRiverShowsTheResultOfABattleAsATip) {
  constexpr size_t kFirstDungeon = 0;
  open(Page::Adventures);
  tap("m_pBtnEnter");
  run(0.2f);
  EXPECT_TRUE(tapSendsRequest(kFightInRushRiver));
  receiveDefeatInRushRiver(kFirstDungeon);
  EXPECT_TRUE(wasTipShown(texts::lost));
  EXPECT_EQ(Data::EventDungeons::of(Data::PVE_RUSH_RIVER)->progress(kFirstDungeon), 0) << "a defeat brings no progress";
  EXPECT_EQ(shownPage(), Page::Adventures) << "the battle page must not open";
}

TEST_F(Campaign, WonStageOfTheValleyCannotBeFoughtAgain) {
  constexpr const char* kWonStage = "row0/cleared";
  winNextStage(*Data::EventDungeons::of(Data::PVE_VALLEY), kFirstGate);
  openStagesOfFirstGate();
  saveGalleryPicture("adventure_gate.png");
  tap(kWonStage);
  EXPECT_TRUE(wasTipShown(texts::stageAlreadyWon));
}

TEST_F(Campaign, OfferToResetAGateShowsHowManyStagesAreLeft) {
  auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  winNextStage(valley, kFirstGate);
  openStagesOfFirstGate();
  tap("m_pBtnReset");
  EXPECT_EQ(text("stagesLeft"), gameText(texts::stagesLeft, valley.stages(kFirstGate) - 1))
      << "the player has won one stage";
  saveGalleryPicture("adventure_reset.png");
}

// While this object exists, the table with the seven gates of the valley lacks its last row.
class TableWithoutSeventhGate {
 public:
  explicit TableWithoutSeventhGate(const std::filesystem::path& folderForCopy) {
    std::string table = engine::files::readText(kFile).value_or("");
    table.replace(table.find("^7^"), 3, "^6^");  // number of rows
    table.resize(table.rfind('\n'));
    const std::string copy = (folderForCopy / "gates.txt").string();
    EXPECT_TRUE(engine::files::write(copy, table.data(), table.size()));
    EXPECT_TRUE(tables().bhgBaseDataList.LoadFromFile(copy));
  }
  ~TableWithoutSeventhGate() { tables().bhgBaseDataList.LoadFromFile(kFile); }

 private:
  static constexpr const char* kFile = "data/bhgBaseData.txt";
};

// An update can bring a table with fewer gates than the page can show. Each passed gate unlocks the next one, even if
// the table lacks it.
TEST_F(Campaign, PageOfTheValleyOpensEvenIfTheUnlockedGateIsMissing) {
  const TableWithoutSeventhGate shorterTable(folder_.path);
  constexpr size_t kSixthGate = 5;  // index
  auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  winAllStages(valley, kSixthGate);  // unlocks the seventh gate
  open(Page::Adventures);
  tap("m_pBtnValley");
  tap("m_pBtnEnter");
  EXPECT_TRUE(find("gate0")) << "the page must show the other gates, beginning with the first one";
}

// --- The dreamland ---

TEST_F(Campaign, DreamlandRequestsTheOpponentsOfTheNextStageInTheBackground) {
  constexpr uint16_t kStagesWon = 7, kNextStage = 8;
  Server server;
  connectTo(server);
  setDreamlandProgress({.stagesWon = kStagesWon});
  openDreamland();
  EXPECT_TRUE(isWaitOver()) << "the player needn't wait for the opponents";
  EXPECT_EQ(nextRequest(server, message::OfferDream), requestText(message::OfferDream, Body().u16(kNextStage)));
}

TEST_F(Campaign, DefeatInTheDreamlandShowsASummaryAndResetsTheRunAndItsPowers) {
  constexpr uint16_t kStagesWon = 7, kNextStage = 8;
  g_player.dreamlandPowerLevels = {3};
  setDreamlandProgress({.stagesWon = kStagesWon});
  openDreamland();
  receiveDreamlandOffer({.stage = kNextStage, .soulPointsOfRun = 300});
  allowNextTap();
  saveGalleryPicture("adventure_dreamland.png");
  EXPECT_TRUE(tapSendsRequest("choice1/fight")) << "the player fights the second opponent";
  receiveDefeat(Data::PVE_DREAMLAND, kNextStage, kSecondOpponent);
  EXPECT_THAT(text("m_pStages"), testing::HasSubstr(std::to_string(kStagesWon)));
  EXPECT_THAT(text("m_pPoints"), testing::HasSubstr("300"));
  EXPECT_EQ(Data::DreamlandRun::runsEnded(), 1);
  EXPECT_EQ(Data::DreamlandRun::stagesWon(), 0) << "the next run begins at the first stage";
  EXPECT_EQ(g_player.dreamlandPowerLevels[0], 0) << "the powers end with the run";
}

TEST_F(Campaign, PlayerCanEnterTheDreamlandOnlyTwiceADay) {
  setDreamlandProgress({.runsEnded = 2});
  openDreamland();
  EXPECT_TRUE(wasTipShown(texts::noRunsLeft));
}

// A defeat ends the player's run through the dreamland, so he must see each opponent before he fights.
TEST_F(Campaign, QuickTapDoesntFightANewOpponentInTheDreamland) {
  openDreamland();
  receiveDreamlandOffer({.stage = 1});
  allowNextTap();
  run(1);
  const engine::Point fightButton = pointOn("choice0/fight");
  EXPECT_TRUE(quickTapSendsRequest(fightButton)) << "the player has seen this opponent for a second";
  run(0.5f);

  receiveDreamlandOffer({.stage = 2});
  run(0.1f);
  EXPECT_FALSE(quickTapSendsRequest(fightButton)) << "the player can't have seen the new opponent yet";
  run(0.5f);
  EXPECT_TRUE(quickTapSendsRequest(fightButton)) << "by now, he has seen the new opponent";
}

// --- Sweeps of missions ---

TEST_F(Campaign, SweepNeedsAVictoryInTheChapter) {
  open(Page::StoryMap);
  tap(chapterButton(kNewestChapter));
  tap("sweep");
  EXPECT_TRUE(wasTipShown(texts::noVictoryInChapter));
  EXPECT_FALSE(find(kBeginSweep)) << "the popup must not open";
  tap("m_pBtnClose");
  tap(chapterButton(kBeatenChapter));
  tap("sweep");
  EXPECT_TRUE(find(kBeginSweep)) << "the player has won in this chapter";
}

TEST_F(Campaign, SweepShowsTheNumberOfFinishedBattles) {
  openMapWithSweep(kInSeventhBattle);
  EXPECT_EQ(text(kBattlesLabel), "6/10");
  saveGalleryPicture("stage_sweep.png");
  sleep(61);  // moves only the game's clock; after this time, the seventh battle has ended
  run(1);     // the popup shows the progress once a second
  EXPECT_EQ(text(kBattlesLabel), "7/10");
}

TEST_F(Campaign, SweepIsVisibleIfThePlayerLeavesTheMapAtOnceAndReturns) {
  constexpr int kOpaque = 255;
  g_player.missionSweep = {.missionId = kMission, .battles = 10, .secondsLeft = 600};
  open(Page::StoryMap);
  open(Page::Hub);  // before the popup of the sweep has faded in
  open(Page::StoryMap);
  run(0.5f);
  EXPECT_EQ(find(kBattlesLabel)->opacity(), kOpaque) << "the popup must now fade in completely";
}

TEST_F(Campaign, SweepContinuesIfTheServerRefusesToEndIt) {
  openMapWithSweep(kDuringSweep);
  EXPECT_TRUE(tapSendsRequest(kEndSweep));
  receiveRefusal();
  EXPECT_TRUE(isSweepPopupOpen());
  EXPECT_TRUE(tapSendsRequest(kEndSweep)) << "the player can try it again";
}

TEST_F(Campaign, PlayerCanEndASweepEarly) {
  openMapWithSweep(kDuringSweep);
  tap(kEndSweep);
  receiveReport({});
  tap("m_BtnClose");
  run(0.5f);
  EXPECT_FALSE(isSweepPopupOpen());
  EXPECT_EQ(g_player.missionSweep.missionId, 0);
}

TEST_F(Campaign, PopupOfASweepClosesIfTheResultIsLostWithTheConnection) {
  openMapWithSweep(kAllBattlesOver);
  tap(kEndSweep);  // requests the result
  reconnectAfterSweep();
  EXPECT_FALSE(isSweepPopupOpen()) << "the sweep is over, so the popup's button would begin another one";
}

TEST_F(Campaign, OnlyASweepWithoutDropsCanEndWhileTheBagIsFull) {
  leaveRoomFor(0);
  openMapWithSweep(kInSecondBattle);
  EXPECT_FALSE(tapSendsRequest(kEndSweep)) << "the first battle may have brought equipment";
  EXPECT_TRUE(wasTipShown(texts::bagFull));
  EXPECT_TRUE(isSweepPopupOpen()) << "the sweep continues until the player has made room";

  g_player.missionSweep.secondsLeft = kWholeSweep;
  EXPECT_TRUE(tapSendsRequest(kEndSweep)) << "no battle is over, so there are no drops";
}

// In later chapters, idle battles take longer, so a sweep of the same duration brings the drops of fewer victories.
TEST_F(Campaign, SweepInALaterChapterNeedsLessRoom) {
  constexpr uint16_t kMissionOfChapter5 = 501;
  leaveRoomFor(kTooLittleRoom);  // for a sweep in chapter 3
  openMapWithSweep(kAllBattlesOver, kMissionOfChapter5);
  EXPECT_TRUE(tapSendsRequest(kEndSweep)) << "the same room is enough in chapter 5, so there is no warning";
}

TEST_F(Campaign, SweepNeedsMoreRoomIfABonusDoublesTheDrops) {
  constexpr int kVictories = 50;
  constexpr size_t kPieces = 16;  // equipment that so many victories usually bring
  leaveRoomFor(kPieces);
  EXPECT_EQ(formatRoomWarning(kMission, kVictories), "") << "the room is enough for the usual drops";
  startDropBonus();
  EXPECT_NE(formatRoomWarning(kMission, kVictories), "") << "it isn't enough for twice as many";
}

TEST_F(Campaign, PlayerIsWarnedIfTheBagMayBeTooSmallForTheDropsOfASweep) {
  leaveRoomFor(kTooLittleRoom);
  openMapWithSweep(kAllBattlesOver);
  EXPECT_FALSE(tapSendsRequest(kEndSweep)) << "before the player gets the drops, a box must warn him";
  EXPECT_THAT(text(kQuestion), testing::HasSubstr(std::to_string(kTooLittleRoom))) << "the box names the room left";
  tap(kNoButton);
  EXPECT_TRUE(isSweepPopupOpen()) << "the player can make room first, and then collect the drops";

  tap(kEndSweep);
  EXPECT_TRUE(tapSendsRequest(kYesButton)) << "he can also take only what the bag has room for";
}

TEST_F(Campaign, OnlyFinishedBattlesOfASweepCountForTheDailyLimit) {
  constexpr uint32_t kDailyLimit = 10, kFinishedBattles = 2;
  openMapForSweeps();
  EXPECT_EQ(chooseLongestSweepAndReadBattles(), std::to_string(kDailyLimit));

  beginChosenSweep();
  tap(kEndSweep);  // early
  receiveReport({.battles = kFinishedBattles});
  tap("m_BtnClose");
  run(0.5f);
  EXPECT_EQ(chooseLongestSweepAndReadBattles(), std::to_string(kDailyLimit - kFinishedBattles));
}

// --- The noble houses ---

// The server names the first winner of a stage before the client has played the battle back. The end of the playback
// opens the next stage.
TEST_F(Campaign, PlayerSeesThatHeIsTheFirstWinnerOnlyWhenTheNextStageIsOpen) {
  constexpr uint16_t kWonStage = 1;
  const std::string nobody = "----";
  g_player.name = "李云";
  g_player.highestOpenNobleStage = kWonStage;
  receiveFirstWinner(kWonStage, g_player.name);
  open(Page::NobleHouse);
  EXPECT_THAT(text("m_pFirstBlood"), testing::EndsWith(nobody)) << "the player's name would reveal his victory";
  g_player.highestOpenNobleStage = kWonStage + 1;
  Game::g_RootScene->updateScreens();
  EXPECT_THAT(text("m_pFirstBlood"), testing::EndsWith(g_player.name));
}

// --- Refused requests ---

TEST_F(Campaign, ButtonsWorkAgainAfterARefusal) {
  g_player.bossAttempts = 5;
  g_player.vipLevel = 1;
  g_player.highestOpenNobleStage = 5;
  g_player.heraldry = 1000;
  // Taps a button twice, and refuses both requests. `confirmation` is the button in the confirmation box, if one opens.
  const auto expectTwoRequests = [](const char* button, const char* confirmation = nullptr) {
    SCOPED_TRACE(button);
    for (int attempt = 0; attempt < 2; ++attempt) {
      tap(button);
      if (confirmation) tap(confirmation);
      EXPECT_TRUE(hasSentRequest());
      receiveRefusal();
      EXPECT_TRUE(runUntil([] { return isWaitOver(); }, 3));
    }
  };
  // Sweeps of a beaten boss, first for an attempt and then for a ticket.
  open(Page::StoryMap);
  tap(chapterButton(kBeatenChapter));
  expectTwoRequests("m_pBtnBoss");
  g_player.bossAttempts = 0;
  give(kBossTicket, 1);
  expectTwoRequests("m_pBtnBoss", kYesButton);

  // A battle against the newest chapter's boss, for a ticket.
  tap("m_pBtnClose");
  tap(chapterButton(kNewestChapter));
  expectTwoRequests("m_pBtnBoss", kYesButton);

  // The rush river.
  open(Page::Adventures);
  tap("m_pBtnEnter");
  expectTwoRequests(kFightInRushRiver);

  // Battles and powers of the dreamland.
  tap("m_pBtnDreamland");
  tap("m_pBtnEnter");
  receiveDreamlandOffer({.stage = 1});
  allowNextTap();
  expectTwoRequests("choice0/fight");
  tap("m_pBtnExt");
  expectTwoRequests("power0/raise");
  tap("btnClose");

  constexpr engine::Point kHeraldryExchange{434, 674};
  tap(kHeraldryExchange);
  tap("row0/m_pBtnExchange");
  expectTwoRequests("m_btnExchange");
}

// --- The popup after a battle ---

// While an event doubles the experience, the popup shows the sign "*2" beside the usual amount.
TEST_F(Campaign, PopupAfterAVictoryShowsTheExperienceWithoutItsDoubling) {
  startDoubleExperience();
  openBattleEnd(kVictory);
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(kBossMission);
  EXPECT_EQ(text("m_RoleEXP"), std::to_string(mission->experience));
}

TEST_F(Campaign, EventDoublesTheExperienceOfThePartners) {
  startDoubleExperience();
  const Data::CHero& partner = addPartnerOfLevel1();
  openBattleEnd(kVictory);
  EXPECT_EQ(partner.GetLevel(), 2) << "only twice the usual experience is enough for level 2";
}

TEST_F(CampaignPicturesToCompareByEye, PictureOfAVictoryWithDoubledExperienceIsSaved) {
  g_player.lastDrops = {{.id = kIronSand, .count = 3, .kind = kItemDrop, .uid = 0},
                        {.id = kPieceId, .count = 1, .kind = kEquipmentDrop, .uid = 0}};
  startDoubleExperience();
  addPartnerOfLevel1();
  openBattleEnd(kVictory);
  run(4);
  saveGalleryPicture("battle_end.png");
}

TEST_F(Campaign, PopupAfterADefeatLeadsToTheWholeListOfEquipment) {
  constexpr uint8_t kOneKind = 1;
  constexpr const char* kEquipmentButton = "m_pBtnQH";
  openPage<CEquipListLayer>(kLead, kOneKind);  // the list now shows only this kind of equipment
  openBattleEnd(kDefeat);
  run(2);
  saveGalleryPicture("battle_lost.png");
  tap(kEquipmentButton);
  EXPECT_EQ(shownPage(), Page::EquipList);
  EXPECT_EQ(text("kind"), GameString(texts::allEquipment)) << "the list shows all kinds of equipment again";
}

TEST_F(CampaignPicturesToCompareByEye, PictureOfTheAnnouncementOfTheGuidedDuelIsSaved) {
  Game::OpenInterface(Page::BattleBegin);
  run(0.8f);
  saveGalleryPicture("battle_begin.png");
}

}  // namespace
}  // namespace Halvorn
