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
  static constexpr int kMission = 202;                                       // mission of the swept chapter
  static constexpr int kStaminaPerBattle = 5, kSecondsPerSweptBattle = 180;  // for swept battles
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
  // Starts a sweep of ten battles.
  void startSweep() { request(StartSweep, missionSweep(kMission, kBattlesPerDay)); }
  // Ends the sweep. The replies contain the report about it.
  std::vector<Packet> endSweep() { return request(BattleReport); }
  // Starts a sweep of ten battles, and ends it while the next battle is being fought. Returns the replies.
  std::vector<Packet> startSweepAndEndAfterBattles(int finishedBattles) {
    constexpr int kSecondsInNextBattle = 20;
    startSweep();
    world.skip(1000 * (finishedBattles * kSecondsPerSweptBattle + kSecondsInNextBattle));
    return endSweep();
  }
  // Tries to start a sweep, and ends it at once. Returns the reason if the sweep is refused.
  std::optional<peer::Refusal> startAndEndSweep(uint16_t battles) {
    const std::optional<peer::Refusal> refusal = tryRequest(StartSweep, missionSweep(kMission, battles));
    if (!refusal) endSweep();
    return refusal;
  }
  // The results in a BattleReport.
  struct Report {
    uint32_t experience, battles;
  };
  static Report reportIn(const std::vector<Packet>& replies) {
    constexpr FieldAt<uint32_t> kExperience{0}, kBattles{12};
    const auto report = std::ranges::find(replies, BattleReport, idOf);
    if (report == replies.end()) return {};
    return {.experience = kExperience.in(report->body), .battles = kBattles.in(report->body)};
  }
  // Returns the experience that a new player gets if he wins idle battles in the swept mission for this time.
  uint32_t experienceFromIdleBattles(int seconds) const {
    constexpr int kBonusOfFirstDay = 2;  // doubles the experience
    const int battles = seconds / battleInterval(world, kSweptChapter);
    const int experiencePerBattle = missionRow(kMission).number(peer::MissionColumn::Experience);
    return static_cast<uint32_t>(kBonusOfFirstDay * battles * experiencePerBattle);
  }
  // Returns the win rates in these messages by chapter, as clients show them in percent.
  static std::map<int, int> winRatesIn(const std::vector<Packet>& packets) {
    constexpr FieldAt<uint16_t> kId{0}, kWinRate{10};
    std::map<int, int> winRates;
    for (const Packet& packet : packets) {
      if (idOf(packet) == Chapter) winRates[kId.in(packet.body)] = kWinRate.in(packet.body);
    }
    return winRates;
  }
  // Returns how many pieces of equipment clients show for 100 idle battles after a login.
  double shownPiecesPerHundredBattles() {
    newMessages();
    logIn();
    Reader statistics = find(newMessages(), Chapter);
    statistics.raw(12);
    return statistics.u16() / 100.0;  // the message contains the pieces in 10'000 battles
  }

  // Lets a strong player begin the story anew. Three chapters are open, but he hasn't fought there.
  void beginWithThreeOpenChapters() {
    role->level = 100;
    role->lastBattle = 0;
    role->chapter = 1;
    role->highestChapter = 3;
    role->chapters.clear();
  }
  // Lets a strong player fight idle battles in chapter 2. After his next victory there, they will move on to chapter 3.
  void prepareMoveToChapter3() {
    beginWithThreeOpenChapters();
    role->chapter = 2;
    role->chapters[3] = {.fights = 1};  // keeps the battles in chapter 2 for now
    fightInChapter(2);
    role->chapters.erase(3);
  }
  // Waits longer than the interval between idle battles.
  void waitForNextBattle() { wait(60); }
  // Requests a battle before the next one is due, as clients do when the player chooses a chapter. Waits long enough,
  // so that the request can't be a repetition of the last one, unless the client has logged in since.
  void requestBattleTooEarly(int number) {
    constexpr int kSecondsOfRepetitions = 12;
    wait(kSecondsOfRepetitions + 1);
    fightInChapter(number);
  }

  // Lets a strong player beat the boss of a chapter.
  void beatBoss(int bossChapter) {
    role->level = 100;
    role->lastBattle = 0;  // otherwise, the next battle wouldn't be due yet
    role->bossAttempts = 3;
    fightChapterBoss(bossChapter);
    EXPECT_EQ(role->bossAttempts, 2u) << "The player must have won, because only a victory uses up an attempt.";
  }

  // Lets the player be away for some seconds. He has fought until now.
  void stayAway(int64_t seconds) {
    role->lastBattle = world.now();
    logOut();
    world.skip(1000 * seconds);
    logIn();
  }
  struct AbsentPlayer {
    uint16_t level;
    int chosenChapter;                        // for his idle battles
    peer::ChapterRecord earlierBattles = {};  // in this chapter
  };
  // Lets the player choose a chapter, and then be away for a night. Returns the chapter in which his heroes fight in
  // the meantime.
  int chapterWhileAway(const AbsentPlayer& player) {
    const auto& [level, chosenChapter, earlierBattles] = player;
    role->level = level;
    role->chapters.clear();
    if (earlierBattles.fights > 0) role->chapters[chosenChapter] = earlierBattles;
    role->chapter = chosenChapter == 3 ? 1 : 3;  // another one, so that the next request is a choice
    role->lastBattle = world.now();
    fightInChapter(chosenChapter);
    EXPECT_EQ(role->chapter, chosenChapter);
    const uint32_t silverBefore = role->silver;
    stayAway(kNight);
    EXPECT_GT(role->silver, silverBefore);

    // Clients assign the report to the last chapter that they have received before it.
    int chapterBeforeReport = 0;
    for (const Packet& packet : newMessages()) {
      if (idOf(packet) == Chapter) chapterBeforeReport = Reader(packet.body).u16();
      if (idOf(packet) == BattleReport) break;
    }
    return chapterBeforeReport;
  }

  // Changes the stamina, and waits until the server has noticed it.
  void setStaminaAndWaitASecond(uint32_t stamina) {
    role->stamina = stamina;
    wait(1);
  }

  // Returns the number of items in each pile of the bag, by the uids of the piles.
  std::map<uint64_t, int64_t> itemCounts() const {
    std::map<uint64_t, int64_t> counts;
    for (const peer::Item& item : role->items) {
      counts[item.uid] = item.count;
    }
    return counts;
  }

  // Returns the id of a piece of equipment with this quality.
  uint16_t pieceOfQuality(int quality) const {
    const auto row = std::ranges::find(world.tables["EquipBaseData"], quality, [](const peer::Row& candidate) {
      return candidate.number(peer::EquipmentColumn::Quality);
    });
    return static_cast<uint16_t>(row->number(peer::EquipmentColumn::Id));
  }

  // Gives the player pieces of equipment with these qualities, as after a battle. Returns the qualities of the kept
  // pieces.
  std::vector<int> givePiecesWithQualities(const std::vector<int>& qualities) {
    peer::MissionRewards rewards;
    for (const int quality : qualities) {
      rewards.pendingPieces.push_back(pieceOfQuality(quality));
    }
    grantRewards(world, *role, rewards);
    std::vector<int> keptQualities;
    for (const peer::Gain& gain : rewards.things) {
      const peer::Row& piece = world.tables["EquipBaseData"][gain.thing.id];
      keptQualities.push_back(piece.number(peer::EquipmentColumn::Quality));
    }
    return keptQualities;
  }

  // Sets some fields of the role, as if they were loaded from a saved file.
  void loadFromFile(const char* fields) { world.roles.change(*role, nlohmann::json::parse(fields)); }
};

TEST_F(Sweeps, EachSweptBattleCostsStamina) {
  startSweep();
  EXPECT_EQ(role->stamina, kStamina - kBattlesPerDay * kStaminaPerBattle);
}

// Players get a point of stamina every four minutes, until they have as many points as their level allows.
TEST_F(Sweeps, StaminaRecoversWithTime) {
  constexpr int kFourMinutes = 240;
  constexpr uint32_t kHighestStamina = 110;  // at the player's level

  setStaminaAndWaitASecond(50);  // the recovery begins when the server notices the low stamina
  wait(3 * kFourMinutes);
  EXPECT_EQ(find(newMessages(), RecoveredPoints).u8(), 3);
  EXPECT_EQ(role->stamina, 50u + 3u);

  wait(kDay);
  EXPECT_EQ(role->stamina, kHighestStamina) << "A day is long enough for all points.";
}

// Sweeps require a victory in the chapter. The victory over its boss, which opens the next chapter, is enough.
TEST_F(Sweeps, ChapterInWhichOnlyTheBossWasBeatenCanBeSwept) {
  role->vip = 6;  // at this VIP level, all battles of a sweep are finished at once
  role->highestChapter = kSweptChapter + 1;
  role->chapters.erase(kSweptChapter);  // removes the record of idle battles
  constexpr uint16_t kBattles = 5;
  EXPECT_EQ(startAndEndSweep(kBattles), kAccepted);
  EXPECT_EQ(startAndEndSweep(kBattles), kAccepted) << "A sweep must not change whether the chapter can be swept.";
}

TEST_F(Sweeps, SweptBattlesDoNotCountInTheStatistics) {
  const int64_t fightsBefore = role->chapters[kSweptChapter].fights;
  startSweepAndEndAfterBattles(3);
  EXPECT_EQ(role->chapters[kSweptChapter].fights, fightsBefore);
}

TEST_F(Sweeps, SweepsAddNoStatisticsToAChapterWithoutIdleBattles) {
  role->chapters.erase(kSweptChapter);
  startSweepAndEndAfterBattles(3);
  EXPECT_FALSE(role->chapters.contains(kSweptChapter))
      << "Idle battles would never move on to this chapter, because they avoid chapters with statistics.";
}

TEST_F(Sweeps, VictoriesOverBossesOfOtherChaptersDoNotMoveTheIdleBattles) {
  role->chapters.clear();  // idle battles never move to a chapter where the player has fought some before
  for (const auto& [bossChapter, idleChapter] : {std::pair{1, 3}, {2, 1}, {3, 1}}) {
    role->chapter = idleChapter;
    beatBoss(bossChapter);
    EXPECT_EQ(shownIdleChapter(), idleChapter) << "after the victory over the boss of chapter " << bossChapter;
  }
}

TEST_F(Sweeps, VictoryOverABossOpensTheNextChapter) {
  beatBoss(3);
  EXPECT_EQ(shownHighestChapter(), 4);
}

TEST_F(Sweeps, VictoriesOverBossesDoNotCountInTheStatistics) {
  const int64_t fightsBefore = role->chapters[3].fights;
  beatBoss(3);
  EXPECT_EQ(role->chapters[3].fights, fightsBefore) << "The statistics must contain only idle battles.";
}

// If a reply is late, clients repeat their request for a battle. They do so for up to twelve seconds.
TEST_F(Sweeps, IdleBattlesMoveOnAfterAVictoryEvenIfTheRequestIsRepeated) {
  beginWithThreeOpenChapters();
  fightInChapter(1);
  EXPECT_EQ(shownIdleChapter(), 2);
  wait(6);
  fightInChapter(1);  // the repeated request
  EXPECT_EQ(shownIdleChapter(), 2) << "The battles must not move back.";
}

// When the player chooses a chapter, his client requests a battle there at once, before the next one is due.
TEST_F(Sweeps, IdleBattlesStayInAChapterToWhichThePlayerReturns) {
  beginWithThreeOpenChapters();
  fightInChapter(1);  // the victory moves the idle battles on to chapter 2
  requestBattleTooEarly(1);
  EXPECT_EQ(shownIdleChapter(), 1) << "The player has chosen chapter 1 again.";
  for (int i = 0; i < 5; ++i) {
    waitForNextBattle();
    fightInChapter(1);
    EXPECT_EQ(shownIdleChapter(), 1) << "No victory may move the battles away again.";
  }
}

// With a request for a battle in another chapter, the player chooses this chapter, and decides against the other open
// ones. But his idle battles still move on to chapters that open later.
TEST_F(Sweeps, IdleBattlesMoveOnFromAChosenChapterWhenTheNextOneOpens) {
  beginWithThreeOpenChapters();
  fightInChapter(3);
  EXPECT_EQ(shownIdleChapter(), 3) << "The player has chosen chapter 3.";
  beatBoss(3);
  EXPECT_EQ(shownIdleChapter(), 4) << "Chapter 4 has just opened, so the player hasn't decided against it.";
}

// The next victory would move the idle battles from chapter 2 to chapter 3. But a request that comes before the next
// battle is due means that the player has chosen the requested chapter.
TEST_F(Sweeps, IdleBattlesStayInAChapterThatThePlayerChoosesAgain) {
  prepareMoveToChapter3();
  requestBattleTooEarly(2);
  waitForNextBattle();
  fightInChapter(2);
  EXPECT_EQ(shownIdleChapter(), 2);
}

// Usually, a request that comes too early means that the player has chosen the requested chapter, where his idle
// battles then stay. But after a lost connection, the client only repeats its last request. So the next victory must
// still move the idle battles from chapter 2 to chapter 3.
TEST_F(Sweeps, IdleBattlesMoveOnAlthoughTheConnectionWasLost) {
  prepareMoveToChapter3();
  logOut();
  logIn();
  requestBattleTooEarly(2);
  waitForNextBattle();
  fightInChapter(2);
  EXPECT_EQ(shownIdleChapter(), 3);
}

TEST_F(Sweeps, EndingASweepEarlyReturnsTheUnusedStamina) {
  constexpr int kFinishedBattles = 3;
  startSweepAndEndAfterBattles(kFinishedBattles);
  EXPECT_EQ(role->stamina, kStamina - kFinishedBattles * kStaminaPerBattle);
}

TEST_F(Sweeps, SweptBattlesBringAsMuchExperienceAsIdleBattlesInTheSameTime) {
  const Report report = reportIn(startSweepAndEndAfterBattles(3));
  EXPECT_EQ(report.battles, 3u);
  EXPECT_EQ(report.experience, 3 * experienceFromIdleBattles(kSecondsPerSweptBattle));
}

// The player sweeps chapter 2, but his idle battles are in chapter 3. Clients assign the report to the chapter whose
// statistics came just before it. These contain only the swept battles, so the usual statistics must follow. Clients
// continue the idle battles in the chapter whose statistics come last.
TEST_F(Sweeps, ReportBelongsToTheSweptChapter) {
  std::vector<std::string> order;
  for (const Packet& packet : startSweepAndEndAfterBattles(5)) {
    if (idOf(packet) == Chapter) order.push_back("statistics of chapter " + std::to_string(Reader(packet.body).u16()));
    if (idOf(packet) == BattleReport) order.emplace_back("report");
  }
  const std::vector<std::string> expectedOrder{
      "statistics of chapter 2",  // with only the swept battles
      "report",
      "statistics of chapter 2",  // the usual ones
      "statistics of chapter 3",  // where the idle battles continue
  };
  EXPECT_EQ(order, expectedOrder);
  EXPECT_EQ(role->chapter, 3) << "The sweep must not move the idle battles.";
}

TEST_F(Sweeps, EndingASweepAtOnceDoesNotChangeTheShownWinRates) {
  role->chapters[kSweptChapter] = {.fights = 10, .wins = 7};
  role->chapters[kIdleChapter] = {.fights = 10, .wins = 2};
  startSweep();
  const std::map<int, int> winRates = winRatesIn(endSweep());
  EXPECT_EQ(winRates, (std::map<int, int>{{kSweptChapter, 70}, {kIdleChapter, 20}}));
}

TEST_F(Sweeps, ShownWinRatesAreRounded) {
  role->chapters[kIdleChapter] = {.fights = 1000, .wins = 948};
  logIn();
  EXPECT_EQ(winRatesIn(newMessages())[kIdleChapter], 95);
}

TEST_F(Sweeps, PlayersCanSweepTenBattlesADay) {
  role->vip = 6;         // at this VIP level, all battles of a sweep are finished at once
  role->stamina = 1000;  // enough for all sweeps
  EXPECT_EQ(startAndEndSweep(6), kAccepted);
  EXPECT_EQ(startAndEndSweep(5), peer::Refusal::TooFewAttemptsLeft) << "Only four battles are left.";
  EXPECT_EQ(startAndEndSweep(4), kAccepted);
  EXPECT_EQ(startAndEndSweep(1), peer::Refusal::DoneForToday);
  wait(kDay);
  EXPECT_EQ(startAndEndSweep(10), kAccepted) << "The next day has ten battles again.";
}

// Players can sweep ten battles a day. They can end a sweep before all of its battles are finished.
TEST_F(Sweeps, UnfinishedBattlesOfASweepDoNotCountForTheDailyLimit) {
  EXPECT_EQ(startAndEndSweep(10), kAccepted);
  EXPECT_EQ(startAndEndSweep(10), kAccepted) << "The first sweep has ended before its first battle was finished.";
  startSweepAndEndAfterBattles(10);
  EXPECT_EQ(startAndEndSweep(1), peer::Refusal::DoneForToday) << "All battles of the last sweep were finished.";
}

TEST_F(Sweeps, NearlyFullBagGetsTheBestPieces) {
  while (role->freeEquipmentSlots() > 2) {
    give(world, *role, {.kind = peer::Thing::Equipment, .id = pieceOfQuality(1)});
  }
  const uint32_t silverBefore = role->silver;
  const std::vector<int> keptQualities = givePiecesWithQualities({1, 4, 2, 5, 3});
  EXPECT_EQ(keptQualities, (std::vector{5, 4})) << "The bag has room for only two of the five pieces.";
  EXPECT_EQ(role->freeEquipmentSlots(), 0u);
  EXPECT_GT(role->silver, silverBefore) << "The other pieces must be sold.";
}

// The contents of a Gains message.
struct ListedGains {
  std::map<uint64_t, int64_t> itemCounts;  // by the uids of piles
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

ListedGains lastGainsIn(const std::vector<Packet>& messages) {
  ListedGains gains;
  for (const Packet& message : messages) {
    if (idOf(message) == Gains) gains = readGains(message);
  }
  return gains;
}

// Clients only show the last list of gains that they have received.
TEST_F(Sweeps, LastListOfGainsAfterANightIsComplete) {
  const size_t heroesBefore = role->heroes.size();
  std::map<uint64_t, int64_t> itemCountsBefore = itemCounts();
  role->chapter = 1;
  role->bagExpansions = 20;  // room for everything that the heroes find
  stayAway(kNight);

  ListedGains lastGains = lastGainsIn(newMessages());
  EXPECT_FALSE(lastGains.itemCounts.empty()) << "A night must bring items.";
  EXPECT_GT(lastGains.heroCount, 0u) << "A night must bring heroes.";
  EXPECT_EQ(lastGains.heroCount, role->heroes.size() - heroesBefore) << "The list must have all new heroes.";
  for (const peer::Item& item : role->items) {
    // More items can be listed than are left, because the heroes open chests with some of them.
    const int64_t newItemsLeft = item.count - itemCountsBefore[item.uid];
    EXPECT_GE(lastGains.itemCounts[item.uid], newItemsLeft) << "The list lacks new items with the id " << item.id;
  }
}

// Stamina recovers with time, but only below its limit. An item can raise it above this limit.
TEST_F(Sweeps, TimeAboveTheStaminaLimitDoesNotCountForTheRecovery) {
  constexpr uint32_t kBelowLimit = 60, kAboveLimit = 150;
  setStaminaAndWaitASecond(kBelowLimit);  // begins the recovery
  setStaminaAndWaitASecond(kAboveLimit);  // ends it
  wait(10 * kHour);
  setStaminaAndWaitASecond(kBelowLimit);  // begins it again
  EXPECT_EQ(role->stamina, kBelowLimit) << "The last second must bring no points for the ten hours before it.";
}

// While the player is away, a battle takes nearly four minutes.
TEST_F(Sweeps, PlayersGainExperienceWhileTheyAreAway) {
  constexpr int kMinute = 60;
  role->chapter = 1;
  const auto progress = [&] { return std::pair(role->level, role->experience); };
  const auto progressBefore = progress();
  stayAway(2 * kMinute);
  EXPECT_EQ(progress(), progressBefore) << "Two minutes are too short for a battle.";
  stayAway(30 * kMinute);
  EXPECT_GT(progress(), progressBefore);
}

TEST_F(Sweeps, OnlyAbsencesOfMoreThanAnHourBringAReport) {
  for (const auto& [minutes, hasReport] : {std::pair{2, false}, {30, false}, {90, true}}) {
    stayAway(minutes * 60);
    EXPECT_EQ(std::ranges::count(newMessages(), BattleReport, idOf) > 0, hasReport) << minutes << " minutes";
  }
}

// While the player is away, his heroes go on fighting. If they lose too often in the chosen chapter, the server also
// considers easier ones, and chooses the chapter that brings the most experience.
TEST_F(Sweeps, HeroesOfAnAbsentPlayerFightInTheChosenChapterOrInAnEasierOne) {
  for (const int chapter : {3, 2, 1}) {
    EXPECT_EQ(chapterWhileAway({.level = 60, .chosenChapter = chapter}), chapter)
        << "At level 60, none of these chapters is too hard.";
  }
  EXPECT_EQ(chapterWhileAway({.level = 54, .chosenChapter = 3}), 3)
      << "At level 54, the heroes lose some battles in chapter 3, but still gain more experience than in chapter 2.";
  EXPECT_EQ(chapterWhileAway({.level = 40, .chosenChapter = 3}), 2) << "At level 40, chapter 3 is too hard.";
  EXPECT_EQ(chapterWhileAway({.level = 3, .chosenChapter = 3}), 1) << "At level 3, chapter 2 is too hard, too.";
}

// While the player is away, his heroes go on fighting in the chosen chapter, or in an easier one if it is too hard. The
// server simulates battles to find this out.
TEST_F(Sweeps, SingleEarlierBattleDoesNotDecideWhereTheHeroesOfAnAbsentPlayerFight) {
  constexpr peer::ChapterRecord kDefeat{.fights = 1, .wins = 0}, kVictory{.fights = 1, .wins = 1};
  EXPECT_EQ(chapterWhileAway({.level = 60, .chosenChapter = 3, .earlierBattles = kDefeat}), 3)
      << "The heroes are strong enough for chapter 3, although they have lost there.";
  EXPECT_EQ(chapterWhileAway({.level = 3, .chosenChapter = 3, .earlierBattles = kDefeat}), 1)
      << "The heroes are too weak for chapters 2 and 3.";
  EXPECT_EQ(chapterWhileAway({.level = 3, .chosenChapter = 3, .earlierBattles = kVictory}), 1)
      << "The heroes are too weak for chapters 2 and 3, although they have won in chapter 3.";
}

// Idle battles never move on to a chapter with statistics. So statistics without a battle, which saved files can
// contain, would keep them away.
TEST_F(Sweeps, StatisticsWithoutABattleAreRemovedWhenAFileIsLoaded) {
  loadFromFile(R"({"chapters": [[2, {"fights": 9}], [3, {"fights": 0}]]})");
  EXPECT_TRUE(role->chapters.contains(2)) << "Statistics with nine battles must be kept.";
  EXPECT_FALSE(role->chapters.contains(3)) << "Statistics without a battle must be removed.";
}

// Clients show how many pieces of equipment the player finds in a hundred battles. Older servers didn't count the found
// pieces, so their files contain no number of pieces, or 0.
TEST_F(Sweeps, BattlesOfOlderServersDoNotReduceTheShownNumberOfPieces) {
  constexpr int kNewBattles = 100, kFoundPieces = 50;
  for (const char* olderFile :
       {R"({"chapters": [[3, {"fights": 80}]]})", R"({"chapters": [[3, {"fights": 80, "pieces": 0}]]})"}) {
    loadFromFile(olderFile);
    role->chapters[3].fights += kNewBattles;
    role->chapters[3].pieces += 100 * kFoundPieces;  // the statistics count in hundredths
    EXPECT_DOUBLE_EQ(shownPiecesPerHundredBattles(), kFoundPieces) << "Only the hundred new battles count.";
  }
}

// The player has lost his only battle in this chapter. But the rewards of a night depend on the heroes' strength, and
// not on the statistics of earlier battles.
TEST_F(Sweeps, NightPaysWellAfterASingleDefeat) {
  role->chapter = 1;
  role->chapters[1] = {.fights = 1, .wins = 0};
  const int silverPerVictory = missionRow(missionsOf(world, 1).front()).number(peer::MissionColumn::Silver);
  const int64_t silverBefore = role->silver;
  stayAway(kNight);
  EXPECT_GT(role->silver, silverBefore + 100 * silverPerVictory)
      << "The heroes must win more than half of their nearly 200 battles.";
}

// If the player wins nearly all idle battles of the statistics, clients advise him to fight the boss. So the statistics
// must show his present strength.
TEST_F(Sweeps, NightWithoutADefeatRemovesOlderDefeatsFromTheStatistics) {
  role->chapter = 1;  // the heroes win all battles there
  role->chapters[1] = {.fights = 1, .wins = 0};
  stayAway(kNight);
  EXPECT_EQ(role->chapters[1].wins, role->chapters[1].fights);
}

// There is a pause after each idle battle, which is longer in harder chapters. While the player is away, his heroes go
// on fighting until the login, here in an easier chapter than the chosen one. But after the login, the first battle in
// the chosen chapter can begin at once, without its longer pause.
TEST_F(Sweeps, NextBattleBeginsRightAfterTheLogin) {
  constexpr int kHardChapter = 4;  // so the heroes of the absent player fight in an easier one
  role->chapter = role->highestChapter = kHardChapter;
  stayAway(2 * kHour);  // ends with the login
  const std::vector<Packet> replies = fightInChapter(kHardChapter);
  const bool hasBattleBegun = std::ranges::count(replies, FightUnits, idOf) > 0;  // the fighters of the battle
  EXPECT_TRUE(hasBattleBegun) << "The server must not refuse the player's first battle as too early.";
}

}  // namespace
