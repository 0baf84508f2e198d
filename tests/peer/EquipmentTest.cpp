#include <fstream>
#include <functional>

#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;

enum Uid : uint64_t { kLead = 1, kSword = 201, kBetter = 202, kTooGood = 203, kShield = 204 };

// Two roles of level 20 differ only in what their owner does with it.
class Gear : public PeerTest {
 protected:
  void SetUp() override {
    const auto changes = folder_.path / "changes.json";
    std::ofstream(changes) << R"({"level": 20, "silver": 3000, "ingots": 60,
      "heroes": [{"uid": 1, "id": 1, "position": 0}],
      "equipment": [{"uid": 201, "id": 101, "stats": [3, 0, 0, 0], "gems": [0, 700, 0, 0, 0, 0], "holes": 2},
                    {"uid": 202, "id": 103, "holes": 4}, {"uid": 203, "id": 105}, {"uid": 204, "id": 201}],
      "items": [{"id": 502, "count": 15}, {"id": 601, "count": 3}, {"id": 602, "count": 2}]})";
    start("", 0, {"--prepare", changes});
    game_ = std::make_unique<Client>(enter("tour", "tour123"));
    bag_ = game_->expect(2, 9);
    game_->expect(22, 1);
  }
  void wear(uint8_t sub, int kind, int place, uint64_t piece) {
    game_->send(4, sub,
                Body().u16(static_cast<uint16_t>(kind)).u16(static_cast<uint16_t>(place)).u64(kLead).u64(piece));
  }
  float strength() { return at<float>(game_->expect(5, 10), 24); }

  std::unique_ptr<Client> game_;
  std::string bag_;
};

TEST_F(Gear, IsWornAndCounts) {
  wear(1, 1, 1, kTooGood);
  EXPECT_EQ(refusal(*game_), LevelTooLow);
  wear(1, 1, 1, kSword);
  const float dressed = strength();
  EXPECT_EQ(at<int16_t>(game_->expect(4, 1), 2), 1);

  wear(16, 1, 1, kBetter);
  EXPECT_EQ(strength(), dressed - 3);
  const std::string moved = game_->expect(4, 16);
  EXPECT_EQ(at<uint16_t>(moved, 27 + 10), 700) << "the gem of the second hole";
  EXPECT_NE(at<uint64_t>(moved, 27 + 12), 0u);

  wear(1, 1, 0xFFFF, kSword);
  EXPECT_EQ(refusal(*game_), NotPossible) << "nobody wears it any longer";
  wear(1, 1, 0xFFFF, kBetter);
  EXPECT_EQ(at<int16_t>(game_->expect(4, 1), 2), -1);

  wear(1, 2, 2, kShield);
  game_->send(2, 12, Body().u16(1).u8(1).u64(kShield).u16(1));
  EXPECT_EQ(refusal(*game_), NotPossible) << "nobody sells what somebody wears";
}

TEST_F(Gear, IsEnhancedForSilverAndStones) {
  const uint64_t stones = at<uint64_t>(bag_, 8 + 3);
  const auto enhance = [&](uint64_t piece) { game_->send(4, 4, Body().u64(piece).u8(1).u64(stones).u16(1)); };
  wear(1, 2, 2, kShield);
  const float before = strength();
  enhance(kShield);
  EXPECT_EQ(at<uint32_t>(game_->expect(2, 15), 5), 3000u - (400 + 6000) * 2 / 50);
  EXPECT_EQ(strength(), before) << "it raises what the piece has, and nothing else";
  const std::string reply = game_->expect(4, 4);
  EXPECT_EQ(at<uint16_t>(reply, 8), 1);
  EXPECT_EQ(at<uint32_t>(reply, 18), 14u);
  enhance(kTooGood);
  EXPECT_EQ(refusal(*game_), TooLittleSilver);
}

// A yes to one price buys nothing at the next one.
TEST_F(PreparedPlayer, PaysOnlyWhatHeHasSeen) {
  play(R"({"level": 60, "vip": 15, "ingots": 900000, "silver": 90000000, "bagExpansions": 1, "mount": {"level": 1},
           "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10, "evolutions": 1}],
           "equipment": [{"uid": 9, "id": 101, "holes": 1}],
           "items": [{"uid": 8, "id": 504, "count": 1}, {"uid": 7, "id": 6010, "count": 10}],
           "battles": {"bossesBought": 1}, "highestChapter": 2, "acupoints": {"next": 11}})");
  struct Purchase {
    const char* name;
    uint8_t main, sub;
    std::function<Body(uint8_t)> seen;
    uint8_t next;
  };
  const Purchase purchases[] = {
      {"room", 2, 34, [](uint8_t known) { return Body().u8(1).u8(known); }, 1},
      {"a mount", 4, 14, [](uint8_t known) { return Body().u8(known); }, 1},
      {"a try against a boss", 2, 35, [](uint8_t known) { return Body().u8(known); }, 1},
      {"his sweep", 8, 13, [](uint8_t known) { return Body().u16(1).u16(3).u64(known); }, 2},
      {"an evolution", 5, 1, [](uint8_t known) { return Body().u8(0).u64(2).u8(known); }, 1},
      {"a hole", 4, 13, [](uint8_t known) { return Body().u64(9).u64(8).u8(known); }, 2},
      {"a meridian", 22, 3, [](uint8_t known) { return Body().u16(known).u16(1).u64(7).u16(10); }, 11},
      {"an acupoint", 22, 2, [](uint8_t known) { return Body().u16(known).u16(2); }, 11},
  };
  for (const Purchase& each : purchases) {
    SCOPED_TRACE(each.name);
    EXPECT_EQ(ask(each.main, each.sub, each.seen(static_cast<uint8_t>(each.next - 1))), "2/1");
    EXPECT_NE(ask(each.main, each.sub, each.seen(each.next)), "2/1");
  }
}

TEST_F(Gear, LiesInABagThatGrowsAndOpens) {
  game_->send(2, 34, Body().u8(1).u8(0));
  EXPECT_EQ(at<uint32_t>(game_->expect(2, 15), 9), 60u - 25);
  EXPECT_EQ(game_->expect(2, 34), std::string("\1\1"));
  game_->send(2, 34, Body().u8(1).u8(1));
  EXPECT_EQ(refusal(*game_), TooFewIngots) << "50 of the 35 that are left";

  const uint64_t boxes = at<uint64_t>(bag_, 8 + 15 + 3);
  game_->send(2, 18, Body().u64(boxes).i32(3));  // with two keys
  const std::string reply = game_->expect(2, 18);
  EXPECT_EQ(at<uint16_t>(reply, 8), 1) << "boxes left";
  EXPECT_EQ(at<uint16_t>(reply, 13), 500) << "what was in them";
}

// Three make a better one, and the one in the hole is one of them.
TEST_F(PreparedPlayer, GemsArePaidFor) {
  constexpr uint64_t kPile = 60, kOtherFamily = 61, kPiece = 201;
  play(R"({"silver": 100000, "equipment": [{"uid": 201, "id": 101, "holes": 2}],
    "items": [{"uid": 60, "id": 700, "count": 11}, {"uid": 61, "id": 710, "count": 1}]})");
  const auto merge = [&](uint32_t count, uint64_t piece) {
    return ask(9, 1, Body().u64(kPile).u32(count).u64(piece).u8(0));
  };
  const auto left = [&] { return at<uint32_t>(bodies_[{9, 1}], 8); };
  EXPECT_EQ(merge(4, 0), "2/1");
  EXPECT_EQ(merge(6, 0), "2/15 9/1");
  EXPECT_EQ(at<uint32_t>(bodies_[{2, 15}], 5), 100000u - 2 * 10000);
  EXPECT_EQ(left(), 5u);

  const auto set = [&](uint64_t pile, uint8_t hole) { return ask(4, 5, Body().u64(kPiece).u64(pile).u8(hole)); };
  EXPECT_EQ(set(kPile, 0), "4/5");
  EXPECT_EQ(set(kPile, 1), "2/1") << "one of a family";
  EXPECT_EQ(set(kOtherFamily, 1), "4/5");
  EXPECT_EQ(merge(3, kPiece), "2/15 9/1");
  EXPECT_EQ(left(), 4u - 2);
}

// Their page has places for no more.
TEST_F(PeerTest, PartnersWearTheFirstFourKinds) {
  const auto changes = folder_.path / "changes.json";
  std::ofstream(changes) << R"({"level": 20, "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10}],
    "equipment": [{"uid": 204, "id": 401}, {"uid": 205, "id": 501}]})";
  start("", 0, {"--prepare", changes});
  Client game = enter("tour", "tour123");
  const auto wear = [&](uint16_t kind, uint64_t piece) {
    game.send(4, 1, Body().u16(kind).u16(kind).u64(2).u64(piece));
  };
  wear(4, 204);
  EXPECT_EQ(at<int16_t>(game.expect(4, 1), 2), 4);
  wear(5, 205);
  EXPECT_EQ(refusal(game), LevelTooLow);
}

// Three pieces of a set give life, and the sword gives its wearer a tenth of its own damage on top.
TEST_F(PeerTest, PiecesHelpEachOtherAndWhomTheySuit) {
  const auto changes = folder_.path / "changes.json";
  std::ofstream(changes) << R"({"level": 20, "heroes": [{"uid": 1, "id": 1, "position": 0}],
    "equipment": [{"uid": 201, "id": 103, "wearer": 1}, {"uid": 202, "id": 203, "wearer": 1}, {"uid": 203, "id": 303}]})";
  start("", 0, {"--prepare", changes});
  Client game = enter("tour", "tour123");
  game.expect(22, 1);
  game.expect(5, 10);
  const auto change = [&](uint16_t kind, uint16_t place, uint64_t piece) {
    game.send(4, 1, Body().u16(kind).u16(place).u64(1).u64(piece));
    return game.expect(5, 10);
  };
  const auto property = [](const std::string& all, size_t number) { return at<float>(all, 24 + 4 * number); };
  const std::string whole = change(3, 3, 203), broken = change(2, 0xFFFF, 202), unarmed = change(1, 0xFFFF, 201);
  EXPECT_NEAR(property(whole, 7) - property(broken, 7), 300, 0.01);
  EXPECT_NEAR(property(broken, 9) - property(unarmed, 9), 38 * 1.1, 0.01);
}

// A stage of a divine attribute is in force while all ten pieces have its enhancement. It raises the life by
// one in a hundred, and says so.
TEST_F(PeerTest, DivineStagesRaiseWhatTheyName) {
  const auto changes = folder_.path / "changes.json";
  std::ofstream(changes) << R"({"level": 40, "heroes": [{"uid": 1, "id": 1, "position": 0}], "equipment": [
    {"uid": 201, "id": 101, "wearer": 1, "enhancement": 1, "divine": [1, 0]},
    {"uid": 202, "id": 201, "wearer": 1, "enhancement": 1}, {"uid": 203, "id": 301, "wearer": 1, "enhancement": 1},
    {"uid": 204, "id": 401, "wearer": 1, "enhancement": 1}, {"uid": 205, "id": 501, "wearer": 1, "enhancement": 1},
    {"uid": 206, "id": 601, "wearer": 1, "enhancement": 1}, {"uid": 207, "id": 701, "wearer": 1, "enhancement": 1},
    {"uid": 208, "id": 801, "wearer": 1, "enhancement": 1}, {"uid": 209, "id": 901, "wearer": 1, "enhancement": 1},
    {"uid": 210, "id": 1001, "wearer": 1, "enhancement": 1}]})";
  start("", 0, {"--prepare", changes});
  Client game = enter("tour", "tour123");
  constexpr size_t kLife = 7, kBonus = 21;
  const auto property = [](const std::string& all, size_t number) { return at<float>(all, 24 + 4 * number); };
  game.expect(22, 1);
  const std::string inForce = game.expect(5, 10);
  game.send(4, 1, Body().u16(10).u16(0xFFFF).u64(1).u64(210));
  const std::string bootless = game.expect(5, 10);
  EXPECT_FLOAT_EQ(property(inForce, kBonus), 0.01f);
  EXPECT_FLOAT_EQ(property(bootless, kBonus), 0);
  EXPECT_NEAR(property(inForce, kLife), 1.01 * property(bootless, kLife), 0.01);
}

// A divine sword takes in a divine shield, rises in rank with all that it has, and hands it on to another sword.
TEST_F(PeerTest, DivinePiecesKeepWhatTheyHaveGained) {
  const auto changes = folder_.path / "changes.json";
  std::ofstream(changes) << R"({"level": 60, "silver": 2000000,
    "heroes": [{"uid": 1, "id": 1, "position": 0}],
    "equipment": [{"uid": 201, "id": 104, "wearer": 1, "enhancement": 2, "stats": [3, 0, 0, 0], "divine": [1, 0]},
                  {"uid": 202, "id": 201, "divine": [2, 0]}, {"uid": 203, "id": 105}, {"uid": 204, "id": 201},
                  {"uid": 205, "id": 201, "divine": [2, 0], "gems": [700, 0, 0, 0, 0, 0], "holes": 1}],
    "items": [{"id": 502, "count": 80}, {"id": 503, "count": 8}]})";
  start("", 0, {"--prepare", changes});
  Client game = enter("tour", "tour123");
  const std::string bag = game.expect(2, 9);
  game.expect(22, 1);

  game.send(4, 9, Body().u64(201).u8(1).u64(204));
  EXPECT_EQ(refusal(game), NotPossible) << "an ordinary shield is no food";
  game.send(4, 9, Body().u64(201).u8(1).u64(205));
  EXPECT_EQ(refusal(game), NotPossible) << "nor is one whose gem would be lost";
  game.send(4, 9, Body().u64(201).u8(1).u64(202));
  const std::string fed = game.expect(4, 9);
  EXPECT_EQ(at<uint16_t>(fed, 8), 2);
  EXPECT_EQ(at<uint64_t>(fed, 17), 202u);

  const uint64_t stones = at<uint64_t>(bag, 8 + 3), crystals = at<uint64_t>(bag, 8 + 15 + 3);
  game.send(4, 2, Body().u8(2).u64(201).u64(stones).u16(80).u64(crystals).u16(8));
  const std::string ranked = game.expect(4, 2);
  EXPECT_EQ(at<uint16_t>(ranked, 0), 105);
  EXPECT_EQ(at<uint16_t>(ranked, 13), 2) << "its enhancement";
  EXPECT_EQ(at<uint64_t>(ranked, 77), 201u);
  EXPECT_EQ(at<uint16_t>(ranked, 85 + 8), 0) << "stones left";
  const auto sword = at<uint64_t>(ranked, 3);

  game.send(4, 8, Body().u64(sword).u64(203).u8(2));
  EXPECT_EQ(at<uint64_t>(game.expect(4, 8), 8), 203u);
  game.send(4, 8, Body().u64(sword).u64(203).u8(2));
  EXPECT_EQ(refusal(game), NotPossible) << "it has nothing left to give";
}

}  // namespace
