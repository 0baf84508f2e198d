#include "Classes/Base/TipsLayer.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "tests/game/GameTest.h"

namespace Halvorn {
namespace {

using Data::g_player;
using peer::Body;
using BattleMessages = GameTest;

constexpr uint16_t kItem = 502, kTicket = 600;

uint32_t owned(uint16_t item) {
  const Data::CItem* found = g_player.GetItemById(item);
  return found ? found->GetPileNum() : 0;
}

void own(uint16_t item, uint32_t count) { g_player.UpdatePlayerItemInfo(item, item, 1, count); }

TEST_F(BattleMessages, SweepsChangeWhatThePlayerHas) {
  receive(8, 7, Body().u32(261).zeros(4));
  EXPECT_EQ(g_player.quickBattlesToday, 5);

  enum Payment : uint16_t { Attempt = 1, Ticket = 2, BoughtAttempt = 3 };
  const auto sweep = [](Payment payment, int32_t value, uint16_t tickets) {
    receive(8, 13, Body().zeros(10).u16(payment).i32(value).zeros(4).u16(tickets).zeros(3));
  };
  own(kTicket, 3);
  sweep(Attempt, 2, 0);
  EXPECT_EQ(g_player.bossAttempts, 2);
  sweep(BoughtAttempt, 0x104, 0);
  EXPECT_EQ(g_player.bossAttemptsBought, 4);
  EXPECT_EQ(owned(kTicket), 3u);
  sweep(Ticket, 9, 2);
  EXPECT_EQ(owned(kTicket), 2u);
  sweep(Ticket, 9, 0);
  EXPECT_FALSE(g_player.GetItemById(kTicket));
  EXPECT_EQ(g_player.bossAttempts, 2);

  own(kItem, 1);
  const auto drops = Body().u16(3).u16(kItem).u32(4).u16(0).u16(999).u32(5).u16(0);  // the third is cut off
  receive(8, 16, drops);
  EXPECT_EQ(g_player.sweepDrops.size(), 1u) << "only what the player knows";
  receive(8, 21, Body().zeros(10).raw(drops.bytes()));
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr("*4")) << "shown with the result";
  EXPECT_TRUE(g_player.sweepDrops.empty());
}

TEST_F(BattleMessages, QuickBattlesListWhatTheyBrought) {
  constexpr uint16_t kChest = 601, kKey = 602;
  own(kKey, 2);
  Body finds;
  finds.u16(1).u16(kItem).u32(3).u8(0).u64(77).zeros(4).u16(2);
  for (const uint64_t hero : {78, 79}) {
    finds.u16(10).u32(1).u8(3).u64(hero).u64(0);
  }
  receive(2, 16, finds.zeros(4));
  Body award;
  award.u32(120).u32(3000).padTo(36).u16(2);
  award.u16(kChest).u16(5).u16(0).u32(70).u16(kChest).u16(0).u16(0).u32(1);  // the second stays closed
  receive(8, 8, award);
  for (const char* part : {"120", "3000"}) {
    EXPECT_THAT(text("m_pAmounts"), testing::HasSubstr(part));
  }
  for (const char* part : {"阿九*2", "*3", "*70"}) {
    EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr(part));
  }
  EXPECT_EQ(owned(kKey), 1u);
  EXPECT_TRUE(g_player.rewardDrops.empty());
}

TEST_F(BattleMessages, AWonStageDropsOneThing) {
  const auto win = [](uint16_t id, uint64_t uid, int32_t silver) {
    receive(8, 14, Body().u8(0).u16(id).u64(uid).i32(silver));
  };
  own(kItem, 3);
  win(kItem, 77, 100);
  EXPECT_EQ(owned(kItem), 4u);
  win(kItem, 0, 200);
  EXPECT_EQ(owned(kItem), 4u);
  EXPECT_EQ(g_player.lastDrops.size(), 1u);
  EXPECT_EQ(g_player.stageSilver, 200);
}

TEST_F(BattleMessages, TheWorldBossCountsEachAttack) {
  const auto attack = Body().i32(500).i32(20).i32(3).i32(1).i32(7);
  g_player.name = "李云";
  receive(8, 11, attack);
  receive(8, 11, attack);
  EXPECT_EQ(Data::g_events.BossMySumDamage, 1000);
  EXPECT_EQ(Data::g_events.BossMyBattleTimes, 2);
  EXPECT_EQ(g_player.realmPoints, 40u);
  EXPECT_EQ(g_player.heraldry, 6u);
  EXPECT_EQ(Data::g_events.BossKillerName, "李云");

  g_player.realmPoints = g_player.heraldry = UINT32_MAX - 1;
  receive(8, 11, attack);
  EXPECT_EQ(g_player.realmPoints, UINT32_MAX) << "a full purse stays full";
  EXPECT_EQ(g_player.heraldry, UINT32_MAX);
}

TEST_F(BattleMessages, TasksOfTheDayAreCountedAndClaimed) {
  constexpr int32_t kEnough = 10;  // for the first task
  receive(2, 65, Body().u8(2).i32(kEnough - 1).u8(0).i32(1).u8(1));
  EXPECT_EQ(Data::g_events.finishCount[0], kEnough - 1);
  EXPECT_TRUE(Data::g_events.isReceiveReward[1]);
  receive(2, 80, Body().u16(0).i32(kEnough).u8(0));
  EXPECT_EQ(Data::g_events.finishCount[0], kEnough);
  receive(2, 80, Body().u16(21).i32(1).u8(1));

  GameNet::Request(2, 66, 1).U8(1).Send(GameNet::Wait::SpinnerAtOnce, Data::ClaimedTask{0});
  receive(2, 66, Body().u8(1).u16(kItem).u32(2).u64(77).u64(0));
  EXPECT_TRUE(Data::g_events.isReceiveReward[0]);
  EXPECT_EQ(owned(kItem), 2u);

  receive(2, 63, Body().i32(4).u8(0));
  receive(2, 64, Body().u8(1).u16(kItem).u32(2).u64(77).u64(0));
  EXPECT_EQ(Data::g_events.SignDays, 5);
  EXPECT_TRUE(Data::g_events.IsSigned);
  EXPECT_EQ(owned(kItem), 4u);
}

TEST_F(BattleMessages, ComingBackIsRewarded) {
  Body body;
  body.u8(1).u16(kItem).u64(77).u16(5).u64(0);
  receive(2, 27, body.padTo(84));
  EXPECT_EQ(owned(kItem), 5u);
  EXPECT_EQ(g_player.loginRewards, uint64_t{1} << Data::g_events.cDayOfMonth);
  EXPECT_TRUE(wasTipShown(386));
}

}  // namespace
}  // namespace Halvorn
