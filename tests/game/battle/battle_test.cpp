#include <cstring>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/Guide.h"
#include "Classes/GameLogic/BossAttempts.h"
#include "Classes/GameLogic/Gear.h"
#include "Classes/GameLogic/State/Arena.h"
#include "Classes/GameLogic/State/Battle.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/People.h"
#include "Classes/Requests/Battle.h"
#include "Classes/Requests/Player.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "Classes/UI/Battle/NextBattle.h"
#include "engine/Device.h"
#include "engine/Seen.h"
#include "tests/game/GameTest.h"
#include "tests/network/Server.h"

namespace Halvorn {
namespace {

using Data::g_player;
using peer::Body;

constexpr uint16_t kItem = 502, kMonster = 1001;

// The battle page without a server: messages come by hand, and the cycle is stepped by itself.
class BattleTest : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    ActionFactory::StaticInit();
    ActionFactory::Instance->InitAllData();
    for (const uint16_t id : {1, 10, 11}) {
      auto hero = Data::CHero::CreateHero(id, id);
      hero->position = id == 1 ? 0 : -1;
      g_player.initializeHeroDisplayList(*g_player.Put(std::move(hero)));
    }
    g_player.name = "李云";
    g_player.SetLevel(20);
    receive(2, 11, story(1, 50));
    Game::OpenInterface(Page::Battle);
  }

  static Body story(uint16_t chapter, uint16_t winRate) {
    constexpr uint16_t kInterval = 20;
    return Body().u16(chapter).zeros(6).u16(kInterval).u16(winRate).padTo(22);
  }
  static void units() { receive(8, 2, Body().u8(2).u16(1).i32(100).zeros(8).u16(kMonster).i32(50).zeros(8)); }
  static void drop(uint32_t count) { receive(2, 16, Body().u16(1).u16(kItem).u32(count).u8(0).u64(900).zeros(12)); }

  struct Record {
    uint8_t result = 3;
    uint8_t rounds = 1, totalRounds = 1;
    bool boss = false;
    bool first = true;
    uint8_t kind = Data::PVE_STORY;
    bool duel = false;
    uint16_t chapter = 1;
  };
  // Each round is a blow of the lead hero.
  static void record(const Record& record) {
    Body body;
    body.u8(record.first).u8(record.rounds).u8(record.result).u8(record.totalRounds);
    if (record.first && record.duel) {
      body.u8(2).zeros(20);
    } else if (record.first) {
      body.u8(1).u8(record.boss ? 5 : record.kind).u16(record.chapter).u16(record.boss).u16(101).padTo(28);
    }
    for (int round = 0; round < record.rounds; ++round) {
      body.u8(1).u8(0).u16(0).i32(0).u8(1).zeros(64);
      body.u8(record.boss ? 13 : 8).u8(0).i32(-50);
    }
    receive(8, 3, body);
  }

  // Lets the fight go on for so many seconds.
  static void fight(float seconds) {
    for (float passed = 0; passed < seconds; passed += 0.05f) {
      g_pBattleLayer->updateBattle(0.05f);
      engine::director().stepWithoutDrawing(0.05f);  // not drawn
    }
  }
  static uint32_t owned() {
    const Data::CItem* item = g_player.GetItemById(kItem);
    return item ? item->GetPileNum() : 0;
  }
  static std::string log() { return text("m_ContentLayer"); }
};

TEST_F(BattleTest, TheOwnTeamWaitsForItsFirstBattle) {
  const engine::Ref<engine::Node> lead(find("hero0"));
  ASSERT_TRUE(lead);
  EXPECT_FALSE(find("enemy0"));
  g_pBattleLayer->updateLayer();
  EXPECT_EQ(find("hero0"), lead.get()) << "a refresh changes nobody who stands there already";
  receive(5, 2, Body().i16(-1).i16(1).u64(10));
  g_pBattleLayer->updateLayer();
  EXPECT_TRUE(find("hero1"));
}

// The server knows when the next battle may begin. Here its last one began five seconds ago.
TEST_F(BattleTest, NoClockKeepsThePlayerFromTheNextBattle) {
  const auto waits = [](const char* seconds) {
    fight(1.1f);
    EXPECT_THAT(log(), testing::EndsWith(formatText("(%s)", seconds)));
  };
  engine::setClock(5000);
  g_player.clockOffset = 1'000'000;
  g_player.lastPlaybackStart = 1'004'995;
  waits("15");
  g_player.lastPlaybackStart = 2'000'000;
  waits("20");  // never longer than the interval
  engine::setClock(5007);
  waits("13");
  engine::setClock(5008);
  g_pBattleLayer->updateLayer();
  EXPECT_EQ(engine::seenText(*find("m_pBmfTime")), "13") << "ahead of the log";
  engine::releaseClock();
}

TEST_F(BattleTest, HoldsUpNoOtherPageOnceItHasBegun) {
  NextBattle::request();
  units();
  Data::g_Loading = 2;  // another answer has come at once
  Data::g_Allsec = 0;
  run(0.4f);
  EXPECT_EQ(Data::g_Loading, 0);
}

TEST_F(BattleTest, WhoIsLoggedOutHasNoBarsAnyMore) {
  constexpr int32_t kPlaysElsewhere = 19;
  Game::OpenInterface(Page::Hub);
  Game::OpenInterface(Page::Battle);
  EXPECT_TRUE(find("m_pBtnHome"));
  receive(2, 1, Body().i32(kPlaysElsewhere));
  run(0.1f);
  EXPECT_FALSE(find("m_pBtnHome"));
  EXPECT_FALSE(find("m_FightLayer"));
  run(3);
}

TEST_F(BattleTest, PlaysWhatTheServerHasDecidedAndTellsWhatItBrought) {
  units();
  drop(3);
  record({});
  EXPECT_TRUE(find("enemy0"));
  EXPECT_FALSE(find("hero1"));
  EXPECT_EQ(owned(), 0u) << "the loot waits for the end";
  fight(8);
  EXPECT_EQ(owned(), 3u);
  EXPECT_THAT(log(), testing::HasSubstr(GameString(1077)));
  EXPECT_THAT(log(), testing::HasSubstr("]3个"));
  EXPECT_TRUE(find("m_pBmfTime")) << "the wait for the next one";
}

TEST_F(BattleTest, AMasterLeavesSomethingAndIsDoneWithAlsoWhenHeWins) {
  for (const uint8_t stars : {0, 3}) {
    SCOPED_TRACE(+stars);
    units();
    record({.result = stars, .kind = Data::PVE_NOBLE_HOUSE});
    Data::g_campaign.iTempMingmenMaxID = -1;
    if (stars) receive(8, 14, Body().u8(0).u16(kItem).u64(900).u32(70));
    receive(2, 48, Body().u16(3 + stars).u64(1));
    EXPECT_NE(g_player.highestOpenNobleStage, 3 + stars) << "it would tell how the battle ends";
    fight(8);
    EXPECT_EQ(g_player.highestOpenNobleStage, 3 + stars);
    EXPECT_EQ(Data::g_campaign.iTempMingmenMaxID, -1);
    EXPECT_EQ(log().find("]1个") != std::string::npos, stars > 0);
  }
}

// Neither a quick battle nor a stage sweep, whose reports come while it is played, takes anything of it.
TEST_F(BattleTest, KeepsWhatItHasFoundWhateverElseIsReported) {
  constexpr uint16_t kChest = 601, kKey = 602;
  g_player.UpdatePlayerItemInfo(kKey, kKey, 1, 2);
  units();
  record({.kind = Data::PVE_NOBLE_HOUSE});
  receive(8, 14, Body().u8(0).u16(kItem).u64(900).u32(70));
  drop(5);
  receive(8, 8, Body().zeros(38));
  fight(8);
  EXPECT_THAT(log(), testing::HasSubstr("]1个"));
  EXPECT_EQ(log().find("]5个"), std::string::npos) << "the report has told it";

  units();
  record({});
  receive(2, 11, story(1, 50).u16(1).u16(kChest).u16(5).u16(0).u32(70));
  receive(2, 11, story(2, 100));
  receive(8, 8, Body().zeros(38));
  receive(2, 11, story(1, 50));
  fight(8);
  EXPECT_THAT(log(), testing::HasSubstr("*70"));
  EXPECT_EQ(g_player.GetItemById(kKey)->GetPileNum(), 1u) << "the chest has taken a key";
}

TEST_F(BattleTest, CountsKeysAsTheServersDo) {
  constexpr uint16_t kChest = 601, kKey = 602;
  constexpr uint64_t kChests = 901, kKeys = 902;
  const auto found = [](uint16_t id, uint64_t pile) { return Body().u16(id).u32(1).u8(0).u64(pile); };
  g_player.AddToPile(kChests, kChest, 1);
  units();
  receive(2, 16, Body().u16(2).raw(found(kKey, kKeys).bytes()).raw(found(kItem, 900).bytes()).zeros(10));
  record({});
  receive(2, 11, story(1, 50).u16(1).u16(kChest).u16(1).u16(kItem).u32(1));  // this key was in the bag
  EXPECT_FALSE(g_player.GetItemById(kKey));
  fight(8);
  EXPECT_FALSE(g_player.GetItemById(kKey)) << "the chest has taken the one that was found beside it";
  const std::string item = tables().itemBaseDataList.GetItemBaseByID(kItem)->name;
  EXPECT_EQ(log().find(item), log().rfind(item)) << "only the chest's line tells of what was in it";

  units();
  receive(2, 16, Body().u16(1).raw(found(kKey, kKeys).bytes()).zeros(10));
  record({});
  receive(2, 18, Body().u64(kChests).u16(0).zeros(3));  // opened by hand meanwhile
  GameNet::requestItemUse(900, 1);                      // and something else after it
  fight(8);
  EXPECT_FALSE(g_player.GetItemById(kKey));
}

TEST_F(BattleTest, SaysThatAFullBagTakesNoMoreEquipment) {
  for (const bool isFull : {false, true}) {
    for (uint64_t i = 0; isFull && i < Data::equipmentCapacity(); ++i) {
      g_player.Put(Data::CEquip::CreateEquip(101, 5000 + i));
    }
    units();
    record({});
    fight(8);
    EXPECT_EQ(log().find(GameString(2181)) != std::string::npos, isFull);
  }
}

TEST_F(BattleTest, AMasterIsFreeAgainWithTheNewDayOrGoneWithASweep) {
  g_player.level = 60;
  g_player.ingots = 100;
  g_player.highestOpenNobleStage = 5;
  Data::g_campaign.iTempMingmenMaxID = -1;
  receive(2, 48, Body().u16(5).u64(1));
  EXPECT_EQ(g_player.nobleStagesDoneToday, 1u);
  units();
  record({});
  receive(2, 48, Body().u16(5).u64(0));
  EXPECT_EQ(g_player.nobleStagesDoneToday, 0u) << "midnight, and no master is being fought";

  NextBattle::chooseNobleHouse(3);
  receive(8, 15, Body().u8(1).u16(2).u32(120).u32(400));
  EXPECT_TRUE(Data::g_battle.queue.isWaiting<Data::NobleHouseBattle>()) << "another one was swept";
  receive(8, 15, Body().u8(1).u16(3).u32(120).u32(400));
  EXPECT_FALSE(Data::g_battle.queue.isWaiting<Data::NobleHouseBattle>());
}

TEST_F(BattleTest, AMasterIsOrderedOnce) {
  for (const bool isOrdered : {false, true}) {
    Game::OpenInterface(Page::NobleHouse);
    tap("m_btn_Battle");
    EXPECT_EQ(shownPage(), Page::Battle);
    EXPECT_EQ(wasTipShown(2251), isOrdered);
  }
  EXPECT_EQ(Data::g_battle.queue.countWaiting<Data::NobleHouseBattle>(), 1);
}

TEST_F(BattleTest, TellsWhatTheLeadHeroAdds) {
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(101);
  g_player.GetHeroFromDisplayList(0)->properties[46] = 0.5f;
  units();
  record({});
  fight(8);
  EXPECT_THAT(log(), testing::HasSubstr(formatText("%d(+%d)", mission->experience, mission->experience / 2)));
  EXPECT_EQ(log().find(formatText("%d(", mission->silver)), std::string::npos);
}

TEST_F(BattleTest, StandsUnderItsOwnNameWhereverThePlayerGoesNext) {
  units();
  record({});
  const std::string chapter = text("m_lbTitle");
  receive(2, 11, story(2, 50));  // which this battle opens, since it is won
  fight(1.1f);
  EXPECT_FALSE(find("m_pNextChallenge2")) << "it would tell how the battle ends";
  NextBattle::chooseIdleChapter(2);
  fight(1.1f);
  EXPECT_EQ(text("m_lbTitle"), chapter);
  EXPECT_EQ(text("m_pNextChallenge2"), NextBattle::nextTitle().line);
  fight(8);
  EXPECT_EQ(text("m_lbTitle"), NextBattle::nextTitle().title);
  Game::OpenInterface(Page::NobleHouse);
  NextBattle::chooseNobleHouse(1);
  Game::OpenInterface(Page::Battle);
  EXPECT_EQ(text("m_lbTitle"), NextBattle::nextTitle().title) << "as soon as he comes back";
  units();
  record({.kind = Data::PVE_RUSH_RIVER});
  EXPECT_EQ(text("m_lbTitle"), "渡口风波") << "the mission of a dungeon";
  EXPECT_FALSE(find("nodeLevels"));
}

TEST_F(BattleTest, HowAFightAgainstAPlayerEndedIsToldEverywhere) {
  Data::g_arena.RankPlayerInfo.roleId = 7;
  Data::g_arena.RankPlayerInfo.heroes[0].id = 2;
  std::strcpy(Data::g_arena.RankPlayerInfo.name, "墨鸦");
  Game::OpenInterface(Page::Hub);
  units();
  record({.result = 0, .duel = true});
  fight(1);
  EXPECT_FALSE(wasTipShown("墨鸦"));
  fight(8);
  EXPECT_TRUE(wasTipShown(GameString(2238) + std::string("：墨鸦")));
  EXPECT_EQ(shownPage(), Page::Hub);
}

TEST_F(BattleTest, ADuelBetweenServersTellsWhatItHasChanged) {
  Data::g_arena.PVPInfo.group = 1;
  Data::g_arena.PVPInfo.score = 3;  // nobody loses more than he has
  for (const uint8_t stars : {3, 0}) {
    Data::g_battle.mPVPBattleType = Data::BattleState::BetweenServers;
    units();
    record({.result = stars, .duel = true});
    fight(9);
    EXPECT_THAT(log(), testing::HasSubstr(formatText("%s*%d", GameString(stars ? 1528 : 1530), stars ? 25 : 3)));
  }
  const std::string told = log();
  EXPECT_EQ(told.find(GameString(1529)), told.rfind(GameString(1529))) << "who loses keeps his honour";
}

TEST_F(BattleTest, ANewLevelIsToldWhenTheBattleThatEarnedItHasEnded) {
  const uint16_t level = g_player.level;
  Data::g_people.lastLevelReport.level = level;
  units();
  record({});
  receive(2, 15, Body().u8(5).zeros(4).u16(level + 1).u32(0).u8(0));
  fight(2);
  EXPECT_FALSE(find("m_lbLevelUp")) << "it would give the end away";
  fight(7);
  saveGalleryPicture("level_report_after_battle.png");
  EXPECT_FALSE(find("m_lbLevelUp")) << "the report tells it";
  EXPECT_EQ(text("m_pLevel"), std::to_string(level + 1));
}

TEST_F(BattleTest, ANewLevelLiesOverNothingThatThePlayerHasAskedFor) {
  Data::g_people.lastLevelReport.level = static_cast<uint16_t>(g_player.level - 1);
  Data::g_battle.queue.add(Data::BossBattle{1});
  units();
  record({});
  fight(9);
  EXPECT_FALSE(find("m_pShengJiTitle"));
  Data::g_battle.queue.withdraw<Data::BossBattle>();
  units();
  record({});
  fight(9);
  EXPECT_TRUE(find("m_pShengJiTitle"));
}

// Chapters open with ordinary battles, too.
TEST_F(BattleTest, AnyVictoryBringsTheGiftForAChapterThatItHasOpened) {
  units();
  record({});
  receive(14, 3, Body().u8(11).u16(2));
  EXPECT_EQ(g_player.clearanceReached, 0) << "it would tell how the battle ends";
  fight(8);
  EXPECT_EQ(g_player.clearanceReached, 2);
}

TEST_F(BattleTest, QuickBattlesAreShownToBeginnersWhileTheyAreFree) {
  const auto glows = [] { return find("m_BtnFastFight/glow") != nullptr; };
  const auto bought = [](uint8_t today) { receive(2, 15, Body().u8(4).zeros(24).u8(today).zeros(11)); };
  EXPECT_TRUE(glows());
  bought(1);
  EXPECT_FALSE(glows());
  tap("m_BtnFastFight");
  EXPECT_EQ(text("mTipsInfo"), gameText(696, 2, 20, 0, 1, 0)) << "the first that is paid";
  tap("mBtnClose");
  bought(0);
  EXPECT_TRUE(glows()) << "it is another day";

  tap("m_BtnFastFight");
  receive(2, 11, story(2, 0));
  tap("mBtnBuy");
  EXPECT_TRUE(wasTipShown(1855)) << "the battles have come to a chapter that isn't won yet";
  EXPECT_FALSE(glows()) << "there is none before the first victory";
}

TEST_F(BattleTest, NoLootIsLost) {
  const auto begin = [](uint32_t loot, const Record& how) {
    units();
    drop(loot);
    record(how);
  };
  begin(1, {.result = 0});
  fight(8);
  EXPECT_EQ(owned(), 1u) << "a lost battle";

  begin(10, {});
  fight(1);
  begin(100, {});
  EXPECT_EQ(owned(), 11u) << "the next record came in mid-battle";
  fight(8);
  EXPECT_EQ(owned(), 111u);

  begin(1000, {.totalRounds = 2});
  fight(8);
  begin(10000, {});
  EXPECT_EQ(owned(), 1111u) << "the rest of the record never came";
  fight(8);
  EXPECT_EQ(owned(), 11111u);

  units();
  GameNet::g_bReconnectBlag = true;
  receive(2, 8, Body().zeros(2).u16(20).padTo(588));
  drop(100000);
  EXPECT_EQ(owned(), 111111u) << "the record went with a lost connection, and nothing waits for its end";
}

TEST_F(BattleTest, ARecordMayComeInPieces) {
  record({.first = false});
  EXPECT_FALSE(find("enemy0")) << "the end of a battle that nobody saw begin";
  units();
  record({.rounds = 1, .totalRounds = 3});
  record({.rounds = 1, .totalRounds = 3, .first = false});
  EXPECT_FALSE(find("enemy0"));
  record({.rounds = 1, .totalRounds = 3, .first = false});
  EXPECT_TRUE(find("enemy0"));
}

TEST_F(BattleTest, ABossStandsInTheMiddleAndTakesAnAttempt) {
  g_player.bossAttempts = 1;
  Data::g_battle.queue.add(Data::BossBattle{1});
  Data::g_battle.queue.startNext();
  units();
  record({.boss = true});
  ASSERT_TRUE(find("enemy5"));
  EXPECT_EQ(find("enemy5")->position(), (engine::Point{378, 326}));
  fight(8);
  EXPECT_EQ(g_player.bossAttempts, 0);
  EXPECT_FALSE(Data::g_battle.queue.isFighting<Data::BossBattle>());

  units();
  record({.boss = true});
  fight(8);
  EXPECT_EQ(g_player.bossAttempts, 0);

  Data::setBossAttempts(3);
  units();
  record({.boss = true});
  EXPECT_EQ(g_player.bossAttempts, 3) << "nobody knows yet how it ends";
  receive(2, 15, Body().u8(4).padTo(21).i32(2).zeros(20));  // the server reports points
  fight(8);
  EXPECT_EQ(g_player.bossAttempts, 2) << "the fight is counted already";
}

// Before a server that the test plays.
class AskedBattles : public BattleTest {
 protected:
  void SetUp() override {
    BattleTest::SetUp();
    connectTo(server_);
    g_player.bossAttempts = 1;
  }
  // The next request for a battle, which is due at once.
  std::string asked() {
    g_player.lastPlaybackStart = 0;
    fight(1.1f);
    return battleRequest();
  }
  std::string battleRequest() {
    std::string request;
    do {
      request = server_.request();
    } while (!request.empty() && !request.starts_with("8/") && !request.starts_with("2/84 ") &&
             !request.starts_with("10/4 ") && !request.starts_with("25/6 "));
    return request;
  }
  static Data::BattleQueue& queue() { return Data::g_battle.queue; }

  // After a while in which the next battle is asked for in vain.
  static void reconnect() {
    GameNet::g_bReconnectBlag = true;
    fight(12);
    comeBack();
  }
  static void comeBack() {
    GameNet::g_bReconnectBlag = true;
    GameNet::_SSCPlayerData player{};
    player.level = 20;
    receive(2, 8, Body().raw({reinterpret_cast<const char*>(&player), sizeof player}));
  }
  static constexpr uint32_t kLookWhetherItWorked = 2000;

  Server server_;
};

TEST_F(AskedBattles, AreFoughtOneAfterTheOtherEachAnnouncedByItsName) {
  Data::ArenaChallenge challenge;
  challenge.opponent.roleId = 7;
  std::strcpy(challenge.opponent.name, "墨鸦");
  Data::Robbery robbery;
  robbery.escort.id = 9;
  std::strcpy(robbery.escort.members[0].name, "镖主");
  const std::string chapter = NextBattle::nextTitle().title;
  const struct {
    Data::Challenge battle;
    std::string title, name, request;
  } cases[] = {
      {challenge, GameString(1080), "墨鸦", "10/4 " + hex("07000000")},
      {Data::SeasonDuel{.opponent = "蒙面人"}, GameString(1476), "蒙面人", "2/84 " + hex("01")},
      {robbery, "劫镖战斗", "镖主", "25/6 " + hex("09000000")},
      {Data::BossBattle{1}, chapter, "BOSS", "8/1 " + hex("0100 0100 0000")},
      {Data::TrialBattle{.chapter = 1}, GameString(1439) + std::string("BOSS"), "", "8/17 " + hex("0100 0000")},
      {Data::HeartDemonBattle{{.chapter = 4}}, GameString(1437) + std::string("BOSS"), "", "8/17 " + hex("1000 0000")},
      {Data::ReincarnationBattle{1}, GameString(1535), "", "8/20 " + hex("0100 0000")},
      {Data::NobleHouseBattle{1}, GameString(1127) + std::string("BOSS"), "", "8/14 " + hex("0100 0000")},
  };
  for (const auto& each : cases) {
    queue().add(each.battle);
  }
  const auto aside = [] {
    const auto next = NextBattle::nextTitle();
    return next.shortLine.empty() ? next.line : next.shortLine;
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.title);
    EXPECT_THAT(NextBattle::nextTitle().line, testing::HasSubstr(each.name));
    EXPECT_THAT(asked(), testing::StartsWith(each.request));
    units();
    record({});
    EXPECT_EQ(text("m_lbTitle"), each.title);
    fight(1.1f);
    const bool isLast = &each == std::end(cases) - 1;
    if (isLast) {
      EXPECT_FALSE(find("m_pNextChallenge2"));
    } else {
      EXPECT_EQ(text("m_pNextChallenge2"), aside()) << "the one after it";
    }
    fight(8);
  }
  EXPECT_EQ(text("m_lbTitle"), chapter);
  EXPECT_THAT(asked(), testing::StartsWith("8/1 " + hex("0100 0000")));
}

TEST_F(AskedBattles, ThatNeverComeMakeRoomForTheChapter) {
  queue().add(Data::BossBattle{1});
  asked();
  EXPECT_TRUE(queue().isFighting<Data::BossBattle>());
  fight(5.2f);
  EXPECT_THAT(asked(), testing::StartsWith("8/1 " + hex("0100 0000")));
  EXPECT_FALSE(queue().isDue<Data::BossBattle>()) << "it would have to be chosen again";
}

TEST_F(AskedBattles, AgainstABossTakeTheOthersNowhere) {
  const std::string boss = "8/1 " + hex("0300 0100"), others = "8/1 " + hex("0100 0000");
  NextBattle::chooseBoss(3);
  tap("m_BtnFastFight");
  EXPECT_TRUE(find("mBtnBuy")) << "they go on where they are";
  root()->ClosePopups();
  EXPECT_THAT(asked(), testing::StartsWith(boss));
  fight(5.2f);
  EXPECT_THAT(battleRequest(), testing::StartsWith(others)) << "his battle is late";

  NextBattle::chooseBoss(3);
  g_player.bossAttempts = 0;  // a sweep has taken the last one
  units();
  record({});
  fight(8);
  EXPECT_THAT(asked(), testing::StartsWith(others));
  EXPECT_TRUE(wasTipShown(372));

  NextBattle::chooseBoss(3);
  NextBattle::chooseNobleHouse(1);
  units();
  record({});
  EXPECT_THAT(NextBattle::nextTitle().title, testing::HasSubstr(GameString(1127))) << "he has the turn of the boss";
  fight(8);
  EXPECT_THAT(asked(), testing::StartsWith("8/14 "));
  queue().endCurrent();

  g_player.bossAttempts = 1;
  NextBattle::chooseBoss(3);
  units();
  record({});
  fight(8);
  g_player.lastPlaybackStart = 0;
  reconnect();
  EXPECT_THAT(battleRequest(), testing::StartsWith(others)) << "the line was away at his turn";
  EXPECT_TRUE(queue().isWaiting<Data::BossBattle>());
  NextBattle::chooseIdleChapter(1);
  EXPECT_TRUE(wasTipShown(2239)) << "he wants the boss no more";
  for (const int chapter : {3, 2}) {
    NextBattle::chooseBoss(chapter);
  }
  const auto* next = std::get_if<Data::BossBattle>(queue().findNext());
  EXPECT_TRUE(next && next->chapter == 2) << "the latest choice has the only attempt";
}

TEST_F(AskedBattles, KeepTheirNameAndTellTheirEndWhenTheyAreLate) {
  const auto comesLate = [&](const Data::Challenge& battle, const Record& late) {
    queue().add(battle);
    const std::string title = NextBattle::nextTitle().title;
    asked();
    fight(5.2f);
    units();
    record(late);
    const bool isNamed = text("m_lbTitle") == title && (find("nodeBossTitle") != nullptr) == late.boss;
    fight(8);
    const bool isTold = wasTipShown(GameString(1077) + std::string("："));
    run(6);  // until the tip has gone
    return isNamed && isTold;
  };
  Data::g_arena.RankPlayerInfo.roleId = 7;
  Data::g_arena.RankPlayerInfo.heroes[0].id = 2;
  EXPECT_TRUE(comesLate(Data::NobleHouseBattle{1}, {.kind = Data::PVE_NOBLE_HOUSE}));
  EXPECT_TRUE(comesLate(Data::BossBattle{3}, {.boss = true, .chapter = 3}));
  EXPECT_FALSE(comesLate(Data::NobleHouseBattle{1}, {})) << "the chapter's has come in its place";
  EXPECT_TRUE(comesLate(Data::ArenaChallenge{}, {.duel = true}));
}

TEST_F(AskedBattles, AreKeptWhenTheyHaveCostSomethingOrCouldNotBegin) {
  constexpr int32_t kTooEarly = 131;
  const auto playChapter = [] {
    units();
    record({});
    EXPECT_EQ(text("m_lbTitle"), NextBattle::currentTitle().title);
    fight(9);
  };
  queue().add(Data::SeasonDuel{.opponent = "蒙面人"});
  queue().add(Data::Robbery{});
  EXPECT_THAT(asked(), testing::StartsWith("2/84 "));
  receive(2, 1, Body().i32(kTooEarly));
  EXPECT_THAT(asked(), testing::StartsWith("2/84 "));
  fight(5.2f);  // no answer
  EXPECT_THAT(asked(), testing::StartsWith("8/1 "));
  playChapter();
  EXPECT_THAT(asked(), testing::StartsWith("2/84 "));
  playChapter();

  GameNet::resetGameSocket();
  g_player.lastPlaybackStart = 0;
  fight(12);
  EXPECT_TRUE(queue().isWaiting<Data::Robbery>()) << "nobody hears it without a connection";
  NextBattle::chooseIdleChapter(1);
  EXPECT_TRUE(queue().isWaiting<Data::Robbery>());
}

TEST_F(AskedBattles, AreMentionedWhenTheirAnswerIsLostWithTheConnection) {
  queue().add(Data::ArenaChallenge{});
  EXPECT_THAT(asked(), testing::StartsWith("10/4 "));
  reconnect();
  EXPECT_TRUE(wasTipShown(kLookWhetherItWorked));
}

TEST_F(AskedBattles, AreMentionedAlsoWhenTheLineWasDeadBeforeAnybodyNoticed) {
  queue().add(Data::BossBattle{1});
  asked();
  fight(5.2f);
  comeBack();
  EXPECT_TRUE(wasTipShown(kLookWhetherItWorked));
}

TEST_F(AskedBattles, HoldNobodyUpWhenTheyAreRefused) {
  constexpr int32_t kTooSlow = 214;
  queue().add(Data::ArenaChallenge{});
  EXPECT_THAT(asked(), testing::StartsWith("10/4 "));
  receive(2, 1, Body().i32(kTooSlow));
  fight(0.1f);
  EXPECT_THAT(battleRequest(), testing::StartsWith("8/1 "));
  receive(2, 1, Body().i32(kTooSlow));
  fight(1);
  EXPECT_EQ(battleRequest(), "") << "the chapter's are asked for in their own time";
}

TEST_F(AskedBattles, WaitForTheNextOneWhenTheirRecordWasLost) {
  asked();
  reconnect();
  g_player.lastPlaybackStart = INT32_MAX;  // now, as the login tells
  fight(5.2f);
  EXPECT_FALSE(g_pBattleLayer->isRequested());
}

// The season's announcement is taken back with a login, and the attempt returned.
TEST_F(AskedBattles, AreForgottenWhereTheServersForgetThem) {
  queue().add(Data::SeasonDuel{.opponent = "蒙面人"});
  EXPECT_THAT(asked(), testing::StartsWith("2/84 "));
  comeBack();
  EXPECT_FALSE(queue().isDue<Data::SeasonDuel>()) << "asked for already";
  receive(2, 7);
  run(6);  // until the tip has gone
  queue().add(Data::SeasonDuel{.opponent = "蒙面人"});
  comeBack();
  EXPECT_TRUE(wasTipShown(kLookWhetherItWorked));
  EXPECT_FALSE(queue().isDue<Data::SeasonDuel>());
}

TEST_F(AskedBattles, ArePlayedAgainstTheirRivalHoweverLateTheyCome) {
  std::strcpy(Data::g_arena.RankPlayerInfo.name, "墨鸦");
  Data::g_arena.RankPlayerInfo.heroes[0].id = 2;
  std::strcpy(Data::g_arena.crossPlayerInfo.name, "蒙面人");
  Data::g_arena.crossPlayerInfo.heroes[0].id = 2;
  queue().add(Data::SeasonDuel{.opponent = "蒙面人"});
  EXPECT_THAT(asked(), testing::StartsWith("2/84 "));
  fight(5.2f);
  units();
  record({.duel = true});
  fight(9);
  EXPECT_TRUE(wasTipShown("蒙面人"));
  EXPECT_FALSE(queue().isDue<Data::SeasonDuel>()) << "it has been fought";
}

// Its end is told by nothing but the record that the player has of the chapters.
TEST_F(AskedBattles, HoldNoNewcomerInTheGuideWhenTheyAreLost) {
  for (const auto& [beaten, step] : {std::pair{false, 2005}, {true, 2010}}) {
    g_player.highestOpenChapter = beaten ? 2 : 1;
    g_guide.GuideId = 2009;
    g_guide.bStartNewMission = true;
    queue().add(Data::BossBattle{1});
    asked();
    fight(5.2f);
    EXPECT_EQ(g_guide.GuideId, step);
    g_RemoveGrayLayer();
    units();
    record({});
    fight(9);
  }
  units();
  g_guide.GuideId = 2005;
  record({.boss = true});
  fight(9);
  EXPECT_EQ(g_guide.GuideId, 2010) << "it was only late";
  g_RemoveGrayLayer();
}

// The night may begin before the next battle does.
TEST_F(AskedBattles, MoveToAChosenChapterAtOnce) {
  constexpr uint32_t kNotWonYet = 1855;
  g_player.lastPlaybackStart = INT32_MAX;  // now
  fight(1);
  NextBattle::chooseIdleChapter(2);
  tap("m_BtnFastFight");
  EXPECT_TRUE(wasTipShown(kNotWonYet));
  EXPECT_THAT(battleRequest(), testing::StartsWith("8/1 " + hex("0200 0000 0000")));
  receive(2, 11, story(2, 50));
  run(2);
  tap("m_BtnFastFight");
  EXPECT_TRUE(find("mBtnBuy"));
}

// Who leaves a moment later finds them there, too.
TEST_F(AskedBattles, GoWhereThePlayerWantedThemLast) {
  const auto goesTo = [&](const std::string& chapter) {
    fight(1.1f);
    return testing::StartsWith("8/1 " + hex(chapter + "00 0000"));
  };
  g_player.lastPlaybackStart = INT32_MAX;  // now
  fight(1);
  NextBattle::chooseIdleChapter(2);
  NextBattle::chooseIdleChapter(1);
  EXPECT_THAT(battleRequest(), goesTo("02"));
  EXPECT_THAT(battleRequest(), goesTo("01")) << "before the answer to the first";
  receive(2, 11, story(2, 50));
  receive(2, 11, story(1, 50));
  EXPECT_EQ(NextBattle::nextTitle().chapter, 1);

  EXPECT_THAT(asked(), testing::StartsWith("8/1 " + hex("0100")));
  NextBattle::chooseIdleChapter(2);
  units();
  record({});
  receive(2, 11, story(1, 50));
  EXPECT_THAT(battleRequest(), goesTo("02")) << "chosen while a battle was on its way";
  receive(2, 11, story(2, 50));

  GameNet::g_bReconnectBlag = true;
  NextBattle::chooseIdleChapter(3);
  fight(1.1f);
  comeBack();
  g_player.lastPlaybackStart = INT32_MAX;
  receive(2, 11, story(3, 50));  // for the report of a night that was spent there
  receive(2, 11, story(2, 50));
  EXPECT_THAT(battleRequest(), goesTo("03")) << "chosen while the line was away";
}

TEST_F(AskedBattles, ThatGoOnByThemselvesAreNot) {
  EXPECT_THAT(asked(), testing::StartsWith("8/1 "));
  reconnect();
  EXPECT_FALSE(wasTipShown(kLookWhetherItWorked));
}

TEST_F(AskedBattles, GoOnWhereThePlayerWantsThemAlsoWhenOneIsUnderWay) {
  EXPECT_THAT(asked(), testing::StartsWith("8/1 " + hex("0100")));
  NextBattle::chooseIdleChapter(2);
  units();
  record({});
  receive(2, 11, story(1, 50));
  EXPECT_EQ(NextBattle::nextTitle().chapter, 2);
  fight(8);
  EXPECT_THAT(asked(), testing::StartsWith("8/1 " + hex("0200")));
  units();
  record({.chapter = 2});
  receive(2, 11, story(3, 50));
  EXPECT_EQ(NextBattle::nextTitle().chapter, 3) << "the server leads on";
}

// Also when it falls before the first of the battles there.
TEST_F(AskedBattles, GoOnBehindTheBossOfTheChosenChapter) {
  g_player.lastPlaybackStart = INT32_MAX;  // now
  for (const uint16_t chosen : {2, 3}) {   // the battles are in the latter already
    NextBattle::chooseIdleChapter(chosen);
    receive(2, 11, story(chosen, 0));
    units();
    record({.boss = true, .chapter = chosen});
    receive(2, 11, story(chosen + 1, 0));
    EXPECT_EQ(NextBattle::nextTitle().chapter, chosen + 1);
    fight(1.1f);
    EXPECT_FALSE(find("m_pNextChallenge2")) << "it would tell how the battle ends";
    fight(8);
  }
  EXPECT_EQ(battleRequest(), "8/1 " + hex("0200 0000 0000"));
  EXPECT_EQ(battleRequest(), "8/1 " + hex("0300 0000 0000")) << "the servers lead nobody on who stays";
}

// To the servers it is as if nobody had chosen, and they would lead him on.
TEST_F(AskedBattles, TellAgainOfWhoHasChosenToStayJustBeforeOneBegan) {
  EXPECT_THAT(asked(), testing::StartsWith("8/1 " + hex("0100")));
  NextBattle::chooseIdleChapter(1);
  units();
  record({});
  receive(2, 11, story(2, 0));
  fight(1.1f);
  EXPECT_EQ(battleRequest(), "8/1 " + hex("0100 0000 0000"));
}

// Nor does the report of other battles answer him.
TEST_F(AskedBattles, TellAgainOfWhoHasChosenToStayAndThenSweeps) {
  const std::string here = "8/1 " + hex("0100 0000 0000");
  for (const bool isQuick : {true, false}) {
    SCOPED_TRACE(isQuick);
    g_player.lastPlaybackStart = INT32_MAX;  // now
    fight(1);
    NextBattle::chooseIdleChapter(1);
    EXPECT_EQ(battleRequest(), here);
    if (isQuick) {
      receive(8, 7, Body().u32(1).zeros(4));
    } else {
      GameNet::Send_Net_GS_BATTLE_SWEEP_END(101, 1);
      EXPECT_THAT(battleRequest(), testing::StartsWith("8/8"));
    }
    receive(2, 11, story(1, 50));
    receive(8, 8, Body().zeros(34));
    receive(2, 11, story(1, 50));
    fight(1.1f);
    EXPECT_EQ(battleRequest(), here);
    receive(2, 11, story(1, 50));
  }
}

TEST_F(AskedBattles, AreToldOfTheirChapterUntilTheServersHaveHeard) {
  constexpr int32_t kTooEarly = 131;
  const std::string second = "8/1 " + hex("0200 0000 0000"), third = "8/1 " + hex("0300 0000 0000");
  g_player.lastPlaybackStart = INT32_MAX;  // now
  fight(1);
  const int interval = g_pBattleLayer->secondsUntilNextBattle();
  g_player.lastPlaybackStart -= interval - 2;
  NextBattle::chooseIdleChapter(2);
  EXPECT_EQ(battleRequest(), second) << "who leaves now spends the night there";
  receive(2, 11, story(2, 50));

  units();
  record({});
  g_player.lastPlaybackStart -= interval - 2;
  NextBattle::chooseIdleChapter(3);
  fight(1.1f);
  EXPECT_EQ(battleRequest(), "") << "the next battle would cut this one short";
  g_player.lastPlaybackStart = INT32_MAX;
  fight(1.1f);
  EXPECT_EQ(battleRequest(), third);
  receive(2, 1, Body().i32(kTooEarly));
  fight(8);
  EXPECT_EQ(battleRequest(), third);
}

// The last attempt is gone as soon as anything tells of the player's numbers.
TEST_F(AskedBattles, AgainstABossKeepHisNameToTheEnd) {
  NextBattle::chooseBoss(3);
  const std::string boss = NextBattle::nextTitle().title;
  asked();
  units();
  record({.boss = true, .chapter = 3});
  g_player.bossAttempts = 0;
  fight(1.1f);
  EXPECT_EQ(text("m_lbTitle"), boss);
  EXPECT_TRUE(find("nodeBossTitle"));
}

TEST_F(BattleTest, AnEasyChapterPointsToItsBoss) {
  EXPECT_FALSE(find("m_BtnTip"));
  receive(2, 11, story(1, 95));
  receive(2, 11, story(1, 95));
  Data::g_people.lastLevelReport.level = g_player.level;  // no report of a new level
  units();
  record({});
  fight(8);
  ASSERT_TRUE(find("m_BtnTip"));
  EXPECT_FALSE(find("m_BtnTip/glow")) << "no attempt is left";
  g_player.bossAttempts = 1;
  root()->updateScreens();
  EXPECT_TRUE(find("m_BtnTip/glow"));
  tap("m_BtnTip");
  EXPECT_EQ(shownPage(), Page::StoryMap);
}

TEST_F(BattleTest, AnEasyChapterSaysNothingOfAnotherOne) {
  const auto fought = [](uint8_t stars) {
    units();
    record({.result = stars});
    fight(8);
    return find("m_BtnTip") != nullptr;
  };
  receive(2, 11, story(2, 95));
  receive(2, 11, story(2, 95));
  EXPECT_FALSE(fought(0)) << "a defeat points to no boss";
  EXPECT_TRUE(fought(3));
  EXPECT_TRUE(fought(0)) << "one in twenty changes nothing";
  receive(2, 11, story(3, 50));
  EXPECT_FALSE(fought(0));
  EXPECT_FALSE(fought(3));
}

// --- Partners ---

TEST_F(BattleTest, PartnersAreSentIntoBattle) {
  g_player.openLineupSlots = 2;
  g_player.SetLevel(14);
  tap("m_BtnSelectOpen");
  EXPECT_TRUE(wasTipShown("15"));
  run(0.5f);
  EXPECT_EQ(find("m_pContainerLayer")->scaleX(), 0);

  g_player.SetLevel(20);
  tap("m_BtnSelectOpen");
  run(0.5f);
  EXPECT_EQ(find("m_pContainerLayer")->scaleX(), 1);

  const auto position = [](uint64_t hero) { return g_player.GetHero(hero)->position; };
  const auto move = [](int from, int to, uint64_t hero) {
    receive(5, 2, Body().i16(static_cast<int16_t>(from)).i16(static_cast<int16_t>(to)).u64(hero));
  };
  move(-1, 1, 10);
  EXPECT_EQ(position(10), 1);
  move(-1, 1, 11);
  EXPECT_EQ(position(10), -1) << "it made room";
  EXPECT_EQ(g_player.GetHeroIDFromDisplayList(1), 11u);
  move(1, 2, 11);
  EXPECT_EQ(position(11), 2);
  move(0, 2, 1);
  EXPECT_EQ(position(11), 0) << "they change places";
  EXPECT_EQ(position(1), 2);
  move(-1, 1, 999);
  EXPECT_FALSE(g_player.GetHeroFromDisplayList(1)) << "nobody the player knows";
}

// The next one takes the place of him who has gone to fight.
TEST_F(BattleTest, AQuickFingerSendsOnePartnerIntoBattle) {
  g_player.openLineupSlots = 3;
  tap("m_BtnSelectOpen");
  run(1);
  constexpr engine::Point kSecond{142, 140};
  tapAtOnce(kSecond);
  ASSERT_TRUE(Data::isWaiting());
  run(0.5f);
  receive(5, 2, Body().i16(-1).i16(1).u64(11));
  run(0.1f);
  tapAtOnce(kSecond);
  EXPECT_FALSE(Data::isWaiting());
  run(0.5f);
  tapAtOnce(kSecond);
  EXPECT_TRUE(Data::isWaiting());
}

TEST_F(BattleTest, WhomANewLevelHasOpenedElsewhereIsReadyOnReturn) {
  const std::string needed = gameText(227, 20);
  auto hero = Data::CHero::CreateHero(12, 12);
  hero->position = -1;
  g_player.Put(std::move(hero));
  g_player.SetLevel(19);
  root()->updateScreens();
  EXPECT_THAT(text("m_pContainerLayer"), testing::HasSubstr(needed));

  Game::OpenInterface(Page::Hub);
  receive(2, 15, Body().u8(5).zeros(4).u16(20).u32(0).u8(0));
  Game::OpenInterface(Page::Battle);
  EXPECT_THAT(text("m_pContainerLayer"), testing::Not(testing::HasSubstr(needed)));
}

TEST_F(BattleTest, TheGuideSendsWhomItFindsResting) {
  g_player.openLineupSlots = 3;
  g_player.SetLevel(20);
  for (const auto& [place, next] : {std::pair{1, 2103}, {2, 2104}}) {
    receive(5, 2, Body().i16(-1).i16(static_cast<int16_t>(place)).u64(static_cast<uint64_t>(9 + place)));
    g_guide.GuideId = 2102;
    tap("m_BtnSelectOpen");
    EXPECT_EQ(g_guide.GuideId, next);
    g_RemoveGrayLayer();
    run(0.5f);
    if (next == 2104) continue;
    tap(engine::Point{142, 230});  // on his picture
    EXPECT_EQ(g_guide.GuideId, 2104);
    EXPECT_EQ(shownPage(), Page::Battle);
    g_RemoveGrayLayer();
    skipPendingReplies();
  }
  EXPECT_TRUE(find("m_BtnSelect")) << "the list has stayed open";

  g_guide.GuideId = 2103;
  tap(engine::Point{52, 230});  // on the picture of one who fights already
  EXPECT_EQ(g_guide.GuideId, 2103);
  EXPECT_EQ(shownPage(), Page::Heroes);
}

// --- With servers ---

class BattleWithServers : public GameTest {
 protected:
  void enter(const std::string& misbehaviour = "") {
    startTestServers(misbehaviour);
    ASSERT_TRUE(appears("m_pBtnFastRegist"));
    tap("m_pBtnFastRegist");
    ASSERT_TRUE(appears("roleName"));
    EXPECT_TRUE(runUntil([] { return Data::g_Loading == 0; }));
    tap("mBtnBuy");  // has read what the new account is called
    type("roleName", "秋水");
    tap("m_pBtnEnter");
    ASSERT_TRUE(runUntil([] { return g_pBattleLayer != nullptr; }));
  }
  // A fight begins that was not there before.
  static bool nextFight(float seconds = 60) {
    const engine::Ref<engine::Node> last(root()->find("enemy0"));
    return runUntil(
        [&] {
          const engine::Node* now = root()->find("enemy0");
          return now && now != last.get();
        },
        seconds);
  }
};

TEST_F(BattleWithServers, TheFightGoesOnRoundByRoundAndFromTheBackground) {
  enter("short-packets");
  ASSERT_TRUE(nextFight());
  run(1);
  RunningGame::game().pause();
  RunningGame::game().resume();
  Game::OpenInterface(Page::Hub);
  EXPECT_TRUE(nextFight());
  EXPECT_TRUE(nextFight());
}

// The server hangs up again and again, in the middle of records too.
TEST_F(BattleWithServers, TheFightGoesOnAfterALostConnection) {
  enter("short-packets,game:close=90");
  for (int fights = 0; fights < 4; ++fights) {
    ASSERT_TRUE(nextFight()) << fights;
  }
}

}  // namespace
}  // namespace Halvorn
