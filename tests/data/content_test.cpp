#include <filesystem>
#include <set>

#include "Classes/Base/Pictures.h"
#include "Classes/Core/Format.h"
#include "Classes/Data/GameDataManager.h"
#include "tests/data/Fixture.h"
#include "tests/support/Places.h"

using namespace Halvorn;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

namespace {

class ContentTest : public test::DataTest {
 protected:
  ContentTest() { engine::files::setRoots({kContentFolder}); }
  ~ContentTest() override { CGameDataManager::StaticDestroy(); }
};

TEST_F(ContentTest, LoadsInOrderWithoutAComplaint) {
  CGameDataManager::StaticInit();
  CGameDataManager& tables = *CGameDataManager::Instance;
  CGameDataManager::StaticInit();
  EXPECT_EQ(CGameDataManager::Instance, &tables);

  tables.InitAllData();
  std::vector<std::string> loaded = std::exchange(logged, {});
  ASSERT_EQ(loaded.size(), tables.files().size() + 2);
  EXPECT_EQ(loaded.front(), "CGameDataManager::InitAllData");
  EXPECT_EQ(loaded[1], "data/HeroBaseData.txt");
  EXPECT_EQ(loaded[4], kContentFolder + "/data/ldlhBaseData.dat");
  EXPECT_EQ(loaded.back(), "CGameDataManager::InitAllData-End");
  EXPECT_THAT(complaints(), IsEmpty());

  tables.InitAllData();
  EXPECT_THAT(logged, ElementsAre("have load data before now"));
  logged.clear();

  tables.RefreshActivityData(1, true);
  EXPECT_EQ(logged.size(), 9);
  EXPECT_THAT(complaints(), IsEmpty());
  tables.RefreshActivityData(77, true);
  EXPECT_THAT(complaints(), ElementsAre("CActivityMappingData::GetActivityMappingData(int32_t serverId)[77] failed"));
}

TEST_F(ContentTest, LoadsFromARelativeFolderAndTellsWhatIsMissing) {
  engine::files::setRoots({std::filesystem::relative(kContentFolder)});
  CGameDataManager tables;
  tables.InitAllData();
  EXPECT_GT(tables.ldlhBaseDataList.size(), 0);  // of a binary file, which is looked up twice
  EXPECT_THAT(logged, Not(Contains(HasSubstr("missing"))));

  engine::files::setRoots({});
  CGameDataManager empty;
  empty.InitAllData();
  EXPECT_THAT(logged, Contains("data/HeroBaseData.txt is missing: its table stays empty"));
  EXPECT_THAT(logged, Contains("data/ldlhBaseData.dat is missing: its table stays empty"));
}

TEST_F(ContentTest, EveryRowHasTheColumnsOfItsHeader) {
  for (const auto& entry : std::filesystem::recursive_directory_iterator(kSourceFolder + "/content/data")) {
    const std::string path = entry.path().string(), name = entry.path().filename().string();
    if (!entry.is_regular_file() || name == "SensitiveWord.txt" || name == "Strategy.txt" || name == "help.txt") {
      continue;
    }
    TextTable table;
    ASSERT_TRUE(LoadFromOriFileAndriod(path, table)) << name;
    for (size_t i = 0; i < table.rowCount(); i++) {
      EXPECT_EQ(std::ranges::count(table.row(i), '^') + 1, table.columnCount) << name << " row " << i;
    }
  }
}

// Every id that a row names exists. A lookup that misses complains, so that asking for each id is enough; those that
// miss silently are checked by hand.
TEST_F(ContentTest, NamesOnlyWhatExists) {
  CGameDataManager tables;
  tables.InitAllData();
  const auto hero = [&](int32_t id) { return tables.heroBaseDataList.GetHeroBaseByID(id) != nullptr; };
  const auto item = [&](int32_t id) { return tables.itemBaseDataList.GetItemBaseByID(id) != nullptr; };
  const auto equip = [&](int32_t id) { return tables.equipBaseDataList.GetEquipBaseByID(id) != nullptr; };
  const auto skill = [&](int32_t id) { return tables.skillBaseData.GetSkillBaseDataByID(id) != nullptr; };
  const auto state = [&](int32_t id) { return tables.stateBaseData.GetStateBaseDataByID(id) != nullptr; };
  const auto mission = [&](int32_t id) { return tables.missionBaseDataList.GetMissionBaseByID(id) != nullptr; };
  const auto monster = [&](int32_t id) { return tables.monsterBaseDataList.GetMonsterBaseByID(id) != nullptr; };
  const auto goods = [&](const auto& what) {
    switch (what.kind) {
      case 1:
        return item(what.id);
      case 2:
        return equip(what.id);
      case 3:
        return skill(what.id);
      case 4:
        return hero(what.id);
      default:
        return what.id == 0;
    }
  };
  const auto orNone = [](const auto& exists, int32_t id) { return id == 0 || exists(id); };
  const auto picture = [](const char* file, int32_t icon) { return engine::files::exists(formatText(file, icon)); };

  for (const auto& row : tables.heroBaseDataList) {
    EXPECT_TRUE(picture(g_szTemplateHeroFile::head, row.icon)) << row.name;
  }
  for (const auto& row : tables.heroAptitude) {
    EXPECT_TRUE(orNone(item, row.item)) << row.spiritLevel;
  }

  for (const auto& row : tables.createRoleData) {
    EXPECT_TRUE(hero(row.partnerId)) << row.id;
  }
  for (const auto& row : tables.heroSkillBaseData) {
    EXPECT_TRUE(hero(row.hero) && skill(row.skill)) << row.id;
  }
  for (const auto& row : tables.heroTuPoData) {
    EXPECT_TRUE(hero(row.firstHero) && hero(row.secondHero) && hero(row.result)) << row.result;
  }
  for (const auto& row : tables.heroEvolutionData) {
    for (const auto& step : row.steps) {
      for (const auto& material : step.materials) {
        EXPECT_TRUE(orNone(item, material.item)) << row.heroId;
      }
    }
  }
  for (const auto& row : tables.heroEquipInfoData) {
    for (const auto& combination : row.combinations) {
      for (const int32_t piece : combination.equipment) {
        EXPECT_TRUE(orNone(equip, piece)) << row.heroId;
      }
    }
  }

  for (const auto& row : tables.skillBaseData) {
    EXPECT_TRUE(orNone(item, row.bookItem)) << row.name;
    EXPECT_TRUE(picture(g_szTemplateSkillIconFile, row.icon)) << row.name;
    EXPECT_NE(tables.skillDescData.GetRandSkillDescData(row.id), nullptr) << row.name;
    for (const auto& effect : row.states) {
      EXPECT_TRUE(orNone(state, effect.id)) << row.name;
    }
  }

  for (const auto& row : tables.skillExchangeBaseData) {
    const bool isPageOfBooks = row.offers[0].item != 0;
    EXPECT_NE(tables.skillBaseData.find(row.id) != nullptr, isPageOfBooks) << row.id;
  }
  for (const auto& row : tables.skillTanSuoData) {
    for (const auto& find : row.finds) {
      EXPECT_TRUE(goods(find)) << row.name;
    }
  }
  for (const auto& row : tables.skillExchangeBaseData) {
    for (const auto& offer : row.offers) {
      EXPECT_TRUE(orNone(item, offer.item)) << row.id;
    }
  }
  for (const auto& row : tables.heartDemonsBattleData) {
    EXPECT_TRUE(mission(row.missionId) &&
                tables.heartDemonsBattleData.getDemonsAndRushTimesConfigDataByType(row.chapter))
        << row.texts[2];
  }
  for (const auto& row : tables.heartPracticeData) {
    EXPECT_TRUE(picture("texture/daoj/dj_0%d.png", row.icon)) << row.name;
  }

  for (const auto& row : tables.chapterBaseDataList) {
    EXPECT_TRUE(mission(row.bossMission)) << row.name;
    for (const int32_t stage : row.missions) {
      EXPECT_TRUE(orNone(mission, stage)) << row.name;
    }
  }
  for (const auto& row : tables.missionBaseDataList) {
    EXPECT_TRUE(tables.missionDropInfoList.GetMissionDropInfoByID(row.drop)) << row.name;
    EXPECT_EQ(row.monsterCount, row.usedMonsterSlots) << row.name;
    for (const auto& enemy : row.monsters) {
      EXPECT_TRUE(orNone(monster, enemy.id)) << row.name;
    }
    EXPECT_TRUE(std::ranges::any_of(
        row.monsters,
        [&](const auto& enemy) {
          return enemy.id != 0 && tables.monsterBaseDataList.GetMonsterBaseByID(enemy.id)->picture == row.picture;
        }))
        << row.name << " shows somebody who does not fight there";
  }
  for (const auto& row : tables.missionDropInfoList) {
    for (const auto& drop : row.drops) {
      EXPECT_TRUE(goods(drop)) << row.id;
    }
  }
  for (const auto& row : tables.monsterBaseDataList) {
    EXPECT_TRUE(picture(g_szTemplateMonsterIconFileHead, row.picture)) << row.name;
    for (const int32_t known : row.skills) {
      EXPECT_TRUE(orNone(skill, known)) << row.name;
    }
  }

  for (const auto& row : tables.itemBaseDataList) {
    EXPECT_TRUE(picture(g_szTemplateItemIconFile, row.icon)) << row.name;
    const bool book = row.type == 7;
    EXPECT_TRUE(book ? skill(row.contentId) : orNone(item, row.contentId)) << row.name;
    EXPECT_TRUE(orNone(item, row.needItem) && orNone(state, row.gemStateId)) << row.name;
  }
  for (const auto& row : tables.baoshiHechengBaseData) {
    EXPECT_TRUE(item(row.gem) && item(row.result)) << row.gem;
  }
  for (const auto& row : tables.equipBaseDataList) {
    EXPECT_TRUE(item(row.enhanceItem) && std::ranges::all_of(row.punchItems, item)) << row.name;
    EXPECT_TRUE(tables.smeltingBaseData.GetSSmeltingBaseDataByID(row.smeltId)) << row.name;
    EXPECT_TRUE(picture(g_szTemplateEquipIconFile, row.icon)) << row.name;
    EXPECT_TRUE(row.suit == 0 || tables.equipSuitData.GetEquipSuitData(row.suit)) << row.name;
    for (const int32_t artifact : row.divine) {
      EXPECT_TRUE(artifact == 0 || tables.artifactBasedata.GetSArtifactBasedataByID(artifact)) << row.name;
    }
  }
  for (const auto& row : tables.equipSuitData) {
    EXPECT_TRUE(std::ranges::all_of(row.members, [&](int32_t piece) { return orNone(equip, piece); })) << row.name;
  }
  for (const auto& row : tables.equipJinjieBaseData) {
    EXPECT_TRUE(equip(row.equip)) << row.id;
    for (const auto& material : row.materials) {
      EXPECT_TRUE(orNone(item, material.item)) << row.id;
    }
  }

  for (const auto& row : tables.mainLineRewardBaseData) {
    EXPECT_TRUE(std::ranges::all_of(row.rewards, goods)) << row.text;
  }
  for (const auto& row : tables.loginRewardBaseData) {
    EXPECT_TRUE(goods(row.reward)) << row.id;
  }
  for (const auto& row : tables.welfareInfoData) {
    EXPECT_TRUE(goods(row.reward)) << row.name;
  }
  for (const auto& row : tables.monthSignData) {
    EXPECT_TRUE(goods(row.reward)) << row.day;
  }
  for (const auto& row : tables.falserankData) {
    for (const auto& opponent : row.heroes) {
      EXPECT_TRUE(skill(opponent.skill)) << row.name;
    }
  }
  for (const auto& row : tables.primordialSpiritData.reincarnations) {
    EXPECT_TRUE(item(row.item)) << row.name;
  }
  for (const auto& row : tables.reincarnationGuanKaData) {
    EXPECT_TRUE(tables.resetReincarnationGKData.getResetReincarnationGKConfigById(row.resetRule)) << row.title;
  }
  for (const auto& row : tables.playBattle) {
    EXPECT_TRUE(orNone(hero, row.id)) << row.id;
  }
  for (const auto& row : tables.playBattle.actions) {
    EXPECT_TRUE(orNone(skill, row.skill)) << row.skill;
  }
  for (const auto& row : tables.mammonsData) {
    EXPECT_TRUE(tables.redPackData.getRedPackDataByType(row.redPack) && orNone(item, row.levelUpItem)) << row.level;
  }
  for (const auto& row : tables.resetReincarnationGKData) {
    EXPECT_TRUE(item(row.item)) << row.id;
  }
  EXPECT_THAT(complaints(), IsEmpty());
}

// What login and battle rely on, whatever else the tables have.
TEST_F(ContentTest, CarriesANewcomer) {
  CGameDataManager tables;
  tables.InitAllData();
  for (int32_t race = 1; race <= 3; race++) {
    EXPECT_TRUE(tables.createRoleData.GetCreateRoleDataByID(race * 256 + 1)) << race;
    EXPECT_TRUE(tables.heroBaseDataList.GetHeroBaseByID(race)) << race;
  }
  EXPECT_EQ(tables.heroBaseDataList.partnerCount(), 6);
  for (int32_t level = 1; level <= 100; level++) {
    EXPECT_TRUE(tables.playerBaseDataList.GetPlayerBaseByID(level));
  }
  EXPECT_TRUE(tables.freshmanGuideData.getFreshmanGuideInfo(2001));
  for (const int32_t sex : {0, 1}) {
    const char* name = tables.roleNameBaseData.GetRoleNameBase(sex);
    ASSERT_TRUE(name);
    EXPECT_GE(strlen(name), 4) << "shorter names are refused";
  }
  std::set<std::string> offers;
  for (int start = 0; start < 5; ++start) {
    srand48(0);  // the C library begins every process alike
    for (int i = 0; i < 3; ++i) {
      offers.insert(tables.roleNameBaseData.GetRoleNameBase(0));
    }
  }
  EXPECT_GT(offers.size(), 3u) << "others have taken those that each start offers first";
  for (uint32_t kind = 0; kind < 4; kind++) {
    EXPECT_TRUE(tables.attackDescData.GetRandAtkDescData(kind)) << kind;
    EXPECT_TRUE(kind == 3 || tables.attackDescData.GetRandDefDescData(kind)) << kind;
  }
  EXPECT_TRUE(tables.worldBossData.getWorldBossConfig());
  EXPECT_THAT(complaints(), IsEmpty());
}

}  // namespace
