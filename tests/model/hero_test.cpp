#include <cmath>
#include <limits>

#include "Classes/NetWork/GameNetManager.h"
#include "tests/model/Fixture.h"
#include "tests/support/AnalyticsRecorder.h"

namespace Halvorn::Data {
namespace {

// The player has two heroes: the lead hero, and a partner.
class HeroTest : public ModelTest {
 protected:
  static constexpr uint16_t kInnateSlot = 0;  // slot of the skill that a hero can't give away
  static constexpr int16_t kLineupSlot = 0, kOutsideLineup = -1;

  void SetUp() override {
    ModelTest::SetUp();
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
  static void applyRealmStars(CHero& hero, int16_t slot, bool add) { hero.SetHeroBattlePropValue(slot, add); }

  // Returns the hero of the next quality, or null if there is none.
  CHero* breakThrough(CHero& hero) {
    const uint64_t nextUid = newUid(), skillUid = newUid();  // unique ids of the next hero and of his innate skill
    return g_player.BreakThrough(hero, nextUid, skillUid);
  }

  // Returns the highest value of an extra property on pieces of this quality.
  int limitOfExtraProperty(uint8_t property, int quality) {
    CEquip* piece = addPiece({.quality = quality});
    piece->SetExtPropInfo(0, property, 33);
    return piece->GetExtProps()[0].highestValue;
  }

  // Gives the lead hero affinities for a piece: each adds this percentage of the piece's value to his own one.
  void loadAffinities(const CEquip& piece, int property, const std::vector<int>& percentages) {
    std::vector<int> cells = {kLeadHero};
    for (const int percentage : percentages) {
      // An affinity has cells for five pieces, the property, the percentage and a text.
      cells.insert(cells.end(), {piece.GetID(), 0, 0, 0, 0, property, percentage, 0});
    }
    load(tables().heroEquipInfoData, {rowOf(cells)});
  }
  bool addAffinity(const CEquip& piece) { return hero_->HeroEquipGattai(piece, CHero::kAdd); }

  static constexpr uint8_t kNormalTraining = 1, kPlatinumTraining = 3;
  bool requestTraining(uint8_t kind) { return hero_->Send_NGS_Hero_Mature(kind); }
  bool confirmTraining() { return hero_->Send_NGS_Hero_MaureEnure(); }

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

TEST_F(HeroTest, TenLifeOrEnergyCountAsOnePointOfCombatPower) {
  constexpr int kValue = 10;
  constexpr int kLifeAndEnergy = kValue / 10 + kValue / 10;
  constexpr int kOtherProperties = 13;  // properties that count in full
  hero_->properties.fill(kValue);
  EXPECT_EQ(hero_->GetHeroZhanLi(), kOtherProperties * kValue + kLifeAndEnergy);
}

// The server can send any number as a property.
TEST_F(HeroTest, CombatPowerIsAValidNumberForAnyProperties) {
  hero_->properties[PROPERTY_STRENGTH] = std::numeric_limits<float>::quiet_NaN();
  EXPECT_EQ(hero_->GetHeroZhanLi(), 0);
  hero_->properties[PROPERTY_STRENGTH] = std::numeric_limits<float>::infinity();
  EXPECT_EQ(hero_->GetHeroZhanLi(), std::numeric_limits<int32_t>::max());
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

TEST_F(HeroTest, NoExperienceRaisesAHeroAboveHisHighestLevel) {
  hero_->LevelUp(UINT32_MAX);
  EXPECT_EQ(hero_->GetLevel(), kHighestHeroLevel);
}

TEST_F(HeroTest, AHeroOfTheHighestLevelGainsNoExperience) {
  hero_->SetLevel(kHighestHeroLevel);
  hero_->LevelUp(kExperiencePerLevel);
  EXPECT_EQ(hero_->experience, 0u);
}

// Some properties have a training value, which is added to them.
TEST_F(HeroTest, TrainingValuesRaiseTheirProperties) {
  constexpr uint16_t kAttackTraining = 5, kHittingTraining = 7;
  const auto untrained = hero_->properties;
  hero_->SetHeroMatureValueByProp(kAttackTraining, PROPERTY_HIGH_ATTACK);
  hero_->SetHeroMatureValueByProp(kHittingTraining, PROPERTY_NOMINAL_HITTING);
  hero_->InitBaseBattleValue();  // computes the properties
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_HIGH_ATTACK], untrained[PROPERTY_HIGH_ATTACK] + kAttackTraining);
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_NOMINAL_HITTING], untrained[PROPERTY_NOMINAL_HITTING] + kHittingTraining);
}

TEST_F(HeroTest, ATrainingValueIsFoundByItsPropertyOrItsIndex) {
  constexpr uint16_t kTraining = 5;
  constexpr size_t kIndex = 2, kMissingIndex = CHero::kTrainedProperties.size();
  hero_->SetHeroMatureValueByIndex(kTraining, kIndex);
  EXPECT_EQ(hero_->GetHeroMatureValueByIndex(kIndex), kTraining);
  EXPECT_EQ(hero_->GetHeroMatureValueByProp(CHero::kTrainedProperties[kIndex]), kTraining);
  EXPECT_EQ(hero_->GetHeroMatureValueByIndex(kMissingIndex), 0);
}

TEST_F(HeroTest, APropertyWithoutATrainingValueUsesTheFirstOne) {
  constexpr uint16_t kFirstValue = 7;
  hero_->SetHeroMatureValueByIndex(kFirstValue, 0);
  EXPECT_EQ(hero_->GetHeroMatureValueByProp(PROPERTY_STRENGTH), kFirstValue);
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

TEST_F(SpiritTest, LevelsThatTheConfigurationLacksGiveNoBonus) {
  hero_->spiritLevel = 3;  // the spirit has passed the levels 0 to 2, and the configuration has no others
  const int highestBonus = strengthFromSpirit();
  hero_->spiritLevel = 200;
  EXPECT_EQ(strengthFromSpirit(), highestBonus);
}

TEST_F(HeroTest, RealmStarsStrengthenOnlyTheLineup) {
  buyRealmStars(2, 3);  // strength that each star adds
  const float before = hero_->properties[PROPERTY_STRENGTH];
  applyRealmStars(*hero_, kOutsideLineup, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_STRENGTH], before);
  applyRealmStars(*hero_, kLineupSlot, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_STRENGTH], before + 2 + 3);
  applyRealmStars(*hero_, kLineupSlot, CHero::kSubtract);
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_STRENGTH], before);
}

// --- Equipment and skills ---

// There are also two hats, which nobody wears.
class EquipmentTest : public HeroTest {
 protected:
  static constexpr uint8_t kHatSlot = 5;

  void SetUp() override {
    HeroTest::SetUp();
    hat_ = addPiece({.slot = kHatSlot, .quality = 3});
    otherHat_ = addPiece({.slot = kHatSlot, .quality = 1});
  }

  CEquip *hat_ = nullptr, *otherHat_ = nullptr;
};

TEST_F(EquipmentTest, AHeroWearsAPieceInItsSlot) {
  hero_->PutOn(*hat_);
  EXPECT_EQ(hero_->GetEquip(kHatSlot), hat_);
  EXPECT_EQ(hat_->GetOwner(), hero_);
  EXPECT_EQ(hat_->position, kHatSlot);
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

TEST_F(EquipmentTest, ANewPieceReplacesTheFormerOneInItsSlot) {
  partner_->PutOn(*hat_);
  partner_->PutOn(*otherHat_);
  EXPECT_EQ(partner_->GetEquip(kHatSlot), otherHat_);
  EXPECT_EQ(hat_->GetOwner(), nullptr);
  EXPECT_EQ(hat_->position, -1);
}

TEST_F(EquipmentTest, HeroesAndTheirEquipmentAreSoldSeparately) {
  partner_->PutOn(*otherHat_);
  g_player.DestoryAssignItem(partner_->uid, EType::Hero);
  EXPECT_EQ(otherHat_->GetOwner(), nullptr) << "a sold hero leaves his equipment to the player";

  hero_->PutOn(*hat_);
  g_player.DestoryAssignItem(hat_->uid, EType::Equip);
  EXPECT_EQ(hero_->GetEquip(kHatSlot), nullptr) << "a hero can't wear a sold piece";
}

// Pieces are sorted in descending order of a key. One key puts the best pieces first, the other one the worst pieces.
TEST_F(HeroTest, QualityAndEnhancementDecideTheSortKeysOfAPiece) {
  constexpr int kQuality = 3, kEnhancements = 12;
  constexpr int kPoints = 1000 * kQuality + kEnhancements;  // the quality counts more
  constexpr int kLowestKey = 1000, kHighestKey = 9900;
  CEquip* piece = addPiece({.quality = kQuality});
  piece->enhanceLevel = kEnhancements;
  piece->ResetSortValue();  // computes both keys
  const int bestFirstKey = piece->GetSortValue(), worstFirstKey = piece->GetReverseSortValue();
  EXPECT_EQ(bestFirstKey, kLowestKey + kPoints);
  EXPECT_EQ(worstFirstKey, kHighestKey - kPoints);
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
  EXPECT_TRUE(g_player.DestoryAssignItem(hero_->uid, EType::Hero));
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
  CEquip *sword = addPiece({.slot = 1}), *lastPiece = addPiece({.slot = CHero::kEquipSlots});
  hero_->PutOn(*sword);
  hero_->PutOn(*lastPiece);
  hero_->SetEquipAndSkillToOthers(*partner_);
  EXPECT_EQ(sword->GetOwner(), partner_);
  EXPECT_EQ(lastPiece->GetOwner(), partner_);
  EXPECT_EQ(hero_->GetEquip(CHero::kEquipSlots), nullptr);
}

TEST_F(HeroTest, GemsOfAPieceAddTheirBonus) {
  constexpr uint16_t kEmpty = 0, kAlsoEmpty = 0xFFFF, kUnknownItem = 499;
  CEquip* piece = addPiece({});
  piece->gems = {kIntelligenceGem, kEmpty, kAlsoEmpty, kUnknownItem, kEmpty, kIntelligenceGem};

  const float withoutGems = hero_->properties[PROPERTY_INTELLIGENCE];
  hero_->ApplyEquipNestedMod(*piece, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_INTELLIGENCE], withoutGems + 2 * kIntelligencePerGem);
  hero_->ApplyEquipNestedMod(*piece, CHero::kSubtract);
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

TEST_F(HeroTest, TheQualityOfAPieceLimitsItsExtraProperties) {
  constexpr int kProperty = 5, kNoLimit = 0, kReplacedLimit = 100, kLimitForQuality2 = 120;
  // If a property has two limits, the last one counts.
  load(tables().equipExtPropBaseDataList, {rowOf({2, kProperty, kReplacedLimit, kProperty, kLimitForQuality2})});
  EXPECT_EQ(limitOfExtraProperty(kProperty, 1), kNoLimit);
  EXPECT_EQ(limitOfExtraProperty(kProperty, 2), kLimitForQuality2);
  EXPECT_EQ(limitOfExtraProperty(kProperty, 3), kNoLimit);
}

TEST_F(HeroTest, APieceHasSixSlotsForExtraProperties) {
  constexpr uint8_t kProperty = 5, kOtherProperty = 6;
  constexpr int kLastSlot = 5, kMissingSlot = 6, kValue = 33;
  const auto valueOf = [](const CEquip* piece, uint8_t property) { return piece->GetExtPropValueByIndex(property); };
  CEquip* piece = addPiece({});
  piece->SetExtPropInfo(kLastSlot, kProperty, kValue);
  piece->SetExtPropInfo(kMissingSlot, kOtherProperty, kValue);
  EXPECT_EQ(valueOf(piece, kProperty), kValue);
  EXPECT_EQ(valueOf(piece, kOtherProperty), 0);
}

// An affinity is a hero's bonus for wearing a certain piece: a percentage of one of the piece's values.
TEST_F(HeroTest, TheFirstAffinityForAPieceRaisesTheWearersEnergy) {
  constexpr int kEnergyOfPiece = 20 + 5 * 2;  // with five enhancements
  CEquip* piece = addPiece({});
  piece->enhanceLevel = 5;
  loadAffinities(*piece, PROPERTY_ENERGY, {50, 100});  // percentages
  EXPECT_FALSE(addAffinity(*piece)) << "the hero doesn't wear the piece";

  hero_->PutOn(*piece);
  const float before = hero_->properties[PROPERTY_ENERGY];
  EXPECT_TRUE(addAffinity(*piece));
  EXPECT_FLOAT_EQ(hero_->properties[PROPERTY_ENERGY], before + kEnergyOfPiece / 2);
}

TEST_F(HeroTest, AnAffinityForAnUnknownPropertyHasNoEffect) {
  constexpr int kUnknownProperty = kHeroProperties;  // one more than the last property
  CEquip* piece = addPiece({});
  hero_->PutOn(*piece);
  loadAffinities(*piece, kUnknownProperty, {50});
  EXPECT_FALSE(addAffinity(*piece));
}

// A breakthrough replaces a hero by the hero of the next quality.
TEST_F(HeroTest, ABreakthroughKeepsLevelSlotsAndEquipment) {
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
  EXPECT_EQ(g_player.GetHeroFromDisplayList(kLineupSlot), next);
  EXPECT_EQ(piece->GetOwner(), next);
}

TEST_F(HeroTest, AHeroOfTheLastQualityHasNoBreakthrough) {
  CHero* heroOfLastQuality = addHero(kNextLeadHero);
  EXPECT_FALSE(breakThrough(*heroOfLastQuality));
}

// --- Requests and states ---

// Lets the game send requests, although there is no server.
class Network {
 public:
  Network() {
    manager_.SetTcpUnit(&unit_);
    GameNet::g_GameNetManager = &manager_;
  }
  ~Network() { GameNet::g_GameNetManager = nullptr; }

 private:
  Net::NetTcpUnit unit_;
  GameNet::CGameNetManager manager_;
};

TEST_F(HeroTest, RequestedTrainingsAreReportedToAnalytics) {
  const Network network;
  AnalyticsRecorder recorder;
  g_player.name = "Li";
  EXPECT_TRUE(requestTraining(kNormalTraining));
  EXPECT_TRUE(requestTraining(kPlatinumTraining));
  EXPECT_TRUE(confirmTraining());

  // "times" is the kind of the training. Platinum training is also reported as a purchase for 60 ingots.
  const std::string normal = "佣兵普通培养", platinum = "佣兵白金培养", confirmation = "佣兵培养确认";
  EXPECT_EQ(recorder.lines, (std::vector{normal + " level=0 name=Li times=1", platinum + " level=0 name=Li times=3",
                                         platinum + " 1 x 60", confirmation + " level=0 name=Li"}));
}

TEST_F(HeroTest, WithoutANetworkNoTrainingIsRequestedOrReported) {
  AnalyticsRecorder recorder;
  EXPECT_FALSE(requestTraining(kNormalTraining));
  EXPECT_TRUE(recorder.lines.empty());
}

TEST_F(HeroTest, AnEvolutionWithTooManyPilesOfMaterialsCanBeRequested) {
  constexpr uint64_t kPiles = 300;  // the request has room for 255
  const Network network;
  GameNet::HeroEvolutionData evolution{.heroUid = hero_->uid};
  for (uint64_t pileUid = 1; pileUid <= kPiles; pileUid++) {
    evolution.consumed[pileUid] = 1;
  }
  EXPECT_TRUE(CHero::Send_NGS_Hero_Evolution(evolution)) << "the last piles are left out";
}

// An enemy causes states of a hero, which the functions of the game call spells. The configuration has two states of
// each of the six kinds: the states 1 and 2 have the kind 1, and so on.
class StateTest : public HeroTest {
 protected:
  static constexpr int16_t kStateOfUnknownKind = 13;

  void SetUp() override {
    HeroTest::SetUp();
    constexpr int kId = 0, kKind = 3;  // columns
    std::vector<Row> rows;
    for (int id = 1; id <= kStateOfUnknownKind; id++) {
      rows.push_back({{kId, id}, {kKind, (id + 1) / 2}});
    }
    load(tables().stateBaseData, rows);
    enemy_ = addHero(kPartner);
    enemy_->heroCode = 5;  // identifies the enemy as the source of a state
  }

  bool addState(int16_t id) { return hero_->GetMyState().AddSpell(CState::ConstructState({id}), enemy_); }
  bool removeState(int16_t id) { return hero_->GetMyState().DelSpellByID(id); }
  size_t countStates() { return hero_->GetMyState().GetSpellCount(); }

  // These functions return the id of one of the hero's states, or 0 if he doesn't have it.
  int findState(int16_t id) { return idOf(hero_->GetMyState().GetSpellByID(id)); }
  int findStateFromEnemy(int kind) { return idOf(hero_->GetMyState().GetASpell(enemy_, kind)); }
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
  addState(3);
  EXPECT_EQ(findState(3), 3);
  removeState(3);
  EXPECT_EQ(findState(3), 0);
}

TEST_F(StateTest, TheFirstStateOfAKindThatAnEnemyHasCausedIsFound) {
  constexpr int kKind = 1;
  constexpr int16_t kState = 1, kLaterState = 2;  // both are of this kind
  addState(kState);
  addState(kLaterState);
  EXPECT_EQ(findStateFromEnemy(kKind), kState);
}

TEST_F(StateTest, NoStateHasAnInvalidKind) {
  for (const int invalidKind : {0, 7}) {
    EXPECT_EQ(findStateFromEnemy(invalidKind), 0) << "the kinds are 1 to 6";
  }
}

TEST_F(StateTest, UnknownStatesCanBeNeitherAddedNorRemoved) {
  constexpr int16_t kUnknownState = -1;
  EXPECT_FALSE(addState(kUnknownState));
  EXPECT_FALSE(addState(kStateOfUnknownKind));
  EXPECT_FALSE(removeState(kUnknownState));
}

TEST_F(StateTest, AStateEndsWhenTheHeroWhoCausedItIsDeleted) {
  EXPECT_TRUE(addState(1));
  g_player.DestoryAssignItem(enemy_->uid, EType::Hero);
  EXPECT_EQ(countStates(), 0u);
}

TEST_F(StateTest, AResetRemovesAllStates) {
  addState(1);
  hero_->GetMyState().ReInit(hero_);
  EXPECT_EQ(countStates(), 0u);
}

}  // namespace
}  // namespace Halvorn::Data
