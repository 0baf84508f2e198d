#include "peer/Columns.h"
#include "peer/Tables.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;

class Campaign : public PreparedPlayer {
 protected:
  void send(MessageId id, const Body& body = {}) { game_->send(id, body); }
  std::string expect(MessageId id) { return game_->expect(id); }
  int32_t expectRefusal() { return ::expectRefusal(*game_); }

  void sweepBoss(uint16_t chapter, SweepPayment payment) { send(SweepBoss, bossSweep(chapter, payment)); }
  void sweepNobleHouse(uint16_t stage) { send(EnterNobleHouse, nobleHouseSweep(stage)); }

  // Request the next battle in a dungeon. Its first stage is 1.
  void fightInRiver(uint16_t dungeon, size_t stage) { fightInDungeon(FightInRiver, "ldlhBaseData", dungeon, stage); }
  void fightInValley(uint16_t dungeon, size_t stage) { fightInDungeon(FightInValley, "bhgBaseData", dungeon, stage); }
  // Sweeps a dungeon of the rush river, and returns the new state of all its dungeons.
  std::string sweepRiverDungeon(uint16_t dungeon) {
    send(SweepDungeon, Body().u16(dungeon).zeros(4));
    std::string dungeons = expect(RiverDungeons);
    expect(SweepDungeon);  // says that the sweep is over
    return dungeons;
  }

  // Requests the missions that the dreamland offers for a stage.
  void requestDreamMissions(uint16_t stage) { send(OfferDream, Body().u16(stage)); }
  // Requests a battle in a dungeon from this table.
  void fightInDungeon(MessageId request, const char* table, uint16_t dungeon, size_t stage) {
    const peer::Tables tables(kContentFolder);
    const int mission = tables[table][dungeon].number(peer::DungeonColumn::Missions + stage - 1);
    send(request, Body().u16(dungeon).zeros(2).u16(static_cast<uint16_t>(mission)));
  }
};

// Fields of SweepBoss. The payment decides which of the numbers at offset 12 the reply has.
constexpr FieldAt<uint32_t> kExperience{0}, kAttemptsLeft{12}, kPaymentsInIngotsToday{12};
constexpr FieldAt<uint16_t> kTicketsLeft{20};

// The player has beaten the bosses of the first two chapters. He has one attempt and one ticket.
TEST_F(Campaign, BeatenBossesCanBeSweptForAnAttemptATicketOrIngots) {
  using enum SweepPayment;
  constexpr uint16_t kWonChapter = 2, kNewestChapter = 3;
  play(R"({"level": 40, "ingots": 15, "highestChapter": 3, "bossAttempts": 1, "items": [{"id": 600, "count": 1}]})");
  sweepBoss(kNewestChapter, Attempt);
  EXPECT_EQ(expectRefusal(), NotOpen) << "The player hasn't beaten the boss of this chapter.";

  sweepBoss(kWonChapter, Attempt);
  const std::string result = expect(SweepBoss);
  EXPECT_GT(kExperience.in(result), 0u);
  EXPECT_EQ(kAttemptsLeft.in(result), 0u);
  sweepBoss(kWonChapter, Attempt);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "The player had one attempt.";

  sweepBoss(kWonChapter, Ticket);
  EXPECT_EQ(kTicketsLeft.in(expect(SweepBoss)), 0);
  sweepBoss(kWonChapter, Ticket);
  EXPECT_EQ(expectRefusal(), TooFewItems) << "The player had one ticket.";

  sweepBoss(kWonChapter, Ingots);
  EXPECT_EQ(kPaymentsInIngotsToday.in(expect(SweepBoss)), 1u);
  sweepBoss(kWonChapter, Ingots);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "Without a VIP level, players can pay with ingots once a day.";
}

constexpr uint16_t kFirstStage = 1, kSecondStage = 2, kThirdStage = 3;  // stages of the noble houses or of a dungeon

// A player who has won the first two stages of the noble houses.
constexpr const char* kWinnerOfTwoStages = R"({"level": 60, "ingots": 9, "nobleHouses": {"open": 3}})";

TEST_F(Campaign, WonStagesOfNobleHousesCanBeSweptOnceADayForIngots) {
  play(kWinnerOfTwoStages);
  sweepNobleHouse(kThirdStage);
  EXPECT_EQ(expectRefusal(), NotOpen) << "The player hasn't beaten the master of this stage.";

  sweepNobleHouse(kFirstStage);
  sweepNobleHouse(kFirstStage);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "Each stage can be won or swept once a day.";

  sweepNobleHouse(kSecondStage);
  EXPECT_EQ(expectRefusal(), TooFewIngots)
      << "Each sweep costs five ingots, and the player had nine before the first one.";
}

TEST_F(Campaign, NobleHouseSweepSendsItsItemsBeforeItsResult) {
  play(kWinnerOfTwoStages);
  constexpr uint16_t kWonStage = 1;
  const MessageIds replies = request(EnterNobleHouse, nobleHouseSweep(kWonStage));
  EXPECT_THAT(replies, StartsWithMessages(MessageIds{Gains, NobleSweepItems, NobleSweepResult, NobleHouseProgress}))
      << "Clients show the items when they receive the result.";
}

// --- Dungeons of the rush river and the valley ---

// Fields of RiverDungeons, for the first dungeon.
constexpr FieldAt<uint16_t> kResetsToday{3};
constexpr FieldAt<uint8_t> kStagesWonInRun{5};
constexpr FieldAt<uint8_t> kWasFirstStageWonBefore{8};  // in this run or an earlier one

constexpr int kStages = 4;  // stages of each dungeon in the rush river
constexpr uint16_t kFirstDungeon = 1, kSecondDungeon = 2;
constexpr const char* kWinnerOfFirstRiverDungeon =
    R"({"level": 42, "ingots": 25, "dungeons": {"river": [[1, {"progress": 4, "reached": 4}]]}})";

// The rush river and the valley are two series of dungeons. The player has won the first dungeon of the river.
TEST_F(Campaign, DungeonsAndTheirStagesAreFoughtOneAfterTheOther) {
  play(kWinnerOfFirstRiverDungeon);
  fightInRiver(kFirstDungeon, kFirstStage);
  EXPECT_EQ(expectRefusal(), NotPossible) << "The player has won this stage before.";
  fightInRiver(kSecondDungeon, kSecondStage);
  EXPECT_EQ(expectRefusal(), NotPossible) << "The player must win the first stage of this dungeon before.";
  fightInValley(kSecondDungeon, kFirstStage);
  EXPECT_EQ(expectRefusal(), NotOpen) << "The valley opens its second dungeon after a victory in its first one.";
}

// A reset begins a new run, in which the player can win the stages of the dungeon again.
TEST_F(Campaign, WonDungeonsCanBeResetOnceADayAndSwept) {
  constexpr uint8_t kRiver = 3;  // kind of dungeon
  const Body dungeonToReset = Body().u8(kRiver).u16(kFirstDungeon);
  play(kWinnerOfFirstRiverDungeon);
  send(ResetDungeon, dungeonToReset);
  EXPECT_EQ(expect(ResetDungeon), dungeonToReset.bytes()) << "The reply must name the same dungeon.";

  const std::string dungeons = sweepRiverDungeon(kFirstDungeon);
  EXPECT_EQ(kResetsToday.in(dungeons), 1);
  EXPECT_EQ(kStagesWonInRun.in(dungeons), kStages) << "A sweep wins all stages of the new run.";

  send(ResetDungeon, dungeonToReset);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "Further resets need a VIP level.";
}

// The player has reset the first river dungeon and won its four stages, but on a day long ago.
TEST_F(Campaign, DungeonsBeginAnewEachDay) {
  startWithRole(
      R"({"level": 42, "today": 1, "dungeons": {"river": [[1, {"resets": 1, "progress": 4, "reached": 4}]]}})");
  const std::string dungeons = enterWithPreparedRole().expect(RiverDungeons);
  EXPECT_EQ(kResetsToday.in(dungeons), 0) << "The reset was on another day.";
  EXPECT_EQ(kStagesWonInRun.in(dungeons), 0) << "The run was on another day.";
  EXPECT_EQ(kWasFirstStageWonBefore.in(dungeons), 1) << "The player can sweep stages that he won on another day.";
}

// --- Dreamland and time away ---

// A weak player in his second run through the dreamland today. He has won 90 stages, and has five soul points.
constexpr const char* kDreamer = R"({"level": 1, "dreamland": {"won": 90, "points": 5, "ended": 1}})";
constexpr uint16_t kWonStage = 90, kNextStage = 91;
constexpr FieldAt<uint16_t> kEasyMission{2}, kMiddleMission{7}, kHardMission{12};  // fields of OfferDream
constexpr FieldAt<uint32_t> kOwnSoulPoints{17};                                    // field of OfferDream

TEST_F(Campaign, DreamlandOffersAnEasyAMiddleAndAHardMissionForTheNextStage) {
  play(kDreamer);
  requestDreamMissions(kWonStage);
  EXPECT_EQ(expectRefusal(), NotPossible) << "The dreamland only offers missions for the next stage.";
  requestDreamMissions(kNextStage);
  const std::string offer = expect(OfferDream);
  EXPECT_LT(kEasyMission.in(offer), kMiddleMission.in(offer)) << "Missions with higher ids are harder.";
  EXPECT_LT(kMiddleMission.in(offer), kHardMission.in(offer)) << "Missions with higher ids are harder.";
}

TEST_F(Campaign, DreamlandPowersNeedEnoughSoulPoints) {
  constexpr uint8_t kLifePower = 0;
  play(kDreamer);
  requestDreamMissions(kNextStage);  // the reply also contains the player's soul points
  EXPECT_EQ(kOwnSoulPoints.in(expect(OfferDream)), 5u);
  send(RaiseDreamPower, Body().u8(kLifePower));
  EXPECT_EQ(expectRefusal(), TooFewPoints) << "Five soul points aren't enough for this power.";
}

// A defeat ends a run through the dreamland. The player has two runs a day, and this is his second one.
TEST_F(Campaign, DreamlandClosesAfterTheSecondDefeatOfADay) {
  play(kDreamer);
  requestDreamMissions(kNextStage);
  const uint16_t mission = kHardMission.in(expect(OfferDream));
  send(FightDream, Body().u16(kNextStage).u16(mission));
  EXPECT_FALSE(isVictory(expect(FightRounds))) << "This stage is much too hard for a player of level 1.";
  requestDreamMissions(kFirstStage);
  EXPECT_EQ(expectRefusal(), NotPossible) << "With a mission of the first stage, the player would begin a third run.";
}

TEST_F(Campaign, PlayerGetsRewardsForUpToTwelveHoursAway) {
  constexpr FieldAt<uint32_t> kRewardedSilver{4}, kSecondsAway{8}, kBattles{12};
  constexpr uint32_t kTwelveHours = 12 * 3600;
  constexpr int kChapter = 1;  // in which the heroes fight
  // The last battle was many years ago.
  startWithRole(R"({"level": 20, "lastBattle": 1, "chapters": [[1, {"fights": 10, "wins": 5}]]})");
  const std::string report = enterWithPreparedRole().expect(BattleReport);
  EXPECT_EQ(kSecondsAway.in(report), kTwelveHours) << "Only twelve hours count.";
  const peer::Tables tables(kContentFolder);
  const int secondsPerBattle = tables["StoryBaseData"][kChapter].number(peer::StoryColumn::IntervalAway);
  EXPECT_EQ(kBattles.in(report), kTwelveHours / static_cast<uint32_t>(secondsPerBattle));
  EXPECT_GT(kRewardedSilver.in(report), 0u);
}

}  // namespace
