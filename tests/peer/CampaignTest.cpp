#include <fstream>

#include "peer/Columns.h"
#include "peer/Tables.h"
#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;
using peer::Packet;

// A role that is prepared by a file, as tours are.
class CampaignTest : public PeerTest {
 protected:
  Client play(const std::string& role) {
    std::ofstream(folder_.path / "role.json") << role;
    start("", 0, {"--prepare", folder_.path / "role.json"});
    Client game = enter("tour", "tour123");
    game.send(2, 7);
    game.expect(2, 7);  // behind all that the login brings
    return game;
  }
  static Body sweep(uint16_t chapter, uint16_t payment) { return Body().u16(chapter).u16(payment).u64(0); }
};

TEST_F(CampaignTest, SweepsBossesForWhatThePlayerHas) {
  Client game = play(R"({"level": 40, "ingots": 15, "highestChapter": 3, "bossAttempts": 1,
                         "items": [{"id": 600, "count": 1}]})");
  enum Payment { Attempt = 1, Ticket, Purchase };
  game.send(8, 13, sweep(3, Attempt));
  EXPECT_EQ(refusal(game), NotOpen) << "the newest one has to be fought";

  game.send(8, 13, sweep(2, Attempt));
  std::string result = game.expect(8, 13);
  EXPECT_GT(at<uint32_t>(result, 0), 0u) << "experience";
  EXPECT_EQ(at<uint32_t>(result, 12), 0u) << "attempts left";
  game.send(8, 13, sweep(2, Attempt));
  EXPECT_EQ(refusal(game), DoneForToday);

  game.send(8, 13, sweep(2, Ticket));
  EXPECT_EQ(at<uint16_t>(game.expect(8, 13), 20), 0) << "tickets left";
  game.send(8, 13, sweep(2, Ticket));
  EXPECT_EQ(refusal(game), TooFewItems);

  game.send(8, 13, sweep(2, Purchase));
  EXPECT_EQ(at<uint32_t>(game.expect(8, 13), 12), 1u) << "bought today";
  game.send(8, 13, sweep(2, Purchase));
  EXPECT_EQ(refusal(game), DoneForToday) << "one a day without VIP level";
}

TEST_F(CampaignTest, TellsOfANobleSweepInTheOrderThatClientsNeed) {
  Client game = play(R"({"level": 60, "ingots": 9, "nobleHouses": {"open": 3}})");
  const auto send = [&](uint16_t stage) { game.send(8, 14, Body().u16(stage).u16(1).u16(0)); };
  send(3);
  EXPECT_EQ(refusal(game), NotOpen) << "not beaten yet";
  send(1);
  std::vector<int> order;
  constexpr int kWorldBoss = 19;  // comes when it is his time
  for (const Packet& packet : game.receiveUntil(2, 48)) {
    if (packet.main != kWorldBoss) order.push_back(packet.main * 100 + packet.sub);
  }
  EXPECT_THAT(order, testing::ElementsAre(216, 816, 815, 248));
  send(1);
  EXPECT_EQ(refusal(game), DoneForToday);
  send(2);
  EXPECT_EQ(refusal(game), TooFewIngots);
}

TEST_F(CampaignTest, KeepsTheRulesOfTheDungeons) {
  Client game = play(R"({"level": 42, "ingots": 25, "dungeons": {"river": [[1, {"progress": 4, "reached": 4}]]}})");
  const auto fight = [&](uint8_t sub, uint16_t dungeon, uint16_t mission) {
    game.send(8, sub, Body().u16(dungeon).u16(0).u16(mission));
  };
  constexpr uint8_t kRiver = 5, kValley = 6;
  fight(kRiver, 1, 1001);
  EXPECT_EQ(refusal(game), NotPossible) << "cleared to its end";
  fight(kRiver, 2, 1006);
  EXPECT_EQ(refusal(game), NotPossible) << "the stages come one after the other";
  fight(kValley, 2, 1009);
  EXPECT_EQ(refusal(game), NotOpen) << "the first gate was never passed";

  const auto reset = Body().u8(3).u16(1);
  game.send(11, 1, reset);
  EXPECT_EQ(game.expect(11, 1), reset.bytes());
  game.send(11, 3, Body().u16(1).u16(1001).u16(1004));
  const std::string dungeons = game.expect(2, 19);
  EXPECT_EQ(at<uint16_t>(dungeons, 3), 1) << "reset once";
  EXPECT_EQ(dungeons[5], 4) << "swept to its end";
  game.expect(11, 3);
  game.send(11, 1, reset);
  EXPECT_EQ(refusal(game), DoneForToday);
}

TEST_F(CampaignTest, OpensTheDungeonsAnewEachDay) {
  play(R"({"level": 42, "today": 1, "dungeons": {"river": [[1, {"resets": 1, "progress": 4, "reached": 4}]]}})");
  Client game = enter("tour", "tour123");
  const std::string dungeons = game.expect(2, 19);
  EXPECT_EQ(at<uint16_t>(dungeons, 3), 0) << "resets";
  EXPECT_EQ(dungeons[5], 0) << "stages cleared today";
  EXPECT_EQ(dungeons[8], 1) << "once cleared, they can be swept";
}

TEST_F(CampaignTest, EndsADreamWithTheFirstDefeat) {
  Client game = play(R"({"level": 1, "dreamland": {"won": 90, "points": 5, "ended": 1}})");
  game.send(8, 9, Body().u16(3));
  EXPECT_EQ(refusal(game), NotPossible);
  game.send(8, 9, Body().u16(91));
  const std::string offer = game.expect(8, 9);
  EXPECT_EQ(at<uint32_t>(offer, 17), 5u) << "soul points";
  EXPECT_LT(at<uint16_t>(offer, 2), at<uint16_t>(offer, 7)) << "each choice is a mission of its own";
  EXPECT_LT(at<uint16_t>(offer, 7), at<uint16_t>(offer, 12));
  game.send(11, 5, Body().u8(0));
  EXPECT_EQ(refusal(game), TooFewPoints);
  game.send(8, 10, Body().u16(91).u16(at<uint16_t>(offer, 12)));
  EXPECT_EQ(game.expect(8, 3)[2], 0) << "far too strong for a beginner";
  game.send(8, 9, Body().u16(1));
  EXPECT_EQ(refusal(game), NotPossible) << "two runs a day";
}

TEST_F(CampaignTest, TellsWhatTheTimeAwayHasBrought) {
  std::ofstream(folder_.path / "role.json")
      << R"({"level": 20, "lastBattle": 1, "chapters": [[1, {"fights": 10, "wins": 5}]]})";
  start("", 3600, {"--prepare", folder_.path / "role.json"});
  Client game = enter("tour", "tour123");
  const std::string result = game.expect(8, 8);
  EXPECT_EQ(at<uint32_t>(result, 8), 12 * 3600u) << "seconds, at most half a day";
  const int aBattle = peer::Tables(kContentFolder)["StoryBaseData"][1].number(peer::StoryColumn::IntervalAway);
  EXPECT_EQ(at<uint32_t>(result, 12), 12 * 3600u / static_cast<uint32_t>(aBattle)) << "battles";
  EXPECT_GT(at<uint32_t>(result, 4), 0u) << "silver";
}

}  // namespace
