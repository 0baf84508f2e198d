#include "Classes/Base/TipsLayer.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/Requests/Battle.h"
#include "tests/game/GameTest.h"
#include "tests/game/battle/BattleReplies.h"

namespace Halvorn {
namespace {

using Data::g_player;
using GameNet::BossPayment;
using GameNet::kBossTicket;
using peer::Body;
using BattleMessages = GameTest;

constexpr uint64_t kUid = 77;  // unique id of a new object

// Sub ids of messages with main id 2.
enum SignInMessage : uint8_t { LoginReward = 27, SignIns = 63, SignedIn = 64 };
enum TaskMessage : uint8_t { TaskList = 65, TaskReward = 66, TaskProgress = 80 };

uint32_t ownedCount(uint16_t itemId) {
  const Data::CItem* item = g_player.GetItemById(itemId);
  return item ? item->GetPileNum() : 0;
}

void give(uint16_t itemId, uint32_t count) { g_player.UpdatePlayerItemInfo(itemId, itemId, ThingKind::Item, count); }

Body itemReward(uint16_t itemId, uint32_t count) {
  return Body().u8(ThingKind::Item).u16(itemId).u32(count).u64(kUid).u64(0);
}

TEST_F(BattleMessages, SweepsUpdateAttemptsAndTickets) {
  constexpr int kUnusedBits = 0x100;  // the client reads only the lowest byte
  receive(8, BattleReply::SweepBegun, Body().u32(kUnusedBits + 5).zeros(4));
  EXPECT_EQ(g_player.quickBattlesToday, 5);

  const auto sweepBoss = [](BossPayment payment, int32_t attempts, uint16_t ticketsLeft) {
    const auto paidWith = static_cast<uint16_t>(payment);
    receive(8, BattleReply::BossSweep, Body().zeros(10).u16(paidWith).i32(attempts).zeros(4).u16(ticketsLeft).zeros(3));
  };
  give(kBossTicket, 3);
  sweepBoss(BossPayment::Attempt, 2, 0);
  EXPECT_EQ(g_player.bossAttempts, 2);
  sweepBoss(BossPayment::Purchase, kUnusedBits + 4, 0);
  EXPECT_EQ(g_player.bossAttemptsBought, 4);
  EXPECT_EQ(ownedCount(kBossTicket), 3u);
  sweepBoss(BossPayment::Ticket, 9, 2);
  EXPECT_EQ(ownedCount(kBossTicket), 2u);
  sweepBoss(BossPayment::Ticket, 9, 0);
  EXPECT_FALSE(g_player.GetItemById(kBossTicket));
  EXPECT_EQ(g_player.bossAttempts, 2);
}

TEST_F(BattleMessages, SweepResultsListTheDrops) {
  constexpr uint16_t kUnknownItem = 999, kAnnouncedDrops = 3;  // the third drop is missing
  give(kIronSand, 1);
  const Body drops = Body().u16(kAnnouncedDrops).u16(kIronSand).u32(4).u16(0).u16(kUnknownItem).u32(5).u16(0);
  receive(8, BattleReply::NobleSweepDrops, drops);
  EXPECT_EQ(g_player.sweepDrops.size(), 1u) << "the player doesn't own the unknown item";
  receive(8, BattleReply::ReincarnationSweep, Body().zeros(10).raw(drops.bytes()));
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr("*4"));
  EXPECT_TRUE(g_player.sweepDrops.empty()) << "the result has shown them";
}

TEST_F(BattleMessages, QuickBattlesListTheirRewards) {
  constexpr uint16_t kHero = 10;
  constexpr uint8_t kHeroKind = 3;
  give(kCopperKey, 2);
  Body drops;
  drops.u16(1).raw(itemDrop(kIronSand, 3, kUid).bytes());
  drops.zeros(4);  // neither equipment nor skills
  drops.u16(2);
  for (const uint64_t heroUid : {78, 79}) {
    drops.u16(kHero).u32(1).u8(kHeroKind).u64(heroUid).u64(0);
  }
  receive(2, PlayerReply::Drops, drops.zeros(4));

  constexpr uint32_t kExperience = 120, kSilver = 3000;
  Body report;
  report.u32(kExperience).u32(kSilver).padTo(36);
  report.u16(2).raw(chestWithIngots(kWoodenChest, 70).bytes()).raw(closedChest(kWoodenChest).bytes());
  receive(8, BattleReply::Report, report);
  for (const char* amount : {"120", "3000"}) {
    EXPECT_THAT(text("m_pAmounts"), testing::HasSubstr(amount));
  }
  for (const char* reward : {"阿九*2", "*3", "*70"}) {
    EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr(reward));
  }
  EXPECT_EQ(ownedCount(kCopperKey), 1u) << "one chest was opened";
  EXPECT_TRUE(g_player.rewardDrops.empty());
}

TEST_F(BattleMessages, StageVictoryBringsSilverAndAtMostOneItem) {
  const auto receiveReward = [](uint64_t pileUid, int32_t silver) {
    receive(8, BattleReply::StageReward, Body().u8(0).u16(kIronSand).u64(pileUid).i32(silver));
  };
  constexpr uint64_t kNoItem = 0;
  give(kIronSand, 3);
  receiveReward(kUid, 100);
  EXPECT_EQ(ownedCount(kIronSand), 4u);
  receiveReward(kNoItem, 200);
  EXPECT_EQ(ownedCount(kIronSand), 4u);
  EXPECT_EQ(g_player.lastDrops.size(), 1u);
  EXPECT_EQ(g_player.stageSilver, 200);
}

TEST_F(BattleMessages, RewardsForWorldBossAttacksAddUp) {
  constexpr int32_t kDamage = 500, kRealmPoints = 20, kHeraldry = 3, kIsKilled = 1, kRank = 7;
  const Body attack = Body().i32(kDamage).i32(kRealmPoints).i32(kHeraldry).i32(kIsKilled).i32(kRank);
  g_player.name = "李云";
  receive(8, BattleReply::WorldBossAttack, attack);
  receive(8, BattleReply::WorldBossAttack, attack);
  EXPECT_EQ(Data::g_events.BossMySumDamage, 2 * kDamage);
  EXPECT_EQ(Data::g_events.BossMyBattleTimes, 2);
  EXPECT_EQ(g_player.realmPoints, 2u * kRealmPoints);
  EXPECT_EQ(g_player.heraldry, 2u * kHeraldry);
  EXPECT_EQ(Data::g_events.BossKillerName, "李云");

  g_player.realmPoints = g_player.heraldry = UINT32_MAX - 1;
  receive(8, BattleReply::WorldBossAttack, attack);
  EXPECT_EQ(g_player.realmPoints, UINT32_MAX) << "the points stop at the highest number";
  EXPECT_EQ(g_player.heraldry, UINT32_MAX);
}

TEST_F(BattleMessages, DailyTasksAreCountedAndRewarded) {
  constexpr int32_t kGoal = 10;  // goal of the first task
  constexpr uint8_t kTasks = 2, kOpen = 0, kClaimed = 1;
  receive(2, TaskList, Body().u8(kTasks).i32(kGoal - 1).u8(kOpen).i32(1).u8(kClaimed));
  EXPECT_EQ(Data::g_events.finishCount[0], kGoal - 1);
  EXPECT_TRUE(Data::g_events.isReceiveReward[1]);
  receive(2, TaskProgress, Body().u16(0).i32(kGoal).u8(kOpen));
  EXPECT_EQ(Data::g_events.finishCount[0], kGoal);
  constexpr uint16_t kUnknownTask = 21;
  receive(2, TaskProgress, Body().u16(kUnknownTask).i32(1).u8(kClaimed));

  GameNet::Request(2, TaskReward, 1).U8(1).Send(GameNet::Wait::SpinnerAtOnce, Data::ClaimedTask{0});
  receive(2, TaskReward, itemReward(kIronSand, 2));
  EXPECT_TRUE(Data::g_events.isReceiveReward[0]);
  EXPECT_EQ(ownedCount(kIronSand), 2u);
}

TEST_F(BattleMessages, SigningInIsCountedAndRewarded) {
  constexpr uint8_t kNotToday = 0;
  receive(2, SignIns, Body().i32(4).u8(kNotToday));
  receive(2, SignedIn, itemReward(kIronSand, 2));
  EXPECT_EQ(Data::g_events.SignDays, 5);
  EXPECT_TRUE(Data::g_events.IsSigned);
  EXPECT_EQ(ownedCount(kIronSand), 2u);
}

TEST_F(BattleMessages, LoginRewardIsClaimedForToday) {
  constexpr uint32_t kClaimedText = 386;
  Body reward;
  reward.u8(ThingKind::Item).u16(kIronSand).u64(kUid).u16(5).u64(0);
  receive(2, LoginReward, reward.padTo(84));
  EXPECT_EQ(ownedCount(kIronSand), 5u);
  EXPECT_EQ(g_player.loginRewards, uint64_t{1} << Data::g_events.cDayOfMonth);
  EXPECT_TRUE(wasTipShown(kClaimedText));
}

}  // namespace
}  // namespace Halvorn
