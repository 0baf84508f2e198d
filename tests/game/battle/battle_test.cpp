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

namespace texts {
constexpr uint32_t won = 1077, lost = 2238, bagFull = 2181, checkLastAction = 2000;
constexpr uint32_t arena = 1080, seasonDuel = 1476;
constexpr uint32_t nobleHouse = 1127, venture = 1439, heartDemons = 1437, reincarnation = 1535;
constexpr uint32_t scoreGained = 1528, scoreLost = 1530, seasonPoints = 1529;
constexpr uint32_t noVictoryInChapter = 1855, noBossAttempt = 372, bossesWithdrawn = 2239;
constexpr uint32_t battleAlreadyQueued = 2251, quickBattlePrice = 696, levelNeeded = 227;
}  // namespace texts

// Reasons for which the server refuses a request.
constexpr int32_t kLoggedInElsewhere = 19, kBattleTooEarly = 131, kAnyReason = 214;

// The player's heroes. Their unique ids are the same as their ids.
constexpr uint16_t kLeadHero = 1, kPartner = 10, kOtherPartner = 11;
constexpr int16_t kReserve = -1;  // position outside the lineup

constexpr uint16_t kMonster = 1001, kMission = 101;
constexpr int32_t kMonsterLife = 50;
constexpr uint16_t kIdleChapter = 1;  // chapter of the idle battles at the beginning of each test

// Nodes of the battle page.
constexpr const char* kTitle = "m_lbTitle";
constexpr const char* kBossSkull = "nodeBossTitle";       // beside the title of a battle against a chapter's boss
constexpr const char* kNextBattle = "m_pNextChallenge2";  // announcement, visible only during a battle
constexpr const char* kCountdown = "m_pBmfTime";          // visible only between battles
constexpr const char* kBossHint = "m_BtnTip";
constexpr const char* kQuickBattles = "m_BtnFastFight";
constexpr const char* kPartnerListButton = "m_BtnSelectOpen";
constexpr const char* kPartners = "m_pContainerLayer";

// Partners in the list. Those in the lineup come first, and here it has only one partner.
constexpr engine::Point kPartnerInLineup{52, 230}, kPartnerInReserve{142, 230};

// Steps of the beginner's guide.
constexpr uint16_t kReturnToFirstBoss = GuideStep::Armed, kFirstBossBeaten = 2010;
constexpr uint16_t kStepOpenList = 2102, kStepSendPartner = 2103;
constexpr uint16_t kStepAfterSendPartner = GuideStep::LastOfPartnerSequence;

constexpr uint8_t kDefeat = 0, kVictory = 3;  // results

// The record of a battle, or a part of it. The server sends a long record in several messages.
struct Record {
  uint8_t result = kVictory;
  uint8_t rounds = 1;       // rounds in this message
  uint8_t totalRounds = 1;  // rounds in the whole record
  bool isFirstMessage = true;

  // The kind of battle.
  bool isDuel = false;
  uint8_t kind = Data::PVE_STORY;  // ignored for duels and bosses
  bool isBoss = false;             // whether the opponent is a chapter's boss
  uint16_t chapter = 1;
};

// The battle page without a server. The test passes messages to the client, and lets time pass with letSecondsPass.
class BattlePage : public GameTest {
 protected:
  void SetUp() override {
    GameTest::SetUp();
    addHero(kLeadHero, 0);
    addHero(kPartner, kReserve);
    addHero(kOtherPartner, kReserve);
    g_player.name = "李云";
    g_player.SetLevel(20);
    receiveIdleChapter(kIdleChapter);
    Game::OpenInterface(Page::Battle);
  }
  void TearDown() override {
    closeGuideMask();
    GameTest::TearDown();
  }

  static void addHero(uint16_t id, int16_t position) {
    auto hero = Data::CHero::CreateHero(id, id);
    hero->position = position;
    g_player.initializeHeroDisplayList(*g_player.Put(std::move(hero)));
  }

  // --- Messages from the server ---

  // Simulates the server's message about the chapter of the idle battles. The player wins `winRate` percent of them.
  static void receiveIdleChapter(uint16_t chapter, uint16_t winRate = 50) {
    receive(2, PlayerReply::IdleChapter, idleChapter(chapter, winRate));
  }
  static constexpr uint16_t kNeverWon = 0;  // win rate
  // Simulates the message that reports a chest from the current battle. It is the same as that about the idle battles.
  static void receiveChestOfBattle(const Body& chest) {
    constexpr uint16_t kChests = 1, kWinRate = 50;
    receive(2, PlayerReply::IdleChapter, idleChapter(kIdleChapter, kWinRate).u16(kChests).raw(chest.bytes()));
  }
  // Simulates the same message about a chapter in which the player wins nearly all battles, so that the boss hint can
  // appear. The message arrives twice, because the boss hint depends on the former statistics, not on the newest ones.
  static void receiveHighWinRateIn(uint16_t chapter) {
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
  // Simulates the server's message about dropped items. The unique id of each pile is the id of its items.
  static void receiveDrops(uint16_t itemId, uint32_t count) {
    receive(2, PlayerReply::Drops, itemDrops({itemDrop(itemId, count, itemId)}));
  }
  // Lets the player open a chest from his bag, the only one of its kind. The server replies at once.
  static void openChestFromBag(uint64_t pileUid) {
    constexpr uint16_t kChestsLeft = 0;
    constexpr uint8_t kNoContents = 0;
    GameNet::requestItemUse(pileUid, 1);
    receive(2, PlayerReply::ItemUsed, Body().u64(pileUid).u16(kChestsLeft).zeros(2).u8(kNoContents));
  }
  // Simulates the server's reward for a stage of a noble house: silver and one piece of iron sand.
  static void receiveStageRewardWithOneItem() { receive(8, BattleReply::StageReward, stageReward(kIronSand, 70)); }
  // The player's progress in the noble houses. Bit n of the mask stands for stage n + 1.
  struct NobleProgress {
    uint16_t highestOpenStage;
    uint64_t stagesDoneToday = 0;
  };
  static void receiveNobleProgress(const NobleProgress& progress) {
    receive(2, PlayerReply::NobleProgress, Body().u16(progress.highestOpenStage).u64(progress.stagesDoneToday));
  }
  // Returns whether the client stores progress in the noble houses that it hasn't shown yet.
  static bool isNobleProgressWaiting() {
    return Data::g_campaign.iTempMingmenMaxID > 0;  // -1 and 0 both mean that nothing is stored
  }
  struct HeroMove {
    uint64_t hero;     // unique id
    int16_t from, to;  // slots of the lineup, or kReserve
  };
  static void receiveHeroMove(const HeroMove& move) {
    constexpr uint8_t kHeroMoved = 2;
    receive(5, kHeroMoved, Body().i16(move.from).i16(move.to).u64(move.hero));
  }
  // Puts one partner into slot 1 of the lineup. The other one stays in the reserve.
  static void placePartnersInSlot1AndReserve() {
    g_player.openLineupSlots = 3;
    receiveHeroMove({.hero = kPartner, .from = kReserve, .to = 1});
  }
  static uint64_t heroInSlot(size_t slot) { return g_player.GetHeroIDFromDisplayList(slot); }
  static constexpr uint64_t kNobody = 0;  // in an empty slot
  // Simulates the server's report about a sweep, quick battles, or the idle battles during the player's absence. The
  // server sends the chapter of the reported battles before the report, and that of the idle battles after it.
  static void receiveReport(uint16_t reportedChapter) {
    receiveIdleChapter(reportedChapter);
    receive(8, BattleReply::Report, bodyOf(SweepReport{}));
    receiveIdleChapter(kIdleChapter);
  }

  // Makes the client behave as if it had lost the connection. But its requests still reach the server of the test.
  static void beginReconnecting() { GameNet::g_bReconnectBlag = true; }
  // Loses the connection and signs in again. According to the server, a battle has just begun.
  static void reconnect() {
    beginReconnecting();
    GameNet::_SSCPlayerData player{};  // has the same time for the server's clock and the last beginning of a battle
    player.level = 20;
    receive(2, PlayerReply::Player, Body().raw(peer::bytesOf(player)));
  }
  // Simulates a request of the player that the server answers at once.
  static void sendOtherRequestAndReceiveReply() {
    Data::g_Loading = Data::WaitPhase::ReplyHandled;
    Data::g_Allsec = 0;  // seconds since the request
  }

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
    body.u8(record.isFirstMessage).u8(record.rounds).u8(record.result).u8(record.totalRounds);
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
  static void beginIdleBattle(uint16_t chapter = kIdleChapter) { beginBattle({.chapter = chapter}); }
  static bool hasPlaybackBegun() { return find("enemy0") != nullptr; }

  // Begins the playback of a battle that brings items.
  static void beginBattleWithDrops(uint16_t itemId, uint32_t count, const Record& record = {}) {
    announceBattle();
    receiveDrops(itemId, count);
    receiveRecord(record);
  }

  // --- The course of the battles ---

  // Runs the game for this time. Unlike `run`, also continues the battles.
  static void letSecondsPass(float seconds) {
    for (float passed = 0; passed < seconds; passed += 0.05f) {
      g_pBattleLayer->updateBattle(0.05f);
      engine::director().stepWithoutDrawing(0.05f);
    }
  }
  // Plays long enough for the battle to end, but not so long that wasTipShown would ignore the tip about its result.
  static void finishBattle() { letSecondsPass(8); }
  static void fightBattle(const Record& record = {}) {
    beginBattle(record);
    finishBattle();
  }
  static void fightSeasonDuelInFirstGroup(uint8_t result) {
    Data::g_arena.PVPInfo.group = 1;
    Data::g_battle.mPVPBattleType = Data::BattleState::BetweenServers;
    fightBattle({.result = result, .isDuel = true});
  }
  // Lets the player win a battle in a chapter where he wins nearly all of them.
  static void letBossHintAppear() {
    receiveHighWinRateIn(kIdleChapter);
    Data::g_people.lastLevelReport.level = g_player.level;  // so that no report of a new level opens
    fightBattle({.result = kVictory});
    ASSERT_TRUE(find(kBossHint));
  }
  // The page updates its titles and the countdown once a second.
  static void waitForUpdate() { letSecondsPass(1.1f); }

  // Sets the server's clock, and stops it. It differs from the clock of the device.
  static void setServerTime(int seconds) {
    g_player.clockOffset = 1000;
    engine::setClock(seconds - g_player.clockOffset);
  }
  // Waits for the next update of the countdown. Returns the seconds that the end of the log shows, in brackets.
  static int nextCountdown() {
    waitForUpdate();
    const std::string shownLog = log();
    EXPECT_THAT(shownLog, testing::EndsWith(")"));
    return std::atoi(shownLog.c_str() + shownLog.rfind('(') + 1);
  }

  static Data::BattleQueue& queue() { return Data::g_battle.queue; }

  // These functions set the opponent of the next duel in the arena or the season, as the server's announcement does.
  static void setArenaOpponent(const char* name) {
    GameNet::_t_SRankInfo& opponent = Data::g_arena.RankPlayerInfo;
    opponent.roleId = 7;
    opponent.heroes[0].id = 2;
    std::strcpy(opponent.name, name);
  }
  static void setSeasonOpponent(const char* name) {
    Data::g_arena.crossPlayerInfo.heroes[0].id = 2;
    std::strcpy(Data::g_arena.crossPlayerInfo.name, name);
  }

  // --- What the player has and sees ---

  static void give(uint16_t itemId, uint32_t count) {
    g_player.UpdatePlayerItemInfo(itemId, itemId, ThingKind::Item, count);
  }
  static std::string log() { return text("m_ContentLayer"); }
  static bool logContains(const std::string& part) { return log().find(part) != std::string::npos; }
  // Returns whether the log lists dropped items of one kind with this count, which follows their name in brackets.
  static bool logListsItems(int count) { return logContains(formatText("]%d个", count)); }

  static bool glows(const std::string& button) { return find(button + "/glow") != nullptr; }
  static void closeGuideMask() { g_RemoveGrayLayer(); }
};

// The animation of a replaced hero would begin anew with each refresh.
TEST_F(BattlePage, RefreshDoesntReplaceAHeroWhoIsAlreadyShown) {
  const engine::Ref<engine::Node> leadHero(find("hero0"));  // stays in memory, so no new node can have its address
  ASSERT_TRUE(leadHero);
  g_pBattleLayer->updateLayer();
  EXPECT_EQ(find("hero0"), leadHero.get());
}

TEST_F(BattlePage, TeamIsShownBeforeTheFirstBattleAndFollowsTheLineup) {
  EXPECT_TRUE(find("hero0")) << "the lead hero is in the lineup";
  EXPECT_FALSE(hasPlaybackBegun());
  receiveHeroMove({.hero = kPartner, .from = kReserve, .to = 1});
  g_pBattleLayer->updateLayer();
  EXPECT_TRUE(find("hero1")) << "the partner has joined the lineup";
}

TEST_F(BattlePage, CountdownFollowsTheServersClock) {
  constexpr int kNow = 6000;
  setServerTime(kNow);
  g_player.lastPlaybackStart = kNow - 5;
  EXPECT_EQ(nextCountdown(), kSecondsBetweenBattles - 5) << "the last battle began five seconds ago";
}

TEST_F(BattlePage, CountdownTreatsABattleStartInTheFutureAsThePresentTime) {
  constexpr int kNow = 6000, kInTheFuture = kNow + 1000;
  setServerTime(kNow);
  g_player.lastPlaybackStart = kInTheFuture;
  EXPECT_EQ(nextCountdown(), kSecondsBetweenBattles) << "the client must replace the wrong start by the present time";
  setServerTime(kNow + 7);
  EXPECT_EQ(nextCountdown(), kSecondsBetweenBattles - 7) << "seven seconds have passed since the replaced start";
}

// The battlefield and the log both show the countdown, and change together once a second. A refresh in between doesn't
// change the log, so it must not change the battlefield either.
TEST_F(BattlePage, RefreshOfThePageDoesntChangeTheCountdown) {
  constexpr int kNow = 6000;
  setServerTime(kNow);
  g_player.lastPlaybackStart = kNow;
  const int secondsInLog = nextCountdown();
  EXPECT_EQ(secondsInLog, kSecondsBetweenBattles);
  setServerTime(kNow + 1);
  g_pBattleLayer->updateLayer();  // the refresh
  EXPECT_EQ(engine::seenText(*find(kCountdown)), std::to_string(secondsInLog))
      << "the battlefield must still show the same number as the log";
}

// After a request, the player can't tap for 0.3 seconds. After a request for a battle, the battlefield must load,
// and he can't tap for a second.
TEST_F(BattlePage, RequestsAfterTheAnnouncementOfABattleBlockTapsOnlyBriefly) {
  NextBattle::request();
  announceBattle();
  sendOtherRequestAndReceiveReply();
  run(0.4f);
  EXPECT_TRUE(isWaitOver()) << "the battlefield has loaded, so a second isn't necessary any more";
}

TEST_F(BattlePage, LogoutRemovesThePageAndTheBars) {
  const char* const tabOfBottomBar = "m_pBtnHome";
  const char* const battlefield = "m_FightLayer";
  Game::OpenInterface(Page::Hub);  // stays in memory behind the battle page
  Game::OpenInterface(Page::Battle);
  EXPECT_TRUE(find(tabOfBottomBar));
  receiveRefusal(kLoggedInElsewhere);  // logs the player out
  run(0.1f);
  EXPECT_FALSE(find(tabOfBottomBar));
  EXPECT_FALSE(find(battlefield));
  run(3);  // the game would crash if it still updated a removed screen
}

TEST_F(BattlePage, DropsResultAndNextCountdownAppearAtTheEndOfTheBattle) {
  beginBattleWithDrops(kIronSand, 3);
  EXPECT_TRUE(hasPlaybackBegun());
  EXPECT_EQ(g_player.CountOf(kIronSand), 0u) << "the battle isn't over yet";

  finishBattle();
  EXPECT_EQ(g_player.CountOf(kIronSand), 3u);
  EXPECT_THAT(log(), testing::HasSubstr(GameString(texts::won)));
  EXPECT_TRUE(logListsItems(3));
  EXPECT_TRUE(find(kCountdown)) << "the countdown to the next battle has begun";

  beginBattleWithDrops(kIronSand, 5, {.result = kDefeat});
  finishBattle();
  EXPECT_EQ(g_player.CountOf(kIronSand), 3u + 5u) << "a defeat brings its drops, too";
}

TEST_F(BattlePage, HeroesInTheReserveDontFight) {
  beginBattle();
  EXPECT_FALSE(find("hero1")) << "the lead hero is alone in the lineup";
}

TEST_F(BattlePage, NobleHouseProgressAndRewardAppearOnlyAfterTheBattle) {
  constexpr uint16_t kFirstStage = 1, kSecondStage = 2;
  receiveNobleProgress({.highestOpenStage = kFirstStage});
  beginBattle({.kind = Data::PVE_NOBLE_HOUSE});
  receiveStageRewardWithOneItem();
  receiveNobleProgress({.highestOpenStage = kSecondStage});
  EXPECT_EQ(g_player.highestOpenNobleStage, kFirstStage) << "the second stage would reveal the victory";
  EXPECT_FALSE(logListsItems(1)) << "the reward would reveal the victory";

  finishBattle();
  EXPECT_EQ(g_player.highestOpenNobleStage, kSecondStage);
  EXPECT_TRUE(logListsItems(1));
  EXPECT_FALSE(isNobleProgressWaiting()) << "the client has shown the progress";
}

// During a battle against a noble house, new progress there usually means a victory, so it must wait for the battle's
// end. But at midnight, the server reopens all stages, and this progress must also appear after a defeat.
TEST_F(BattlePage, NobleStagesThatReopenDuringABattleAreOpenAfterADefeat) {
  constexpr uint64_t kNone = 0, kFirstStage = 1;  // masks of the stages that are done today
  receiveNobleProgress({.highestOpenStage = 5, .stagesDoneToday = kFirstStage});
  beginBattle({.result = kDefeat, .kind = Data::PVE_NOBLE_HOUSE});
  receiveNobleProgress({.highestOpenStage = 5, .stagesDoneToday = kNone});
  EXPECT_EQ(g_player.nobleStagesDoneToday, kFirstStage) << "the progress must wait for the battle's end";

  finishBattle();
  EXPECT_EQ(g_player.nobleStagesDoneToday, kNone) << "the stages are open again";
  EXPECT_FALSE(isNobleProgressWaiting()) << "the client has shown the progress";
}

// During a battle, the player can get the report of a sweep. The log must then list only the rewards of the battle.
TEST_F(BattlePage, LogOfABattleOmitsTheDropsOfASweep) {
  beginBattle({.kind = Data::PVE_NOBLE_HOUSE});
  receiveStageRewardWithOneItem();
  receiveDrops(kIronSand, 5);  // from the sweep
  receiveReport(kIdleChapter);
  finishBattle();
  EXPECT_TRUE(logListsItems(1)) << "the battle has brought one item";
  EXPECT_FALSE(logListsItems(5)) << "the sweep has brought five items";
}

TEST_F(BattlePage, ReportOfASweepDoesntReplaceTheChestOfABattle) {
  constexpr uint16_t kSweptChapter = 2;
  give(kCopperKey, 2);
  beginBattle();
  receiveChestOfBattle(chestWithIngots(kWoodenChest, 70));
  receiveReport(kSweptChapter);
  finishBattle();
  EXPECT_THAT(log(), testing::HasSubstr("*70")) << "the ingots from the chest belong to this battle";
  EXPECT_EQ(g_player.CountOf(kCopperKey), 1u) << "the chest has used up one of two keys";
}

// The server opens the chest of a battle at once. The client gets the keys from this battle only at its end.
TEST_F(BattlePage, KeyForAChestOfTheSameBattleNeverReachesTheBag) {
  beginBattleWithDrops(kCopperKey, 2);
  receiveChestOfBattle(chestWithIngots(kWoodenChest, 70));
  EXPECT_EQ(g_player.CountOf(kCopperKey), 0u) << "the keys must wait for the battle's end";
  finishBattle();
  EXPECT_EQ(g_player.CountOf(kCopperKey), 1u) << "the chest has used up the other key";
}

// The player opens a chest from his bag during a battle. The server uses a key that drops in this battle. So the client
// must leave out this key when it adds the drops to the bag, whatever item the player uses in between.
TEST_F(BattlePage, KeyThatHasOpenedAChestDuringTheBattleNeverReachesTheBag) {
  constexpr uint16_t kOtherItem = kIronSand;
  give(kWoodenChest, 1);
  give(kOtherItem, 1);
  beginBattleWithDrops(kCopperKey, 2);
  openChestFromBag(kWoodenChest);
  GameNet::requestItemUse(kOtherItem, 1);
  finishBattle();
  EXPECT_EQ(g_player.CountOf(kCopperKey), 1u) << "the chest has used up one of two keys";
}

// The server lists the content of an opened chest among the drops, too.
TEST_F(BattlePage, LogMentionsTheContentOfAChestOnlyOnce) {
  give(kCopperKey, 1);  // opens the chest
  beginBattleWithDrops(kIronSand, 1);
  receiveChestOfBattle(chestWithItem(kWoodenChest, kIronSand, 1));
  finishBattle();
  const std::string item = tables().itemBaseDataList.GetItemBaseByID(kIronSand)->name;
  EXPECT_EQ(countIn(log(), item), 1) << "only the line about the chest mentions its content";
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
  constexpr uint64_t kNone = 0, kFirstStage = 1;  // masks of the stages that are done today
  receiveNobleProgress({.highestOpenStage = 5, .stagesDoneToday = kFirstStage});
  EXPECT_EQ(g_player.nobleStagesDoneToday, kFirstStage);
  beginBattle();
  receiveNobleProgress({.highestOpenStage = 5, .stagesDoneToday = kNone});  // a new day has begun
  EXPECT_EQ(g_player.nobleStagesDoneToday, kNone) << "only battles against noble houses delay the progress";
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

TEST_F(BattlePage, NextChapterIsNotAnnouncedDuringTheBattleThatOpensIt) {
  beginBattle();
  receiveIdleChapter(2);  // the victory opens this chapter
  waitForUpdate();
  EXPECT_FALSE(find(kNextBattle)) << "an announcement of chapter 2 would reveal the victory";
}

TEST_F(BattlePage, ChosenBattleIsAnnouncedAtOnceButChangesTheTitleOnlyAfterTheCurrentOne) {
  beginBattle();
  const std::string titleOfCurrentBattle = text(kTitle);
  NextBattle::chooseIdleChapter(2);
  const NextBattle::Title chosen = NextBattle::nextTitle();
  waitForUpdate();
  EXPECT_EQ(text(kTitle), titleOfCurrentBattle);
  EXPECT_EQ(text(kNextBattle), chosen.line) << "a line below the title announces the chosen battle";
  finishBattle();
  EXPECT_EQ(text(kTitle), chosen.title) << "the current battle is over";
}

TEST_F(BattlePage, PageOpensWithTheTitleOfTheChosenBattle) {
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
  beginBattle({.result = kDefeat, .isDuel = true});
  letSecondsPass(1);
  EXPECT_FALSE(wasTipShown("墨鸦")) << "the duel isn't over yet";
  finishBattle();
  EXPECT_TRUE(wasTipShown(GameString(texts::lost) + std::string("：墨鸦")));
  EXPECT_EQ(shownPage(), Page::Hub);
}

TEST_F(BattlePage, VictoryInASeasonDuelBringsScoreAndPoints) {
  constexpr int kScore = 25, kShopPoints = 12;  // for a victory in the first group
  fightSeasonDuelInFirstGroup(kVictory);
  EXPECT_THAT(log(), testing::HasSubstr(formatText("%s*%d", GameString(texts::scoreGained), kScore)));
  const std::string gainedPoints = formatText("%s*%d", GameString(texts::seasonPoints), kShopPoints);
  EXPECT_EQ(countIn(log(), gainedPoints), 1) << "the log must have one line about the points for the shop";
}

// A defeat in the first group costs a score of 4, but the player's score can't fall below 0.
TEST_F(BattlePage, DefeatInASeasonDuelCostsAtMostTheWholeScore) {
  constexpr int kWholeScore = 3;
  Data::g_arena.PVPInfo.score = kWholeScore;
  fightSeasonDuelInFirstGroup(kDefeat);
  EXPECT_THAT(log(), testing::HasSubstr(formatText("%s*%d", GameString(texts::scoreLost), kWholeScore)));
}

TEST_F(BattlePage, DefeatInASeasonDuelBringsNoPointsForTheShop) {
  fightSeasonDuelInFirstGroup(kDefeat);
  EXPECT_EQ(countIn(log(), GameString(texts::seasonPoints)), 0);
}

// Outside battles, a short flash shows a new level. After a battle, a popup with a report shows it instead.
TEST_F(BattlePage, NewLevelIsReportedOnlyAfterTheBattle) {
  const char* const flash = "m_lbLevelUp";
  const char* const levelInReport = "m_pLevel";
  const uint16_t level = g_player.level;
  Data::g_people.lastLevelReport.level = level;  // so that only the new level is reported
  beginBattle();
  receiveLevel(level + 1);
  letSecondsPass(2);
  EXPECT_FALSE(find(flash)) << "the new level would reveal the result";
  finishBattle();
  saveGalleryPicture("level_report_after_battle.png");
  EXPECT_EQ(text(levelInReport), std::to_string(level + 1));
  EXPECT_FALSE(find(flash)) << "the report is enough";
}

TEST_F(BattlePage, LevelReportWaitsUntilNoChosenBattleIsQueued) {
  const char* report = "m_pShengJiTitle";
  Data::g_people.lastLevelReport.level = static_cast<uint16_t>(g_player.level - 1);  // a report is due
  beginBattle();
  queue().add(Data::BossBattle{1});  // the player chooses the next battle
  finishBattle();
  EXPECT_FALSE(find(report)) << "the report would cover the chosen battle, which comes next";

  beginBattle();
  queue().withdraw<Data::BossBattle>();
  finishBattle();
  EXPECT_TRUE(find(report)) << "no chosen battle follows";
}

// A clearance task asks the player to reach a chapter. The server reports that it is completed before the client has
// played back the victory that opens this chapter.
TEST_F(BattlePage, CompletedClearanceTaskIsHiddenUntilTheBattleIsOver) {
  constexpr uint8_t kTaskReached = 3, kClearance = 11;
  constexpr uint16_t kChapter = 2;
  beginBattle();
  receive(14, kTaskReached, Body().u8(kClearance).u16(kChapter));
  EXPECT_EQ(g_player.clearanceReached, 0) << "the reached chapter would reveal the victory";
  finishBattle();
  EXPECT_EQ(g_player.clearanceReached, kChapter);
}

TEST_F(BattlePage, QuickBattlesGlowWhileTheyAreFree) {
  EXPECT_TRUE(glows(kQuickBattles));
  receiveCounters({.quickBattlesToday = 1});
  EXPECT_FALSE(glows(kQuickBattles)) << "only the first quick battles of a day are free";
  receiveCounters({.quickBattlesToday = 0});
  EXPECT_TRUE(glows(kQuickBattles)) << "a new day has begun";
}

// A player without a VIP level can start quick battles twice a day: first for free, and then for 20 ingots.
TEST_F(BattlePage, ConfirmationBoxShowsThePriceOfQuickBattles) {
  constexpr int kSecondToday = 2, kIngots = 20, kVipLevel = 0, kTimesLeft = 1, kFreeTimesLeft = 0;
  receiveCounters({.quickBattlesToday = 1});
  tap(kQuickBattles);
  EXPECT_EQ(text(kQuestion),
            gameText(texts::quickBattlePrice, kSecondToday, kIngots, kVipLevel, kTimesLeft, kFreeTimesLeft));
}

TEST_F(BattlePage, QuickBattlesNeedAVictoryInTheChapter) {
  tap(kQuickBattles);                // opens a confirmation box
  receiveIdleChapter(2, kNeverWon);  // the idle battles move on before the player answers the question
  tap(kYesButton);
  EXPECT_TRUE(wasTipShown(texts::noVictoryInChapter));
  EXPECT_FALSE(glows(kQuickBattles)) << "the button glows only if quick battles are possible";
}

TEST_F(BattlePage, BattleBringsItsDropsEvenIfTheNextOneInterruptsIt) {
  beginBattleWithDrops(kIronSand, 1);
  letSecondsPass(1);  // the battle isn't over yet
  beginBattleWithDrops(kIronSand, 10);
  EXPECT_EQ(g_player.CountOf(kIronSand), 1u) << "the first battle has ended at once";
  finishBattle();
  EXPECT_EQ(g_player.CountOf(kIronSand), 1u + 10u);
}

TEST_F(BattlePage, DropsOfABattleWithAnIncompleteRecordArriveWhenTheNextBattleBegins) {
  const Record incomplete = {.rounds = 1, .totalRounds = 2};
  beginBattleWithDrops(kIronSand, 1, incomplete);
  beginBattleWithDrops(kIronSand, 10);
  EXPECT_EQ(g_player.CountOf(kIronSand), 1u) << "this is the drop of the first battle, whose record stays incomplete";
  finishBattle();
  EXPECT_EQ(g_player.CountOf(kIronSand), 1u + 10u);
}

TEST_F(BattlePage, DropsDontWaitForARecordThatWasLostWithTheConnection) {
  announceBattle();
  reconnect();
  receiveDrops(kIronSand, 3);
  EXPECT_EQ(g_player.CountOf(kIronSand), 3u);
}

TEST_F(BattlePage, RecordWithoutItsFirstMessageIsNotPlayed) {
  announceBattle();
  receiveRecord({.isFirstMessage = false});
  EXPECT_FALSE(hasPlaybackBegun());
}

TEST_F(BattlePage, PlaybackBeginsWhenAllMessagesOfTheRecordHaveArrived) {
  // A record of three rounds arrives in three messages.
  const Record firstPart = {.rounds = 1, .totalRounds = 3};
  const Record nextPart = {.rounds = 1, .totalRounds = 3, .isFirstMessage = false};
  announceBattle();
  receiveRecord(firstPart);
  receiveRecord(nextPart);
  EXPECT_FALSE(hasPlaybackBegun()) << "the last round is missing";
  receiveRecord(nextPart);
  EXPECT_TRUE(hasPlaybackBegun());
}

TEST_F(BattlePage, BossStandsInTheMiddleOfHisSide) {
  constexpr engine::Point kMiddleOfTheRightSide{378, 326};
  const char* const boss = "enemy5";  // the bosses of chapters have this slot
  beginBattle({.isBoss = true});
  ASSERT_TRUE(find(boss));
  EXPECT_EQ(find(boss)->position(), kMiddleOfTheRightSide);
}

TEST_F(BattlePage, VictoryOverABossCostsAnAttemptAtTheEndOfTheBattle) {
  g_player.bossAttempts = 1;
  beginBattle({.result = kVictory, .isBoss = true});
  EXPECT_EQ(g_player.bossAttempts, 1) << "only a victory costs an attempt, so a lower number would reveal it";
  finishBattle();
  EXPECT_EQ(g_player.bossAttempts, 0);
}

TEST_F(BattlePage, NumberOfBossAttemptsNeverBecomesNegative) {
  g_player.bossAttempts = 0;
  fightBattle({.result = kVictory, .isBoss = true});
  EXPECT_EQ(g_player.bossAttempts, 0);
}

TEST_F(BattlePage, BattleLeavesTheQueueAtItsEnd) {
  queue().add(Data::BossBattle{1});
  queue().startNext();
  fightBattle({.isBoss = true});
  EXPECT_FALSE(queue().isFighting<Data::BossBattle>());
}

TEST_F(BattlePage, BossAttemptIsNotSubtractedTwice) {
  Data::setBossAttempts(3);
  beginBattle({.isBoss = true});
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
// The client sends the player's choice of a chapter in the form of a request for an idle battle there.
std::string chosenChapter(uint16_t chapter) { return idleBattle(chapter); }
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
    setSecondsUntilNextBattle(kSecondsBetweenBattles);
  }

  // Returns the next request for a battle or a sweep, and skips all others. Returns "" if none arrives in time.
  std::string nextRequest() {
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
    return nextRequest();
  }
  // Lets the next battle become due, as if the last one had begun long ago.
  static void endCountdown() { g_player.lastPlaybackStart = 0; }
  // Changes the time at which the last battle has begun. The next one is due after kSecondsBetweenBattles.
  static void setSecondsUntilNextBattle(int seconds) {
    const int now = static_cast<int>(engine::steadyClock()) + g_player.clockOffset;
    g_player.lastPlaybackStart = now - (kSecondsBetweenBattles - seconds);
  }
  // Waits until the client gives up the battle that it has requested, because no record has arrived.
  static void waitInVainForRecord() { letSecondsPass(5.2f); }

  void requestNextBattleInVain() {
    requestAfterCountdown();
    waitInVainForRecord();
  }

  // Loses the connection, and signs in again some time later. In between, the client requests the next battle in vain.
  static void reconnectAfterAWhile() {
    beginReconnecting();
    letSecondsPass(kSecondsWithoutConnection);
    reconnect();
  }
  static constexpr float kSecondsWithoutConnection = 12;  // longer than waitInVainForRecord

  static constexpr const char* kSeasonOpponent = "蒙面人";
  static Data::SeasonDuel seasonDuel() { return {.opponent = kSeasonOpponent}; }
  static bool isSeasonDuelPending() { return queue().isDue<Data::SeasonDuel>(); }

  // Lets the player choose a chapter for the idle battles, and begins his victory over its boss. This opens the next
  // one.
  void chooseChapterAndBeginVictoryOverItsBoss(uint16_t chapter) {
    NextBattle::chooseIdleChapter(chapter);
    EXPECT_EQ(nextRequest(), requests::chosenChapter(chapter)) << "the client must send any choice";
    receiveIdleChapter(chapter);  // confirms the choice
    beginBattle({.isBoss = true, .chapter = chapter});
    receiveIdleChapter(static_cast<uint16_t>(chapter + 1));
  }

  // Returns the chapter of the next idle battle.
  static int nextIdleChapter() { return NextBattle::nextTitle().chapter; }

  // Simulates the server's reply that confirms the beginning of quick battles.
  static void receiveBeginningOfQuickBattles() { receive(8, BattleReply::SweepBegun, sweepBegun()); }
  // Ends a sweep, which requests the report about it.
  void requestSweepReport() {
    constexpr uint16_t kBattles = 1;
    GameNet::Send_Net_GS_BATTLE_SWEEP_END(kMission, kBattles);
    EXPECT_THAT(nextRequest(), testing::StartsWith(requests::kEndOfSweep));
  }
  // Requests the battle against the first boss, as the beginner's guide asks.
  void requestBossBattleForGuide() {
    g_guide.GuideId = GuideStep::FirstBoss;
    setGuideBossUndecided(true);
    queue().add(Data::BossBattle{1});
    requestAfterCountdown();
  }

  static bool wasTipAboutVictoryShown() { return wasTipShown(GameString(texts::won) + std::string("：")); }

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

TEST_F(BattleRequests, IdleBattleReplacesABossBattleThatNeverBegins) {
  constexpr uint16_t kBossChapter = 3;
  NextBattle::chooseBoss(kBossChapter);
  EXPECT_EQ(requestAfterCountdown(), requests::bossBattle(kBossChapter));
  waitInVainForRecord();  // the server doesn't reply
  EXPECT_EQ(nextRequest(), requests::idleBattle(kIdleChapter)) << "the idle battles must stay in their chapter";
  EXPECT_FALSE(queue().isDue<Data::BossBattle>()) << "the client has given up this battle, and must not repeat it";
}

// Quick battles take place in the chapter of the idle battles, and need a victory there.
TEST_F(BattleRequests, QuickBattlesStayPossibleWhenABossOfAnotherChapterIsChosen) {
  NextBattle::chooseBoss(3);
  tap(kQuickBattles);
  EXPECT_TRUE(find(kYesButton)) << "a confirmation box offers quick battles";
}

TEST_F(BattleRequests, BossBattleIsSkippedIfThePlayerHasNoAttemptLeft) {
  NextBattle::chooseBoss(3);
  g_player.bossAttempts = 0;  // a sweep has used up the last one
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(kIdleChapter));
  EXPECT_TRUE(wasTipShown(texts::noBossAttempt));
}

TEST_F(BattleRequests, NextChosenBattleFollowsASkippedBossBattle) {
  g_player.bossAttempts = 0;  // so the boss battle must be skipped
  NextBattle::chooseBoss(3);
  NextBattle::chooseNobleHouse(1);
  EXPECT_THAT(NextBattle::nextTitle().title, testing::HasSubstr(GameString(texts::nobleHouse)));
  EXPECT_THAT(requestAfterCountdown(), testing::StartsWith(requests::nobleHouse(1)));
}

// While the client reconnects, any request can get lost. So it only requests idle battles.
TEST_F(BattleRequests, ChosenBossBattleWaitsWhileTheClientReconnects) {
  NextBattle::chooseBoss(3);
  beginReconnecting();
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(kIdleChapter));
  waitInVainForRecord();
  reconnect();
  EXPECT_TRUE(queue().isWaiting<Data::BossBattle>()) << "the player still wants to fight the boss";
}

TEST_F(BattleRequests, ChoiceOfAnIdleChapterWithdrawsOnlyBossBattles) {
  queue().add(Data::Robbery{});
  NextBattle::chooseBoss(3);
  NextBattle::chooseIdleChapter(1);
  EXPECT_FALSE(queue().isWaiting<Data::BossBattle>());
  EXPECT_TRUE(wasTipShown(texts::bossesWithdrawn));
  EXPECT_TRUE(queue().isWaiting<Data::Robbery>());
}

TEST_F(BattleRequests, PlayerWithOneAttemptFightsTheBossWhoWasChosenLast) {
  constexpr int kFirstChoice = 3, kLastChoice = 2;  // chapters, each of which has a boss
  g_player.bossAttempts = 1;
  NextBattle::chooseBoss(kFirstChoice);
  NextBattle::chooseBoss(kLastChoice);
  const auto* next = std::get_if<Data::BossBattle>(queue().findNext());
  ASSERT_TRUE(next) << "the next battle must be against a boss";
  EXPECT_EQ(next->chapter, kLastChoice);
}

// The record of a late battle arrives only after the client has given up waiting for it.
TEST_F(BattleRequests, LateBattleStillShowsItsTitleAndResult) {
  const struct {
    const char* label;
    Data::Challenge battle;
    Record record;  // the server's record of this battle
  } cases[] = {{.label = "noble house", .battle = Data::NobleHouseBattle{1}, .record = {.kind = Data::PVE_NOBLE_HOUSE}},
               {.label = "boss", .battle = Data::BossBattle{3}, .record = {.isBoss = true, .chapter = 3}},
               {.label = "arena duel", .battle = Data::ArenaChallenge{}, .record = {.isDuel = true}}};
  for (const auto& [label, battle, record] : cases) {
    SCOPED_TRACE(label);
    queue().add(battle);
    const std::string title = NextBattle::nextTitle().title;
    requestNextBattleInVain();
    beginBattle(record);
    EXPECT_EQ(text(kTitle), title);
    const bool hasTitleSkull = find(kBossSkull) != nullptr;
    EXPECT_EQ(hasTitleSkull, record.isBoss) << "a skull belongs to the title of each boss battle, and to no other";
    finishBattle();
    EXPECT_TRUE(wasTipAboutVictoryShown());
    forgetTips();
  }
}

// The record of the boss battle doesn't arrive. So the client requests an idle battle, whose record arrives.
TEST_F(BattleRequests, IdleBattleIsNotTakenForALateBattle) {
  queue().add(Data::BossBattle{3});
  const std::string titleOfBossBattle = NextBattle::nextTitle().title;
  requestNextBattleInVain();
  beginIdleBattle();
  EXPECT_NE(text(kTitle), titleOfBossBattle);
  EXPECT_FALSE(find(kBossSkull)) << "only the title of a boss battle has a skull";
  finishBattle();
  EXPECT_FALSE(wasTipAboutVictoryShown()) << "tips report only battles that the player has chosen";
}

// The duel has already cost an attempt, so the client must not give up the duel.
TEST_F(BattleRequests, SeasonDuelIsRequestedAgainUntilItBegins) {
  queue().add(seasonDuel());
  EXPECT_EQ(requestAfterCountdown(), requests::seasonDuel());
  receiveRefusal(kBattleTooEarly);
  EXPECT_EQ(requestAfterCountdown(), requests::seasonDuel()) << "the server has refused the first request";

  // The server doesn't reply to the second request. So the client first continues with an idle battle.
  waitInVainForRecord();
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(kIdleChapter));
  fightBattle();
  EXPECT_EQ(requestAfterCountdown(), requests::seasonDuel()) << "the duel still hasn't begun";
}

// The server doesn't reply to the request for a season duel. So an idle battle comes first, and then the duel.
TEST_F(BattleRequests, TitleDoesntNameASeasonDuelBeforeItBegins) {
  const std::string titleOfIdleBattles = NextBattle::nextTitle().title;
  queue().add(seasonDuel());
  requestNextBattleInVain();
  beginIdleBattle();
  EXPECT_EQ(text(kTitle), titleOfIdleBattles) << "the duel hasn't begun yet";
  finishBattle();

  requestAfterCountdown();  // requests the duel again
  beginBattle({.isDuel = true});
  EXPECT_EQ(text(kTitle), GameString(texts::seasonDuel));
}

TEST_F(BattleRequests, RobberyStaysInTheQueueWithoutAConnection) {
  queue().add(Data::Robbery{});
  GameNet::resetGameSocket();  // closes the connection
  endCountdown();
  letSecondsPass(kSecondsWithoutConnection);
  EXPECT_TRUE(queue().isWaiting<Data::Robbery>()) << "the player still wants to rob the escort";
}

TEST_F(BattleRequests, PlayerIsWarnedIfTheConnectionBreaksBeforeAChosenBattleBegins) {
  const Data::ArenaChallenge challenge;
  queue().add(challenge);
  EXPECT_EQ(requestAfterCountdown(), requests::arenaDuel(challenge.opponent.roleId));
  reconnectAfterAWhile();
  EXPECT_TRUE(wasTipShown(texts::checkLastAction)) << "the player must learn that the duel may not take place";
}

TEST_F(BattleRequests, LostConnectionCausesAWarningAboutABattleThatNeverBegan) {
  queue().add(Data::BossBattle{1});
  requestNextBattleInVain();
  reconnect();  // after the connection was lost
  EXPECT_TRUE(wasTipShown(texts::checkLastAction)) << "the player must learn that the battle may not take place";
}

TEST_F(BattleRequests, PlayerIsNotWarnedIfTheRequestForAnIdleBattleIsLost) {
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(kIdleChapter));
  reconnectAfterAWhile();
  EXPECT_FALSE(wasTipShown(texts::checkLastAction));
}

TEST_F(BattleRequests, IdleBattleReplacesARefusedDuelAtOnce) {
  const Data::ArenaChallenge challenge;
  queue().add(challenge);
  EXPECT_EQ(requestAfterCountdown(), requests::arenaDuel(challenge.opponent.roleId));
  receiveRefusal(kAnyReason);
  letSecondsPass(0.1f);
  EXPECT_EQ(nextRequest(), requests::idleBattle(kIdleChapter)) << "the client must not wait for the duel's record";
}

TEST_F(BattleRequests, RefusedIdleBattleIsNotRepeatedAtOnce) {
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(kIdleChapter));
  receiveRefusal(kAnyReason);
  letSecondsPass(1);
  EXPECT_EQ(nextRequest(), "") << "the client must wait until the next battle is due";
}

TEST_F(BattleRequests, PageStopsWaitingForARecordThatWasLostWithTheConnection) {
  requestAfterCountdown();
  reconnectAfterAWhile();  // the server reports that the requested battle has begun in the meantime
  waitInVainForRecord();
  const bool isWaitingForRecord = g_pBattleLayer->isRequested();
  EXPECT_FALSE(isWaitingForRecord) << "the record will never arrive, so the countdown to the next battle must begin";
}

// At each login, the server cancels the player's season duel, and returns the attempt.
TEST_F(BattleRequests, LoginWithdrawsARequestedSeasonDuel) {
  queue().add(seasonDuel());
  EXPECT_EQ(requestAfterCountdown(), requests::seasonDuel());
  reconnect();
  EXPECT_FALSE(isSeasonDuelPending()) << "the client must not request the cancelled duel again";
}

// At each login, the server cancels the player's season duel, and returns the attempt.
TEST_F(BattleRequests, LoginWithdrawsASeasonDuelThatIsNotRequestedYet) {
  queue().add(seasonDuel());
  reconnect();
  EXPECT_FALSE(isSeasonDuelPending()) << "the client must not request the cancelled duel";
  EXPECT_TRUE(wasTipShown(texts::checkLastAction)) << "the player must learn that the duel won't take place";
}

TEST_F(BattleRequests, TipAboutASeasonDuelNamesItsOpponentEvenIfTheRecordArrivesLate) {
  setArenaOpponent("墨鸦");
  setSeasonOpponent(kSeasonOpponent);
  queue().add(seasonDuel());
  EXPECT_EQ(requestAfterCountdown(), requests::seasonDuel());
  waitInVainForRecord();
  fightBattle({.isDuel = true});  // the late record
  EXPECT_TRUE(wasTipShown(kSeasonOpponent)) << "the tip about the result must not name the opponent from the arena";
  EXPECT_FALSE(isSeasonDuelPending()) << "the duel is over";
}

// The beginner's guide has told the player to challenge the first boss. If the record of this battle never arrives,
// only the highest open chapter shows who has won.
TEST_F(BattleRequests, GuideContinuesIfTheRecordOfAVictoryOverTheBossIsMissing) {
  requestBossBattleForGuide();
  g_player.highestOpenChapter = 2;  // the victory opens this chapter
  waitInVainForRecord();
  EXPECT_EQ(g_guide.GuideId, kFirstBossBeaten);
}

// If the record of a battle against a boss never arrives, only the highest open chapter shows who has won.
TEST_F(BattleRequests, GuideReturnsToTheBossIfTheRecordOfADefeatIsMissing) {
  requestBossBattleForGuide();
  g_player.highestOpenChapter = 1;  // the player has lost: a victory would have opened chapter 2
  waitInVainForRecord();
  EXPECT_EQ(g_guide.GuideId, kReturnToFirstBoss);
}

TEST_F(BattleRequests, GuideContinuesWhenTheRecordOfAVictoryOverTheBossArrivesLate) {
  g_guide.GuideId = kReturnToFirstBoss;  // without the record, the battle seemed to be lost
  fightBattle({.isBoss = true});
  EXPECT_EQ(g_guide.GuideId, kFirstBossBeaten);
}

// --- The chapter of the idle battles ---

// The player may leave the game before the next battle. His choice must not be lost then.
TEST_F(BattleRequests, ChapterChosenBetweenTwoBattlesIsSentAtOnce) {
  setSecondsUntilNextBattle(2);
  NextBattle::chooseIdleChapter(2);
  EXPECT_EQ(nextRequest(), requests::chosenChapter(2)) << "the client must not wait for two more seconds";
}

// Quick battles take place in the chapter of the idle battles. Until the server confirms that these have moved to the
// chosen chapter, the client behaves as if the player hadn't won there yet.
TEST_F(BattleRequests, QuickBattlesWaitUntilTheServerConfirmsTheChosenChapter) {
  NextBattle::chooseIdleChapter(2);
  tap(kQuickBattles);
  EXPECT_TRUE(wasTipShown(texts::noVictoryInChapter)) << "the idle battles are still in chapter 1";
  receiveIdleChapter(2);
  waitForUpdate();
  tap(kQuickBattles);
  EXPECT_TRUE(find(kYesButton)) << "a confirmation box offers quick battles";
}

TEST_F(BattleRequests, LastChosenChapterCounts) {
  NextBattle::chooseIdleChapter(2);
  NextBattle::chooseIdleChapter(3);
  EXPECT_EQ(nextRequest(), requests::chosenChapter(2));
  EXPECT_EQ(nextRequest(), requests::chosenChapter(3)) << "the client doesn't wait for the first reply";
  receiveIdleChapter(2);
  EXPECT_EQ(nextIdleChapter(), 3) << "the reply to the first request must not undo the second choice";
  receiveIdleChapter(3);
  EXPECT_EQ(nextIdleChapter(), 3);
}

TEST_F(BattleRequests, ChapterChosenAfterTheRequestForABattleIsSentSeparately) {
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(1));
  NextBattle::chooseIdleChapter(2);
  beginBattle();
  receiveIdleChapter(1);  // belongs to the requested battle
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::chosenChapter(2)) << "the request for the battle contained the former chapter";
}

TEST_F(BattleRequests, ChapterChosenWhileTheClientReconnectsIsSentAfterTheLogin) {
  beginReconnecting();
  NextBattle::chooseIdleChapter(3);
  reconnect();
  receiveReport(3);  // about the player's absence; it doesn't confirm his choice, although it names the same chapter
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::chosenChapter(3)) << "the server hasn't received the choice yet";
}

TEST_F(BattleRequests, ChapterOfTheCurrentBattleDoesntReplaceTheChosenOne) {
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(1));
  NextBattle::chooseIdleChapter(2);
  beginBattle();
  receiveIdleChapter(1);  // belongs to the current battle
  EXPECT_EQ(nextIdleChapter(), 2) << "the choice is for the next battle";
  finishBattle();
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(2));
}

TEST_F(BattleRequests, IdleBattlesCanLeaveAChosenChapterAfterTheFirstBattleThere) {
  NextBattle::chooseIdleChapter(2);
  beginIdleBattle(2);
  receiveIdleChapter(3);  // a victory has moved the idle battles on to this chapter
  EXPECT_EQ(nextIdleChapter(), 3) << "the player's choice must not take them back to chapter 2";
}

TEST_F(BattleRequests, NextChapterIsNotAnnouncedDuringTheVictoryOverTheBoss) {
  chooseChapterAndBeginVictoryOverItsBoss(2);
  EXPECT_EQ(nextIdleChapter(), 3) << "the victory moves the idle battles on to the next chapter";
  waitForUpdate();
  EXPECT_FALSE(find(kNextBattle)) << "an announcement of chapter 3 would reveal the victory";
}

TEST_F(BattleRequests, VictoryOverTheBossMovesTheIdleBattlesOnEvenIfTheirCurrentChapterWasChosen) {
  chooseChapterAndBeginVictoryOverItsBoss(kIdleChapter);
  EXPECT_EQ(nextIdleChapter(), kIdleChapter + 1);
}

// After a victory, the idle battles move on to the next chapter, unless the player has chosen to stay.
TEST_F(BattleRequests, ChoiceToStayInTheChapterIsSentEvenIfTheNextChapterHasOpened) {
  EXPECT_EQ(requestAfterCountdown(), requests::idleBattle(1));
  NextBattle::chooseIdleChapter(1);
  beginIdleBattle();
  receiveIdleChapter(2);  // the server doesn't know the player's choice yet
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::chosenChapter(1)) << "the idle battles must return to chapter 1";
}

// The client repeats the player's choice of a chapter until the server confirms it by sending this chapter. But the
// server also sends a chapter with each report about quick battles or a sweep.
TEST_F(BattleRequests, ReportOfQuickBattlesOrASweepDoesntConfirmAChosenChapter) {
  NextBattle::chooseIdleChapter(kIdleChapter);
  EXPECT_EQ(nextRequest(), requests::chosenChapter(kIdleChapter));
  receiveBeginningOfQuickBattles();
  receiveReport(kIdleChapter);
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::chosenChapter(kIdleChapter)) << "the client must repeat the unconfirmed choice";

  requestSweepReport();
  receiveReport(kIdleChapter);
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::chosenChapter(kIdleChapter)) << "the client must repeat the unconfirmed choice";
}

// The server replies to a chosen chapter with the next battle if it is due. This battle would end the current one.
TEST_F(BattleRequests, ChosenChapterIsNotSentWhileItCouldEndTheCurrentBattle) {
  beginBattle();
  setSecondsUntilNextBattle(2);
  NextBattle::chooseIdleChapter(3);
  waitForUpdate();
  EXPECT_EQ(nextRequest(), "") << "the next battle is nearly due";
  setSecondsUntilNextBattle(20);
  waitForUpdate();
  EXPECT_EQ(nextRequest(), requests::chosenChapter(3));
}

TEST_F(BattleRequests, RefusedChoiceOfAChapterIsSentAgainAfterTheBattle) {
  beginBattle();
  NextBattle::chooseIdleChapter(3);
  EXPECT_EQ(nextRequest(), requests::chosenChapter(3));
  receiveRefusal(kBattleTooEarly);
  finishBattle();
  EXPECT_EQ(nextRequest(), requests::chosenChapter(3));
}

TEST_F(BattleRequests, BossBattleKeepsItsTitleWithoutAttemptsLeft) {
  NextBattle::chooseBoss(3);
  const std::string title = NextBattle::nextTitle().title;
  requestAfterCountdown();
  beginBattle({.isBoss = true, .chapter = 3});
  g_player.bossAttempts = 0;  // the server has already subtracted the attempt
  waitForUpdate();
  EXPECT_EQ(text(kTitle), title);
  EXPECT_TRUE(find(kBossSkull)) << "a skull beside the title marks a battle against a boss";
}

// --- The boss hint: a button that suggests a battle against the chapter's boss ---

TEST_F(BattlePage, BossHintLeadsToTheMap) {
  letBossHintAppear();
  tap(kBossHint);
  EXPECT_EQ(shownPage(), Page::StoryMap);
}

TEST_F(BattlePage, BossHintGlowsWhileThePlayerHasABossAttempt) {
  letBossHintAppear();
  EXPECT_FALSE(glows(kBossHint)) << "no attempt is left";
  g_player.bossAttempts = 1;
  root()->updateScreens();
  EXPECT_TRUE(glows(kBossHint));
}

// The boss hint suggests a battle against the chapter's boss to a player who wins nearly all idle battles there.
TEST_F(BattlePage, BossHintAppearsOnlyAfterAVictory) {
  receiveHighWinRateIn(kIdleChapter);
  fightBattle({.result = kDefeat});
  EXPECT_FALSE(find(kBossHint));
  fightBattle({.result = kVictory});
  EXPECT_TRUE(find(kBossHint));
}

TEST_F(BattlePage, BossHintStaysUntilTheIdleBattlesMoveToAnotherChapter) {
  constexpr uint16_t kHarderChapter = kIdleChapter + 1, kLowWinRate = 50;  // percent
  letBossHintAppear();
  fightBattle({.result = kDefeat});
  EXPECT_TRUE(find(kBossHint)) << "the player still wins nearly all battles in this chapter";

  receiveIdleChapter(kHarderChapter, kLowWinRate);
  fightBattle({.result = kDefeat});
  EXPECT_FALSE(find(kBossHint));
  fightBattle({.result = kVictory});
  EXPECT_FALSE(find(kBossHint)) << "the victories in the former chapter don't count in this one";
}

// --- Partners ---

TEST_F(BattlePage, ListOfPartnersOpensAtLevel15) {
  constexpr uint16_t kRequiredLevel = 15;
  constexpr float kClosed = 0, kOpen = 1;
  const auto widthOfList = [] { return find(kPartners)->scaleX(); };
  g_player.SetLevel(kRequiredLevel - 1);
  tap(kPartnerListButton);
  EXPECT_TRUE(wasTipShown(std::to_string(kRequiredLevel))) << "the tip names the required level";
  run(0.5f);
  EXPECT_EQ(widthOfList(), kClosed);

  g_player.SetLevel(kRequiredLevel);
  tap(kPartnerListButton);
  run(0.5f);
  EXPECT_EQ(widthOfList(), kOpen);
}

TEST_F(BattlePage, HeroFromTheReserveReplacesTheHeroInHisSlot) {
  receiveHeroMove({.hero = kPartner, .from = kReserve, .to = 1});
  EXPECT_EQ(heroInSlot(1), kPartner);
  receiveHeroMove({.hero = kOtherPartner, .from = kReserve, .to = 1});
  EXPECT_EQ(heroInSlot(1), kOtherPartner);
  EXPECT_EQ(g_player.GetHero(kPartner)->position, kReserve);
}

TEST_F(BattlePage, HeroMovesToAnEmptySlotOrChangesPlacesWithAnotherHero) {
  placePartnersInSlot1AndReserve();
  receiveHeroMove({.hero = kPartner, .from = 1, .to = 2});
  EXPECT_EQ(heroInSlot(2), kPartner);
  receiveHeroMove({.hero = kLeadHero, .from = 0, .to = 2});
  EXPECT_EQ(heroInSlot(2), kLeadHero);
  EXPECT_EQ(heroInSlot(0), kPartner) << "the two heroes have changed places";
}

TEST_F(BattlePage, SlotStaysEmptyIfThePlayerLacksTheHero) {
  constexpr uint64_t kUnknownHero = 999;
  receiveHeroMove({.hero = kUnknownHero, .from = kReserve, .to = 1});
  EXPECT_EQ(heroInSlot(1), kNobody);
}

// When a partner goes into battle, the order of the list changes, so that another partner is under the finger. After
// this change, taps on the same place are ignored for 0.3 seconds.
TEST_F(BattlePage, QuickSecondTapDoesntSendAnotherPartnerIntoBattle) {
  constexpr engine::Point kButtonOfOtherPartner{142, 140};
  constexpr float kShortPause = 0.1f, kLongPause = 0.5f;  // seconds
  const auto tapSendsPartner = [&] {
    tapImpatiently(kButtonOfOtherPartner);
    return Data::isWaiting();  // for the reply to the request
  };
  g_player.openLineupSlots = 3;  // for the lead hero and both partners
  tap(kPartnerListButton);
  run(1);
  ASSERT_TRUE(tapSendsPartner());
  run(kLongPause);
  receiveHeroMove({.hero = kOtherPartner, .from = kReserve, .to = 1});  // changes the order of the list
  run(kShortPause);
  EXPECT_FALSE(tapSendsPartner()) << "the player can't have seen the new order yet";
  run(kLongPause);
  EXPECT_TRUE(tapSendsPartner()) << "by now, the player has seen the new order";
}

TEST_F(BattlePage, PartnerIsUnlockedWhenThePlayerReachesHisLevelOnAnotherPage) {
  constexpr uint16_t kLockedPartner = 12, kRequiredLevel = 20;  // according to the hero table
  const std::string lockText = gameText(texts::levelNeeded, kRequiredLevel);
  addHero(kLockedPartner, kReserve);
  g_player.SetLevel(kRequiredLevel - 1);
  root()->updateScreens();
  EXPECT_THAT(text(kPartners), testing::HasSubstr(lockText));

  Game::OpenInterface(Page::Hub);
  receiveLevel(kRequiredLevel);
  Game::OpenInterface(Page::Battle);
  EXPECT_THAT(text(kPartners), testing::Not(testing::HasSubstr(lockText))) << "this partner is unlocked now";
}

// The beginner's guide asks the player to open the list of partners, and then to send one from the reserve into battle.
TEST_F(BattlePage, GuideLeadsThePlayerToSendAPartnerIntoBattle) {
  placePartnersInSlot1AndReserve();
  g_guide.GuideId = kStepOpenList;
  tap(kPartnerListButton);
  EXPECT_EQ(g_guide.GuideId, kStepSendPartner);
  closeGuideMask();
  run(0.5f);
  tap(kPartnerInReserve);
  EXPECT_EQ(g_guide.GuideId, kStepAfterSendPartner);
  EXPECT_EQ(shownPage(), Page::Battle) << "the partner's page must not open";
}

TEST_F(BattlePage, GuideSkipsTheStepThatSendsAPartnerIntoBattleIfTheReserveIsEmpty) {
  placePartnersInSlot1AndReserve();
  receiveHeroMove({.hero = kOtherPartner, .from = kReserve, .to = 2});
  g_guide.GuideId = kStepOpenList;
  tap(kPartnerListButton);
  EXPECT_EQ(g_guide.GuideId, kStepAfterSendPartner);
}

// Without the guide, a second tap on the button would close the list.
TEST_F(BattlePage, ListOfPartnersStaysOpenIfTheGuideAsksThePlayerToOpenIt) {
  tap(kPartnerListButton);
  run(0.5f);
  g_guide.GuideId = kStepOpenList;
  tap(kPartnerListButton);
  closeGuideMask();
  run(0.5f);
  EXPECT_TRUE(find("m_BtnSelect")) << "the open list must show its buttons";
}

// The beginner's guide asks the player to send a partner from the reserve into battle.
TEST_F(BattlePage, TapOnAPartnerInTheLineupDoesntCompleteTheStepOfTheGuide) {
  placePartnersInSlot1AndReserve();
  tap(kPartnerListButton);
  run(0.5f);
  g_guide.GuideId = kStepSendPartner;
  tap(kPartnerInLineup);
  EXPECT_EQ(g_guide.GuideId, kStepSendPartner);
  EXPECT_EQ(shownPage(), Page::Heroes) << "a tap on this partner opens his page";
}

// --- Test servers ---

class BattlesWithTestServers : public GameTest {
 protected:
  // Faults that the servers simulate; see peer/Misbehaviour.cpp.
  static constexpr const char* kOneRoundPerMessage = "short-packets";
  static constexpr const char* kOneRoundPerMessageAndShortConnections =
      "short-packets,"
      "game:close-once=8/3,"  // the game server closes the connection after the first message of the first battle
      "game:close=90";        // the server closes each further connection after 90 messages

  // Creates an account and a role, and waits for the battle page.
  void startGameWithServers(const std::string& misbehaviour) {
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

// The game is paused while it plays a battle back. To cover long battles, too, the server sends each round separately.
TEST_F(BattlesWithTestServers, BattlesContinueAfterAPauseAndOnOtherPages) {
  startGameWithServers(kOneRoundPerMessage);
  ASSERT_TRUE(nextBattleBegins());
  run(1);
  RunningGame::game().pause();
  RunningGame::game().resume();
  EXPECT_TRUE(nextBattleBegins()) << "the pause must not end the battles";
  Game::OpenInterface(Page::Hub);
  EXPECT_TRUE(nextBattleBegins()) << "the battles must continue while the hub is open";
}

// The server closes the connection again and again, even between two messages of the same battle.
TEST_F(BattlesWithTestServers, BattlesContinueAfterLostConnections) {
  startGameWithServers(kOneRoundPerMessageAndShortConnections);
  for (int battle = 0; battle < 4; ++battle) {
    ASSERT_TRUE(nextBattleBegins()) << "battle " << battle;
  }
}

}  // namespace
}  // namespace Halvorn
