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

class BattleMessages : public GameTest {
 protected:
  // The server's result of the sweep of a boss. `payment` decides which of the other fields the message contains.
  struct BossSweep {
    BossPayment payment;
    int32_t attemptsLeft = 0;
    int32_t attemptsBoughtToday = 0;
    uint16_t ticketsLeft = 0;
  };
  static void receiveBossSweep(const BossSweep& sweep) {
    constexpr size_t kGainsAndChapter = 10, kUnused = 4, kChestsAndShop = 3;  // bytes
    constexpr int32_t kIgnored = 9;
    int32_t attempts = kIgnored;
    if (sweep.payment == BossPayment::Attempt) attempts = sweep.attemptsLeft;
    if (sweep.payment == BossPayment::Purchase) attempts = sweep.attemptsBoughtToday;
    Body body;
    body.zeros(kGainsAndChapter).u16(static_cast<uint16_t>(sweep.payment)).i32(attempts).zeros(kUnused);
    receive(8, BattleReply::BossSweep, body.u16(sweep.ticketsLeft).zeros(kChestsAndShop));
  }

  // Returns the list of drops in a message about a sweep. The list announces one more drop than it contains, which must
  // be harmless.
  struct SweepDrop {
    uint16_t itemId;
    uint32_t count;
  };
  static Body sweepDrops(std::initializer_list<SweepDrop> drops) {
    Body body;
    body.u16(static_cast<uint16_t>(drops.size() + 1));
    for (const SweepDrop& drop : drops) {
      body.u16(drop.itemId).u32(drop.count).zeros(2);
    }
    return body;
  }

  static void receiveReincarnationSweep(std::initializer_list<SweepDrop> drops) {
    constexpr size_t kStageAndGains = 10;  // bytes
    receive(8, BattleReply::ReincarnationSweep, Body().zeros(kStageAndGains).raw(sweepDrops(drops).bytes()));
  }

  // Simulates the server's message about drops: iron sand, and two heroes with the same id. The message has a list for
  // each kind of object.
  static void receiveThreePiecesOfIronSandAndTwoHeroes() {
    constexpr uint16_t kItems = 1, kHeroes = 2;  // lengths of lists
    constexpr uint32_t kPieces = 3, kCount = 1;
    constexpr uint16_t kHero = 10;
    constexpr uint8_t kHeroDrop = 3;
    constexpr uint64_t kNoInnateSkill = 0;
    constexpr size_t kTwoEmptyLists = 4;  // bytes
    Body drops;
    drops.u16(kItems).raw(itemDrop(kIronSand, kPieces, kPileUid).bytes());
    drops.zeros(kTwoEmptyLists);  // equipment and skills
    drops.u16(kHeroes);
    for (const uint64_t heroUid : {78, 79}) {
      drops.u16(kHero).u32(kCount).u8(kHeroDrop).u64(heroUid).u64(kNoInnateSkill);
    }
    receive(2, PlayerReply::Drops, drops.zeros(kTwoEmptyLists));
  }

  // Simulates the server's reward for a stage of a noble house.
  static void receiveStageReward(uint32_t silver, bool hasIronSand) {
    receive(8, BattleReply::StageReward, stageReward(hasIronSand ? kPileUid : 0, silver));
  }

  static void receiveReport(const SweepReport& report) { receive(8, BattleReply::Report, bodyOf(report)); }
  static void receiveQuickBattlesToday(uint32_t count) { receive(8, BattleReply::SweepBegun, sweepBegun(count)); }
  static void receiveWorldBossAttack(const AttackResult& attack) {
    receive(8, BattleReply::WorldBossAttack, bodyOf(attack));
  }
};

// The server counts what the player does each day. It sends these counts with four bytes, but the client uses only the
// lowest byte.
TEST_F(BattleMessages, OnlyTheLowestByteOfADailyCountIsUsed) {
  receiveQuickBattlesToday(0x0105);
  EXPECT_EQ(g_player.quickBattlesToday, 0x05);
  receiveBossSweep({.payment = BossPayment::Purchase, .attemptsBoughtToday = 0x0104});
  EXPECT_EQ(g_player.bossAttemptsBought, 0x04);
}

TEST_F(BattleMessages, BossSweepUsesUpOnlyWhatThePlayerHasPaidWith) {
  give(kBossTicket, 2);
  receiveBossSweep({.payment = BossPayment::Attempt, .attemptsLeft = 3});
  EXPECT_EQ(g_player.bossAttempts, 3);
  EXPECT_EQ(g_player.CountOf(kBossTicket), 2u) << "the player hasn't paid with a ticket";

  receiveBossSweep({.payment = BossPayment::Ticket, .ticketsLeft = 1});
  EXPECT_EQ(g_player.CountOf(kBossTicket), 1u);
  receiveBossSweep({.payment = BossPayment::Ticket, .ticketsLeft = 0});
  EXPECT_FALSE(g_player.GetItemById(kBossTicket)) << "no ticket is left";
  EXPECT_EQ(g_player.bossAttempts, 3) << "a sweep for a ticket uses up no attempt";
}

// The server sends the drops of a sweep, and then lists them again for the popup with the result.
TEST_F(BattleMessages, ListOfSweepDropsLeavesOutItemsThatAreNotInTheBag) {
  constexpr uint16_t kItemOutsideBag = 999;
  give(kIronSand, 4);
  receive(8, BattleReply::NobleSweepDrops, sweepDrops({{kIronSand, 4}, {kItemOutsideBag, 5}}));
  ASSERT_EQ(g_player.sweepDrops.size(), 1u) << "only the iron sand is in the bag";
  EXPECT_EQ(g_player.sweepDrops[0].id, kIronSand);
}

TEST_F(BattleMessages, DropsOfAReincarnationSweepAreListedAndThenForgotten) {
  receiveReincarnationSweep({{kIronSand, 4}});
  EXPECT_THAT(text("m_pResultLayer"), testing::HasSubstr("*4")) << "a popup lists four pieces of iron sand";
  EXPECT_TRUE(g_player.sweepDrops.empty()) << "the next popup must not list the same drops again";
}

// The server reports battles that the player hasn't watched. It sends their drops first, and then the other rewards.
TEST_F(BattleMessages, RewardsOfUnwatchedBattlesAreListedAndThenForgotten) {
  receiveThreePiecesOfIronSandAndTwoHeroes();
  receiveReport({.experience = 120, .silver = 3000, .chests = {chestWithIngots(kWoodenChest, 70)}});

  EXPECT_THAT(text("m_pAmounts"), testing::AllOf(testing::HasSubstr("120"), testing::HasSubstr("3000")));
  const std::string rewards = text("m_pResultLayer");
  EXPECT_THAT(rewards, testing::HasSubstr("阿九*2")) << "both heroes are called 阿九, so they share a line";
  EXPECT_THAT(rewards, testing::HasSubstr("*3")) << "the player has received three pieces of iron sand";
  EXPECT_THAT(rewards, testing::HasSubstr("*70")) << "the chest contained 70 ingots";
  EXPECT_TRUE(g_player.rewardDrops.empty()) << "the next popup must not list the same drops again";
}

TEST_F(BattleMessages, RewardForANobleStageHasSilverAndSometimesIronSand) {
  constexpr bool kWithIronSand = true, kOnlySilver = false;
  give(kIronSand, 3);
  receiveStageReward(100, kWithIronSand);
  EXPECT_EQ(g_player.CountOf(kIronSand), 3u + 1u);
  EXPECT_EQ(g_player.stageSilver, 100);

  receiveStageReward(200, kOnlySilver);
  EXPECT_EQ(g_player.CountOf(kIronSand), 3u + 1u);
  EXPECT_EQ(g_player.lastDrops.size(), 1u) << "silver must not join the list of dropped objects";
  EXPECT_EQ(g_player.stageSilver, 200) << "the popup after the battle shows only the silver for this stage";
}

TEST_F(BattleMessages, RewardsForWorldBossAttacksAddUp) {
  const AttackResult attack{.damage = 500, .realmPoints = 20, .heraldry = 3};
  receiveWorldBossAttack(attack);
  receiveWorldBossAttack(attack);
  EXPECT_EQ(Data::g_events.BossMySumDamage, 2 * attack.damage);
  EXPECT_EQ(Data::g_events.BossMyBattleTimes, 2);
  EXPECT_EQ(g_player.realmPoints, 2u * attack.realmPoints);
  EXPECT_EQ(g_player.heraldry, 2u * attack.heraldry);
}

TEST_F(BattleMessages, RewardsForWorldBossAttacksStopAtTheHighestNumber) {
  g_player.realmPoints = g_player.heraldry = UINT32_MAX - 1;
  receiveWorldBossAttack({.realmPoints = 20, .heraldry = 3});
  EXPECT_EQ(g_player.realmPoints, UINT32_MAX) << "the sum must not overflow and begin again at 0";
  EXPECT_EQ(g_player.heraldry, UINT32_MAX);
}

TEST_F(BattleMessages, PlayerWhoKillsTheWorldBossIsNamedAsItsKiller) {
  g_player.name = "李云";
  receiveWorldBossAttack({.isBossKilled = true});
  EXPECT_EQ(Data::g_events.BossKillerName, "李云");
}

// --- Daily tasks and sign-ins ---

class DailyRewards : public GameTest {
 protected:
  // Sub ids of messages with main id 2.
  enum SignInMessage : uint8_t { LoginReward = 27, SignIns = 63, SignedIn = 64 };
  enum TaskMessage : uint8_t { TaskList = 65, TaskReward = 66, TaskProgress = 80 };

  // The player's progress in a daily task.
  struct Progress {
    int32_t timesDone = 0;
    bool isClaimed = false;  // the task's reward
  };
  // Simulates the server's list of the daily tasks.
  static void receiveTaskList(std::initializer_list<Progress> tasks) {
    Body body;
    body.u8(static_cast<uint8_t>(tasks.size()));
    for (const Progress& task : tasks) {
      body.i32(task.timesDone).u8(task.isClaimed);
    }
    receive(2, TaskList, body);
  }
  // Simulates the server's message about a single task. The tasks count from 0.
  static void receiveProgress(size_t task, const Progress& progress) {
    receive(2, TaskProgress, Body().u16(static_cast<uint16_t>(task)).i32(progress.timesDone).u8(progress.isClaimed));
  }
  // Requests the reward for a task, as the task's button does.
  static void requestTaskReward(int task) {
    const auto numberInRequest = static_cast<uint8_t>(task + 1);
    GameNet::Request request(2, TaskReward, sizeof numberInRequest);
    request.U8(numberInRequest).Send(GameNet::Wait::SpinnerAtOnce, Data::ClaimedTask{.task = task});
  }

  // Returns the record of a reward.
  static Body itemReward(uint16_t itemId, uint32_t count) {
    return Body().u8(ThingKind::Item).u16(itemId).u32(count).u64(kPileUid).u64(0);
  }
  // Simulates the server's reward for today's login.
  static void receiveLoginReward(uint16_t itemId, uint16_t count) {
    constexpr size_t kRecords = 4, kRecordSize = 21;  // only the first record has a reward
    Body reward;
    reward.u8(ThingKind::Item).u16(itemId).u64(kPileUid).u16(count).u64(0);
    receive(2, LoginReward, reward.padTo(kRecords * kRecordSize));
  }
};

TEST_F(DailyRewards, ProgressAndClaimedRewardsOfDailyTasksAreStored) {
  const auto& timesDone = Data::g_events.finishCount;
  receiveTaskList({{.timesDone = 9}, {.timesDone = 1, .isClaimed = true}});
  EXPECT_EQ(timesDone[0], 9);
  EXPECT_TRUE(Data::g_events.isReceiveReward[1]) << "the player has claimed the reward for the second task";
  receiveProgress(0, {.timesDone = 10});
  EXPECT_EQ(timesDone[0], 10);
}

TEST_F(DailyRewards, ProgressInAnUnknownDailyTaskIsIgnored) {
  const auto& timesDone = Data::g_events.finishCount;
  const size_t unknownTask = timesDone.size();  // the first index without a task
  receiveProgress(unknownTask, {.timesDone = 1, .isClaimed = true});
  EXPECT_THAT(timesDone, testing::Each(0)) << "the player has done none of the known tasks";
}

TEST_F(DailyRewards, ClaimedRewardForADailyTaskJoinsTheBag) {
  requestTaskReward(0);
  receive(2, TaskReward, itemReward(kIronSand, 2));
  EXPECT_TRUE(Data::g_events.isReceiveReward[0]) << "the reward for this task is claimed";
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
  receiveLoginReward(kIronSand, 5);
  EXPECT_EQ(g_player.CountOf(kIronSand), 5u);
  const uint64_t onlyToday = uint64_t{1} << Data::g_events.cDayOfMonth;  // each day of the month has a bit
  EXPECT_EQ(g_player.loginRewards, onlyToday);
  EXPECT_TRUE(wasTipShown(kClaimedText));
}

}  // namespace
}  // namespace Halvorn
