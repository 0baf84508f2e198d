#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Requests/WealthGod.h"
#include "Classes/UI/Events/TapMammonLayer.h"
#include "engine/Device.h"
#include "tests/game/HubTest.h"
#include "tests/game/battle/BattleReplies.h"

namespace Halvorn {
namespace {

using Data::g_events;
using peer::Body;

// --- The wealth god ---

// State of the wealth god, whom the player taps for silver. In a *run*, the player has a few seconds for his taps. The
// tenth run is the *challenge*, in which the taps also take the god's life.
struct WealthGod {
  uint8_t nextRun;
  uint32_t coolDown = 0;  // seconds until the next run
  bool canChallenge = false;
};

class WealthGodTest : public HubTest {
 protected:
  static constexpr double kNow = 1000;  // seconds on the clock
  static constexpr int kCombatPower = 120;

  // Buttons in the popup of the god.
  static constexpr const char* kStartRun = "m_pStart_Worship";
  static constexpr const char* kStartChallenge = "m_pWorship_wu";

  static constexpr engine::Point kGod{240, 440};  // position of his figure
  static constexpr WealthGod kOpenChallenge{.nextRun = 9, .canChallenge = true};

  // Simulates the server's message about the god.
  static void receiveGod(const WealthGod& god) {
    constexpr uint8_t kGodState = 73;  // sub id
    constexpr uint8_t kLevel = 1, kCoolDownsToday = 2, kCanLevelUp = 0;
    constexpr uint32_t kPaidCoolDowns = 1, kOpenedPackets = 0;
    Body body;
    body.u8(kLevel).u8(god.nextRun).u8(kCoolDownsToday).u32(god.coolDown).u8(god.canChallenge).u8(kCanLevelUp);
    receive(2, kGodState, body.u32(kPaidCoolDowns).u32(kOpenedPackets));
  }
  // Opens the popup of the god from the hub.
  static void openWealthGod() {
    engine::setClock(kNow);
    addLeadHero(kCombatPower);
    openHub(20);
    tap("panelToggle");
    run(0.5f);
    tap("wealthGod");
    EXPECT_FALSE(find(kStartRun)) << "the server hasn't sent the state of the god yet";
    receiveGod({.nextRun = 1});
    skipPendingReplies();
  }
};

TEST_F(WealthGodTest, ChallengeIgnoresTapsThatAreTooQuick) {
  // Each tap takes as much of the god's life as the player has combat power.
  constexpr int kFullLife = 1000;
  const auto shownLife = [] { return text("lb_final_exp"); };
  const auto lifeAfter = [](int taps) { return formatText("%d/%d", kFullLife - taps * kCombatPower, kFullLife); };
  const auto tapTwice = [](float secondsBetween) {
    tap(kGod);
    run(secondsBetween);
    tapAtOnce(kGod);
    run(0.2f);
  };

  openWealthGod();
  receiveGod(kOpenChallenge);
  tap(kStartChallenge);
  ASSERT_TRUE(find("numCountDown")) << "the challenge has begun";
  receiveGod(kOpenChallenge);
  EXPECT_EQ(text("lb_manmon_guanka"), "10/10") << "the challenge is the tenth run";
  EXPECT_EQ(shownLife(), lifeAfter(0));

  tapTwice(0.04f);
  EXPECT_EQ(shownLife(), lifeAfter(1)) << "only the first of two quick taps counts";
  tapTwice(0.1f);
  EXPECT_EQ(shownLife(), lifeAfter(3)) << "both taps count if there is a tenth of a second between them";
  receiveGod(kOpenChallenge);
  EXPECT_EQ(shownLife(), lifeAfter(3)) << "new data of the god must not restart the challenge";
}

TEST_F(WealthGodTest, QuickTapsAfterARunDoNotPayForTheNextOne) {
  constexpr engine::Point kButton{400, 96};  // starts a run, or pays for the end of the cool-down
  const auto tapQuickly = [](float seconds) {
    for (float passed = 0; passed < seconds; passed += 0.1f) {
      tapAtOnce(kButton);
      run(0.1f);
    }
  };
  openWealthGod();
  Data::g_player.ingots = 1000;
  tap(kStartRun);
  tapQuickly(7.5f);  // until the run is over, and the client has reported its end

  // The reply begins the cool-down, but the player still taps.
  receiveGod({.nextRun = 2, .coolDown = 20000});
  Data::g_Loading = Data::WaitPhase::ReplyHandled;  // the server has replied to the report
  tapQuickly(1);
  ASSERT_TRUE(find("m_pYuanBao_cost")) << "the button under the finger now costs ingots";
  EXPECT_FALSE(isWaitingForReply()) << "quick taps must not pay";

  run(0.3f);
  tap(kButton);
  EXPECT_TRUE(isWaitingForReply()) << "after a pause, a tap pays";
}

TEST_F(WealthGodTest, PlayerCanStartAgainAfterARefusedRun) {
  constexpr int32_t kAnyReason = 204;
  openWealthGod();
  tap(kStartRun);
  EXPECT_FALSE(find(kStartRun)) << "the run has begun";
  run(8);  // until the run is over, and the client has reported its end
  receive(2, PlayerReply::Refusal, Body().i32(kAnyReason));
  skipPendingReplies();
  run(0.1f);
  EXPECT_TRUE(find(kStartRun)) << "the player can start the next run";
}

TEST_F(WealthGodTest, CoolDownPassesWithTheClock) {
  constexpr uint32_t kGodRestsText = 1460;
  constexpr uint32_t kCoolDown = 5 * 3600 + 33 * 60 + 20;  // seconds of 05:33:20
  openWealthGod();
  receiveGod({.nextRun = 2, .coolDown = kCoolDown});
  run(1);
  EXPECT_EQ(text("m_pTime"), "05:33:20");
  EXPECT_EQ(text("m_pYuanBao_cost"), "20") << "the second cool-down that the player pays for today has this price";
  tap(kStartRun);
  EXPECT_TRUE(wasTipShown(kGodRestsText));

  engine::setClock(kNow + kCoolDown - 10);
  EXPECT_EQ(GameNet::wealthGodSecondsLeft(), 10);
  engine::setClock(kNow + kCoolDown + 1);
  run(1);
  EXPECT_FALSE(find("m_pTime")) << "the cool-down is over";
}

TEST_F(WealthGodTest, PopupIsGoneAsSoonAsThePlayerClosesIt) {
  openWealthGod();
  tap("m_pClose");
  EXPECT_FALSE(g_pTapMammonLayer) << "only its picture may still be visible, because it fades out";
}

// --- The world boss, whom all players of a server attack together ---

class WorldBossTest : public HubTest {
 protected:
  // Sub ids of messages with main id 19.
  enum BossMessage : uint8_t { Attack = 1, Ranking = 2, BossState = 3 };

  void SetUp() override {
    HubTest::SetUp();
    addLeadHero(1600);
    openHub(20);
  }
  // Simulates the server's message about a boss whom the player hasn't attacked yet.
  static void receiveBoss(int secondsUntilStart) {
    constexpr int kBoss = 0, kLife = 500;
    receive(19, BossState, Body().i32(kBoss).i32(secondsUntilStart).i32(kLife).zeros(16));
  }
  // Simulates the server's message about another player's attack, which kills the boss if `lifeLeft` is kDead.
  static constexpr uint32_t kDead = 0;
  static void receiveAttack(const std::string& attacker, uint32_t damage, uint32_t lifeLeft) {
    constexpr size_t kNameField = 28;  // bytes
    const bool isKilled = lifeLeft == kDead;
    receive(19, Attack, Body().raw(attacker).padTo(kNameField).u32(damage).u32(lifeLeft).u8(isKilled));
  }
  // Simulates the server's ranking of the attackers. It contains only the player who has killed the boss, and the
  // signed-in player.
  static void receiveRanking(uint32_t ownDamage, uint32_t ownRank) {
    constexpr uint8_t kOthers = 0;
    const Body killer = attacker(8, 500, 1), player = attacker(9, ownDamage, ownRank);
    receive(19, Ranking, Body().raw(killer.bytes()).raw(player.bytes()).u8(kOthers));
  }

 private:
  static Body attacker(uint32_t roleId, uint32_t damage, uint32_t rank) {
    constexpr uint32_t kLevel = 20, kRealmPoints = 30, kHeraldry = 15;
    constexpr uint8_t kPercentOfDamage = 9;
    Body body;
    body.u32(roleId).u32(kLevel).u32(damage).u32(rank).zeros(4).u32(kRealmPoints).u32(kHeraldry).zeros(4);
    return body.u8(kPercentOfDamage).text("Li", 24);
  }
};

TEST_F(WorldBossTest, PagesFollowTheFightFromItsStartToTheBosssDeath) {
  const std::string noRank = "---";

  // The player waits until the boss appears.
  receiveBoss(3);
  Game::OpenInterface(Page::WorldBossIntro);
  saveGalleryPicture("boss_intro.png");
  EXPECT_EQ(text("m_pTtfCountdown").substr(0, 6), "00:00:");
  sleep(3);
  run(1.1f);
  ASSERT_EQ(shownPage(), Page::WorldBoss);

  // The player attacks the boss.
  constexpr int32_t kDamage = 5;
  const AttackResult attack{.damage = kDamage, .realmPoints = 10, .heraldry = 5, .isBossKilled = false, .rank = 4};
  receive(8, BattleReply::WorldBossAttack, bodyOf(attack));
  EXPECT_EQ(text("m_pTtfRank"), "4");
  EXPECT_TRUE(wasTipShown("打造点 +10"));
  receiveRanking(kDamage, 6);
  EXPECT_EQ(text("m_pTtfRank"), "6") << "other players have overtaken him";
  Data::g_player.ingots = 100;
  tap("m_pBtnRevive");
  EXPECT_TRUE(find(kYesButton)) << "a confirmation box offers the next attack for ingots";
  const int secondsUntilAttack = g_events.iBossBattleCountdown;
  sleep(secondsUntilAttack);
  run(0.1f);
  EXPECT_FALSE(find(kYesButton)) << "the player can now attack without paying, so the box must close";

  // Two other players attack the next boss, and the second one kills him.
  receiveBoss(0);
  EXPECT_EQ(text("m_pTtfRank"), noRank) << "the player hasn't attacked this boss yet";
  receiveAttack("WuCen", 70, 430);
  EXPECT_EQ(text("m_pTtfDamage"), "－70");

  const std::string longestName = "TheLongestNameThatThereCanBe";
  receiveAttack(longestName, 430, kDead);
  EXPECT_EQ(shownPage(), Page::Adventures);
  EXPECT_EQ(text("m_pTtfKillerName"), longestName) << "a name that fills its field has no zero at the end";
  EXPECT_EQ(text("m_pTtfMyRank"), noRank);
  receiveRanking(40, 7);
  EXPECT_EQ(text("m_pTtfMyRank"), "7");
  receiveBoss(1800);
  saveGalleryPicture("boss_finished.png");
}

TEST_F(WorldBossTest, RankingOpensOnlyIfThePlayerAsksForIt) {
  const auto isRankingOpen = [] { return find("m_pCurRank") != nullptr; };
  constexpr engine::Point kRankingButton{142, 134};
  constexpr uint32_t kOwnDamage = 40, kOwnRank = 7;

  // The player asks for the ranking, and closes it again.
  receiveBoss(30);  // appears in 30 seconds
  Game::OpenInterface(Page::WorldBossIntro);
  skipPendingReplies();
  tap(kRankingButton);
  receiveRanking(kOwnDamage, kOwnRank);
  skipPendingReplies();
  ASSERT_TRUE(isRankingOpen());
  tap("m_pBtnClose2");
  run(0.5f);

  // The boss dies, so the client itself requests the ranking.
  Game::OpenInterface(Page::Hub);
  receiveAttack("WuCen", 430, kDead);
  receiveRanking(kOwnDamage, kOwnRank);
  EXPECT_FALSE(isRankingOpen()) << "the player hasn't asked for the ranking";
}

// --- Red packets ---

// A red packet is a gift that many players share. The size of a player's share depends on his *tier*, which is a range
// of levels, ranks or other numbers.
using RedPacketTest = HubTest;

TEST_F(RedPacketTest, LevelOrRankDecidesThePlayersTier) {
  constexpr uint32_t kByLevel = 1, kByRank = 2;  // ids of packets
  constexpr uint32_t kNoLimit = 0;
  Data::EventRedPacket packet{.id = kByRank, .rank = 40};
  packet.tiers = {{.id = 1, .lowest = 1, .highest = 10}, {.id = 2, .lowest = 11, .highest = kNoLimit}};
  ASSERT_TRUE(packet.ownTier());
  EXPECT_EQ(packet.ownTier()->id, 2u) << "rank 40 is in the second tier";
  packet.rank = Data::EventRedPacket::kUnknown;
  EXPECT_FALSE(packet.ownTier()) << "the client doesn't know the player's rank";

  packet.id = kByLevel;
  packet.amount = 0;  // in this packet, the player's level
  EXPECT_FALSE(packet.ownTier()) << "level 0 is in no tier, because the lowest one begins with level 1";
}

TEST_F(RedPacketTest, ListHasOnlyCurrentPacketsAndReplacesThoseOfYesterday) {
  struct Packet {
    bool isGrabbed = false;
    uint32_t ends = 90, opens = 0, closes = 90;  // seconds from now
  };
  const auto receivePacket = [](const Packet& packet) {
    constexpr uint8_t kPacketState = 1;  // sub id
    constexpr uint32_t kId = 1, kOwnLevel = 5, kOwnRank = 5, kBegins = 0, kTiers = 0;
    Body body;
    body.u32(kId).u8(packet.isGrabbed).u32(kOwnLevel).u32(kOwnRank).zeros(1).u32(kBegins);
    receive(18, kPacketState, body.u32(packet.ends).u32(packet.opens).u32(packet.closes).u32(kTiers));
  };
  receivePacket({.ends = 0, .closes = 0});
  EXPECT_TRUE(g_events.vHbActivity.empty()) << "the event of this packet is over";

  // An open packet, and then one that opens in a minute: only a new day can close a packet again.
  receivePacket({.isGrabbed = true});
  const Packet packetOfNextDay{.opens = 60};
  receivePacket(packetOfNextDay);
  ASSERT_EQ(g_events.vHbActivity.size(), 1u);
  EXPECT_FALSE(g_events.vHbActivity[0].grabbed) << "the new packet replaces the one of yesterday";

  receivePacket(packetOfNextDay);
  EXPECT_EQ(g_events.vHbActivity.size(), 2u) << "the former packet isn't open yet, so it can't be yesterday's";
}

}  // namespace
}  // namespace Halvorn
