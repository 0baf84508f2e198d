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

constexpr uint16_t kPiece = 101, kMission = 301;  // the mission belongs to chapter 3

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
  // Returns whether the game waits for a reply, and ends this wait.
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
  // Sends three opponents for a stage of the dreamland. Only the second one has a reward.
  static void receiveDreamlandOffer(uint16_t stage, uint32_t soulPoints = 900, uint32_t soulPointsOfRun = 900) {
    constexpr uint16_t kRewardId = 500;
    constexpr uint8_t kItem = 1;
    Body offer;
    offer.u16(stage).u16(1004).zeros(3).u16(1007).u16(kRewardId).u8(kItem).u16(1010).zeros(3);
    receive(8, BattleReply::DreamlandOffer, offer.u32(soulPoints).u32(soulPointsOfRun));
  }

  // Fills the bag with equipment until only this many places are free.
  static void leavePlaces(size_t places) {
    for (uint64_t uid = 1000; Data::freeEquipmentCapacity() > places; ++uid) {
      g_player.Put(Data::CEquip::CreateEquip(kPiece, uid));
    }
  }
  static void openMapWithSweep(const decltype(g_player.missionSweep)& sweep) {
    g_player.missionSweep = sweep;
    open(Page::StoryMap);
    run(0.5f);
  }
};

TEST_F(Campaign, BossButtonOffersWhatThePlayerCanDo) {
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
  g_GuildFlag[LastAnnouncedLevel] = g_player.level;  // so that no announcement covers the map
  CGrayBackground::confirmClose();
  const auto heightOnScreen = [] { return find("m_pMission1")->toWorldSpace({}).y; };
  const float heightBefore = heightOnScreen();
  drag({40, 300}, {40, 200});
  EXPECT_NE(heightOnScreen(), heightBefore);
}

TEST_F(Campaign, ReportsBattlesThatThePlayerHasNotWatched) {
  constexpr uint32_t kExperience = 5000, kSilver = 900;
  receive(2, PlayerReply::IdleChapter, idleChapter(2, 95));
  Data::g_campaign.isFromSweep = true;
  give(kSilverKey, 2);
  Body report;
  report.u32(kExperience).u32(kSilver);
  report.u32(3600 + 2 * 60 + 5).u32(20);                 // seconds and battles
  report.i16(3).i16(1).zeros(4).i16(2).i16(0).zeros(8);  // found and sold pieces of equipment, by quality
  report.u16(3).raw(chestWithIngots(kIronChest, 120).bytes());
  report.raw(closedChest(kIronChest).bytes()).raw(chestWithIngots(kIronChest, 80).bytes());
  receive(2, PlayerReply::Drops, itemDrops({itemDrop(kIronChest, 1, 77)}));  // the closed chest
  receive(8, BattleReply::Report, report);
  EXPECT_EQ(text("m_lbTitle"), GameString(texts::quickBattles));
  for (const char* amount : {"1小时2分5秒", "5000", "19"}) {
    EXPECT_THAT(text("m_pAmounts"), testing::HasSubstr(amount));
  }
  const std::string rewards = text("m_pResultLayer");
  EXPECT_THAT(rewards, testing::HasSubstr("白色装备*3（已售出1件）蓝色装备*2"));
  EXPECT_FALSE(g_player.GetItemById(kSilverKey)) << "each opened chest has used up a key";
  EXPECT_THAT(rewards, testing::HasSubstr("*200")) << "one line stands for both opened chests";
  const std::string closed = tables().itemBaseDataList.GetItemBaseByID(kIronChest)->name + std::string("*1");
  EXPECT_EQ(rewards.find(closed), rewards.rfind(closed)) << "the closed chest has only one line";
  saveGalleryPicture("sweep_quick.png");
  tap("m_BtnClose");
  receive(8, BattleReply::Report, report);
  EXPECT_NE(text("m_lbTitle"), GameString(texts::quickBattles)) << "only the first report is about quick battles";
  tap("m_BtnClose");

  Data::g_campaign.chapterAtLogin = kNewestChapter;
  receive(8, BattleReply::Report, Body().u32(kExperience).u32(kSilver).u32(12 * 3600).zeros(26));
  EXPECT_THAT(text("m_pResultLayer"), testing::StartsWith(GameString(texts::longestAbsence)));
  const std::string chosenChapter = tables().chapterBaseDataList.GetChapterBaseByID(kNewestChapter)->name;
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr(chosenChapter)) << "the battles were in an easier chapter";
  saveGalleryPicture("sweep_night.png");

  receive(8, BattleReply::NobleSweep, Body().u8(1).u16(14).u32(120).u32(400));
  EXPECT_THAT(text("m_lbMapName"), testing::HasSubstr(GameString(texts::nobleHouse)))
      << "this report is above the other";
  saveGalleryPicture("sweep_noble.png");
  root()->ClosePopups();
  EXPECT_FALSE(find("m_lbMapName")) << "the logout closes all reports";
}

// --- Dungeons of the adventure hub ---

TEST_F(Campaign, DungeonRunsEndAtTheLastStage) {
  const auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  for (int victory = 0; victory < 9; ++victory) {
    valley.win(0, static_cast<uint16_t>(valley.nextMission(0)));
  }
  EXPECT_EQ(valley.progress(0), valley.stages(0));
  EXPECT_TRUE(valley.wasPassed(0));
  valley.reset(0);
  EXPECT_EQ(valley.progress(0), 0);
  EXPECT_TRUE(valley.wasPassed(0)) << "a reset doesn't take back the victory";
  valley.record(0)->resets = 900;
  EXPECT_EQ(valley.resetPrice(0), valley.row(0)->resetPrices.back());
}

TEST_F(Campaign, AdventureHubLeadsThroughTheDungeons) {
  const auto& river = *Data::EventDungeons::of(Data::PVE_RUSH_RIVER);
  const auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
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
  receiveDefeat(Data::PVE_RUSH_RIVER, 1, 1001);
  EXPECT_TRUE(wasTipShown(texts::lost));
  EXPECT_EQ(river.progress(0), 0);
  EXPECT_EQ(shownPage(), Page::Adventures) << "the playback doesn't open the battle page";

  valley.win(0, static_cast<uint16_t>(valley.nextMission(0)));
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
  rows.replace(rows.find("^7^"), 3, "^6^").resize(rows.rfind('\n'));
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
  const auto progress = [](int runsEnded, int stagesWon) { return runsEnded << 8 | stagesWon; };
  g_player.dreamlandProgress = static_cast<uint16_t>(progress(1, 7));
  g_player.dreamlandPowerLevels = {3, 0, 0, 1};
  Server server;
  connectTo(server);
  open(Page::Adventures);
  tap("m_pBtnDreamland");
  tap("m_pBtnEnter");
  EXPECT_FALSE(wasRequestSent()) << "the player needn't wait for the opponents";
  const std::string offerRequest = "8/9 ";
  EXPECT_EQ(nextRequest(server, offerRequest), offerRequest + Body().u16(8).bytes()) << "stage 8 is next";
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
  EXPECT_TRUE(wasTipShown(texts::noRunsLeft)) << "there are two runs a day";
}

// Otherwise, the player could lose a run against an opponent whom he hasn't seen.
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

TEST_F(Campaign, ShowsTheProgressOfASweepUntilItsResult) {
  g_player.missionSweep = {.missionId = kMission, .battles = 10, .secondsLeft = 600};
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

// Otherwise, the same button would begin another sweep.
TEST_F(Campaign, SweepClosesIfItsResultWasLost) {
  openMapWithSweep({.missionId = kMission, .battles = 10, .secondsLeft = 0});
  tap("m_BtnSaoDang");
  Data::endPendingRequests();
  g_player.missionSweep = {};  // the login after the lost connection reports no sweep
  Game::g_RootScene->updateScreens();
  EXPECT_FALSE(find("m_BtnSaoDang"));
}

TEST_F(Campaign, SweepWithDropsNeedsRoomInTheBag) {
  leavePlaces(0);
  openMapWithSweep({.missionId = kMission, .battles = 10, .secondsLeft = 1600});
  tap("m_BtnSaoDang");
  EXPECT_FALSE(wasRequestSent());
  EXPECT_TRUE(wasTipShown(texts::bagFull));
  EXPECT_TRUE(find("btnClose")) << "the player can make room first";
  g_player.missionSweep.secondsLeft = 1800;
  tap("m_BtnSaoDang");
  EXPECT_TRUE(wasRequestSent()) << "no battle is over, so there are no drops";
}

// In later chapters, battles take longer, so a sweep of the same duration has fewer of them.
TEST_F(Campaign, SweepInALaterChapterNeedsLessRoom) {
  constexpr uint16_t kLaterMission = 501;
  leavePlaces(17);
  openMapWithSweep({.missionId = kLaterMission, .battles = 10, .secondsLeft = 0});
  tap("m_BtnSaoDang");
  EXPECT_TRUE(wasRequestSent());
}

TEST_F(Campaign, WarnsIfTheBagMayBeTooSmallForASweep) {
  constexpr int kVictories = 50;
  leavePlaces(20);
  EXPECT_EQ(formatRoomWarning(kMission, kVictories), "");
  Data::g_events.ServerBufId = DropBonus;
  Data::g_events.NewCharDays = 2;
  EXPECT_NE(formatRoomWarning(kMission, kVictories), "") << "the bonus of the day doubles the drops";
  Data::g_events.ServerBufId = 0;

  leavePlaces(17);
  openMapWithSweep({.missionId = kMission, .battles = 10, .secondsLeft = 0});
  tap("m_BtnSaoDang");
  EXPECT_FALSE(wasRequestSent());
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("17"));
  tap("mBtnClose");
  EXPECT_TRUE(find("btnClose")) << "the player can make room first";
  tap("m_BtnSaoDang");
  tap("mBtnBuy");
  EXPECT_TRUE(wasRequestSent());
}

TEST_F(Campaign, OnlyFinishedBattlesOfASweepCountForTheDailyLimit) {
  constexpr uint32_t kFinishedBattles = 2;
  Data::g_people.lastLevelReport.level = g_player.level;  // so that no report of a new level opens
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
  EXPECT_EQ(text("m_Num"), "10");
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
  EXPECT_EQ(text("m_Num"), "8");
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
  const auto expectRequests = [](const char* button, const char* confirmation = nullptr) {
    SCOPED_TRACE(button);
    for (int attempt = 0; attempt < 2; ++attempt) {
      tap(button);
      if (confirmation) tap(confirmation);
      EXPECT_TRUE(wasRequestSent());
      Data::g_Loading = Data::WaitPhase::RequestSent;
      receiveRefusal();
      EXPECT_TRUE(runUntil([] { return Data::g_Loading == Data::WaitPhase::None; }, 3));
    }
  };
  open(Page::StoryMap);
  tap("m_pMission1");
  expectRequests("m_pBtnBoss");
  g_player.bossAttempts = 0;
  give(kBossTicket, 1);
  expectRequests("m_pBtnBoss", "mBtnBuy");
  tap("m_pBtnClose");
  tap("m_pMission2");
  expectRequests("m_pBtnBoss", "mBtnBuy");

  open(Page::Adventures);
  tap("m_pBtnEnter");
  expectRequests("m_pBtnTiaoZhan");
  tap("m_pBtnDreamland");
  tap("m_pBtnEnter");
  receiveDreamlandOffer(1);
  skipPendingReplies();
  expectRequests("choice0/fight");
  tap("m_pBtnExt");
  expectRequests("power0/raise");
  tap("btnClose");

  constexpr engine::Point kHeraldryExchange{434, 674};
  tap(kHeraldryExchange);
  tap("row0/m_pBtnExchange");
  expectRequests("m_btnExchange");
}

TEST_F(Campaign, ShowsTheEndAndTheBeginningOfABattle) {
  constexpr uint8_t kItem = 0, kEquipment = 1, kAgainstMonsters = 1;
  constexpr int kDoubleExperience = 3;
  Data::g_battle.mPVPorPVE = kAgainstMonsters;
  Data::g_BattleData.Reset();
  Data::g_BattleData.result = 2;
  Data::g_BattleData.pveKind = Data::PVE_STORY;
  Data::g_BattleData.info = {.chapterId = 1, .boss = 1, .missionId = 110};
  g_player.lastDrops = {{.id = kIronSand, .count = 3, .kind = kItem, .uid = 0},
                        {.id = 103, .count = 1, .kind = kEquipment, .uid = 0}};
  Data::g_people.lastLevelReport.level = g_player.level;
  g_player.FindServerEvent(kDoubleExperience)->running = 1;
  auto newHero = Data::CHero::CreateDropHero(12, 90, 1);
  newHero->position = 3;
  const Data::CHero& hero = *g_player.Put(std::move(newHero));
  g_player.initializeHeroDisplayList(hero);
  openPopup<CBattleEndLayer>();
  run(4);
  EXPECT_EQ(text("m_RoleEXP"), "60");
  EXPECT_GT(hero.GetLevel(), 1);
  saveGalleryPicture("battle_end.png");
  root()->ClosePopups();

  openPage<CEquipListLayer>(kLead, 1);
  Data::g_BattleData.result = 0;
  openPopup<CBattleEndLayer>();
  run(2);
  saveGalleryPicture("battle_lost.png");
  tap("m_pBtnQH");
  EXPECT_EQ(shownPage(), Page::EquipList);
  EXPECT_EQ(text("kind"), GameString(texts::equipment)) << "the list shows all kinds, not the one that was open before";
  Game::OpenInterface(Page::BattleBegin);
  run(0.8f);
  saveGalleryPicture("battle_begin.png");
}

}  // namespace
}  // namespace Halvorn
