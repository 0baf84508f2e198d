#include <limits>

#include "Classes/NetWork/GameNetManager.h"
#include "tests/model/Fixture.h"
#include "tests/support/AnalyticsRecorder.h"

namespace Halvorn::Data {
namespace {

constexpr uint64_t kUid = 77, kOtherUid = 78;  // unique ids of heroes

class HeroTest : public ModelTest {
 protected:
  static constexpr uint16_t kInnateSkill = 0;  // slot of the skill that a hero can't give away
};

// --- Properties and levels ---

TEST_F(HeroTest, PropertiesGrowWithTheLevel) {
  constexpr double kHighAttack = 7 * kStrength, kHighAttackPerLevel = 7 * kStrengthPerLevel;  // in the configuration
  CHero* hero = addHero(kLeadHero, kUid);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], kStrength);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_NOMINAL_HIGH_ATTACK], kHighAttack);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_LIFE], 0) << "the configuration gives the hero no life";

  constexpr int kLevelsGained = 10;
  hero->SetLevel(1 + kLevelsGained);
  hero->InitBattle();
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], kStrength + kLevelsGained * kStrengthPerLevel);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_NOMINAL_HIGH_ATTACK], kHighAttack + kLevelsGained * kHighAttackPerLevel);
}

TEST_F(HeroTest, PropertiesThatDoNotGrowHaveNoBaseValueAndNoGrowth) {
  constexpr size_t kFirstWithoutGrowth = kGrowingProperties, kUnknownProperty = 1000;
  const CHero* hero = addHero(kLeadHero, kUid);
  EXPECT_EQ(hero->GetBasePropValue(kFirstWithoutGrowth), 0);
  EXPECT_EQ(hero->GetModifyPropValue(kUnknownProperty), 0);
}

TEST_F(HeroTest, TenLifeOrEnergyCountAsOnePointOfCombatPower) {
  CHero* hero = addHero(kLeadHero, kUid);
  constexpr int kValue = 10;
  constexpr int kLifeAndEnergy = kValue / 10 + kValue / 10;
  constexpr int kOtherProperties = 13;  // properties that count in full
  hero->properties.fill(kValue);
  EXPECT_EQ(hero->GetHeroZhanLi(), kOtherProperties * kValue + kLifeAndEnergy);
}

// The server can send any number as a property.
TEST_F(HeroTest, CombatPowerIsAValidNumberForAnyProperties) {
  CHero* hero = addHero(kLeadHero, kUid);
  hero->properties[PROPERTY_STRENGTH] = std::numeric_limits<float>::quiet_NaN();
  EXPECT_EQ(hero->GetHeroZhanLi(), 0);
  hero->properties[PROPERTY_STRENGTH] = std::numeric_limits<float>::infinity();
  EXPECT_EQ(hero->GetHeroZhanLi(), std::numeric_limits<int32_t>::max());
}

TEST_F(HeroTest, ExperienceRaisesTheLevelUpToTheHighest) {
  constexpr int kLevelsGained = 2, kRemaining = 50, kGained = kLevelsGained * kExperiencePerLevel + kRemaining;
  constexpr int kPotentialPerLevel = 3;
  CHero* hero = addHero(kLeadHero, kUid);
  hero->LevelUp(kGained);
  EXPECT_EQ(hero->GetLevel(), 1 + kLevelsGained);
  EXPECT_EQ(hero->experience, uint32_t{kRemaining});
  EXPECT_EQ(hero->getAllExp(), uint64_t{kGained});
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], kStrength + kLevelsGained * kStrengthPerLevel);
  EXPECT_EQ(hero->potential, kLevelsGained * kPotentialPerLevel);

  hero->LevelUp(UINT32_MAX);
  EXPECT_EQ(hero->GetLevel(), kHighestHeroLevel);
  const uint32_t surplus = hero->experience;
  hero->LevelUp(kExperiencePerLevel);
  EXPECT_EQ(hero->experience, surplus) << "a hero of the highest level gains no experience";
}

// Only the properties in CHero::kTrainedProperties have a training value. An index in this list also identifies it.
TEST_F(HeroTest, TrainingValuesRaiseTheirProperties) {
  constexpr size_t kHittingIndex = 0, kAttackIndex = 2, kMissingIndex = 4;
  constexpr uint16_t kHittingTraining = 7, kAttackTraining = 5;
  CHero* hero = addHero(kLeadHero, kUid);
  hero->SetHeroMatureValueByProp(kAttackTraining, PROPERTY_HIGH_ATTACK);
  hero->SetHeroMatureValueByIndex(kHittingTraining, kHittingIndex);
  EXPECT_EQ(hero->GetHeroMatureValueByIndex(kAttackIndex), kAttackTraining);
  EXPECT_EQ(hero->GetHeroMatureValueByIndex(kMissingIndex), 0);

  constexpr uint16_t kUntrainedProperty = PROPERTY_NOMINAL_LOW_ATTACK;
  EXPECT_EQ(hero->GetHeroMatureValueByProp(kUntrainedProperty), kHittingTraining)
      << "for a property without a training value, the function returns the first one";

  constexpr double kHittingWithoutTraining = 5 * kStrength;  // in the configuration
  hero->InitBaseBattleValue();
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_HIGH_ATTACK], kAttackTraining) << "without training, it is 0";
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_NOMINAL_HITTING], kHittingWithoutTraining + kHittingTraining);
}

// The primordial spirit has levels and experience of its own.
TEST_F(HeroTest, ThePrimordialSpiritGivesBonusesForItsExperienceAndLevels) {
  constexpr int kNeededExperience = 3;  // column: experience that a spirit level needs
  load(tables().heroAptitude, {{{kNeededExperience, "10"}}, {{kNeededExperience, "20"}}, {{kNeededExperience, "30"}}});
  // Columns with bonuses: for each experience in the spirit levels 0 and 1, and for reaching the levels 1 and 2.
  enum { Hero, StrengthInLevel0, AgilityInLevel0, StrengthAtLevel1 = 5, StrengthInLevel1 = 9, StrengthAtLevel2 = 13 };
  load(tables().heroAptitudeDetail, {{{Hero, str(kLeadHero)},
                                      {StrengthInLevel0, hundredths(1.5)},
                                      {AgilityInLevel0, hundredths(2)},
                                      {StrengthAtLevel1, hundredths(7)},
                                      {StrengthInLevel1, hundredths(3)},
                                      {StrengthAtLevel2, hundredths(99)}}});

  CHero* hero = addHero(kLeadHero, kUid);
  hero->spiritLevel = 0;
  hero->spiritExperience = 3;
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType(), (CHero::SpiritBonus{4, 3 * 2, 0, 0})) << "3 * 1.5 is rounded down";

  hero->spiritLevel = 1;
  constexpr int kStrengthOfLevel0 = 15;         // 10 * 1.5
  constexpr int kStrengthOfLevel1 = 7 + 3 * 3;  // for reaching the level, and for the experience in it
  constexpr int kSpiritStrength = kStrengthOfLevel0 + kStrengthOfLevel1, kSpiritAgility = 10 * 2;
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType(), (CHero::SpiritBonus{kSpiritStrength, kSpiritAgility, 0, 0}));
  hero->InitBaseBattleValue();
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], kStrength + kSpiritStrength);

  hero->spiritExperience = 30'000;
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType()[PROPERTY_STRENGTH], UINT16_MAX) << "the sum must not overflow";
  hero->spiritLevel = 200;
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType()[PROPERTY_AGILITY], kSpiritAgility)
      << "the table ends at spirit level 9";
}

TEST_F(HeroTest, RealmStarsStrengthenTheLineup) {
  constexpr int16_t kLeadSlot = 0, kOutsideLineup = -1;
  // The stars of the first realm add 2, 3 and 99 to a property. The columns with the number of this property are left
  // out, because strength has the number 0.
  enum { PlayerLevel = 1, FirstStar = 6, SecondStar = 19, ThirdStar = 32 };
  load(tables().heroJinjieData,
       {{{PlayerLevel, "1"}, {FirstStar, hundredths(2)}, {SecondStar, hundredths(3)}, {ThirdStar, hundredths(99)}}});
  g_player.SetLevel(1);
  g_player.starLevels[kLeadSlot] = 2;  // the player has bought the first two stars
  CHero* hero = addHero(kLeadHero, kUid, kLeadSlot);

  const float before = hero->properties[PROPERTY_STRENGTH];
  hero->SetHeroBattlePropValue(kLeadSlot, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], before + 2 + 3);

  hero->SetHeroBattlePropValue(kLeadSlot, CHero::kSubtract);
  hero->SetHeroBattlePropValue(kOutsideLineup, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], before) << "a hero outside the lineup has no bonus";
}

// --- Equipment and skills ---

// Two heroes of the lineup, and two hats that nobody wears.
class EquipmentTest : public HeroTest {
 protected:
  static constexpr uint8_t kHatSlot = 5;

  void SetUp() override {
    HeroTest::SetUp();
    lead_ = addHero(kLeadHero, kUid, 0);
    partner_ = addHero(kPartner, kOtherUid, 1);
    hat_ = g_player.Put(CEquip::CreateEquip(pieceId(kHatSlot, 3), 1));
    otherHat_ = g_player.Put(CEquip::CreateEquip(pieceId(kHatSlot, 1), 2));
  }

  CHero *lead_ = nullptr, *partner_ = nullptr;
  CEquip *hat_ = nullptr, *otherHat_ = nullptr;
};

TEST_F(EquipmentTest, OnlyOneHeroWearsAPiece) {
  lead_->PutOn(*hat_);
  EXPECT_EQ(lead_->GetEquip(kHatSlot), hat_);
  EXPECT_EQ(hat_->GetOwner(), lead_);
  EXPECT_EQ(hat_->position, kHatSlot);
  EXPECT_EQ(lead_->GetEquipSuitNum(3), 1) << "pieces of quality 3 belong to set 3";

  partner_->PutOn(*hat_);
  EXPECT_EQ(lead_->GetEquip(kHatSlot), nullptr) << "the partner has taken the hat";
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

  lead_->PutOn(*hat_);
  g_player.DestoryAssignItem(hat_->uid, EType::Equip);
  EXPECT_EQ(lead_->GetEquip(kHatSlot), nullptr) << "a hero can't wear a sold piece";
}

// Each piece has two keys for sorting in descending order. One puts the best pieces first, the other the worst ones.
TEST_F(EquipmentTest, WornPiecesAreSortedBeforeOthers) {
  constexpr int kPoints = 3 * 1000 + 12;  // for quality 3 and 12 enhancements
  constexpr int kBestFirst = 1000 + kPoints, kWorstFirst = 9900 - kPoints;
  constexpr int kWorn = 15000;  // added to both keys of worn pieces
  hat_->enhanceLevel = 12;
  hat_->ResetSortValue();
  EXPECT_EQ(hat_->GetSortValue(), kBestFirst);
  EXPECT_EQ(hat_->GetReverseSortValue(), kWorstFirst);

  lead_->PutOn(*hat_);
  EXPECT_EQ(hat_->GetSortValue(), kWorn + kBestFirst);
  EXPECT_EQ(hat_->GetReverseSortValue(), kWorn + kWorstFirst);
  lead_->PutOn(*otherHat_);
  EXPECT_EQ(hat_->GetSortValue(), kBestFirst) << "the other hat has replaced this one";
}

// A hero has one set of skills for battles against monsters, and one for duels.
TEST_F(HeroTest, ASkillBelongsToOneHeroButCanBeInBothOfHisSets) {
  constexpr int kSlot = 2, kDuelSlot = 4;
  CHero* lead = addHero(kLeadHero, kUid, 0);
  CHero* partner = addHero(kPartner, kOtherUid, 1);
  CSkill* skill = g_player.Put(CSkill::CreateSkill(kSkill, 1));
  lead->SetNewSkillInfo(kSlot, skill);
  lead->SetNewPVPSkillInfo(kDuelSlot, skill);
  EXPECT_EQ(lead->getSkillId(kSlot), kSkill);
  EXPECT_EQ(lead->getPVPSkillId(kDuelSlot), kSkill);

  lead->SetNewPVPSkillInfo(kDuelSlot, nullptr);
  EXPECT_EQ(skill->GetOwner(), lead) << "the skill is still in the other set";
  EXPECT_EQ(skill->position, kSlot);
  lead->SetNewSkillInfo(kSlot, nullptr);
  EXPECT_EQ(skill->GetOwner(), nullptr);
  EXPECT_EQ(skill->position, -1);

  lead->SetNewSkillInfo(kSlot, skill);
  partner->SetNewSkillInfo(kInnateSkill, skill);
  EXPECT_EQ(lead->GetSkill(kSlot), nullptr) << "the partner has taken the skill";
}

TEST_F(HeroTest, AHeroIsDeletedWithHisInnateSkill) {
  constexpr uint64_t kSkillUid = 1;
  CHero* hero = addHero(kPartner, kUid);
  hero->SetNewSkillInfo(kInnateSkill, g_player.Put(CSkill::CreateSkill(kSkill, kSkillUid)));
  EXPECT_TRUE(g_player.DestoryAssignItem(hero->uid, EType::Hero));
  EXPECT_EQ(g_player.GetSkill(kSkillUid), nullptr);
}

TEST_F(HeroTest, AHeroCanGiveAwayEverythingButHisInnateSkill) {
  constexpr uint16_t kSkills[] = {100, 101, 102};  // the hero's skills, by slot
  constexpr int kDuelSlot = 4, kFirstPiece = 1, kLastPiece = CHero::kEquipSlots;
  CHero* former = addHero(kLeadHero, kUid);
  CHero* next = addHero(kPartner, kOtherUid);
  for (uint16_t slot = 0; slot < 3; slot++) {
    former->SetNewSkillInfo(slot, g_player.Put(CSkill::CreateSkill(kSkills[slot], 1 + slot)));
  }
  former->SetNewPVPSkillInfo(kDuelSlot, former->GetSkill(1));
  for (const int slot : {kFirstPiece, kLastPiece}) {
    former->PutOn(*g_player.Put(CEquip::CreateEquip(pieceId(slot, 1), slot)));
  }

  former->SetEquipAndSkillToOthers(*next);
  EXPECT_EQ(former->getSkillId(kInnateSkill), kSkills[kInnateSkill]);
  EXPECT_EQ(former->getSkillId(1), 0);
  EXPECT_EQ(next->getSkillId(2), kSkills[2]);
  EXPECT_EQ(next->getPVPSkillId(kDuelSlot), kSkills[1]);

  EXPECT_EQ(former->GetEquip(kLastPiece), nullptr);
  EXPECT_EQ(next->GetEquip(kLastPiece)->GetOwner(), next);
}

TEST_F(HeroTest, GemsAddTheirBonus) {
  CHero* hero = addHero(kLeadHero, kUid);
  CEquip* piece = g_player.Put(CEquip::CreateEquip(pieceId(1, 1), 1));
  constexpr uint16_t kEmpty = 0, kAlsoEmpty = 0xFFFF, kUnknownItem = 499;
  piece->gems = {kGem, kEmpty, kAlsoEmpty, kUnknownItem, kEmpty, kGem};

  constexpr double kWithoutGems = 3 * kStrength;  // in the configuration
  hero->ApplyEquipNestedMod(*piece, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_INTELLIGENCE], kWithoutGems + 2 * kGemBonus);
  hero->ApplyEquipNestedMod(*piece, CHero::kSubtract);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_INTELLIGENCE], kWithoutGems);
}

TEST_F(HeroTest, TheScoreOfAPieceCountsItsPropertiesAndStats) {
  constexpr uint16_t kSword = 1, kArmour = 2;
  // Returns a piece whose main properties are 40 and 21. Each enhancement adds 10 percent of them to the score.
  const auto row = [](uint16_t id, EHeroProperty firstProperty) -> Row {
    using namespace EquipColumn;
    const std::string property = str(firstProperty), growth = hundredths(10);
    return {{Id, str(id)},      {Slot, "1"},         {Quality, "1"},       {FirstProperty, property},
            {FirstValue, "40"}, {SecondValue, "21"}, {ScoreGrowth, growth}};
  };
  load(tables().equipBaseDataList, {row(kSword, PROPERTY_STAMINA), row(kArmour, PROPERTY_LIFE)});
  const auto scoreWith5Enhancements = [](uint16_t id) {
    auto piece = CEquip::CreateEquip(id, 1, {1, 2, 3, 4});
    piece->enhanceLevel = 5;
    return piece->GetScore();
  };
  constexpr int kStats = 2 * (1 + 2 + 3 + 4);  // stats count twice
  EXPECT_EQ(scoreWith5Enhancements(kSword), kStats + 91) << "(40 + 21) * 1.5 is 91.5, which is rounded down";
  EXPECT_EQ(scoreWith5Enhancements(kArmour), kStats + 9)
      << "ten life count as one point: 4 + 2.1 is rounded down to 6, and 6 * 1.5 is 9";
}

TEST_F(HeroTest, ExtraPropertiesHaveTheLimitsOfThePiecesQuality) {
  constexpr uint8_t kProperty = 5, kOtherProperty = 6;
  constexpr int kNoLimit = 0, kLimit = 120;
  // Only the quality 2 has limits. If the row has two limits for a property, the last one counts.
  enum { Quality, FirstProperty, FirstLimit, SecondProperty, SecondLimit, ThirdProperty, ThirdLimit };
  load(tables().equipExtPropBaseDataList, {{{Quality, "2"},
                                            {FirstProperty, str(kProperty)},
                                            {FirstLimit, "100"},
                                            {SecondProperty, str(kOtherProperty)},
                                            {SecondLimit, "60"},
                                            {ThirdProperty, str(kProperty)},
                                            {ThirdLimit, str(kLimit)}}});
  for (const auto& [quality, highestValue] : {std::pair(1, kNoLimit), {2, kLimit}, {3, kNoLimit}}) {
    auto piece = CEquip::CreateEquip(pieceId(1, quality), 1);
    constexpr size_t kSlot = 1, kMissingSlot = 6;
    piece->SetExtPropInfo(kSlot, kProperty, 33);
    piece->SetExtPropInfo(kMissingSlot, kProperty, 99);  // has no effect

    EXPECT_EQ(piece->GetExtPropValueByIndex(kProperty), 33);
    EXPECT_EQ(piece->GetExtPropValueByIndex(kOtherProperty), 0) << "the piece doesn't have this property";
    EXPECT_EQ(piece->GetExtProps()[kSlot].highestValue, highestValue) << "quality " << quality;
  }
}

// An affinity is a hero's bonus for wearing a piece of a certain combination.
TEST_F(HeroTest, AnAffinityAddsAPartOfThePiecesValue) {
  constexpr uint16_t kPiece = pieceId(1, 1);
  load(tables().equipBaseDataList, {{{EquipColumn::Id, str(kPiece)},
                                     {EquipColumn::Slot, "1"},
                                     {EquipColumn::Energy, hundredths(20)},
                                     {EquipColumn::EnergyGrowth, hundredths(2)}}});
  // Two combinations include the piece. Only the first one counts: it adds 50 percent of the piece's energy.
  enum { Hero, Piece = 3, Property = 6, Percent, NextPiece = 9, NextProperty = 14, NextPercent };
  load(tables().heroEquipInfoData, {{{Hero, str(kLeadHero)},
                                     {Piece, str(kPiece)},
                                     {Property, str(PROPERTY_ENERGY)},
                                     {Percent, "50"},
                                     {NextPiece, str(kPiece)},
                                     {NextProperty, str(PROPERTY_LOW_ATTACK)},
                                     {NextPercent, "50"}}});

  CHero* hero = addHero(kLeadHero, kUid);
  CEquip* piece = g_player.Put(CEquip::CreateEquip(kPiece, 1));
  piece->enhanceLevel = 5;
  constexpr int kEnergyOfPiece = 20 + 5 * 2;
  const float before = hero->properties[PROPERTY_ENERGY];

  EXPECT_FALSE(hero->HeroEquipGattai(*piece, CHero::kAdd)) << "the hero doesn't wear the piece";
  hero->PutOn(*piece);
  EXPECT_TRUE(hero->HeroEquipGattai(*piece, CHero::kAdd));
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_ENERGY] - before, kEnergyOfPiece / 2);

  const std::string unknownProperty = str(kHeroProperties);
  load(tables().heroEquipInfoData, {{{Hero, str(kLeadHero)}, {Piece, str(kPiece)}, {Property, unknownProperty}}});
  EXPECT_FALSE(hero->HeroEquipGattai(*piece, CHero::kAdd)) << "an unknown property can't rise";
}

// A breakthrough replaces a hero by the hero of the next quality.
TEST_F(HeroTest, ABreakthroughKeepsLevelSlotsAndEquipment) {
  constexpr uint16_t kNextHero = 4;
  constexpr int16_t kLineupSlot = 2;
  using namespace HeroColumn;
  load(tables().heroBaseDataList, {{{Id, str(kLeadHero)}, {Skill, "1"}, {NextHero, str(kNextHero)}},
                                   {{Id, str(kNextHero)}, {Quality, "5"}, {Skill, "1"}}});

  CHero* hero = addHero(kLeadHero, kUid);
  hero->position = kLineupSlot;
  hero->SetLevel(30);
  const int16_t bagSlot = hero->bagSlot;
  CEquip* piece = g_player.Put(CEquip::CreateEquip(pieceId(1, 1), 1));
  hero->PutOn(*piece);

  constexpr uint64_t kSkillUid = 500, kOtherSkillUid = 501;  // unique ids of the new heroes' innate skills
  CHero* next = g_player.BreakThrough(*hero, kOtherUid, kSkillUid);
  ASSERT_TRUE(next);
  EXPECT_FALSE(g_player.GetHero(kUid));
  EXPECT_EQ(next->GetID(), kNextHero);
  EXPECT_EQ(next->GetLevel(), 30);
  EXPECT_EQ(next->position, kLineupSlot);
  EXPECT_EQ(next->bagSlot, bagSlot);
  EXPECT_EQ(g_player.GetHeroFromDisplayList(kLineupSlot), next);
  EXPECT_EQ(piece->GetOwner(), next);

  constexpr uint64_t kUnusedUid = 79;
  EXPECT_FALSE(g_player.BreakThrough(*next, kUnusedUid, kOtherSkillUid)) << "this hero has no next quality";
}

// --- Requests and states ---

TEST_F(HeroTest, OnlySentRequestsAreReportedToAnalytics) {
  constexpr uint8_t kNormal = 1, kAdvanced = 2, kPlatinum = 3;  // kinds of training
  AnalyticsRecorder recorder;
  g_player.name = "Li";
  const CHero* hero = addHero(kLeadHero, kUid);
  EXPECT_FALSE(hero->Send_NGS_Hero_Mature(kAdvanced)) << "there is no network";
  EXPECT_TRUE(recorder.lines.empty());

  Net::NetTcpUnit unit;  // accepts requests, although it isn't connected
  GameNet::CGameNetManager manager;
  manager.SetTcpUnit(&unit);
  GameNet::g_GameNetManager = &manager;
  EXPECT_TRUE(hero->Send_NGS_Hero_Mature(kNormal));
  EXPECT_TRUE(hero->Send_NGS_Hero_Mature(kPlatinum));
  EXPECT_TRUE(hero->Send_NGS_Hero_MaureEnure());

  GameNet::HeroEvolutionData evolution{.consumed = {}, .heroUid = kUid, .step = 1};
  for (uint64_t pileUid = 0; pileUid < 300; pileUid++) {
    evolution.consumed[pileUid] = 1;
  }
  EXPECT_TRUE(CHero::Send_NGS_Hero_Evolution(evolution)) << "the request contains only the first 255 piles";
  GameNet::g_GameNetManager = nullptr;

  // "times" is the kind of the training. Platinum training is also reported as a purchase for 60 ingots.
  const std::string normalTraining = "佣兵普通培养", platinumTraining = "佣兵白金培养", confirmation = "佣兵培养确认";
  EXPECT_EQ(recorder.lines,
            (std::vector<std::string>{normalTraining + " level=0 name=Li times=1",
                                      platinumTraining + " level=0 name=Li times=3", platinumTraining + " 1 x 60",
                                      confirmation + " level=0 name=Li"}));
}

// An enemy causes states of a hero. The configuration has the states 1 to 11, which have the kinds 1 to 6.
class StateTest : public HeroTest {
 protected:
  static constexpr int16_t kStateOfUnknownKind = 12;

  void SetUp() override {
    HeroTest::SetUp();
    std::vector<Row> rows;
    for (int id = 1; id <= 11; id++) {
      rows.push_back({{StateColumn::Id, str(id)}, {StateColumn::Kind, str(kindOf(id))}});
    }
    rows.push_back({{StateColumn::Id, str(kStateOfUnknownKind)}, {StateColumn::Kind, "99"}});
    load(tables().stateBaseData, rows);
    hero_ = addHero(kLeadHero, kUid);
    enemy_ = addHero(kPartner, kOtherUid);
    enemy_->heroCode = 5;  // identifies the enemy as the source of a state
  }

  static int kindOf(int stateId) { return 1 + stateId % 6; }
  bool addState(int16_t id) { return hero_->GetMyState().AddSpell(CState::ConstructState({id}), enemy_); }

  CHero *hero_ = nullptr, *enemy_ = nullptr;
};

TEST_F(StateTest, AHeroHasUpToTenStates) {
  CHeroState& states = hero_->GetMyState();
  EXPECT_FALSE(addState(-1)) << "this state is not in the table";
  EXPECT_FALSE(addState(kStateOfUnknownKind));

  for (int16_t id = 1; id <= 10; id++) {
    EXPECT_TRUE(addState(id));
  }
  EXPECT_FALSE(addState(11)) << "the hero has ten states already";

  EXPECT_TRUE(states.DelSpellByID(3));
  EXPECT_EQ(states.GetSpellByID(3), nullptr);
  EXPECT_TRUE(addState(11)) << "there is room again";

  states.ReInit(hero_);
  EXPECT_EQ(states.GetSpellCount(), 0u);
}

TEST_F(StateTest, StatesAreFoundByIdOrBySourceAndKind) {
  CHeroState& states = hero_->GetMyState();
  for (int16_t id = 1; id <= 10; id++) {
    addState(id);
  }
  EXPECT_EQ(states.GetSpellByID(3)->GetBaseID(), 3);
  EXPECT_EQ(states.GetASpell(enemy_, kindOf(1))->GetBaseID(), 1) << "state 7 has the same kind, but came later";
  for (const int invalidKind : {0, 7}) {
    EXPECT_EQ(states.GetASpell(enemy_, invalidKind), nullptr);
  }
  constexpr uint16_t kUnknownState = 400;
  EXPECT_FALSE(states.DelSpellByID(kUnknownState)) << "the hero doesn't have this state";
}

TEST_F(StateTest, AStateEndsWhenTheHeroWhoCausedItIsDeleted) {
  EXPECT_TRUE(addState(1));
  g_player.DestoryAssignItem(enemy_->uid, EType::Hero);
  EXPECT_EQ(hero_->GetMyState().GetSpellCount(), 0u);
}

}  // namespace
}  // namespace Halvorn::Data
