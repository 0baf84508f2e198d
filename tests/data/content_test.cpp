#include <filesystem>
#include <functional>
#include <set>

#include "Classes/Base/Pictures.h"
#include "Classes/Core/Format.h"
#include "Classes/Core/ThingKind.h"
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

  static constexpr int32_t kFemale = 0, kMale = 1;
};

TEST_F(ContentTest, AllTablesLoadOnceWithoutErrors) {
  CGameDataManager::StaticInit();
  CGameDataManager& tables = *CGameDataManager::Instance;
  CGameDataManager::StaticInit();
  EXPECT_EQ(CGameDataManager::Instance, &tables) << "The second call must not replace the tables.";

  tables.InitAllData();
  const std::vector<std::string> lines = std::exchange(logged, {});
  ASSERT_EQ(lines.size(), tables.files().size() + 2) << "One line for each file, one at the beginning, one at the end.";
  EXPECT_EQ(lines.front(), "CGameDataManager::InitAllData");
  constexpr size_t kFirstTextFile = 1, kFirstBinaryFile = 4;
  EXPECT_EQ(lines[kFirstTextFile], "data/HeroBaseData.txt");
  EXPECT_EQ(lines[kFirstBinaryFile], kContentFolder + "/data/ldlhBaseData.dat")
      << "Only binary files are logged with their whole path.";
  EXPECT_EQ(lines.back(), "CGameDataManager::InitAllData-End");
  EXPECT_THAT(reportedErrors(), IsEmpty());

  tables.InitAllData();
  EXPECT_THAT(logged, ElementsAre("have load data before now")) << "The second call must not load the tables again.";
}

TEST_F(ContentTest, EachServerHasItsOwnEventTables) {
  constexpr int32_t kServer = 1, kUnknownServer = 77;
  constexpr size_t kTablesOfEachServer = 9;
  constexpr bool kAsTextFiles = true;
  CGameDataManager tables;
  tables.InitAllData();

  logged.clear();
  tables.RefreshActivityData(kServer, kAsTextFiles);
  EXPECT_EQ(logged.size(), kTablesOfEachServer) << "Each table must log one line.";
  EXPECT_THAT(reportedErrors(), IsEmpty());

  tables.RefreshActivityData(kUnknownServer, kAsTextFiles);
  EXPECT_THAT(reportedErrors(),
              ElementsAre("CActivityMappingData::GetActivityMappingData(int32_t serverId)[77] failed"));
}

TEST_F(ContentTest, TablesLoadFromARelativeFolder) {
  engine::files::setRoots({std::filesystem::relative(kContentFolder)});
  CGameDataManager tables;
  tables.InitAllData();
  EXPECT_GT(tables.ldlhBaseDataList.size(), 0)
      << "This is a binary file. Its path is resolved twice, which must work for a relative one.";
  EXPECT_THAT(logged, Not(Contains(HasSubstr("missing"))));
}

TEST_F(ContentTest, MissingFilesAreReported) {
  engine::files::setRoots({});  // no file can be found
  CGameDataManager tables;
  tables.InitAllData();
  EXPECT_THAT(logged, Contains("data/HeroBaseData.txt is missing: its table stays empty"));
  EXPECT_THAT(logged, Contains("data/ldlhBaseData.dat is missing: its table stays empty"));
}

TEST_F(ContentTest, EveryRowHasAsManyCellsAsTheHeaderSays) {
  for (const auto& entry : std::filesystem::recursive_directory_iterator(kSourceFolder + "/content/data")) {
    const std::string name = entry.path().filename().string();
    const bool hasColumns = name != "SensitiveWord.txt" && name != "Strategy.txt" && name != "help.txt";
    if (!entry.is_regular_file() || !hasColumns) continue;

    TextTable table;
    ASSERT_TRUE(LoadFromOriFileAndriod(entry.path().string(), table)) << name;
    for (size_t i = 0; i < table.rowCount(); i++) {
      EXPECT_EQ(std::ranges::count(table.row(i), '^') + 1, table.columnCount) << name << " row " << i;
    }
  }
}

// Checks that the ids and pictures to which the tables refer exist. Most lookups report a missing row as an error, too.
class ReferencesTest : public ContentTest {
 protected:
  using Check = std::function<bool(int32_t id)>;

  ReferencesTest() { tables.InitAllData(); }
  void TearDown() override { EXPECT_THAT(reportedErrors(), IsEmpty()); }

  // Returns whether the thing exists that a reward, a drop or an offer contains.
  template <class Goods>
  bool hasGoods(const Goods& goods) const {
    switch (goods.kind) {
      case ThingKind::Item:
        return hasItem(goods.id);
      case ThingKind::Equip:
        return hasEquipment(goods.id);
      case ThingKind::Skill:
        return hasSkill(goods.id);
      case ThingKind::Hero:
        return hasHero(goods.id);
      default:
        return goods.id == 0;  // silver and other goods that have no id
    }
  }
  static bool isZeroOr(const Check& exists, int32_t id) { return id == 0 || exists(id); }
  static bool hasPicture(const char* file, int32_t icon) { return engine::files::exists(formatText(file, icon)); }

  CGameDataManager tables;
  const Check hasHero = [this](int32_t id) { return tables.heroBaseDataList.GetHeroBaseByID(id) != nullptr; };
  const Check hasItem = [this](int32_t id) { return tables.itemBaseDataList.GetItemBaseByID(id) != nullptr; };
  const Check hasEquipment = [this](int32_t id) { return tables.equipBaseDataList.GetEquipBaseByID(id) != nullptr; };
  const Check hasSkill = [this](int32_t id) { return tables.skillBaseData.GetSkillBaseDataByID(id) != nullptr; };
  const Check hasState = [this](int32_t id) { return tables.stateBaseData.GetStateBaseDataByID(id) != nullptr; };
  const Check hasMission = [this](int32_t id) { return tables.missionBaseDataList.GetMissionBaseByID(id) != nullptr; };
  const Check hasMonster = [this](int32_t id) { return tables.monsterBaseDataList.GetMonsterBaseByID(id) != nullptr; };
};

TEST_F(ReferencesTest, TablesAboutHeroesReferToExistingRows) {
  for (const auto& row : tables.heroBaseDataList) {
    EXPECT_TRUE(hasPicture(g_szTemplateHeroFile::head, row.icon)) << row.name;
  }
  for (const auto& row : tables.heroAptitude) {
    EXPECT_TRUE(isZeroOr(hasItem, row.item)) << row.spiritLevel;
  }

  for (const auto& row : tables.createRoleData) {
    EXPECT_TRUE(hasHero(row.partnerId)) << row.id;
  }
  for (const auto& row : tables.heroSkillBaseData) {
    EXPECT_TRUE(hasHero(row.hero) && hasSkill(row.skill)) << row.id;
  }
  for (const auto& row : tables.heroTuPoData) {
    EXPECT_TRUE(hasHero(row.firstHero) && hasHero(row.secondHero) && hasHero(row.result)) << row.result;
  }
  for (const auto& row : tables.heroEvolutionData) {
    for (const auto& step : row.steps) {
      for (const auto& material : step.materials) {
        EXPECT_TRUE(isZeroOr(hasItem, material.item)) << row.heroId;
      }
    }
  }
  for (const auto& row : tables.heroEquipInfoData) {
    for (const auto& combination : row.combinations) {
      for (const int32_t piece : combination.equipment) {
        EXPECT_TRUE(isZeroOr(hasEquipment, piece)) << row.heroId;
      }
    }
  }
}

TEST_F(ReferencesTest, TablesAboutSkillsReferToExistingRows) {
  for (const auto& row : tables.skillBaseData) {
    EXPECT_TRUE(isZeroOr(hasItem, row.bookItem)) << row.name;
    EXPECT_TRUE(hasPicture(g_szTemplateSkillIconFile, row.icon)) << row.name;
    EXPECT_NE(tables.skillDescData.GetRandSkillDescData(row.id), nullptr) << row.name;
    for (const auto& effect : row.states) {
      EXPECT_TRUE(isZeroOr(hasState, effect.id)) << row.name;
    }
  }

  for (const auto& row : tables.skillTanSuoData) {
    for (const auto& find : row.finds) {
      EXPECT_TRUE(hasGoods(find)) << row.name;
    }
  }
  for (const auto& row : tables.skillExchangeBaseData) {
    const bool isSkill = tables.skillBaseData.find(row.id) != nullptr;
    const bool offersBooks = row.offers[0].item != 0;
    EXPECT_NE(isSkill, offersBooks) << "Row " << row.id << " must offer either the skill with its id, or skill books.";
    for (const auto& offer : row.offers) {
      EXPECT_TRUE(isZeroOr(hasItem, offer.item)) << row.id;
    }
  }
  for (const auto& row : tables.heartDemonsBattleData) {
    EXPECT_TRUE(hasMission(row.missionId) &&
                tables.heartDemonsBattleData.getDemonsAndRushTimesConfigDataByType(row.chapter))
        << row.bossName;
  }
  for (const auto& row : tables.heartPracticeData) {
    EXPECT_TRUE(hasPicture("texture/daoj/dj_0%d.png", row.icon)) << row.name;
  }
}

TEST_F(ReferencesTest, TablesAboutTheStoryReferToExistingRows) {
  for (const auto& row : tables.chapterBaseDataList) {
    EXPECT_TRUE(hasMission(row.bossMission)) << row.name;
    for (const int32_t stage : row.missions) {
      EXPECT_TRUE(isZeroOr(hasMission, stage)) << row.name;
    }
  }

  for (const auto& row : tables.missionBaseDataList) {
    EXPECT_TRUE(tables.missionDropInfoList.GetMissionDropInfoByID(row.drop)) << row.name;
    EXPECT_EQ(row.monsterCount, row.usedMonsterSlots) << row.name << " must use the slots that have monsters.";
    for (const auto& enemy : row.monsters) {
      EXPECT_TRUE(isZeroOr(hasMonster, enemy.id)) << row.name;
    }
    EXPECT_TRUE(std::ranges::any_of(
        row.monsters,
        [&](const auto& enemy) {
          return enemy.id != 0 && tables.monsterBaseDataList.GetMonsterBaseByID(enemy.id)->picture == row.picture;
        }))
        << "The picture of " << row.name << " must show one of its monsters.";
  }

  for (const auto& row : tables.missionDropInfoList) {
    for (const auto& drop : row.drops) {
      EXPECT_TRUE(hasGoods(drop)) << row.id;
    }
  }

  for (const auto& row : tables.monsterBaseDataList) {
    EXPECT_TRUE(hasPicture(g_szTemplateMonsterIconFileHead, row.picture)) << row.name;
    for (const int32_t known : row.skills) {
      EXPECT_TRUE(isZeroOr(hasSkill, known)) << row.name;
    }
  }
}

TEST_F(ReferencesTest, TablesAboutItemsAndEquipmentReferToExistingRows) {
  for (const auto& row : tables.itemBaseDataList) {
    EXPECT_TRUE(hasPicture(g_szTemplateItemIconFile, row.icon)) << row.name;
    const bool isSkillBook = row.type == 7;
    EXPECT_TRUE(isSkillBook ? hasSkill(row.contentId) : isZeroOr(hasItem, row.contentId)) << row.name;
    EXPECT_TRUE(isZeroOr(hasItem, row.needItem) && isZeroOr(hasState, row.gemStateId)) << row.name;
  }
  for (const auto& row : tables.baoshiHechengBaseData) {
    EXPECT_TRUE(hasItem(row.gem) && hasItem(row.result)) << row.gem;
  }
  for (const auto& row : tables.equipBaseDataList) {
    EXPECT_TRUE(hasItem(row.enhanceItem) && std::ranges::all_of(row.punchItems, hasItem)) << row.name;
    EXPECT_TRUE(tables.smeltingBaseData.GetSSmeltingBaseDataByID(row.smeltId)) << row.name;
    EXPECT_TRUE(hasPicture(g_szTemplateEquipIconFile, row.icon)) << row.name;
    EXPECT_TRUE(row.suit == 0 || tables.equipSuitData.GetEquipSuitData(row.suit)) << row.name;
    for (const int32_t artifact : row.divine) {
      EXPECT_TRUE(artifact == 0 || tables.artifactBasedata.GetSArtifactBasedataByID(artifact)) << row.name;
    }
  }
  for (const auto& row : tables.equipSuitData) {
    EXPECT_TRUE(std::ranges::all_of(row.members, [&](int32_t piece) { return isZeroOr(hasEquipment, piece); }))
        << row.name;
  }
  for (const auto& row : tables.equipJinjieBaseData) {
    EXPECT_TRUE(hasEquipment(row.equip)) << row.id;
    for (const auto& material : row.materials) {
      EXPECT_TRUE(isZeroOr(hasItem, material.item)) << row.id;
    }
  }
}

TEST_F(ReferencesTest, TablesAboutRewardsAndEventsReferToExistingRows) {
  for (const auto& row : tables.mainLineRewardBaseData) {
    for (const auto& reward : row.rewards) {
      EXPECT_TRUE(hasGoods(reward)) << row.text;
    }
  }
  for (const auto& row : tables.loginRewardBaseData) {
    EXPECT_TRUE(hasGoods(row.reward)) << row.id;
  }
  for (const auto& row : tables.welfareInfoData) {
    EXPECT_TRUE(hasGoods(row.reward)) << row.name;
  }
  for (const auto& row : tables.monthSignData) {
    EXPECT_TRUE(hasGoods(row.reward)) << row.day;
  }
  for (const auto& row : tables.falserankData) {
    for (const auto& opponent : row.heroes) {
      EXPECT_TRUE(hasSkill(opponent.skill)) << row.name;
    }
  }
  for (const auto& row : tables.primordialSpiritData.reincarnations) {
    EXPECT_TRUE(hasItem(row.item)) << row.bonusText;
  }
  for (const auto& row : tables.reincarnationGuanKaData) {
    EXPECT_TRUE(tables.resetReincarnationGKData.getResetReincarnationGKConfigById(row.resetReward)) << row.title;
  }
  for (const auto& row : tables.playBattle) {
    EXPECT_TRUE(isZeroOr(hasHero, row.id)) << row.id;
  }
  for (const auto& row : tables.playBattle.actions) {
    EXPECT_TRUE(isZeroOr(hasSkill, row.skill)) << row.skill;
  }
  for (const auto& row : tables.mammonsData) {
    EXPECT_TRUE(tables.redPackData.getRedPackDataByType(row.redPack) && isZeroOr(hasItem, row.levelUpItem))
        << row.level;
  }
  for (const auto& row : tables.resetReincarnationGKData) {
    EXPECT_TRUE(hasItem(row.item)) << row.id;
  }
}

// Checks rows without which the login or the first battles of a new player would fail.
TEST_F(ContentTest, TablesHaveAllRowsThatNewPlayersNeed) {
  CGameDataManager tables;
  tables.InitAllData();
  constexpr int32_t kCharacterClasses = 3, kPartners = 6, kHighestLevel = 100, kFirstGuideStep = 2001;
  for (int32_t characterClass = 1; characterClass <= kCharacterClasses; characterClass++) {
    const int32_t key = characterClass * 256 + kMale;  // high byte: character class; low byte: sex
    EXPECT_TRUE(tables.createRoleData.GetCreateRoleDataByID(key)) << characterClass;
    EXPECT_TRUE(tables.heroBaseDataList.GetHeroBaseByID(characterClass)) << "lead hero " << characterClass;
  }
  EXPECT_EQ(tables.heroBaseDataList.partnerCount(), kPartners);
  for (int32_t level = 1; level <= kHighestLevel; level++) {
    EXPECT_TRUE(tables.playerBaseDataList.GetPlayerBaseByID(level)) << level;
  }
  EXPECT_TRUE(tables.freshmanGuideData.getFreshmanGuideInfo(kFirstGuideStep));

  for (const int32_t sex : {kFemale, kMale}) {
    const char* name = tables.roleNameBaseData.GetRoleNameBase(sex);
    ASSERT_TRUE(name);
    EXPECT_GE(strlen(name), 4) << "Shorter names are refused.";
  }

  // Sentences that describe a battle, by the attacker's weapon and by the result for the target.
  constexpr uint32_t kWeapons = 4, kResults = 3;
  for (uint32_t weapon = 0; weapon < kWeapons; weapon++) {
    EXPECT_TRUE(tables.attackDescData.GetRandAtkDescData(weapon)) << weapon;
  }
  for (uint32_t result = 0; result < kResults; result++) {
    EXPECT_TRUE(tables.attackDescData.GetRandDefDescData(result)) << result;
  }

  EXPECT_TRUE(tables.worldBossData.getWorldBossConfig());
  EXPECT_THAT(reportedErrors(), IsEmpty());
}

TEST_F(ContentTest, EachStartOfTheGameSuggestsOtherNames) {
  CGameDataManager tables;
  tables.InitAllData();
  constexpr size_t kNamesPerStart = 3;
  std::set<std::string> suggestedNames;
  for (int start = 0; start < 5; ++start) {
    srand48(0);  // the state of the random numbers when a process starts
    for (size_t i = 0; i < kNamesPerStart; ++i) {
      suggestedNames.insert(tables.roleNameBaseData.GetRoleNameBase(kFemale));
    }
  }
  EXPECT_GT(suggestedNames.size(), kNamesPerStart)
      << "If each start suggested the same names, players would soon have taken all of them.";
}

}  // namespace
