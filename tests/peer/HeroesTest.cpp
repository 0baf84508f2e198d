#include "peer/Properties.h"
#include "tests/peer/PeerTest.h"
#include "tests/peer/PlayerMessages.h"

namespace {

using namespace message;
using peer::Body;
using peer::Properties;
using testing::ElementsAre;

// Unique ids of the player's heroes.
enum HeroUid : uint64_t {
  kLead = 1,
  kPartner = 2,
  // In the reserve. A copy has the same id as the partner.
  kCopy = 10,
  kOtherCopy = 11,
  kOtherHero = 12,
  kReserve = 20
};

// A rich player of level 40 with some heroes to spare.
class Heroes : public PreparedPlayer {
 protected:
  static constexpr uint32_t kSilverAtFirst = 1'000'000, kIngotsAtFirst = 1000;

  void SetUp() override {
    play(R"({"level": 40, "vip": 5, "silver": 1000000, "ingots": 1000,
      "items": [{"id": 508, "count": 50}, {"id": 509, "count": 1}, {"id": 1500, "count": 3}, {"id": 6001, "count": 90}],
      "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10, "position": 1},
                 {"uid": 10, "id": 10, "level": 1}, {"uid": 11, "id": 10, "level": 1}, {"uid": 12, "id": 11, "level": 2},
                 {"uid": 20, "id": 12, "level": 1}]})");
  }

  uint32_t silver() { return kSilver.in(received(Balances)); }
  uint32_t ingots() { return kIngots.in(received(Balances)); }
  float property(Properties::Index index) { return propertyIn(received(HeroProperties), index); }
};

TEST_F(Heroes, AptitudeTrainingNeedsPotentialAndIsLimited) {
  constexpr uint8_t kOnce = 1, kTenTimes = 2;
  const auto trainAptitude = [&](HeroUid hero, uint8_t mode) {
    return request(TrainHero, Body().u64(hero).u8(mode).u32(0));
  };
  EXPECT_EQ(trainAptitude(kCopy, kOnce), kRefused) << "A hero of level 1 has no potential.";
  EXPECT_THAT(trainAptitude(kPartner, kTenTimes), ElementsAre(Balances, Bag, HeroProperties, TrainHero));
  EXPECT_EQ(ingots(), kIngotsAtFirst - 7 * 2) << "Three of the ten trainings are free. The others cost two ingots.";
  EXPECT_GE(property(Properties::Critical) + property(Properties::Toughness), 10)
      << "Each training raises one of these properties.";
  EXPECT_THAT(trainAptitude(kPartner, kTenTimes), ElementsAre(Balances, Bag, HeroProperties, TrainHero));
  EXPECT_EQ(trainAptitude(kPartner, kTenTimes), kRefused) << "Only three trainings are left today.";
}

TEST_F(Heroes, AttributeTrainingOnlyAppliesResultsThatFulfilTheWish) {
  enum Mode : uint8_t { ForSilver = 1, ForIngots = 2, OnlyForVip8 = 4 };
  constexpr uint16_t kNoWish = 0, kStrengthOrAgilityRises = 0b00110;
  const auto trainAttributes = [&](Mode mode, uint8_t times, uint16_t wishes) {
    return request(TrainHero, Body().u64(kPartner).u8(mode).u8(times).u8(0).u16(wishes));
  };
  EXPECT_EQ(trainAttributes(OnlyForVip8, 1, kNoWish), kRefused);
  EXPECT_THAT(trainAttributes(ForSilver, 10, kNoWish), ElementsAre(Balances, HeroProperties, TrainHero));
  EXPECT_EQ(silver(), kSilverAtFirst - 10 * 500 * 40) << "Ten trainings cost 500 silver each for every level.";
  EXPECT_THAT(trainAttributes(ForIngots, 10, kStrengthOrAgilityRises),
              ElementsAre(Balances, HeroProperties, TrainHero));
  EXPECT_EQ(ingots(), kIngotsAtFirst - (10 * 20 - 3 * 10)) << "Each of the three pills replaces ten ingots.";

  constexpr Field<uint8_t> kCount{1}, kIsApplied{16};
  constexpr Field<int16_t> kStrengthChange{8}, kAgilityChange{10};
  constexpr size_t kFirstResult = 2, kResultSize = 17;
  const std::string results = received(TrainHero);
  ASSERT_EQ(kCount.in(results), 10);
  for (size_t i = 0; i < 10; ++i) {
    const size_t result = kFirstResult + kResultSize * i;
    const bool isWishFulfilled = kStrengthChange.in(results, result) > 0 || kAgilityChange.in(results, result) > 0;
    EXPECT_EQ(kIsApplied.in(results, result), isWishFulfilled);
  }
}

TEST_F(Heroes, SpecialTrainingOffersNewValues) {
  constexpr uint8_t kCritical = 0, kLife = 3, kBlock = 4;  // three of the five special values
  constexpr uint8_t kForSilver = 1, kOnce = 1;
  const auto offered = [&](uint8_t value) { return received(TrainSpecially)[sizeof(uint64_t) + value]; };
  EXPECT_EQ(request(AcceptSpecialTraining, Body().u64(kPartner)), kRefused) << "There is no offer yet.";
  EXPECT_THAT(request(TrainSpecially, Body().u64(kPartner).u8(2).u8(kCritical).u8(kBlock)),
              ElementsAre(Balances, TrainSpecially));
  EXPECT_EQ(ingots(), kIngotsAtFirst - 2 * 20) << "Each of the two locked values costs 20 ingots.";
  EXPECT_EQ(offered(kCritical), 0) << "This value is locked.";
  EXPECT_EQ(offered(kBlock), 0) << "This value is locked.";

  // The reply to any attribute training contains the hero's properties.
  request(TrainHero, Body().u64(kPartner).u8(kForSilver).u8(kOnce).zeros(3));
  const float lifeBefore = property(Properties::Life);
  EXPECT_THAT(request(AcceptSpecialTraining, Body().u64(kPartner)), ElementsAre(HeroProperties, AcceptSpecialTraining));
  EXPECT_EQ(property(Properties::Life), lifeBefore + 10 * static_cast<float>(offered(kLife)));
}

TEST_F(Heroes, IngotsReplaceMissingMaterialsOfAnEvolution) {
  const auto evolve = [&](uint8_t evolutionsSoFar) {
    return request(Evolve, Body().u8(0).u64(kPartner).u8(evolutionsSoFar));
  };
  EXPECT_THAT(evolve(0), ElementsAre(Evolve));
  EXPECT_THAT(evolve(1), ElementsAre(Balances, Evolve));
  EXPECT_EQ(ingots(), kIngotsAtFirst - 2 * 25) << "Ingots replace two missing materials.";
}

TEST_F(Heroes, SpiritLevelRisesWithFeedings) {
  constexpr Field<uint8_t> kSpiritLevel{18};
  constexpr int kMostFeedings = 20;
  int spiritLevel = 0;
  for (int i = 0; i < kMostFeedings && spiritLevel < 1; ++i) {
    ASSERT_THAT(request(FeedSpirit, Body().u64(kPartner).u64(0).u16(2)), ElementsAre(FeedSpirit, HeroProperties));
    spiritLevel = kSpiritLevel.in(received(FeedSpirit));
  }
  EXPECT_EQ(spiritLevel, 1);
}

TEST_F(Heroes, BreakthroughUsesUpTwoCopies) {
  constexpr Field<uint16_t> kStonesLeft{18};
  constexpr uint16_t kStonesAtFirst = 90, kStones = 10;
  const auto breakThroughWith = [&](HeroUid firstCopy, HeroUid secondCopy) {
    return request(BreakThrough, Body().u64(kPartner).u64(0).u16(kStones).u8(2).u64(firstCopy).u64(secondCopy));
  };
  EXPECT_EQ(breakThroughWith(kCopy, kOtherHero), kRefused) << "Both heroes must have the partner's id.";
  EXPECT_EQ(breakThroughWith(kCopy, kCopy), kRefused) << "The same hero can't be used twice.";
  EXPECT_THAT(breakThroughWith(kCopy, kOtherCopy),
              StartsWithMessages(std::vector{Balances, RemovedObjects, BreakThrough}));
  EXPECT_EQ(kStonesLeft.in(received(BreakThrough)), kStonesAtFirst - kStones);
  EXPECT_EQ(breakThroughWith(kCopy, kOtherCopy), kRefused) << "The copies are used up even if the attempt has failed.";
}

TEST_F(Heroes, ReserveHeroesTransferTheirPowerOrAreSold) {
  constexpr Field<uint32_t> kGainedExperience{25};
  constexpr uint32_t kForCopy = 400, kForOtherHero = 900, kForHisFirstLevel = 56;
  constexpr uint32_t kExperienceOfGivers = kForCopy + kForOtherHero + kForHisFirstLevel;
  EXPECT_EQ(request(TransferPower, Body().u64(kReserve).u8(1).u64(kPartner)), kRefused)
      << "The giver is in the lineup.";
  EXPECT_EQ(request(TransferPower, Body().u64(kPartner).u8(1).u64(kOtherHero)), kRefused)
      << "The partner's level rises with the player's.";
  EXPECT_THAT(request(TransferPower, Body().u64(kReserve).u8(2).u64(kCopy).u64(kOtherHero)),
              ElementsAre(TransferPower, HeroProperties));
  EXPECT_EQ(kGainedExperience.in(received(TransferPower)), kExperienceOfGivers);

  constexpr uint8_t kHeroKind = 3;
  const auto sell = [&](HeroUid hero) { return request(SellThings, Body().u16(1).u8(kHeroKind).u64(hero).u16(1)); };
  EXPECT_EQ(sell(kLead), kRefused) << "Only heroes in the reserve can be sold.";
  EXPECT_THAT(sell(kOtherCopy), ElementsAre(RemovedObjects, Balances));
  EXPECT_EQ(silver(), kSilverAtFirst - kExperienceOfGivers + 400)
      << "The transfer costs silver, and the sale brings 400.";
  EXPECT_EQ(sell(kOtherCopy), kRefused) << "The hero is sold already.";
}

TEST_F(Heroes, AcupointsOpenOneAfterTheOther) {
  constexpr Field<uint8_t> kIsOpened{0};
  constexpr Field<uint16_t> kNextAcupoint{0};
  constexpr int kMostAttempts = 20;
  int opened = 0;
  for (int attempts = 0; opened < 2 && attempts < kMostAttempts; ++attempts) {
    ASSERT_THAT(request(OpenAcupoint, Body().u16(1 + opened).u16(1)),
                ElementsAre(Balances, HeroProperties, OpenAcupoint, AcupointState));
    if (kIsOpened.in(received(OpenAcupoint))) ++opened;
    EXPECT_EQ(kNextAcupoint.in(received(AcupointState)), 1 + opened);
  }
  EXPECT_EQ(opened, 2);
  EXPECT_EQ(request(OpenMeridian, Body().u16(3).u16(1).u64(0).u16(5)), kRefused) << "Eight acupoints are still closed.";
}

}  // namespace
