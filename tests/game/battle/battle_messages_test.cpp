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

constexpr uint64_t kUid = 77;  // unique id of a new object

uint32_t ownedCount(uint16_t itemId) {
  const Data::CItem* item = g_player.GetItemById(itemId);
  return item ? item->GetPileNum() : 0;
}

void give(uint16_t itemId, uint32_t count) { g_player.UpdatePlayerItemInfo(itemId, itemId, ThingKind::Item, count); }

// --- Battles that the client doesn't play back ---

using BattleMessages = GameTest;

// Added to a number of which the client reads only the lowest byte.
constexpr int kIgnoredBits = 0x100;

TEST_F(BattleMessages, BeginningOfQuickBattlesUpdatesTheirNumber) {
  receive(8, BattleReply::SweepBegun, Body().u32(kIgnoredBits + 5).zeros(4));
  EXPECT_EQ(g_player.quickBattlesToday, 5);
}

TEST_F(BattleMessages, BossSweepUsesUpOnlyWhatThePlayerHasPaidWith) {
  // `attempts` are those left, or those bought today if the player has paid with ingots.
  const auto receiveSweep = [](BossPayment payment, int32_t attempts, uint16_t ticketsLeft = 0) {
    const auto paidWith = static_cast<uint16_t>(payment);
    receive(8, BattleReply::BossSweep, Body().zeros(10).u16(paidWith).i32(attempts).zeros(4).u16(ticketsLeft).zeros(3));
  };
  give(kBossTicket, 3);
  receiveSweep(BossPayment::Attempt, 2);
  EXPECT_EQ(g_player.bossAttempts, 2);
  receiveSweep(BossPayment::Purchase, kIgnoredBits + 4);
  EXPECT_EQ(g_player.bossAttemptsBought, 4);
  EXPECT_EQ(ownedCount(kBossTicket), 3u);

  constexpr int32_t kIgnoredAttempts = 9;
  receiveSweep(BossPayment::Ticket, kIgnoredAttempts, 2);
  EXPECT_EQ(ownedCount(kBossTicket), 2u);
  receiveSweep(BossPayment::Ticket, kIgnoredAttempts, 0);
  EXPECT_FALSE(g_player.GetItemById(kBossTicket));
  EXPECT_EQ(g_player.bossAttempts, 2) << "a ticket replaces an attempt";
}

TEST_F(BattleMessages, ResultOfASweepListsTheDrops) {
  constexpr uint16_t kUnownedItem = 999;
  constexpr uint16_t kAnnouncedDrops = 3;  // one more than follows
  give(kIronSand, 1);
  Body drops;
  drops.u16(kAnnouncedDrops);
  drops.u16(kIronSand).u32(4).zeros(2);
  drops.u16(kUnownedItem).u32(5).zeros(2);
  receive(8, BattleReply::NobleSweepDrops, drops);
  EXPECT_EQ(g_player.sweepDrops.size(), 1u) << "the client skips an item that isn't in the bag";
  receive(8, BattleReply::ReincarnationSweep, Body().zeros(10).raw(drops.bytes()));
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr("*4"));
  EXPECT_TRUE(g_player.sweepDrops.empty()) << "the popup has shown the drops";
}

TEST_F(BattleMessages, ReportOfQuickBattlesListsTheRewards) {
  constexpr uint16_t kHero = 10;
  constexpr uint8_t kHeroDrop = 3;
  give(kCopperKey, 2);
  Body drops;
  drops.u16(1).raw(itemDrop(kIronSand, 3, kUid).bytes());
  drops.zeros(4);  // neither equipment nor skills
  drops.u16(2);
  for (const uint64_t heroUid : {78, 79}) {
    constexpr uint64_t kNoInnateSkill = 0;
    drops.u16(kHero).u32(1).u8(kHeroDrop).u64(heroUid).u64(kNoInnateSkill);
  }
  receive(2, PlayerReply::Drops, drops.zeros(4));

  constexpr uint32_t kExperience = 120, kSilver = 3000, kIngots = 70;
  Body report;
  report.u32(kExperience).u32(kSilver).padTo(36);
  report.u16(2).raw(chestWithIngots(kWoodenChest, kIngots).bytes()).raw(closedChest(kWoodenChest).bytes());
  receive(8, BattleReply::Report, report);
  for (const char* amount : {"120", "3000"}) {
    EXPECT_THAT(text("m_pAmounts"), testing::HasSubstr(amount));
  }
  // The two heroes have the same name. The other numbers are those of the iron sand and the ingots.
  for (const char* reward : {"阿九*2", "*3", "*70"}) {
    EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr(reward));
  }
  EXPECT_EQ(ownedCount(kCopperKey), 1u) << "the opened chest has used up a key, and the closed one hasn't";
  EXPECT_TRUE(g_player.rewardDrops.empty());
}

TEST_F(BattleMessages, NobleHouseStageBringsSilverAndAtMostOneItem) {
  constexpr uint64_t kNoItem = 0;
  give(kIronSand, 3);
  receive(8, BattleReply::StageReward, stageReward(kUid, 100));
  EXPECT_EQ(ownedCount(kIronSand), 4u);
  receive(8, BattleReply::StageReward, stageReward(kNoItem, 200));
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
  EXPECT_EQ(g_player.realmPoints, UINT32_MAX) << "the sum must not overflow and begin again at 0";
  EXPECT_EQ(g_player.heraldry, UINT32_MAX);
}

// --- Daily tasks and sign-ins ---

using DailyRewards = GameTest;

// Sub ids of messages with main id 2.
enum SignInMessage : uint8_t { LoginReward = 27, SignIns = 63, SignedIn = 64 };
enum TaskMessage : uint8_t { TaskList = 65, TaskReward = 66, TaskProgress = 80 };

Body itemReward(uint16_t itemId, uint32_t count) {
  return Body().u8(ThingKind::Item).u16(itemId).u32(count).u64(kUid).u64(0);
}

TEST_F(DailyRewards, DailyTasksAreCountedAndRewarded) {
  constexpr int32_t kGoal = 10;  // goal of the first task
  constexpr uint8_t kTasks = 2, kUnclaimed = 0, kClaimed = 1;
  receive(2, TaskList, Body().u8(kTasks).i32(kGoal - 1).u8(kUnclaimed).i32(1).u8(kClaimed));
  EXPECT_EQ(Data::g_events.finishCount[0], kGoal - 1);
  EXPECT_TRUE(Data::g_events.isReceiveReward[1]);
  receive(2, TaskProgress, Body().u16(0).i32(kGoal).u8(kUnclaimed));
  EXPECT_EQ(Data::g_events.finishCount[0], kGoal);

  // The client must ignore a task for which its arrays have no room.
  const auto unknownTask = static_cast<uint16_t>(Data::g_events.finishCount.size());
  receive(2, TaskProgress, Body().u16(unknownTask).i32(1).u8(kClaimed));

  constexpr uint8_t kFirstTask = 1;  // requests count the tasks from 1
  GameNet::Request(2, TaskReward, 1).U8(kFirstTask).Send(GameNet::Wait::SpinnerAtOnce, Data::ClaimedTask{.task = 0});
  receive(2, TaskReward, itemReward(kIronSand, 2));
  EXPECT_TRUE(Data::g_events.isReceiveReward[0]);
  EXPECT_EQ(ownedCount(kIronSand), 2u);
}

TEST_F(DailyRewards, SigningInIsCountedAndRewarded) {
  constexpr int32_t kFormerSignIns = 4;
  constexpr uint8_t kNotToday = 0;
  receive(2, SignIns, Body().i32(kFormerSignIns).u8(kNotToday));
  receive(2, SignedIn, itemReward(kIronSand, 2));
  EXPECT_EQ(Data::g_events.SignDays, kFormerSignIns + 1);
  EXPECT_TRUE(Data::g_events.IsSigned);
  EXPECT_EQ(ownedCount(kIronSand), 2u);
}

TEST_F(DailyRewards, LoginRewardIsClaimedForToday) {
  constexpr uint32_t kClaimedText = 386;
  constexpr size_t kRecords = 4, kRecordSize = 21;  // the other records are empty
  Body reward;
  reward.u8(ThingKind::Item).u16(kIronSand).u64(kUid).u16(5).u64(0);
  receive(2, LoginReward, reward.padTo(kRecords * kRecordSize));
  EXPECT_EQ(ownedCount(kIronSand), 5u);
  EXPECT_EQ(g_player.loginRewards, uint64_t{1} << Data::g_events.cDayOfMonth);
  EXPECT_TRUE(wasTipShown(kClaimedText));
}

}  // namespace
}  // namespace Halvorn
