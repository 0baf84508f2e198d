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
constexpr uint32_t lost = 2238, stageCleared = 377, stagesLeft = 2248, noRunsLeft = 261;
constexpr uint32_t noVictoryInChapter = 1855, bagFull = 718, equipment = 531;
}  // namespace texts

constexpr uint16_t kMission = 301;                           // in chapter 3
constexpr const char* kFightInRushRiver = "m_pBtnTiaoZhan";  // button

// Nodes of the popup with the sweep of a mission.
constexpr const char* kSweepButton = "m_BtnSaoDang";  // begins the sweep, or ends it
constexpr const char* kBattles = "m_Num";             // number of battles, such as "6/10" during the sweep
constexpr const char* kCloseSweep = "btnClose";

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

  // Opens a page, and ends the wait for the data that it requests.
  static void open(int page) {
    Game::OpenInterface(page);
    skipPendingReplies();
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

  // --- Messages from the server ---

  // Simulates the server's refusal of the last request.
  static void receiveRefusal() {
    constexpr int32_t kNotPossible = 204;
    receive(2, PlayerReply::Refusal, Body().i32(kNotPossible));
  }
  // Simulates the server's record of a lost battle. It has a single round without any actions.
  static void receiveDefeat(Data::PveKind kind, uint16_t chapter, uint16_t mission) {
    constexpr uint8_t kIsFirstMessage = 1, kRounds = 1, kStars = 0, kActions = 0;
    const MonsterBattle battle{.kind = static_cast<uint8_t>(kind), .chapter = chapter, .mission = mission};
    Body record;
    record.u8(kIsFirstMessage).u8(kRounds).u8(kStars).u8(kRounds);
    receive(8, BattleReply::Record, record.raw(originOf(battle).bytes()).u8(kActions));
  }
  struct DreamlandOffer {
    uint16_t stage;
    uint32_t soulPoints = 900;       // points that aren't spent yet
    uint32_t soulPointsOfRun = 900;  // points received in this run
  };
  // Simulates the server's offer of three opponents for a stage of the dreamland. Each opponent is a mission. Only the
  // second one has a reward.
  static constexpr uint16_t kFirstMission = 1004, kSecondMission = 1007, kThirdMission = 1010;
  static void receiveDreamlandOffer(const DreamlandOffer& offer) {
    constexpr uint16_t kReward = 500;
    constexpr size_t kNoReward = 3;  // bytes
    Body body;
    body.u16(offer.stage).u16(kFirstMission).zeros(kNoReward);
    body.u16(kSecondMission).u16(kReward).u8(ThingKind::Item).u16(kThirdMission).zeros(kNoReward);
    receive(8, BattleReply::DreamlandOffer, body.u32(offer.soulPoints).u32(offer.soulPointsOfRun));
  }
  // Simulates the server's report after a login. The player has chosen kNewestChapter, but this chapter was too hard
  // for his heroes, so they have fought in kBeatenChapter.
  static void receiveReportOfLongestAbsence() {
    constexpr uint32_t kLongestAbsence = 12 * 3600;  // seconds for which the player is rewarded
    const SweepReport report{.experience = 5000, .silver = 900, .seconds = kLongestAbsence};
    receive(2, PlayerReply::IdleChapter, idleChapter(kBeatenChapter, 95));
    Data::g_campaign.chapterAtLogin = kNewestChapter;
    receive(8, BattleReply::Report, bodyOf(report));
  }

  // --- Sweeps of missions ---

  // Fills the bag with equipment until it has room for only this number of further pieces.
  static void leaveRoomFor(size_t pieces) {
    for (uint64_t uid = 1000; Data::freeEquipmentCapacity() > pieces; ++uid) {
      g_player.Put(Data::CEquip::CreateEquip(kPieceId, uid));
    }
  }
  static constexpr size_t kTooFewPieces = 17;  // a whole sweep of kMission can bring more

  // Opens the story map during a sweep of ten battles. `secondsLeft` is kWholeSweep at its beginning, and
  // kAllBattlesOver when the player can collect the rewards.
  static constexpr uint32_t kSecondsPerBattle = 180, kWholeSweep = 10 * kSecondsPerBattle, kAllBattlesOver = 0;
  // At this time, the seventh battle ends in a minute, and three further battles follow.
  static constexpr uint32_t kInSeventhBattle = 60 + 3 * kSecondsPerBattle;
  static void openMapWithSweep(uint32_t secondsLeft, uint16_t mission = kMission) {
    g_player.missionSweep = {.missionId = mission, .battles = 10, .secondsLeft = secondsLeft};
    open(Page::StoryMap);
    run(0.5f);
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
  static constexpr uint8_t kDefeat = 0, kTwoStars = 2;
};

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
  constexpr uint16_t kChooseChapter = 2016;
  g_guide.GuideId = GuideStep::ToSecondTown;
  open(Page::StoryMap);
  EXPECT_EQ(g_guide.GuideId, kChooseChapter) << "the guide continues on the map";
  guideFlags[LastAnnouncedLevel] = g_player.level;  // so that no announcement covers the map
  CGrayBackground::confirmClose();                  // skips the guide
  const auto heightOnScreen = [] { return find(chapterButton(2))->toWorldSpace({}).y; };
  const float heightBefore = heightOnScreen();
  drag({40, 300}, {40, 200});
  EXPECT_NE(heightOnScreen(), heightBefore) << "the swipe must move the map";
}

TEST_F(Campaign, ReportOfQuickBattlesSumsUpTheRewards) {
  constexpr uint16_t kWinRate = 95;  // percent
  constexpr uint32_t kIngotsOfFirstChest = 120, kIngotsOfLastChest = 80;
  const SweepReport report{.experience = 5000,
                           .silver = 900,
                           .seconds = 3600 + 2 * 60 + 5,  // an hour, two minutes and five seconds
                           .battles = 20,
                           .white = {.found = 3, .sold = 1},
                           .blue = {.found = 2},
                           .chests = {chestWithIngots(kIronChest, kIngotsOfFirstChest), closedChest(kIronChest),
                                      chestWithIngots(kIronChest, kIngotsOfLastChest)}};

  // The player has keys for two of the three chests.
  receive(2, PlayerReply::IdleChapter, idleChapter(2, kWinRate));
  bool& isNextReportAboutQuickBattles = Data::g_campaign.isFromSweep;
  isNextReportAboutQuickBattles = true;
  give(kSilverKey, 2);
  receive(2, PlayerReply::Drops, itemDrops({itemDrop(kIronChest, 1, 77)}));  // the closed chest
  receive(8, BattleReply::Report, bodyOf(report));
  EXPECT_EQ(text("m_lbTitle"), GameString(texts::quickBattles));
  const std::string victories = std::to_string(report.battles * kWinRate / 100);
  for (const std::string& amount : {std::string("1小时2分5秒"), std::to_string(report.experience), victories}) {
    EXPECT_THAT(text("m_pAmounts"), testing::HasSubstr(amount));
  }

  const std::string rewards = text("m_pResultLayer");
  EXPECT_THAT(rewards, testing::HasSubstr("白色装备*3（已售出1件）蓝色装备*2"))
      << "three white pieces, one sold; two blue ones";
  EXPECT_FALSE(g_player.GetItemById(kSilverKey)) << "each opened chest has used up a key";
  EXPECT_THAT(rewards, testing::HasSubstr("*" + std::to_string(kIngotsOfFirstChest + kIngotsOfLastChest)))
      << "one line has the sum of both opened chests";
  const std::string closed = tables().itemBaseDataList.GetItemBaseByID(kIronChest)->name + std::string("*1");
  EXPECT_EQ(rewards.find(closed), rewards.rfind(closed)) << "the closed chest has only one line";
  saveGalleryPicture("sweep_quick.png");

  tap("m_BtnClose");
  receive(8, BattleReply::Report, bodyOf(report));
  EXPECT_NE(text("m_lbTitle"), GameString(texts::quickBattles)) << "only the first report is about quick battles";
}

TEST_F(Campaign, ReportAfterAnAbsenceExplainsItsLimits) {
  receiveReportOfLongestAbsence();
  EXPECT_THAT(text("m_pResultLayer"), testing::StartsWith(GameString(texts::longestAbsence)))
      << "there are no rewards for a longer absence";
  const std::string chosenChapter = tables().chapterBaseDataList.GetChapterBaseByID(kNewestChapter)->name;
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr(chosenChapter))
      << "the report must name the chapter that was too hard";
  saveGalleryPicture("sweep_night.png");
}

TEST_F(Campaign, ReportsLieAboveEachOtherUntilTheLogout) {
  receiveReportOfLongestAbsence();
  receive(8, BattleReply::NobleSweep, nobleSweep(14));
  EXPECT_THAT(text("m_lbMapName"), testing::HasSubstr(GameString(texts::nobleHouse)))
      << "a new report lies above the others";
  saveGalleryPicture("sweep_noble.png");
  root()->ClosePopups();  // a logout does this
  EXPECT_FALSE(find("m_lbMapName")) << "all reports must be closed";
}

// --- Dungeons of the adventure hub ---

constexpr size_t kGate = 0;  // the first gate of the valley

void winNextStage(const Data::EventDungeons& dungeons, size_t dungeon) {
  dungeons.win(dungeon, static_cast<uint16_t>(dungeons.nextMission(dungeon)));
}

TEST_F(Campaign, DungeonRunsEndAtTheLastStage) {
  const auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  constexpr int kMoreThanAllStages = 9;
  for (int victory = 0; victory < kMoreThanAllStages; ++victory) {
    winNextStage(valley, kGate);
  }
  EXPECT_EQ(valley.progress(kGate), valley.stages(kGate)) << "further victories don't count";
  EXPECT_TRUE(valley.wasPassed(kGate));
  valley.reset(kGate);
  EXPECT_EQ(valley.progress(kGate), 0);
  EXPECT_TRUE(valley.wasPassed(kGate)) << "a reset doesn't take back the victory";
}

TEST_F(Campaign, LastPriceOfAResetAppliesToAllFurtherOnes) {
  const auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  valley.record(kGate)->resets = 900;  // more than there are prices
  EXPECT_EQ(valley.resetPrice(kGate), valley.row(kGate)->resetPrices.back());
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
  const auto& river = *Data::EventDungeons::of(Data::PVE_RUSH_RIVER);
  open(Page::Adventures);
  tap("m_pBtnEnter");
  run(0.2f);
  EXPECT_TRUE(tapSendsRequest(kFightInRushRiver));
  constexpr uint16_t kDungeon = 1, kStageMission = 1001;
  receiveDefeat(Data::PVE_RUSH_RIVER, kDungeon, kStageMission);
  EXPECT_TRUE(wasTipShown(texts::lost));
  EXPECT_EQ(river.progress(0), 0) << "a defeat brings no progress";
  EXPECT_EQ(shownPage(), Page::Adventures) << "the battle page must not open";
}

TEST_F(Campaign, WonStageOfTheValleyIsClosedUntilAReset) {
  const auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  winNextStage(valley, kGate);
  open(Page::Adventures);
  tap("m_pBtnValley");
  tap("m_pBtnEnter");
  tap("gate0");
  saveGalleryPicture("adventure_gate.png");

  // A popup offers a reset of the gate.
  tap("m_pBtnReset");
  EXPECT_EQ(text("stagesLeft"), gameText(texts::stagesLeft, valley.stages(kGate) - 1))
      << "the player has won one stage";
  saveGalleryPicture("adventure_reset.png");
  tap("btnClose");
  tap("row0/cleared");
  EXPECT_TRUE(wasTipShown(texts::stageCleared));
}

// Copies the table with the gates of the valley, but leaves out its last row.
void copyWithoutLastGate(const std::string& file, const std::string& copy) {
  std::string table = engine::files::readText(file).value_or("");
  table.replace(table.find("^7^"), 3, "^6^");  // number of rows
  table.resize(table.rfind('\n'));
  ASSERT_TRUE(engine::files::write(copy, table.data(), table.size()));
}

// An update can bring tables with fewer rows.
TEST_F(Campaign, ValleyOpensWithFewerGates) {
  auto& gates = tables().bhgBaseDataList;
  constexpr const char* kFile = "data/bhgBaseData.txt";
  const std::string shorterFile = (folder_.path / "gates.txt").string();
  copyWithoutLastGate(kFile, shorterFile);
  ASSERT_TRUE(gates.LoadFromFile(shorterFile));

  // The player has passed all gates that are left.
  const auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  constexpr size_t kLastGate = 5;  // index of the sixth gate
  constexpr uint16_t kAnyMission = 0;
  while (!valley.wasPassed(kLastGate)) {
    valley.win(kLastGate, kAnyMission);
  }
  open(Page::Adventures);
  tap("m_pBtnValley");
  tap("m_pBtnEnter");
  EXPECT_TRUE(find("gate0"));
  gates.LoadFromFile(kFile);
}

// --- The dreamland ---

TEST_F(Campaign, DefeatEndsTheRunInTheDreamland) {
  constexpr int kStagesWon = 7;
  constexpr uint16_t kNextStage = kStagesWon + 1;
  constexpr uint32_t kPointsOfRun = 300;
  // The number of ended runs is in the high byte, and that of the stages won in this run in the low byte.
  const auto progress = [](int runsEnded, int stagesWon) { return 256 * runsEnded + stagesWon; };
  g_player.dreamlandProgress = static_cast<uint16_t>(progress(1, kStagesWon));
  g_player.dreamlandPowerLevels = {3, 0, 0, 1};
  Server server;
  connectTo(server);

  // The player enters the dreamland. The client requests three opponents.
  open(Page::Adventures);
  tap("m_pBtnDreamland");
  EXPECT_FALSE(tapSendsRequest("m_pBtnEnter")) << "the player needn't wait for the opponents that the client requests";
  const std::string offerRequest = "8/9 ";  // main and sub id
  EXPECT_EQ(nextRequest(server, offerRequest), offerRequest + Body().u16(kNextStage).bytes());
  receiveDreamlandOffer({.stage = kNextStage, .soulPoints = 120, .soulPointsOfRun = kPointsOfRun});
  skipPendingReplies();
  saveGalleryPicture("adventure_dreamland.png");

  // The player loses against the second opponent. A popup sums up the run.
  EXPECT_TRUE(tapSendsRequest("choice1/fight"));
  receiveDefeat(Data::PVE_DREAMLAND, kNextStage, kSecondMission);
  EXPECT_THAT(text("m_pStages"), testing::HasSubstr(std::to_string(kStagesWon)));
  EXPECT_THAT(text("m_pPoints"), testing::HasSubstr(std::to_string(kPointsOfRun)));
  EXPECT_EQ(g_player.dreamlandProgress, progress(2, 0)) << "the second run has ended";
  EXPECT_EQ(g_player.dreamlandPowerLevels[0], 0) << "the powers end with the run";
  tap("m_pBtnOk");
  skipPendingReplies();
  tap("m_pBtnEnter");
  EXPECT_TRUE(wasTipShown(texts::noRunsLeft)) << "this was the second run, and there are two a day";
}

// The player could lose his run against an opponent whom he hasn't seen.
TEST_F(Campaign, QuickTapDoesntFightANewOpponentInTheDreamland) {
  open(Page::Adventures);
  tap("m_pBtnDreamland");
  tap("m_pBtnEnter");
  receiveDreamlandOffer({.stage = 1});
  skipPendingReplies();
  run(1);
  const engine::Point fightButton = find("choice0/fight")->toWorldSpace({20, 20});
  const auto quickTapSendsRequest = [&] {
    tapAtOnce(fightButton);
    return endWait();
  };
  EXPECT_TRUE(quickTapSendsRequest()) << "the player has seen this opponent for a second";
  run(0.5f);

  receiveDreamlandOffer({.stage = 2});
  run(0.1f);
  EXPECT_FALSE(quickTapSendsRequest()) << "the player can't have seen the new opponent yet";
  run(0.5f);
  EXPECT_TRUE(quickTapSendsRequest());
}

// --- Sweeps of missions ---

TEST_F(Campaign, SweepNeedsAVictoryInTheChapter) {
  open(Page::StoryMap);
  tap(chapterButton(kNewestChapter));
  tap("sweep");
  EXPECT_TRUE(wasTipShown(texts::noVictoryInChapter));
  EXPECT_FALSE(find(kSweepButton)) << "the popup must not open";
  tap("m_pBtnClose");
  tap(chapterButton(kBeatenChapter));
  tap("sweep");
  EXPECT_TRUE(find(kSweepButton)) << "the player has won in this chapter";
}

TEST_F(Campaign, SweepShowsTheNumberOfFinishedBattles) {
  openMapWithSweep(kInSeventhBattle);
  EXPECT_EQ(text(kBattles), "6/10");
  saveGalleryPicture("stage_sweep.png");
  sleep(61);  // the seventh battle ends after 60 seconds
  run(1);
  EXPECT_EQ(text(kBattles), "7/10");
}

TEST_F(Campaign, SweepIsVisibleEvenIfThePlayerHasLeftTheMapAtOnce) {
  constexpr int kOpaque = 255;
  g_player.missionSweep = {.missionId = kMission, .battles = 10, .secondsLeft = kInSeventhBattle};
  open(Page::StoryMap);
  open(Page::Hub);
  open(Page::StoryMap);
  run(0.5f);
  EXPECT_EQ(find(kBattles)->opacity(), kOpaque) << "the popup must fade in completely";
}

TEST_F(Campaign, PlayerCanEndASweepEarly) {
  openMapWithSweep(kInSeventhBattle);
  for (int attempt = 0; attempt < 2; ++attempt) {
    EXPECT_TRUE(tapSendsRequest(kSweepButton)) << "the player can try it again after a refusal";
    receiveRefusal();
  }
  EXPECT_TRUE(find(kCloseSweep)) << "the sweep continues after a refusal";
  tap(kSweepButton);
  receive(8, BattleReply::Report, bodyOf(SweepReport{}));
  tap("m_BtnClose");
  run(0.5f);
  EXPECT_FALSE(find(kSweepButton)) << "the sweep is over";
  EXPECT_EQ(g_player.missionSweep.missionId, 0);
}

// If the popup stayed open, the button that ends the sweep would begin another one.
TEST_F(Campaign, PopupOfASweepClosesIfTheResultWasLost) {
  openMapWithSweep(kAllBattlesOver);
  tap(kSweepButton);  // requests the result
  Data::endPendingRequests();
  g_player.missionSweep = {};  // the login after the lost connection reports no sweep
  Game::g_RootScene->updateScreens();
  EXPECT_FALSE(find(kSweepButton));
}

TEST_F(Campaign, SweepWithDropsNeedsRoomInTheBag) {
  leaveRoomFor(0);
  openMapWithSweep(kWholeSweep - kSecondsPerBattle - 20);  // during the second battle
  EXPECT_FALSE(tapSendsRequest(kSweepButton));
  EXPECT_TRUE(wasTipShown(texts::bagFull));
  EXPECT_TRUE(find(kCloseSweep)) << "the player can make room first";
  g_player.missionSweep.secondsLeft = kWholeSweep;
  EXPECT_TRUE(tapSendsRequest(kSweepButton)) << "no battle is over, so there are no drops";
}

// In later chapters, idle battles take longer, so a sweep of the same duration brings the drops of fewer victories.
TEST_F(Campaign, SweepInALaterChapterNeedsLessRoom) {
  constexpr uint16_t kLaterMission = 501;
  leaveRoomFor(kTooFewPieces);
  openMapWithSweep(kAllBattlesOver, kLaterMission);
  EXPECT_TRUE(tapSendsRequest(kSweepButton)) << "the player gets the rewards without a warning";
}

TEST_F(Campaign, SweepNeedsMoreRoomIfABonusDoublesTheDrops) {
  constexpr int kVictories = 50, kDayWithBonus = 2;
  constexpr size_t kEnoughWithoutBonus = 20;
  leaveRoomFor(kEnoughWithoutBonus);
  EXPECT_EQ(formatRoomWarning(kMission, kVictories), "") << "the room is enough for the usual drops";
  int32_t& bonusOfDay = Data::g_events.ServerBufId;
  bonusOfDay = DropBonus;
  Data::g_events.NewCharDays = kDayWithBonus;
  EXPECT_NE(formatRoomWarning(kMission, kVictories), "") << "it isn't enough for twice as many";
}

TEST_F(Campaign, PlayerIsWarnedIfTheBagMayBeTooSmallForASweep) {
  leaveRoomFor(kTooFewPieces);
  openMapWithSweep(kAllBattlesOver);
  EXPECT_FALSE(tapSendsRequest(kSweepButton)) << "a confirmation box with the warning opens first";
  EXPECT_THAT(text(kQuestion), testing::HasSubstr(std::to_string(kTooFewPieces)));
  tap(kNoButton);
  EXPECT_TRUE(find(kCloseSweep)) << "the player can make room first";

  tap(kSweepButton);
  EXPECT_TRUE(tapSendsRequest(kYesButton)) << "he can also take only what the bag has room for";
}

TEST_F(Campaign, OnlyFinishedBattlesOfASweepCountForTheDailyLimit) {
  constexpr uint32_t kDailyLimit = 10, kFinishedBattles = 2;
  Data::g_people.lastLevelReport.level = g_player.level;  // so that no report of a new level opens
  guideFlags[LastAnnouncedLevel] = g_player.level;        // so that no new feature is announced
  g_player.stamina = 500;                                 // enough for all battles
  open(Page::StoryMap);
  // Opens the popup of the sweep, and adds battles until the limit is certainly reached.
  const auto chooseMostBattles = [] {
    tap(chapterButton(kBeatenChapter));
    tap("sweep");
    for (uint32_t battle = 0; battle < kDailyLimit + 2; ++battle) {
      tap("m_BtnAdd");
    }
  };
  chooseMostBattles();
  EXPECT_EQ(text(kBattles), std::to_string(kDailyLimit));

  // The player begins a sweep of seven battles.
  for (int i = 0; i < 3; ++i) {
    tap("m_BtnSub");
  }
  tap(kSweepButton);
  receive(8, BattleReply::SweepBegun, sweepBegun(0));
  skipPendingReplies();
  tap(kSweepButton);  // ends the sweep early
  receive(8, BattleReply::Report, bodyOf(SweepReport{.battles = kFinishedBattles}));
  tap("m_BtnClose");
  run(0.5f);
  chooseMostBattles();
  EXPECT_EQ(text(kBattles), std::to_string(kDailyLimit - kFinishedBattles));
}

// --- The noble houses ---

TEST_F(Campaign, FirstWinnerOfANobleStageAppearsAfterTheBattle) {
  constexpr uint16_t kWinners = 1, kStage = 1;
  constexpr size_t kNameField = 24;  // bytes
  g_player.name = "李云";
  g_player.highestOpenNobleStage = kStage;
  receive(2, PlayerReply::NobleFirstWinners, Body().u16(kWinners).u16(kStage).text(g_player.name, kNameField).zeros(4));
  open(Page::NobleHouse);
  EXPECT_THAT(text("m_pFirstBlood"), testing::EndsWith("----")) << "the player's name would reveal the result";
  g_player.highestOpenNobleStage = kStage + 1;  // the end of the battle opens this stage
  Game::g_RootScene->updateScreens();
  EXPECT_THAT(text("m_pFirstBlood"), testing::EndsWith(g_player.name)) << "the battle is over";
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
  skipPendingReplies();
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

TEST_F(Campaign, PopupAfterAVictoryShowsTheExperience) {
  constexpr int kDoubleExperience = 3;  // id of a server event
  g_player.FindServerEvent(kDoubleExperience)->running = 1;
  // The popup also lists these drops, for the picture.
  g_player.lastDrops = {{.id = kIronSand, .count = 3, .kind = kItemDrop, .uid = 0},
                        {.id = kPieceId, .count = 1, .kind = kEquipmentDrop, .uid = 0}};

  // The third partner of the lineup has level 1, so that the battle raises his level.
  constexpr uint16_t kHeroId = 12, kLevel = 1;
  constexpr uint64_t kUid = 90;
  auto newHero = Data::CHero::CreateDropHero(kHeroId, kUid, kLevel);
  newHero->position = 3;
  const Data::CHero& hero = *g_player.Put(std::move(newHero));
  g_player.initializeHeroDisplayList(hero);
  openBattleEnd(kTwoStars);
  run(4);
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(kBossMission);
  EXPECT_EQ(text("m_RoleEXP"), std::to_string(mission->experience)) << "the doubling is shown in another label";
  EXPECT_GT(hero.GetLevel(), kLevel) << "the battle has given experience to the hero";
  saveGalleryPicture("battle_end.png");
}

TEST_F(Campaign, PopupAfterADefeatLeadsToTheWholeListOfEquipment) {
  constexpr uint8_t kOneKind = 1;
  constexpr const char* kToEquipment = "m_pBtnQH";
  openPage<CEquipListLayer>(kLead, kOneKind);  // the list now shows only this kind of equipment
  openBattleEnd(kDefeat);
  run(2);
  saveGalleryPicture("battle_lost.png");
  tap(kToEquipment);
  EXPECT_EQ(shownPage(), Page::EquipList);
  EXPECT_EQ(text("kind"), GameString(texts::equipment)) << "the list shows all kinds of equipment again";
}

TEST_F(Campaign, PictureOfTheGuidedDuelsAnnouncementIsSaved) {
  Game::OpenInterface(Page::BattleBegin);
  run(0.8f);
  saveGalleryPicture("battle_begin.png");
}

}  // namespace
}  // namespace Halvorn
