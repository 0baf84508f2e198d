#include "Classes/GameLogic/BattleQueue.h"

#include <gtest/gtest.h>

namespace Halvorn::Data {
namespace {

ArenaChallenge challengeTo(uint32_t roleId) {
  ArenaChallenge challenge;
  challenge.opponent.roleId = roleId;
  return challenge;
}
Robbery robberyOf(uint32_t escortId) {
  Robbery robbery;
  robbery.escort.id = escortId;
  return robbery;
}
// Returns the challenge if it is of this kind, or null if it isn't or if `challenge` is null.
template <class Kind>
const Kind* as(const Challenge* challenge) {
  return challenge ? std::get_if<Kind>(challenge) : nullptr;
}
uint32_t opponentId(const Challenge* challenge) { return as<ArenaChallenge>(challenge)->opponent.roleId; }

TEST(BattleQueue, BattlesStartInTheOrderInWhichTheyWereChosen) {
  BattleQueue queue;
  EXPECT_FALSE(queue.startNext()) << "without a chosen battle, the next one is an idle battle";
  queue.add(challengeTo(7));
  queue.add(SeasonDuel{.opponent = "墨鸦"});
  queue.add(Robbery{});
  queue.add(challengeTo(8));  // takes the place of the first challenge
  ASSERT_TRUE(as<ArenaChallenge>(queue.findNext()));
  EXPECT_EQ(opponentId(queue.startNext()), 8u);
  EXPECT_TRUE(as<SeasonDuel>(queue.findNext()));
  queue.endCurrent();

  EXPECT_TRUE(as<SeasonDuel>(queue.startNext()));
  EXPECT_TRUE(queue.isDue<SeasonDuel>()) << "the duel has begun, but not ended";
  queue.endCurrent();
  EXPECT_FALSE(queue.isDue<SeasonDuel>());

  EXPECT_TRUE(as<Robbery>(queue.startNext()));
  queue.endCurrent();
  EXPECT_FALSE(queue.findNext());
}

TEST(BattleQueue, APostponedBattleComesNext) {
  BattleQueue queue;
  queue.add(challengeTo(7));
  queue.add(Robbery{});
  queue.startNext();
  queue.postpone();

  EXPECT_TRUE(as<ArenaChallenge>(queue.findNext()));
}

TEST(BattleQueue, APostponedBattleIsDroppedIfThePlayerHasReplacedIt) {
  BattleQueue queue;
  queue.add(challengeTo(7));
  queue.add(Robbery{});
  queue.startNext();
  queue.add(challengeTo(8));  // replaces the challenge that has begun
  queue.postpone();
  EXPECT_TRUE(as<Robbery>(queue.startNext()));
  EXPECT_EQ(opponentId(queue.startNext()), 8u);
}

TEST(BattleQueue, RobberiesOfSeveralEscortsCanWait) {
  BattleQueue queue;
  for (const uint32_t escortId : {1, 2, 1, 3}) {
    queue.add(robberyOf(escortId));
  }
  EXPECT_EQ(queue.countWaiting<Robbery>(), 3) << "each escort is robbed only once";
  queue.startNext();
  queue.postpone();  // the first robbery must stay the first one
  for (const uint32_t escortId : {1, 2, 3}) {
    const uint32_t nextEscortId = as<Robbery>(queue.startNext())->escort.id;
    EXPECT_EQ(nextEscortId, escortId);
  }
  EXPECT_FALSE(queue.findNext());
}

TEST(BattleQueue, OnlyOneStageOfATrialsChapterCanWait) {
  const auto heartDemon = [](int chapter, int stage) {
    return HeartDemonBattle{TrialBattle{.chapter = chapter, .stage = stage}};
  };
  BattleQueue queue;
  queue.add(heartDemon(4, 1));
  queue.add(heartDemon(5, 1));
  queue.add(heartDemon(4, 2));
  EXPECT_EQ(as<HeartDemonBattle>(queue.startNext())->stage, 2) << "this stage of chapter 4 has replaced stage 1";
  EXPECT_EQ(as<HeartDemonBattle>(queue.startNext())->chapter, 5);
}

TEST(BattleQueue, StagesOfNobleHousesComeAfterAllOtherBattles) {
  BattleQueue queue;
  // A stage can wait only once.
  for (const int stage : {3, 1, 3, 2}) {
    queue.add(NobleHouseBattle{stage});
  }
  queue.add(TrialBattle{.chapter = 1});
  queue.withdraw(NobleHouseBattle{1});

  EXPECT_TRUE(as<TrialBattle>(queue.startNext()));
  for (const int stage : {3, 2}) {
    EXPECT_EQ(as<NobleHouseBattle>(queue.startNext())->stage, stage);
  }
  EXPECT_FALSE(queue.findNext());
}

TEST(BattleQueue, OnlyASeasonDuelIsRequestedAgainAfterItWasGivenUp) {
  BattleQueue queue;
  queue.add(BossBattle{3});
  queue.startNext();
  queue.giveUpCurrent();
  EXPECT_FALSE(queue.isDue<BossBattle>());

  queue.add(SeasonDuel{});
  int requests = 0;
  while (queue.startNext()) {
    ++requests;
    queue.giveUpCurrent();
  }
  EXPECT_EQ(requests, 3) << "after three requests without a reply, the other battles must not wait any longer";
}

}  // namespace
}  // namespace Halvorn::Data
