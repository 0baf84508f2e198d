/*
 * Compares what the game tells its players with what the server does and what the content tables
 * contain. The tests with the fixture Promises prepare a role or a whole world as JSON, send
 * requests by their main and sub number, and read values at fixed offsets of the answers. ask()
 * returns the numbers of the packets that came back, and body() then gives their contents. The
 * last test needs no server, because it only follows references from table to table.
 */
#include <algorithm>
#include <set>

#include "peer/Tables.h"
#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;
using peer::Row;

// What screens and texts tell the player, and whether it holds.
class Promises : public PreparedPlayer {
 protected:
  // Returns a reference into bodies_, so a value that must outlast further requests should be
  // copied, as TheGodOfWealthGivesStrength does.
  const std::string& body(int main, int sub) { return bodies_[{main, sub}]; }
};

TEST_F(Promises, AFullBagSellsWhatTheNightFinds) {
  // Joins fifty equal pieces into a JSON list, with a comma before each one but the first.
  std::string pieces;
  for (int i = 0; i < 50; ++i)
    pieces += std::string(i ? "," : "") + R"({"id": 101})";
  std::ofstream(folder_.path / "role.json") << R"({"level": 20, "lastBattle": 1, "highestChapter": 2, "chapter": 2,
      "chapters": [[2, {"fights": 10, "wins": 10}]], "equipment": [)" +
                                                   pieces + "]}";
  start("", 3600, {"--prepare", folder_.path / "role.json"});
  Client game = enter("tour", "tour123");
  const std::string night = game.expect(8, 8);
  int found = 0, sold = 0;
  for (size_t tier = 0; tier < 5; ++tier) {
    // Each tier has two numbers of two bytes, first the found and then the sold pieces. For tier 2
    // they are at 24 and 26.
    found += at<int16_t>(night, 16 + 4 * tier);
    sold += at<int16_t>(night, 18 + 4 * tier);
  }
  // Without this, a night that finds nothing would pass the comparison below with 0 == 0.
  EXPECT_GT(found, 20);
  EXPECT_EQ(sold, found);
}

TEST_F(Promises, TheFirstDayBringsTwiceTheExperience) {
  play(R"({"level": 40, "highestChapter": 3, "bossAttempts": 1})");
  const peer::Tables tables(kContentFolder);
  ask(8, 13, Body().u16(1).u16(1).u64(0));
  // The expected number is taken from the table, so the test still holds when the content gets
  // other values.
  EXPECT_EQ(at<uint32_t>(body(8, 13), 0), 2u * tables["MissionBaseData"][110].number(9));
}

TEST_F(Promises, AsManyBoxesOpenAsThereAreKeys) {
  play(R"({"items": [{"uid": 9, "id": 601, "count": 3}, {"uid": 10, "id": 602, "count": 1}]})");
  // Three boxes are requested, but there is one key. One box opens, and two are left.
  ask(2, 18, Body().u64(9).i32(3));
  EXPECT_EQ(at<uint16_t>(body(2, 18), 8), 2) << "boxes left";
  EXPECT_EQ(at<int32_t>(body(2, 18), 15), 1);
  // Two boxes remain, but the only key is spent, so the whole request is refused.
  ask(2, 18, Body().u64(9).i32(2));
  EXPECT_EQ(at<int32_t>(body(2, 1), 0), TooFewItems);
}

TEST_F(Promises, ATravelBagHoldsWhatItSays) {
  play(R"({"items": [{"uid": 9, "id": 605, "count": 1}], "equipment": []})");
  ask(2, 18, Body().u64(9).i32(1));
  const std::string& gains = body(2, 16);
  EXPECT_EQ(at<uint16_t>(gains, 0), 1) << "medicine";
  // The first list has a count of two bytes and one entry of 15 bytes, so the second count is at
  // 17 and its first entry at 19. This holds only because the first count is 1.
  EXPECT_EQ(at<uint16_t>(gains, 2 + 15), 1) << "shoes";
  EXPECT_EQ(at<uint16_t>(gains, 4 + 15), 1001);
}

TEST_F(Promises, OnlyTheForgeMakesDivinePieces) {
  play(R"({"level": 60, "race": 1, "forgePoints": 5000, "smeltingPoints": 5000, "equipment": []})");
  EXPECT_EQ(ask(4, 10, Body().u8(0).u8(0).u16(0)), "2/15 4/10 2/9");
  const std::string& piece = body(2, 9);
  // The same unique number in both messages shows that the new piece in the bag is the one that
  // the forge has reported.
  EXPECT_EQ(at<uint64_t>(piece, 8 + 3), at<uint64_t>(body(4, 10), 4));
  const peer::Tables tables(kContentFolder);
  EXPECT_TRUE(std::ranges::all_of(tables["EquipBaseData"], [](const Row& row) { return row.number(33) == 0; }));
  EXPECT_TRUE(std::ranges::all_of(tables["ArtifactBasedata"], [](const Row& row) { return row.number(11) > 0; }));
}

TEST_F(Promises, TheWeekEndsWithAMailForHunters) {
  play(R"({"events": {"score": 5000, "scoreClaimed": 3}})");
  // Starts the server again with its clock set to seven days, 604800 seconds. The role from play()
  // has to survive this, and a new client must enter.
  start("", 0, {"--clock", std::to_string(7 * 24 * 3600)});
  game_ = std::make_unique<Client>(enter("tour", "tour123"));
  std::string mails;
  game_->send(2, 7);
  // The mails arrive before the answer to 2/7, so every packet with the main number 16 up to that
  // answer is collected.
  for (const peer::Packet& packet : game_->receiveUntil(2, 7))
    if (packet.main == 16) mails += packet.body;
  EXPECT_THAT(mails, testing::HasSubstr("寻宝排名奖励"));
  ask(23, 1, {});
  // The role was prepared with a score of 5000 and 3 claimed rewards, so zeros prove that the new
  // week has reset both.
  EXPECT_EQ(at<uint32_t>(body(23, 1), 5), 0u) << "score";
  EXPECT_EQ(at<uint16_t>(body(23, 1), 9), 0) << "claimed";
}

TEST_F(Promises, TheGodOfWealthGivesStrength) {
  play(R"({"silver": 100000, "wealthGod": {"beaten": true}, "items": [{"id": 502, "count": 50}]})");
  ask(4, 14, {});
  ask(2, 77, {});
  const float risen = at<float>(body(5, 10), 24);
  const peer::Tables tables(kContentFolder);
  // After a restart, the value comes from the stored role. This shows that the strength is kept,
  // and not just sent once.
  start();
  game_ = std::make_unique<Client>(enter("tour", "tour123"));
  EXPECT_EQ(at<float>(game_->expect(5, 10), 24), risen);
  EXPECT_GE(risen, tables["Goldgod"][2].number(7));
}

TEST_F(Promises, NewHeroesAreKnownInFull) {
  play(R"({"silver": 100000})");
  // The packet 5/10 must be the last one, as the next line reads the values of the new hero from
  // it.
  EXPECT_THAT(ask(12, 2, Body().u32(1)), testing::EndsWith("5/10"));
  EXPECT_GT(at<float>(body(5, 10), 24 + 4 * 10), 0) << "harm";
}

TEST_F(Promises, GuildsLive) {
  play(R"({"level": 40, "world": {
    "guilds": {"founded": 2, "next": 1, "all": [
      {"id": 101, "name": "听潮阁", "level": 2, "fund": 1000, "members": [{"id": 1001, "post": 2}]},
      {"id": 102, "name": "夜雨楼", "level": 2, "fund": 1000, "members": [{"id": 12, "post": 2}, {"id": 13}]}]},
    "escorts": {"sent": 2, "all": [{"id": 5002, "map": 1, "start": 1, "members": [
      {"role": 1001, "hero": 10}, {}, {}, {}, {}]}]}}})");
  ask(21, 7, {});
  EXPECT_EQ(at<uint32_t>(body(21, 7), 0), 2u) << "somebody has knocked at the door";
  ask(21, 9, Body().u32(102));
  EXPECT_EQ(at<uint8_t>(body(21, 9), 28 + 128 + 23), 1) << "their leader has built a camp";

  // The first request succeeds. The same one again is refused, because the thing has been done by
  // then.
  EXPECT_EQ(ask(25, 1, Body().u8(0)), "21/20 25/1");
  ask(25, 1, Body().u8(0));
  EXPECT_EQ(at<int32_t>(body(2, 1), 0), NotPossible) << "another officer was quicker";

  ask(24, 2, Body().u64(0).u8(1));
  // 5002 is the id of the escort in the prepared world above.
  ask(25, 8, Body().u32(5002));
  EXPECT_THAT(body(25, 8), testing::HasSubstr("#1#")) << "robbed";
}

// What is shown to drop somewhere does, and each master fights himself.
TEST(Content, KeepsItsPromises) {
  const peer::Tables tables(kContentFolder);
  // Column 14 of a mission names its row in DesignDrop. There, column 1 has the number of things,
  // and each thing takes four columns from column 2 on: kind, id, one that isn't read here, and
  // chance. The third thing is at 10, with its chance at 13.
  const auto drops = [&](int mission) {
    std::set<std::pair<int, int>> things;
    const Row& row = tables["DesignDrop"][tables["MissionBaseData"][mission].number(14)];
    for (int i = 0; i < row.number(1); ++i) {
      const size_t column = 2 + 4 * static_cast<size_t>(i);
      EXPECT_GT(row.number(column + 3), 0) << "chance in " << row.number(0);
      things.emplace(row.number(column), row.number(column + 1));
    }
    return things;
  };
  for (const char* dungeons : {"ldlhBaseData", "bhgBaseData"}) {
    for (const Row& dungeon : tables[dungeons]) {
      for (const int mission : dungeon.numbers(27, 20)) {
        // Reads the four things shown for the dungeon, at the columns 15, 18, 21 and 24. Each of
        // its missions must drop all of them.
        for (size_t column = 15; column < 27; column += 3)
          EXPECT_TRUE(drops(mission).contains({dungeon.number(column), dungeon.number(column + 1)})) << mission;
      }
    }
  }
  for (const Row& chapter : tables["StoryBaseData"]) {
    std::set<int> places;
    for (const int mission : chapter.numbers(14, 20)) {
      // Only things of kind 2 are looked up as equipment. The set ignores repeated places, so a
      // size of 10 means that the missions of a chapter together cover ten different ones.
      for (const auto& [kind, id] : drops(mission))
        if (kind == 2) places.insert(tables["EquipBaseData"][id].number(4));
    }
    EXPECT_EQ(places.size(), 10u) << chapter.text(1);
  }
  // Goes from the stage to its mission, and from there to the monster, whose name must be the one
  // that the stage shows.
  for (const Row& stage : tables["MingmenTask"]) {
    const int master = tables["MissionBaseData"][stage.number(10)].number(20);
    EXPECT_EQ(tables["MonsterBaseData"][master].text(1), stage.text(5));
  }
}

}  // namespace
