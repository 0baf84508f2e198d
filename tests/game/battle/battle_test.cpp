#include <cstring>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/Guide.h"
#include "Classes/Base/GuideSteps.h"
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
#include "tests/game/battle/BattleReplies.h"
#include "tests/network/Server.h"

namespace Halvorn {
namespace {

using Data::g_player;
using peer::Body;

namespace texts {
constexpr uint32_t won = 1077, lost = 2238, bagFull = 2181, checkLastAction = 2000;
constexpr uint32_t arena = 1080, seasonDuel = 1476;
constexpr uint32_t nobleHouse = 1127, venture = 1439, heartDemons = 1437, reincarnation = 1535;
constexpr uint32_t scoreGained = 1528, scoreLost = 1530, seasonPoints = 1529;
constexpr uint32_t noVictoryInChapter = 1855, noBossAttempt = 372, bossesWithdrawn = 2239;
constexpr uint32_t battleAlreadyQueued = 2251, quickBattlePrice = 696, levelNeeded = 227;
}  // namespace texts

// Reasons for which the server refuses a request.
constexpr int32_t kLoggedInElsewhere = 19, kBattleTooEarly = 131, kOthersWereFaster = 214;

// The player's heroes. Their unique ids are the same as their ids.
constexpr uint16_t kLeadHero = 1, kPartner = 10, kOtherPartner = 11;
constexpr int16_t kReserve = -1;  // position outside the lineup

constexpr uint16_t kMonster = 1001, kMission = 101;
constexpr uint64_t kPileUid = 900;

// The record of a battle, or a message with a part of it.
struct Record {
  uint8_t stars = 3;  // 0 for a defeat
  uint8_t rounds = 1, totalRounds = 1;
  bool isBoss = false;
  bool isFirstMessage = true;
  uint8_t kind = Data::PVE_STORY;
  bool isDuel = false;
  uint16_t chapter = 1;
};

// The battle page without a server. The test hands over the messages, and continues the battles.
class BattlePage : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    ActionFactory::StaticInit();
    ActionFactory::Instance->InitAllData();
    for (const uint16_t id : {kLeadHero, kPartner, kOtherPartner}) {
      auto hero = Data::CHero::CreateHero(id, id);
      hero->position = id == kLeadHero ? 0 : kReserve;
      g_player.initializeHeroDisplayList(*g_player.Put(std::move(hero)));
    }
    g_player.name = "李云";
    g_player.SetLevel(20);
    receiveIdleChapter(1);
    Game::OpenInterface(Page::Battle);
  }

  // --- Messages from the server ---

  static void receiveIdleChapter(uint16_t chapter, uint16_t winRate = 50) {
    receive(2, PlayerReply::IdleChapter, idleChapter(chapter, winRate));
  }
  static void receiveIdleChapter(uint16_t chapter, const Body& chest) {
    receive(2, PlayerReply::IdleChapter, idleChapter(chapter, 50).u16(1).raw(chest.bytes()));
  }
  static void receiveRefusal(int32_t reason) { receive(2, PlayerReply::Refusal, Body().i32(reason)); }
  static void receiveLevel(int level) {
    constexpr uint8_t kLevel = 5;  // kind of the new values
    receive(2, PlayerReply::NewValues, Body().u8(kLevel).zeros(4).u16(static_cast<uint16_t>(level)).u32(0).u8(0));
  }
  static void receiveItems(uint32_t count) {
    receive(2, PlayerReply::Drops, itemDrops({itemDrop(kIronSand, count, kPileUid)}));
  }
  static void receiveStageReward() {
    receive(8, BattleReply::StageReward, Body().u8(0).u16(kIronSand).u64(kPileUid).u32(70));
  }
  static void receiveNobleProgress(uint16_t highestOpenStage, uint64_t stagesDoneToday) {
    receive(2, PlayerReply::NobleProgress, Body().u16(highestOpenStage).u64(stagesDoneToday));
  }
  static void receiveHeroMove(int from, int to, uint64_t heroUid) {
    constexpr uint8_t kHeroMoved = 2;
    receive(5, kHeroMoved, Body().i16(static_cast<int16_t>(from)).i16(static_cast<int16_t>(to)).u64(heroUid));
  }

  // The lead hero fights against one monster.
  static void announceBattle() {
    constexpr uint8_t kUnits = 2;
    Body units;
    units.u8(kUnits).u16(kLeadHero).i32(100).zeros(8).u16(kMonster).i32(50).zeros(8);
    receive(8, BattleReply::Announcement, units);
  }
  // In each round of the record, the lead hero attacks.
  static void receiveRecord(const Record& record) {
    enum BattleType : uint8_t { AgainstMonsters = 1, Duel = 2 };
    Body body;
    body.u8(record.isFirstMessage).u8(record.rounds).u8(record.stars).u8(record.totalRounds);
    if (record.isFirstMessage && record.isDuel) {
      body.u8(Duel).zeros(20);
    } else if (record.isFirstMessage) {
      const uint8_t kind = record.isBoss ? uint8_t{Data::PVE_STORY_BOSS} : record.kind;
      body.u8(AgainstMonsters).u8(kind).u16(record.chapter).u16(record.isBoss).u16(kMission).padTo(28);
    }
    for (int round = 0; round < record.rounds; ++round) {
      constexpr uint8_t kActions = 1, kActor = 0, kTargets = 1, kMonsterSlot = 8, kBossSlot = 13;
      body.u8(kActions).u8(kActor).u16(0).i32(0).u8(kTargets).zeros(64);
      body.u8(record.isBoss ? kBossSlot : kMonsterSlot).u8(0).i32(-50);
    }
    receive(8, BattleReply::Record, body);
  }
  static void beginBattle(const Record& record = {}) {
    announceBattle();
    receiveRecord(record);
  }

  // --- The course of the battles ---

  static void play(float seconds) {
    for (float passed = 0; passed < seconds; passed += 0.05f) {
      g_pBattleLayer->updateBattle(0.05f);
      engine::director().stepWithoutDrawing(0.05f);
    }
  }
  // Long enough for a battle, and short enough that wasTipShown still finds the tips at its end.
  static void finishBattle() { play(8); }
  static void fightBattle(const Record& record = {}) {
    beginBattle(record);
    finishBattle();
  }
  // The page updates its titles and the countdown once a second.
  static void waitForUpdate() { play(1.1f); }

  // --- What the player has and sees ---

  static uint32_t ownedItems() {
    const Data::CItem* item = g_player.GetItemById(kIronSand);
    return item ? item->GetPileNum() : 0;
  }
  static std::string log() { return text("m_ContentLayer"); }
  static bool logContains(const std::string& part) { return log().find(part) != std::string::npos; }
  static bool logContainsAtMostOnce(const std::string& part) { return log().find(part) == log().rfind(part); }
};

TEST_F(BattlePage, ShowsThePlayersTeamBeforeTheFirstBattle) {
  const engine::Ref<engine::Node> leadHero(find("hero0"));
  ASSERT_TRUE(leadHero);
  EXPECT_FALSE(find("enemy0"));
  g_pBattleLayer->updateLayer();
  EXPECT_EQ(find("hero0"), leadHero.get()) << "a refresh doesn't replace heroes who are already shown";
  receiveHeroMove(kReserve, 1, kPartner);
  g_pBattleLayer->updateLayer();
  EXPECT_TRUE(find("hero1"));
}

// Battles begin every 20 seconds.
TEST_F(BattlePage, CountsDownByTheServersClock) {
  const auto expectSecondsLeft = [](const char* seconds) {
    waitForUpdate();
    EXPECT_THAT(log(), testing::EndsWith(formatText("(%s)", seconds)));
  };
  constexpr int32_t kClockOffset = 1'000'000, kFarFuture = 2'000'000;
  engine::setClock(5000);
  g_player.clockOffset = kClockOffset;
  g_player.lastPlaybackStart = kClockOffset + 5000 - 5;
  expectSecondsLeft("15");
  g_player.lastPlaybackStart = kFarFuture;
  expectSecondsLeft("20");  // never more than the interval, even if the clocks differ
  engine::setClock(5007);
  expectSecondsLeft("13");
  engine::setClock(5008);
  g_pBattleLayer->updateLayer();
  EXPECT_EQ(engine::seenText(*find("m_pBmfTime")), "13") << "a refresh doesn't change the number before the log";
  engine::releaseClock();
}

TEST_F(BattlePage, WaitOverlayClosesSoonAfterTheAnnouncement) {
  NextBattle::request();
  announceBattle();
  Data::g_Loading = Data::WaitPhase::ReplyHandled;  // another request got its reply at once
  Data::g_Allsec = 0;
  run(0.4f);
  EXPECT_EQ(Data::g_Loading, Data::WaitPhase::None);
}

TEST_F(BattlePage, DisappearsWithTheBarsAtTheLogout) {
  Game::OpenInterface(Page::Hub);
  Game::OpenInterface(Page::Battle);
  EXPECT_TRUE(find("m_pBtnHome"));
  receiveRefusal(kLoggedInElsewhere);
  run(0.1f);
  EXPECT_FALSE(find("m_pBtnHome"));
  EXPECT_FALSE(find("m_FightLayer"));
  run(3);
}

TEST_F(BattlePage, BringsTheDropsAtTheEndOfTheBattle) {
  announceBattle();
  receiveItems(3);
  receiveRecord({});
  EXPECT_TRUE(find("enemy0"));
  EXPECT_FALSE(find("hero1"));
  EXPECT_EQ(ownedItems(), 0u) << "the battle has only begun";
  finishBattle();
  EXPECT_EQ(ownedItems(), 3u);
  EXPECT_THAT(log(), testing::HasSubstr(GameString(texts::won)));
  EXPECT_THAT(log(), testing::HasSubstr("]3个"));
  EXPECT_TRUE(find("m_pBmfTime")) << "the countdown to the next battle has begun";
}

TEST_F(BattlePage, ShowsNobleHouseProgressAndRewardOnlyAfterTheBattle) {
  constexpr int kNothingStored = -1;
  for (const uint8_t stars : {0, 3}) {
    SCOPED_TRACE("stars: " + std::to_string(stars));
    const bool isWon = stars > 0;
    const auto highestOpenStage = static_cast<uint16_t>(3 + stars);
    beginBattle({.stars = stars, .kind = Data::PVE_NOBLE_HOUSE});
    Data::g_campaign.iTempMingmenMaxID = kNothingStored;
    if (isWon) receiveStageReward();
    receiveNobleProgress(highestOpenStage, 1);
    EXPECT_NE(g_player.highestOpenNobleStage, highestOpenStage) << "the progress would reveal the result";
    finishBattle();
    EXPECT_EQ(g_player.highestOpenNobleStage, highestOpenStage);
    EXPECT_EQ(Data::g_campaign.iTempMingmenMaxID, kNothingStored);
    EXPECT_EQ(logContains("]1个"), isWon);
  }
}

TEST_F(BattlePage, ReportsOfOtherBattlesDontTouchTheCurrentRewards) {
  const auto receiveReport = [] { receive(8, BattleReply::Report, Body().zeros(38)); };
  g_player.UpdatePlayerItemInfo(kCopperKey, kCopperKey, ThingKind::Item, 2);
  beginBattle({.kind = Data::PVE_NOBLE_HOUSE});
  receiveStageReward();
  receiveItems(5);
  receiveReport();
  finishBattle();
  EXPECT_THAT(log(), testing::HasSubstr("]1个"));
  EXPECT_FALSE(logContains("]5个")) << "these items belong to the report";

  beginBattle();
  receiveIdleChapter(1, chestWithIngots(kWoodenChest, 70));
  receiveIdleChapter(2, 100);
  receiveReport();
  receiveIdleChapter(1);
  finishBattle();
  EXPECT_THAT(log(), testing::HasSubstr("*70"));
  EXPECT_EQ(g_player.GetItemById(kCopperKey)->GetPileNum(), 1u) << "the chest has used up a key";
}

TEST_F(BattlePage, ChestsUseUpKeysFromTheSameBattle) {
  constexpr uint64_t kChestsUid = 901, kKeysUid = 902;
  g_player.AddToPile(kChestsUid, kWoodenChest, 1);
  announceBattle();
  const Body foundKey = itemDrop(kCopperKey, 1, kKeysUid);
  receive(2, PlayerReply::Drops, itemDrops({foundKey, itemDrop(kIronSand, 1, kPileUid)}));
  receiveRecord({});
  receiveIdleChapter(1, chestWithItem(kWoodenChest, kIronSand, 1));
  EXPECT_FALSE(g_player.GetItemById(kCopperKey));
  finishBattle();
  EXPECT_FALSE(g_player.GetItemById(kCopperKey)) << "the chest has used up the key from this battle";
  const std::string item = tables().itemBaseDataList.GetItemBaseByID(kIronSand)->name;
  EXPECT_TRUE(logContainsAtMostOnce(item)) << "only the line about the chest mentions its content";

  announceBattle();
  receive(2, PlayerReply::Drops, itemDrops({foundKey}));
  receiveRecord({});
  receive(2, PlayerReply::ItemUsed, Body().u64(kChestsUid).u16(0).zeros(3));  // the player opens a chest meanwhile
  GameNet::requestItemUse(kPileUid, 1);                                       // the player then uses another item
  finishBattle();
  EXPECT_FALSE(g_player.GetItemById(kCopperKey));
}

TEST_F(BattlePage, WarnsAfterABattleIfTheBagIsFull) {
  constexpr uint16_t kPiece = 101;
  for (const bool isFull : {false, true}) {
    for (uint64_t i = 0; isFull && i < Data::equipmentCapacity(); ++i) {
      g_player.Put(Data::CEquip::CreateEquip(kPiece, 5000 + i));
    }
    fightBattle();
    EXPECT_EQ(logContains(GameString(texts::bagFull)), isFull);
  }
}

TEST_F(BattlePage, NobleStagesReopenAtMidnightAndCloseAfterASweep) {
  g_player.level = 60;
  g_player.ingots = 100;
  g_player.highestOpenNobleStage = 5;
  Data::g_campaign.iTempMingmenMaxID = -1;
  receiveNobleProgress(5, 1);
  EXPECT_EQ(g_player.nobleStagesDoneToday, 1u);
  beginBattle();
  receiveNobleProgress(5, 0);
  EXPECT_EQ(g_player.nobleStagesDoneToday, 0u) << "the current battle belongs to no noble house";

  const auto receiveSweep = [](uint16_t stage) {
    receive(8, BattleReply::NobleSweep, Body().u8(1).u16(stage).u32(120).u32(400));
  };
  NextBattle::chooseNobleHouse(3);
  receiveSweep(2);
  EXPECT_TRUE(Data::g_battle.queue.isWaiting<Data::NobleHouseBattle>()) << "the sweep was in another stage";
  receiveSweep(3);
  EXPECT_FALSE(Data::g_battle.queue.isWaiting<Data::NobleHouseBattle>());
}

TEST_F(BattlePage, NobleHouseIsQueuedOnlyOnce) {
  for (const bool isQueued : {false, true}) {
    Game::OpenInterface(Page::NobleHouse);
    tap("m_btn_Battle");
    EXPECT_EQ(shownPage(), Page::Battle);
    EXPECT_EQ(wasTipShown(texts::battleAlreadyQueued), isQueued);
  }
  EXPECT_EQ(Data::g_battle.queue.countWaiting<Data::NobleHouseBattle>(), 1);
}

TEST_F(BattlePage, LogsTheLeadHerosExperienceBonus) {
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(kMission);
  g_player.GetHeroFromDisplayList(0)->properties[Data::PROPERTY_MORE_EXPERIENCE] = 0.5f;
  fightBattle();
  EXPECT_THAT(log(), testing::HasSubstr(formatText("%d(+%d)", mission->experience, mission->experience / 2)));
  EXPECT_FALSE(logContains(formatText("%d(", mission->silver))) << "there is no bonus for silver";
}

TEST_F(BattlePage, KeepsTheTitleOfTheCurrentBattleWhenAnotherIsChosen) {
  beginBattle();
  const std::string chapter = text("m_lbTitle");
  receiveIdleChapter(2);  // the victory opens this chapter
  waitForUpdate();
  EXPECT_FALSE(find("m_pNextChallenge2")) << "the next chapter would reveal the result";
  NextBattle::chooseIdleChapter(2);
  waitForUpdate();
  EXPECT_EQ(text("m_lbTitle"), chapter);
  EXPECT_EQ(text("m_pNextChallenge2"), NextBattle::nextTitle().line);
  finishBattle();
  EXPECT_EQ(text("m_lbTitle"), NextBattle::nextTitle().title);
  Game::OpenInterface(Page::NobleHouse);
  NextBattle::chooseNobleHouse(1);
  Game::OpenInterface(Page::Battle);
  EXPECT_EQ(text("m_lbTitle"), NextBattle::nextTitle().title) << "the title is new as soon as the page opens";
  beginBattle({.kind = Data::PVE_RUSH_RIVER});
  EXPECT_EQ(text("m_lbTitle"), "渡口风波") << "a dungeon's battle has the name of its mission";
  EXPECT_FALSE(find("nodeLevels"));
}

TEST_F(BattlePage, ShowsTheResultOfADuelOnOtherPages) {
  Data::g_arena.RankPlayerInfo.roleId = 7;
  Data::g_arena.RankPlayerInfo.heroes[0].id = 2;
  std::strcpy(Data::g_arena.RankPlayerInfo.name, "墨鸦");
  Game::OpenInterface(Page::Hub);
  beginBattle({.stars = 0, .isDuel = true});
  play(1);
  EXPECT_FALSE(wasTipShown("墨鸦"));
  finishBattle();
  EXPECT_TRUE(wasTipShown(GameString(texts::lost) + std::string("：墨鸦")));
  EXPECT_EQ(shownPage(), Page::Hub);
}

TEST_F(BattlePage, LogsTheScoreAndThePointsOfASeasonDuel) {
  constexpr int kScore = 3, kGain = 25;
  Data::g_arena.PVPInfo.group = 1;
  Data::g_arena.PVPInfo.score = kScore;
  const auto fightDuel = [](uint8_t stars) {
    Data::g_battle.mPVPBattleType = Data::BattleState::BetweenServers;
    fightBattle({.stars = stars, .isDuel = true});
  };
  fightDuel(3);
  EXPECT_THAT(log(), testing::HasSubstr(formatText("%s*%d", GameString(texts::scoreGained), kGain)));
  fightDuel(0);
  EXPECT_THAT(log(), testing::HasSubstr(formatText("%s*%d", GameString(texts::scoreLost), kScore)))
      << "nobody loses more than he has";
  EXPECT_TRUE(logContainsAtMostOnce(GameString(texts::seasonPoints))) << "a defeat doesn't change the points";
}

TEST_F(BattlePage, ShowsANewLevelOnlyAfterTheBattle) {
  const uint16_t level = g_player.level;
  Data::g_people.lastLevelReport.level = level;
  beginBattle();
  receiveLevel(level + 1);
  play(2);
  EXPECT_FALSE(find("m_lbLevelUp")) << "the new level would reveal the result";
  play(7);
  saveGalleryPicture("level_report_after_battle.png");
  EXPECT_FALSE(find("m_lbLevelUp")) << "the report already shows the new level";
  EXPECT_EQ(text("m_pLevel"), std::to_string(level + 1));
}

TEST_F(BattlePage, LevelReportWaitsUntilNoChosenBattleIsQueued) {
  Data::g_people.lastLevelReport.level = static_cast<uint16_t>(g_player.level - 1);
  Data::g_battle.queue.add(Data::BossBattle{1});
  fightBattle();
  EXPECT_FALSE(find("m_pShengJiTitle"));
  Data::g_battle.queue.withdraw<Data::BossBattle>();
  fightBattle();
  EXPECT_TRUE(find("m_pShengJiTitle"));
}

// Ordinary battles open chapters, too, not only those against bosses.
TEST_F(BattlePage, AnyVictoryCanReachAClearanceTask) {
  constexpr uint8_t kTaskReached = 3, kClearance = 11;
  beginBattle();
  receive(14, kTaskReached, Body().u8(kClearance).u16(2));
  EXPECT_EQ(g_player.clearanceReached, 0) << "the task would reveal the result";
  finishBattle();
  EXPECT_EQ(g_player.clearanceReached, 2);
}

TEST_F(BattlePage, QuickBattlesGlowWhileTheyAreFree) {
  const auto glows = [] { return find("m_BtnFastFight/glow") != nullptr; };
  const auto receiveQuickBattlesToday = [](uint8_t count) {
    constexpr uint8_t kPoints = 4;  // kind of the new values
    receive(2, PlayerReply::NewValues, Body().u8(kPoints).zeros(24).u8(count).zeros(11));
  };
  EXPECT_TRUE(glows());
  receiveQuickBattlesToday(1);
  EXPECT_FALSE(glows());
  tap("m_BtnFastFight");
  EXPECT_EQ(text("mTipsInfo"), gameText(texts::quickBattlePrice, 2, 20, 0, 1, 0)) << "the second time costs ingots";
  tap("mBtnClose");
  receiveQuickBattlesToday(0);
  EXPECT_TRUE(glows()) << "a new day has begun";

  tap("m_BtnFastFight");
  constexpr uint16_t kNeverWon = 0;  // percent
  receiveIdleChapter(2, kNeverWon);
  tap("mBtnBuy");
  EXPECT_TRUE(wasTipShown(texts::noVictoryInChapter));
  EXPECT_FALSE(glows()) << "quick battles need a victory in the chapter";
}

TEST_F(BattlePage, NeverLosesDrops) {
  const auto beginWithItems = [](uint32_t count, const Record& record) {
    announceBattle();
    receiveItems(count);
    receiveRecord(record);
  };
  beginWithItems(1, {.stars = 0});
  finishBattle();
  EXPECT_EQ(ownedItems(), 1u) << "a defeat brings its drops, too";

  beginWithItems(10, {});
  play(1);
  beginWithItems(100, {});
  EXPECT_EQ(ownedItems(), 11u) << "the next record ends the battle";
  finishBattle();
  EXPECT_EQ(ownedItems(), 111u);

  beginWithItems(1000, {.totalRounds = 2});
  finishBattle();
  beginWithItems(10000, {});
  EXPECT_EQ(ownedItems(), 1111u) << "the rest of the former record has never arrived";
  finishBattle();
  EXPECT_EQ(ownedItems(), 11111u);

  announceBattle();
  GameNet::g_bReconnectBlag = true;
  receive(2, PlayerReply::Player, Body().zeros(2).u16(20).padTo(588));
  receiveItems(100000);
  EXPECT_EQ(ownedItems(), 111111u) << "the record was lost with the connection, so the drops don't wait for it";
}

TEST_F(BattlePage, PlaysARecordOnceAllItsMessagesHaveArrived) {
  receiveRecord({.isFirstMessage = false});
  EXPECT_FALSE(find("enemy0")) << "the beginning of the record is missing";
  announceBattle();
  receiveRecord({.rounds = 1, .totalRounds = 3});
  receiveRecord({.rounds = 1, .totalRounds = 3, .isFirstMessage = false});
  EXPECT_FALSE(find("enemy0"));
  receiveRecord({.rounds = 1, .totalRounds = 3, .isFirstMessage = false});
  EXPECT_TRUE(find("enemy0"));
}

TEST_F(BattlePage, BossStandsInTheMiddleAndCostsAnAttempt) {
  g_player.bossAttempts = 1;
  Data::g_battle.queue.add(Data::BossBattle{1});
  Data::g_battle.queue.startNext();
  beginBattle({.isBoss = true});
  ASSERT_TRUE(find("enemy5"));
  EXPECT_EQ(find("enemy5")->position(), (engine::Point{378, 326}));
  finishBattle();
  EXPECT_EQ(g_player.bossAttempts, 0);
  EXPECT_FALSE(Data::g_battle.queue.isFighting<Data::BossBattle>());

  fightBattle({.isBoss = true});
  EXPECT_EQ(g_player.bossAttempts, 0) << "the number never becomes negative";

  Data::setBossAttempts(3);
  beginBattle({.isBoss = true});
  EXPECT_EQ(g_player.bossAttempts, 3) << "a lower number would reveal the result";
  constexpr uint8_t kPoints = 4;  // kind of the new values, which include the attempts
  receive(2, PlayerReply::NewValues, Body().u8(kPoints).padTo(21).i32(2).zeros(20));
  finishBattle();
  EXPECT_EQ(g_player.bossAttempts, 2) << "the server's number already includes this battle";
}

// --- Requests ---

// Requests for battles, in the form in which Server::request returns them.
namespace requests {
std::string idleBattle(uint16_t chapter) { return "8/1 " + Body().u16(chapter).zeros(4).bytes(); }
std::string bossBattle(uint16_t chapter) { return "8/1 " + Body().u16(chapter).u16(1).zeros(2).bytes(); }
std::string arenaDuel(uint32_t opponentId) { return "10/4 " + Body().u32(opponentId).bytes(); }
std::string seasonDuel() { return "2/84 " + Body().u8(1).bytes(); }
std::string robbery(uint32_t escortId) { return "25/6 " + Body().u32(escortId).bytes(); }

// The beginnings of requests, which also contain a mission or another number that the servers ignore.
std::string nobleHouse(uint16_t stage) { return "8/14 " + Body().u16(stage).zeros(2).bytes(); }
std::string trial(uint16_t stage) { return "8/17 " + Body().u16(stage).zeros(2).bytes(); }
std::string reincarnation(uint16_t stage) { return "8/20 " + Body().u16(stage).zeros(2).bytes(); }
}  // namespace requests

// The battle page with a server that the test plays.
class BattleRequests : public BattlePage {
 protected:
  void SetUp() override {
    BattlePage::SetUp();
    connectTo(server_);
    g_player.bossAttempts = 1;
  }

  // Returns the next request for a battle or a sweep, or "" if none comes.
  std::string nextRequest() {
    const auto isForBattle = [](const std::string& request) {
      return request.starts_with("8/") || request.starts_with("2/84 ") || request.starts_with("10/4 ") ||
             request.starts_with("25/6 ");
    };
    std::string request = server_.request();
    while (!request.empty() && !isForBattle(request)) {
      request = server_.request();
    }
    return request;
  }
  // Ends the countdown, and returns the request for the next battle.
  std::string requestWhenDue() {
    g_player.lastPlaybackStart = 0;
    waitForUpdate();
    return nextRequest();
  }
  // Begins the countdown anew, as if a battle had just begun.
  static void restartCountdown() { g_player.lastPlaybackStart = INT32_MAX; }
  // Waits until the client gives up the battle that it has requested.
  static void letRequestExpire() { play(5.2f); }

  // Signs in again after a lost connection.
  static void reconnect() {
    GameNet::g_bReconnectBlag = true;
    GameNet::_SSCPlayerData player{};
    player.level = 20;
    receive(2, PlayerReply::Player, Body().raw(peer::bytesOf(player)));
  }
  // Does so after some time, in which the client requests the next battle in vain.
  static void reconnectLate() {
    GameNet::g_bReconnectBlag = true;
    play(12);
    reconnect();
  }

  static Data::BattleQueue& queue() { return Data::g_battle.queue; }
  static Data::SeasonDuel seasonDuel() { return {.opponent = "蒙面人"}; }

  Server server_;
};

TEST_F(BattleRequests, ChosenBattlesFollowEachOtherWithTheirTitles) {
  Data::ArenaChallenge challenge;
  challenge.opponent.roleId = 7;
  std::strcpy(challenge.opponent.name, "墨鸦");
  Data::Robbery robbery;
  robbery.escort.id = 9;
  std::strcpy(robbery.escort.members[0].name, "镖主");
  const std::string chapter = NextBattle::nextTitle().title;
  const auto bossOf = [](uint32_t textId) { return GameString(textId) + std::string("BOSS"); };
  const struct {
    Data::Challenge battle;
    std::string title, opponent, request;
  } cases[] = {
      {challenge, GameString(texts::arena), "墨鸦", requests::arenaDuel(7)},
      {seasonDuel(), GameString(texts::seasonDuel), "蒙面人", requests::seasonDuel()},
      {robbery, "劫镖战斗", "镖主", requests::robbery(9)},
      {Data::BossBattle{1}, chapter, "BOSS", requests::bossBattle(1)},
      {Data::TrialBattle{.chapter = 1}, bossOf(texts::venture), "", requests::trial(1)},
      {Data::HeartDemonBattle{{.chapter = 4}}, bossOf(texts::heartDemons), "", requests::trial(16)},
      {Data::ReincarnationBattle{1}, GameString(texts::reincarnation), "", requests::reincarnation(1)},
      {Data::NobleHouseBattle{1}, bossOf(texts::nobleHouse), "", requests::nobleHouse(1)},
  };
  for (const auto& each : cases) {
    queue().add(each.battle);
  }
  const auto announcementDuringBattle = [] {
    const NextBattle::Title next = NextBattle::nextTitle();
    return next.shortLine.empty() ? next.line : next.shortLine;
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.title);
    EXPECT_THAT(NextBattle::nextTitle().line, testing::HasSubstr(each.opponent));
    EXPECT_THAT(requestWhenDue(), testing::StartsWith(each.request));
    beginBattle();
    EXPECT_EQ(text("m_lbTitle"), each.title);
    waitForUpdate();
    const bool isLast = &each == std::end(cases) - 1;
    if (isLast) {
      EXPECT_FALSE(find("m_pNextChallenge2"));
    } else {
      EXPECT_EQ(text("m_pNextChallenge2"), announcementDuringBattle());
    }
    finishBattle();
  }
  EXPECT_EQ(text("m_lbTitle"), chapter);
  EXPECT_EQ(requestWhenDue(), requests::idleBattle(1));
}

TEST_F(BattleRequests, IdleBattleReplacesABattleThatNeverBegins) {
  queue().add(Data::BossBattle{1});
  requestWhenDue();
  EXPECT_TRUE(queue().isFighting<Data::BossBattle>());
  letRequestExpire();
  EXPECT_EQ(requestWhenDue(), requests::idleBattle(1));
  EXPECT_FALSE(queue().isDue<Data::BossBattle>()) << "the player would have to choose it again";
}

TEST_F(BattleRequests, BossBattlesLeaveTheIdleBattlesInTheirChapter) {
  NextBattle::chooseBoss(3);
  tap("m_BtnFastFight");
  EXPECT_TRUE(find("mBtnBuy")) << "quick battles are still possible";
  root()->ClosePopups();
  EXPECT_EQ(requestWhenDue(), requests::bossBattle(3));
  letRequestExpire();
  EXPECT_EQ(nextRequest(), requests::idleBattle(1)) << "the record of the boss battle is late";

  NextBattle::chooseBoss(3);
  g_player.bossAttempts = 0;  // a sweep has used up the last one
  fightBattle();
  EXPECT_EQ(requestWhenDue(), requests::idleBattle(1));
  EXPECT_TRUE(wasTipShown(texts::noBossAttempt));

  NextBattle::chooseBoss(3);
  NextBattle::chooseNobleHouse(1);
  beginBattle();
  EXPECT_THAT(NextBattle::nextTitle().title, testing::HasSubstr(GameString(texts::nobleHouse)))
      << "without an attempt, the boss loses his turn";
  finishBattle();
  EXPECT_THAT(requestWhenDue(), testing::StartsWith(requests::nobleHouse(1)));
  queue().endCurrent();

  g_player.bossAttempts = 1;
  NextBattle::chooseBoss(3);
  fightBattle();
  g_player.lastPlaybackStart = 0;
  reconnectLate();
  EXPECT_EQ(nextRequest(), requests::idleBattle(1)) << "the boss battle was due while the connection was lost";
  EXPECT_TRUE(queue().isWaiting<Data::BossBattle>());
  NextBattle::chooseIdleChapter(1);
  EXPECT_TRUE(wasTipShown(texts::bossesWithdrawn));
  for (const int chapter : {3, 2}) {
    NextBattle::chooseBoss(chapter);
  }
  const auto* next = std::get_if<Data::BossBattle>(queue().findNext());
  EXPECT_TRUE(next && next->chapter == 2) << "the only attempt is for the boss who was chosen last";
}

TEST_F(BattleRequests, LateBattlesStillShowTheirTitleAndResult) {
  const auto showsTitleAndResult = [&](const Data::Challenge& battle, const Record& lateRecord) {
    queue().add(battle);
    const std::string title = NextBattle::nextTitle().title;
    requestWhenDue();
    letRequestExpire();
    beginBattle(lateRecord);
    const bool hasBossTitle = find("nodeBossTitle") != nullptr;
    const bool isTitleRight = text("m_lbTitle") == title && hasBossTitle == lateRecord.isBoss;
    finishBattle();
    const bool isResultShown = wasTipShown(GameString(texts::won) + std::string("："));
    run(6);  // the tip disappears
    return isTitleRight && isResultShown;
  };
  Data::g_arena.RankPlayerInfo.roleId = 7;
  Data::g_arena.RankPlayerInfo.heroes[0].id = 2;
  EXPECT_TRUE(showsTitleAndResult(Data::NobleHouseBattle{1}, {.kind = Data::PVE_NOBLE_HOUSE}));
  EXPECT_TRUE(showsTitleAndResult(Data::BossBattle{3}, {.isBoss = true, .chapter = 3}));
  EXPECT_FALSE(showsTitleAndResult(Data::NobleHouseBattle{1}, {})) << "this is the record of an idle battle";
  EXPECT_TRUE(showsTitleAndResult(Data::ArenaChallenge{}, {.isDuel = true}));
}

TEST_F(BattleRequests, BattlesStayInTheQueueIfTheyCostAnAttemptOrCouldntBegin) {
  const auto fightIdleBattle = [] {
    beginBattle();
    EXPECT_EQ(text("m_lbTitle"), NextBattle::currentTitle().title);
    finishBattle();
  };
  queue().add(seasonDuel());
  queue().add(Data::Robbery{});
  EXPECT_EQ(requestWhenDue(), requests::seasonDuel());
  receiveRefusal(kBattleTooEarly);
  EXPECT_EQ(requestWhenDue(), requests::seasonDuel());
  letRequestExpire();
  EXPECT_EQ(requestWhenDue(), requests::idleBattle(1));
  fightIdleBattle();
  EXPECT_EQ(requestWhenDue(), requests::seasonDuel());
  fightIdleBattle();

  GameNet::resetGameSocket();
  g_player.lastPlaybackStart = 0;
  play(12);
  EXPECT_TRUE(queue().isWaiting<Data::Robbery>()) << "without a connection, the client can't request it";
  NextBattle::chooseIdleChapter(1);
  EXPECT_TRUE(queue().isWaiting<Data::Robbery>());
}

TEST_F(BattleRequests, WarnsIfTheReplyIsLostWithTheConnection) {
  queue().add(Data::ArenaChallenge{});
  EXPECT_EQ(requestWhenDue(), requests::arenaDuel(0));
  reconnectLate();
  EXPECT_TRUE(wasTipShown(texts::checkLastAction));
}

TEST_F(BattleRequests, WarnsAboutAnExpiredRequestIfTheConnectionTurnsOutToBeLost) {
  queue().add(Data::BossBattle{1});
  requestWhenDue();
  letRequestExpire();
  reconnect();
  EXPECT_TRUE(wasTipShown(texts::checkLastAction));
}

TEST_F(BattleRequests, DoesntWarnAboutLostIdleBattles) {
  EXPECT_EQ(requestWhenDue(), requests::idleBattle(1));
  reconnectLate();
  EXPECT_FALSE(wasTipShown(texts::checkLastAction));
}

TEST_F(BattleRequests, IdleBattleReplacesARefusedBattleAtOnce) {
  queue().add(Data::ArenaChallenge{});
  EXPECT_EQ(requestWhenDue(), requests::arenaDuel(0));
  receiveRefusal(kOthersWereFaster);
  play(0.1f);
  EXPECT_EQ(nextRequest(), requests::idleBattle(1));
  receiveRefusal(kOthersWereFaster);
  play(1);
  EXPECT_EQ(nextRequest(), "") << "a refused idle battle isn't repeated before the next one is due";
}

TEST_F(BattleRequests, CountdownBeginsAnewIfTheRecordIsLostWithTheConnection) {
  requestWhenDue();
  reconnectLate();
  restartCountdown();  // the login reports that the battle has begun
  letRequestExpire();
  EXPECT_FALSE(g_pBattleLayer->isRequested());
}

// At each login, the server takes back an announced season duel, and returns the attempt.
TEST_F(BattleRequests, SeasonDuelsLeaveTheQueueAtTheLogin) {
  constexpr uint8_t kHeartbeat = 7;
  queue().add(seasonDuel());
  EXPECT_EQ(requestWhenDue(), requests::seasonDuel());
  reconnect();
  EXPECT_FALSE(queue().isDue<Data::SeasonDuel>()) << "the duel was already requested";
  receive(2, kHeartbeat);
  run(6);  // the tip disappears
  queue().add(seasonDuel());
  reconnect();
  EXPECT_TRUE(wasTipShown(texts::checkLastAction));
  EXPECT_FALSE(queue().isDue<Data::SeasonDuel>());
}

TEST_F(BattleRequests, LateSeasonDuelIsAgainstTheRightOpponent) {
  std::strcpy(Data::g_arena.RankPlayerInfo.name, "墨鸦");
  Data::g_arena.RankPlayerInfo.heroes[0].id = 2;
  std::strcpy(Data::g_arena.crossPlayerInfo.name, "蒙面人");
  Data::g_arena.crossPlayerInfo.heroes[0].id = 2;
  queue().add(seasonDuel());
  EXPECT_EQ(requestWhenDue(), requests::seasonDuel());
  letRequestExpire();
  fightBattle({.isDuel = true});
  EXPECT_TRUE(wasTipShown("蒙面人"));
  EXPECT_FALSE(queue().isDue<Data::SeasonDuel>()) << "the duel is over";
}

// If the record is lost, only the highest open chapter shows whether the player has beaten the boss.
TEST_F(BattleRequests, GuideContinuesAfterALostBossBattle) {
  constexpr uint16_t kFirstBossBeaten = 2010;
  for (const bool isBossBeaten : {false, true}) {
    g_player.highestOpenChapter = isBossBeaten ? 2 : 1;
    g_guide.GuideId = GuideStep::FirstBoss;
    setGuideBossUndecided(true);
    queue().add(Data::BossBattle{1});
    requestWhenDue();
    letRequestExpire();
    EXPECT_EQ(g_guide.GuideId, isBossBeaten ? kFirstBossBeaten : GuideStep::Armed);
    g_RemoveGrayLayer();
    fightBattle();
  }
  announceBattle();
  g_guide.GuideId = GuideStep::Armed;
  receiveRecord({.isBoss = true});
  finishBattle();
  EXPECT_EQ(g_guide.GuideId, kFirstBossBeaten) << "the record was only late";
  g_RemoveGrayLayer();
}

// --- The chapter of the idle battles ---

// The player may leave the game before the next battle begins.
TEST_F(BattleRequests, ChosenChapterIsSentBeforeTheNextBattle) {
  restartCountdown();
  play(1);
  NextBattle::chooseIdleChapter(2);
  tap("m_BtnFastFight");
  EXPECT_TRUE(wasTipShown(texts::noVictoryInChapter));
  EXPECT_EQ(nextRequest(), requests::idleBattle(2));
  receiveIdleChapter(2);
  run(2);
  tap("m_BtnFastFight");
  EXPECT_TRUE(find("mBtnBuy"));
}

TEST_F(BattleRequests, LastChosenChapterCounts) {
  restartCountdown();
  play(1);
  NextBattle::chooseIdleChapter(2);
  NextBattle::chooseIdleChapter(1);
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::idleBattle(2));
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::idleBattle(1)) << "the client doesn't wait for the first reply";
  receiveIdleChapter(2);
  receiveIdleChapter(1);
  EXPECT_EQ(NextBattle::nextTitle().chapter, 1);

  EXPECT_EQ(requestWhenDue(), requests::idleBattle(1));
  NextBattle::chooseIdleChapter(2);
  beginBattle();
  receiveIdleChapter(1);
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::idleBattle(2)) << "the player has chosen it before the battle began";
  receiveIdleChapter(2);

  GameNet::g_bReconnectBlag = true;
  NextBattle::chooseIdleChapter(3);
  waitForUpdate();
  reconnect();
  restartCountdown();
  receiveIdleChapter(3);  // belongs to the report about the player's absence
  receiveIdleChapter(2);
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::idleBattle(3)) << "the player has chosen it without a connection";
}

TEST_F(BattleRequests, ChosenChapterOutlastsTheCurrentBattle) {
  EXPECT_EQ(requestWhenDue(), requests::idleBattle(1));
  NextBattle::chooseIdleChapter(2);
  beginBattle();
  receiveIdleChapter(1);
  EXPECT_EQ(NextBattle::nextTitle().chapter, 2);
  finishBattle();
  EXPECT_EQ(requestWhenDue(), requests::idleBattle(2));
  beginBattle({.chapter = 2});
  receiveIdleChapter(3);
  EXPECT_EQ(NextBattle::nextTitle().chapter, 3) << "after a victory, the server can move the battles on";
}

TEST_F(BattleRequests, IdleBattlesMoveOnAfterAVictoryOverTheBoss) {
  restartCountdown();
  for (const uint16_t chapter : {2, 3}) {  // the idle battles are already in chapter 3 when the player chooses it
    NextBattle::chooseIdleChapter(chapter);
    receiveIdleChapter(chapter, 0);
    beginBattle({.isBoss = true, .chapter = chapter});
    receiveIdleChapter(chapter + 1, 0);
    EXPECT_EQ(NextBattle::nextTitle().chapter, chapter + 1);
    waitForUpdate();
    EXPECT_FALSE(find("m_pNextChallenge2")) << "the next chapter would reveal the result";
    finishBattle();
  }
  EXPECT_EQ(nextRequest(), requests::idleBattle(2));
  EXPECT_EQ(nextRequest(), requests::idleBattle(3)) << "the server moves nobody on who has chosen to stay";
}

// The server hasn't received the choice, and would move the battles to the next chapter.
TEST_F(BattleRequests, ChoiceToStayIsRepeatedIfABattleHasJustBegun) {
  EXPECT_EQ(requestWhenDue(), requests::idleBattle(1));
  NextBattle::chooseIdleChapter(1);
  beginBattle();
  receiveIdleChapter(2, 0);
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::idleBattle(1));
}

// These reports contain a chapter, too, but don't confirm the choice.
TEST_F(BattleRequests, ChoiceToStayIsRepeatedAfterReportsOfOtherBattles) {
  for (const bool areQuickBattles : {true, false}) {
    SCOPED_TRACE(areQuickBattles ? "quick battles" : "sweep");
    restartCountdown();
    play(1);
    NextBattle::chooseIdleChapter(1);
    EXPECT_EQ(nextRequest(), requests::idleBattle(1));
    if (areQuickBattles) {
      receive(8, BattleReply::SweepBegun, Body().u32(1).zeros(4));
    } else {
      GameNet::Send_Net_GS_BATTLE_SWEEP_END(kMission, 1);
      EXPECT_THAT(nextRequest(), testing::StartsWith("8/8"));
    }
    receiveIdleChapter(1);
    receive(8, BattleReply::Report, Body().zeros(34));
    receiveIdleChapter(1);
    waitForUpdate();
    EXPECT_EQ(nextRequest(), requests::idleBattle(1));
    receiveIdleChapter(1);
  }
}

TEST_F(BattleRequests, ChosenChapterIsRepeatedUntilTheServerAcceptsIt) {
  restartCountdown();
  play(1);
  const int interval = g_pBattleLayer->secondsUntilNextBattle();
  const auto skipToEndOfCountdown = [&] { g_player.lastPlaybackStart -= interval - 2; };
  skipToEndOfCountdown();
  NextBattle::chooseIdleChapter(2);
  EXPECT_EQ(nextRequest(), requests::idleBattle(2)) << "the player may leave the game before the next battle";
  receiveIdleChapter(2);

  beginBattle();
  skipToEndOfCountdown();
  NextBattle::chooseIdleChapter(3);
  waitForUpdate();
  EXPECT_EQ(nextRequest(), "") << "the request could start the next battle, which would end this one";
  restartCountdown();
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::idleBattle(3));
  receiveRefusal(kBattleTooEarly);
  finishBattle();
  EXPECT_EQ(nextRequest(), requests::idleBattle(3));
}

TEST_F(BattleRequests, BossBattleKeepsItsTitleWithoutAttemptsLeft) {
  NextBattle::chooseBoss(3);
  const std::string title = NextBattle::nextTitle().title;
  requestWhenDue();
  beginBattle({.isBoss = true, .chapter = 3});
  g_player.bossAttempts = 0;  // the server has already subtracted the attempt
  waitForUpdate();
  EXPECT_EQ(text("m_lbTitle"), title);
  EXPECT_TRUE(find("nodeBossTitle"));
}

// --- The boss hint ---

TEST_F(BattlePage, ShowsTheBossHintInAnEasyChapter) {
  EXPECT_FALSE(find("m_BtnTip"));
  receiveIdleChapter(1, 95);
  receiveIdleChapter(1, 95);
  Data::g_people.lastLevelReport.level = g_player.level;  // so that no report of a new level opens
  fightBattle();
  ASSERT_TRUE(find("m_BtnTip"));
  EXPECT_FALSE(find("m_BtnTip/glow")) << "no attempt is left";
  g_player.bossAttempts = 1;
  root()->updateScreens();
  EXPECT_TRUE(find("m_BtnTip/glow"));
  tap("m_BtnTip");
  EXPECT_EQ(shownPage(), Page::StoryMap);
}

TEST_F(BattlePage, BossHintNeedsAVictoryInTheSameChapter) {
  const auto showsHintAfterBattle = [](uint8_t stars) {
    fightBattle({.stars = stars});
    return find("m_BtnTip") != nullptr;
  };
  constexpr uint8_t kLost = 0, kWon = 3;
  receiveIdleChapter(2, 95);
  receiveIdleChapter(2, 95);
  EXPECT_FALSE(showsHintAfterBattle(kLost));
  EXPECT_TRUE(showsHintAfterBattle(kWon));
  EXPECT_TRUE(showsHintAfterBattle(kLost)) << "the player still wins nearly all battles";
  receiveIdleChapter(3, 50);
  EXPECT_FALSE(showsHintAfterBattle(kLost));
  EXPECT_FALSE(showsHintAfterBattle(kWon));
}

// --- Partners ---

TEST_F(BattlePage, PartnersMoveIntoTheLineupAndWithinIt) {
  g_player.openLineupSlots = 2;
  g_player.SetLevel(14);
  tap("m_BtnSelectOpen");
  EXPECT_TRUE(wasTipShown("15"));
  run(0.5f);
  EXPECT_EQ(find("m_pContainerLayer")->scaleX(), 0) << "the list of partners opens at level 15";

  g_player.SetLevel(20);
  tap("m_BtnSelectOpen");
  run(0.5f);
  EXPECT_EQ(find("m_pContainerLayer")->scaleX(), 1);

  const auto positionOf = [](uint64_t heroUid) { return g_player.GetHero(heroUid)->position; };
  receiveHeroMove(kReserve, 1, kPartner);
  EXPECT_EQ(positionOf(kPartner), 1);
  receiveHeroMove(kReserve, 1, kOtherPartner);
  EXPECT_EQ(positionOf(kPartner), kReserve) << "the other partner has taken his slot";
  EXPECT_EQ(g_player.GetHeroIDFromDisplayList(1), kOtherPartner);
  receiveHeroMove(1, 2, kOtherPartner);
  EXPECT_EQ(positionOf(kOtherPartner), 2);
  receiveHeroMove(0, 2, kLeadHero);
  EXPECT_EQ(positionOf(kOtherPartner), 0) << "the two heroes change places";
  EXPECT_EQ(positionOf(kLeadHero), 2);
  constexpr uint64_t kUnknownHero = 999;
  receiveHeroMove(kReserve, 1, kUnknownHero);
  EXPECT_FALSE(g_player.GetHeroFromDisplayList(1));
}

// After the first tap, another partner is under the finger.
TEST_F(BattlePage, RepeatedTapsSendOnlyOnePartnerIntoBattle) {
  g_player.openLineupSlots = 3;
  tap("m_BtnSelectOpen");
  run(1);
  constexpr engine::Point kSecondPartner{142, 140};
  tapAtOnce(kSecondPartner);
  ASSERT_TRUE(Data::isWaiting());
  run(0.5f);
  receiveHeroMove(kReserve, 1, kOtherPartner);
  run(0.1f);
  tapAtOnce(kSecondPartner);
  EXPECT_FALSE(Data::isWaiting());
  run(0.5f);
  tapAtOnce(kSecondPartner);
  EXPECT_TRUE(Data::isWaiting());
}

TEST_F(BattlePage, ShowsPartnersWhoWereUnlockedOnAnotherPage) {
  constexpr uint16_t kLockedPartner = 12;
  const std::string neededLevel = gameText(texts::levelNeeded, 20);
  auto hero = Data::CHero::CreateHero(kLockedPartner, kLockedPartner);
  hero->position = kReserve;
  g_player.Put(std::move(hero));
  g_player.SetLevel(19);
  root()->updateScreens();
  EXPECT_THAT(text("m_pContainerLayer"), testing::HasSubstr(neededLevel));

  Game::OpenInterface(Page::Hub);
  receiveLevel(20);
  Game::OpenInterface(Page::Battle);
  EXPECT_THAT(text("m_pContainerLayer"), testing::Not(testing::HasSubstr(neededLevel)));
}

TEST_F(BattlePage, GuideWaitsUntilThePlayerSendsAPartnerIntoBattle) {
  constexpr uint16_t kOpenPartnerList = 2102, kFieldPartner = 2103;
  constexpr engine::Point kFirstPicture{52, 230}, kSecondPicture{142, 230};
  g_player.openLineupSlots = 3;
  g_player.SetLevel(20);

  receiveHeroMove(kReserve, 1, kPartner);
  g_guide.GuideId = kOpenPartnerList;
  tap("m_BtnSelectOpen");
  EXPECT_EQ(g_guide.GuideId, kFieldPartner);
  g_RemoveGrayLayer();
  run(0.5f);
  tap(kSecondPicture);
  EXPECT_EQ(g_guide.GuideId, GuideStep::LastOfPartnerSequence);
  EXPECT_EQ(shownPage(), Page::Battle);
  g_RemoveGrayLayer();
  skipPendingReplies();

  receiveHeroMove(kReserve, 2, kOtherPartner);
  g_guide.GuideId = kOpenPartnerList;
  tap("m_BtnSelectOpen");
  EXPECT_EQ(g_guide.GuideId, GuideStep::LastOfPartnerSequence) << "no partner is left in the reserve";
  g_RemoveGrayLayer();
  run(0.5f);
  EXPECT_TRUE(find("m_BtnSelect")) << "the list has stayed open";

  g_guide.GuideId = kFieldPartner;
  tap(kFirstPicture);
  EXPECT_EQ(g_guide.GuideId, kFieldPartner) << "this partner is already in the lineup";
  EXPECT_EQ(shownPage(), Page::Heroes);
}

// --- Test servers ---

class BattlesWithTestServers : public GameTest {
 protected:
  // Creates an account and a role, and waits for the battle page.
  void enter(const std::string& misbehaviour) {
    startTestServers(misbehaviour);
    ASSERT_TRUE(appears("m_pBtnFastRegist"));
    tap("m_pBtnFastRegist");
    ASSERT_TRUE(appears("roleName"));
    EXPECT_TRUE(runUntil([] { return Data::g_Loading == Data::WaitPhase::None; }));
    tap("mBtnBuy");  // closes the message with the name of the new account
    type("roleName", "秋水");
    tap("m_pBtnEnter");
    ASSERT_TRUE(runUntil([] { return g_pBattleLayer != nullptr; }));
  }
  // Waits until a battle begins, and returns whether one does. Each battle has new enemies.
  static bool nextBattleBegins() {
    constexpr float kLongestWait = 60;
    const engine::Ref<engine::Node> formerEnemy(root()->find("enemy0"));
    const auto hasNewEnemy = [&] {
      const engine::Node* enemy = root()->find("enemy0");
      return enemy && enemy != formerEnemy.get();
    };
    return runUntil(hasNewEnemy, kLongestWait);
  }
};

TEST_F(BattlesWithTestServers, ContinueAfterAPauseAndOnOtherPages) {
  enter("short-packets");
  ASSERT_TRUE(nextBattleBegins());
  run(1);
  RunningGame::game().pause();
  RunningGame::game().resume();
  Game::OpenInterface(Page::Hub);
  EXPECT_TRUE(nextBattleBegins());
  EXPECT_TRUE(nextBattleBegins());
}

// The server closes the connection again and again, even within records.
TEST_F(BattlesWithTestServers, ContinueAfterALostConnection) {
  enter("short-packets,game:close=90");
  for (int battle = 0; battle < 4; ++battle) {
    ASSERT_TRUE(nextBattleBegins()) << "battle " << battle;
  }
}

}  // namespace
}  // namespace Halvorn
