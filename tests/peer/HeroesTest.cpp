#include "tests/peer/PeerTest.h"

namespace {

using peer::Body;

enum Uid : uint64_t { kLead = 1, kPartner = 2, kSpare = 10, kFed = 20 };

// A rich player of level 40 with some heroes to spare.
class GrowingHeroes : public PreparedPlayer {
 protected:
  void SetUp() override {
    play(R"({"level": 40, "vip": 5, "silver": 1000000, "ingots": 1000,
      "items": [{"id": 508, "count": 50}, {"id": 509, "count": 1}, {"id": 1500, "count": 3}, {"id": 6001, "count": 90}],
      "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10, "position": 1},
                 {"uid": 10, "id": 10, "level": 1}, {"uid": 11, "id": 10, "level": 1}, {"uid": 12, "id": 11, "level": 2},
                 {"uid": 20, "id": 12, "level": 1}]})");
  }

  uint32_t silver() { return at<uint32_t>(bodies_[{2, 15}], 5); }
  uint32_t ingots() { return at<uint32_t>(bodies_[{2, 15}], 9); }
  float property(int number) { return at<float>(bodies_[{5, 10}], 24 + 4 * static_cast<size_t>(number)); }
};

TEST_F(GrowingHeroes, AreTrained) {
  const auto aptitude = [&](uint64_t hero, int kind) { return ask(5, 4, Body().u64(hero).u8(kind).u32(0)); };
  EXPECT_EQ(aptitude(kSpare, 1), "2/1") << "no potential";
  EXPECT_EQ(aptitude(kPartner, 2), "2/15 2/9 5/10 5/4");
  EXPECT_EQ(ingots(), 1000u - 7 * 2) << "three are free";
  EXPECT_GE(property(14) + property(17), 10);
  EXPECT_EQ(aptitude(kPartner, 2), "2/15 2/9 5/10 5/4");
  EXPECT_EQ(aptitude(kPartner, 2), "2/1") << "three are left of a day";

  const auto cultivate = [&](int kind, int times, int options) {
    return ask(5, 4, Body().u64(kPartner).u8(kind).u8(times).u8(0).u16(options));
  };
  EXPECT_EQ(cultivate(4, 1, 0), "2/1") << "for VIP 8";
  EXPECT_EQ(cultivate(1, 10, 0), "2/15 5/10 5/4");
  EXPECT_EQ(silver(), 1000000u - 10 * 500 * 40);
  const uint32_t before = ingots();
  EXPECT_EQ(cultivate(2, 10, 0b00110), "2/15 5/10 5/4");
  EXPECT_EQ(ingots(), before - 170) << "three pills are worth 30";
  const std::string results = bodies_[{5, 4}];
  ASSERT_EQ(results[1], 10);
  for (size_t i = 0; i < 10; ++i) {
    const size_t record = 2 + 17 * i;
    EXPECT_EQ(results[record + 16], at<int16_t>(results, record + 8) > 0 || at<int16_t>(results, record + 10) > 0);
  }

  EXPECT_EQ(ask(5, 12, Body().u64(kPartner)), "2/1") << "nothing is offered";
  EXPECT_EQ(ask(5, 11, Body().u64(kPartner).u8(2).u8(0).u8(4)), "2/15 5/11");
  EXPECT_EQ(ingots(), before - 170 - 2 * 20) << "each value that is kept has its price";
  const std::string offer = bodies_[{5, 11}];
  EXPECT_EQ(offer[8], 0);
  EXPECT_EQ(offer[12], 0);
  const float life = property(7);
  EXPECT_EQ(ask(5, 12, Body().u64(kPartner)), "5/10 5/12");
  EXPECT_EQ(property(7), life + 10 * static_cast<float>(offer[11]));
}

TEST_F(GrowingHeroes, Advance) {
  const auto evolve = [&](int step) { return ask(5, 1, Body().u8(0).u64(kPartner).u8(step)); };
  EXPECT_EQ(evolve(0), "5/1");
  EXPECT_EQ(evolve(1), "2/15 5/1");
  EXPECT_EQ(ingots(), 1000u - 2 * 25) << "two items are missing";

  int level = 0;
  for (int i = 0; i < 20 && level < 1; ++i) {
    ASSERT_EQ(ask(5, 7, Body().u64(kPartner).u64(0).u16(2)), "5/7 5/10");
    level = bodies_[{5, 7}][18];
  }
  EXPECT_EQ(level, 1);

  const auto breakThrough = [&](uint64_t copy) {
    return ask(5, 8, Body().u64(kPartner).u64(0).u16(10).u8(2).u64(kSpare).u64(copy));
  };
  EXPECT_EQ(breakThrough(kSpare + 2), "2/1") << "another hero";
  EXPECT_EQ(breakThrough(kSpare), "2/1") << "the same one twice";
  EXPECT_THAT(breakThrough(kSpare + 1), testing::StartsWith("2/15 2/13 5/8"));
  EXPECT_EQ(at<uint16_t>(bodies_[{5, 8}], 18), 80) << "stones left";
  EXPECT_EQ(breakThrough(kSpare + 1), "2/1") << "they are gone, whatever came of it";
}

TEST_F(GrowingHeroes, GiveTheirStrengthOrAreSold) {
  EXPECT_EQ(ask(5, 9, Body().u64(kFed).u8(1).u64(kPartner)), "2/1") << "in the lineup";
  EXPECT_EQ(ask(5, 9, Body().u64(kPartner).u8(1).u64(kSpare + 2)), "2/1") << "he grows with the player";
  EXPECT_EQ(ask(5, 9, Body().u64(kFed).u8(2).u64(kSpare).u64(kSpare + 2)), "5/9 5/10");
  EXPECT_EQ(at<uint32_t>(bodies_[{5, 9}], 9 + 16), 400u + 900 + 56) << "what they are worth, and a level";

  const auto sell = [&](uint64_t hero) { return ask(2, 12, Body().u16(1).u8(3).u64(hero).u16(1)); };
  EXPECT_EQ(sell(kLead), "2/1");
  EXPECT_EQ(sell(kSpare + 1), "2/13 2/15");
  EXPECT_EQ(silver(), 1000000u - 1356 + 400);
  EXPECT_EQ(sell(kSpare + 1), "2/1");
}

TEST_F(GrowingHeroes, OpenAcupoints) {
  int opened = 0, attempts = 0;
  for (; opened < 2 && attempts < 20; ++attempts) {
    ASSERT_EQ(ask(22, 2, Body().u16(1 + opened).u16(1)), "2/15 5/10 22/2 22/1");
    opened += bodies_[{22, 2}][0];
    EXPECT_EQ(at<uint16_t>(bodies_[{22, 1}], 0), 1 + opened);
  }
  EXPECT_EQ(opened, 2);
  EXPECT_EQ(ask(22, 3, Body().u16(3).u16(1).u64(0).u16(5)), "2/1") << "eight are missing";
}

}  // namespace
