#include "Classes/GameLogic/State/Events.h"
#include "Classes/Requests/WealthGod.h"
#include "Classes/UI/Events/TapMammonLayer.h"
#include "engine/Device.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

using Data::g_events;
using peer::Body;

class BossTest : public HubTest {
 protected:
  void TearDown() override {
    engine::releaseClock();
    HubTest::TearDown();
  }
  static void sendGod(uint8_t stage, uint32_t coolDown, bool canChallenge = false) {
    receive(2, 73, Body().u8(1).u8(stage).u8(2).u32(coolDown).u8(canChallenge).u8(0).u32(1).u32(0));
  }
  static void openGod() {
    engine::setClock(1000);
    addLead(120);
    goHome(20);
    tap("panelToggle");
    run(0.5f);
    tap("wealthGod");
    EXPECT_FALSE(find("m_pStart_Worship")) << "his level is not known yet";
    sendGod(1, 0);
    skipPendingReplies();
  }
  static Body bossState(int startsIn, int restsFor = 0) {
    return Body().i32(0).i32(startsIn).i32(500).i32(restsFor).i32(0).i32(0).i32(0);
  }
  static Body striker(uint32_t role, uint32_t damage, uint32_t rank) {
    return Body().u32(role).u32(20).u32(damage).u32(rank).zeros(4).u32(30).u32(15).zeros(4).u8(9).text("Li", 24);
  }
};

TEST_F(BossTest, OnlyTapsThatAreFarEnoughApartCount) {
  openGod();
  sendGod(9, 0, true);
  tap("m_pWorship_wu");
  ASSERT_TRUE(find("numCountDown"));
  sendGod(9, 0, true);  // what the page has asked for when it opened
  EXPECT_EQ(text("lb_manmon_guanka"), "10/10");
  const auto life = [] { return text("lb_final_exp"); };
  EXPECT_EQ(life(), "1000/1000");
  const auto tapTwice = [](float between) {
    tap(engine::Point{240, 440});
    run(between);
    tapAtOnce({240, 440});
    run(0.2f);
  };
  tapTwice(0.04f);
  EXPECT_EQ(life(), "880/1000");
  tapTwice(0.1f);
  EXPECT_EQ(life(), "640/1000");
  sendGod(9, 0, true);  // the day turns, say
  EXPECT_EQ(life(), "640/1000") << "a push does not begin the run anew";
}

TEST_F(BossTest, WhoTapsOnWhenTheRunIsOverWakesNobodyUp) {
  openGod();
  Data::g_player.ingots = 1000;
  tap("m_pStart_Worship");
  const auto tapQuickly = [](float seconds) {
    for (float passed = 0; passed < seconds; passed += 0.1f) {
      tapAtOnce({400, 96});
      run(0.1f);
    }
  };
  tapQuickly(7.5f);
  sendGod(2, 20000);
  Data::g_Loading = 2;
  tapQuickly(1);
  ASSERT_TRUE(find("m_pYuanBao_cost")) << "what wakes him up is under the finger";
  EXPECT_EQ(Data::g_Loading, 0);
  run(0.3f);
  tap(engine::Point{400, 96});
  EXPECT_NE(Data::g_Loading, 0);
}

TEST_F(BossTest, ARefusedRunGivesTheButtonsBack) {
  openGod();
  tap("m_pStart_Worship");
  EXPECT_FALSE(find("m_pStart_Worship"));
  run(8);
  receive(2, 1, Body().i32(204));
  skipPendingReplies();
  run(0.1f);
  EXPECT_TRUE(find("m_pStart_Worship"));
}

TEST_F(BossTest, TheGodRestsWhileHisScreenIsClosed) {
  openGod();
  sendGod(2, 20000);
  run(1);
  EXPECT_EQ(text("m_pTime"), "05:33:20");
  EXPECT_EQ(text("m_pYuanBao_cost"), "20") << "the second time";
  tap("m_pStart_Worship");
  EXPECT_TRUE(wasTipShown(1460));
  engine::setClock(1000 + 19990);
  EXPECT_EQ(GameNet::wealthGodSecondsLeft(), 10);
  engine::setClock(1000 + 20001);
  run(1);
  EXPECT_FALSE(find("m_pTime"));
  tap("m_pClose");
  EXPECT_FALSE(g_pTapMammonLayer) << "what fades is only a picture";
}

TEST_F(BossTest, TheBossComesAndFalls) {
  addLead(1600);
  goHome(20);
  receive(19, 3, bossState(3));
  Game::OpenInterface(Page::WorldBossIntro);
  saveGalleryPicture("boss_intro.png");
  EXPECT_EQ(text("m_pTtfCountdown").substr(0, 6), "00:00:");
  sleep(3);
  run(1.1f);
  ASSERT_EQ(shownPage(), Page::WorldBoss);
  receive(8, 11, Body().u32(5).u32(10).u32(5).i32(0).u32(4));
  EXPECT_EQ(text("m_pTtfRank"), "4");
  EXPECT_TRUE(wasTipShown("打造点 +10"));
  receive(19, 2, Body().raw(striker(8, 500, 1).bytes()).raw(striker(9, 5, 6).bytes()).u8(0));
  EXPECT_EQ(text("m_pTtfRank"), "6") << "others have overtaken him";
  Data::g_player.ingots = 100;
  tap("m_pBtnRevive");
  EXPECT_TRUE(find("mBtnBuy"));
  sleep(g_events.iBossBattleCountdown);
  run(0.1f);
  EXPECT_FALSE(find("mBtnBuy")) << "he can strike again without paying";
  receive(19, 3, bossState(0));
  EXPECT_EQ(text("m_pTtfRank"), "---") << "against the next boss";
  receive(19, 1, Body().text("WuCen", 28).u32(70).u32(430).u8(0));
  EXPECT_EQ(text("m_pTtfDamage"), "－70");

  const std::string longest = "TheLongestNameThatThereCanBe";
  receive(19, 1, Body().raw(longest).u32(430).u32(0).u8(1));
  EXPECT_EQ(shownPage(), Page::Adventures);
  EXPECT_EQ(text("m_pTtfKillerName"), longest);
  EXPECT_EQ(text("m_pTtfMyRank"), "---");
  receive(19, 2, Body().raw(striker(8, 500, 1).bytes()).raw(striker(9, 40, 7).bytes()).u8(0));
  EXPECT_EQ(text("m_pTtfMyRank"), "7") << "any ranking fills it";
  receive(19, 3, bossState(1800));
  saveGalleryPicture("boss_finished.png");
}

TEST_F(BossTest, TheRankingStaysWithTheBoss) {
  const auto isOpen = [] { return find("m_pCurRank") != nullptr; };
  const Body ranking = Body().raw(striker(8, 500, 1).bytes()).raw(striker(9, 40, 7).bytes()).u8(0);
  addLead(1600);
  goHome(20);
  receive(19, 3, bossState(30));
  Game::OpenInterface(Page::WorldBossIntro);
  skipPendingReplies();
  tap(engine::Point{142, 134});
  receive(19, 2, ranking);
  skipPendingReplies();
  ASSERT_TRUE(isOpen());
  tap("m_pBtnClose2");
  run(0.5f);
  Game::OpenInterface(Page::Hub);
  receive(19, 1, Body().text("WuCen", 28).u32(430).u32(0).u8(1));
  receive(19, 2, ranking);
  EXPECT_FALSE(isOpen()) << "the boss has fallen while the player is elsewhere";
}

TEST_F(BossTest, RedPacketsAreForThoseInATier) {
  Data::EventRedPacket packet{.id = 2, .rank = 40};
  packet.tiers = {{.id = 1, .lowest = 1, .highest = 10}, {.id = 2, .lowest = 11, .highest = 0}};
  ASSERT_TRUE(packet.ownTier());
  EXPECT_EQ(packet.ownTier()->id, 2u) << "0 is an open end for ranks, too";
  packet.rank = Data::EventRedPacket::kUnknown;
  EXPECT_FALSE(packet.ownTier());
  packet.id = 1;
  packet.amount = 0;
  EXPECT_FALSE(packet.ownTier());

  receive(18, 1, Body().u32(1).u8(0).u32(5).u32(5).u8(0).zeros(16).u32(0));
  EXPECT_TRUE(g_events.vHbActivity.empty()) << "it is over";
}

TEST_F(BossTest, ARedPacketBeginsAnew) {
  const auto announce = [&](uint8_t grabbed, uint32_t opens) {
    receive(18, 1, Body().u32(1).u8(grabbed).u32(5).u32(5).u8(0).u32(0).u32(90).u32(opens).u32(90).u32(0));
  };
  announce(1, 0);
  announce(0, 60);
  ASSERT_EQ(g_events.vHbActivity.size(), 1u);
  EXPECT_FALSE(g_events.vHbActivity[0].grabbed);
  announce(0, 60);
  EXPECT_EQ(g_events.vHbActivity.size(), 2u) << "another one beside it";
}

}  // namespace
}  // namespace Halvorn
