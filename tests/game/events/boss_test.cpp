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
  uint32_t paymentsToday = 0;  // for ends of cool-downs
};

class WealthGodTest : public HubTest {
 protected:
  static constexpr double kNow = 1000;      // seconds on the clock
  static constexpr int kCombatPower = 100;  // also the life that a tap takes from the god

  // Buttons in the popup of the god.
  static constexpr const char* kStartRun = "m_pStart_Worship";
  static constexpr const char* kStartChallenge = "m_pWorship_wu";
  static constexpr const char* kLifeOfGod = "lb_final_exp";  // such as "900/1000"

  static constexpr engine::Point kGod{240, 440};  // position of his figure
  static constexpr WealthGod kOpenChallenge{.nextRun = 9, .canChallenge = true};

  // Simulates the server's message about the god.
  static void receiveGod(const WealthGod& god) {
    constexpr uint8_t kGodState = 73;  // sub id
    constexpr uint8_t kLevel = 1, kCoolDownsToday = 2, kCanLevelUp = 0;
    constexpr uint32_t kOpenedPackets = 0;
    Body body;
    body.u8(kLevel).u8(god.nextRun).u8(kCoolDownsToday).u32(god.coolDown).u8(god.canChallenge).u8(kCanLevelUp);
    receive(2, kGodState, body.u32(god.paymentsToday).u32(kOpenedPackets));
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
    allowNextTap();
  }
  static void beginChallenge() {
    receiveGod(kOpenChallenge);
    tap(kStartChallenge);
    ASSERT_TRUE(find("numCountDown")) << "the challenge must have begun";
  }
  static void tapGodTwice(float secondsBetween) {
    tap(kGod);
    run(secondsBetween);
    tapImpatiently(kGod);
    run(0.2f);
  }
  static constexpr engine::Point kPayButton{400, 96};  // ends a cool-down for ingots, and is visible only then
  static void tapPlaceOfPayButtonForSeconds(float seconds) {
    for (float passed = 0; passed < seconds; passed += 0.1f) {
      tapImpatiently(kPayButton);
      run(0.1f);
    }
  }
  static constexpr float kSecondsUntilReportOfRun = 7.5f;  // from the beginning of the run
  static void receiveCoolDown(uint32_t seconds) { receiveGod({.nextRun = 2, .coolDown = seconds}); }
  // Simulates the server's reply to the report of a run.
  static void receiveCoolDownAfterReport() {
    receiveCoolDown(20000);
    Data::g_Loading = Data::WaitPhase::ReplyHandled;
  }
};

TEST_F(WealthGodTest, SecondOfTwoQuickTapsDoesntCount) {
  openWealthGod();
  beginChallenge();
  EXPECT_EQ(text(kLifeOfGod), "1000/1000");
  tapGodTwice(0.04f);
  EXPECT_EQ(text(kLifeOfGod), "900/1000") << "each tap takes 100, but only the first one counts";
  tapGodTwice(0.1f);
  EXPECT_EQ(text(kLifeOfGod), "700/1000") << "both taps count if there is a tenth of a second between them";
}

// The challenge is the last of ten runs.
TEST_F(WealthGodTest, ChallengeContinuesWhenTheServerSendsTheStateOfTheGodAgain) {
  openWealthGod();
  beginChallenge();
  tapGodTwice(0.1f);
  receiveGod(kOpenChallenge);  // the same state as before the challenge
  EXPECT_EQ(text("lb_manmon_guanka"), "10/10") << "the popup must still show the challenge";
  EXPECT_EQ(text(kLifeOfGod), "800/1000") << "each tap has taken 100, and the god must not get his life back";
}

// The player taps quickly during a run. After the run, a cool-down begins, and a button appears that ends it for
// ingots. Here the player taps at the place of this button all the time, even before it appears.
TEST_F(WealthGodTest, QuickTapsAfterARunDontPayForTheEndOfTheCoolDown) {
  const auto isPaymentRequested = [] { return isWaitingForReply(); };
  openWealthGod();
  Data::g_player.ingots = 1000;
  tap(kStartRun);
  tapPlaceOfPayButtonForSeconds(kSecondsUntilReportOfRun);
  receiveCoolDownAfterReport();
  tapPlaceOfPayButtonForSeconds(1);
  ASSERT_TRUE(find("m_pYuanBao_cost")) << "the button has appeared under the finger";
  EXPECT_FALSE(isPaymentRequested());

  run(0.3f);
  tap(kPayButton);
  EXPECT_TRUE(isPaymentRequested()) << "after a pause, the player has seen the button";
}

TEST_F(WealthGodTest, PlayerCanStartAgainIfTheServerRefusesTheReportOfARun) {
  constexpr int32_t kAnyReason = 204;
  openWealthGod();
  Data::endPendingRequests();  // otherwise, the refusal would count for a request of the hub
  tap(kStartRun);
  EXPECT_FALSE(find(kStartRun)) << "the run has begun";
  run(8);  // until the run is over, and the client has reported its end
  receive(2, PlayerReply::Refusal, Body().i32(kAnyReason));
  run(0.5f);
  EXPECT_TRUE(find(kStartRun)) << "the player can start the next run";
}

TEST_F(WealthGodTest, CoolDownPassesWithTheClock) {
  constexpr uint32_t kCoolDown = 5 * 3600 + 33 * 60 + 20;  // seconds of 05:33:20
  openWealthGod();
  receiveCoolDown(kCoolDown);
  run(1);  // updates the popup, but the test's clock stands still
  EXPECT_EQ(text("m_pTime"), "05:33:20");

  engine::setClock(kNow + kCoolDown - 10);
  EXPECT_EQ(GameNet::wealthGodSecondsLeft(), 10);
  engine::setClock(kNow + kCoolDown + 1);
  run(1);
  EXPECT_FALSE(find("m_pTime")) << "the cool-down is over";
}

TEST_F(WealthGodTest, TipSaysThatTheGodRestsDuringACoolDown) {
  constexpr uint32_t kGodRestsText = 1460;
  openWealthGod();
  receiveCoolDown(60);
  tap(kStartRun);
  EXPECT_TRUE(wasTipShown(kGodRestsText));
}

// The player can pay for the end of a cool-down. The first payment of a day costs 10 ingots.
TEST_F(WealthGodTest, EndOfACoolDownCostsMoreAfterEachPayment) {
  openWealthGod();
  receiveGod({.nextRun = 2, .coolDown = 60, .paymentsToday = 1});
  EXPECT_EQ(text("m_pYuanBao_cost"), "20") << "this would be the second payment";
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
  static void receiveDeathOfBoss() { receiveAttack("WuCen", 430, kDead); }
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
  constexpr const char* kCloseRanking = "m_pBtnClose2";
  constexpr uint32_t kOwnDamage = 40, kOwnRank = 7;

  // The player asks for the ranking, and closes it again.
  receiveBoss(30);  // appears in 30 seconds
  Game::OpenInterface(Page::WorldBossIntro);
  allowNextTap();
  tap(kRankingButton);
  receiveRanking(kOwnDamage, kOwnRank);
  allowNextTap();
  ASSERT_TRUE(isRankingOpen());
  tap(kCloseRanking);

  // The boss dies, so the client itself requests the ranking.
  Game::OpenInterface(Page::Hub);
  receiveDeathOfBoss();
  receiveRanking(kOwnDamage, kOwnRank);
  EXPECT_FALSE(isRankingOpen()) << "the player hasn't asked for the ranking";
}

// --- Red packets ---

// A red packet is a gift that many players share. The size of a player's share depends on his *tier*, which is a range
// of levels, ranks or other numbers.
class RedPacketTest : public HubTest {
 protected:
  // These functions return packets without tiers. The id of a packet says what decides the player's tier.
  static Data::EventRedPacket packetForRank(uint32_t ownRank) { return {.id = 2, .rank = ownRank}; }
  static Data::EventRedPacket packetForLevel(uint32_t ownLevel) { return {.id = 1, .amount = ownLevel}; }

  struct Packet {
    bool isOpen = false;  // whether players can grab their shares
    bool isGrabbed = false;
    bool isEventOver = false;
  };
  // Simulates the server's message about the state of a packet. All packets have the same id.
  static void receivePacket(const Packet& packet) {
    constexpr uint8_t kPacketState = 1;  // sub id
    constexpr uint32_t kId = 1, kOwnLevel = 5, kOwnRank = 5, kBegins = 0, kTiers = 0;
    const uint32_t secondsUntilOpen = packet.isOpen || packet.isEventOver ? 0 : 60;
    const uint32_t secondsUntilEnd = packet.isEventOver ? 0 : 90;
    Body body;
    body.u32(kId).u8(packet.isGrabbed).u32(kOwnLevel).u32(kOwnRank).zeros(1).u32(kBegins);
    body.u32(secondsUntilEnd).u32(secondsUntilOpen).u32(secondsUntilEnd).u32(kTiers);
    receive(18, kPacketState, body);
  }
  static const auto& listedPackets() { return g_events.vHbActivity; }
};

TEST_F(RedPacketTest, RankDecidesThePlayersTier) {
  constexpr uint32_t kNoLimit = 0;
  Data::EventRedPacket packet = packetForRank(40);
  packet.tiers = {{.lowest = 1, .highest = 10}, {.lowest = 11, .highest = kNoLimit}};
  ASSERT_TRUE(packet.ownTier());
  EXPECT_EQ(packet.ownTier()->lowest, 11u) << "rank 40 is in the tier that begins with rank 11";
  packet.rank = Data::EventRedPacket::kUnknown;
  EXPECT_FALSE(packet.ownTier()) << "the client doesn't know the player's rank";
}

TEST_F(RedPacketTest, PlayerHasNoTierIfHisLevelIsTooLow) {
  Data::EventRedPacket packet = packetForLevel(4);
  packet.tiers = {{.lowest = 5, .highest = 10}};
  EXPECT_FALSE(packet.ownTier()) << "the lowest tier begins with level 5";
}

TEST_F(RedPacketTest, PacketIsNotListedIfItsEventIsOver) {
  receivePacket({.isEventOver = true});
  EXPECT_TRUE(listedPackets().empty());
}

// Each day has a new packet, which opens at a certain time. So a closed packet after an open one means that a new day
// has begun.
TEST_F(RedPacketTest, ClosedPacketReplacesAnOpenOneFromYesterday) {
  receivePacket({.isOpen = true, .isGrabbed = true});    // yesterday's packet, of which the player has got a share
  receivePacket({.isOpen = false, .isGrabbed = false});  // today's packet
  ASSERT_EQ(listedPackets().size(), 1u);
  EXPECT_FALSE(listedPackets()[0].grabbed) << "the player has no share of today's packet yet";
  receivePacket({.isOpen = false});
  EXPECT_EQ(listedPackets().size(), 2u) << "only an open packet can be yesterday's";
}

}  // namespace
}  // namespace Halvorn
