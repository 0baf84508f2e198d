#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/Base/GuideMask.h"
#include "Classes/GameLogic/Dungeons.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/UI/Battle/BattleEndLayer.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Campaign/BagRoom.h"
#include "Classes/UI/Campaign/QiyuLayer.h"
#include "Classes/UI/Campaign/StoryMainLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "tests/game/NextRequest.h"
#include "tests/game/heroes/HeroesTest.h"

namespace Halvorn {
namespace {

using Data::g_player;
using peer::Body;

class CampaignTest : public HeroesTest {
 protected:
  void SetUp() override {
    HeroesTest::SetUp();
    g_player.highestOpenChapter = 3;
    Data::g_campaign.LastSelectChapter = 2;
    goHome(40);
  }
  static void open(int page) {
    Game::OpenInterface(page);
    skipPendingReplies();
  }
  static bool isAsked() { return std::exchange(Data::g_Loading, 0) != 0; }
};

TEST_F(CampaignTest, DecidesHowABossIsMet) {
  constexpr uint16_t kTicket = 600;
  struct Case {
    int chapter;
    uint16_t level;
    int attempts, tickets, bought;
    uint8_t vip;
    uint32_t ingots;
    uint32_t tip;  // 0: a battle, a request or a question
  };
  const Case cases[] = {{3, 40, 0, 0, 0, 0, 100, 372}, {3, 40, 1, 0, 0, 0, 0, 0},     {3, 40, 0, 1, 0, 0, 0, 0},
                        {2, 29, 0, 0, 0, 0, 100, 372}, {2, 30, 0, 0, 0, 0, 100, 260}, {2, 30, 0, 0, 1, 0, 100, 60},
                        {2, 30, 0, 0, 1, 3, 5, 303},   {2, 30, 0, 0, 1, 3, 100, 0},   {2, 30, 0, 1, 0, 0, 0, 0},
                        {2, 30, 1, 0, 0, 0, 0, 0}};
  for (const Case& each : cases) {
    SCOPED_TRACE(&each - cases);
    g_player.level = each.level;
    g_player.bossAttempts = each.attempts;
    g_player.bossAttemptsBought = static_cast<uint8_t>(each.bought);
    g_player.vipLevel = each.vip;
    g_player.ingots = each.ingots;
    if (Data::CItem* had = g_player.GetItemById(kTicket)) g_player.SetPile(had->uid, 0);
    if (each.tickets) give(kTicket, 1);
    open(Page::StoryMap);
    tap(formatText("m_pMission%d", each.chapter - 1));
    tap("m_pBtnBoss");
    const bool fights = shownPage() == Page::Battle, asks = find("mBtnBuy") != nullptr;
    if (each.tip) {
      EXPECT_TRUE(wasTipShown(each.tip));
      EXPECT_FALSE(fights || asks || isAsked());
    } else {
      EXPECT_EQ(fights, each.attempts > 0 && each.chapter == 3);
      EXPECT_EQ(asks, each.attempts == 0);
      EXPECT_EQ(isAsked(), each.attempts > 0 && each.chapter < 3) << "a sweep";
    }
    if (asks) tap("mBtnClose");
    Game::OpenInterface(Page::Hub);
    run(6);  // until its tip is gone
  }
}

TEST_F(CampaignTest, TheMapScrollsAgainWhenTheGuideIsSkipped) {
  g_guide.GuideId = 2015;
  open(Page::StoryMap);
  EXPECT_EQ(g_guide.GuideId, 2016);
  g_GuildFlag[LastAnnouncedLevel] = g_player.level;  // else the next one would lie over the map
  CGrayBackground::confirmClose();
  const auto height = [] { return find("m_pMission1")->toWorldSpace({}).y; };
  const float before = height();
  drag({40, 300}, {40, 200});
  EXPECT_NE(height(), before);
}

TEST_F(CampaignTest, ReportsWhatNobodyWatched) {
  receive(2, 11, Body().u16(2).zeros(6).u16(20).u16(95).u16(125).u32(3600).u32(900));
  Data::g_campaign.isFromSweep = true;
  give(604, 2);
  Body award;
  award.u32(5000).u32(900).u32(3725).u32(20).i16(3).i16(1).i16(0).i16(0).i16(2).i16(0).zeros(8);
  award.u16(3).u16(603).u16(5).u16(0).u32(120).u16(603).u16(0).u16(0).u32(1).u16(603).u16(5).u16(0).u32(80);
  receive(2, 16, Body().u16(1).u16(603).u32(1).u8(0).u64(77).zeros(12));  // the one that stays closed
  receive(8, 8, award);
  EXPECT_EQ(text("m_lbTitle"), GameString(1617));
  for (const char* part : {"1小时2分5秒", "5000", "19"}) {
    EXPECT_THAT(text("m_pAmounts"), testing::HasSubstr(part));
  }
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr("白色装备*3（已售出1件）蓝色装备*2"));
  EXPECT_FALSE(g_player.GetItemById(604)) << "each opened chest has taken a key";
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr("*200")) << "chests of one kind are told in one line";
  const std::string closed = tables().itemBaseDataList.GetItemBaseByID(603)->name + std::string("*1");
  const std::string found = text("m_pResultLayer");
  EXPECT_EQ(found.find(closed), found.rfind(closed)) << "one that stays closed, too";
  saveGalleryPicture("sweep_quick.png");
  tap("m_BtnClose");
  receive(8, 8, award);
  EXPECT_NE(text("m_lbTitle"), GameString(1617)) << "only the first one was bought";
  tap("m_BtnClose");
  Data::g_campaign.chapterAtLogin = 3;
  receive(8, 8, Body().u32(5000).u32(900).u32(12 * 3600).zeros(26));
  EXPECT_THAT(text("m_pResultLayer"), testing::StartsWith(GameString(2206))) << "no more hours count";
  const std::string chosen = tables().chapterBaseDataList.GetChapterBaseByID(3)->name;
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr(chosen)) << "why they were spent elsewhere";
  saveGalleryPicture("sweep_night.png");
  receive(8, 15, Body().u8(1).u16(14).u32(120).u32(400));
  EXPECT_THAT(text("m_lbMapName"), testing::HasSubstr(GameString(1114))) << "on top";
  saveGalleryPicture("sweep_noble.png");
  root()->ClosePopups();
  EXPECT_FALSE(find("m_lbMapName")) << "logging out closes them all";
}

TEST_F(CampaignTest, LeadsThroughTheDungeons) {
  const auto& river = *Data::EventDungeons::of(Data::PVE_RUSH_RIVER);
  const auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  for (int stage = 0; stage < 9; ++stage) {
    valley.win(0, static_cast<uint16_t>(valley.nextMission(0)));
  }
  EXPECT_EQ(valley.progress(0), valley.stages(0)) << "no further than to its end";
  EXPECT_TRUE(valley.wasPassed(0));
  valley.reset(0);
  EXPECT_EQ(valley.progress(0), 0);
  EXPECT_TRUE(valley.wasPassed(0)) << "once is enough";
  valley.record(0)->resets = 900;
  EXPECT_EQ(valley.resetPrice(0), valley.row(0)->resetPrices.back());

  open(Page::Adventures);
  tap("m_pBtnEnter");
  run(0.2f);
  saveGalleryPicture("adventure_river.png");
  const std::string first = text("m_pDescription");
  drag({350, 440}, {200, 440});
  EXPECT_NE(text("m_pDescription"), first) << "a swipe leads to the next one";
  drag({200, 440}, {350, 440});
  EXPECT_EQ(text("m_pDescription"), first);
  tap("m_pBtnTiaoZhan");
  EXPECT_TRUE(isAsked());
  Body lost;
  lost.u8(1).u8(1).u8(0).u8(1).u8(1).u8(3).u16(1).u16(0).u16(1001).padTo(28).u8(0);
  receive(8, 3, lost);
  EXPECT_TRUE(wasTipShown(2238));
  EXPECT_EQ(river.progress(0), 0);
  EXPECT_EQ(shownPage(), Page::Adventures) << "the fight can be watched elsewhere";

  valley.win(0, static_cast<uint16_t>(valley.nextMission(0)));
  tap("m_pBtnValley");
  tap("m_pBtnEnter");
  tap("gate0");
  saveGalleryPicture("adventure_gate.png");
  valley.record(0)->resets = 0;
  tap("m_pBtnReset");
  EXPECT_EQ(text("stagesLeft"), gameText(2248, valley.stages(0) - 1));
  saveGalleryPicture("adventure_reset.png");
  tap("btnClose");
  tap("row0/cleared");
  EXPECT_TRUE(wasTipShown(377));
}

// Updates bring other tables.
TEST_F(CampaignTest, KnowsAValleyWithFewerGates) {
  auto& gates = tables().bhgBaseDataList;
  constexpr const char* kFile = "data/bhgBaseData.txt";
  std::string rows = engine::files::readText(kFile).value_or("");
  rows.replace(rows.find("^7^"), 3, "^6^").resize(rows.rfind('\n'));
  const std::string fewer = (folder_.path / "gates.txt").string();
  ASSERT_TRUE(engine::files::write(fewer, rows.data(), rows.size()));
  ASSERT_TRUE(gates.LoadFromFile(fewer));
  const auto& valley = *Data::EventDungeons::of(Data::PVE_VALLEY);
  constexpr size_t kLast = 5;
  while (!valley.wasPassed(kLast)) {
    valley.win(kLast, 0);
  }
  open(Page::Adventures);
  tap("m_pBtnValley");
  tap("m_pBtnEnter");
  EXPECT_TRUE(find("gate0"));
  gates.LoadFromFile(kFile);
}

TEST_F(CampaignTest, WakesUpFromTheDreamland) {
  g_player.dreamlandProgress = 0x0107;
  g_player.dreamlandPowerLevels = {3, 0, 0, 1};
  Server server;
  connectTo(server);
  open(Page::Adventures);
  tap("m_pBtnDreamland");
  tap("m_pBtnEnter");
  EXPECT_FALSE(isAsked()) << "who only looks need not wait";
  EXPECT_EQ(nextRequest(server, "8/9 "), "8/9 " + hex("0800")) << "which enemies there are";
  Body offer;
  offer.u16(8).u16(1004).u16(0).u8(0).u16(1007).u16(500).u8(1).u16(1010).u16(0).u8(0).u32(120).u32(300);
  receive(8, 9, offer);
  skipPendingReplies();
  saveGalleryPicture("adventure_dreamland.png");
  tap("choice1/fight");
  EXPECT_TRUE(isAsked());
  receive(8, 3, Body().u8(1).u8(1).u8(0).u8(1).u8(1).u8(4).u16(8).u16(0).u16(1007).padTo(28).u8(0));
  EXPECT_THAT(text("m_pStages"), testing::HasSubstr("7"));
  EXPECT_THAT(text("m_pPoints"), testing::HasSubstr("300"));
  EXPECT_EQ(g_player.dreamlandProgress, 0x0200);
  EXPECT_EQ(g_player.dreamlandPowerLevels[0], 0);
  tap("m_pBtnOk");
  skipPendingReplies();
  tap("m_pBtnEnter");
  EXPECT_TRUE(wasTipShown(261)) << "two dreams a day";
}

// Whoever taps on would lose one of the day's two dreams to somebody he has never seen.
TEST_F(CampaignTest, FightsNobodyInADreamWhoHasJustAppeared) {
  const auto offer = [](uint16_t stage) {
    receive(8, 9, Body().u16(stage).u16(1001).zeros(3).u16(1002).zeros(3).u16(1003).zeros(3).u32(900).u32(900));
  };
  open(Page::Adventures);
  tap("m_pBtnDreamland");
  tap("m_pBtnEnter");
  offer(1);
  skipPendingReplies();
  run(1);
  const engine::Point at = find("choice0/fight")->toWorldSpace({20, 20});
  tapAtOnce(at);
  EXPECT_TRUE(isAsked());
  run(0.5f);
  offer(2);
  run(0.1f);
  tapAtOnce(at);
  EXPECT_FALSE(isAsked());
  run(0.5f);
  tapAtOnce(at);
  EXPECT_TRUE(isAsked());
}

TEST_F(CampaignTest, SweepsWhereABattleWasWon) {
  open(Page::StoryMap);
  tap("m_pMission2");
  tap("sweep");
  EXPECT_TRUE(wasTipShown(1855)) << "the newest chapter, which nobody has fought in";
  EXPECT_FALSE(find("m_BtnSaoDang"));
  tap("m_pBtnClose");
  tap("m_pMission1");
  tap("sweep");
  EXPECT_TRUE(find("m_BtnSaoDang"));
}

TEST_F(CampaignTest, CountsARunningSweep) {
  g_player.missionSweep = {.missionId = 301, .battles = 10, .secondsLeft = 600};
  open(Page::StoryMap);
  open(Page::Hub);
  open(Page::StoryMap);
  run(0.5f);
  EXPECT_EQ(+find("m_Num")->opacity(), 255) << "also when the player has left at once";
  EXPECT_EQ(text("m_Num"), "6/10");
  saveGalleryPicture("stage_sweep.png");
  sleep(61);
  run(1);
  EXPECT_EQ(text("m_Num"), "7/10");
  for (int i = 0; i < 2; ++i) {
    tap("m_BtnSaoDang");
    EXPECT_TRUE(isAsked()) << "for what there is so far, also after a refusal";
    receive(2, 1, Body().i32(204));
  }
  EXPECT_TRUE(find("btnClose"));
  tap("m_BtnSaoDang");
  receive(8, 8, Body().zeros(38));
  tap("m_BtnClose");
  run(0.5f);
  EXPECT_FALSE(find("m_BtnSaoDang")) << "the result has told all";
  EXPECT_EQ(g_player.missionSweep.missionId, 0);
}

// The same button would begin another one.
TEST_F(CampaignTest, ASweepWhoseResultWasLostIsOverAllTheSame) {
  g_player.missionSweep = {.missionId = 301, .battles = 10, .secondsLeft = 0};
  open(Page::StoryMap);
  run(0.5f);
  tap("m_BtnSaoDang");
  Data::endPendingRequests();
  g_player.missionSweep = {};  // as the login after a lost connection tells
  Game::g_RootScene->updateScreens();
  EXPECT_FALSE(find("m_BtnSaoDang"));
}

TEST_F(CampaignTest, SellsNoFindsOfASweepForWantOfRoom) {
  constexpr uint32_t kBagFull = 718;
  for (uint64_t uid = 1000; Data::hasRoomForEquipment(); ++uid) {
    g_player.Put(Data::CEquip::CreateEquip(101, uid));
  }
  g_player.missionSweep = {.missionId = 301, .battles = 10, .secondsLeft = 1600};
  open(Page::StoryMap);
  run(0.5f);
  tap("m_BtnSaoDang");
  EXPECT_FALSE(isAsked());
  EXPECT_TRUE(wasTipShown(kBagFull));
  EXPECT_TRUE(find("btnClose")) << "the map is there for who makes room later";
  g_player.missionSweep.secondsLeft = 1800;
  tap("m_BtnSaoDang");
  EXPECT_TRUE(isAsked()) << "nothing is found yet";
}

void leavePlaces(size_t places) {
  for (uint64_t uid = 1000; Data::freeEquipmentCapacity() > places; ++uid) {
    g_player.Put(Data::CEquip::CreateEquip(101, uid));
  }
}

// The farther the chapter, the fewer battles fit into a sweep's three minutes.
TEST_F(CampaignTest, ASweepOfFewBattlesAsksForLessRoom) {
  leavePlaces(17);
  g_player.missionSweep = {.missionId = 501, .battles = 10, .secondsLeft = 0};
  open(Page::StoryMap);
  run(0.5f);
  tap("m_BtnSaoDang");
  EXPECT_TRUE(isAsked());
}

TEST_F(CampaignTest, AsksBeforeASweepSellsWhatTheBagHasNoPlaceFor) {
  constexpr int kMission = 301, kVictories = 50;
  leavePlaces(20);
  EXPECT_EQ(formatRoomWarning(kMission, kVictories), "");
  Data::g_events.ServerBufId = DropBonus;
  Data::g_events.NewCharDays = 2;
  EXPECT_NE(formatRoomWarning(kMission, kVictories), "") << "this day brings twice as many";
  Data::g_events.ServerBufId = 0;

  leavePlaces(17);
  g_player.missionSweep = {.missionId = kMission, .battles = 10, .secondsLeft = 0};
  open(Page::StoryMap);
  run(0.5f);
  tap("m_BtnSaoDang");
  EXPECT_FALSE(isAsked());
  EXPECT_THAT(text("mTipsInfo"), testing::HasSubstr("17"));
  tap("mBtnClose");
  EXPECT_TRUE(find("btnClose")) << "who makes room first can leave";
  tap("m_BtnSaoDang");
  tap("mBtnBuy");
  EXPECT_TRUE(isAsked());
}

TEST_F(CampaignTest, SweepsAsOftenAsADayAllows) {
  Data::g_people.lastLevelReport.level = g_player.level;  // nothing new has opened
  g_player.stamina = 500;
  open(Page::StoryMap);
  const auto begin = [] {
    tap("m_pMission1");
    tap("sweep");
    for (int i = 0; i < 12; ++i) {
      tap("m_BtnAdd");
    }
  };
  begin();
  EXPECT_EQ(text("m_Num"), "10");
  for (int i = 0; i < 3; ++i) {
    tap("m_BtnSub");
  }
  tap("m_BtnSaoDang");
  receive(8, 7, Body().u32(0).zeros(4));
  skipPendingReplies();
  tap("m_BtnSaoDang");  // ends it
  Body award;
  receive(8, 8, award.zeros(12).u32(2).padTo(38));  // two of the seven were over
  tap("m_BtnClose");
  run(0.5f);
  begin();
  EXPECT_EQ(text("m_Num"), "8");
}

TEST_F(CampaignTest, WhoBeatsAMasterFirstIsNamedOnceTheBattleIsOver) {
  g_player.name = "李云";
  g_player.highestOpenNobleStage = 1;
  receive(2, 47, Body().u16(1).u16(1).text("李云", 24).u32(0));
  open(Page::NobleHouse);
  EXPECT_THAT(text("m_pFirstBlood"), testing::EndsWith("----")) << "it would tell how the battle ends";
  g_player.highestOpenNobleStage = 2;
  Game::g_RootScene->updateScreens();
  EXPECT_THAT(text("m_pFirstBlood"), testing::EndsWith("李云"));
}

// Whatever the player asks for: after a refusal the same button asks again, and the battles go on.
TEST_F(CampaignTest, GoesOnAfterARefusal) {
  g_player.bossAttempts = 5;
  g_player.vipLevel = 1;
  g_player.highestOpenNobleStage = 5;
  g_player.heraldry = 1000;
  const auto refused = [](const char* button, const char* confirmation = nullptr) {
    SCOPED_TRACE(button);
    for (int i = 0; i < 2; ++i) {
      tap(button);
      if (confirmation) tap(confirmation);
      EXPECT_TRUE(isAsked());
      Data::g_Loading = 1;
      receive(2, 1, Body().i32(204));
      EXPECT_TRUE(runUntil([] { return Data::g_Loading == 0; }, 3));
    }
  };
  open(Page::StoryMap);
  tap("m_pMission1");
  refused("m_pBtnBoss");
  g_player.bossAttempts = 0;
  give(600, 1);
  refused("m_pBtnBoss", "mBtnBuy");
  tap("m_pBtnClose");
  tap("m_pMission2");
  refused("m_pBtnBoss", "mBtnBuy");
  open(Page::Adventures);
  tap("m_pBtnEnter");
  refused("m_pBtnTiaoZhan");
  tap("m_pBtnDreamland");
  tap("m_pBtnEnter");
  receive(8, 9, Body().u16(1).u16(1001).zeros(3).u16(1002).zeros(3).u16(1003).zeros(3).u32(900).u32(900));
  skipPendingReplies();
  refused("choice0/fight");
  tap("m_pBtnExt");
  refused("power0/raise");
  tap("btnClose");
  tap(engine::Point{434, 674});
  tap("row0/m_pBtnExchange");
  refused("m_btnExchange");
}

TEST_F(CampaignTest, ShowsHowABattleEndedAndBegins) {
  Data::g_battle.mPVPorPVE = 1;
  Data::g_BattleData.Reset();
  Data::g_BattleData.result = 2;
  Data::g_BattleData.pveKind = Data::PVE_STORY;
  Data::g_BattleData.info = {.chapterId = 1, .boss = 1, .missionId = 110};
  g_player.lastDrops = {{.id = 502, .count = 3, .kind = 0, .uid = 0}, {.id = 103, .count = 1, .kind = 1, .uid = 0}};
  Data::g_people.lastLevelReport.level = g_player.level;
  g_player.FindServerEvent(3)->running = 1;
  auto recruit = Data::CHero::CreateDropHero(12, 90, 1);
  recruit->position = 3;
  const Data::CHero& hero = *g_player.Put(std::move(recruit));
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
  EXPECT_EQ(text("kind"), GameString(531)) << "all pieces, whatever was looked at last";
  Game::OpenInterface(Page::BattleBegin);
  run(0.8f);
  saveGalleryPicture("battle_begin.png");
}

}  // namespace
}  // namespace Halvorn
