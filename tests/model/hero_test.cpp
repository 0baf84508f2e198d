#include <cmath>
#include <limits>

#include "Classes/NetWork/GameNetManager.h"
#include "tests/model/Fixture.h"
#include "tests/support/AnalyticsRecorder.h"

namespace Halvorn::Data {
namespace {

// The player, whose name is Li, has two heroes: the lead hero, and a partner.
class HeroTest : public ModelTest {
 protected:
  static constexpr uint16_t kInnateSlot = 0;  // slot of the skill that a hero can't give away
  static constexpr int16_t kLineupSlot = 0, kOutsideLineup = -1;

  void SetUp() override {
    ModelTest::SetUp();
    g_player.name = "Li";
    hero_ = addHero(kLeadHero);
    partner_ = addHero(kPartner);
  }

  // Lets the player buy two realm stars, which add these strengths. A third star remains unbought.
  void buyRealmStars(int firstStrength, int secondStrength) {
    g_player.SetLevel(1);  // opens the slot with the stars
    g_player.starLevels[0] = 2;
    enum { PlayerLevel = 1, FirstStar = 6, SecondStar = 19, ThirdStar = 32 };
    load(tables().heroJinjieData, {{{PlayerLevel, 1},
                                    {FirstStar, hundredths(firstStrength)},
                                    {SecondStar, hundredths(secondStrength)},
                                    {ThirdStar, hundredths(99)}}});
  }
  void applyRealmStars(int16_t slot, bool add) { hero_->SetHeroBattlePropValue(slot, add); }
  void applyGems(const CEquip& piece, bool add) { hero_->ApplyEquipNestedMod(piece, add); }

  // A training value is found by its property, or by its index in CHero::kTrainedProperties.
  void setTrainingValue(uint16_t property, uint16_t value) { hero_->SetHeroMatureValueByProp(value, property); }
  void setTrainingValueAt(size_t index, uint16_t value) { hero_->SetHeroMatureValueByIndex(value, index); }
  int trainingValueOf(uint16_t property) const { return hero_->GetHeroMatureValueByProp(property); }
  int trainingValueAt(size_t index) const { return hero_->GetHeroMatureValueByIndex(index); }

  // Returns the hero of the next quality, or null if there is none.
  CHero* breakThrough(CHero& hero) {
    const uint64_t nextUid = newUid(), skillUid = newUid();  // unique ids of the next hero and of his innate skill
    return g_player.BreakThrough(hero, nextUid, skillUid);
  }

  // Returns the highest value of the extra property "block" on pieces of this quality.
  int limitForQuality(int quality) {
    CEquip* piece = addPiece({.quality = quality});
    piece->SetExtPropInfo(0, PROPERTY_BLOCK, 33);
    return piece->GetExtProps()[0].highestValue;
  }
  static float extraProperty(const CEquip& piece, uint8_t property) { return piece.GetExtPropValueByIndex(property); }

  // Gives the lead hero affinities for a piece: each adds this percentage of the piece's value to his own one.
  void giveHeroAffinitiesFor(const CEquip& piece, int property, const std::vector<int>& percentages) {
    std::vector<int> cells = {kLeadHero};
    for (const int percentage : percentages) {
      // An affinity has cells for five pieces, the property, the percentage and a text.
      cells.insert(cells.end(), {piece.GetID(), 0, 0, 0, 0, property, percentage, 0});
    }
    load(tables().heroEquipInfoData, {rowOf(cells)});
  }
  // Adds the lead hero's bonus for wearing this piece. Returns false if he has none.
  bool tryToAddAffinityBonus(const CEquip& piece) { return hero_->HeroEquipGattai(piece, CHero::kAdd); }

  static constexpr uint8_t kNormalTraining = 1, kPlatinumTraining = 3;
  bool requestTraining(uint8_t kind) { return hero_->Send_NGS_Hero_Mature(kind); }
  bool confirmTraining() { return hero_->Send_NGS_Hero_MaureEnure(); }

  // Lines of AnalyticsRecorder. "times" is the kind of the training.
  static constexpr char kNormalTrainingReport[] = "佣兵普通培养 level=0 name=Li times=1";
  static constexpr char kPlatinumTrainingReport[] = "佣兵白金培养 level=0 name=Li times=3";
  static constexpr char kPlatinumTrainingPurchase[] = "佣兵白金培养 1 x 60";
  static constexpr char kConfirmationReport[] = "佣兵培养确认 level=0 name=Li";

  CHero *hero_ = nullptr, *partner_ = nullptr;
};

// --- Properties and levels ---

TEST_F(HeroTest, PropertiesGrowWithTheLevel) {
  constexpr int kLevelsGained = 10;
  const auto atLevel1 = hero_->properties;
  hero_->SetLevel(1 + kLevelsGained);
  hero_->InitBattle();  // computes the properties for the new level

  for (const int property : {PROPERTY_STRENGTH, PROPERTY_NOMINAL_HIGH_ATTACK, PROPERTY_LIFE}) {
    EXPECT_FLOAT_EQ(atLevel1[property], baseValue(property)) << "property " << property;
    EXPECT_FLOAT_EQ(hero_->properties[property], baseValue(property) + kLevelsGained * growthPerLevel(property))
        << "property " << property;
  }
}

TEST_F(HeroTest, UnknownPropertiesHaveNoBaseValueAndNoGrowth) {
  constexpr size_t kUnknownProperty = 23;  // the configuration has the properties 0 to 22
  const float growth = hero_->GetModifyPropValue(kUnknownProperty);
  EXPECT_EQ(hero_->GetBasePropValue(kUnknownProperty), 0);
  EXPECT_EQ(growth, 0);
}

// The combat power is the sum of 13 of the hero's properties, and of a tenth of his life and energy.
TEST_F(HeroTest, OnlyATenthOfLifeAndEnergyCountsForCombatPower) {
  hero_->properties.fill(100);
  EXPECT_EQ(combatPowerOf(*hero_), 13 * 100 + 10 + 10);
}

// The server can send any floating-point number as a property, but the combat power is an integer.
TEST_F(HeroTest, CombatPowerIsAValidIntegerForAnyProperties) {
  hero_->properties[PROPERTY_STRENGTH] = std::numeric_limits<float>::quiet_NaN();
  EXPECT_EQ(combatPowerOf(*hero_), 0) << "a result that isn't a number becomes 0";
  hero_->properties[PROPERTY_STRENGTH] = std::numeric_limits<float>::infinity();
  EXPECT_EQ(combatPowerOf(*hero_), INT32_MAX) << "a result that is too high becomes the highest integer";
}

TEST_F(HeroTest, ExperienceRaisesTheLevel) {
  constexpr uint32_t kRemaining = 50, kGained = 2 * kExperiencePerLevel + kRemaining;
  hero_->LevelUp(kGained);
  EXPECT_EQ(hero_->GetLevel(), 1 + 2);
  EXPECT_EQ(hero_->experience, kRemaining);
  EXPECT_EQ(hero_->getAllExp(), kGained) << "this is the total experience of all levels";
}

TEST_F(HeroTest, EachLevelGivesStrengthAndPotential) {
  hero_->LevelUp(2 * kExperiencePerLevel);
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_STRENGTH],
                  baseValue(PROPERTY_STRENGTH) + 2 * growthPerLevel(PROPERTY_STRENGTH));
  EXPECT_EQ(hero_->potential, 2 * kPotentialPerLevel);
}

TEST_F(HeroTest, AHeroStopsAdvancingAtHisHighestLevel) {
  hero_->LevelUp(UINT32_MAX);
  EXPECT_EQ(hero_->GetLevel(), kHighestHeroLevel);
  const uint32_t experience = hero_->experience;
  hero_->LevelUp(kExperiencePerLevel);
  EXPECT_EQ(hero_->experience, experience) << "a hero of the highest level gains no experience";
}

// Some properties have a training value, which is added to them.
TEST_F(HeroTest, TrainingValuesRaiseTheirProperties) {
  constexpr uint16_t kAttackTraining = 5, kHittingTraining = 7;
  const auto untrained = hero_->properties;
  setTrainingValue(PROPERTY_HIGH_ATTACK, kAttackTraining);
  setTrainingValue(PROPERTY_NOMINAL_HITTING, kHittingTraining);
  hero_->InitBaseBattleValue();  // computes the properties
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_HIGH_ATTACK], untrained[PROPERTY_HIGH_ATTACK] + kAttackTraining);
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_NOMINAL_HITTING], untrained[PROPERTY_NOMINAL_HITTING] + kHittingTraining);
}

TEST_F(HeroTest, ATrainingValueIsFoundByItsPropertyOrAValidIndex) {
  constexpr size_t kIndex = 2, kInvalidIndex = CHero::kTrainedProperties.size();
  setTrainingValueAt(kIndex, 5);
  EXPECT_EQ(trainingValueAt(kIndex), 5);
  EXPECT_EQ(trainingValueOf(CHero::kTrainedProperties[kIndex]), 5);
  EXPECT_EQ(trainingValueAt(kInvalidIndex), 0);
}

TEST_F(HeroTest, APropertyWithoutATrainingValueUsesTheFirstOne) {
  constexpr uint16_t kFirstValue = 7;
  setTrainingValueAt(0, kFirstValue);
  EXPECT_EQ(trainingValueOf(PROPERTY_STRENGTH), kFirstValue);
}

// The primordial spirit has levels and experience of its own. Both give the hero a bonus.
class SpiritTest : public HeroTest {
 protected:
  // Strength for each point of experience in the spirit levels 0 and 1, and for passing level 0.
  static constexpr double kPerPointInLevel0 = 1.5, kPerPointInLevel1 = 3, kForPassingLevel0 = 7;
  static constexpr int kPointsInLevel0 = 10, kAgilityPerPoint = 2;

  void SetUp() override {
    HeroTest::SetUp();
    load(tables().heroAptitude, {rowOf({0, 0, 0, kPointsInLevel0}), rowOf({0, 0, 0, 20}), rowOf({0, 0, 0, 30})});
    enum { PerPointInLevel0 = 1, AgilityPerPoint, ForPassingLevel0 = 5, PerPointInLevel1 = 9, ForPassingLevel1 = 13 };
    Row bonuses = rowOf({kLeadHero});
    bonuses[PerPointInLevel0] = hundredths(kPerPointInLevel0);
    bonuses[AgilityPerPoint] = hundredths(kAgilityPerPoint);
    bonuses[ForPassingLevel0] = hundredths(kForPassingLevel0);
    bonuses[PerPointInLevel1] = hundredths(kPerPointInLevel1);
    bonuses[ForPassingLevel1] = hundredths(99);
    load(tables().heroAptitudeDetail, {bonuses});
  }

  int strengthFromSpirit() const { return hero_->ReGetAttributesByAptitudeType()[PROPERTY_STRENGTH]; }
  int agilityFromSpirit() const { return hero_->ReGetAttributesByAptitudeType()[PROPERTY_AGILITY]; }
};

TEST_F(SpiritTest, EachPointOfExperienceGivesABonus) {
  hero_->spiritExperience = 3;
  EXPECT_EQ(strengthFromSpirit(), std::floor(3 * kPerPointInLevel0));
  EXPECT_EQ(agilityFromSpirit(), 3 * kAgilityPerPoint);
}

TEST_F(SpiritTest, PassedLevelsKeepTheirBonuses) {
  hero_->spiritLevel = 1;  // the spirit has passed level 0
  hero_->spiritExperience = 5;
  EXPECT_EQ(strengthFromSpirit(), kPointsInLevel0 * kPerPointInLevel0 + kForPassingLevel0 + 5 * kPerPointInLevel1);
}

TEST_F(SpiritTest, TheBonusRaisesTheHerosProperty) {
  hero_->spiritExperience = 3;
  hero_->InitBaseBattleValue();  // computes the properties
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_STRENGTH], baseValue(PROPERTY_STRENGTH) + strengthFromSpirit());
}

TEST_F(SpiritTest, AHugeBonusDoesNotOverflow) {
  hero_->spiritExperience = 60'000;
  EXPECT_EQ(strengthFromSpirit(), UINT16_MAX) << "the bonus has only 16 bits";
}

TEST_F(SpiritTest, TheBonusDoesNotGrowAfterTheLastLevelIsPassed) {
  hero_->spiritLevel = 3;  // the spirit has passed level 2, which is the last one
  const int highestBonus = strengthFromSpirit();
  EXPECT_GT(highestBonus, 0);
  hero_->spiritLevel = 200;
  EXPECT_EQ(strengthFromSpirit(), highestBonus);
}

TEST_F(HeroTest, RealmStarsStrengthenAHeroWhileHeIsInTheLineup) {
  constexpr int kStrengthOfFirstStar = 2, kStrengthOfSecondStar = 3;
  buyRealmStars(kStrengthOfFirstStar, kStrengthOfSecondStar);
  const float before = hero_->properties[PROPERTY_STRENGTH];
  applyRealmStars(kOutsideLineup, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_STRENGTH], before);
  applyRealmStars(kLineupSlot, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_STRENGTH], before + kStrengthOfFirstStar + kStrengthOfSecondStar);
  applyRealmStars(kLineupSlot, CHero::kSubtract);  // as when the hero leaves the lineup
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_STRENGTH], before);
}

// --- Equipment and skills ---

// There are also two hats, which nobody wears.
class EquipmentTest : public HeroTest {
 protected:
  static constexpr uint8_t kHatSlot = 5;

  void SetUp() override {
    HeroTest::SetUp();
    hat_ = addPiece({.slotOnHero = kHatSlot, .quality = 3});
    otherHat_ = addPiece({.slotOnHero = kHatSlot, .quality = 1});
  }

  CEquip *hat_ = nullptr, *otherHat_ = nullptr;
};

TEST_F(EquipmentTest, AHeroWearsOnePieceInEachSlot) {
  hero_->PutOn(*hat_);
  EXPECT_EQ(hero_->GetEquip(kHatSlot), hat_);
  EXPECT_EQ(hat_->GetOwner(), hero_);
  EXPECT_EQ(hat_->position, kHatSlot);

  hero_->PutOn(*otherHat_);  // replaces the first hat
  EXPECT_EQ(hero_->GetEquip(kHatSlot), otherHat_);
  EXPECT_EQ(hat_->GetOwner(), nullptr);
  EXPECT_EQ(hat_->position, -1);
}

TEST_F(EquipmentTest, APieceLeavesItsWearerWhenAnotherHeroPutsItOn) {
  hero_->PutOn(*hat_);
  partner_->PutOn(*hat_);
  EXPECT_EQ(hero_->GetEquip(kHatSlot), nullptr);
}

TEST_F(EquipmentTest, WornPiecesOfASetAreCounted) {
  const int32_t setOfHat = hat_->GetBase()->suit;
  hero_->PutOn(*hat_);
  EXPECT_EQ(hero_->GetEquipSuitNum(setOfHat), 1);
}

TEST_F(EquipmentTest, HeroesAndTheirEquipmentAreDeletedSeparately) {
  partner_->PutOn(*otherHat_);
  deleteObject(partner_->uid, EType::Hero);
  EXPECT_EQ(otherHat_->GetOwner(), nullptr) << "a deleted hero leaves his equipment to the player";

  hero_->PutOn(*hat_);
  deleteObject(hat_->uid, EType::Equip);
  EXPECT_EQ(hero_->GetEquip(kHatSlot), nullptr) << "a hero can't wear a deleted piece";
}

// Pieces are sorted in descending order of a key. One key puts the best pieces first, the other one the worst pieces.
TEST_F(HeroTest, QualityAndEnhancementDecideTheSortKeysOfAPiece) {
  constexpr int kBestFirstKey = 2000, kWorstFirstKey = 8900;  // sort keys of a piece of quality 1 without enhancements
  constexpr int kAdvantage = 1000 + 12;                       // for one more quality, and for 12 enhancements
  CEquip *worse = addPiece({.quality = 1}), *better = addPiece({.quality = 2});
  better->enhanceLevel = 12;
  better->ResetSortValue();  // computes both keys
  EXPECT_EQ(worse->GetSortValue(), kBestFirstKey);
  EXPECT_EQ(better->GetSortValue(), kBestFirstKey + kAdvantage);
  EXPECT_EQ(worse->GetReverseSortValue(), kWorstFirstKey);
  EXPECT_EQ(better->GetReverseSortValue(), kWorstFirstKey - kAdvantage);
}

// Pieces are sorted in descending order of a key. One key puts the best pieces first, the other one the worst pieces.
TEST_F(EquipmentTest, BothSortKeysPutWornPiecesFirst) {
  constexpr int kWornBonus = 15000;  // more than the key of any unworn piece
  const int bestFirstKey = hat_->GetSortValue(), worstFirstKey = hat_->GetReverseSortValue();
  hero_->PutOn(*hat_);
  EXPECT_EQ(hat_->GetSortValue(), kWornBonus + bestFirstKey);
  EXPECT_EQ(hat_->GetReverseSortValue(), kWornBonus + worstFirstKey);
  hero_->PutOn(*otherHat_);
  EXPECT_EQ(hat_->GetSortValue(), bestFirstKey) << "the other hat has replaced this one";
}

// A hero has one set of skills for battles against monsters, and one for duels.
TEST_F(HeroTest, ASkillStaysWithItsHeroUntilItHasLeftBothOfHisSets) {
  constexpr int kSlot = 2, kDuelSlot = 4;
  CSkill* skill = addSkill(kSkill);
  hero_->SetNewSkillInfo(kSlot, skill);
  hero_->SetNewPVPSkillInfo(kDuelSlot, skill);
  EXPECT_EQ(hero_->getSkillId(kSlot), kSkill);
  EXPECT_EQ(hero_->getPVPSkillId(kDuelSlot), kSkill);

  hero_->SetNewPVPSkillInfo(kDuelSlot, nullptr);
  EXPECT_EQ(skill->GetOwner(), hero_);
  EXPECT_EQ(skill->position, kSlot) << "the skill is only in the set against monsters";
  hero_->SetNewSkillInfo(kSlot, nullptr);
  EXPECT_EQ(skill->GetOwner(), nullptr);
  EXPECT_EQ(skill->position, -1);
}

TEST_F(HeroTest, ASkillLeavesItsHeroWhenAnotherOneGetsIt) {
  constexpr int kSlot = 2;
  CSkill* skill = addSkill(kSkill);
  hero_->SetNewSkillInfo(kSlot, skill);
  partner_->SetNewSkillInfo(kSlot, skill);
  EXPECT_EQ(hero_->GetSkill(kSlot), nullptr);
}

TEST_F(HeroTest, AHeroIsDeletedWithHisInnateSkill) {
  constexpr uint64_t kSkillUid = 1;
  hero_->SetNewSkillInfo(kInnateSlot, g_player.Put(CSkill::CreateSkill(kSkill, kSkillUid)));
  EXPECT_TRUE(deleteObject(hero_->uid, EType::Hero));
  EXPECT_EQ(g_player.GetSkill(kSkillUid), nullptr);
}

TEST_F(HeroTest, AHeroCanGiveAwayAllSkillsButHisInnateOne) {
  constexpr int kSlot = 1, kDuelSlot = 4;
  CSkill *innateSkill = addSkill(kSkill), *learnedSkill = addSkill(kSkill);
  hero_->SetNewSkillInfo(kInnateSlot, innateSkill);
  hero_->SetNewSkillInfo(kSlot, learnedSkill);
  hero_->SetNewPVPSkillInfo(kDuelSlot, learnedSkill);

  hero_->SetEquipAndSkillToOthers(*partner_);
  EXPECT_EQ(hero_->GetSkill(kInnateSlot), innateSkill);
  EXPECT_EQ(hero_->GetSkill(kSlot), nullptr);
  EXPECT_EQ(partner_->GetSkill(kSlot), learnedSkill);
  EXPECT_EQ(partner_->GetPVPSkill(kDuelSlot), learnedSkill);
}

TEST_F(HeroTest, AHeroCanGiveAwayHisEquipment) {
  constexpr int kFirstSlot = 1, kLastSlot = 10;
  CEquip *firstPiece = addPiece({.slotOnHero = kFirstSlot}), *lastPiece = addPiece({.slotOnHero = kLastSlot});
  hero_->PutOn(*firstPiece);
  hero_->PutOn(*lastPiece);
  hero_->SetEquipAndSkillToOthers(*partner_);
  EXPECT_EQ(firstPiece->GetOwner(), partner_);
  EXPECT_EQ(lastPiece->GetOwner(), partner_);
  EXPECT_EQ(hero_->GetEquip(kLastSlot), nullptr);
}

TEST_F(HeroTest, TheBonusOfKnownGemsCanBeAddedAndSubtracted) {
  constexpr uint16_t kUnknownGem = 499;
  CEquip* piece = addPiece({});
  piece->gems = {kIntelligenceGem, 0, 0xFFFF, kUnknownGem, 0, kIntelligenceGem};  // 0 and 0xFFFF mean an empty slot
  const float withoutGems = hero_->properties[PROPERTY_INTELLIGENCE];
  applyGems(*piece, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_INTELLIGENCE], withoutGems + 2 * kIntelligencePerGem);
  applyGems(*piece, CHero::kSubtract);
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_INTELLIGENCE], withoutGems);
}

// In the configuration, the main properties of each piece are 40 and 21.
TEST_F(HeroTest, AnEnhancementRaisesTheScoreOfAPieceByTenPercent) {
  CEquip* piece = addPiece({});
  EXPECT_EQ(piece->GetScore(), 40 + 21);
  piece->enhanceLevel = 5;
  EXPECT_EQ(piece->GetScore(), 91) << "(40 + 21) * 1.5 is rounded down";
}

TEST_F(HeroTest, IfTheFirstMainPropertyIsLifeTheScoreIsOnlyATenth) {
  CEquip* piece = addPiece({});
  piece->properties = {{{PROPERTY_STAMINA, 400}, {PROPERTY_STRENGTH, 200}}};
  EXPECT_EQ(piece->GetScore(), 600);
  piece->properties[0].kind = PROPERTY_LIFE;
  EXPECT_EQ(piece->GetScore(), 60);
}

TEST_F(HeroTest, StatsCountTwiceForTheScoreOfAPiece) {
  CEquip* piece = addPiece({});
  const int32_t withoutStats = piece->GetScore();
  piece->stats = {1, 2, 3, 4};
  EXPECT_EQ(piece->GetScore(), withoutStats + 2 * (1 + 2 + 3 + 4));
}

// The configuration limits the extra properties of pieces. Here, it has two limits for quality 2, and no others.
TEST_F(HeroTest, ExtraPropertiesHaveTheLastLimitForTheQualityOfTheirPiece) {
  constexpr int kQuality = 2, kFirstLimit = 100, kLastLimit = 120, kNoLimit = 0;
  load(tables().equipExtPropBaseDataList, {rowOf({kQuality, PROPERTY_BLOCK, kFirstLimit, PROPERTY_BLOCK, kLastLimit})});
  EXPECT_EQ(limitForQuality(kQuality - 1), kNoLimit);
  EXPECT_EQ(limitForQuality(kQuality), kLastLimit);
  EXPECT_EQ(limitForQuality(kQuality + 1), kNoLimit);
}

TEST_F(HeroTest, APieceHasSixSlotsForExtraProperties) {
  constexpr size_t kSixthSlot = 5, kSeventhSlot = 6;  // indices
  CEquip* piece = addPiece({});
  piece->SetExtPropInfo(kSixthSlot, PROPERTY_BLOCK, 33);
  piece->SetExtPropInfo(kSeventhSlot, PROPERTY_DODGING, 33);
  EXPECT_EQ(extraProperty(*piece, PROPERTY_BLOCK), 33);
  EXPECT_EQ(extraProperty(*piece, PROPERTY_DODGING), 0) << "there is no seventh slot";
}

// An affinity is a hero's bonus for wearing a certain piece: a percentage of one of the piece's properties.
TEST_F(HeroTest, OnlyTheFirstAffinityForAPieceCounts) {
  constexpr int kFirstPercentage = 50, kIgnoredPercentage = 100;
  constexpr int kEnhancements = 5, kEnergyOfPiece = kBaseEnergyOfPiece + kEnhancements * kEnergyPerEnhancement;
  CEquip* piece = addPiece({});
  piece->enhanceLevel = kEnhancements;
  hero_->PutOn(*piece);
  giveHeroAffinitiesFor(*piece, PROPERTY_ENERGY, {kFirstPercentage, kIgnoredPercentage});
  const float before = hero_->properties[PROPERTY_ENERGY];
  EXPECT_TRUE(tryToAddAffinityBonus(*piece));
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_ENERGY], before + kEnergyOfPiece * kFirstPercentage / 100);
}

// An affinity is a hero's bonus for wearing a certain piece.
TEST_F(HeroTest, AnAffinityNeedsAWornPieceAndAKnownProperty) {
  constexpr int kPercentage = 50, kUnknownProperty = kHeroProperties;  // one more than the last property
  CEquip* piece = addPiece({});
  giveHeroAffinitiesFor(*piece, PROPERTY_ENERGY, {kPercentage});
  EXPECT_FALSE(tryToAddAffinityBonus(*piece)) << "the hero doesn't wear the piece";

  hero_->PutOn(*piece);
  giveHeroAffinitiesFor(*piece, kUnknownProperty, {kPercentage});
  EXPECT_FALSE(tryToAddAffinityBonus(*piece)) << "the property is unknown";
}

// A breakthrough replaces a hero by the hero of the next quality.
TEST_F(HeroTest, ABreakthroughKeepsTheLevelTheSlotsAndTheEquipment) {
  const uint64_t formerUid = hero_->uid;
  const int16_t bagSlot = hero_->bagSlot;
  hero_->position = kLineupSlot;
  hero_->SetLevel(30);
  CEquip* piece = addPiece({});
  hero_->PutOn(*piece);

  CHero* next = breakThrough(*hero_);
  ASSERT_TRUE(next);
  EXPECT_EQ(next->GetID(), kNextLeadHero);
  EXPECT_FALSE(g_player.GetHero(formerUid));
  EXPECT_EQ(next->GetLevel(), 30);
  EXPECT_EQ(next->bagSlot, bagSlot);
  EXPECT_EQ(next->position, kLineupSlot);
  EXPECT_EQ(heroInLineup(kLineupSlot), next);
  EXPECT_EQ(piece->GetOwner(), next);
}

TEST_F(HeroTest, AHeroOfTheLastQualityHasNoBreakthrough) {
  CHero* heroOfLastQuality = addHero(kNextLeadHero);
  EXPECT_FALSE(breakThrough(*heroOfLastQuality));
}

// --- Requests and states ---

// Lets the game send requests, although there is no server.
class HeroRequestTest : public HeroTest {
 protected:
  HeroRequestTest() {
    manager_.SetTcpUnit(&unit_);
    GameNet::g_GameNetManager = &manager_;
  }
  ~HeroRequestTest() override { GameNet::g_GameNetManager = nullptr; }

 private:
  Net::NetTcpUnit unit_;
  GameNet::CGameNetManager manager_;
};

TEST_F(HeroRequestTest, RequestedAndConfirmedTrainingsAreReportedToAnalytics) {
  AnalyticsRecorder recorder;
  EXPECT_TRUE(requestTraining(kNormalTraining));
  EXPECT_TRUE(requestTraining(kPlatinumTraining));  // costs ingots, so it is also reported as a purchase
  EXPECT_TRUE(confirmTraining());
  EXPECT_EQ(recorder.lines, (std::vector<std::string>{kNormalTrainingReport, kPlatinumTrainingReport,
                                                      kPlatinumTrainingPurchase, kConfirmationReport}));
}

TEST_F(HeroTest, WithoutANetworkNoTrainingIsRequestedOrReported) {
  AnalyticsRecorder recorder;
  EXPECT_FALSE(requestTraining(kNormalTraining));
  EXPECT_TRUE(recorder.lines.empty());
}

TEST_F(HeroRequestTest, AnEvolutionIsRequestedEvenWithTooManyPilesOfMaterials) {
  constexpr uint64_t kTooManyPiles = 300;  // the request leaves out all but 255
  GameNet::HeroEvolutionData evolution{.heroUid = hero_->uid};
  for (uint64_t pileUid = 1; pileUid <= kTooManyPiles; pileUid++) {
    evolution.consumed[pileUid] = 1;
  }
  const bool isSent = CHero::Send_NGS_Hero_Evolution(evolution);
  EXPECT_TRUE(isSent);
}

// Heroes cause states of other heroes, which the functions of the game call spells. The configuration has two states of
// each of the six kinds: the states 1 and 2 have the kind 1, and so on.
class StateTest : public HeroTest {
 protected:
  static constexpr int16_t kStateOfKind7 = 13;  // 7 is no valid kind
  static constexpr int kindOf(int state) { return (state + 1) / 2; }

  void SetUp() override {
    HeroTest::SetUp();
    constexpr int kId = 0, kKind = 3;  // columns
    std::vector<Row> rows;
    for (int id = 1; id <= kStateOfKind7; id++) {
      rows.push_back({{kId, id}, {kKind, kindOf(id)}});
    }
    load(tables().stateBaseData, rows);
    enemy_ = addHero(kPartner);
    enemy_->heroCode = 5;  // identifies the enemy as the source of a state
  }

  bool addState(int16_t id, const CHero* source = nullptr) {
    return hero_->GetMyState().AddSpell(CState::ConstructState({id}), source);
  }
  bool removeState(int16_t id) { return hero_->GetMyState().DelSpellByID(id); }
  size_t countStates() { return hero_->GetMyState().GetSpellCount(); }

  // These functions return the id of one of the hero's states, or 0 if he doesn't have it.
  int findState(int16_t id) { return idOf(hero_->GetMyState().GetSpellByID(id)); }
  int findStateFrom(const CHero* source, int kind) { return idOf(hero_->GetMyState().GetASpell(source, kind)); }
  static int idOf(const CState* state) { return state ? state->GetBaseID() : 0; }

  CHero* enemy_ = nullptr;
};

TEST_F(StateTest, AHeroHasAtMostTenStates) {
  for (int16_t id = 1; id <= 10; id++) {
    EXPECT_TRUE(addState(id));
  }
  EXPECT_FALSE(addState(11));
  EXPECT_TRUE(removeState(3));
  EXPECT_TRUE(addState(11)) << "there is room again";
}

TEST_F(StateTest, AStateIsFoundUntilItIsRemoved) {
  constexpr int16_t kState = 3, kNone = 0;  // ids
  addState(kState);
  EXPECT_EQ(findState(kState), kState);
  removeState(kState);
  EXPECT_EQ(findState(kState), kNone);
}

// States are found by their kind and by the hero who has caused them.
TEST_F(StateTest, OfTwoStatesOfAKindFromTheSameHeroTheFirstOneIsFound) {
  constexpr int16_t kFirstState = 5, kSecondState = 6;
  static_assert(kindOf(kFirstState) == kindOf(kSecondState));
  addState(kFirstState, enemy_);
  addState(kSecondState, enemy_);
  EXPECT_EQ(findStateFrom(enemy_, kindOf(kFirstState)), kFirstState);
}

TEST_F(StateTest, StatesOfInvalidKindsCanBeNeitherAddedNorFound) {
  constexpr int kNone = 0;
  EXPECT_FALSE(addState(kStateOfKind7, enemy_));
  for (const int invalidKind : {0, 7}) {
    EXPECT_EQ(findStateFrom(enemy_, invalidKind), kNone) << "the kinds are 1 to 6";
  }
}

TEST_F(StateTest, UnknownStatesCanBeNeitherAddedNorRemoved) {
  constexpr int16_t kUnknownState = -1;
  EXPECT_FALSE(addState(kUnknownState));
  EXPECT_FALSE(removeState(kUnknownState));
}

TEST_F(StateTest, AStateEndsWhenTheHeroWhoCausedItIsDeleted) {
  EXPECT_TRUE(addState(1, enemy_));
  deleteObject(enemy_->uid, EType::Hero);
  EXPECT_EQ(countStates(), 0u);
}

TEST_F(StateTest, AResetRemovesAllStates) {
  addState(1);
  hero_->GetMyState().ReInit(hero_);
  EXPECT_EQ(countStates(), 0u);
}

}  // namespace
}  // namespace Halvorn::Data
