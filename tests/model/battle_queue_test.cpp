/*
 * Checks in which order a battle queue hands out the battles that a player has chosen, and which
 * of them it merges, puts back or drops. Each test fills its own queue through queueOf, then takes
 * battles out with startNext and looks at their kind, opponent, escort or stage. A started battle
 * leaves the waiting ones and becomes the current one, on which endCurrent, postpone and
 * giveUpCurrent act, so the tests call startNext before them. A null result from startNext means
 * that nothing is left to start.
 */
#include "Classes/GameLogic/BattleQueue.h"

#include <gtest/gtest.h>

#include <initializer_list>

namespace Halvorn::Data {
namespace {

// Returns a queue to which the player has added these battles, one after the other.
BattleQueue queueOf(std::initializer_list<Challenge> battles) {
  BattleQueue queue;
  for (const Challenge& battle : battles) {
    queue.add(battle);
  }
  return queue;
}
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
// This helper and the next two read a field straight from the result of as(), so they fit only
// where the queue must return a battle of that kind.
uint32_t opponentId(const Challenge* challenge) { return as<ArenaChallenge>(challenge)->opponent.roleId; }
uint32_t escortId(const Challenge* challenge) { return as<Robbery>(challenge)->escort.id; }
int stageOf(const Challenge* challenge) { return as<NobleHouseBattle>(challenge)->stage; }

TEST(BattleQueue, BattlesStartInTheOrderInWhichTheyWereChosen) {
  BattleQueue queue = queueOf({ArenaChallenge{}, SeasonDuel{}, Robbery{}});
  EXPECT_TRUE(as<ArenaChallenge>(queue.startNext()));
  EXPECT_TRUE(as<SeasonDuel>(queue.startNext()));
  EXPECT_TRUE(as<Robbery>(queue.startNext()));
  EXPECT_FALSE(queue.startNext()) << "the player has chosen no other battle";
}

// A battle is due while it waits in the queue, and also while it runs.
TEST(BattleQueue, ABattleIsDueUntilItEnds) {
  BattleQueue queue = queueOf({SeasonDuel{}});
  queue.startNext();
  EXPECT_TRUE(queue.isDue<SeasonDuel>());
  queue.endCurrent();
  EXPECT_FALSE(queue.isDue<SeasonDuel>());
}

TEST(BattleQueue, ANewChallengeTakesThePlaceOfTheWaitingOne) {
  constexpr uint32_t kFormerOpponent = 7, kNewOpponent = 8;
  // The second challenge takes over the first one's position instead of joining the end: opponent
  // 8 starts before the robbery, although he was added after it.
  BattleQueue queue = queueOf({challengeTo(kFormerOpponent), Robbery{}, challengeTo(kNewOpponent)});
  EXPECT_EQ(opponentId(queue.startNext()), kNewOpponent);
  EXPECT_TRUE(as<Robbery>(queue.startNext()));
  EXPECT_FALSE(queue.startNext());
}

TEST(BattleQueue, APostponedBattleComesNext) {
  BattleQueue queue = queueOf({ArenaChallenge{}, Robbery{}});
  queue.startNext();
  // findNext only looks ahead. If it started the robbery, postpone would put the robbery back, and
  // the arena challenge wouldn't come next.
  EXPECT_TRUE(as<Robbery>(queue.findNext()));
  queue.postpone();
  EXPECT_TRUE(as<ArenaChallenge>(queue.findNext()));
}

TEST(BattleQueue, APostponedChallengeIsDroppedIfThePlayerHasChosenANewOne) {
  constexpr uint32_t kFormerOpponent = 7, kNewOpponent = 8;
  BattleQueue queue = queueOf({challengeTo(kFormerOpponent), Robbery{}});
  queue.startNext();
  // The challenge to opponent 7 is already running, so this one can't replace it and waits behind
  // the robbery. Only postpone has to choose between the two.
  queue.add(challengeTo(kNewOpponent));
  queue.postpone();  // postpones the former challenge
  EXPECT_TRUE(as<Robbery>(queue.startNext())) << "the player has chosen the robbery before the new challenge";
  EXPECT_EQ(opponentId(queue.startNext()), kNewOpponent);
  EXPECT_FALSE(queue.startNext());
}

TEST(BattleQueue, OneRobberyOfEachEscortCanWait) {
  BattleQueue queue = queueOf({robberyOf(1), robberyOf(2), robberyOf(1)});
  // The third robbery has the same escort as the first, so two of the three wait.
  EXPECT_EQ(queue.countWaiting<Robbery>(), 2);
  EXPECT_EQ(escortId(queue.startNext()), 1u);
  EXPECT_EQ(escortId(queue.startNext()), 2u);
}

TEST(BattleQueue, APostponedRobberyComesBeforeOtherRobberies) {
  BattleQueue queue = queueOf({robberyOf(1), robberyOf(2)});
  queue.startNext();
  queue.postpone();
  EXPECT_EQ(escortId(queue.startNext()), 1u);
  EXPECT_EQ(escortId(queue.startNext()), 2u);
}

TEST(BattleQueue, OnlyOneStageOfEachHeartDemonChapterCanWait) {
  constexpr int kChapter = 4, kOtherChapter = 5;
  BattleQueue queue = queueOf({HeartDemonBattle{{.chapter = kChapter, .stage = 1}},
                               HeartDemonBattle{{.chapter = kOtherChapter, .stage = 1}},
                               HeartDemonBattle{{.chapter = kChapter, .stage = 2}}});
  // Stage 2 of chapter 4 was added last but starts first, because it inherits the position of
  // stage 1, ahead of chapter 5.
  EXPECT_EQ(as<HeartDemonBattle>(queue.startNext())->stage, 2)
      << "the player can't fight in stage 1 any more once stage 2 is open";
  EXPECT_EQ(as<HeartDemonBattle>(queue.startNext())->chapter, kOtherChapter);
}

TEST(BattleQueue, StagesOfNobleHousesComeAfterAllOtherBattles) {
  BattleQueue queue = queueOf({NobleHouseBattle{}, TrialBattle{}});
  EXPECT_TRUE(as<TrialBattle>(queue.startNext()));
  EXPECT_TRUE(as<NobleHouseBattle>(queue.startNext()));
}

TEST(BattleQueue, NoStageOfTheNobleHousesIsQueuedTwice) {
  BattleQueue queue = queueOf({NobleHouseBattle{3}, NobleHouseBattle{1}, NobleHouseBattle{3}});
  // Stages keep the order in which they were added, not that of their numbers: 3, 1, 3 becomes 3,
  // 1.
  EXPECT_EQ(stageOf(queue.startNext()), 3);
  EXPECT_EQ(stageOf(queue.startNext()), 1);
  EXPECT_FALSE(queue.startNext());
}

TEST(BattleQueue, AWithdrawnStageDoesNotStart) {
  BattleQueue queue = queueOf({NobleHouseBattle{1}, NobleHouseBattle{2}});
  // The argument is a new object, so the waiting battle is found by its stage and not by its
  // address.
  queue.withdraw(NobleHouseBattle{1});
  EXPECT_EQ(stageOf(queue.startNext()), 2);
  EXPECT_FALSE(queue.startNext());
}

TEST(BattleQueue, ASeasonDuelIsRequestedUpToThreeTimes) {
  BattleQueue queue = queueOf({SeasonDuel{}});
  for (int request = 1; request <= 3; request++) {
    EXPECT_TRUE(queue.startNext()) << "request " << request;
    // The first two calls put the duel back into the queue, and the third one drops it.
    queue.giveUpCurrent();  // the server hasn't replied
  }
  EXPECT_FALSE(queue.startNext()) << "the server doesn't seem to have this duel";
}

TEST(BattleQueue, ABossBattleIsDroppedIfTheServerDoesNotReply) {
  BattleQueue queue = queueOf({BossBattle{}});
  queue.startNext();
  // Unlike a season duel, a boss battle isn't put back for another request. isDue covers running
  // and waiting battles, so one check rules out both.
  queue.giveUpCurrent();  // the server hasn't replied
  EXPECT_FALSE(queue.isDue<BossBattle>()) << "the battle must neither run nor wait";
}

}  // namespace
}  // namespace Halvorn::Data
