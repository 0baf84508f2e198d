#include <cstring>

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
using testing::ElementsAre;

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
constexpr int32_t kMonsterLife = 50;
constexpr uint64_t kPileUid = 900;  // pile of iron sand

// Nodes of the battle page.
constexpr const char* kTitle = "m_lbTitle";
constexpr const char* kSkull = "nodeBossTitle";           // beside the title of a battle against a chapter's boss
constexpr const char* kNextBattle = "m_pNextChallenge2";  // announcement, visible only during a battle
constexpr const char* kCountdown = "m_pBmfTime";          // visible only between battles
constexpr const char* kBossHint = "m_BtnTip";
constexpr const char* kQuickBattles = "m_BtnFastFight";
constexpr const char* kOpenPartners = "m_BtnSelectOpen";
constexpr const char* kPartners = "m_pContainerLayer";

constexpr uint8_t kDefeat = 0, kVictory = 3;  // stars

// The record of a battle, or a part of it. The server sends a long record in several messages.
struct Record {
  uint8_t stars = kVictory;
  uint8_t rounds = 1;       // rounds in this message
  uint8_t totalRounds = 1;  // rounds in the whole record
  bool isFirstMessage = true;

  // The kind of battle.
  bool isDuel = false;
  uint8_t kind = Data::PVE_STORY;  // ignored for duels and bosses
  bool isBoss = false;             // whether the opponent is a chapter's boss
  uint16_t chapter = 1;
};

// The battle page without a server. The test passes messages to the client, and lets time pass with `play`.
class BattlePage : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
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

  // Simulates the server's message about the chapter of the idle battles. The player wins `winRate` percent of them.
  static void receiveIdleChapter(uint16_t chapter, uint16_t winRate = 50) {
    receive(2, PlayerReply::IdleChapter, idleChapter(chapter, winRate));
  }
  static constexpr uint16_t kNeverWon = 0;  // win rate
  static void receiveIdleChapterWithChest(uint16_t chapter, const Body& chest) {
    receive(2, PlayerReply::IdleChapter, idleChapter(chapter, 50).u16(1).raw(chest.bytes()));
  }
  // Simulates the same message about a chapter in which the player wins nearly all battles, so that the boss hint can
  // appear. The message arrives twice, because the boss hint depends on the former statistics, not on the newest ones.
  static void receiveEasyChapter(uint16_t chapter) {
    receiveIdleChapter(chapter, 95);
    receiveIdleChapter(chapter, 95);
  }
  static void receiveRefusal(int32_t reason) { receive(2, PlayerReply::Refusal, Body().i32(reason)); }
  static void receiveLevel(int level) {
    constexpr uint8_t kLevel = 5;  // says which values follow
    receive(2, PlayerReply::NewValues, Body().u8(kLevel).zeros(4).u16(static_cast<uint16_t>(level)).zeros(5));
  }
  struct Counters {
    int32_t bossAttempts = 0;       // left today
    uint8_t quickBattlesToday = 0;  // number of starts, not of battles
  };
  static void receiveCounters(const Counters& counters) {
    constexpr uint8_t kPointsAndCounters = 4;  // says which values follow
    Body values;
    values.u8(kPointsAndCounters).zeros(20).i32(counters.bossAttempts).u8(counters.quickBattlesToday).zeros(11);
    receive(2, PlayerReply::NewValues, values);
  }
  // Simulates the server's message about the drops of a battle: pieces of iron sand.
  static void receiveIronSand(uint32_t count) {
    receive(2, PlayerReply::Drops, itemDrops({itemDrop(kIronSand, count, kPileUid)}));
  }
  // Simulates the server's reward for a stage of a noble house: silver and one piece of iron sand.
  static void receiveStageReward() { receive(8, BattleReply::StageReward, stageReward(kPileUid, 70)); }
  // Simulates the server's message about the player's progress in the noble houses. Bit n of the mask `stagesDoneToday`
  // stands for stage n + 1.
  static void receiveNobleProgress(uint16_t highestOpenStage, uint64_t stagesDoneToday) {
    receive(2, PlayerReply::NobleProgress, Body().u16(highestOpenStage).u64(stagesDoneToday));
  }
  struct HeroMove {
    uint64_t hero;     // unique id
    int16_t from, to;  // slots of the lineup, or kReserve
  };
  static void receiveHeroMove(const HeroMove& move) {
    constexpr uint8_t kHeroMoved = 2;
    receive(5, kHeroMoved, Body().i16(move.from).i16(move.to).u64(move.hero));
  }
  // Simulates the server's report about a sweep or quick battles.
  static void receiveReport() { receive(8, BattleReply::Report, bodyOf(SweepReport{})); }

  // Signs in again after a lost connection.
  static void reconnect() {
    loseConnection();
    GameNet::_SSCPlayerData player{};
    player.level = 20;
    receive(2, PlayerReply::Player, Body().raw(peer::bytesOf(player)));
  }
  static void loseConnection() { GameNet::g_bReconnectBlag = true; }

  // Simulates the server's announcement of a battle between the lead hero and one monster.
  static void announceBattle() {
    constexpr uint8_t kUnits = 2;
    constexpr int32_t kHeroLife = 100;
    constexpr size_t kGains = 8;  // bytes for the life and the energy that a unit gains each round
    Body units;
    units.u8(kUnits).u16(kLeadHero).i32(kHeroLife).zeros(kGains).u16(kMonster).i32(kMonsterLife).zeros(kGains);
    receive(8, BattleReply::Announcement, units);
  }
  // Simulates the server's record of a battle, or a part of it. In each round, the lead hero attacks the monster.
  static void receiveRecord(const Record& record) {
    constexpr uint8_t kActions = 1, kTargets = 1, kNoFlags = 0;
    constexpr uint8_t kLeadHeroSlot = 0, kMonsterSlot = 8, kBossSlot = 13;
    constexpr size_t kSkillAndLifeChange = 6, kStates = 64;  // bytes
    Body body;
    body.u8(record.isFirstMessage).u8(record.rounds).u8(record.stars).u8(record.totalRounds);
    if (record.isFirstMessage) body.raw(kindOfBattle(record).bytes());
    for (int round = 0; round < record.rounds; ++round) {
      body.u8(kActions).u8(kLeadHeroSlot).zeros(kSkillAndLifeChange).u8(kTargets).zeros(kStates);
      body.u8(record.isBoss ? kBossSlot : kMonsterSlot).u8(kNoFlags).i32(-kMonsterLife);
    }
    receive(8, BattleReply::Record, body);
  }
  // Returns the part of a record that says what kind of battle it was.
  static Body kindOfBattle(const Record& record) {
    constexpr uint8_t kDuel = 2;
    if (record.isDuel) return Body().u8(kDuel).zeros(20);
    const uint8_t kind = record.isBoss ? uint8_t{Data::PVE_STORY_BOSS} : record.kind;
    return originOf({.kind = kind, .chapter = record.chapter, .mission = kMission, .isBoss = record.isBoss});
  }
  // Begins the playback of a battle.
  static void beginBattle(const Record& record = {}) {
    announceBattle();
    receiveRecord(record);
  }

  // --- The course of the battles ---

  // Runs the game for this time. Unlike `run`, also continues the battles.
  static void runBattles(float seconds) {
    for (float passed = 0; passed < seconds; passed += 0.05f) {
      g_pBattleLayer->updateBattle(0.05f);
      engine::director().stepWithoutDrawing(0.05f);
    }
  }
  // Plays long enough for the battle to end, but not so long that wasTipShown would ignore the tip about its result.
  static void finishBattle() { runBattles(8); }
  static void fightBattle(const Record& record = {}) {
    beginBattle(record);
    finishBattle();
  }
  // The page updates its titles and the countdown once a second.
  static void waitForUpdate() { runBattles(1.1f); }

  static Data::BattleQueue& queue() { return Data::g_battle.queue; }

  // Sets the opponent of the next duel in the arena, as the server's announcement does.
  static void setArenaOpponent(const char* name) {
    GameNet::_t_SRankInfo& opponent = Data::g_arena.RankPlayerInfo;
    opponent.roleId = 7;
    opponent.heroes[0].id = 2;
    std::strcpy(opponent.name, name);
  }

  // --- What the player has and sees ---

  static void give(uint16_t itemId, uint32_t count) {
    g_player.UpdatePlayerItemInfo(itemId, itemId, ThingKind::Item, count);
  }
  static std::string log() { return text("m_ContentLayer"); }
  static bool logContains(const std::string& part) { return log().find(part) != std::string::npos; }
  static bool logContainsAtMostOnce(const std::string& part) { return log().find(part) == log().rfind(part); }
  // Returns whether the log lists a dropped item with this count, which follows the item's name in brackets.
  static bool logContainsDrop(int count) { return logContains(formatText("]%d个", count)); }

  static bool glows(const std::string& button) { return find(button + "/glow") != nullptr; }
  static void closeGuideMask() { g_RemoveGrayLayer(); }
};

TEST_F(BattlePage, TeamIsShownBeforeTheFirstBattleAndFollowsTheLineup) {
  const engine::Ref<engine::Node> leadHero(find("hero0"));
  ASSERT_TRUE(leadHero);
  EXPECT_FALSE(find("enemy0")) << "no battle has begun";
  g_pBattleLayer->updateLayer();
  EXPECT_EQ(find("hero0"), leadHero.get()) << "a refresh doesn't replace heroes who are already shown";

  receiveHeroMove({.hero = kPartner, .from = kReserve, .to = 1});
  g_pBattleLayer->updateLayer();
  EXPECT_TRUE(find("hero1")) << "the partner has joined the lineup";
}

TEST_F(BattlePage, CountdownFollowsTheServersClock) {
  constexpr int kInterval = 20;  // seconds between the beginnings of two battles
  constexpr int kDeviceTime = 5000;
  constexpr int32_t kClockOffset = 1'000'000;  // from the device's clock to the server's
  constexpr int32_t kServerTime = kDeviceTime + kClockOffset, kFarFuture = 2'000'000;
  // The last line of the log shows the countdown in brackets.
  const auto logAfterUpdate = [] {
    waitForUpdate();
    return log();
  };
  const auto endsWithCountdown = [](int seconds) { return testing::EndsWith(formatText("(%d)", seconds)); };

  // The last battle began five seconds ago.
  engine::setClock(kDeviceTime);
  g_player.clockOffset = kClockOffset;
  g_player.lastPlaybackStart = kServerTime - 5;
  EXPECT_THAT(logAfterUpdate(), endsWithCountdown(kInterval - 5));

  // According to the server, the last battle begins in the future. The client then counts from the present time.
  g_player.lastPlaybackStart = kFarFuture;
  EXPECT_THAT(logAfterUpdate(), endsWithCountdown(kInterval)) << "the player never waits for longer than the interval";
  engine::setClock(kDeviceTime + 7);
  EXPECT_THAT(logAfterUpdate(), endsWithCountdown(kInterval - 7));

  // The page is refreshed a second later, before the next update of the countdown.
  engine::setClock(kDeviceTime + 8);
  g_pBattleLayer->updateLayer();
  EXPECT_EQ(engine::seenText(*find(kCountdown)), std::to_string(kInterval - 7))
      << "a refresh must not change this number earlier than the one in the log";
  engine::releaseClock();
}

// When the client requests a battle, the wait overlay stays open for at least a second, in which the stage loads.
TEST_F(BattlePage, WaitOverlayClosesSoonAfterTheAnnouncement) {
  NextBattle::request();
  announceBattle();

  // The player sends another request, and gets the reply at once.
  Data::g_Loading = Data::WaitPhase::ReplyHandled;
  Data::g_Allsec = 0;  // seconds since the request
  run(0.4f);
  EXPECT_TRUE(isWaitOver()) << "the stage has already loaded, so this wait needn't last for a second";
}

TEST_F(BattlePage, LogoutRemovesThePageAndTheBars) {
  const char* const tabOfBottomBar = "m_pBtnHome";
  const char* const battlefield = "m_FightLayer";
  Game::OpenInterface(Page::Hub);
  Game::OpenInterface(Page::Battle);
  EXPECT_TRUE(find(tabOfBottomBar));
  receiveRefusal(kLoggedInElsewhere);  // logs the player out
  run(0.1f);
  EXPECT_FALSE(find(tabOfBottomBar));
  EXPECT_FALSE(find(battlefield));
  run(3);  // the game must not crash
}

TEST_F(BattlePage, PlayerGetsTheDropsAtTheEndOfTheBattle) {
  announceBattle();
  receiveIronSand(3);
  receiveRecord({});
  EXPECT_TRUE(find("enemy0")) << "the battle has begun";
  EXPECT_FALSE(find("hero1")) << "the lead hero fights alone";
  EXPECT_EQ(g_player.CountOf(kIronSand), 0u) << "the battle isn't over yet";

  finishBattle();
  EXPECT_EQ(g_player.CountOf(kIronSand), 3u);
  EXPECT_THAT(log(), testing::HasSubstr(GameString(texts::won)));
  EXPECT_TRUE(logContainsDrop(3));
  EXPECT_TRUE(find(kCountdown)) << "the countdown to the next battle has begun";
}

TEST_F(BattlePage, NobleHouseProgressAndRewardAppearOnlyAfterTheBattle) {
  int16_t& storedProgress = Data::g_campaign.iTempMingmenMaxID;  // waits for the end of the battle
  constexpr int16_t kNothingStored = -1;
  constexpr uint64_t kFirstStageDone = 1;
  for (const bool isWon : {false, true}) {
    SCOPED_TRACE(isWon ? "victory" : "defeat");
    const uint16_t highestOpenStage = isWon ? 4 : 3;
    beginBattle({.stars = isWon ? kVictory : kDefeat, .kind = Data::PVE_NOBLE_HOUSE});
    storedProgress = kNothingStored;  // after a login, this is 0, and the client applies the next progress at once
    if (isWon) receiveStageReward();
    receiveNobleProgress(highestOpenStage, kFirstStageDone);
    EXPECT_NE(g_player.highestOpenNobleStage, highestOpenStage) << "the progress would reveal the result";

    finishBattle();
    EXPECT_EQ(g_player.highestOpenNobleStage, highestOpenStage);
    EXPECT_EQ(storedProgress, kNothingStored) << "the progress needn't wait any longer";
    EXPECT_EQ(logContainsDrop(1), isWon) << "only a victory brings the reward, which has one item";
  }
}

// During a battle, the player can get the report of a sweep. The log must then list only the rewards of the battle.
TEST_F(BattlePage, LogOfABattleOmitsTheDropsOfASweep) {
  constexpr int kItemsForStage = 1, kItemsOfReport = 5;
  beginBattle({.kind = Data::PVE_NOBLE_HOUSE});
  receiveStageReward();
  receiveIronSand(kItemsOfReport);
  receiveReport();
  finishBattle();
  EXPECT_TRUE(logContainsDrop(kItemsForStage));
  EXPECT_FALSE(logContainsDrop(kItemsOfReport));
}

TEST_F(BattlePage, ReportOfASweepDoesntReplaceTheChestOfABattle) {
  give(kCopperKey, 2);
  beginBattle();
  receiveIdleChapterWithChest(1, chestWithIngots(kWoodenChest, 70));

  // The server sends the chapter of the reported battles before the report, and that of the idle battles after it.
  receiveIdleChapter(2, 100);
  receiveReport();
  receiveIdleChapter(1);
  finishBattle();
  EXPECT_THAT(log(), testing::HasSubstr("*70")) << "the ingots from the chest belong to this battle";
  EXPECT_EQ(g_player.CountOf(kCopperKey), 1u) << "the chest has used up a key";
}

// The server uses up the key at once. But the client receives the key only at the end of the battle, and must then
// leave it out.
TEST_F(BattlePage, ChestsUseUpKeysFromTheSameBattle) {
  constexpr uint64_t kChestsUid = 901, kKeysUid = 902;
  g_player.AddToPile(kChestsUid, kWoodenChest, 1);

  // The battle brings a chest and its key.
  announceBattle();
  const Body foundKey = itemDrop(kCopperKey, 1, kKeysUid);
  receive(2, PlayerReply::Drops, itemDrops({foundKey, itemDrop(kIronSand, 1, kPileUid)}));
  receiveRecord({});
  receiveIdleChapterWithChest(1, chestWithItem(kWoodenChest, kIronSand, 1));
  EXPECT_FALSE(g_player.GetItemById(kCopperKey)) << "the drops must wait for the battle's end";
  finishBattle();
  EXPECT_FALSE(g_player.GetItemById(kCopperKey)) << "the chest has used up the key from this battle";
  const std::string item = tables().itemBaseDataList.GetItemBaseByID(kIronSand)->name;
  EXPECT_TRUE(logContainsAtMostOnce(item)) << "only the line about the chest mentions its content";

  // The next battle brings only a key. Before its end, the player opens the chest that was in his bag.
  announceBattle();
  receive(2, PlayerReply::Drops, itemDrops({foundKey}));
  receiveRecord({});
  constexpr uint16_t kChestsLeft = 0;
  constexpr uint8_t kNoContents = 0;
  receive(2, PlayerReply::ItemUsed, Body().u64(kChestsUid).u16(kChestsLeft).zeros(2).u8(kNoContents));
  GameNet::requestItemUse(kPileUid, 1);  // the client must still remember the used key after this request
  finishBattle();
  EXPECT_FALSE(g_player.GetItemById(kCopperKey)) << "the chest from the bag has used up the key from this battle";
}

TEST_F(BattlePage, FullBagCausesAWarningAfterABattle) {
  constexpr uint16_t kPiece = 101;
  constexpr uint64_t kFirstUid = 5000;
  fightBattle();
  EXPECT_FALSE(logContains(GameString(texts::bagFull))) << "the bag has room";

  // Fills the bag.
  for (uint64_t i = 0; i < Data::equipmentCapacity(); ++i) {
    g_player.Put(Data::CEquip::CreateEquip(kPiece, kFirstUid + i));
  }
  fightBattle();
  EXPECT_TRUE(logContains(GameString(texts::bagFull)));
}

TEST_F(BattlePage, NobleStagesReopenAtMidnightEvenDuringAnIdleBattle) {
  constexpr uint16_t kHighestOpenStage = 5;
  constexpr uint64_t kNoStage = 0, kFirstStage = 1;  // masks of the stages that are done today
  receiveNobleProgress(kHighestOpenStage, kFirstStage);
  EXPECT_EQ(g_player.nobleStagesDoneToday, kFirstStage);
  beginBattle();
  receiveNobleProgress(kHighestOpenStage, kNoStage);  // a new day has begun
  EXPECT_EQ(g_player.nobleStagesDoneToday, kNoStage) << "only battles against noble houses delay the progress";
}

TEST_F(BattlePage, SweepOfANobleStageWithdrawsTheQueuedBattleThere) {
  NextBattle::chooseNobleHouse(3);
  receive(8, BattleReply::NobleSweep, nobleSweep(2));
  EXPECT_TRUE(queue().isWaiting<Data::NobleHouseBattle>()) << "the sweep was in another stage";
  receive(8, BattleReply::NobleSweep, nobleSweep(3));
  EXPECT_FALSE(queue().isWaiting<Data::NobleHouseBattle>()) << "the sweep has closed this stage until tomorrow";
}

TEST_F(BattlePage, NobleHouseIsQueuedOnlyOnce) {
  const auto challengeNobleHouse = [] {
    Game::OpenInterface(Page::NobleHouse);
    tap("m_btn_Battle");
    EXPECT_EQ(shownPage(), Page::Battle);
  };
  challengeNobleHouse();
  EXPECT_FALSE(wasTipShown(texts::battleAlreadyQueued));
  challengeNobleHouse();
  EXPECT_TRUE(wasTipShown(texts::battleAlreadyQueued));
  EXPECT_EQ(queue().countWaiting<Data::NobleHouseBattle>(), 1);
}

TEST_F(BattlePage, LogShowsTheLeadHerosExperienceBonus) {
  const auto* mission = tables().missionBaseDataList.GetMissionBaseByID(kMission);
  g_player.FindLeadHero()->properties[Data::PROPERTY_MORE_EXPERIENCE] = 0.5f;  // adds a half
  fightBattle();
  // The bonus follows in brackets, such as "100(+50)".
  EXPECT_THAT(log(), testing::HasSubstr(formatText("%d(+%d)", mission->experience, mission->experience / 2)));
  EXPECT_FALSE(logContains(formatText("%d(", mission->silver))) << "there is no bonus for silver";
}

TEST_F(BattlePage, TitleStaysThatOfTheCurrentBattleWhenAnotherIsChosen) {
  beginBattle();
  const std::string titleOfCurrentBattle = text(kTitle);
  receiveIdleChapter(2);  // the victory opens this chapter
  waitForUpdate();
  EXPECT_FALSE(find(kNextBattle)) << "the next chapter would reveal the result";

  NextBattle::chooseIdleChapter(2);
  waitForUpdate();
  EXPECT_EQ(text(kTitle), titleOfCurrentBattle);
  EXPECT_EQ(text(kNextBattle), NextBattle::nextTitle().line);
  finishBattle();
  EXPECT_EQ(text(kTitle), NextBattle::nextTitle().title) << "the battle is over";
}

TEST_F(BattlePage, PageOpensWithTheTitleOfTheChosenBattle) {
  fightBattle();
  Game::OpenInterface(Page::NobleHouse);
  NextBattle::chooseNobleHouse(1);
  Game::OpenInterface(Page::Battle);
  EXPECT_EQ(text(kTitle), NextBattle::nextTitle().title) << "the page must not wait for its next update";
}

TEST_F(BattlePage, DungeonBattleHasTheNameOfItsMission) {
  beginBattle({.kind = Data::PVE_RUSH_RIVER});
  EXPECT_EQ(text(kTitle), tables().missionBaseDataList.GetMissionBaseByID(kMission)->name);
  EXPECT_FALSE(find("nodeLevels")) << "only chapters are meant for players of certain levels";
}

TEST_F(BattlePage, ResultOfADuelIsShownOnOtherPages) {
  setArenaOpponent("墨鸦");
  Game::OpenInterface(Page::Hub);
  beginBattle({.stars = kDefeat, .isDuel = true});
  runBattles(1);
  EXPECT_FALSE(wasTipShown("墨鸦")) << "the duel has only begun";
  finishBattle();
  EXPECT_TRUE(wasTipShown(GameString(texts::lost) + std::string("：墨鸦")));
  EXPECT_EQ(shownPage(), Page::Hub);
}

TEST_F(BattlePage, LogShowsTheScoreAndThePointsOfASeasonDuel) {
  constexpr int kScore = 3, kScoreForVictory = 25;  // in group 1
  Data::g_arena.PVPInfo.group = 1;
  Data::g_arena.PVPInfo.score = kScore;
  const auto fightDuel = [](uint8_t stars) {
    Data::g_battle.mPVPBattleType = Data::BattleState::BetweenServers;
    fightBattle({.stars = stars, .isDuel = true});
  };
  fightDuel(kVictory);
  EXPECT_THAT(log(), testing::HasSubstr(formatText("%s*%d", GameString(texts::scoreGained), kScoreForVictory)));
  fightDuel(kDefeat);
  EXPECT_THAT(log(), testing::HasSubstr(formatText("%s*%d", GameString(texts::scoreLost), kScore)))
      << "the player loses his whole score, because it can't fall below 0";
  EXPECT_TRUE(logContainsAtMostOnce(GameString(texts::seasonPoints))) << "only the victory brings points";
}

TEST_F(BattlePage, NewLevelAppearsOnlyAfterTheBattle) {
  const char* const levelUpFlash = "m_lbLevelUp";
  const char* const levelInReport = "m_pLevel";
  const uint16_t level = g_player.level;
  Data::g_people.lastLevelReport.level = level;  // so that only the new level is reported
  beginBattle();
  receiveLevel(level + 1);
  runBattles(2);
  EXPECT_FALSE(find(levelUpFlash)) << "the new level would reveal the result";
  runBattles(7);  // the battle ends, and the report of the new level opens
  saveGalleryPicture("level_report_after_battle.png");
  EXPECT_FALSE(find(levelUpFlash)) << "the report already shows the new level";
  EXPECT_EQ(text(levelInReport), std::to_string(level + 1));
}

TEST_F(BattlePage, LevelReportWaitsUntilNoChosenBattleIsQueued) {
  const char* report = "m_pShengJiTitle";
  Data::g_people.lastLevelReport.level = static_cast<uint16_t>(g_player.level - 1);  // a report is due
  queue().add(Data::BossBattle{1});
  fightBattle();
  EXPECT_FALSE(find(report)) << "the player wants to see the battle that he has chosen";
  queue().withdraw<Data::BossBattle>();
  fightBattle();
  EXPECT_TRUE(find(report)) << "no chosen battle is left";
}

// A clearance task asks the player to reach a chapter. Any victory can do this, not only one against a boss.
TEST_F(BattlePage, ClearanceTaskIsReachedOnlyAfterTheBattle) {
  constexpr uint8_t kTaskReached = 3, kClearance = 11;
  constexpr uint16_t kChapter = 2;
  beginBattle();
  receive(14, kTaskReached, Body().u8(kClearance).u16(kChapter));
  EXPECT_EQ(g_player.clearanceReached, 0) << "the task would reveal the result";
  finishBattle();
  EXPECT_EQ(g_player.clearanceReached, kChapter);
}

TEST_F(BattlePage, QuickBattlesGlowWhileTheyAreFree) {
  EXPECT_TRUE(glows(kQuickBattles));
  receiveCounters({.quickBattlesToday = 1});
  EXPECT_FALSE(glows(kQuickBattles)) << "only the first quick battles of a day are free";

  // The confirmation box offers the second quick battles of the day.
  tap(kQuickBattles);
  constexpr int kSecondToday = 2, kIngots = 20, kVipLevel = 0, kTimesLeft = 1, kFreeTimesLeft = 0;
  EXPECT_EQ(text(kQuestion),
            gameText(texts::quickBattlePrice, kSecondToday, kIngots, kVipLevel, kTimesLeft, kFreeTimesLeft));
  tap(kNoButton);

  receiveCounters({.quickBattlesToday = 0});
  EXPECT_TRUE(glows(kQuickBattles)) << "a new day has begun";
}

TEST_F(BattlePage, QuickBattlesNeedAVictoryInTheChapter) {
  tap(kQuickBattles);                // opens a confirmation box
  receiveIdleChapter(2, kNeverWon);  // the idle battles move on before the player answers the question
  tap(kYesButton);
  EXPECT_TRUE(wasTipShown(texts::noVictoryInChapter));
  EXPECT_FALSE(glows(kQuickBattles)) << "the button glows only if quick battles are possible";
}

// The number of drops in each battle is another power of ten, so that the sum shows which battles have brought theirs.
TEST_F(BattlePage, DropsAreNeverLost) {
  const auto beginWithIronSand = [](uint32_t count, const Record& record) {
    announceBattle();
    receiveIronSand(count);
    receiveRecord(record);
  };
  beginWithIronSand(1, {.stars = kDefeat});
  finishBattle();
  EXPECT_EQ(g_player.CountOf(kIronSand), 1u) << "a defeat brings its drops, too";

  beginWithIronSand(10, {});
  runBattles(1);
  beginWithIronSand(100, {});
  EXPECT_EQ(g_player.CountOf(kIronSand), 11u) << "the third record ends the second battle, which brings its drops";
  finishBattle();
  EXPECT_EQ(g_player.CountOf(kIronSand), 111u);

  beginWithIronSand(1000, {.totalRounds = 2});  // the second round never arrives
  finishBattle();
  beginWithIronSand(10000, {});
  EXPECT_EQ(g_player.CountOf(kIronSand), 1111u) << "the next record also brings the drops of the incomplete one";
  finishBattle();
  EXPECT_EQ(g_player.CountOf(kIronSand), 11111u);

  announceBattle();
  reconnect();
  receiveIronSand(100000);
  EXPECT_EQ(g_player.CountOf(kIronSand), 111111u)
      << "the record was lost with the connection, so the drops don't wait for it";
}

TEST_F(BattlePage, RecordIsPlayedOnceAllItsMessagesHaveArrived) {
  receiveRecord({.isFirstMessage = false});
  EXPECT_FALSE(find("enemy0")) << "the beginning of the record is missing";

  // A record of three rounds arrives in three messages.
  const Record firstPart = {.rounds = 1, .totalRounds = 3};
  const Record nextPart = {.rounds = 1, .totalRounds = 3, .isFirstMessage = false};
  announceBattle();
  receiveRecord(firstPart);
  receiveRecord(nextPart);
  EXPECT_FALSE(find("enemy0")) << "the last round is missing";
  receiveRecord(nextPart);
  EXPECT_TRUE(find("enemy0")) << "the record is complete";
}

TEST_F(BattlePage, BossStandsInTheMiddleOfHisSide) {
  constexpr engine::Point kMiddleOfTheRightSide{378, 326};
  const char* const boss = "enemy5";  // the bosses of chapters have this slot
  beginBattle({.isBoss = true});
  ASSERT_TRUE(find(boss));
  EXPECT_EQ(find(boss)->position(), kMiddleOfTheRightSide);
}

TEST_F(BattlePage, BattleAgainstABossCostsAnAttempt) {
  g_player.bossAttempts = 1;
  queue().add(Data::BossBattle{1});
  queue().startNext();
  fightBattle({.isBoss = true});
  EXPECT_EQ(g_player.bossAttempts, 0);
  EXPECT_FALSE(queue().isFighting<Data::BossBattle>()) << "the battle is over";

  fightBattle({.isBoss = true});
  EXPECT_EQ(g_player.bossAttempts, 0) << "the number never becomes negative";
}

TEST_F(BattlePage, BossAttemptIsNotSubtractedTwice) {
  Data::setBossAttempts(3);
  beginBattle({.isBoss = true});
  EXPECT_EQ(g_player.bossAttempts, 3) << "a lower number would reveal the result";
  receiveCounters({.bossAttempts = 2});
  finishBattle();
  EXPECT_EQ(g_player.bossAttempts, 2) << "the server's number already includes this battle";
}

// --- Requests ---

// Requests in the form in which Server::request returns them: "main id/sub id body".
namespace requests {
constexpr const char* kArenaDuel = "10/4 ";
constexpr const char* kSeasonDuel = "2/84 ";
constexpr const char* kRobbery = "25/6 ";
constexpr const char* kEndOfSweep = "8/8 ";

std::string battleInChapter(uint16_t chapter, bool isBoss) {
  return "8/1 " + Body().u16(chapter).u16(isBoss).zeros(2).bytes();
}
std::string idleBattle(uint16_t chapter) { return battleInChapter(chapter, false); }
std::string bossBattle(uint16_t chapter) { return battleInChapter(chapter, true); }
std::string arenaDuel(uint32_t opponentId) { return kArenaDuel + Body().u32(opponentId).bytes(); }
std::string seasonDuel() {
  constexpr uint8_t kFight = 1;
  return kSeasonDuel + Body().u8(kFight).bytes();
}
std::string robbery(uint32_t escortId) { return kRobbery + Body().u32(escortId).bytes(); }

// These functions return the beginning of a request. The last bytes contain a number, such as the id of a mission, that
// the servers ignore.
constexpr uint16_t kNoSweep = 0;
std::string nobleHouse(uint16_t stage) { return "8/14 " + Body().u16(stage).u16(kNoSweep).bytes(); }
std::string reincarnation(uint16_t stage) { return "8/20 " + Body().u16(stage).u16(kNoSweep).bytes(); }
std::string firstStageOfTrial(int chapter) {
  constexpr int kStagesPerChapter = 5;
  const auto stage = static_cast<uint16_t>(kStagesPerChapter * (chapter - 1) + 1);
  return "8/17 " + Body().u16(stage).u16(kNoSweep).bytes();
}
}  // namespace requests

// The battle page with a server. The test reads the client's requests, and passes replies to the client.
class BattleRequests : public BattlePage {
 protected:
  void SetUp() override {
    BattlePage::SetUp();
    connectTo(server_);
    g_player.bossAttempts = 1;
  }

  // Returns the next request for a battle or a sweep, and skips all others. Returns "" if none arrives in time.
  std::string nextBattleRequest() {
    const auto isForBattle = [](const std::string& request) {
      return request.starts_with("8/") || request.starts_with(requests::kSeasonDuel) ||
             request.starts_with(requests::kArenaDuel) || request.starts_with(requests::kRobbery);
    };
    std::string request = server_.request();
    while (!request.empty() && !isForBattle(request)) {
      request = server_.request();
    }
    return request;
  }
  // Lets the countdown end, so that the client requests the next battle. Returns this request.
  std::string requestAfterCountdown() {
    endCountdown();
    waitForUpdate();
    return nextBattleRequest();
  }
  // Lets the next battle become due, as if the last one had begun long ago.
  static void endCountdown() { g_player.lastPlaybackStart = 0; }
  // Begins the countdown anew, as if a battle had just begun. The client replaces a time in the future by the present
  // time.
  static void restartCountdown() { g_player.lastPlaybackStart = INT32_MAX; }
  static void playFirstSecondOfCountdown() {
    restartCountdown();
    runBattles(1);
  }
  // Waits until the client gives up the battle that it has requested, because no record has arrived.
  static void letRequestExpire() { runBattles(5.2f); }

  // Loses the connection, and signs in again some time later. In between, the client requests the next battle in vain.
  static void reconnectLate() {
    loseConnection();
    runBattles(kSecondsWithoutConnection);
    reconnect();
  }
  static constexpr float kSecondsWithoutConnection = 12;  // longer than letRequestExpire

  static constexpr const char* kSeasonOpponent = "蒙面人";
  static Data::SeasonDuel seasonDuel() { return {.opponent = kSeasonOpponent}; }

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
  const auto bossTitle = [](uint32_t kindText) { return GameString(kindText) + std::string("BOSS"); };
  const struct {
    Data::Challenge battle;
    std::string title, opponent, request;
  } cases[] = {
      {challenge, GameString(texts::arena), "墨鸦", requests::arenaDuel(7)},
      {seasonDuel(), GameString(texts::seasonDuel), kSeasonOpponent, requests::seasonDuel()},
      {robbery, "劫镖战斗", "镖主", requests::robbery(9)},
      {Data::BossBattle{1}, chapter, "BOSS", requests::bossBattle(1)},
      {Data::TrialBattle{.chapter = 1}, bossTitle(texts::venture), "", requests::firstStageOfTrial(1)},
      {Data::HeartDemonBattle{{.chapter = 4}}, bossTitle(texts::heartDemons), "", requests::firstStageOfTrial(4)},
      {Data::ReincarnationBattle{1}, GameString(texts::reincarnation), "", requests::reincarnation(1)},
      {Data::NobleHouseBattle{1}, bossTitle(texts::nobleHouse), "", requests::nobleHouse(1)},
  };
  for (const auto& each : cases) {
    queue().add(each.battle);
  }
  size_t battlesLeft = std::size(cases);
  for (const auto& each : cases) {
    SCOPED_TRACE(each.title);
    EXPECT_THAT(NextBattle::nextTitle().line, testing::HasSubstr(each.opponent));
    EXPECT_THAT(requestAfterCountdown(), testing::StartsWith(each.request));
    beginBattle();
    EXPECT_EQ(text(kTitle), each.title);
    waitForUpdate();
    --battlesLeft;
    if (battlesLeft > 0) {
      const NextBattle::Title next = NextBattle::nextTitle();
      EXPECT_EQ(text(kNextBattle), next.shortLine.empty() ? next.line : next.shortLine);
    } else {
      EXPECT_FALSE(find(kNextBattle)) << "idle battles aren't announced";
    }
    finishBattle();
  }
  EXPECT_EQ(text(kTitle), chapter);
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(1));
}

TEST_F(BattleRequests, IdleBattleReplacesABattleThatNeverBegins) {
  queue().add(Data::BossBattle{1});
  requestAfterCountdown();
  EXPECT_TRUE(queue().isFighting<Data::BossBattle>());
  letRequestExpire();
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(1));
  EXPECT_FALSE(queue().isDue<Data::BossBattle>()) << "the client has given up the battle, and must not repeat it";
}

TEST_F(BattleRequests, IdleBattlesStayInTheirChapterWhenABossIsChosen) {
  NextBattle::chooseBoss(3);
  tap(kQuickBattles);
  EXPECT_TRUE(find(kYesButton)) << "quick battles are possible, because the idle battles are still in chapter 1";
  root()->ClosePopups();

  EXPECT_EQ(requestAfterCountdown(), requests::bossBattle(3));
  letRequestExpire();
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(1)) << "the boss battle hasn't begun, so an idle one replaces it";
}

TEST_F(BattleRequests, BossBattleIsSkippedWithoutAnAttempt) {
  NextBattle::chooseBoss(3);
  g_player.bossAttempts = 0;  // a sweep has used up the last one
  fightBattle();
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(1));
  EXPECT_TRUE(wasTipShown(texts::noBossAttempt));

  // The client also skips the boss if another chosen battle follows.
  NextBattle::chooseBoss(3);
  NextBattle::chooseNobleHouse(1);
  beginBattle();
  EXPECT_THAT(NextBattle::nextTitle().title, testing::HasSubstr(GameString(texts::nobleHouse)));
  finishBattle();
  EXPECT_THAT(requestAfterCountdown(), testing::StartsWith(requests::nobleHouse(1)));
}

TEST_F(BattleRequests, BossBattleStaysInTheQueueWithoutAConnection) {
  NextBattle::chooseBoss(3);
  fightBattle();
  endCountdown();
  reconnectLate();
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(1)) << "without a connection, the client requests idle battles";
  EXPECT_TRUE(queue().isWaiting<Data::BossBattle>()) << "the player still wants to fight the boss";
}

TEST_F(BattleRequests, LaterChoiceWithdrawsABossBattle) {
  NextBattle::chooseBoss(3);
  NextBattle::chooseIdleChapter(1);
  EXPECT_TRUE(wasTipShown(texts::bossesWithdrawn));

  NextBattle::chooseBoss(3);
  NextBattle::chooseBoss(2);
  const auto* next = std::get_if<Data::BossBattle>(queue().findNext());
  ASSERT_TRUE(next) << "the next battle must be against a boss";
  EXPECT_EQ(next->chapter, 2) << "the only attempt is for the boss who was chosen last";
}

TEST_F(BattleRequests, LateBattlesStillShowTheirTitleAndResult) {
  // Requests a battle, and plays a record that arrives late. Returns what the page shows of the requested battle.
  const auto playLateRecord = [&](const Data::Challenge& battle, const Record& record) {
    std::vector<std::string> shownParts;
    queue().add(battle);
    const std::string title = NextBattle::nextTitle().title;
    requestAfterCountdown();
    letRequestExpire();
    beginBattle(record);
    if (text(kTitle) == title) shownParts.push_back("title");
    if (find(kSkull)) shownParts.push_back("skull");
    finishBattle();
    if (wasTipShown(GameString(texts::won) + std::string("："))) shownParts.push_back("result");
    forgetTips();
    return shownParts;
  };
  setArenaOpponent("墨鸦");  // for the last case
  EXPECT_THAT(playLateRecord(Data::NobleHouseBattle{1}, {.kind = Data::PVE_NOBLE_HOUSE}),
              ElementsAre("title", "result"));
  EXPECT_THAT(playLateRecord(Data::BossBattle{3}, {.isBoss = true, .chapter = 3}),
              ElementsAre("title", "skull", "result"));
  EXPECT_THAT(playLateRecord(Data::NobleHouseBattle{1}, {}), ElementsAre())
      << "the record is that of an idle battle, not of the requested one";
  EXPECT_THAT(playLateRecord(Data::ArenaChallenge{}, {.isDuel = true}), ElementsAre("title", "result"));
}

// The server has subtracted the attempt for a season duel before the duel begins. So the client must not give it up.
TEST_F(BattleRequests, SeasonDuelIsRequestedAgainUntilItBegins) {
  const auto fightRequestedBattle = [] {
    beginBattle();
    EXPECT_EQ(text(kTitle), NextBattle::currentTitle().title);
    finishBattle();
  };
  queue().add(seasonDuel());
  EXPECT_EQ(requestAfterCountdown(), requests::seasonDuel());
  receiveRefusal(kBattleTooEarly);
  EXPECT_EQ(requestAfterCountdown(), requests::seasonDuel()) << "the server has refused the first request";

  // The second request gets no reply. An idle battle comes first, and then the duel.
  letRequestExpire();
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(1));
  fightRequestedBattle();
  EXPECT_EQ(requestAfterCountdown(), requests::seasonDuel());
  fightRequestedBattle();
}

TEST_F(BattleRequests, RobberyStaysInTheQueueWithoutAConnection) {
  queue().add(Data::Robbery{});
  GameNet::resetGameSocket();  // closes the connection
  endCountdown();
  runBattles(kSecondsWithoutConnection);
  EXPECT_TRUE(queue().isWaiting<Data::Robbery>()) << "the player still wants to rob the escort";
}

TEST_F(BattleRequests, ChoiceOfAChapterDoesntWithdrawARobbery) {
  queue().add(Data::Robbery{});
  NextBattle::chooseIdleChapter(1);
  EXPECT_TRUE(queue().isWaiting<Data::Robbery>()) << "the choice withdraws only battles against bosses";
}

TEST_F(BattleRequests, PlayerIsWarnedIfAChosenBattleIsLostWithTheConnection) {
  const Data::ArenaChallenge challenge;
  queue().add(challenge);
  EXPECT_EQ(requestAfterCountdown(), requests::arenaDuel(challenge.opponent.roleId));
  reconnectLate();
  EXPECT_TRUE(wasTipShown(texts::checkLastAction)) << "the player must learn that the duel is lost";
}

TEST_F(BattleRequests, PlayerIsWarnedEvenIfTheClientHasGivenUpTheLostBattle) {
  queue().add(Data::BossBattle{1});
  requestAfterCountdown();
  letRequestExpire();
  reconnect();
  EXPECT_TRUE(wasTipShown(texts::checkLastAction)) << "the player must learn that the battle is lost";
}

TEST_F(BattleRequests, LostIdleBattlesCauseNoWarning) {
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(1));
  reconnectLate();
  EXPECT_FALSE(wasTipShown(texts::checkLastAction));
}

TEST_F(BattleRequests, IdleBattleReplacesARefusedBattleAtOnce) {
  const Data::ArenaChallenge challenge;
  queue().add(challenge);
  EXPECT_EQ(requestAfterCountdown(), requests::arenaDuel(challenge.opponent.roleId));
  receiveRefusal(kOthersWereFaster);
  runBattles(0.1f);
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(1))
      << "the server has refused the duel, so the client must not wait for its record";

  receiveRefusal(kOthersWereFaster);
  runBattles(1);
  EXPECT_EQ(nextBattleRequest(), "") << "a refused idle battle isn't repeated before the next one is due";
}

TEST_F(BattleRequests, CountdownBeginsAnewIfTheRecordIsLostWithTheConnection) {
  requestAfterCountdown();
  reconnectLate();     // the record has got lost
  restartCountdown();  // the login reports that the battle has begun
  letRequestExpire();
  EXPECT_FALSE(g_pBattleLayer->isRequested()) << "the next battle isn't due yet, so the page must wait for it";
}

// At each login, the server takes back an announced season duel, and returns the attempt.
TEST_F(BattleRequests, SeasonDuelsLeaveTheQueueAtTheLogin) {
  constexpr uint8_t kHeartbeat = 7;
  queue().add(seasonDuel());
  EXPECT_EQ(requestAfterCountdown(), requests::seasonDuel());
  reconnect();
  EXPECT_FALSE(queue().isDue<Data::SeasonDuel>()) << "the login also withdraws a requested duel";
  receive(2, kHeartbeat);  // the last reply of the login
  forgetTips();

  queue().add(seasonDuel());
  reconnect();
  EXPECT_TRUE(wasTipShown(texts::checkLastAction)) << "the player must learn that a chosen battle is lost";
  EXPECT_FALSE(queue().isDue<Data::SeasonDuel>()) << "the login also withdraws a waiting duel";
}

TEST_F(BattleRequests, LateSeasonDuelIsAgainstTheRightOpponent) {
  setArenaOpponent("墨鸦");
  std::strcpy(Data::g_arena.crossPlayerInfo.name, kSeasonOpponent);
  Data::g_arena.crossPlayerInfo.heroes[0].id = 2;
  queue().add(seasonDuel());
  EXPECT_EQ(requestAfterCountdown(), requests::seasonDuel());
  letRequestExpire();
  fightBattle({.isDuel = true});
  EXPECT_TRUE(wasTipShown(kSeasonOpponent)) << "the tip about the result must not name the opponent from the arena";
  EXPECT_FALSE(queue().isDue<Data::SeasonDuel>()) << "the duel is over";
}

// If the record is lost, only the highest open chapter shows whether the player has beaten the boss.
TEST_F(BattleRequests, GuideContinuesAfterALostBossBattle) {
  constexpr uint16_t kFirstBossBeaten = 2010, kReturnToFirstBoss = GuideStep::Armed;
  for (const bool isBossBeaten : {false, true}) {
    SCOPED_TRACE(isBossBeaten ? "victory" : "defeat");
    g_player.highestOpenChapter = isBossBeaten ? 2 : 1;
    g_guide.GuideId = GuideStep::FirstBoss;
    setGuideBossUndecided(true);  // the player has challenged the boss, as the guide asked
    queue().add(Data::BossBattle{1});
    requestAfterCountdown();
    letRequestExpire();
    EXPECT_EQ(g_guide.GuideId, isBossBeaten ? kFirstBossBeaten : kReturnToFirstBoss);
    closeGuideMask();
    fightBattle();
  }

  // The record of a victory arrives late. By now, the guide sends the player back to the boss.
  announceBattle();
  g_guide.GuideId = kReturnToFirstBoss;
  receiveRecord({.isBoss = true});
  finishBattle();
  EXPECT_EQ(g_guide.GuideId, kFirstBossBeaten) << "the late record shows that the player has beaten the boss";
  closeGuideMask();
}

// --- The chapter of the idle battles ---

// Without this request, the choice would be lost if the player left the game before the next battle.
TEST_F(BattleRequests, ChosenChapterIsSentBeforeTheNextBattle) {
  playFirstSecondOfCountdown();
  NextBattle::chooseIdleChapter(2);
  tap(kQuickBattles);
  EXPECT_TRUE(wasTipShown(texts::noVictoryInChapter)) << "the server hasn't confirmed the chapter yet";
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(2));

  receiveIdleChapter(2);
  run(2);
  tap(kQuickBattles);
  EXPECT_TRUE(find(kYesButton)) << "the server has confirmed the chapter, so quick battles are possible";
}

TEST_F(BattleRequests, LastChosenChapterCounts) {
  playFirstSecondOfCountdown();
  NextBattle::chooseIdleChapter(2);
  NextBattle::chooseIdleChapter(1);
  waitForUpdate();
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(2));
  waitForUpdate();
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(1)) << "the client doesn't wait for the first reply";
  receiveIdleChapter(2);
  receiveIdleChapter(1);
  EXPECT_EQ(NextBattle::nextTitle().chapter, 1) << "the first reply must not undo the second choice";
}

TEST_F(BattleRequests, ChapterChosenAfterTheRequestForABattleIsSentToo) {
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(1));
  NextBattle::chooseIdleChapter(2);
  beginBattle();
  receiveIdleChapter(1);  // belongs to the requested battle
  waitForUpdate();
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(2)) << "the request for the battle contained the former chapter";
}

TEST_F(BattleRequests, ChapterChosenWithoutAConnectionIsSentAfterTheLogin) {
  beginBattle();
  receiveIdleChapter(2);
  loseConnection();
  NextBattle::chooseIdleChapter(3);
  waitForUpdate();

  reconnect();
  restartCountdown();
  receiveIdleChapter(3);  // belongs to the report about the player's absence
  receiveIdleChapter(2);  // the idle battles are still there
  waitForUpdate();
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(3)) << "the server hasn't received this choice yet";
}

TEST_F(BattleRequests, ChosenChapterOutlastsTheCurrentBattle) {
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(1));
  NextBattle::chooseIdleChapter(2);
  beginBattle();
  receiveIdleChapter(1);  // belongs to the current battle
  EXPECT_EQ(NextBattle::nextTitle().chapter, 2) << "the choice is for the next battle";
  finishBattle();

  // The next battle is in the chosen chapter. After that, the choice is over.
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(2));
  beginBattle({.chapter = 2});
  receiveIdleChapter(3);
  EXPECT_EQ(NextBattle::nextTitle().chapter, 3) << "a victory has moved the idle battles on to the next chapter";
}

TEST_F(BattleRequests, IdleBattlesMoveOnAfterAVictoryOverTheBoss) {
  restartCountdown();
  for (const uint16_t chapter : {2, 3}) {  // the idle battles are already in chapter 3 when the player chooses it
    NextBattle::chooseIdleChapter(chapter);
    receiveIdleChapter(chapter, kNeverWon);
    beginBattle({.isBoss = true, .chapter = chapter});
    receiveIdleChapter(chapter + 1, kNeverWon);  // the victory over the boss opens this chapter
    EXPECT_EQ(NextBattle::nextTitle().chapter, chapter + 1);
    waitForUpdate();
    EXPECT_FALSE(find(kNextBattle)) << "the next chapter would reveal the result";
    finishBattle();
  }

  // The client has sent both choices to the server.
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(2));
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(3))
      << "the client sends a choice even if the idle battles are already in this chapter";
}

// The player chooses the chapter of the present idle battles, so that they stay there. But when the battle begins, the
// server hasn't received this choice, and would move the idle battles to the next chapter.
TEST_F(BattleRequests, ChoiceToStayIsRepeatedIfABattleHasJustBegun) {
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(1));
  NextBattle::chooseIdleChapter(1);
  beginBattle();
  receiveIdleChapter(2, kNeverWon);
  waitForUpdate();
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(1)) << "the client must repeat the choice of chapter 1";
}

// The reports about quick battles and sweeps contain a chapter, too, but it doesn't confirm the player's choice.
TEST_F(BattleRequests, ChoiceToStayIsRepeatedAfterReportsOfOtherBattles) {
  for (const bool areQuickBattles : {true, false}) {
    SCOPED_TRACE(areQuickBattles ? "quick battles" : "sweep");
    playFirstSecondOfCountdown();
    NextBattle::chooseIdleChapter(1);
    EXPECT_EQ(nextBattleRequest(), requests::idleBattle(1));

    if (areQuickBattles) {
      receive(8, BattleReply::SweepBegun, sweepBegun(1));
    } else {
      constexpr uint16_t kBattles = 1;
      GameNet::Send_Net_GS_BATTLE_SWEEP_END(kMission, kBattles);
      EXPECT_THAT(nextBattleRequest(), testing::StartsWith(requests::kEndOfSweep));
    }

    // The server sends the chapter of the reported battles before the report, and that of the idle battles after it.
    receiveIdleChapter(1);
    receiveReport();
    receiveIdleChapter(1);
    waitForUpdate();
    EXPECT_EQ(nextBattleRequest(), requests::idleBattle(1)) << "the client must repeat the choice";
    receiveIdleChapter(1);  // confirms the choice
  }
}

TEST_F(BattleRequests, ChosenChapterIsRepeatedUntilTheServerAcceptsIt) {
  playFirstSecondOfCountdown();
  const int secondsOfCountdown = g_pBattleLayer->secondsUntilNextBattle();
  const auto skipToLastTwoSeconds = [&] { g_player.lastPlaybackStart -= secondsOfCountdown - 2; };

  // The player chooses a chapter between two battles.
  skipToLastTwoSeconds();
  NextBattle::chooseIdleChapter(2);
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(2)) << "the player may leave the game before the next battle";
  receiveIdleChapter(2);

  // The player chooses another chapter during a battle. The next battle is nearly due.
  beginBattle();
  skipToLastTwoSeconds();
  NextBattle::chooseIdleChapter(3);
  waitForUpdate();
  EXPECT_EQ(nextBattleRequest(), "") << "the request could start the next battle, which would end this one";
  restartCountdown();
  waitForUpdate();
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(3));
  receiveRefusal(kBattleTooEarly);
  finishBattle();
  EXPECT_EQ(nextBattleRequest(), requests::idleBattle(3)) << "the server has refused the first request";
}

TEST_F(BattleRequests, BossBattleKeepsItsTitleWithoutAttemptsLeft) {
  NextBattle::chooseBoss(3);
  const std::string title = NextBattle::nextTitle().title;
  requestAfterCountdown();
  beginBattle({.isBoss = true, .chapter = 3});
  g_player.bossAttempts = 0;  // the server has already subtracted the attempt
  waitForUpdate();
  EXPECT_EQ(text(kTitle), title);
  EXPECT_TRUE(find(kSkull));
}

// --- The boss hint: a button that suggests a battle against the chapter's boss ---

TEST_F(BattlePage, BossHintAppearsInAnEasyChapterAndLeadsToTheMap) {
  EXPECT_FALSE(find(kBossHint));
  receiveEasyChapter(1);
  Data::g_people.lastLevelReport.level = g_player.level;  // so that no report of a new level opens
  fightBattle();
  ASSERT_TRUE(find(kBossHint));

  EXPECT_FALSE(glows(kBossHint)) << "no attempt is left";
  g_player.bossAttempts = 1;
  root()->updateScreens();
  EXPECT_TRUE(glows(kBossHint));
  tap(kBossHint);
  EXPECT_EQ(shownPage(), Page::StoryMap);
}

TEST_F(BattlePage, BossHintAppearsOnlyAfterAVictoryInTheSameChapter) {
  const auto isShownAfterBattle = [](uint8_t stars) {
    fightBattle({.stars = stars});
    return find(kBossHint) != nullptr;
  };
  receiveEasyChapter(2);
  EXPECT_FALSE(isShownAfterBattle(kDefeat)) << "the hint must not appear after a defeat";
  EXPECT_TRUE(isShownAfterBattle(kVictory));
  EXPECT_TRUE(isShownAfterBattle(kDefeat)) << "a defeat hides the hint only if the chapter isn't easy any more";

  receiveIdleChapter(3, 50);
  EXPECT_FALSE(isShownAfterBattle(kDefeat));
  EXPECT_FALSE(isShownAfterBattle(kVictory)) << "the victories in chapter 2 don't count in chapter 3";
}

// --- Partners ---

TEST_F(BattlePage, ListOfPartnersOpensAtLevel15) {
  constexpr uint16_t kRequiredLevel = 15;
  constexpr float kClosed = 0, kOpen = 1;
  const auto widthOfList = [] { return find(kPartners)->scaleX(); };
  g_player.SetLevel(kRequiredLevel - 1);
  tap(kOpenPartners);
  EXPECT_TRUE(wasTipShown(std::to_string(kRequiredLevel))) << "the tip names the required level";
  run(0.5f);
  EXPECT_EQ(widthOfList(), kClosed);

  g_player.SetLevel(kRequiredLevel);
  tap(kOpenPartners);
  run(0.5f);
  EXPECT_EQ(widthOfList(), kOpen);
}

TEST_F(BattlePage, HeroesMoveIntoTheLineupAndWithinIt) {
  g_player.openLineupSlots = 2;
  const auto positionOf = [](uint64_t heroUid) { return g_player.GetHero(heroUid)->position; };
  receiveHeroMove({.hero = kPartner, .from = kReserve, .to = 1});
  EXPECT_EQ(positionOf(kPartner), 1);
  receiveHeroMove({.hero = kOtherPartner, .from = kReserve, .to = 1});
  EXPECT_EQ(positionOf(kPartner), kReserve) << "the other partner has taken his slot";
  EXPECT_EQ(g_player.GetHeroIDFromDisplayList(1), kOtherPartner);

  receiveHeroMove({.hero = kOtherPartner, .from = 1, .to = 2});
  EXPECT_EQ(positionOf(kOtherPartner), 2);
  receiveHeroMove({.hero = kLeadHero, .from = 0, .to = 2});
  EXPECT_EQ(positionOf(kOtherPartner), 0) << "the two heroes change places";
  EXPECT_EQ(positionOf(kLeadHero), 2);

  constexpr uint64_t kUnknownHero = 999;
  receiveHeroMove({.hero = kUnknownHero, .from = kReserve, .to = 1});
  EXPECT_FALSE(g_player.GetHeroFromDisplayList(1)) << "the slot stays empty, because the player lacks this hero";
}

// When a partner goes into battle, the order of the list changes, so that another partner is under the finger.
TEST_F(BattlePage, RepeatedTapsSendOnlyOnePartnerIntoBattle) {
  constexpr engine::Point kButtonOfSecondPartner{142, 140};
  g_player.openLineupSlots = 3;
  tap(kOpenPartners);
  run(1);
  tapAtOnce(kButtonOfSecondPartner);
  ASSERT_TRUE(Data::isWaiting());
  run(0.5f);
  receiveHeroMove({.hero = kOtherPartner, .from = kReserve, .to = 1});
  run(0.1f);
  tapAtOnce(kButtonOfSecondPartner);
  EXPECT_FALSE(Data::isWaiting()) << "the tap came too soon after the reply";
  run(0.5f);
  tapAtOnce(kButtonOfSecondPartner);
  EXPECT_TRUE(Data::isWaiting()) << "by now, the player has seen the new order";
}

TEST_F(BattlePage, PartnersUnlockedOnAnotherPageAreShown) {
  constexpr uint16_t kLockedPartner = 12, kRequiredLevel = 20;
  const std::string lockText = gameText(texts::levelNeeded, kRequiredLevel);
  auto hero = Data::CHero::CreateHero(kLockedPartner, kLockedPartner);
  hero->position = kReserve;
  g_player.Put(std::move(hero));
  g_player.SetLevel(kRequiredLevel - 1);
  root()->updateScreens();
  EXPECT_THAT(text(kPartners), testing::HasSubstr(lockText));

  Game::OpenInterface(Page::Hub);
  receiveLevel(kRequiredLevel);
  Game::OpenInterface(Page::Battle);
  EXPECT_THAT(text(kPartners), testing::Not(testing::HasSubstr(lockText))) << "this partner is unlocked now";
}

TEST_F(BattlePage, GuideWaitsUntilThePlayerSendsAPartnerIntoBattle) {
  constexpr uint16_t kOpenPartnerList = 2102, kFieldPartner = 2103;          // steps of the guide
  constexpr engine::Point kFirstPartner{52, 230}, kSecondPartner{142, 230};  // in the list
  g_player.openLineupSlots = 3;
  g_player.SetLevel(20);

  // One partner is in the lineup, and the other one in the reserve.
  receiveHeroMove({.hero = kPartner, .from = kReserve, .to = 1});
  g_guide.GuideId = kOpenPartnerList;
  tap(kOpenPartners);
  EXPECT_EQ(g_guide.GuideId, kFieldPartner) << "a partner in the reserve can go into battle";
  closeGuideMask();
  run(0.5f);
  tap(kSecondPartner);
  EXPECT_EQ(g_guide.GuideId, GuideStep::LastOfPartnerSequence) << "the player has sent him into battle";
  EXPECT_EQ(shownPage(), Page::Battle) << "the partner's page must not open";
  closeGuideMask();
  skipPendingReplies();

  // Both partners are in the lineup.
  receiveHeroMove({.hero = kOtherPartner, .from = kReserve, .to = 2});
  g_guide.GuideId = kOpenPartnerList;
  tap(kOpenPartners);
  EXPECT_EQ(g_guide.GuideId, GuideStep::LastOfPartnerSequence) << "no partner is left in the reserve";
  closeGuideMask();
  run(0.5f);
  EXPECT_TRUE(find("m_BtnSelect")) << "the list has stayed open";

  g_guide.GuideId = kFieldPartner;
  tap(kFirstPartner);
  EXPECT_EQ(g_guide.GuideId, kFieldPartner) << "this partner is already in the lineup";
  EXPECT_EQ(shownPage(), Page::Heroes) << "a tap on him opens his page";
}

// --- Test servers ---

class BattlesWithTestServers : public GameTest {
 protected:
  // Creates an account and a role, and waits for the battle page. peer/Misbehaviour.cpp explains the names of the
  // faults: with "short-packets", each message has only one round of a battle, and with "game:close=90", the game
  // server closes each connection after 90 messages.
  void enter(const std::string& misbehaviour) {
    startTestServers(misbehaviour);
    ASSERT_TRUE(appears("m_pBtnFastRegist"));
    tap("m_pBtnFastRegist");
    ASSERT_TRUE(appears("roleName"));
    EXPECT_TRUE(runUntil([] { return isWaitOver(); }));
    tap(kYesButton);  // closes the message with the name of the new account
    type("roleName", "秋水");
    tap("m_pBtnEnter");
    ASSERT_TRUE(runUntil([] { return g_pBattleLayer != nullptr; }));
  }
  // Waits until a battle with new enemies begins. Returns false if none begins within a minute.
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

TEST_F(BattlesWithTestServers, BattlesContinueAfterAPauseAndOnOtherPages) {
  enter("short-packets");
  ASSERT_TRUE(nextBattleBegins());
  run(1);
  RunningGame::game().pause();
  RunningGame::game().resume();
  Game::OpenInterface(Page::Hub);
  EXPECT_TRUE(nextBattleBegins());
  EXPECT_TRUE(nextBattleBegins());
}

// The server closes the connection again and again, even between two messages of the same record.
TEST_F(BattlesWithTestServers, BattlesContinueAfterALostConnection) {
  enter("short-packets,game:close=90");
  for (int battle = 0; battle < 4; ++battle) {
    ASSERT_TRUE(nextBattleBegins()) << "battle " << battle;
  }
}

}  // namespace
}  // namespace Halvorn
