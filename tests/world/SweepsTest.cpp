#include <map>

#include "peer/Columns.h"
#include "tests/world/PlayedWorld.h"

namespace {

using namespace message;
using peer::Packet;
using peer::Reader;

// Checks the rewards of chapters, which players get from idle battles, from sweeps, and for the time while they are
// away. The player has opened three chapters, and his idle battles are in the third one.
class Sweeps : public testing::Test, protected PlayedWorld {
 protected:
  static constexpr int kSweptChapter = 2, kIdleChapter = 3;
  static constexpr int kMission = 202;                                  // mission of the swept chapter
  static constexpr int kStaminaPerBattle = 5, kSecondsPerBattle = 180;  // for swept battles
  static constexpr int kNight = 12 * kHour;
  static constexpr uint32_t kStamina = 100;
  static constexpr int kBattlesPerDay = 10;  // highest number of swept battles

  Sweeps() {
    role->level = 13;
    role->stamina = kStamina;
    role->chapter = role->highestChapter = kIdleChapter;
    role->chapters[kSweptChapter] = {.fights = 10, .wins = 7};
    role->chapters[kIdleChapter] = {.fights = 4, .wins = 1};
  }
  std::vector<Packet> startSweep(uint16_t battles = kBattlesPerDay) {
    return request(StartSweep, missionSweep(kMission, battles));
  }
  // Starts a sweep, and ends it while the next battle is being fought. Returns the replies.
  std::vector<Packet> endSweepAfter(int finishedBattles) {
    constexpr int kSecondsInNextBattle = 20;
    startSweep();
    world.skip(1000 * (finishedBattles * kSecondsPerBattle + kSecondsInNextBattle));
    return request(BattleReport);
  }
  // Waits longer than the interval between idle battles.
  void waitForNextBattle() { wait(60); }
  // Lets the player be away for some seconds.
  void stayAway(int64_t seconds) {
    logOut();
    world.skip(1000 * seconds);
    logIn();
  }
};

TEST_F(Sweeps, UsedStaminaRecoversWithTime) {
  constexpr int kSecondsPerPoint = 240, kPoints = 3;
  constexpr uint32_t kLimit = 110;  // at the player's level
  constexpr uint32_t kStaminaLeft = kStamina - kBattlesPerDay * kStaminaPerBattle;
  startSweep();
  EXPECT_EQ(role->stamina, kStaminaLeft);

  wait(1);  // the recovery begins now
  newMessages();
  wait(kPoints * kSecondsPerPoint);
  EXPECT_EQ(find(newMessages(), RecoveredPoints).u8(), kPoints);
  EXPECT_EQ(role->stamina, kStaminaLeft + kPoints);

  wait(kDay);
  EXPECT_EQ(role->stamina, kLimit) << "After a day, the player must have all his stamina again.";
}

TEST_F(Sweeps, ChapterWithoutIdleBattlesCanBeSweptAgainAndAgain) {
  constexpr int kFirstBattles = kBattlesPerDay - 1;  // leaves one for the second sweep
  role->chapters.erase(kSweptChapter);               // the player has fought no idle battle there
  startSweep(kFirstBattles);
  EXPECT_EQ(role->stamina, kStamina - kFirstBattles * kStaminaPerBattle);
  wait(kFirstBattles * kSecondsPerBattle);
  request(BattleReport);
  EXPECT_FALSE(role->chapters.contains(kSweptChapter))
      << "A sweep must create no statistics, because these would keep the idle battles away from the chapter.";

  const uint32_t staminaBefore = role->stamina;
  startSweep(1);
  EXPECT_EQ(role->stamina, staminaBefore - kStaminaPerBattle) << "The second sweep must have started, too.";
}

TEST_F(Sweeps, VictoriesOverBossesDoNotMoveTheIdleBattles) {
  role->level = 100;        // so that the player wins
  role->chapters.erase(2);  // the player has fought no idle battle there
  const auto fightBossAtOnce = [&](int bossChapter) {
    role->lastBattle = 0;  // otherwise, the next battle wouldn't be due yet
    fightChapterBoss(bossChapter);
  };
  for (const auto& [bossChapter, idleChapter] : {std::pair{1, 3}, {2, 1}, {3, 1}}) {
    role->bossAttempts = 3;
    role->chapter = idleChapter;
    fightBossAtOnce(bossChapter);
    EXPECT_EQ(role->bossAttempts, 2u) << "The player must have won, because only a victory uses up an attempt.";
    EXPECT_EQ(chapter, idleChapter) << "The idle battles must stay in their chapter after the victory over boss "
                                    << bossChapter;
  }
  EXPECT_EQ(newestChapter, 4) << "The victory over the boss of chapter 3 must open the next chapter.";

  const int64_t fightsBefore = role->chapters[3].fights;
  role->chapter = 3;
  fightBossAtOnce(3);
  EXPECT_EQ(role->chapters[3].fights, fightsBefore) << "The statistics must contain only idle battles.";
}

// After a victory, the idle battles can move on to the next chapter. Each request for a battle contains the chapter. If
// a reply is late, clients repeat the request, which still contains the old chapter.
TEST_F(Sweeps, IdleBattlesMoveOnUnlessThePlayerChoosesTheChapter) {
  role->level = 100;
  role->lastBattle = 0;
  role->chapter = 1;
  role->highestChapter = 3;
  role->chapters.clear();
  // Requests a battle, and returns the chapter in which the idle battles go on.
  const auto chapterAfterFightIn = [&](int requestedChapter) {
    fightInChapter(requestedChapter);
    return chapter;
  };
  EXPECT_EQ(chapterAfterFightIn(1), 2) << "After the victory, the battles must move on.";
  wait(6);
  EXPECT_EQ(chapterAfterFightIn(1), 2) << "Within twelve seconds after the battle, the request is a repeated one.";
  wait(7);
  EXPECT_EQ(chapterAfterFightIn(1), 1)
      << "The client knows the new chapter by now, so the player has chosen the old one.";
  for (int i = 0; i < 5; ++i) {
    waitForNextBattle();
    EXPECT_EQ(chapterAfterFightIn(1), 1) << "The battles must stay where the player wants them.";
  }

  waitForNextBattle();
  EXPECT_EQ(chapterAfterFightIn(3), 3) << "The player has chosen this chapter.";
  role->bossAttempts = 1;
  waitForNextBattle();
  fightChapterBoss(3);
  EXPECT_EQ(chapter, 4) << "The player couldn't choose this chapter before, so the battles move on to it.";
}

// A request for the present chapter can come long before the next battle is due. Either the player has chosen this
// chapter, or his client has lost the connection and repeats its last request.
TEST_F(Sweeps, IdleBattlesStayInAChapterThatThePlayerChoosesAgain) {
  role->level = 100;
  for (const bool isConnectionLost : {false, true}) {
    role->state<peer::StoryBattleState>() = {};
    role->chapter = 2;
    role->chapters[3] = {.fights = 1};
    waitForNextBattle();
    fightInChapter(2);
    role->chapters.erase(3);  // now the battles could move on to this chapter
    if (isConnectionLost) {
      logOut();
      logIn();
    }
    wait(13);           // within twelve seconds, the request would be a repeated one
    fightInChapter(2);  // comes before the next battle is due
    waitForNextBattle();
    fightInChapter(2);
    EXPECT_EQ(chapter, isConnectionLost ? 3 : 2) << (isConnectionLost ? "after a lost connection" : "after a choice");
  }
}

TEST_F(Sweeps, EndingASweepEarlyReturnsTheUnusedStamina) {
  constexpr int kFinishedBattles = 3;
  endSweepAfter(kFinishedBattles);
  EXPECT_EQ(role->stamina, kStamina - kFinishedBattles * kStaminaPerBattle);
}

// The bonus of the role's first day doubles the experience.
TEST_F(Sweeps, SweptBattlesBringAsMuchAsIdleBattlesInTheSameTime) {
  constexpr int kFinishedBattles = 3;
  Reader result = find(endSweepAfter(kFinishedBattles), BattleReport);
  const uint32_t experience = result.u32();
  result.raw(8);  // silver and duration
  const uint32_t battles = result.u32();
  EXPECT_EQ(battles, uint32_t{kFinishedBattles});

  constexpr uint32_t kFirstDayFactor = 2;
  const auto experiencePerBattle = static_cast<uint32_t>(missionRow(kMission).number(peer::MissionColumn::Experience));
  const int idleBattlesPerSweptBattle = kSecondsPerBattle / battleInterval(world, kSweptChapter);
  const auto idleBattles = static_cast<uint32_t>(kFinishedBattles * idleBattlesPerSweptBattle);
  EXPECT_EQ(experience, kFirstDayFactor * experiencePerBattle * idleBattles);
}

// A report doesn't say to which chapter it belongs. Clients assign it to the last chapter that they have received.
TEST_F(Sweeps, ReportBelongsToTheSweptChapter) {
  constexpr int kReport = 0;  // stands for the report in a list of chapters
  startSweep();
  world.skip(1000 * kBattlesPerDay * kSecondsPerBattle);
  const std::vector<Packet> packets = request(BattleReport);
  std::vector<int> order;
  for (const Packet& packet : packets) {
    if (idOf(packet) == Chapter) order.push_back(Reader(packet.body).u16());
    if (idOf(packet) == BattleReport) order.push_back(kReport);
  }
  EXPECT_EQ(order, (std::vector{kSweptChapter, kReport, kSweptChapter, kIdleChapter}))
      << "After the report come the real statistics of the swept chapter, and then the chapter of the idle battles.";
  EXPECT_EQ(role->chapter, kIdleChapter);
  EXPECT_EQ(role->chapters[kSweptChapter].fights, 10) << "Swept battles must not change the statistics.";
}

// The player ends the sweep before its first battle. Clients still need the rate of victories in each chapter, because
// they can't sweep a chapter without one.
TEST_F(Sweeps, SweepsWithoutABattleDoNotChangeTheStatistics) {
  role->chapters[kSweptChapter] = {.fights = 1000, .wins = 948};
  role->chapters[kIdleChapter] = {.fights = 4, .wins = 1};
  startSweep();
  std::map<int, int> winRates;
  for (const Packet& packet : request(BattleReport)) {
    if (idOf(packet) != Chapter) continue;
    constexpr Field<uint16_t> kId{0}, kWinRate{10};
    winRates[kId.in(packet.body)] = kWinRate.in(packet.body);
  }
  EXPECT_EQ(winRates[kSweptChapter], 95) << "94.8 percent must be rounded.";
  EXPECT_EQ(winRates[kIdleChapter], 25) << "The player has won one of four battles.";
}

TEST_F(Sweeps, PlayersCanSweepTenBattlesADay) {
  role->vip = 6;  // at this VIP level, sweeps end at once
  role->stamina = 1000;
  constexpr auto kStarted = peer::Refusal{};
  // Tries to start a sweep, and returns the reason if the request is refused.
  const auto tryToSweep = [&](uint16_t battles) {
    const std::vector<Packet> replies = startSweep(battles);
    if (idOf(replies.back()) == StartSweep) return kStarted;
    return static_cast<peer::Refusal>(find(replies, Refused).i32());
  };
  const auto endSweep = [&] { request(BattleReport); };
  EXPECT_EQ(tryToSweep(6), kStarted);
  endSweep();
  EXPECT_EQ(tryToSweep(5), peer::Refusal::TooFewAttemptsLeft) << "Of the day's ten battles, only four are left.";

  role->vip = 0;  // now battles take time
  EXPECT_EQ(tryToSweep(4), kStarted);
  endSweep();
  EXPECT_EQ(tryToSweep(4), kStarted) << "The last sweep has ended before its first battle, so it doesn't count.";
  endSweep();

  wait(kDay);
  EXPECT_EQ(tryToSweep(10), kStarted);
  wait(kHour);  // long enough for all battles
  endSweep();
  EXPECT_EQ(tryToSweep(1), peer::Refusal::DoneForToday) << "The player has swept ten battles today.";
}

TEST_F(Sweeps, NearlyFullBagGetsTheBestPieces) {
  // Returns the id of a piece of this quality.
  const auto piece = [&](int quality) {
    const auto row = std::ranges::find(world.tables["EquipBaseData"], quality, [](const peer::Row& candidate) {
      return candidate.number(peer::EquipmentColumn::Quality);
    });
    return static_cast<uint16_t>(row->number(peer::EquipmentColumn::Id));
  };
  constexpr size_t kFreeSlots = 2;
  while (role->freeEquipmentSlots() > kFreeSlots) {
    give(world, *role, {.kind = peer::Thing::Equipment, .id = piece(1)});
  }

  peer::MissionRewards rewards{.pendingPieces = {piece(1), piece(4), piece(2), piece(5), piece(3)}};
  grantRewards(world, *role, rewards);
  EXPECT_EQ(role->freeEquipmentSlots(), 0u);
  ASSERT_EQ(rewards.things.size(), kFreeSlots);
  EXPECT_EQ(rewards.things[0].thing.id, piece(5)) << "The best of the five pieces comes first.";
  EXPECT_EQ(rewards.things[1].thing.id, piece(4));
  EXPECT_GT(rewards.silver, 0u) << "The other pieces must be sold.";
}

// The contents of a Gains message.
struct ListedGains {
  std::map<uint64_t, uint32_t> itemCounts;  // keys are the uids of piles
  size_t heroCount = 0;
};
ListedGains readGains(const Packet& message) {
  constexpr size_t kGainedPieceSize = 35, kGainedSkillSize = 15;
  ListedGains gains;
  Reader body(message.body);
  for (int items = body.u16(); items > 0; --items) {
    body.u16();  // id
    const uint32_t count = body.u32();
    body.u8();  // kind
    gains.itemCounts[body.u64()] += count;
  }
  body.raw(kGainedPieceSize * body.u16());
  body.raw(kGainedSkillSize * body.u16());
  gains.heroCount = body.u16();
  return gains;
}

// The server must send all gains in one message, because clients only show the last list that they have received.
TEST_F(Sweeps, GainsOfANightComeInOneList) {
  const size_t heroesBefore = role->heroes.size();
  std::map<uint64_t, uint32_t> countsBefore;  // numbers of items in the bag, by the uids of their piles
  for (const peer::Item& item : role->items) {
    countsBefore[item.uid] = item.count;
  }

  role->chapter = 1;
  role->chapters[1] = {.fights = 10, .wins = 10};
  role->bagExpansions = 20;  // room for everything that the heroes find
  role->lastBattle = world.now();
  stayAway(kNight);

  ListedGains lastGains;
  for (const Packet& packet : newMessages()) {
    if (idOf(packet) == Gains) lastGains = readGains(packet);
  }
  EXPECT_FALSE(lastGains.itemCounts.empty()) << "A night must bring items.";
  EXPECT_GT(lastGains.heroCount, 0u) << "A night must bring heroes.";
  EXPECT_EQ(lastGains.heroCount, role->heroes.size() - heroesBefore) << "The list must have all new heroes.";
  for (const peer::Item& item : role->items) {
    if (item.count <= countsBefore[item.uid]) continue;
    EXPECT_GE(lastGains.itemCounts[item.uid], item.count - countsBefore[item.uid])
        << "The list must have the whole increase of item " << item.id;
  }
}

TEST_F(Sweeps, TimeWithFullStaminaDoesNotCountForTheRecovery) {
  constexpr uint32_t kBelowLimit = 60, kAboveLimit = 150;  // an item can raise the stamina above the limit
  role->stamina = kBelowLimit;
  wait(1);
  role->stamina = kAboveLimit;
  wait(10 * kHour);
  role->stamina = kBelowLimit;
  wait(1);
  EXPECT_EQ(role->stamina, kBelowLimit) << "The ten hours must not count.";
}

// If the player was away for more than an hour, the client shows a report after the login.
TEST_F(Sweeps, PlayersGainExperienceWhileTheyAreAway) {
  for (const int minutes : {2, 30, 90}) {
    SCOPED_TRACE(std::to_string(minutes) + " minutes");
    role->chapter = 1;
    role->chapters[1] = {.fights = 1, .wins = 1};
    role->lastBattle = world.now();
    const auto progressBefore = std::pair(role->level, role->experience);
    stayAway(minutes * 60);
    const bool hasGained = std::pair(role->level, role->experience) > progressBefore;
    const bool isLongEnoughForABattle = minutes > 2, isLongEnoughForAReport = minutes > 60;
    EXPECT_EQ(hasGained, isLongEnoughForABattle);
    const bool hasReport = std::ranges::count(newMessages(), BattleReport, idOf) > 0;
    EXPECT_EQ(hasReport, isLongEnoughForAReport);
  }
}

// At night, the heroes fight in the chapter that the player has chosen. If they are too weak for it, they fight in an
// earlier one.
TEST_F(Sweeps, NightsAreSpentInTheChosenChapterOrAnEasierOne) {
  struct Case {
    uint16_t level;
    int chosenChapter;
    int chapterAtNight;
    peer::ChapterRecord earlierBattles = {};  // in the chosen chapter
  };
  constexpr peer::ChapterRecord kDefeat{.fights = 1}, kVictory{.fights = 1, .wins = 1};
  constexpr uint16_t kStrong = 60, kTooWeakForChapter3 = 40, kTooWeakForChapter2 = 3;  // levels
  // At this level, the player loses some battles in chapter 3. But it pays nearly twice as much as chapter 2.
  constexpr uint16_t kStrongEnough = 54;
  for (const auto& [level, chosenChapter, chapterAtNight, earlierBattles] :
       {Case{kStrong, 3, 3}, Case{kStrong, 2, 2}, Case{kStrong, 1, 1}, Case{kStrongEnough, 3, 3},
        Case{kTooWeakForChapter3, 3, 2}, Case{kTooWeakForChapter2, 3, 1}, Case{kStrong, 3, 3, kDefeat},
        Case{kTooWeakForChapter2, 3, 1, kDefeat}, Case{kTooWeakForChapter2, 3, 1, kVictory}}) {
    SCOPED_TRACE("level " + std::to_string(level) + ", chapter " + std::to_string(chosenChapter) + ", " +
                 std::to_string(earlierBattles.fights) + " earlier battles, " + std::to_string(earlierBattles.wins) +
                 " of them won");
    role->level = level;
    role->chapters = {{1, {.fights = 10, .wins = 10}}};
    if (earlierBattles.fights > 0) role->chapters[chosenChapter] = earlierBattles;
    role->chapter = chosenChapter == 3 ? 1 : 3;  // another one, so that the next request is a choice
    role->lastBattle = world.now();
    fightInChapter(chosenChapter);
    ASSERT_EQ(role->chapter, chosenChapter);
    const uint32_t silverBefore = role->silver;
    stayAway(kNight);
    EXPECT_GT(role->silver, silverBefore);
    // Clients assign the report to the last chapter that they have received before it.
    int chapterBeforeReport = 0;
    for (const Packet& packet : newMessages()) {
      if (idOf(packet) == Chapter) chapterBeforeReport = Reader(packet.body).u16();
      if (idOf(packet) == BattleReport) break;
    }
    EXPECT_EQ(chapterBeforeReport, chapterAtNight);
  }
}

// Idle battles only move by themselves to chapters without statistics. So the server removes empty ones, which saved
// files can contain.
TEST_F(Sweeps, StatisticsWithoutABattleAreRemoved) {
  const auto savedChapters = nlohmann::json::parse(R"({"chapters": [[2, {"fights": 9}], [3, {"fights": 0}]]})");
  world.roles.change(*role, savedChapters);
  EXPECT_TRUE(role->chapters.contains(2)) << "The saved statistics have nine battles.";
  EXPECT_FALSE(role->chapters.contains(3)) << "The saved statistics have no battle.";
}

// Clients show how many pieces of equipment a battle brings. Older servers didn't count these pieces.
TEST_F(Sweeps, StatisticsOfFoundPiecesIgnoreOlderBattles) {
  for (const char* savedChapters : {R"({"chapters": [[3, {"fights": 80, "wins": 80}]]})",
                                    R"({"chapters": [[3, {"fights": 80, "wins": 80, "pieces": 0}]]})"}) {
    world.roles.change(*role, nlohmann::json::parse(savedChapters));
    constexpr int kNewBattles = 10, kNewPieces = 5;
    role->chapters[3].fights += kNewBattles;
    role->chapters[3].pieces += 100 * kNewPieces;  // the statistics count in hundredths

    logOut();
    newMessages();
    logIn();
    constexpr size_t kPiecesOffset = 12;
    Reader statistics = find(newMessages(), Chapter);
    statistics.raw(kPiecesOffset);
    const int piecesInTenThousandBattles = statistics.u16();
    EXPECT_EQ(piecesInTenThousandBattles, 10'000 * kNewPieces / kNewBattles) << "Only the new battles must count.";
  }
}

TEST_F(Sweeps, NightPaysWellAfterASingleDefeat) {
  role->chapter = 1;
  role->chapters[1] = {.fights = 1, .wins = 0};
  role->lastBattle = world.now();
  const uint32_t silverBefore = role->silver;
  stayAway(kNight);

  constexpr uint32_t kFewestVictories = 100;
  const int silverPerVictory = missionRow(missionsOf(world, 1).front()).number(peer::MissionColumn::Silver);
  EXPECT_GT(role->silver, silverBefore + kFewestVictories * static_cast<uint32_t>(silverPerVictory));
  EXPECT_EQ(role->chapters[1].wins, role->chapters[1].fights)
      << "Clients advise the player to fight the boss only if he wins his battles.";
}

// While the player was away, the heroes fought in an easier chapter, in which battles follow one another faster than in
// the chapter of the idle battles.
TEST_F(Sweeps, NextBattleBeginsRightAfterTheLogin) {
  role->chapter = role->highestChapter = 4;
  role->lastBattle = world.now();
  stayAway(2 * kHour);
  const std::vector<Packet> replies = fightInChapter(4);
  EXPECT_EQ(idOf(replies.front()), FightUnits) << "The player must not wait for the interval of his chapter.";
}

}  // namespace
