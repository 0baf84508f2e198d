#include <limits>

#include "Classes/NetWork/GameNetManager.h"
#include "tests/model/Fixture.h"
#include "tests/support/Statistics.h"

namespace Halvorn::Data {
namespace {

class HeroTest : public ModelTest {};

TEST_F(HeroTest, PropertiesGrowWithTheLevel) {
  CHero* hero = addHero(1, 77);
  EXPECT_FLOAT_EQ(hero->properties[0], 10);
  EXPECT_FLOAT_EQ(hero->properties[6], 70);
  EXPECT_FLOAT_EQ(hero->properties[7], 0);

  hero->SetLevel(11);
  hero->InitBattle();
  EXPECT_FLOAT_EQ(hero->properties[0], 10 + 10 * 0.5f);
  EXPECT_FLOAT_EQ(hero->properties[6], 70 + 10 * 3.5f);

  EXPECT_EQ(hero->GetBasePropValue(23), 0);
  EXPECT_EQ(hero->GetModifyPropValue(1000), 0);
}

TEST_F(HeroTest, CombatPowerWeighsLifeAndEnergyByTenths) {
  CHero* hero = addHero(1, 77);
  hero->properties.fill(10);
  EXPECT_EQ(hero->GetHeroZhanLi(), 132);

  // The server sends properties bit for bit.
  hero->properties[0] = std::numeric_limits<float>::quiet_NaN();
  EXPECT_EQ(hero->GetHeroZhanLi(), 0);
  hero->properties[0] = std::numeric_limits<float>::infinity();
  EXPECT_EQ(hero->GetHeroZhanLi(), std::numeric_limits<int32_t>::max());
}

TEST_F(HeroTest, ExperienceRaisesTheLevelUpToTheCap) {
  CHero* hero = addHero(1, 77);
  hero->LevelUp(250);
  EXPECT_EQ(hero->GetLevel(), 3);
  EXPECT_EQ(hero->experience, 50u);
  EXPECT_EQ(hero->getAllExp(), 250u);
  EXPECT_FLOAT_EQ(hero->properties[0], 11);
  EXPECT_EQ(hero->potential, 6);

  hero->LevelUp(UINT32_MAX);
  EXPECT_EQ(hero->GetLevel(), 50);
  const uint32_t surplus = hero->experience;
  hero->LevelUp(100);
  EXPECT_EQ(hero->experience, surplus);
}

TEST_F(HeroTest, TrainingCountsByPropertyOrIndex) {
  CHero* hero = addHero(1, 77);
  hero->SetHeroMatureValueByProp(5, 10);
  hero->SetHeroMatureValueByIndex(7, 0);
  EXPECT_EQ(hero->GetHeroMatureValueByIndex(2), 5);
  EXPECT_EQ(hero->GetHeroMatureValueByProp(5), 7) << "no such training: the first one";
  EXPECT_EQ(hero->GetHeroMatureValueByIndex(4), 0);

  hero->InitBaseBattleValue();
  EXPECT_FLOAT_EQ(hero->properties[10], 5);
  EXPECT_FLOAT_EQ(hero->properties[4], 50 + 7);
}

TEST_F(HeroTest, TheSpiritAddsWhatItsGradesGive) {
  load(tables().heroAptitude, 4, {{{3, "10"}}, {{3, "20"}}, {{3, "30"}}});
  // Per step 1.5 and 2 of the first two properties in grade 0, 3 in grade 1; 7 for passing grade 0.
  load(tables().heroAptitudeDetail, 81, {{{0, "1"}, {1, "150"}, {2, "200"}, {5, "700"}, {9, "300"}, {13, "9900"}}});

  CHero* hero = addHero(1, 77);
  hero->spiritLevel = 0;
  hero->spiritExperience = 3;
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType(), (CHero::SpiritBonus{4, 6, 0, 0}));
  hero->spiritLevel = 1;
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType(), (CHero::SpiritBonus{10 * 15 / 10 + 7 + 3 * 3, 20, 0, 0}));
  hero->InitBaseBattleValue();
  EXPECT_FLOAT_EQ(hero->properties[0], 10 + 31);
  hero->spiritExperience = 30'000;
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType()[0], 65535) << "the sum does not begin anew";

  hero->spiritLevel = 200;  // the table ends at grade 9
  EXPECT_EQ(hero->ReGetAttributesByAptitudeType()[1], 20);
}

TEST_F(HeroTest, EquipmentKeepsToOneHeroAndItsSlot) {
  CHero* lead = addHero(1, 77, 0);
  CHero* partner = addHero(10, 78, 1);
  CEquip* hat = g_player.Put(CEquip::CreateEquip(5003, 1));
  CEquip* other = g_player.Put(CEquip::CreateEquip(5001, 2));
  hat->enhanceLevel = 12;
  hat->ResetSortValue();
  EXPECT_EQ(hat->GetSortValue(), 4012);
  EXPECT_EQ(hat->GetReverseSortValue(), 6888);

  lead->PutOn(*hat);
  EXPECT_EQ(lead->GetEquip(5), hat);
  EXPECT_EQ(hat->GetOwner(), lead);
  EXPECT_EQ(hat->position, 5);
  EXPECT_EQ(hat->GetSortValue(), 19012);
  EXPECT_EQ(hat->GetReverseSortValue(), 21888);
  EXPECT_EQ(lead->GetEquipSuitNum(3), 1);

  partner->PutOn(*hat);
  EXPECT_EQ(lead->GetEquip(5), nullptr);
  partner->PutOn(*other);
  EXPECT_EQ(partner->GetEquip(5), other);
  EXPECT_EQ(hat->GetOwner(), nullptr);
  EXPECT_EQ(hat->position, -1);
  EXPECT_EQ(hat->GetSortValue(), 4012);

  // Sold heroes leave their things behind, and sold things their heroes.
  g_player.DestoryAssignItem(78, EType::Hero);
  EXPECT_EQ(other->GetOwner(), nullptr);
  lead->PutOn(*hat);
  g_player.DestoryAssignItem(1, EType::Equip);
  EXPECT_EQ(lead->GetEquip(5), nullptr);
}

TEST_F(HeroTest, SkillsKeepToOneHeroInSlotsOfTwoKinds) {
  CHero* lead = addHero(1, 77, 0);
  CHero* partner = addHero(10, 78, 1);
  CSkill* skill = g_player.Put(CSkill::CreateSkill(101, 1));
  lead->SetNewSkillInfo(2, skill);
  lead->SetNewPVPSkillInfo(4, skill);
  EXPECT_EQ(lead->getSkillId(2), 101);
  EXPECT_EQ(lead->getPVPSkillId(4), 101);

  lead->SetNewPVPSkillInfo(4, nullptr);
  EXPECT_EQ(skill->GetOwner(), lead);
  EXPECT_EQ(skill->position, 2);
  lead->SetNewSkillInfo(2, nullptr);
  EXPECT_EQ(skill->GetOwner(), nullptr);
  EXPECT_EQ(skill->position, -1);

  lead->SetNewSkillInfo(1, skill);
  partner->SetNewSkillInfo(0, skill);
  EXPECT_EQ(lead->GetSkill(1), nullptr);
  EXPECT_TRUE(g_player.DestoryAssignItem(78, EType::Hero));
  EXPECT_EQ(g_player.GetSkill(1), nullptr) << "the base skill goes with its hero";
}

TEST_F(HeroTest, AnotherHeroTakesOverAllButTheBaseSkill) {
  CHero* old = addHero(1, 77);
  CHero* next = addHero(10, 78);
  for (uint16_t slot = 0; slot < 3; slot++) {
    old->SetNewSkillInfo(slot, g_player.Put(CSkill::CreateSkill(100 + slot, 1 + slot)));
  }
  old->SetNewPVPSkillInfo(4, old->GetSkill(1));
  for (const uint16_t slot : {1, 10}) {
    old->PutOn(*g_player.Put(CEquip::CreateEquip(slot * 1000 + 1, slot)));
  }

  old->SetEquipAndSkillToOthers(*next);
  EXPECT_EQ(old->getSkillId(0), 100);
  EXPECT_EQ(old->getSkillId(1), 0);
  EXPECT_EQ(next->getSkillId(2), 102);
  EXPECT_EQ(next->getPVPSkillId(4), 101);
  EXPECT_EQ(old->GetEquip(10), nullptr);
  EXPECT_EQ(next->GetEquip(10)->GetOwner(), next);
}

TEST_F(HeroTest, GemsGiveTheirState) {
  CHero* hero = addHero(1, 77);
  CEquip* piece = g_player.Put(CEquip::CreateEquip(1001, 1));
  piece->gems = {500, 0, 0xFFFF, 499, 0, 500};
  hero->ApplyEquipNestedMod(*piece, true);
  EXPECT_FLOAT_EQ(hero->properties[2], 30 + 2 * 30);
  hero->ApplyEquipNestedMod(*piece, false);
  EXPECT_FLOAT_EQ(hero->properties[2], 30);
}

TEST_F(HeroTest, ScoresOfEquipment) {
  load(tables().equipBaseDataList, 39,
       {{{0, "1"}, {4, "1"}, {5, "1"}, {20, "3"}, {21, "40"}, {23, "21"}, {24, "1000"}},
        {{0, "2"}, {4, "1"}, {5, "1"}, {20, "7"}, {21, "40"}, {23, "21"}, {24, "1000"}}});
  const auto score = [](uint16_t id) {
    auto piece = CEquip::CreateEquip(id, 1, {1, 2, 3, 4});
    piece->enhanceLevel = 5;
    return piece->GetScore();
  };
  // 10 percent a level, five levels.
  EXPECT_EQ(score(1), 2 * 10 + 91);
  EXPECT_EQ(score(2), 2 * 10 + 9) << "life counts by tenths: 6 x 1.5";
}

TEST_F(HeroTest, ExtraPropertiesKnowTheBestOfTheirQuality) {
  load(tables().equipExtPropBaseDataList, 17,
       {{{0, "2"}, {1, "5"}, {2, "100"}, {3, "6"}, {4, "60"}, {5, "5"}, {6, "120"}}});
  auto plain = CEquip::CreateEquip(1001, 1), good = CEquip::CreateEquip(1002, 2),
       unknown = CEquip::CreateEquip(1003, 3);
  for (auto* piece : {plain.get(), good.get(), unknown.get()}) {
    piece->SetExtPropInfo(1, 5, 33);
    piece->SetExtPropInfo(6, 5, 99);
    EXPECT_EQ(piece->GetExtPropValueByIndex(5), 33);
    EXPECT_EQ(piece->GetExtPropValueByIndex(6), 0);
  }
  EXPECT_EQ(plain->GetExtProps()[1].highestValue, 0);
  EXPECT_EQ(good->GetExtProps()[1].highestValue, 120);
  EXPECT_EQ(unknown->GetExtProps()[1].highestValue, 0);
}

TEST_F(HeroTest, SomePiecesSuitSomeHeroes) {
  // The piece has 20 of property 8, and 2 more by each level. The second combination lists it too, and is not asked.
  load(tables().equipBaseDataList, 39, {{{0, "1001"}, {4, "1"}, {29, "2000"}, {30, "200"}}});
  load(tables().heroEquipInfoData, 33,
       {{{0, "1"}, {3, "1001"}, {6, "8"}, {7, "50"}, {9, "1001"}, {14, "9"}, {15, "50"}}});
  CHero* hero = addHero(1, 77);
  CEquip* piece = g_player.Put(CEquip::CreateEquip(1001, 1));
  piece->enhanceLevel = 5;
  const float before = hero->properties[8];
  EXPECT_FALSE(hero->HeroEquipGattai(*piece, true)) << "it is not worn";
  hero->PutOn(*piece);
  EXPECT_TRUE(hero->HeroEquipGattai(*piece, true));
  EXPECT_FLOAT_EQ(hero->properties[8] - before, 15);
  load(tables().heroEquipInfoData, 33, {{{0, "1"}, {3, "1001"}, {6, "48"}}});
  EXPECT_FALSE(hero->HeroEquipGattai(*piece, true)) << "no such property";
}

TEST_F(HeroTest, ABreakthroughKeepsPlaceEquipmentAndSkills) {
  load(tables().heroBaseDataList, 69, {{{0, "1"}, {56, "1"}, {58, "4"}}, {{0, "4"}, {2, "5"}, {56, "1"}}});
  CHero* hero = addHero(1, 77);
  hero->position = 2;
  hero->SetLevel(30);
  const int16_t slot = hero->bagSlot;
  CEquip* piece = g_player.Put(CEquip::CreateEquip(1001, 1));
  hero->PutOn(*piece);

  CHero* next = g_player.BreakThrough(*hero, 78, 500);
  ASSERT_TRUE(next);
  EXPECT_FALSE(g_player.GetHero(77));
  EXPECT_EQ(next->GetID(), 4);
  EXPECT_EQ(next->GetLevel(), 30);
  EXPECT_EQ(next->position, 2);
  EXPECT_EQ(next->bagSlot, slot);
  EXPECT_EQ(g_player.GetHeroFromDisplayList(2), next);
  EXPECT_EQ(piece->GetOwner(), next);
  EXPECT_FALSE(g_player.BreakThrough(*next, 79, 501)) << "the end of the chain";
  addHero(4, 5);
  EXPECT_EQ(g_player.GetHeroById(4), next) << "before recruits of his name, as the servers count";
}

TEST_F(HeroTest, RealmStarsStrengthenTheLineup) {
  // Two stars of the first realm: 2 and 3 of property 0.
  load(tables().heroJinjieData, 132,
       {{{1, "1"}, {5, "0"}, {6, "200"}, {18, "0"}, {19, "300"}, {31, "0"}, {32, "9900"}}});
  g_player.SetLevel(1);
  g_player.starLevels[0] = 2;
  CHero* hero = addHero(1, 77, 0);
  const float before = hero->properties[0];
  hero->SetHeroBattlePropValue(0, true);
  EXPECT_FLOAT_EQ(hero->properties[0], before + 5);
  hero->SetHeroBattlePropValue(0, false);
  hero->SetHeroBattlePropValue(-1, true);
  EXPECT_FLOAT_EQ(hero->properties[0], before);
}

TEST_F(HeroTest, RequestsAreReportedOnceSent) {
  Statistics told;
  g_player.name = "Li";
  const CHero* hero = addHero(1, 77);
  EXPECT_FALSE(hero->Send_NGS_Hero_Mature(2));
  EXPECT_TRUE(told.lines.empty());

  Net::NetTcpUnit unit;
  GameNet::CGameNetManager manager;
  manager.SetTcpUnit(&unit);
  GameNet::g_GameNetManager = &manager;
  EXPECT_TRUE(hero->Send_NGS_Hero_Mature(1));
  EXPECT_TRUE(hero->Send_NGS_Hero_Mature(3));
  EXPECT_TRUE(hero->Send_NGS_Hero_MaureEnure());
  GameNet::HeroEvolutionData evolution{.consumed = {}, .heroUid = 77, .step = 1};
  for (uint64_t uid = 0; uid < 300; uid++) {
    evolution.consumed[uid] = 1;
  }
  EXPECT_TRUE(CHero::Send_NGS_Hero_Evolution(evolution)) << "as many as a byte can count";
  GameNet::g_GameNetManager = nullptr;
  EXPECT_EQ(told.lines,
            (std::vector<std::string>{"佣兵普通培养 level=0 name=Li times=1", "佣兵白金培养 level=0 name=Li times=3",
                                      "佣兵白金培养 1 x 60", "佣兵培养确认 level=0 name=Li"}));
}

TEST_F(HeroTest, StatesAreFiledByTheirKind) {
  std::vector<Row> rows;
  for (int id = 1; id <= 12; id++) {
    rows.push_back({{0, str(id)}, {3, str(id == 12 ? 99 : 1 + id % 6)}});
  }
  load(tables().stateBaseData, 50, rows);
  CHero* hero = addHero(1, 77);
  CHero* enemy = addHero(10, 78);
  enemy->heroCode = 5;
  CHeroState& states = hero->GetMyState();
  const auto add = [&](int16_t id) { return states.AddSpell(CState::ConstructState({id}), enemy); };

  EXPECT_FALSE(add(-1));
  EXPECT_FALSE(add(12)) << "a kind without a container";
  for (int16_t id = 1; id <= 10; id++) {
    EXPECT_TRUE(add(id));
  }
  EXPECT_FALSE(add(11)) << "ten are the most";
  EXPECT_EQ(states.GetSpellByID(3)->GetBaseID(), 3);
  EXPECT_EQ(states.GetASpell(enemy, 2)->GetBaseID(), 1);
  EXPECT_EQ(states.GetASpell(enemy, 0), nullptr);
  EXPECT_EQ(states.GetASpell(enemy, 7), nullptr);
  EXPECT_FALSE(states.DelSpellByID(400));
  EXPECT_TRUE(states.DelSpellByID(3));
  EXPECT_EQ(states.GetSpellByID(3), nullptr);
  EXPECT_TRUE(add(11));
  states.ReInit(hero);
  EXPECT_EQ(states.GetSpellCount(), 0u);

  EXPECT_TRUE(add(1));
  g_player.DestoryAssignItem(78, EType::Hero);
  EXPECT_EQ(states.GetSpellCount(), 0u) << "a state ends with the hero who caused it";
}

}  // namespace
}  // namespace Halvorn::Data
