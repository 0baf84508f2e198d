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

constexpr uint64_t kPileUid = 77;  // pile of the items that the player receives

void give(uint16_t itemId, uint32_t count) { g_player.UpdatePlayerItemInfo(itemId, itemId, ThingKind::Item, count); }

// --- Battles that the client doesn't play back ---

using BattleMessages = GameTest;

// In some messages, a number has four bytes, but the client stores only the lowest one. This bit is in the second byte,
// so the client must ignore it.
constexpr int kIgnoredBit = 0x100;

TEST_F(BattleMessages, BeginningOfQuickBattlesUpdatesTheirNumber) {
  receive(8, BattleReply::SweepBegun, sweepBegun(kIgnoredBit + 5));
  EXPECT_EQ(g_player.quickBattlesToday, 5);
}

TEST_F(BattleMessages, BossSweepUsesUpOnlyWhatThePlayerHasPaidWith) {
  // Simulates the server's result of a sweep. `attempts` is the number of attempts that the player has left. After a
  // payment with ingots, it is the number that he has bought today.
  const auto receiveSweep = [](BossPayment payment, int32_t attempts, uint16_t ticketsLeft = 0) {
    constexpr size_t kGainsAndChapter = 10, kUnused = 4, kChestsAndShop = 3;  // bytes
    Body sweep;
    sweep.zeros(kGainsAndChapter).u16(static_cast<uint16_t>(payment)).i32(attempts).zeros(kUnused);
    receive(8, BattleReply::BossSweep, sweep.u16(ticketsLeft).zeros(kChestsAndShop));
  };
  give(kBossTicket, 3);
  receiveSweep(BossPayment::Attempt, 2);
  EXPECT_EQ(g_player.bossAttempts, 2);
  receiveSweep(BossPayment::Purchase, kIgnoredBit + 4);
  EXPECT_EQ(g_player.bossAttemptsBought, 4) << "the higher bytes of the number don't count";
  EXPECT_EQ(g_player.CountOf(kBossTicket), 3u) << "the player hasn't paid with tickets yet";

  constexpr int32_t kIgnoredAttempts = 9;
  receiveSweep(BossPayment::Ticket, kIgnoredAttempts, 2);
  EXPECT_EQ(g_player.CountOf(kBossTicket), 2u);
  receiveSweep(BossPayment::Ticket, kIgnoredAttempts, 0);
  EXPECT_FALSE(g_player.GetItemById(kBossTicket)) << "no ticket is left";
  EXPECT_EQ(g_player.bossAttempts, 2) << "a sweep for a ticket uses up no attempt";
}

// The items from a sweep are already in the bag when these messages list them.
TEST_F(BattleMessages, ResultOfASweepListsTheDrops) {
  constexpr uint16_t kItemOutsideBag = 999;
  constexpr uint16_t kAnnouncedDrops = 3;  // one more than the message contains, which must be harmless
  constexpr size_t kStageAndGains = 10;    // bytes
  const auto drop = [](uint16_t itemId, uint32_t count) { return Body().u16(itemId).u32(count).zeros(2).bytes(); };
  const Body drops = Body().u16(kAnnouncedDrops).raw(drop(kIronSand, 4)).raw(drop(kItemOutsideBag, 5));

  give(kIronSand, 1);
  receive(8, BattleReply::NobleSweepDrops, drops);
  EXPECT_EQ(g_player.sweepDrops.size(), 1u) << "the client skips an item that isn't in the bag";

  receive(8, BattleReply::ReincarnationSweep, Body().zeros(kStageAndGains).raw(drops.bytes()));
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr("*4")) << "the popup lists four pieces of iron sand";
  EXPECT_TRUE(g_player.sweepDrops.empty()) << "once a popup has listed the drops, the next one must not repeat them";
}

TEST_F(BattleMessages, ReportOfQuickBattlesListsTheRewards) {
  constexpr uint16_t kItems = 1, kHeroes = 2;  // lengths of lists
  constexpr uint16_t kHero = 10;
  constexpr uint8_t kHeroDrop = 3;
  constexpr uint64_t kNoInnateSkill = 0;
  constexpr size_t kTwoEmptyLists = 4;  // bytes
  give(kCopperKey, 2);

  // The drops are three pieces of iron sand and two equal heroes. The message has a list for each kind of object.
  Body drops;
  drops.u16(kItems).raw(itemDrop(kIronSand, 3, kPileUid).bytes());
  drops.zeros(kTwoEmptyLists);  // equipment and skills
  drops.u16(kHeroes);
  for (const uint64_t heroUid : {78, 79}) {
    drops.u16(kHero).u32(1).u8(kHeroDrop).u64(heroUid).u64(kNoInnateSkill);
  }
  receive(2, PlayerReply::Drops, drops.zeros(kTwoEmptyLists));

  const SweepReport report{
      .experience = 120, .silver = 3000, .chests = {chestWithIngots(kWoodenChest, 70), closedChest(kWoodenChest)}};
  receive(8, BattleReply::Report, bodyOf(report));
  for (const uint32_t amount : {report.experience, report.silver}) {
    EXPECT_THAT(text("m_pAmounts"), testing::HasSubstr(std::to_string(amount)));
  }
  // Two equal heroes, the iron sand, and the ingots from the opened chest.
  for (const char* reward : {"阿九*2", "*3", "*70"}) {
    EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr(reward));
  }
  EXPECT_EQ(g_player.CountOf(kCopperKey), 1u) << "only the opened chest has used up a key";
  EXPECT_TRUE(g_player.rewardDrops.empty())
      << "the report has listed the drops, so the next popup must not repeat them";
}

TEST_F(BattleMessages, NobleHouseStageBringsSilverAndAtMostOneItem) {
  constexpr uint64_t kNoItem = 0;
  constexpr uint32_t kOwned = 3, kSilver = 200;
  give(kIronSand, kOwned);
  receive(8, BattleReply::StageReward, stageReward(kPileUid, 100));
  EXPECT_EQ(g_player.CountOf(kIronSand), kOwned + 1);

  receive(8, BattleReply::StageReward, stageReward(kNoItem, kSilver));
  EXPECT_EQ(g_player.CountOf(kIronSand), kOwned + 1);
  EXPECT_EQ(g_player.lastDrops.size(), 1u) << "only the first reward had an item";
  EXPECT_EQ(g_player.stageSilver, int{kSilver});
}

TEST_F(BattleMessages, RewardsForWorldBossAttacksAddUp) {
  const AttackResult attack{.damage = 500, .realmPoints = 20, .heraldry = 3, .isBossKilled = true, .rank = 7};
  g_player.name = "李云";
  receive(8, BattleReply::WorldBossAttack, bodyOf(attack));
  receive(8, BattleReply::WorldBossAttack, bodyOf(attack));
  EXPECT_EQ(Data::g_events.BossMySumDamage, 2 * attack.damage);
  EXPECT_EQ(Data::g_events.BossMyBattleTimes, 2);
  EXPECT_EQ(g_player.realmPoints, 2u * attack.realmPoints);
  EXPECT_EQ(g_player.heraldry, 2u * attack.heraldry);
  EXPECT_EQ(Data::g_events.BossKillerName, "李云") << "the player has killed the boss";

  g_player.realmPoints = g_player.heraldry = UINT32_MAX - 1;
  receive(8, BattleReply::WorldBossAttack, bodyOf(attack));
  EXPECT_EQ(g_player.realmPoints, UINT32_MAX) << "the sum must not overflow and begin again at 0";
  EXPECT_EQ(g_player.heraldry, UINT32_MAX);
}

// --- Daily tasks and sign-ins ---

using DailyRewards = GameTest;

// Sub ids of messages with main id 2.
enum SignInMessage : uint8_t { LoginReward = 27, SignIns = 63, SignedIn = 64 };
enum TaskMessage : uint8_t { TaskList = 65, TaskReward = 66, TaskProgress = 80 };

// Returns the record of a reward.
Body itemReward(uint16_t itemId, uint32_t count) {
  return Body().u8(ThingKind::Item).u16(itemId).u32(count).u64(kPileUid).u64(0);
}

TEST_F(DailyRewards, DailyTasksAreCountedAndRewarded) {
  constexpr int32_t kGoal = 10;  // times that the player must do the first task
  constexpr uint8_t kTasks = 2, kUnclaimed = 0, kClaimed = 1;
  const auto& timesDone = Data::g_events.finishCount;
  const auto& isClaimed = Data::g_events.isReceiveReward;
  // Returns the state of a task, as it is in the messages.
  const auto task = [](int32_t times, uint8_t claimed) { return Body().i32(times).u8(claimed).bytes(); };

  // The player has done the first task nearly often enough, and claimed the reward for the second one.
  receive(2, TaskList, Body().u8(kTasks).raw(task(kGoal - 1, kUnclaimed)).raw(task(1, kClaimed)));
  EXPECT_EQ(timesDone[0], kGoal - 1);
  EXPECT_TRUE(isClaimed[1]);
  constexpr uint16_t kFirstIndex = 0;
  receive(2, TaskProgress, Body().u16(kFirstIndex).raw(task(kGoal, kUnclaimed)));
  EXPECT_EQ(timesDone[0], kGoal);

  // The client must ignore a task for which its arrays have no room.
  const auto unknownTask = static_cast<uint16_t>(timesDone.size());
  receive(2, TaskProgress, Body().u16(unknownTask).raw(task(1, kClaimed)));

  // The player claims the reward for the first task.
  constexpr uint8_t kFirstTask = 1;  // requests count the tasks from 1
  GameNet::Request(2, TaskReward, 1).U8(kFirstTask).Send(GameNet::Wait::SpinnerAtOnce, Data::ClaimedTask{.task = 0});
  receive(2, TaskReward, itemReward(kIronSand, 2));
  EXPECT_TRUE(isClaimed[0]);
  EXPECT_EQ(g_player.CountOf(kIronSand), 2u);
}

TEST_F(DailyRewards, SigningInIsCountedAndRewarded) {
  constexpr int32_t kFormerSignIns = 4;
  constexpr uint8_t kNotToday = 0;
  receive(2, SignIns, Body().i32(kFormerSignIns).u8(kNotToday));
  receive(2, SignedIn, itemReward(kIronSand, 2));
  EXPECT_EQ(Data::g_events.SignDays, kFormerSignIns + 1);
  EXPECT_TRUE(Data::g_events.IsSigned) << "the player has signed in today";
  EXPECT_EQ(g_player.CountOf(kIronSand), 2u);
}

TEST_F(DailyRewards, LoginRewardIsClaimedForToday) {
  constexpr uint32_t kClaimedText = 386;
  constexpr uint16_t kCount = 5;
  constexpr size_t kRecords = 4, kRecordSize = 21;  // only the first record has a reward
  Body reward;
  reward.u8(ThingKind::Item).u16(kIronSand).u64(kPileUid).u16(kCount).u64(0);
  receive(2, LoginReward, reward.padTo(kRecords * kRecordSize));
  EXPECT_EQ(g_player.CountOf(kIronSand), kCount);

  const uint64_t today = uint64_t{1} << Data::g_events.cDayOfMonth;  // bit of loginRewards
  EXPECT_EQ(g_player.loginRewards, today);
  EXPECT_TRUE(wasTipShown(kClaimedText));
}

}  // namespace
}  // namespace Halvorn
