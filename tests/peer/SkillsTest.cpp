#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;
using testing::HasSubstr;

enum Uid : uint64_t { kLead = 1, kPartner = 2, kCarried = 31, kSpare = 32, kFood = 33, kMethod = 50, kPills = 61 };

// A rich player of level 50 with skills of one family, books, and a partner.
class SkillsTest : public PreparedPlayer {
 protected:
  void SetUp() override {
    play(R"({"level": 50, "vip": 6, "silver": 100000, "ingots": 1000, "skillPoints": 40, "mastery": {"learnt": 50},
      "heroes": [{"uid": 1, "id": 1, "position": 0, "attributes": [2500, 2500, 2500, 2500], "battleSkills": [31, 0, 0, 0, 0]},
                 {"uid": 2, "id": 10, "position": 1, "battleSkills": [34, 0, 0, 0, 0]}],
      "skills": [{"uid": 31, "id": 100}, {"uid": 32, "id": 103}, {"uid": 33, "id": 100, "experience": 90},
                 {"uid": 34, "id": 110}],
      "items": [{"uid": 60, "id": 2, "count": 10}, {"uid": 61, "id": 10710, "count": 8}, {"uid": 62, "id": 801, "count": 1},
                {"uid": 63, "id": 803, "count": 7}, {"uid": 64, "id": 507, "count": 1}],
      "cultivation": {"methods": [{"uid": 50, "id": 1}, {"uid": 51, "id": 8, "level": 2, "experience": 5}]}})");
  }
  std::string arrange(uint8_t sub, std::vector<uint64_t> skills) {
    Body body;
    body.u64(kLead);
    skills.resize(5);
    for (const uint64_t skill : skills) {
      body.u64(skill);
    }
    return ask(6, sub, body);
  }
  float property(int number) { return at<float>(bodies_[{5, 10}], 24 + 4 * static_cast<size_t>(number)); }
};

TEST_F(SkillsTest, AreArrangedAndFed) {
  EXPECT_EQ(arrange(1, {kSpare, kCarried}), "6/1");
  EXPECT_EQ(at<uint64_t>(bodies_[{6, 1}], 8), kSpare);
  EXPECT_EQ(arrange(5, {kCarried}), "6/5") << "in both sets at once";
  EXPECT_EQ(arrange(1, {kCarried, kCarried}), "2/1");
  EXPECT_EQ(arrange(1, {34}), "2/1") << "the partner's";

  const auto feed = [&](uint64_t food) { return ask(6, 2, Body().u8(2).u64(kCarried).u64(food)); };
  EXPECT_EQ(feed(kSpare), "2/1") << "it is better";
  EXPECT_EQ(feed(34), "2/1") << "the partner carries it";
  EXPECT_EQ(feed(kFood), "2/13 6/2 2/9");
  const std::string& fed = bodies_[{6, 2}];
  EXPECT_EQ(at<uint32_t>(fed, 0), 101u) << "20 and 90 make a level";
  EXPECT_EQ(at<uint64_t>(fed, 12), kCarried);
  EXPECT_EQ(at<uint64_t>(fed, 28), at<uint64_t>(fed, 4)) << "in its place";
  EXPECT_EQ(at<uint32_t>(bodies_[{2, 9}], 8 + 15), 10u) << "what is left of the experience";
}

TEST_F(SkillsTest, TakeThePlaceOfALowerCopy) {
  const std::string carried = R"("heroes": [{"uid": 1, "id": 1, "position": 0, "battleSkills": [31, 32, 33, 0, 0],
      "arenaSkills": [0, 31, 0, 0, 0]}], "skills": [{"uid": 31, "id": 100}, {"uid": 32, "id": 110}, {"uid": 33, "id": 120},
      {"uid": 34, "id": 100, "experience": 90}, {"uid": 35, "id": 130}])";
  play(R"({"level": 50, "vip": 6, "ingots": 1000, "mastery": {"learnt": 50, "cave": 3}, )" + carried + "}");
  EXPECT_EQ(ask(6, 3, Body().u8(1).u8(0)), "2/16 2/15 6/3 2/9 2/9 5/10")
      << "each of them is found there at the third level";

  play(R"({"level": 50, "mastery": {"learnt": 50}, )" + carried + "}");
  ask(6, 2, Body().u8(2).u64(34).u64(35));
  const std::string& fed = bodies_[{6, 2}];
  EXPECT_EQ(at<uint64_t>(fed, 20), at<uint64_t>(fed, 4));
  EXPECT_EQ(at<uint64_t>(fed, 20 + 8), 32u);
  EXPECT_EQ(at<uint64_t>(fed, 20 + 5 * 8 + 8), at<uint64_t>(fed, 4)) << "against players, too";

  play(R"({"level": 50, "mastery": {"learnt": 50}, "heroes": [{"uid": 1, "id": 1, "position": 0,
      "battleSkills": [31, 0, 0, 0, 0]}, {"uid": 2, "id": 10, "position": 1, "battleSkills": [34, 0, 0, 0, 0]}],
      "skills": [{"uid": 31, "id": 100}, {"uid": 34, "id": 100, "experience": 90}, {"uid": 35, "id": 130}]})");
  ask(6, 2, Body().u8(2).u64(34).u64(35));
  EXPECT_EQ(at<uint32_t>(bodies_[{6, 2}], 0), 101u);
  EXPECT_EQ(at<uint64_t>(bodies_[{6, 2}], 20), 31u) << "a partner keeps his own";
}

TEST_F(SkillsTest, AreFoundInCaves) {
  uint8_t cave = 0;
  for (int trip = 1; trip <= 7; ++trip) {
    EXPECT_THAT(ask(6, 3, Body().u8(1).u8(0)), testing::StartsWith("2/16 2/15 6/3")) << trip;
    EXPECT_EQ(at<uint8_t>(bodies_[{6, 3}], 14), cave == 5) << "omens from the deepest cave";
    cave = at<uint8_t>(bodies_[{6, 3}], 8);
    EXPECT_EQ(at<int64_t>(bodies_[{6, 3}], 0), 0) << "who pays in ingots needs no rest";
    EXPECT_EQ(at<uint16_t>(bodies_[{6, 3}], 12), 80 - trip);
  }
  for (int trip = 1; trip <= 7; ++trip) {
    EXPECT_THAT(ask(6, 3, Body().u8(0).u8(0)), HasSubstr("6/3")) << trip;
    EXPECT_NEAR(at<int64_t>(bodies_[{6, 3}], 0), 300 * trip, 5);
  }
  EXPECT_EQ(ask(6, 3, Body().u8(0).u8(0)), "2/1") << "more than half an hour to rest";
}

TEST_F(SkillsTest, AreBoughtForPiecesAndBooksForPoints) {
  EXPECT_EQ(ask(6, 4, Body().u16(166).u16(10)), "2/16 6/4");
  EXPECT_EQ(at<uint32_t>(bodies_[{6, 4}], 12), 0u) << "pieces left";
  EXPECT_EQ(ask(6, 4, Body().u16(166).u16(10)), "2/1");
  EXPECT_EQ(ask(6, 4, Body().u16(7).u16(2)), "2/1") << "a page of books is no skill";
  EXPECT_EQ(ask(6, 4, Body().u8(1).u8(2).u16(0)), "2/15 6/4");
  EXPECT_EQ(at<uint32_t>(bodies_[{6, 4}], 0), 800u);
  EXPECT_EQ(ask(6, 4, Body().u8(1).u8(2).u16(0)), "2/1") << "10 of 30 points are left";
}

TEST_F(SkillsTest, BooksAreFusedAndRaiseThoseOfPartners) {
  Body five;
  for (int i = 0; i < 5; ++i) {
    five.u64(63);
  }
  EXPECT_EQ(ask(6, 7, five), "2/16 2/15 6/7");
  EXPECT_EQ(at<uint16_t>(bodies_[{2, 16}], 0), 1) << "five are certain";
  EXPECT_EQ(at<uint16_t>(bodies_[{6, 7}], 9), 5);
  EXPECT_EQ(ask(6, 7, five), "2/1") << "two are left";

  EXPECT_EQ(ask(6, 8, Body().u64(kPartner).u64(62).u8(0)), "6/8");
  EXPECT_EQ(at<uint16_t>(bodies_[{6, 8}], 1), 111);
  EXPECT_EQ(ask(6, 8, Body().u64(kPartner).u64(62).u8(0)), "2/1") << "that was the only book";
  EXPECT_EQ(ask(6, 6, Body().u64(kPartner).u8(1).u8(0).u8(0).u8(0)), "2/15 6/6");
  EXPECT_EQ(at<uint8_t>(bodies_[{6, 6}], 10), 3) << "one is kept";
  EXPECT_EQ(at<uint32_t>(bodies_[{2, 15}], 9), 1000u - 30) << "which costs 10 more";
}

TEST_F(SkillsTest, HeartMethodsStrengthenWhoPractisesThem) {
  const auto practise = [&](uint64_t method) { return ask(2, 69, Body().u64(kLead).u64(method).u64(0).u8(1)); };
  EXPECT_EQ(practise(kMethod), "5/10 2/68 2/69");
  const float before = property(7);
  EXPECT_EQ(ask(2, 71, Body().u64(51)), "2/71 2/68");
  EXPECT_EQ(at<int32_t>(bodies_[{2, 68}], 0), 500 + 100 + 5);
  EXPECT_EQ(ask(2, 70, Body().u64(kMethod)), "5/10 2/68 2/70");
  EXPECT_EQ(at<int32_t>(bodies_[{2, 68}], 0), 505) << "a level costs 100";
  EXPECT_EQ(property(7), before + 40);
}

// The message that lists them has room for 140.
TEST_F(PreparedPlayer, MoreHeartMethodsThanTheListHoldsAreStored) {
  std::string methods;
  for (int uid = 100; uid < 250; ++uid) {
    methods += (methods.empty() ? "" : ",") + (R"({"uid": )" + std::to_string(uid) + R"(, "id": )") +
               (uid < 110 ? "8}" : "1}");
  }
  const auto changes = folder_.path / "changes.json";
  std::ofstream(changes) << R"({"level": 50, "heroes": [{"uid": 1, "id": 1, "position": 0,
      "attributes": [2500, 2500, 2500, 2500]}], "cultivation": {"rebirths": 1, "stored": 7, "methods": [)"
                         << methods << "]}}";
  start("", 0, {"--prepare", changes});
  game_ = std::make_unique<Client>(enter("tour", "tour123"));
  std::map<std::pair<int, int>, std::string> login;
  game_->send(2, 7);
  for (const peer::Packet& packet : game_->receiveUntil(2, 7)) {
    login[{packet.main, packet.sub}] = packet.body;
  }
  EXPECT_TRUE(login.contains({2, 71})) << "the player hears of it";
  EXPECT_EQ(at<int32_t>(login[{2, 68}], 0), 7 + 10 * 60) << "the worst ones";
  EXPECT_EQ(at<uint8_t>(login[{2, 68}], 4), 140);
  EXPECT_EQ(at<uint8_t>(login[{2, 90}], 0), 1) << "what comes afterwards still leaves";

  ask(8, 17, Body().u16(16).u16(false).u16(0).u16(4));
  const std::string& found = bodies_[{2, 16}];
  EXPECT_NE(at<uint64_t>(found, found.size() - 8), 0u) << "it takes the place of a lesser one";
  EXPECT_EQ(at<int32_t>(bodies_[{2, 68}], 0), 7 + 11 * 60);
  EXPECT_EQ(at<uint8_t>(bodies_[{2, 68}], 4), 140);
}

TEST_F(SkillsTest, TrialsAreWonStageByStage) {
  constexpr size_t kChapter = 1 + 3 * 11;  // the first one of the heart demons
  const auto trial = [&](uint16_t stage, bool sweeps) {
    return ask(8, 17, Body().u16(15 + stage).u16(sweeps).u16(0).u16(4));
  };
  EXPECT_EQ(trial(2, false), "2/1") << "the first one comes first";
  EXPECT_EQ(trial(1, true), "2/1") << "nobody has won there";
  EXPECT_THAT(trial(1, false), testing::HasSubstr("8/3 2/15 2/15 2/68 2/67"));
  EXPECT_EQ(at<uint32_t>(bodies_[{2, 67}], kChapter + 4), 17u);
  EXPECT_THAT(trial(1, true), testing::StartsWith("2/16 8/19 8/18"));
  EXPECT_EQ(at<uint16_t>(bodies_[{2, 67}], kChapter + 9), 2) << "attempts left";
  EXPECT_EQ(at<uint8_t>(bodies_[{2, 68}], 4), 4) << "each leaves a heart method behind";
  trial(1, true);
  trial(1, true);
  EXPECT_EQ(at<uint16_t>(bodies_[{2, 67}], kChapter + 9), 0) << "four a day, as the table says";
  EXPECT_EQ(trial(2, false), "2/1");

  const auto climb = [&](uint16_t stage) { return ask(8, 20, Body().u16(stage).u16(0).u16(0)); };
  EXPECT_EQ(climb(2), "2/1");
  EXPECT_THAT(climb(1), testing::HasSubstr("8/3"));
  ask(2, 90, {});
  EXPECT_EQ(at<uint16_t>(bodies_[{2, 90}], 6), 1);
}

TEST_F(SkillsTest, SpiritLeadsToARebirth) {
  EXPECT_EQ(ask(2, 93, {}), "2/1") << "the spirit is too weak";
  EXPECT_EQ(ask(2, 18, Body().u64(kPills).i32(8)), "2/16 2/18 5/10 2/90 2/89");
  EXPECT_EQ(at<uint16_t>(bodies_[{2, 90}], 4), 5) << "as far as the next rebirth asks";
  EXPECT_EQ(ask(2, 92, Body().u8(1)), "2/1") << "the first property comes first";
  EXPECT_EQ(ask(2, 92, Body().u8(0)), "2/15 5/10 2/90 2/92");
  EXPECT_EQ(ask(2, 93, {}), "5/10 2/90 2/93");
  EXPECT_EQ(at<uint16_t>(bodies_[{2, 90}], 6), 12) << "the easy stages lie behind";
}

}  // namespace
