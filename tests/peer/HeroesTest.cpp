#include "peer/Properties.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;
using peer::Properties;
using testing::ElementsAre;

// Unique ids of the player's heroes. The first two are in the lineup, and the others in the reserve. A copy has the
// same id as the partner.
enum HeroUid : uint64_t { kLead = 1, kPartner = 2, kCopy = 10, kOtherCopy = 11, kOtherHero = 12, kLastHero = 20 };

// A rich player of level 40 with some heroes to spare.
class Heroes : public PreparedPlayer {
 protected:
  static constexpr uint32_t kSilverAtFirst = 1'000'000, kIngotsAtFirst = 1000;
  static constexpr uint32_t kSalePrice = 400;  // silver for a copy of the partner
  // Indexes of three of the five values that special training changes.
  static constexpr uint8_t kCriticalValue = 0, kLifeValue = 3, kBlockValue = 4;

  void SetUp() override {
    play(R"({"level": 40, "vip": 5, "silver": 1000000, "ingots": 1000,
      "items": [{"id": 508, "count": 50}, {"id": 509, "count": 1}, {"id": 1500, "count": 3}, {"id": 6001, "count": 90}],
      "heroes": [{"uid": 1, "id": 1, "position": 0}, {"uid": 2, "id": 10, "position": 1},
                 {"uid": 10, "id": 10, "level": 1}, {"uid": 11, "id": 10, "level": 1}, {"uid": 12, "id": 11, "level": 2},
                 {"uid": 20, "id": 12, "level": 1}]})");
  }

  // Return numbers from the last messages that request() has received.
  uint32_t silver() { return kSilver.in(received(Balances)); }
  uint32_t ingots() { return kIngots.in(received(Balances)); }
  float property(Properties::Index index) { return propertyIn(received(HeroProperties), index); }

  MessageIds trainAttributes(TrainingPrice price, uint8_t times, TrainingWish wish = TrainingWish::None) {
    return request(TrainHero, attributeTraining(kPartner, price, times, wish));
  }
  MessageIds sell(HeroUid hero) { return request(SellThings, sale({{hero}})); }

  // Returns a value that the last special training has offered.
  uint8_t offeredValue(uint8_t index) {
    const Field<uint8_t> value{sizeof(uint64_t) + index};
    return value.in(received(TrainSpecially));
  }
};

TEST_F(Heroes, AptitudeTrainingNeedsPotentialAndIsLimited) {
  enum Mode : uint8_t { Once = 1, TenTimes = 2 };
  constexpr uint32_t kPaidTrainings = 7, kPrice = 2;
  const auto trainAptitude = [&](HeroUid hero, Mode mode) {
    return request(TrainHero, Body().u64(hero).u8(mode).zeros(4));
  };
  EXPECT_EQ(trainAptitude(kCopy, Once), kRefused) << "A hero of level 1 has no potential.";
  EXPECT_THAT(trainAptitude(kPartner, TenTimes), ElementsAre(Balances, Bag, HeroProperties, TrainHero));
  EXPECT_EQ(ingots(), kIngotsAtFirst - kPaidTrainings * kPrice) << "Three of the ten trainings are free.";
  EXPECT_GE(property(Properties::Critical) + property(Properties::Toughness), 10)
      << "Each training raises one of these properties.";
  EXPECT_THAT(trainAptitude(kPartner, TenTimes), ElementsAre(Balances, Bag, HeroProperties, TrainHero));
  EXPECT_EQ(trainAptitude(kPartner, TenTimes), kRefused) << "The day allows 23 trainings, so only three are left.";
}

TEST_F(Heroes, AttributeTrainingCostsSilverOrIngots) {
  constexpr uint32_t kTrainings = 10, kSilverPerLevel = 500, kHeroLevel = 40;
  constexpr uint32_t kIngotsPerTraining = 20, kPills = 3, kIngotsPerPill = 10;
  EXPECT_EQ(trainAttributes(TrainingPrice::Ingots200, 1), kRefused) << "This training needs VIP 8.";
  EXPECT_THAT(trainAttributes(TrainingPrice::Silver, kTrainings), ElementsAre(Balances, HeroProperties, TrainHero));
  EXPECT_EQ(silver(), kSilverAtFirst - kTrainings * kSilverPerLevel * kHeroLevel);
  EXPECT_THAT(trainAttributes(TrainingPrice::Ingots20, kTrainings), ElementsAre(Balances, HeroProperties, TrainHero));
  EXPECT_EQ(ingots(), kIngotsAtFirst - (kTrainings * kIngotsPerTraining - kPills * kIngotsPerPill))
      << "The player's three pills replace a part of the ingots.";
}

TEST_F(Heroes, AttributeTrainingOnlyAppliesResultsThatFulfilTheWish) {
  constexpr uint8_t kTrainings = 10;
  trainAttributes(TrainingPrice::Ingots20, kTrainings, TrainingWish::StrengthOrAgilityRises);

  // The reply has a record with the result of each training.
  constexpr Field<uint8_t> kCount{1}, kIsApplied{16};
  constexpr Field<int16_t> kStrengthChange{8}, kAgilityChange{10};
  constexpr size_t kFirstResult = 2, kResultSize = 17;
  const std::string results = received(TrainHero);
  ASSERT_EQ(kCount.in(results), kTrainings);
  for (size_t i = 0; i < kTrainings; ++i) {
    const size_t result = kFirstResult + kResultSize * i;
    const bool isWishFulfilled = kStrengthChange.in(results, result) > 0 || kAgilityChange.in(results, result) > 0;
    EXPECT_EQ(kIsApplied.in(results, result), isWishFulfilled) << "The player wants more strength or agility.";
  }
}

TEST_F(Heroes, SpecialTrainingOffersNewValuesExceptForLockedOnes) {
  constexpr uint8_t kPresentValue = 0;  // of all special values, because the partner has never had this training
  constexpr uint32_t kIngotsPerLock = 20;
  EXPECT_THAT(request(TrainSpecially, specialTraining(kPartner, {kCriticalValue, kBlockValue})),
              ElementsAre(Balances, TrainSpecially));
  EXPECT_EQ(ingots(), kIngotsAtFirst - 2 * kIngotsPerLock);
  EXPECT_EQ(offeredValue(kCriticalValue), kPresentValue) << "The player has locked this value.";
  EXPECT_EQ(offeredValue(kBlockValue), kPresentValue) << "The player has locked this value.";
}

TEST_F(Heroes, AcceptedOfferOfSpecialTrainingRaisesTheLife) {
  constexpr float kLifePerPoint = 10;
  const Body partner = Body().u64(kPartner);
  EXPECT_EQ(request(AcceptSpecialTraining, partner), kRefused) << "There is no offer yet.";
  request(TrainSpecially, specialTraining(kPartner));

  trainAttributes(TrainingPrice::Silver, 1);  // only to receive the hero's properties
  const float lifeBefore = property(Properties::Life);
  EXPECT_THAT(request(AcceptSpecialTraining, partner), ElementsAre(HeroProperties, AcceptSpecialTraining));
  EXPECT_EQ(property(Properties::Life), lifeBefore + kLifePerPoint * offeredValue(kLifeValue));
}

// The player has all materials for the first evolution. For the second one, he lacks two.
TEST_F(Heroes, IngotsReplaceMissingMaterialsOfAnEvolution) {
  constexpr uint32_t kMissingMaterials = 2, kIngotsPerMaterial = 25;
  EXPECT_THAT(request(Evolve, evolution(kPartner, 0)), ElementsAre(Evolve))
      << "The player must pay no ingots, so he gets no new balance.";
  EXPECT_THAT(request(Evolve, evolution(kPartner, 1)), ElementsAre(Balances, Evolve));
  EXPECT_EQ(ingots(), kIngotsAtFirst - kMissingMaterials * kIngotsPerMaterial);
}

TEST_F(Heroes, SpiritLevelRisesWithFeedings) {
  constexpr Field<uint8_t> kSpiritLevel{18};
  constexpr int kMostFeedings = 20;
  int spiritLevel = 0;
  for (int i = 0; i < kMostFeedings && spiritLevel < 1; ++i) {
    ASSERT_THAT(request(FeedSpirit, Body().u64(kPartner).zeros(10)), ElementsAre(FeedSpirit, HeroProperties));
    spiritLevel = kSpiritLevel.in(received(FeedSpirit));
  }
  EXPECT_EQ(spiritLevel, 1) << "So many feedings must be enough for the first level.";
}

TEST_F(Heroes, BreakthroughUsesUpTwoCopies) {
  constexpr Field<uint16_t> kStonesLeft{18};
  constexpr uint16_t kStonesAtFirst = 90, kStonesPerAttempt = 10;
  const auto breakThroughWith = [&](HeroUid firstCopy, HeroUid secondCopy) {
    return request(BreakThrough, breakthrough(kPartner, {firstCopy, secondCopy}));
  };
  EXPECT_EQ(breakThroughWith(kCopy, kOtherHero), kRefused) << "Both heroes must have the partner's id.";
  EXPECT_EQ(breakThroughWith(kCopy, kCopy), kRefused) << "The same hero can't be used twice.";

  EXPECT_THAT(breakThroughWith(kCopy, kOtherCopy),
              StartsWithMessages(std::vector{Balances, RemovedObjects, BreakThrough}));
  EXPECT_EQ(kStonesLeft.in(received(BreakThrough)), kStonesAtFirst - kStonesPerAttempt);
  EXPECT_EQ(breakThroughWith(kCopy, kOtherCopy), kRefused) << "The copies are used up even if the attempt has failed.";
}

TEST_F(Heroes, HeroesInTheReserveCanTransferTheirExperience) {
  constexpr Field<uint32_t> kGainedExperience{25};
  constexpr uint32_t kFromCopy = 400, kFromOtherHero = 956;
  EXPECT_EQ(request(TransferPower, powerTransfer(kLastHero, {kPartner})), kRefused) << "The giver is in the lineup.";
  EXPECT_EQ(request(TransferPower, powerTransfer(kPartner, {kOtherHero})), kRefused)
      << "The partner always has the player's level, so he needs no experience.";
  EXPECT_THAT(request(TransferPower, powerTransfer(kLastHero, {kCopy, kOtherHero})),
              ElementsAre(TransferPower, HeroProperties));
  EXPECT_EQ(kGainedExperience.in(received(TransferPower)), kFromCopy + kFromOtherHero);
}

TEST_F(Heroes, TransferCostsOneSilverForEachPointOfExperience) {
  constexpr uint32_t kExperienceOfCopy = 400;
  request(TransferPower, powerTransfer(kLastHero, {kCopy}));
  sell(kOtherCopy);  // only to receive the balance
  EXPECT_EQ(silver(), kSilverAtFirst - kExperienceOfCopy + kSalePrice);
}

TEST_F(Heroes, HeroesInTheReserveCanBeSold) {
  EXPECT_EQ(sell(kLead), kRefused) << "The lead hero isn't in the reserve.";
  EXPECT_THAT(sell(kOtherCopy), ElementsAre(RemovedObjects, Balances));
  EXPECT_EQ(silver(), kSilverAtFirst + kSalePrice);
  EXPECT_EQ(sell(kOtherCopy), kRefused) << "The hero is sold already.";
}

TEST_F(Heroes, AcupointsOpenOneAfterTheOther) {
  constexpr Field<uint8_t> kIsOpened{0};
  constexpr Field<uint16_t> kNextAcupoint{0};
  constexpr int kMostAttempts = 20;  // each of them can fail
  int opened = 0;
  for (int attempts = 0; opened < 2 && attempts < kMostAttempts; ++attempts) {
    const auto nextAcupoint = static_cast<uint16_t>(opened + 1);
    ASSERT_THAT(request(OpenAcupoint, acupointOpening(nextAcupoint)),
                ElementsAre(Balances, HeroProperties, OpenAcupoint, AcupointState));
    if (kIsOpened.in(received(OpenAcupoint))) ++opened;
    EXPECT_EQ(kNextAcupoint.in(received(AcupointState)), opened + 1)
        << "After a failed attempt, the next acupoint must still be the same.";
  }
  EXPECT_EQ(opened, 2) << "So many attempts must be enough for two acupoints.";

  constexpr uint16_t kThirdAcupoint = 3;
  EXPECT_EQ(request(OpenMeridian, meridianOpening(kThirdAcupoint)), kRefused)
      << "This acupoint still belongs to the first meridian, which is open from the beginning.";
}

}  // namespace
