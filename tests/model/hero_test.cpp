#include <limits>

#include "Classes/NetWork/GameNetManager.h"
#include "tests/model/Fixture.h"
#include "tests/support/AnalyticsRecorder.h"

namespace Halvorn::Data {
namespace {

constexpr uint64_t kUid = 77, kOtherUid = 78;  // unique ids of heroes

class HeroTest : public ModelTest {};

// --- Properties and levels ---

TEST_F(HeroTest, PropertiesGrowWithTheLevel) {
  CHero* hero = addHero(kLeadHero, kUid);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], 10);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_NOMINAL_HIGH_ATTACK], 70);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_LIFE], 0) << "the configuration gives the hero no life";

  constexpr int kLevelsGained = 10;
  hero->SetLevel(1 + kLevelsGained);
  hero->InitBattle();
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], 10 + kLevelsGained * 0.5f);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_NOMINAL_HIGH_ATTACK], 70 + kLevelsGained * 3.5f);

  constexpr size_t kUnknownProperty = 1000;
  EXPECT_EQ(hero->GetBasePropValue(kGrowingProperties), 0) << "only the properties before this one have a base value";
  EXPECT_EQ(hero->GetModifyPropValue(kUnknownProperty), 0);
}

TEST_F(HeroTest, CombatPowerCountsLifeAndEnergyInTens) {
  CHero* hero = addHero(kLeadHero, kUid);
  constexpr int kValue = 10;
  constexpr int kLifeAndEnergy = kValue / 10 + kValue / 10;
  constexpr int kOtherProperties = 13;  // properties that count in full
  hero->properties.fill(kValue);
  EXPECT_EQ(hero->GetHeroZhanLi(), kOtherProperties * kValue + kLifeAndEnergy);

  // The server can send any number as a property.
  hero->properties[PROPERTY_STRENGTH] = std::numeric_limits<float>::quiet_NaN();
  EXPECT_EQ(hero->GetHeroZhanLi(), 0);
  hero->properties[PROPERTY_STRENGTH] = std::numeric_limits<float>::infinity();
  EXPECT_EQ(hero->GetHeroZhanLi(), std::numeric_limits<int32_t>::max());
}

TEST_F(HeroTest, ExperienceRaisesTheLevelUpToTheHighest) {
  CHero* hero = addHero(kLeadHero, kUid);
  hero->LevelUp(250);
  constexpr int kLevelsGained = 2, kPotentialPerLevel = 3;
  EXPECT_EQ(hero->GetLevel(), 1 + kLevelsGained) << "each level needs 100 experience";
  EXPECT_EQ(hero->experience, 50u);
  EXPECT_EQ(hero->getAllExp(), 250u);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], 10 + kLevelsGained * 0.5f);
  EXPECT_EQ(hero->potential, kLevelsGained * kPotentialPerLevel);

  hero->LevelUp(UINT32_MAX);
  EXPECT_EQ(hero->GetLevel(), 50);
  const uint32_t surplus = hero->experience;
  hero->LevelUp(100);
  EXPECT_EQ(hero->experience, surplus) << "a hero of the highest level gains no experience";
}

TEST_F(HeroTest, TrainingValuesRaiseTheirProperties) {
  CHero* hero = addHero(kLeadHero, kUid);
  constexpr size_t kHittingIndex = 0, kAttackIndex = 2, kMissingIndex = 4;  // in CHero::kTrainedProperties
  constexpr uint16_t kHittingTraining = 7, kAttackTraining = 5;
  hero->SetHeroMatureValueByProp(kAttackTraining, PROPERTY_HIGH_ATTACK);
  hero->SetHeroMatureValueByIndex(kHittingTraining, kHittingIndex);
  EXPECT_EQ(hero->GetHeroMatureValueByIndex(kAttackIndex), kAttackTraining);
  EXPECT_EQ(hero->GetHeroMatureValueByIndex(kMissingIndex), 0);
  constexpr uint16_t kUntrainedProperty = PROPERTY_NOMINAL_LOW_ATTACK;
  EXPECT_EQ(hero->GetHeroMatureValueByProp(kUntrainedProperty), kHittingTraining)
      << "for a property without a training value, the function returns the first one";

  constexpr int kHittingWithoutTraining = 50;
  hero->InitBaseBattleValue();
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_HIGH_ATTACK], kAttackTraining);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_NOMINAL_HITTING], kHittingWithoutTraining + kHittingTraining);
}

TEST_F(HeroTest, ThePrimordialSpiritAddsToFourProperties) {
  constexpr int kSteps = 3;  // column: steps of a spirit level
  load(tables().heroAptitude, {{{kSteps, "10"}}, {{kSteps, "20"}}, {{kSteps, "30"}}});
  // Columns with bonuses in hundredths: for each step of the levels 0 and 1, and for reaching the levels 1 and 2.
  enum { Hero, StrengthPerStep0, AgilityPerStep0, StrengthAtLevel1 = 5, StrengthPerStep1 = 9, StrengthAtLevel2 = 13 };
  load(tables().heroAptitudeDetail, {{{Hero, str(kLeadHero)},
                                      {StrengthPerStep0, "150"},
                                      {AgilityPerStep0, "200"},
                                      {StrengthAtLevel1, "700"},
                                      {StrengthPerStep1, "300"},
                                      {StrengthAtLevel2, "9900"}}});

  CHero* hero = addHero(kLeadHero, kUid);
  hero->spiritLevel = 0;
  hero->spiritExperience = 3;  // steps done in the level
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType(), (CHero::SpiritBonus{4, 6, 0, 0})) << "1.5 * 3 is rounded down";
  hero->spiritLevel = 1;
  constexpr int kStrengthOfLevel0 = 15;         // ten steps of 1.5
  constexpr int kStrengthOfLevel1 = 7 + 3 * 3;  // for reaching the level, and for three steps
  constexpr int kStrength = kStrengthOfLevel0 + kStrengthOfLevel1;
  constexpr int kAgility = 10 * 2;
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType(), (CHero::SpiritBonus{kStrength, kAgility, 0, 0}));
  hero->InitBaseBattleValue();
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], 10 + kStrength);
  hero->spiritExperience = 30'000;
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType()[PROPERTY_STRENGTH], UINT16_MAX) << "the sum must not overflow";

  hero->spiritLevel = 200;
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType()[PROPERTY_AGILITY], kAgility) << "the table ends at spirit level 9";
}

TEST_F(HeroTest, RealmStarsStrengthenTheLineup) {
  constexpr int16_t kLeadSlot = 0, kOutsideLineup = -1;
  // The stars of the first realm give 2, 3 and 99 strength, in hundredths. The player has bought only two of them. The
  // columns with the number of the property are left out, because strength has the number 0.
  enum { PlayerLevel = 1, FirstStar = 6, SecondStar = 19, ThirdStar = 32 };
  load(tables().heroJinjieData, {{{PlayerLevel, "1"}, {FirstStar, "200"}, {SecondStar, "300"}, {ThirdStar, "9900"}}});
  g_player.SetLevel(1);
  g_player.starLevels[kLeadSlot] = 2;
  CHero* hero = addHero(kLeadHero, kUid, kLeadSlot);
  const float before = hero->properties[PROPERTY_STRENGTH];
  hero->SetHeroBattlePropValue(kLeadSlot, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], before + 2 + 3);
  hero->SetHeroBattlePropValue(kLeadSlot, CHero::kSubtract);
  hero->SetHeroBattlePropValue(kOutsideLineup, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_STRENGTH], before) << "a hero outside the lineup has no bonus";
}

// --- Equipment and skills ---

constexpr uint8_t kHatSlot = 5;

TEST_F(HeroTest, OnlyOneHeroWearsAPiece) {
  CHero* lead = addHero(kLeadHero, kUid, 0);
  CHero* partner = addHero(kPartner, kOtherUid, 1);
  CEquip* hat = g_player.Put(CEquip::CreateEquip(pieceId(kHatSlot, 3), 1));
  CEquip* otherHat = g_player.Put(CEquip::CreateEquip(pieceId(kHatSlot, 1), 2));

  lead->PutOn(*hat);
  EXPECT_EQ(lead->GetEquip(kHatSlot), hat);
  EXPECT_EQ(hat->GetOwner(), lead);
  EXPECT_EQ(hat->position, kHatSlot);
  EXPECT_EQ(lead->GetEquipSuitNum(3), 1) << "pieces of quality 3 belong to set 3";

  partner->PutOn(*hat);
  EXPECT_EQ(lead->GetEquip(kHatSlot), nullptr);
  partner->PutOn(*otherHat);
  EXPECT_EQ(partner->GetEquip(kHatSlot), otherHat);
  EXPECT_EQ(hat->GetOwner(), nullptr);
  EXPECT_EQ(hat->position, -1);

  g_player.DestoryAssignItem(partner->uid, EType::Hero);
  EXPECT_EQ(otherHat->GetOwner(), nullptr) << "a sold hero leaves his equipment to the player";
  lead->PutOn(*hat);
  g_player.DestoryAssignItem(hat->uid, EType::Equip);
  EXPECT_EQ(lead->GetEquip(kHatSlot), nullptr);
}

// Each piece has two keys for sorting in descending order. One puts the best pieces first, the other the worst ones.
TEST_F(HeroTest, WornPiecesAreSortedBeforeOthers) {
  CHero* hero = addHero(kLeadHero, kUid);
  CEquip* hat = g_player.Put(CEquip::CreateEquip(pieceId(kHatSlot, 3), 1));
  CEquip* otherHat = g_player.Put(CEquip::CreateEquip(pieceId(kHatSlot, 1), 2));
  hat->enhanceLevel = 12;
  hat->ResetSortValue();
  constexpr int kBestFirst = 4012, kWorstFirst = 6888;  // for a piece of quality 3 with 12 enhancements
  constexpr int kWorn = 15000;                          // added to both keys of worn pieces
  EXPECT_EQ(hat->GetSortValue(), kBestFirst);
  EXPECT_EQ(hat->GetReverseSortValue(), kWorstFirst);

  hero->PutOn(*hat);
  EXPECT_EQ(hat->GetSortValue(), kWorn + kBestFirst);
  EXPECT_EQ(hat->GetReverseSortValue(), kWorn + kWorstFirst);
  hero->PutOn(*otherHat);
  EXPECT_EQ(hat->GetSortValue(), kBestFirst) << "the other hat has replaced this one";
}

// A hero has one set of skills for battles against monsters, and one for duels.
TEST_F(HeroTest, ASkillBelongsToOneHeroButCanBeInBothOfHisSets) {
  CHero* lead = addHero(kLeadHero, kUid, 0);
  CHero* partner = addHero(kPartner, kOtherUid, 1);
  CSkill* skill = g_player.Put(CSkill::CreateSkill(kSkill, 1));
  lead->SetNewSkillInfo(2, skill);
  lead->SetNewPVPSkillInfo(4, skill);
  EXPECT_EQ(lead->getSkillId(2), kSkill);
  EXPECT_EQ(lead->getPVPSkillId(4), kSkill);

  lead->SetNewPVPSkillInfo(4, nullptr);
  EXPECT_EQ(skill->GetOwner(), lead) << "the skill is still in the other set";
  EXPECT_EQ(skill->position, 2);
  lead->SetNewSkillInfo(2, nullptr);
  EXPECT_EQ(skill->GetOwner(), nullptr);
  EXPECT_EQ(skill->position, -1);

  lead->SetNewSkillInfo(1, skill);
  partner->SetNewSkillInfo(0, skill);
  EXPECT_EQ(lead->GetSkill(1), nullptr);
  EXPECT_TRUE(g_player.DestoryAssignItem(partner->uid, EType::Hero));
  EXPECT_EQ(g_player.GetSkill(1), nullptr) << "a hero's innate skill, in slot 0, is deleted with him";
}

TEST_F(HeroTest, AHeroCanGiveAwayEverythingButHisInnateSkill) {
  CHero* former = addHero(kLeadHero, kUid);
  CHero* next = addHero(kPartner, kOtherUid);
  for (uint16_t slot = 0; slot < 3; slot++) {
    former->SetNewSkillInfo(slot, g_player.Put(CSkill::CreateSkill(100 + slot, 1 + slot)));
  }
  former->SetNewPVPSkillInfo(4, former->GetSkill(1));
  for (const uint16_t slot : {1, 10}) {
    former->PutOn(*g_player.Put(CEquip::CreateEquip(pieceId(slot, 1), slot)));
  }

  former->SetEquipAndSkillToOthers(*next);
  EXPECT_EQ(former->getSkillId(0), 100);
  EXPECT_EQ(former->getSkillId(1), 0);
  EXPECT_EQ(next->getSkillId(2), 102);
  EXPECT_EQ(next->getPVPSkillId(4), 101);
  EXPECT_EQ(former->GetEquip(10), nullptr);
  EXPECT_EQ(next->GetEquip(10)->GetOwner(), next);
}

TEST_F(HeroTest, GemsAddTheirBonus) {
  CHero* hero = addHero(kLeadHero, kUid);
  CEquip* piece = g_player.Put(CEquip::CreateEquip(pieceId(1, 1), 1));
  constexpr uint16_t kEmpty = 0, kAlsoEmpty = 0xFFFF, kUnknownItem = 499;
  piece->gems = {kGem, kEmpty, kAlsoEmpty, kUnknownItem, kEmpty, kGem};
  constexpr float kWithoutGems = 30;
  hero->ApplyEquipNestedMod(*piece, CHero::kAdd);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_INTELLIGENCE], kWithoutGems + 2 * kGemBonus);
  hero->ApplyEquipNestedMod(*piece, CHero::kSubtract);
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_INTELLIGENCE], kWithoutGems);
}

TEST_F(HeroTest, TheScoreOfAPieceCountsItsPropertiesAndStats) {
  constexpr uint16_t kSword = 1, kArmour = 2;
  // Returns a piece with two main properties. Their values are 40 and 21, and each level adds 10 percent to the score.
  const auto row = [](uint16_t id, EHeroProperty property) -> Row {
    using namespace EquipColumn;
    return {{Id, str(id)},          {Slot, "1"},
            {Quality, "1"},         {Properties, str(property)},
            {Properties + 1, "40"}, {Properties + 3, "21"},
            {ScoreGrowth, "1000"}};
  };
  load(tables().equipBaseDataList, {row(kSword, PROPERTY_STAMINA), row(kArmour, PROPERTY_LIFE)});
  const auto scoreAtLevel5 = [](uint16_t id) {
    auto piece = CEquip::CreateEquip(id, 1, {1, 2, 3, 4});
    piece->enhanceLevel = 5;
    return piece->GetScore();
  };
  constexpr int kStats = 2 * (1 + 2 + 3 + 4);  // stats count twice
  EXPECT_EQ(scoreAtLevel5(kSword), kStats + 91) << "(40 + 21) * 1.5";
  EXPECT_EQ(scoreAtLevel5(kArmour), kStats + 9) << "life counts in tens: 6 * 1.5";
}

TEST_F(HeroTest, ExtraPropertiesHaveTheLimitsOfThePiecesQuality) {
  // Only the quality 2 has limits. Its row contains property 5 twice, and the last of these two limits counts.
  constexpr int kQuality = 0, kLimits = 1;  // columns: each limit has a property and its highest value
  load(tables().equipExtPropBaseDataList, {{{kQuality, "2"},
                                            {kLimits, "5"},
                                            {kLimits + 1, "100"},
                                            {kLimits + 2, "6"},
                                            {kLimits + 3, "60"},
                                            {kLimits + 4, "5"},
                                            {kLimits + 5, "120"}}});
  constexpr int kNoLimit = 0;
  const struct {
    int quality;
    int highestValue;
  } kCases[] = {{1, kNoLimit}, {2, 120}, {3, kNoLimit}};
  for (const auto& [quality, highestValue] : kCases) {
    auto piece = CEquip::CreateEquip(pieceId(1, quality), 1);
    constexpr size_t kMissingSlot = 6;
    constexpr uint8_t kProperty = 5, kMissingProperty = 6;
    piece->SetExtPropInfo(1, kProperty, 33);
    piece->SetExtPropInfo(kMissingSlot, kProperty, 99);
    EXPECT_EQ(piece->GetExtPropValueByIndex(kProperty), 33);
    EXPECT_EQ(piece->GetExtPropValueByIndex(kMissingProperty), 0);
    EXPECT_EQ(piece->GetExtProps()[1].highestValue, highestValue) << "quality " << quality;
  }
}

TEST_F(HeroTest, AnAffinityAddsAPartOfThePiecesValue) {
  // The piece has 20 energy, and 2 more for each enhancement. Two combinations of the hero include it, but only the
  // first one counts: it adds 50 percent of the energy.
  constexpr uint16_t kPiece = 1001;
  constexpr int kEnergy = EquipColumn::Growing + 2, kEnergyGrowth = EquipColumn::Growing + 3;  // columns, in hundredths
  load(tables().equipBaseDataList,
       {{{EquipColumn::Id, str(kPiece)}, {EquipColumn::Slot, "1"}, {kEnergy, "2000"}, {kEnergyGrowth, "200"}}});
  // Columns of two combinations. Each has five pieces, a property and the percentage by which it rises.
  enum { Hero, Pieces, Property = 6, Percent, NextPieces = 9, NextProperty = 14, NextPercent };
  load(tables().heroEquipInfoData, {{{Hero, "1"},
                                     {Pieces + 2, str(kPiece)},
                                     {Property, str(PROPERTY_ENERGY)},
                                     {Percent, "50"},
                                     {NextPieces, str(kPiece)},
                                     {NextProperty, str(PROPERTY_LOW_ATTACK)},
                                     {NextPercent, "50"}}});
  CHero* hero = addHero(kLeadHero, kUid);
  CEquip* piece = g_player.Put(CEquip::CreateEquip(kPiece, 1));
  piece->enhanceLevel = 5;
  const float before = hero->properties[PROPERTY_ENERGY];
  EXPECT_FALSE(hero->HeroEquipGattai(*piece, CHero::kAdd)) << "the hero doesn't wear the piece";
  hero->PutOn(*piece);
  EXPECT_TRUE(hero->HeroEquipGattai(*piece, CHero::kAdd));
  EXPECT_FLOAT_EQ(hero->properties[PROPERTY_ENERGY] - before, (20 + 5 * 2) / 2);

  const std::string unknownProperty = str(kHeroProperties);
  load(tables().heroEquipInfoData, {{{Hero, "1"}, {Pieces + 2, str(kPiece)}, {Property, unknownProperty}}});
  EXPECT_FALSE(hero->HeroEquipGattai(*piece, CHero::kAdd)) << "an unknown property can't rise";
}

TEST_F(HeroTest, ABreakthroughKeepsSlotsAndEquipment) {
  constexpr uint16_t kNextHero = 4;
  using namespace HeroColumn;
  load(tables().heroBaseDataList, {{{Id, str(kLeadHero)}, {Skill, "1"}, {NextHero, str(kNextHero)}},
                                   {{Id, str(kNextHero)}, {Quality, "5"}, {Skill, "1"}}});
  CHero* hero = addHero(kLeadHero, kUid);
  hero->position = 2;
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
  EXPECT_EQ(next->position, 2);
  EXPECT_EQ(next->bagSlot, bagSlot);
  EXPECT_EQ(g_player.GetHeroFromDisplayList(2), next);
  EXPECT_EQ(piece->GetOwner(), next);
  constexpr uint64_t kUnusedUid = 79;
  EXPECT_FALSE(g_player.BreakThrough(*next, kUnusedUid, kOtherSkillUid)) << "this hero has no next quality";
  constexpr uint64_t kLowerUid = 5;
  addHero(kNextHero, kLowerUid);
  EXPECT_EQ(g_player.GetHeroById(kNextHero), next) << "like the servers, the client must find the older hero first";
}

// --- Requests and states ---

TEST_F(HeroTest, OnlySentRequestsAreReportedToAnalytics) {
  constexpr uint8_t kNormal = 1, kAdvanced = 2, kPlatinum = 3;  // kinds of aptitude training
  AnalyticsRecorder recorder;
  g_player.name = "Li";
  const CHero* hero = addHero(kLeadHero, kUid);
  EXPECT_FALSE(hero->Send_NGS_Hero_Mature(kAdvanced)) << "there is no network";
  EXPECT_TRUE(recorder.lines.empty());

  Net::NetTcpUnit unit;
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
  const std::string normalTraining = "佣兵普通培养", platinumTraining = "佣兵白金培养", confirmation = "佣兵培养确认";
  const std::string purchaseFor60Ingots = " 1 x 60";
  EXPECT_EQ(recorder.lines,
            (std::vector<std::string>{normalTraining + " level=0 name=Li times=1",
                                      platinumTraining + " level=0 name=Li times=3",
                                      platinumTraining + purchaseFor60Ingots, confirmation + " level=0 name=Li"}));
}

TEST_F(HeroTest, AHeroHasUpToTenStates) {
  // The states 1 to 11 have the kinds 1 to 6.
  constexpr int kStates = 11, kKinds = 6;
  std::vector<Row> rows;
  for (int id = 1; id <= kStates; id++) {
    rows.push_back({{StateColumn::Id, str(id)}, {StateColumn::Kind, str(1 + id % kKinds)}});
  }
  constexpr int16_t kStateOfUnknownKind = 12;
  rows.push_back({{StateColumn::Id, str(kStateOfUnknownKind)}, {StateColumn::Kind, "99"}});
  load(tables().stateBaseData, rows);
  CHero* hero = addHero(kLeadHero, kUid);
  CHero* enemy = addHero(kPartner, kOtherUid);
  enemy->heroCode = 5;  // GetASpell finds the enemy's states by this code
  CHeroState& states = hero->GetMyState();
  const auto add = [&](int16_t id) { return states.AddSpell(CState::ConstructState({id}), enemy); };

  EXPECT_FALSE(add(-1));
  EXPECT_FALSE(add(kStateOfUnknownKind));
  for (int16_t id = 1; id <= 10; id++) {
    EXPECT_TRUE(add(id));
  }
  EXPECT_FALSE(add(11)) << "the hero has ten states already";
  EXPECT_EQ(states.GetSpellByID(3)->GetBaseID(), 3);
  EXPECT_EQ(states.GetASpell(enemy, 2)->GetBaseID(), 1) << "state 1 has the kind 2";
  for (const int invalidKind : {0, 7}) {
    EXPECT_EQ(states.GetASpell(enemy, invalidKind), nullptr);
  }
  constexpr uint16_t kUnknownState = 400;
  EXPECT_FALSE(states.DelSpellByID(kUnknownState));
  EXPECT_TRUE(states.DelSpellByID(3));
  EXPECT_EQ(states.GetSpellByID(3), nullptr);
  EXPECT_TRUE(add(11));
  states.ReInit(hero);
  EXPECT_EQ(states.GetSpellCount(), 0u);

  EXPECT_TRUE(add(1));
  g_player.DestoryAssignItem(enemy->uid, EType::Hero);
  EXPECT_EQ(states.GetSpellCount(), 0u) << "a state ends when the hero who caused it is deleted";
}

}  // namespace
}  // namespace Halvorn::Data
