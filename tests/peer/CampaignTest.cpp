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
  EXPECT_EQ(expectRefusal(), DoneForToday);

  sweep(kWonChapter, Ticket);
  EXPECT_EQ(kTicketsLeft.in(expect(SweepBoss)), 0);
  sweep(kWonChapter, Ticket);
  EXPECT_EQ(expectRefusal(), TooFewItems);

  sweep(kWonChapter, Ingots);
  EXPECT_EQ(kPurchasesToday.in(expect(SweepBoss)), 1u);
  sweep(kWonChapter, Ingots);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "Without a VIP level, the player can buy one attempt a day.";
}

TEST_F(Campaign, NobleHouseSweepSendsItsItemsBeforeItsResult) {
  play(R"({"level": 60, "ingots": 9, "nobleHouses": {"open": 3}})");
  const auto sweep = [&](uint16_t stage) { send(EnterNobleHouse, nobleHouseSweep(stage)); };
  sweep(3);
  EXPECT_EQ(expectRefusal(), NotOpen) << "The player hasn't beaten the master of this stage.";

  sweep(1);
  MessageIds replies;
  for (const Packet& packet : game_->receiveUntil(NobleHouseProgress)) {
    if (!isAboutWorldBoss(packet)) replies.push_back(idOf(packet));
  }
  EXPECT_THAT(replies, testing::ElementsAre(Gains, NobleSweepItems, NobleSweepResult, NobleHouseProgress))
      << "Clients show the items when they receive the result.";

  sweep(1);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "Each stage can be won or swept once a day.";
  sweep(2);
  EXPECT_EQ(expectRefusal(), TooFewIngots) << "Each sweep costs five ingots, and four are left.";
}

// --- Dungeons of the rush river and the valley ---

// Fields of RiverDungeons, for the first dungeon.
constexpr Field<uint16_t> kResetsToday{3};
constexpr Field<uint8_t> kStagesWonInRun{5};
constexpr Field<uint8_t> kWasFirstStageWonBefore{8};  // in this run or an earlier one

TEST_F(Campaign, DungeonStagesMustBeWonInTheirOrder) {
  // Ids of missions.
  constexpr uint16_t kFirstStageInRiver = 1001, kSecondStageOfNextDungeon = 1006, kFirstStageInValley = 1121;
  play(R"({"level": 42, "dungeons": {"river": [[1, {"progress": 4, "reached": 4}]]}})");
  const auto fight = [&](MessageId riverOrValley, uint16_t dungeon, uint16_t mission) {
    send(riverOrValley, Body().u16(dungeon).zeros(2).u16(mission));
  };
  fight(FightInRiver, 1, kFirstStageInRiver);
  EXPECT_EQ(expectRefusal(), NotPossible) << "All stages of this dungeon are won.";
  fight(FightInRiver, 2, kSecondStageOfNextDungeon);
  EXPECT_EQ(expectRefusal(), NotPossible) << "This isn't the first stage of the dungeon.";
  fight(FightInValley, 2, kFirstStageInValley);
  EXPECT_EQ(expectRefusal(), NotOpen) << "The player hasn't won the first dungeon of the valley.";
}

TEST_F(Campaign, WonDungeonsCanBeResetOnceADayAndSwept) {
  constexpr uint8_t kRiver = 3;  // kind of dungeon
  constexpr uint16_t kDungeon = 1;
  const Body dungeon = Body().u8(kRiver).u16(kDungeon);
  play(R"({"level": 42, "ingots": 25, "dungeons": {"river": [[1, {"progress": 4, "reached": 4}]]}})");
  send(ResetDungeon, dungeon);
  EXPECT_EQ(expect(ResetDungeon), dungeon.bytes());
  send(SweepDungeon, Body().u16(kDungeon).zeros(4));
  const std::string dungeons = expect(RiverDungeons);
  EXPECT_EQ(kResetsToday.in(dungeons), 1);
  EXPECT_EQ(kStagesWonInRun.in(dungeons), 4) << "A sweep wins all stages of the new run.";
  expect(SweepDungeon);
  send(ResetDungeon, dungeon);
  EXPECT_EQ(expectRefusal(), DoneForToday) << "Further resets need a VIP level.";
}

TEST_F(Campaign, DungeonsBeginAnewEachDay) {
  startWithRole(
      R"({"level": 42, "today": 1, "dungeons": {"river": [[1, {"resets": 1, "progress": 4, "reached": 4}]]}})");
  const std::string dungeons = enterWithPreparedRole().expect(RiverDungeons);
  EXPECT_EQ(kResetsToday.in(dungeons), 0);
  EXPECT_EQ(kStagesWonInRun.in(dungeons), 0);
  EXPECT_EQ(kWasFirstStageWonBefore.in(dungeons), 1) << "The player can sweep stages that he won on another day.";
}

// --- Dreamland and time away ---

TEST_F(Campaign, DreamlandRunEndsWithTheFirstDefeat) {
  constexpr uint16_t kNextStage = 91;
  constexpr Field<uint16_t> kEasyMission{2}, kMiddleMission{7}, kHardMission{12};
  constexpr Field<uint32_t> kSoulPoints{17};
  constexpr uint8_t kLifePower = 0;
  play(R"({"level": 1, "dreamland": {"won": 90, "points": 5, "ended": 1}})");
  send(OfferDream, Body().u16(3));
  EXPECT_EQ(expectRefusal(), NotPossible) << "The player has won 90 stages, so the next one is 91.";
  send(OfferDream, Body().u16(kNextStage));
  const std::string offer = expect(OfferDream);
  EXPECT_EQ(kSoulPoints.in(offer), 5u);
  EXPECT_LT(kEasyMission.in(offer), kMiddleMission.in(offer)) << "Missions with higher ids are harder.";
  EXPECT_LT(kMiddleMission.in(offer), kHardMission.in(offer)) << "Missions with higher ids are harder.";
  send(RaiseDreamPower, Body().u8(kLifePower));
  EXPECT_EQ(expectRefusal(), TooFewPoints);

  send(FightDream, Body().u16(kNextStage).u16(kHardMission.in(offer)));
  EXPECT_FALSE(isVictory(expect(FightRounds))) << "This stage is much too hard for level 1.";
  send(OfferDream, Body().u16(1));
  EXPECT_EQ(expectRefusal(), NotPossible) << "This was the second run of the day, and there are only two.";
}

TEST_F(Campaign, PlayerGetsRewardsForUpToTwelveHoursAway) {
  constexpr Field<uint32_t> kRewardedSilver{4}, kSecondsAway{8}, kBattles{12};
  constexpr uint32_t kTwelveHours = 12 * 3600;
  constexpr int kChapter = 1;  // of the idle battles
  startWithRole(R"({"level": 20, "lastBattle": 1, "chapters": [[1, {"fights": 10, "wins": 5}]]})", kOneBattlePerHour);
  const std::string report = enterWithPreparedRole().expect(BattleReport);
  EXPECT_EQ(kSecondsAway.in(report), kTwelveHours);
  const peer::Tables tables(kContentFolder);
  const int intervalAway = tables["StoryBaseData"][kChapter].number(peer::StoryColumn::IntervalAway);
  EXPECT_EQ(kBattles.in(report), kTwelveHours / static_cast<uint32_t>(intervalAway))
      << "The interval in the table applies, and not the longer one of this test.";
  EXPECT_GT(kRewardedSilver.in(report), 0u);
}

}  // namespace
