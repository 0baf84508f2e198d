#include "Classes/GameLogic/BattleQueue.h"

#include <gtest/gtest.h>

namespace Halvorn::Data {
namespace {

ArenaChallenge rival(uint32_t id) {
  ArenaChallenge challenge;
  challenge.opponent.roleId = id;
  return challenge;
}
Robbery robbery(uint32_t escort) {
  Robbery robbery;
  robbery.escort.id = escort;
  return robbery;
}
template <class Kind>
const Kind* as(const Challenge* challenge) {
  return challenge ? std::get_if<Kind>(challenge) : nullptr;
}

TEST(BattleQueue, NothingThatWasAskedForIsLost) {
  BattleQueue queue;
  EXPECT_FALSE(queue.startNext()) << "the chapter goes on";
  queue.add(rival(7));
  queue.add(SeasonDuel{.opponent = "墨鸦"});
  queue.add(Robbery{});
  queue.add(rival(8));
  ASSERT_TRUE(as<ArenaChallenge>(queue.findNext()));
  EXPECT_EQ(+as<ArenaChallenge>(queue.startNext())->opponent.roleId, 8u)
      << "the latest choice, at the place of the first";
  EXPECT_TRUE(as<SeasonDuel>(queue.findNext())) << "is announced while the other is fought";
  queue.endCurrent();
  EXPECT_TRUE(as<SeasonDuel>(queue.startNext()));
  EXPECT_TRUE(queue.isDue<SeasonDuel>());
  queue.endCurrent();
  EXPECT_FALSE(queue.isDue<SeasonDuel>());
  EXPECT_TRUE(as<Robbery>(queue.startNext()));
  queue.endCurrent();
  EXPECT_FALSE(queue.findNext());
}

TEST(BattleQueue, WhatWasTooEarlyComesNext) {
  BattleQueue queue;
  queue.add(rival(7));
  queue.add(Robbery{});
  queue.startNext();
  queue.postpone();
  EXPECT_TRUE(as<ArenaChallenge>(queue.findNext()));
  queue.startNext();
  queue.add(rival(8));
  queue.postpone();
  EXPECT_TRUE(as<Robbery>(queue.startNext()));
  EXPECT_EQ(+as<ArenaChallenge>(queue.startNext())->opponent.roleId, 8u)
      << "chosen in place of the one that was too early";
}

TEST(BattleQueue, RobberiesWaitSideBySide) {
  BattleQueue queue;
  for (const uint32_t escort : {1, 2, 1, 3}) {
    queue.add(robbery(escort));
  }
  EXPECT_EQ(queue.countWaiting<Robbery>(), 3) << "an escort is robbed once";
  queue.startNext();
  queue.postpone();
  for (const uint32_t escort : {1, 2, 3}) {
    EXPECT_EQ(+as<Robbery>(queue.startNext())->escort.id, escort);
  }
  EXPECT_FALSE(queue.findNext());
}

TEST(BattleQueue, WhatCanBeFoughtOneAfterTheOtherWaitsSideBySide) {
  const auto demon = [](int chapter, int stage) {
    return HeartDemonBattle{TrialBattle{.chapter = chapter, .stage = stage}};
  };
  BattleQueue queue;
  for (const int stage : {3, 1, 3, 2}) {
    queue.add(NobleHouseBattle{stage});
  }
  queue.add(demon(4, 1));
  queue.add(demon(5, 1));
  queue.add(demon(4, 2));
  queue.add(TrialBattle{.chapter = 1});
  queue.withdraw(NobleHouseBattle{1});
  EXPECT_EQ(as<HeartDemonBattle>(queue.startNext())->stage, 2) << "a chapter's stages open one after the other";
  EXPECT_EQ(as<HeartDemonBattle>(queue.startNext())->chapter, 5);
  EXPECT_TRUE(as<TrialBattle>(queue.startNext()));
  for (const int stage : {3, 2}) {
    EXPECT_EQ(as<NobleHouseBattle>(queue.startNext())->stage, stage) << "nothing waits behind all masters";
  }
  EXPECT_FALSE(queue.findNext());
}

TEST(BattleQueue, OnlyWhatIsPaidForIsAskedAgainWithoutAnAnswer) {
  BattleQueue queue;
  queue.add(BossBattle{3});
  queue.startNext();
  queue.giveUpCurrent();
  EXPECT_FALSE(queue.isDue<BossBattle>());

  queue.add(SeasonDuel{});
  int requests = 0;
  for (; queue.startNext(); ++requests) {
    queue.giveUpCurrent();
  }
  EXPECT_EQ(requests, 3) << "a server that knows nothing of it holds nobody up";
}

}  // namespace
}  // namespace Halvorn::Data
