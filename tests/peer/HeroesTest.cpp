#include "peer/Properties.h"
#include "tests/peer/PeerTest.h"

namespace {

using namespace message;
using peer::Body;
using peer::Properties;
using testing::ElementsAre;

// Unique ids of the player's heroes. The first two are in the lineup, and the others in the reserve. A copy has the
// same id as the partner. The receiver gets experience from others.
enum HeroUid : uint64_t { kLead = 1, kPartner = 2, kCopy = 10, kOtherCopy = 11, kOtherHero = 12, kReceiver = 20 };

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

  enum class AptitudeTrainings : uint8_t { One = 1, Ten = 2 };
  MessageIds trainAptitude(HeroUid hero, AptitudeTrainings count) {
    return request(TrainHero, Body().u64(hero).u8(static_cast<uint8_t>(count)).zeros(4));
  }
  MessageIds trainAttributes(TrainingPrice price, uint8_t times, TrainingWish wish = TrainingWish::None) {
    return request(TrainHero, attributeTraining(kPartner, price, times, wish));
  }
  MessageIds feedSpirit() { return request(FeedSpirit, Body().u64(kPartner).zeros(10)); }
  MessageIds sell(HeroUid hero) { return request(SellThings, sale({{hero}})); }

  struct PowerTransfer {
    std::vector<uint64_t> givers;  // disappear
    HeroUid receiver;              // gets their experience
  };
  MessageIds transferPower(const PowerTransfer& transfer) {
    return request(TransferPower, powerTransfer(transfer.receiver, transfer.givers));
  }

  // Tries to open an acupoint until it succeeds, because each attempt can fail. Returns the next acupoint.
  uint16_t openAcupoint(uint16_t acupoint) {
    constexpr FieldAt<uint8_t> kIsOpened{0};
    constexpr FieldAt<uint16_t> kNextAcupoint{0};
    constexpr int kMostAttempts = 10;  // so many are always enough
    for (int attempt = 0; attempt < kMostAttempts; ++attempt) {
      EXPECT_THAT(request(OpenAcupoint, acupointOpening(acupoint)),
                  ElementsAre(Balances, HeroProperties, OpenAcupoint, AcupointState));
      const uint16_t next = kNextAcupoint.in(received(AcupointState));
      if (kIsOpened.in(received(OpenAcupoint))) return next;
      EXPECT_EQ(next, acupoint) << "After a failed attempt, the next acupoint must still be the same.";
    }
    return acupoint;
  }

  // Returns a value that the last special training has offered.
  uint8_t offeredValue(uint8_t index) {
    const FieldAt<uint8_t> value{sizeof(uint64_t) + index};
    return value.in(received(TrainSpecially));
  }
};

// Heroes get potential with each new level.
TEST_F(Heroes, AptitudeTrainingNeedsPotential) {
  EXPECT_EQ(trainAptitude(kCopy, AptitudeTrainings::One), kRefused) << "A hero of level 1 has no potential.";
}

TEST_F(Heroes, AptitudeTrainingCostsIngotsAndRaisesCriticalHitsOrToughness) {
  constexpr uint32_t kFreeTrainings = 3, kPrice = 2;
  EXPECT_THAT(trainAptitude(kPartner, AptitudeTrainings::Ten), ElementsAre(Balances, Bag, HeroProperties, TrainHero));
  EXPECT_EQ(ingots(), kIngotsAtFirst - (10 - kFreeTrainings) * kPrice);
  EXPECT_GE(property(Properties::Critical) + property(Properties::Toughness), 10)
      << "Each training raises one of these properties.";
}

TEST_F(Heroes, AptitudeTrainingIsPossible23TimesADay) {
  trainAptitude(kPartner, AptitudeTrainings::Ten);
  EXPECT_THAT(trainAptitude(kPartner, AptitudeTrainings::Ten), ElementsAre(Balances, Bag, HeroProperties, TrainHero));
  EXPECT_EQ(trainAptitude(kPartner, AptitudeTrainings::Ten), kRefused) << "Only three trainings are left today.";
}

TEST_F(Heroes, BestAttributeTrainingNeedsVip8) {
  EXPECT_EQ(trainAttributes(TrainingPrice::Ingots200, 1), kRefused) << "The player has only VIP 5.";
}

// A pill replaces ten ingots of the price. The player has three pills.
TEST_F(Heroes, AttributeTrainingCostsSilverOrIngotsAndPills) {
  constexpr uint32_t kTrainings = 10;
  constexpr uint32_t kSilverPerTraining = 20'000;  // at level 40
  constexpr uint32_t kIngotsPerTraining = 20, kReplacedByPills = 3 * 10;
  EXPECT_THAT(trainAttributes(TrainingPrice::Silver, kTrainings), ElementsAre(Balances, HeroProperties, TrainHero));
  EXPECT_EQ(silver(), kSilverAtFirst - kTrainings * kSilverPerTraining);
  EXPECT_THAT(trainAttributes(TrainingPrice::Ingots20, kTrainings), ElementsAre(Balances, HeroProperties, TrainHero));
  EXPECT_EQ(ingots(), kIngotsAtFirst - (kTrainings * kIngotsPerTraining - kReplacedByPills));
}

TEST_F(Heroes, AttributeTrainingOnlyAppliesResultsThatFulfilTheWish) {
  constexpr uint8_t kTrainings = 10;
  trainAttributes(TrainingPrice::Ingots20, kTrainings, TrainingWish::StrengthOrAgilityRises);

  // The reply has a record with the result of each training.
  constexpr FieldAt<uint8_t> kCount{1}, kIsApplied{16};
  constexpr FieldAt<int16_t> kStrengthChange{8}, kAgilityChange{10};
  constexpr size_t kOffsetOfFirstResult = 2, kResultSize = 17;
  const std::string reply = received(TrainHero);
  ASSERT_EQ(kCount.in(reply), kTrainings);
  for (size_t i = 0; i < kTrainings; ++i) {
    const size_t offset = kOffsetOfFirstResult + kResultSize * i;
    const bool isWishFulfilled = kStrengthChange.in(reply, offset) > 0 || kAgilityChange.in(reply, offset) > 0;
    EXPECT_EQ(kIsApplied.in(reply, offset), isWishFulfilled) << "The player wants more strength or agility.";
  }
}

// The player pays for values that a special training must not change.
TEST_F(Heroes, LockedValuesStayTheSameInSpecialTraining) {
  constexpr uint8_t kPresentValue = 0;  // all values are 0 before a partner's first special training
  constexpr uint32_t kIngotsPerLock = 20;
  EXPECT_THAT(request(TrainSpecially, specialTraining(kPartner, {kCriticalValue, kBlockValue})),
              ElementsAre(Balances, TrainSpecially));
  EXPECT_EQ(ingots(), kIngotsAtFirst - 2 * kIngotsPerLock);
  EXPECT_EQ(offeredValue(kCriticalValue), kPresentValue);
  EXPECT_EQ(offeredValue(kBlockValue), kPresentValue);
}

TEST_F(Heroes, AcceptedOfferOfSpecialTrainingRaisesTheLife) {
  const Body partner = Body().u64(kPartner);
  EXPECT_EQ(request(AcceptSpecialTraining, partner), kRefused) << "There is no offer yet.";

  trainAttributes(TrainingPrice::Silver, 1);  // only to receive the partner's life before the special training
  const float lifeBefore = property(Properties::Life);
  request(TrainSpecially, specialTraining(kPartner));
  EXPECT_THAT(request(AcceptSpecialTraining, partner), ElementsAre(HeroProperties, AcceptSpecialTraining));
  const float offeredLife = 10.0f * offeredValue(kLifeValue);  // the offer is in units of ten points
  EXPECT_EQ(property(Properties::Life), lifeBefore + offeredLife);
}

// The player has all materials for the first evolution. For the second one, he lacks two.
TEST_F(Heroes, IngotsReplaceMissingMaterialsOfAnEvolution) {
  constexpr uint32_t kMissingMaterials = 2, kIngotsPerMaterial = 25;
  const Body first = evolution(kPartner, 0), second = evolution(kPartner, 1);  // with the number of earlier evolutions
  EXPECT_THAT(request(Evolve, first), ElementsAre(Evolve))
      << "The player must pay no ingots, so he gets no new balance.";
  EXPECT_THAT(request(Evolve, second), ElementsAre(Balances, Evolve));
  EXPECT_EQ(ingots(), kIngotsAtFirst - kMissingMaterials * kIngotsPerMaterial);
}

TEST_F(Heroes, FiveFeedingsRaiseTheSpiritToItsFirstLevel) {
  constexpr FieldAt<uint8_t> kSpiritLevel{18};
  for (int feeding = 1; feeding <= 5; ++feeding) {
    ASSERT_THAT(feedSpirit(), ElementsAre(FeedSpirit, HeroProperties));
  }
  EXPECT_EQ(kSpiritLevel.in(received(FeedSpirit)), 1);
}

// A breakthrough can fail. Only after a success, further messages show the new hero.
TEST_F(Heroes, BreakthroughUsesUpTwoCopies) {
  constexpr FieldAt<uint16_t> kStonesLeft{18};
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

// A power transfer gives the experience of some heroes to another one. Each point costs one silver.
TEST_F(Heroes, HeroesInTheReserveCanTransferTheirExperienceForSilver) {
  constexpr FieldAt<uint32_t> kGainedExperience{25};
  constexpr HeroUid kHeroInLineup = kPartner, kFirstGiver = kCopy, kSecondGiver = kOtherHero, kSoldHero = kOtherCopy;
  constexpr uint32_t kExperienceOfGivers = 400 + 956;
  EXPECT_EQ(transferPower({.givers = {kHeroInLineup}, .receiver = kReceiver}), kRefused);
  EXPECT_EQ(transferPower({.givers = {kSecondGiver}, .receiver = kHeroInLineup}), kRefused)
      << "This hero always has the player's level, so he needs no experience.";
  EXPECT_THAT(transferPower({.givers = {kFirstGiver, kSecondGiver}, .receiver = kReceiver}),
              ElementsAre(TransferPower, HeroProperties));
  EXPECT_EQ(kGainedExperience.in(received(TransferPower)), kExperienceOfGivers);
  sell(kSoldHero);  // only to receive the balance
  EXPECT_EQ(silver() - kSalePrice, kSilverAtFirst - kExperienceOfGivers);
}

TEST_F(Heroes, HeroesInTheReserveCanBeSold) {
  constexpr HeroUid kReserveHero = kOtherCopy;
  EXPECT_EQ(sell(kLead), kRefused) << "The lead hero isn't in the reserve.";
  EXPECT_THAT(sell(kReserveHero), ElementsAre(RemovedObjects, Balances));
  EXPECT_EQ(silver(), kSilverAtFirst + kSalePrice);
  EXPECT_EQ(sell(kReserveHero), kRefused) << "The hero is sold already.";
}

TEST_F(Heroes, AcupointsOpenOneAfterTheOther) {
  EXPECT_EQ(openAcupoint(1), 2) << "The second acupoint must be the next one.";
  EXPECT_EQ(openAcupoint(2), 3) << "The third acupoint must be the next one.";
}

TEST_F(Heroes, FirstMeridianIsOpenFromTheBeginning) {
  constexpr uint16_t kFirstAcupoint = 1;  // belongs to the first meridian
  EXPECT_EQ(request(OpenMeridian, meridianOpening(kFirstAcupoint)), kRefused);
}

}  // namespace
