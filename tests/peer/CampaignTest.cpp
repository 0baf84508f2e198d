#include "peer/Columns.h"
#include "peer/Tables.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;
using peer::Packet;

class Campaign : public PreparedPlayer {
 protected:
  void send(MessageId id, const Body& body = {}) { game_->send(id, body); }
  std::string expect(MessageId id) { return game_->expect(id); }
  int32_t expectRefusal() { return ::expectRefusal(*game_); }

  void sweepNobleHouse(uint16_t stage) { send(EnterNobleHouse, nobleHouseSweep(stage)); }
};

TEST_F(Campaign, BossIsSweptForAnAttemptATicketOrIngots) {
  using enum SweepPayment;
  constexpr uint16_t kWonChapter = 2, kNewestChapter = 3;
  // The second and the third field have the same place. The payment decides which one the reply contains.
  constexpr Field<uint32_t> kExperience{0}, kAttemptsLeft{12}, kPurchasesToday{12};
  constexpr Field<uint16_t> kTicketsLeft{20};
  play(R"({"level": 40, "ingots": 15, "highestChapter": 3, "bossAttempts": 1, "items": [{"id": 600, "count": 1}]})");
  const auto sweep = [&](uint16_t chapter, SweepPayment payment) { send(SweepBoss, bossSweep(chapter, payment)); };
  sweep(kNewestChapter, Attempt);
  EXPECT_EQ(expectRefusal(), NotOpen) << "Only bosses that the player has beaten can be swept.";

  sweep(kWonChapter, Attempt);
  const std::string result = expect(SweepBoss);
  EXPECT_GT(kExperience.in(result), 0u);
  EXPECT_EQ(kAttemptsLeft.in(result), 0u);
  sweep(kWonChapter, Attempt);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "The player had one attempt.";

  sweep(kWonChapter, Ticket);
  EXPECT_EQ(kTicketsLeft.in(expect(SweepBoss)), 0);
  sweep(kWonChapter, Ticket);
  EXPECT_EQ(expectRefusal(), TooFewItems) << "The player had one ticket.";

  sweep(kWonChapter, Ingots);
  EXPECT_EQ(kPurchasesToday.in(expect(SweepBoss)), 1u);
  sweep(kWonChapter, Ingots);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "Without a VIP level, the player can buy one attempt a day.";
}

// A player who has won the first two stages of the noble houses.
constexpr const char* kWinnerOfTwoStages = R"({"level": 60, "ingots": 9, "nobleHouses": {"open": 3}})";

TEST_F(Campaign, WonStagesOfNobleHousesCanBeSweptOnceADay) {
  play(kWinnerOfTwoStages);
  sweepNobleHouse(3);
  EXPECT_EQ(expectRefusal(), NotOpen) << "The player hasn't beaten the master of this stage.";

  sweepNobleHouse(1);
  sweepNobleHouse(1);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "Each stage can be won or swept once a day.";

  sweepNobleHouse(2);
  EXPECT_EQ(expectRefusal(), TooFewIngots) << "Each sweep costs five ingots, and four are left.";
}

TEST_F(Campaign, NobleHouseSweepSendsItsItemsBeforeItsResult) {
  play(kWinnerOfTwoStages);
  constexpr uint16_t kWonStage = 1;
  sweepNobleHouse(kWonStage);
  MessageIds replies;
  for (const Packet& packet : game_->receiveUntil(NobleHouseProgress)) {
    if (!isAboutWorldBoss(packet)) replies.push_back(idOf(packet));
  }
  EXPECT_THAT(replies, testing::ElementsAre(Gains, NobleSweepItems, NobleSweepResult, NobleHouseProgress))
      << "Clients show the items when they receive the result.";
}

// --- Dungeons of the rush river and the valley ---

// Fields of RiverDungeons, for the first dungeon.
constexpr Field<uint16_t> kResetsToday{3};
constexpr Field<uint8_t> kStagesWonInRun{5};
constexpr Field<uint8_t> kWasFirstStageWonBefore{8};  // in this run or an earlier one

// Each dungeon of the rush river has four stages. In these tests, the player has won all stages of the first dungeon.
constexpr int kStages = 4;
constexpr uint16_t kFirstDungeon = 1, kSecondDungeon = 2;

TEST_F(Campaign, DungeonStagesMustBeWonInTheirOrder) {
  // Ids of missions.
  constexpr uint16_t kFirstStageInRiver = 1001, kSecondStageOfNextDungeon = 1006, kFirstStageInValley = 1121;
  play(R"({"level": 42, "dungeons": {"river": [[1, {"progress": 4, "reached": 4}]]}})");
  const auto fight = [&](MessageId riverOrValley, uint16_t dungeon, uint16_t mission) {
    send(riverOrValley, Body().u16(dungeon).zeros(2).u16(mission));
  };
  fight(FightInRiver, kFirstDungeon, kFirstStageInRiver);
  EXPECT_EQ(expectRefusal(), NotPossible) << "All stages of this dungeon are won.";
  fight(FightInRiver, kSecondDungeon, kSecondStageOfNextDungeon);
  EXPECT_EQ(expectRefusal(), NotPossible) << "The first stage of the dungeon must be won before.";
  fight(FightInValley, kSecondDungeon, kFirstStageInValley);
  EXPECT_EQ(expectRefusal(), NotOpen) << "The player hasn't won the first dungeon of the valley.";
}

TEST_F(Campaign, WonDungeonsCanBeResetOnceADayAndSwept) {
  constexpr uint8_t kRiver = 3;  // kind of dungeon
  const Body dungeon = Body().u8(kRiver).u16(kFirstDungeon);
  play(R"({"level": 42, "ingots": 25, "dungeons": {"river": [[1, {"progress": 4, "reached": 4}]]}})");
  send(ResetDungeon, dungeon);
  EXPECT_EQ(expect(ResetDungeon), dungeon.bytes());

  send(SweepDungeon, Body().u16(kFirstDungeon).zeros(4));
  const std::string dungeons = expect(RiverDungeons);
  EXPECT_EQ(kResetsToday.in(dungeons), 1);
  EXPECT_EQ(kStagesWonInRun.in(dungeons), kStages) << "A sweep wins all stages of the new run.";
  expect(SweepDungeon);

  send(ResetDungeon, dungeon);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "Further resets need a VIP level.";
}

// The player's last day was long ago, so the login begins a new one.
TEST_F(Campaign, DungeonsBeginAnewEachDay) {
  startWithRole(
      R"({"level": 42, "today": 1, "dungeons": {"river": [[1, {"resets": 1, "progress": 4, "reached": 4}]]}})");
  const std::string dungeons = enterWithPreparedRole().expect(RiverDungeons);
  EXPECT_EQ(kResetsToday.in(dungeons), 0) << "The reset was on another day.";
  EXPECT_EQ(kStagesWonInRun.in(dungeons), 0) << "The run was on another day.";
  EXPECT_EQ(kWasFirstStageWonBefore.in(dungeons), 1) << "The player can sweep stages that he won on another day.";
}

// --- Dreamland and time away ---

// A weak player in his second run through the dreamland today. He has won 90 stages.
constexpr const char* kDreamer = R"({"level": 1, "dreamland": {"won": 90, "points": 5, "ended": 1}})";
constexpr uint16_t kNextStage = 91;
constexpr Field<uint16_t> kEasyMission{2}, kMiddleMission{7}, kHardMission{12};  // fields of OfferDream

TEST_F(Campaign, DreamlandOffersThreeMissionsAndPowersForSoulPoints) {
  constexpr Field<uint32_t> kSoulPoints{17};
  constexpr uint8_t kLifePower = 0;
  play(kDreamer);
  send(OfferDream, Body().u16(kNextStage - 1));
  EXPECT_EQ(expectRefusal(), NotPossible) << "Only the next stage can be offered.";

  send(OfferDream, Body().u16(kNextStage));
  const std::string offer = expect(OfferDream);
  EXPECT_EQ(kSoulPoints.in(offer), 5u);
  EXPECT_LT(kEasyMission.in(offer), kMiddleMission.in(offer)) << "Missions with higher ids are harder.";
  EXPECT_LT(kMiddleMission.in(offer), kHardMission.in(offer)) << "Missions with higher ids are harder.";

  send(RaiseDreamPower, Body().u8(kLifePower));
  EXPECT_EQ(expectRefusal(), TooFewPoints) << "Five soul points aren't enough for this power.";
}

TEST_F(Campaign, DreamlandRunEndsWithTheFirstDefeat) {
  play(kDreamer);
  send(OfferDream, Body().u16(kNextStage));
  const uint16_t mission = kHardMission.in(expect(OfferDream));
  send(FightDream, Body().u16(kNextStage).u16(mission));
  EXPECT_FALSE(isVictory(expect(FightRounds))) << "This stage is much too hard for level 1.";
  constexpr uint16_t kFirstStage = 1;
  send(OfferDream, Body().u16(kFirstStage));
  EXPECT_EQ(expectRefusal(), NotPossible) << "The player can't begin again, because he has only two runs a day.";
}

TEST_F(Campaign, PlayerGetsRewardsForUpToTwelveHoursAway) {
  constexpr Field<uint32_t> kRewardedSilver{4}, kSecondsAway{8}, kBattles{12};
  constexpr uint32_t kTwelveHours = 12 * 3600;
  constexpr int kChapter = 1;  // of the idle battles
  // The last battle was many years ago.
  startWithRole(R"({"level": 20, "lastBattle": 1, "chapters": [[1, {"fights": 10, "wins": 5}]]})", kOneBattlePerHour);
  const std::string report = enterWithPreparedRole().expect(BattleReport);
  EXPECT_EQ(kSecondsAway.in(report), kTwelveHours) << "Only twelve hours count.";
  const peer::Tables tables(kContentFolder);
  const int intervalAway = tables["StoryBaseData"][kChapter].number(peer::StoryColumn::IntervalAway);
  EXPECT_EQ(kBattles.in(report), kTwelveHours / static_cast<uint32_t>(intervalAway))
      << "The table has the interval for the time away. That of kOneBattlePerHour is for battles that players watch.";
  EXPECT_GT(kRewardedSilver.in(report), 0u);
}

}  // namespace
