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

constexpr uint16_t kPiece = 101;
constexpr uint16_t kMission = 301;  // in chapter 3

class Campaign : public HeroesTest {
 protected:
  static constexpr int kBeatenChapter = 2, kNewestChapter = 3;

  void SetUp() override {
    HeroesTest::SetUp();
    g_player.highestOpenChapter = kNewestChapter;
    Data::g_campaign.LastSelectChapter = kBeatenChapter;
    goHome(40);
  }
  static void open(int page) {
    Game::OpenInterface(page);
    skipPendingReplies();
  }
  // Returns whether the player waits for the reply to a request. Ends this wait, so that he can tap again.
  static bool wasRequestSent() { return std::exchange(Data::g_Loading, Data::WaitPhase::None) != 0; }

  static void receiveRefusal() {
    constexpr int32_t kNotPossible = 204;
    receive(2, PlayerReply::Refusal, Body().i32(kNotPossible));
  }
  // Sends the record of a lost battle without any actions.
  static void receiveDefeat(Data::PveKind kind, uint16_t chapter, uint16_t mission) {
    constexpr uint8_t kFirstMessage = 1, kRounds = 1, kStars = 0, kAgainstMonsters = 1, kNoBoss = 0, kActions = 0;
    Body body;
    body.u8(kFirstMessage).u8(kRounds).u8(kStars).u8(kRounds);
    body.u8(kAgainstMonsters).u8(static_cast<uint8_t>(kind)).u16(chapter).u16(kNoBoss).u16(mission).padTo(28);
    receive(8, BattleReply::Record, body.u8(kActions));
  }
  // Sends three opponents for a stage of the dreamland. Only the second one has a reward. `soulPoints` are those that
  // the player has left, and `soulPointsOfRun` all that the run has brought.
  static void receiveDreamlandOffer(uint16_t stage, uint32_t soulPoints = 900, uint32_t soulPointsOfRun = 900) {
    constexpr uint16_t kFirstMission = 1004, kSecondMission = 1007, kThirdMission = 1010, kReward = 500;
    Body offer;
    offer.u16(stage).u16(kFirstMission).zeros(3);
    offer.u16(kSecondMission).u16(kReward).u8(ThingKind::Item).u16(kThirdMission).zeros(3);
    receive(8, BattleReply::DreamlandOffer, offer.u32(soulPoints).u32(soulPointsOfRun));
  }

  // Fills the bag with equipment, so that only this number of places is free.
  static void leavePlaces(size_t places) {
    for (uint64_t uid = 1000; Data::freeEquipmentCapacity() > places; ++uid) {
      g_player.Put(Data::CEquip::CreateEquip(kPiece, uid));
    }
  }
  static constexpr size_t kTooFewPlaces = 17;  // for a whole sweep of kMission

  // Opens the story map during a sweep of ten battles. Each battle takes three minutes.
  static constexpr uint32_t kSecondsPerBattle = 180, kWholeSweep = 10 * kSecondsPerBattle;
  static void openMapWithSweep(uint32_t secondsLeft, uint16_t mission = kMission) {
    g_player.missionSweep = {.missionId = mission, .battles = 10, .secondsLeft = secondsLeft};
    open(Page::StoryMap);
    run(0.5f);
  }

  // Opens the popup for the end of a battle against the boss of chapter 1.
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
};

TEST_F(Campaign, BossButtonDependsOnAttemptsTicketsAndIngots) {
  enum Outcome { Tip, Battle, Sweep, Question };
  struct Case {
    const char* label;
    int chapter = kBeatenChapter;
    uint16_t level = 30;
    int attempts = 0, tickets = 0;
    uint8_t attemptsBought = 0, vipLevel = 0;
    uint32_t ingots = 0;
    Outcome outcome = Tip;
    uint32_t tip = 0;
  };
  const Case cases[] = {
      {.label = "no attempt", .chapter = kNewestChapter, .level = 40, .ingots = 100, .tip = texts::noBossAttempt},
      {.label = "attempt", .chapter = kNewestChapter, .level = 40, .attempts = 1, .outcome = Battle},
      {.label = "ticket", .chapter = kNewestChapter, .level = 40, .tickets = 1, .outcome = Question},
      {.label = "level too low for sweeps", .level = 29, .ingots = 100, .tip = texts::noBossAttempt},
      {.label = "sweep without attempts", .ingots = 100, .tip = texts::noAttemptForBossSweep},
      {.label = "no purchase left", .attemptsBought = 1, .ingots = 100, .tip = texts::noPurchaseForBossSweep},
      {.label = "too few ingots", .attemptsBought = 1, .vipLevel = 3, .ingots = 5, .tip = kTooFewIngots},
      {.label = "sweep for ingots", .attemptsBought = 1, .vipLevel = 3, .ingots = 100, .outcome = Question},
      {.label = "sweep with a ticket", .tickets = 1, .outcome = Question},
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
    tap(formatText("m_pMission%d", each.chapter - 1));
    tap("m_pBtnBoss");

    const bool isQuestionOpen = find("mBtnBuy") != nullptr;
    EXPECT_EQ(shownPage() == Page::Battle, each.outcome == Battle);
    EXPECT_EQ(isQuestionOpen, each.outcome == Question);
    EXPECT_EQ(wasRequestSent(), each.outcome == Sweep);
    if (each.outcome == Tip) {
      EXPECT_TRUE(wasTipShown(each.tip));
    }

    if (isQuestionOpen) tap("mBtnClose");
    Game::OpenInterface(Page::Hub);
    run(6);  // the tip disappears
  }
}

TEST_F(Campaign, MapScrollsAfterTheGuideIsSkipped) {
  constexpr uint16_t kChooseChapter = 2016;
  g_guide.GuideId = GuideStep::ToSecondTown;
  open(Page::StoryMap);
  EXPECT_EQ(g_guide.GuideId, kChooseChapter);
  guideFlags[LastAnnouncedLevel] = g_player.level;  // so that no announcement covers the map
  CGrayBackground::confirmClose();                  // skips the guide
  const auto heightOnScreen = [] { return find("m_pMission1")->toWorldSpace({}).y; };
  const float heightBefore = heightOnScreen();
  drag({40, 300}, {40, 200});
  EXPECT_NE(heightOnScreen(), heightBefore);
}

TEST_F(Campaign, ReportOfQuickBattlesSumsUpTheRewards) {
  constexpr uint32_t kExperience = 5000, kSilver = 900, kSeconds = 3600 + 2 * 60 + 5, kBattles = 20;
  constexpr uint16_t kWinRate = 95;  // percent
  receive(2, PlayerReply::IdleChapter, idleChapter(2, kWinRate));
  Data::g_campaign.isFromSweep = true;  // in spite of its name, this means quick battles
  give(kSilverKey, 2);
  Body report;
  report.u32(kExperience).u32(kSilver).u32(kSeconds).u32(kBattles);
  report.i16(3).i16(1);                    // found and sold pieces of the first quality
  report.zeros(4).i16(2).i16(0).zeros(8);  // the same for the other qualities
  report.u16(3).raw(chestWithIngots(kIronChest, 120).bytes());
  report.raw(closedChest(kIronChest).bytes()).raw(chestWithIngots(kIronChest, 80).bytes());
  receive(2, PlayerReply::Drops, itemDrops({itemDrop(kIronChest, 1, 77)}));  // the closed chest
  receive(8, BattleReply::Report, report);
  EXPECT_EQ(text("m_lbTitle"), GameString(texts::quickBattles));
  const std::string victories = std::to_string(kBattles * kWinRate / 100);
  for (const std::string& amount : {std::string("1小时2分5秒"), std::to_string(kExperience), victories}) {
    EXPECT_THAT(text("m_pAmounts"), testing::HasSubstr(amount));
  }
  const std::string rewards = text("m_pResultLayer");
  EXPECT_THAT(rewards, testing::HasSubstr("白色装备*3（已售出1件）蓝色装备*2"));
  EXPECT_FALSE(g_player.GetItemById(kSilverKey)) << "each opened chest has used up a key";
  EXPECT_THAT(rewards, testing::HasSubstr("*200")) << "one line has the sum of both opened chests";
  const std::string closed = tables().itemBaseDataList.GetItemBaseByID(kIronChest)->name + std::string("*1");
  EXPECT_EQ(rewards.find(closed), rewards.rfind(closed)) << "the closed chest has only one line";
  saveGalleryPicture("sweep_quick.png");
  tap("m_BtnClose");
  receive(8, BattleReply::Report, report);
  EXPECT_NE(text("m_lbTitle"), GameString(texts::quickBattles)) << "only the first report is about quick battles";
}

TEST_F(Campaign, ReportAfterAnAbsenceExplainsItsLimits) {
  constexpr uint32_t kExperience = 5000, kSilver = 900, kLongestAbsence = 12 * 3600;
  receive(2, PlayerReply::IdleChapter, idleChapter(kBeatenChapter, 95));
  Data::g_campaign.chapterAtLogin = kNewestChapter;
  receive(8, BattleReply::Report, Body().u32(kExperience).u32(kSilver).u32(kLongestAbsence).zeros(26));
  EXPECT_THAT(text("m_pResultLayer"), testing::StartsWith(GameString(texts::longestAbsence)));
  const std::string chosenChapter = tables().chapterBaseDataList.GetChapterBaseByID(kNewestChapter)->name;
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr(chosenChapter)) << "this chapter was too hard for the heroes";
  saveGalleryPicture("sweep_night.png");

  constexpr uint32_t kTimes = 1, kStage = 14;
  receive(8, BattleReply::NobleSweep, Body().u8(kTimes).u16(kStage).u32(120).u32(400));
  EXPECT_THAT(text("m_lbMapName"), testing::HasSubstr(GameString(texts::nobleHouse)))
      << "a new report lies above the others";
  saveGalleryPicture("sweep_noble.png");
  root()->ClosePopups();
  EXPECT_FALSE(find("m_lbMapName")) << "a logout closes all reports";
}

// --- Dungeons of the adventure hub ---

TEST_F(Campaign, DungeonRunsEndAtTheLastStage) {
  const auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  constexpr size_t kGate = 0;
  constexpr int kMoreThanAllStages = 9;
  for (int victory = 0; victory < kMoreThanAllStages; ++victory) {
    valley.win(kGate, static_cast<uint16_t>(valley.nextMission(kGate)));
  }
  EXPECT_EQ(valley.progress(kGate), valley.stages(kGate));
  EXPECT_TRUE(valley.wasPassed(kGate));
  valley.reset(kGate);
  EXPECT_EQ(valley.progress(kGate), 0);
  EXPECT_TRUE(valley.wasPassed(kGate)) << "a reset doesn't take back the victory";
  valley.record(kGate)->resets = 900;
  EXPECT_EQ(valley.resetPrice(kGate), valley.row(kGate)->resetPrices.back()) << "the last price is the highest one";
}

TEST_F(Campaign, RushRiverShowsTheResultOfABattleAsATip) {
  const auto& river = *Data::EventDungeons::of(Data::PVE_RUSH_RIVER);
  open(Page::Adventures);
  tap("m_pBtnEnter");
  run(0.2f);
  saveGalleryPicture("adventure_river.png");
  const std::string firstDungeon = text("m_pDescription");
  drag({350, 440}, {200, 440});
  EXPECT_NE(text("m_pDescription"), firstDungeon) << "a swipe shows the next dungeon";
  drag({200, 440}, {350, 440});
  EXPECT_EQ(text("m_pDescription"), firstDungeon);
  tap("m_pBtnTiaoZhan");
  EXPECT_TRUE(wasRequestSent());
  constexpr uint16_t kDungeon = 1, kStageMission = 1001;
  receiveDefeat(Data::PVE_RUSH_RIVER, kDungeon, kStageMission);
  EXPECT_TRUE(wasTipShown(texts::lost));
  EXPECT_EQ(river.progress(0), 0);
  EXPECT_EQ(shownPage(), Page::Adventures) << "the playback doesn't open the battle page";
}

TEST_F(Campaign, WonStageOfTheValleyIsClosedUntilAReset) {
  const auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  valley.win(0, static_cast<uint16_t>(valley.nextMission(0)));
  open(Page::Adventures);
  tap("m_pBtnValley");
  tap("m_pBtnEnter");
  tap("gate0");
  saveGalleryPicture("adventure_gate.png");
  tap("m_pBtnReset");
  EXPECT_EQ(text("stagesLeft"), gameText(texts::stagesLeft, valley.stages(0) - 1));
  saveGalleryPicture("adventure_reset.png");
  tap("btnClose");
  tap("row0/cleared");
  EXPECT_TRUE(wasTipShown(texts::stageCleared));
}

// An update can bring tables with fewer rows.
TEST_F(Campaign, ValleyOpensWithFewerGates) {
  auto& gates = tables().bhgBaseDataList;
  constexpr const char* kFile = "data/bhgBaseData.txt";
  std::string rows = engine::files::readText(kFile).value_or("");
  rows.replace(rows.find("^7^"), 3, "^6^");  // number of rows
  rows.resize(rows.rfind('\n'));             // removes the last row
  const std::string shorterFile = (folder_.path / "gates.txt").string();
  ASSERT_TRUE(engine::files::write(shorterFile, rows.data(), rows.size()));
  ASSERT_TRUE(gates.LoadFromFile(shorterFile));
  const auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  constexpr size_t kLastGate = 5;
  while (!valley.wasPassed(kLastGate)) {
    valley.win(kLastGate, 0);
  }
  open(Page::Adventures);
  tap("m_pBtnValley");
  tap("m_pBtnEnter");
  EXPECT_TRUE(find("gate0"));
  gates.LoadFromFile(kFile);
}

// --- The dreamland ---

TEST_F(Campaign, DefeatEndsTheRunInTheDreamland) {
  const auto progress = [](int runsEnded, int stagesWon) { return 256 * runsEnded + stagesWon; };
  g_player.dreamlandProgress = static_cast<uint16_t>(progress(1, 7));
  g_player.dreamlandPowerLevels = {3, 0, 0, 1};
  Server server;
  connectTo(server);
  open(Page::Adventures);
  tap("m_pBtnDreamland");
  tap("m_pBtnEnter");
  EXPECT_FALSE(wasRequestSent()) << "the player can tap while the client requests the opponents";
  const std::string offerRequest = "8/9 ";
  EXPECT_EQ(nextRequest(server, offerRequest), offerRequest + Body().u16(8).bytes())
      << "the player has won seven stages";
  receiveDreamlandOffer(8, 120, 300);
  skipPendingReplies();
  saveGalleryPicture("adventure_dreamland.png");
  tap("choice1/fight");
  EXPECT_TRUE(wasRequestSent());
  receiveDefeat(Data::PVE_DREAMLAND, 8, 1007);
  EXPECT_THAT(text("m_pStages"), testing::HasSubstr("7"));
  EXPECT_THAT(text("m_pPoints"), testing::HasSubstr("300"));
  EXPECT_EQ(g_player.dreamlandProgress, progress(2, 0));
  EXPECT_EQ(g_player.dreamlandPowerLevels[0], 0);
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
  receiveDreamlandOffer(1);
  skipPendingReplies();
  run(1);
  const engine::Point fightButton = find("choice0/fight")->toWorldSpace({20, 20});
  tapAtOnce(fightButton);
  EXPECT_TRUE(wasRequestSent());
  run(0.5f);
  receiveDreamlandOffer(2);
  run(0.1f);
  tapAtOnce(fightButton);
  EXPECT_FALSE(wasRequestSent());
  run(0.5f);
  tapAtOnce(fightButton);
  EXPECT_TRUE(wasRequestSent());
}

// --- Sweeps of missions ---

TEST_F(Campaign, SweepNeedsAVictoryInTheChapter) {
  open(Page::StoryMap);
  tap("m_pMission2");
  tap("sweep");
  EXPECT_TRUE(wasTipShown(texts::noVictoryInChapter));
  EXPECT_FALSE(find("m_BtnSaoDang"));
  tap("m_pBtnClose");
  tap("m_pMission1");
  tap("sweep");
  EXPECT_TRUE(find("m_BtnSaoDang"));
}

TEST_F(Campaign, SweepShowsItsProgressUntilItsResult) {
  g_player.missionSweep = {.missionId = kMission, .battles = 10, .secondsLeft = 3 * kSecondsPerBattle + 60};
  open(Page::StoryMap);
  open(Page::Hub);
  open(Page::StoryMap);
  run(0.5f);
  EXPECT_EQ(+find("m_Num")->opacity(), 255) << "leaving the map at once doesn't hide the sweep";
  EXPECT_EQ(text("m_Num"), "6/10");
  saveGalleryPicture("stage_sweep.png");
  sleep(61);
  run(1);
  EXPECT_EQ(text("m_Num"), "7/10");
  for (int attempt = 0; attempt < 2; ++attempt) {
    tap("m_BtnSaoDang");
    EXPECT_TRUE(wasRequestSent()) << "the player can end the sweep early, and again after a refusal";
    receiveRefusal();
  }
  EXPECT_TRUE(find("btnClose"));
  tap("m_BtnSaoDang");
  receive(8, BattleReply::Report, Body().zeros(38));
  tap("m_BtnClose");
  run(0.5f);
  EXPECT_FALSE(find("m_BtnSaoDang")) << "the sweep is over";
  EXPECT_EQ(g_player.missionSweep.missionId, 0);
}

// If the popup stayed open, the button that ends the sweep would begin another one.
TEST_F(Campaign, PopupOfASweepClosesIfTheResultWasLost) {
  openMapWithSweep(0);
  tap("m_BtnSaoDang");
  Data::endPendingRequests();
  g_player.missionSweep = {};  // the login after the lost connection reports no sweep
  Game::g_RootScene->updateScreens();
  EXPECT_FALSE(find("m_BtnSaoDang"));
}

TEST_F(Campaign, SweepWithDropsNeedsRoomInTheBag) {
  leavePlaces(0);
  openMapWithSweep(kWholeSweep - kSecondsPerBattle - 20);  // one battle is over
  tap("m_BtnSaoDang");
  EXPECT_FALSE(wasRequestSent());
  EXPECT_TRUE(wasTipShown(texts::bagFull));
  EXPECT_TRUE(find("btnClose")) << "the player can make room first";
  g_player.missionSweep.secondsLeft = kWholeSweep;
  tap("m_BtnSaoDang");
  EXPECT_TRUE(wasRequestSent()) << "no battle is over, so there are no drops";
}

// In later chapters, idle battles take longer, so a sweep of the same duration brings the drops of fewer victories.
TEST_F(Campaign, SweepInALaterChapterNeedsLessRoom) {
  constexpr uint16_t kLaterMission = 501;
  leavePlaces(kTooFewPlaces);
  openMapWithSweep(0, kLaterMission);
  tap("m_BtnSaoDang");
  EXPECT_TRUE(wasRequestSent());
}

TEST_F(Campaign, PlayerIsWarnedIfTheBagMayBeTooSmallForASweep) {
  constexpr int kVictories = 50;
  leavePlaces(20);
  EXPECT_EQ(formatRoomWarning(kMission, kVictories), "");
  Data::g_events.ServerBufId = DropBonus;
  Data::g_events.NewCharDays = 2;
  EXPECT_NE(formatRoomWarning(kMission, kVictories), "") << "the bonus of the day doubles the drops";
  Data::g_events.ServerBufId = 0;

  leavePlaces(kTooFewPlaces);
  openMapWithSweep(0);
  tap("m_BtnSaoDang");
  EXPECT_FALSE(wasRequestSent());
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr(std::to_string(kTooFewPlaces)));
  tap("mBtnClose");
  EXPECT_TRUE(find("btnClose")) << "the player can make room first";
  tap("m_BtnSaoDang");
  tap("mBtnBuy");
  EXPECT_TRUE(wasRequestSent());
}

TEST_F(Campaign, OnlyFinishedBattlesOfASweepCountForTheDailyLimit) {
  constexpr int kDailyLimit = 10, kFinishedBattles = 2;
  Data::g_people.lastLevelReport.level = g_player.level;  // so that no report of a new level opens
  guideFlags[LastAnnouncedLevel] = g_player.level;        // so that no new feature is announced
  g_player.stamina = 500;
  open(Page::StoryMap);
  const auto chooseMostBattles = [] {
    tap("m_pMission1");
    tap("sweep");
    for (int i = 0; i < 12; ++i) {
      tap("m_BtnAdd");
    }
  };
  chooseMostBattles();
  EXPECT_EQ(text("m_Num"), std::to_string(kDailyLimit));
  for (int i = 0; i < 3; ++i) {
    tap("m_BtnSub");
  }
  tap("m_BtnSaoDang");
  receive(8, BattleReply::SweepBegun, Body().u32(0).zeros(4));
  skipPendingReplies();
  tap("m_BtnSaoDang");  // ends the sweep early
  receive(8, BattleReply::Report, Body().zeros(12).u32(kFinishedBattles).padTo(38));
  tap("m_BtnClose");
  run(0.5f);
  chooseMostBattles();
  EXPECT_EQ(text("m_Num"), std::to_string(kDailyLimit - kFinishedBattles));
}

// --- Other parts of the campaign ---

TEST_F(Campaign, FirstWinnerOfANobleStageAppearsAfterTheBattle) {
  constexpr uint16_t kWinners = 1, kStage = 1;
  g_player.name = "李云";
  g_player.highestOpenNobleStage = kStage;
  receive(2, PlayerReply::NobleFirstWinners, Body().u16(kWinners).u16(kStage).text("李云", 24).u32(0));
  open(Page::NobleHouse);
  EXPECT_THAT(text("m_pFirstBlood"), testing::EndsWith("----")) << "the player's name would reveal the result";
  g_player.highestOpenNobleStage = kStage + 1;
  Game::g_RootScene->updateScreens();
  EXPECT_THAT(text("m_pFirstBlood"), testing::EndsWith("李云"));
}

TEST_F(Campaign, ButtonsWorkAgainAfterARefusal) {
  g_player.bossAttempts = 5;
  g_player.vipLevel = 1;
  g_player.highestOpenNobleStage = 5;
  g_player.heraldry = 1000;
  const auto expectTwoRequests = [](const char* button, const char* confirmation = nullptr) {
    SCOPED_TRACE(button);
    for (int attempt = 0; attempt < 2; ++attempt) {
      tap(button);
      if (confirmation) tap(confirmation);
      EXPECT_TRUE(hasSentRequest());
      receiveRefusal();
      EXPECT_TRUE(runUntil([] { return Data::g_Loading == Data::WaitPhase::None; }, 3));
    }
  };
  open(Page::StoryMap);
  tap("m_pMission1");
  expectTwoRequests("m_pBtnBoss");
  g_player.bossAttempts = 0;
  give(kBossTicket, 1);
  expectTwoRequests("m_pBtnBoss", "mBtnBuy");
  tap("m_pBtnClose");
  tap("m_pMission2");
  expectTwoRequests("m_pBtnBoss", "mBtnBuy");

  open(Page::Adventures);
  tap("m_pBtnEnter");
  expectTwoRequests("m_pBtnTiaoZhan");
  tap("m_pBtnDreamland");
  tap("m_pBtnEnter");
  receiveDreamlandOffer(1);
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

TEST_F(Campaign, PopupAfterAVictoryShowsTheExperience) {
  constexpr uint8_t kEquipmentDrop = 1;
  constexpr int kDoubleExperience = 3;
  g_player.lastDrops = {{.id = kIronSand, .count = 3, .kind = kItemDrop, .uid = 0},
                        {.id = 103, .count = 1, .kind = kEquipmentDrop, .uid = 0}};
  g_player.FindServerEvent(kDoubleExperience)->running = 1;
  auto newHero = Data::CHero::CreateDropHero(12, 90, 1);
  newHero->position = 3;
  const Data::CHero& hero = *g_player.Put(std::move(newHero));
  g_player.initializeHeroDisplayList(hero);
  openBattleEnd(2);
  run(4);
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(kBossMission);
  EXPECT_EQ(text("m_RoleEXP"), std::to_string(mission->experience));
  EXPECT_GT(hero.GetLevel(), 1) << "the battle has given experience to the hero";
  saveGalleryPicture("battle_end.png");
}

TEST_F(Campaign, PopupAfterADefeatLeadsToTheWholeListOfEquipment) {
  openPage<CEquipListLayer>(kLead, 1);  // shows only one kind of equipment
  openBattleEnd(0);
  run(2);
  saveGalleryPicture("battle_lost.png");
  tap("m_pBtnQH");
  EXPECT_EQ(shownPage(), Page::EquipList);
  EXPECT_EQ(text("kind"), GameString(texts::equipment));
  Game::OpenInterface(Page::BattleBegin);
  run(0.8f);
  saveGalleryPicture("battle_begin.png");
}

}  // namespace
}  // namespace Halvorn
