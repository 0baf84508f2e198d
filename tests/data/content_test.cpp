/*
 * Loads the tables of the game with CGameDataManager and checks both the loading and the content.
 * The tests of ContentTest cover loading: how often it happens, what it logs, and what happens to
 * missing files. LoadedTablesTest loads all tables before each test, and its tests go through the
 * rows and look up the ids and pictures that these refer to. Errors gather in the log and in
 * `logged` until reportedErrors() returns them and forgets them. The fixture calls it after each
 * test and expects nothing, so a test that causes an error on purpose must call it first.
 */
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

// Gives each test the content folder as the root for file names such as "data/HeroBaseData.txt".
// Tests that need other roots replace it before they load anything.
class ContentTest : public test::DataTest {
 protected:
  ContentTest() { engine::files::setRoots({kContentFolder}); }
  // This also runs after tests that never call StaticInit, so StaticDestroy must accept that there
  // is no instance.
  ~ContentTest() override { CGameDataManager::StaticDestroy(); }

  static bool loadTextTable(const std::string& path, TextTable& table) { return LoadFromOriFileAndriod(path, table); }
};

TEST_F(ContentTest, TablesAreCreatedOnlyOnce) {
  CGameDataManager::StaticInit();
  const CGameDataManager* tables = CGameDataManager::Instance;
  CGameDataManager::StaticInit();
  // The second StaticInit must keep the object, because pointers to the instance or its tables
  // would otherwise become invalid.
  EXPECT_EQ(CGameDataManager::Instance, tables);
}

TEST_F(ContentTest, TablesAreLoadedOnlyOnce) {
  // This manager is separate from CGameDataManager::Instance, so its first InitAllData finds no
  // loaded data, whatever other tests did.
  CGameDataManager tables;
  tables.InitAllData();
  // Removes the lines of the first load. The second call must then log only its refusal, and no
  // file names, which would show that files were read again.
  logged.clear();
  tables.InitAllData();
  EXPECT_THAT(logged, ElementsAre("have load data before now"));
}

TEST_F(ContentTest, LoadingLogsTheNameOfEachFile) {
  CGameDataManager tables;
  tables.InitAllData();
  EXPECT_EQ(logged.front(), "CGameDataManager::InitAllData");
  EXPECT_THAT(logged, Contains("data/HeroBaseData.txt"));
  EXPECT_THAT(logged, Contains(kContentFolder + "/data/ldlhBaseData.dat"))
      << "Only binary files are logged with their whole path.";
  EXPECT_EQ(logged.back(), "CGameDataManager::InitAllData-End");
  // With N files, exactly N + 2 lines are expected, so any additional message during loading also
  // fails here.
  EXPECT_EQ(logged.size(), tables.files().size() + 2)
      << "One line for each file, one at the beginning, one at the end.";
}

TEST_F(ContentTest, TablesLoadFromARelativeFolder) {
  // The path is relative to the working directory of the test, so this directory must not change
  // before the tables are loaded.
  engine::files::setRoots({std::filesystem::relative(kContentFolder)});
  CGameDataManager tables;
  tables.InitAllData();
  // Depends on the wording "is missing" that MissingFilesAreReported checks. If the message
  // changes, this line must change too, or it would no longer notice a missing file.
  EXPECT_THAT(logged, Not(Contains(HasSubstr("missing")))) << "All files must be found.";
  const auto& tableFromABinaryFile = tables.ldlhBaseDataList;
  EXPECT_GT(tableFromABinaryFile.size(), 0) << "Binary files must be read, too.";
}

TEST_F(ContentTest, MissingFilesAreReported) {
  engine::files::setRoots({});  // no file can be found
  CGameDataManager tables;
  tables.InitAllData();
  // One file for each way of loading, as text and as binary data. Both messages must appear, so
  // loading has to go on after a missing file.
  const std::string textFile = "data/HeroBaseData.txt", binaryFile = "data/ldlhBaseData.dat";
  EXPECT_THAT(logged, Contains(textFile + " is missing: its table stays empty"));
  EXPECT_THAT(logged, Contains(binaryFile + " is missing: its table stays empty"));
}

TEST_F(ContentTest, EveryRowHasAsManyCellsAsTheHeaderSays) {
  // Goes through the source folder itself instead of the list of the manager, so a new file is
  // checked as soon as it is there. A file that isn't a text table must be added to the exceptions
  // below.
  for (const auto& entry : std::filesystem::recursive_directory_iterator(kSourceFolder + "/content/data")) {
    const std::string name = entry.path().filename().string();
    const bool isPlainText = name == "SensitiveWord.txt" || name == "Strategy.txt" || name == "help.txt";
    if (!entry.is_regular_file() || isPlainText) continue;

    TextTable table;
    EXPECT_TRUE(loadTextTable(entry.path().string(), table)) << name;
    for (size_t i = 0; i < table.rowCount(); i++) {
      // A row has one cell more than it has separators: "a^b^c" has two separators and three
      // cells. An empty row counts as one cell, so it fails in a table with several columns.
      EXPECT_EQ(std::ranges::count(table.row(i), '^') + 1, table.columnCount) << name << " row " << i;
    }
  }
}

// Loads all tables before each test. The test fails if an error is reported, either while the tables are loaded or by a
// lookup of a missing row.
class LoadedTablesTest : public ContentTest {
 protected:
  using Check = std::function<bool(int32_t id)>;
  static constexpr bool kAsTextFiles = true;
  static constexpr int32_t kFemale = 0, kMale = 1;

  // Names of picture files, with a placeholder for the number of the picture.
  static constexpr auto kHeroPicture = g_szTemplateHeroFile::head, kMonsterPicture = g_szTemplateMonsterIconFileHead,
                        kSkillPicture = g_szTemplateSkillIconFile, kItemPicture = g_szTemplateItemIconFile,
                        kEquipmentPicture = g_szTemplateEquipIconFile;

  // Errors during this load don't fail the test at once. They wait in the log and in `logged`
  // until reportedErrors() is called, at the latest in TearDown.
  LoadedTablesTest() { tables.InitAllData(); }
  // Runs before the destructors, while the log is still open and the tables still exist. Errors
  // that the test has already fetched with reportedErrors() don't count again.
  void TearDown() override { EXPECT_THAT(reportedErrors(), IsEmpty()); }

  // Returns whether the thing exists that a reward, a drop or an offer contains.
  template <class Goods>
  bool hasGoods(const Goods& goods) const {
    // The kind decides which table the id belongs to, so the same number can stand for an item in
    // one reward and for a hero in another.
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
        // A kind without a case of its own fails if it has an id. A new kind of goods that has a
        // table therefore needs a case above.
        return goods.id == 0;  // silver and other goods that have no id
    }
  }
  // Returns whether a cell is empty, which gives the id 0, or the id exists.
  static bool isEmptyOr(const Check& exists, int32_t id) { return id == 0 || exists(id); }
  static bool hasPicture(const char* file, int32_t icon) { return engine::files::exists(formatText(file, icon)); }
  // Returns whether the battle log has a sentence about a skill.
  bool hasSentenceForSkill(int32_t id) const {
    return tables.skillDescData.GetRandSkillDescData(static_cast<uint32_t>(id));
  }

  // Returns whether a new player can choose a character class. All new roles are male.
  bool canBeChosen(int32_t characterClass) const {
    // The key holds the class above the lowest eight bits and the gender in them. Class 2 and male
    // give 2 * 256 + 1 = 513.
    return tables.createRoleData.GetCreateRoleDataByID(characterClass << 8 | kMale);
  }

  // Declared before the references below, because members are initialized in the order of their
  // declaration and the references are bound to parts of this object.
  CGameDataManager tables;
  const CHeroTuPoData& breakthroughs = tables.heroTuPoData;
  const CSkillTanSuoData& caves = tables.skillTanSuoData;
  const CBaoshiHechengBaseData& gemMerges = tables.baoshiHechengBaseData;
  const CEquipJinjieBaseData& rankUps = tables.equipJinjieBaseData;
  const HeartDemonsBattleData& bossesOfTrials = tables.heartDemonsBattleData;

  // These checks are objects rather than methods, so that isEmptyOr can take any of them as an
  // argument. A lookup may report a missing row as an error, which is why isEmptyOr compares the
  // id with 0 before it calls the check.
  const Check hasHero = [this](int32_t id) { return tables.heroBaseDataList.GetHeroBaseByID(id) != nullptr; };
  const Check hasItem = [this](int32_t id) { return tables.itemBaseDataList.GetItemBaseByID(id) != nullptr; };
  const Check hasEquipment = [this](int32_t id) { return tables.equipBaseDataList.GetEquipBaseByID(id) != nullptr; };
  const Check hasSkill = [this](int32_t id) { return tables.skillBaseData.GetSkillBaseDataByID(id) != nullptr; };
  const Check hasState = [this](int32_t id) { return tables.stateBaseData.GetStateBaseDataByID(id) != nullptr; };
  const Check hasMission = [this](int32_t id) { return tables.missionBaseDataList.GetMissionBaseByID(id) != nullptr; };
  const Check hasMonster = [this](int32_t id) { return tables.monsterBaseDataList.GetMonsterBaseByID(id) != nullptr; };
  const Check hasEquipmentSet = [this](int32_t id) { return tables.equipSuitData.GetEquipSuitData(id) != nullptr; };
  const Check hasConditionsOfTrial = [this](int32_t chapter) {
    return bossesOfTrials.getDemonsAndRushTimesConfigDataByType(chapter) != nullptr;
  };
  const Check hasDivineAttribute = [this](int32_t id) { return tables.artifactBasedata.find(id) != nullptr; };
};

// A server can have its own board events ("activities"), so their tables are loaded again when the player enters it.
TEST_F(LoadedTablesTest, TablesOfBoardEventsAreLoadedAgainForAServer) {
  constexpr int32_t kServer = 1;
  // One for the list of events, six for gifts, one for the merchant, and one for the treasure hunt.
  constexpr size_t kEventTables = 9;
  // Removes the lines of InitAllData, so that only those of the refresh are counted. Error lines
  // in game.log are not affected, so the call of reportedErrors() below still finds them.
  logged.clear();
  tables.RefreshActivityData(kServer, kAsTextFiles);
  // Must come before reportedErrors(), which empties `logged`.
  EXPECT_EQ(logged.size(), kEventTables) << "The log must have a line for each loaded table.";
  EXPECT_THAT(reportedErrors(), IsEmpty());
}

TEST_F(LoadedTablesTest, ServerWithoutTablesOfBoardEventsIsReported) {
  constexpr int32_t kUnknownServer = 77;
  tables.RefreshActivityData(kUnknownServer, kAsTextFiles);
  // Fetching the error here also removes it, otherwise TearDown would find it and fail the test.
  // It must be the only one: without a row for the server, no further table may report a failure.
  EXPECT_THAT(reportedErrors(),
              ElementsAre("CActivityMappingData::GetActivityMappingData(int32_t serverId)[77] failed"))
      << "The table ActivityMapping lists the board events (\"activities\") of each known server.";
}

TEST_F(LoadedTablesTest, FirstPartnersAndHeroesOfBreakthroughsExist) {
  for (const auto& row : tables.createRoleData) {
    EXPECT_TRUE(hasHero(row.partnerId)) << "missing hero " << row.partnerId << ", the first partner of a new player";
  }
  for (const auto& row : breakthroughs) {
    // All three heroes are required. An id of 0 is not accepted as an empty cell here.
    for (const int32_t hero : {row.firstHero, row.secondHero, row.result}) {
      EXPECT_TRUE(hasHero(hero)) << "missing hero " << hero << " in the breakthrough that turns two heroes into "
                                 << row.result;
    }
  }
}

TEST_F(LoadedTablesTest, HeroesHaveExistingPicturesSkillsAndItems) {
  for (const auto& hero : tables.heroBaseDataList) {
    EXPECT_TRUE(hasPicture(kHeroPicture, hero.icon)) << "missing picture of hero " << hero.name;
  }
  for (const auto& row : tables.heroSkillBaseData) {
    // The hero and the skill of such a row are both required, unlike the items and pieces of
    // equipment below, whose cells may be empty.
    EXPECT_TRUE(hasHero(row.hero)) << "missing hero " << row.hero << ", who learns skill " << row.skill;
    EXPECT_TRUE(hasSkill(row.skill)) << "missing skill " << row.skill << ", which hero " << row.hero << " learns";
  }
  for (const auto& row : tables.heroAptitude) {
    EXPECT_TRUE(isEmptyOr(hasItem, row.item))
        << "missing item " << row.item << ", which feeds a hero's spirit at level " << row.spiritLevel;
  }
  for (const auto& row : tables.heroEvolutionData) {
    // Three levels are nested here: a hero has steps, and a step has materials. A step may use
    // fewer materials than it has cells, and the remaining cells give the id 0.
    for (const auto& step : row.steps) {
      for (const auto& material : step.materials) {
        EXPECT_TRUE(isEmptyOr(hasItem, material.item))
            << "missing item " << material.item << " for the evolution of hero " << row.heroId;
      }
    }
  }
  for (const auto& row : tables.heroEquipInfoData) {
    for (const auto& combination : row.combinations) {
      for (const int32_t piece : combination.equipment) {
        EXPECT_TRUE(isEmptyOr(hasEquipment, piece))
            << "missing piece " << piece << ", which gives hero " << row.heroId << " a bonus";
      }
    }
  }
}

TEST_F(LoadedTablesTest, TablesAboutSkillsReferToExistingRowsAndPictures) {
  for (const auto& row : tables.skillBaseData) {
    EXPECT_TRUE(isEmptyOr(hasItem, row.bookItem))
        << "missing book " << row.bookItem << ", which teaches skill " << row.name;
    EXPECT_TRUE(hasPicture(kSkillPicture, row.icon)) << "missing picture of skill " << row.name;
    // Each skill needs a sentence, while its book above and its states below may be absent.
    EXPECT_TRUE(hasSentenceForSkill(row.id)) << "missing sentence of the battle log about skill " << row.name;
    for (const auto& effect : row.states) {
      EXPECT_TRUE(isEmptyOr(hasState, effect.id))
          << "missing state " << effect.id << ", which skill " << row.name << " causes";
    }
  }
  for (const auto& row : tables.skillExchangeBaseData) {
    for (const auto& offer : row.offers) {
      EXPECT_TRUE(isEmptyOr(hasItem, offer.item)) << "missing skill book " << offer.item << " of the skill exchange";
    }
  }
}

TEST_F(LoadedTablesTest, HeartMethodsHavePictures) {
  for (const auto& heartMethod : tables.heartPracticeData) {
    // The name has a fixed 0 before the number, so icon 3 gives "dj_03.png" and icon 12 gives
    // "dj_012.png".
    EXPECT_TRUE(hasPicture("texture/daoj/dj_0%d.png", heartMethod.icon)) << heartMethod.name;
  }
}

// A trial is a chapter of five bosses. Its conditions are a player level and a number of attempts per day.
TEST_F(LoadedTablesTest, BossesOfTrialsHaveAMissionAndConditions) {
  for (const auto& boss : bossesOfTrials) {
    EXPECT_TRUE(hasMission(boss.missionId)) << "missing mission " << boss.missionId << " against " << boss.bossName;
    // The conditions belong to the chapter and not to the single boss, so the bosses of one trial
    // all look up the same row.
    EXPECT_TRUE(hasConditionsOfTrial(boss.chapter))
        << "missing conditions of trial " << boss.chapter << " with " << boss.bossName;
  }
}

TEST_F(LoadedTablesTest, EachRowOfTheSkillExchangeOffersEitherASkillOrSkillBooks) {
  for (const auto& row : tables.skillExchangeBaseData) {
    // Uses find because a row with books has no skill of this id. That is no error, and reporting
    // it as one would make TearDown fail.
    const bool offersSkill = tables.skillBaseData.find(row.id) != nullptr;  // the row then has the id of the skill
    // Only the first offer is examined, so books must be listed from the first cell on. A row with
    // books only in later cells would count as a row without books.
    const bool offersBooks = row.offers[0].item != 0;
    // Two different values mean that exactly one of them is true. A row with both a skill and
    // books fails, and so does a row with neither.
    EXPECT_NE(offersSkill, offersBooks) << "row " << row.id;
  }
}

TEST_F(LoadedTablesTest, TablesAboutTheStoryReferToExistingRowsAndPictures) {
  for (const auto& row : tables.chapterBaseDataList) {
    // The mission against the boss is required, whereas the list of missions below may have empty
    // cells.
    EXPECT_TRUE(hasMission(row.bossMission))
        << "missing mission " << row.bossMission << " against the boss of chapter " << row.name;
    for (const int32_t mission : row.missions) {
      EXPECT_TRUE(isEmptyOr(hasMission, mission)) << "missing mission " << mission << " of chapter " << row.name;
    }
  }
  for (const auto& row : tables.missionBaseDataList) {
    // Each mission must name an existing list, even if it drops nothing. An id of 0 is not
    // accepted as "no drops".
    EXPECT_TRUE(tables.missionDropInfoList.GetMissionDropInfoByID(row.drop))
        << "missing list " << row.drop << " with the drops of mission " << row.name;
    for (const auto& monster : row.monsters) {
      EXPECT_TRUE(isEmptyOr(hasMonster, monster.id)) << "missing monster " << monster.id << " of mission " << row.name;
    }
  }
  for (const auto& row : tables.missionDropInfoList) {
    for (const auto& drop : row.drops) {
      // An unused cell passes only if its kind is none of those with a table and its id is 0.
      EXPECT_TRUE(hasGoods(drop)) << "missing goods " << drop.id << " in list " << row.id << " of the drops";
    }
  }
  for (const auto& row : tables.monsterBaseDataList) {
    EXPECT_TRUE(hasPicture(kMonsterPicture, row.picture)) << "missing picture of monster " << row.name;
    for (const int32_t skill : row.skills) {
      EXPECT_TRUE(isEmptyOr(hasSkill, skill)) << "missing skill " << skill << " of monster " << row.name;
    }
  }
}

// The file lists the monsters of each mission, and also states their number (`usedMonsterSlots`). When the game loads
// the file, it counts the listed monsters (`monsterCount`).
TEST_F(LoadedTablesTest, MissionsStateTheirNumberOfMonstersCorrectly) {
  for (const auto& mission : tables.missionBaseDataList) {
    // If the file states three monsters but lists only two, this compares 3 with 2 and fails.
    EXPECT_EQ(mission.usedMonsterSlots, mission.monsterCount) << "The file states a wrong number for " << mission.name;
  }
}

TEST_F(LoadedTablesTest, PictureOfEachMissionShowsOneOfItsMonsters) {
  for (const auto& mission : tables.missionBaseDataList) {
    const bool showsMonster = std::ranges::any_of(mission.monsters, [&](const auto& slot) {
      const auto* monster = tables.monsterBaseDataList.find(slot.id);  // null if the slot is empty
      // Compares the pictures and not the ids, so any monster of the mission with this picture
      // will do. A mission without monsters fails, because no slot can match.
      return monster && monster->picture == mission.picture;
    });
    EXPECT_TRUE(showsMonster) << "mission " << mission.name;
  }
}

TEST_F(LoadedTablesTest, TablesAboutItemsReferToExistingRowsAndPictures) {
  for (const auto& row : tables.itemBaseDataList) {
    // The type decides what `contentId` means: the id of a skill for type 7, and otherwise the id
    // of an item. A skill book must have one, but other items may have an empty cell.
    const bool isSkillBook = row.type == 7;
    if (isSkillBook) {
      EXPECT_TRUE(hasSkill(row.contentId)) << "missing skill " << row.contentId << ", which is taught by " << row.name;
    } else {
      EXPECT_TRUE(isEmptyOr(hasItem, row.contentId)) << "missing item " << row.contentId << " inside " << row.name;
    }
    EXPECT_TRUE(isEmptyOr(hasItem, row.needItem)) << "missing key " << row.needItem << " of chest " << row.name;
    EXPECT_TRUE(isEmptyOr(hasState, row.gemStateId))
        << "missing state " << row.gemStateId << ", which gem " << row.name << " causes";
    EXPECT_TRUE(hasPicture(kItemPicture, row.icon)) << "missing picture of item " << row.name;
  }
  for (const auto& row : gemMerges) {
    // A merge needs both its gem and its result, so neither cell may be empty.
    EXPECT_TRUE(hasItem(row.gem)) << "missing gem " << row.gem << ", which can be merged";
    EXPECT_TRUE(hasItem(row.result)) << "missing gem " << row.result << ", the result of merging gem " << row.gem;
  }
}

TEST_F(LoadedTablesTest, TablesAboutEquipmentReferToExistingRowsAndPictures) {
  for (const auto& row : tables.equipBaseDataList) {
    EXPECT_TRUE(hasItem(row.enhanceItem)) << "missing item " << row.enhanceItem << " for enhancing " << row.name;
    for (const int32_t item : row.punchItems) {
      // Each cell of this list must be filled, unlike the cells for divine attributes below.
      EXPECT_TRUE(hasItem(item)) << "missing item " << item << ", which opens a gem slot of " << row.name;
    }
    EXPECT_TRUE(tables.smeltingBaseData.GetSSmeltingBaseDataByID(row.smeltId))
        << "missing result " << row.smeltId << " of smelting " << row.name;
    EXPECT_TRUE(hasPicture(kEquipmentPicture, row.icon)) << "missing picture of " << row.name;
    EXPECT_TRUE(isEmptyOr(hasEquipmentSet, row.suit)) << "missing equipment set " << row.suit << " of " << row.name;
    for (const int32_t divineAttribute : row.divine) {
      EXPECT_TRUE(isEmptyOr(hasDivineAttribute, divineAttribute))
          << "missing divine attribute " << divineAttribute << " of " << row.name;
    }
  }
  for (const auto& row : tables.equipSuitData) {
    // A piece names its set and a set names its pieces. The test checks that each side exists, but
    // not that the two agree.
    for (const int32_t piece : row.members) {
      EXPECT_TRUE(isEmptyOr(hasEquipment, piece)) << "missing piece " << piece << " of set " << row.name;
    }
  }
  for (const auto& row : rankUps) {
    EXPECT_TRUE(hasEquipment(row.equip)) << "missing piece " << row.equip << ", which can be ranked up";
    for (const auto& material : row.materials) {
      EXPECT_TRUE(isEmptyOr(hasItem, material.item))
          << "missing item " << material.item << " for the rank-up of piece " << row.equip;
    }
  }
}

TEST_F(LoadedTablesTest, TablesAboutRewardsAndEventsReferToExistingRows) {
  for (const auto& row : tables.mainLineRewardBaseData) {
    for (const auto& reward : row.rewards) {
      EXPECT_TRUE(hasGoods(reward)) << "missing reward for task " << row.text;
    }
  }
  for (const auto& cave : caves) {
    // Finds can be of several kinds, so hasGoods chooses the table for each of them by its kind.
    for (const auto& reward : cave.finds) {
      EXPECT_TRUE(hasGoods(reward)) << "missing reward " << reward.id << " for exploring cave " << cave.name;
    }
  }
  for (const auto& row : tables.loginRewardBaseData) {
    EXPECT_TRUE(hasGoods(row.reward)) << "missing item of login reward " << row.id;
  }
  for (const auto& row : tables.welfareInfoData) {
    EXPECT_TRUE(hasGoods(row.reward)) << "missing reward for daily task " << row.name;
  }
  for (const auto& row : tables.monthSignData) {
    // A one-byte integer would be printed as a character, so int{} makes sure that the message
    // shows a number.
    EXPECT_TRUE(hasGoods(row.reward)) << "missing reward for sign-in " << int{row.day};
  }

  for (const auto& row : tables.falserankData) {
    for (const auto& hero : row.heroes) {
      EXPECT_TRUE(hasSkill(hero.skill)) << "missing skill of a hero of opponent " << row.name;
    }
  }
  // The scripted battle has two lists: the loop over `playBattle` itself gives the fighters, and
  // `actions` gives what they do. Both may have rows with the id 0.
  for (const auto& row : tables.playBattle) {
    EXPECT_TRUE(isEmptyOr(hasHero, row.id)) << "missing fighter " << row.id << " of the scripted battle";
  }
  for (const auto& row : tables.playBattle.actions) {
    EXPECT_TRUE(isEmptyOr(hasSkill, row.skill)) << "missing skill " << row.skill << " in the scripted battle";
  }

  for (const auto& row : tables.primordialSpiritData.reincarnations) {
    EXPECT_TRUE(hasItem(row.item)) << "missing food of the spirit with the bonus " << row.bonusText;
  }
  for (const auto& row : tables.reincarnationGuanKaData) {
    // A stage leads to its item in two steps: it names a reset reward, and the reward names the
    // item. The next loop checks the second step for all rewards.
    EXPECT_TRUE(tables.resetReincarnationGKData.getResetReincarnationGKConfigById(row.resetReward))
        << "missing reward for resetting stage " << row.title;
  }
  for (const auto& row : tables.resetReincarnationGKData) {
    EXPECT_TRUE(hasItem(row.item)) << "missing item in reset reward " << row.id;
  }
  for (const auto& row : tables.mammonsData) {
    // Each level needs a red packet, but the item that pays for the next level may be absent.
    EXPECT_TRUE(tables.redPackData.getRedPackDataByType(row.redPack))
        << "missing red packet at level " << int{row.level};
    EXPECT_TRUE(isEmptyOr(hasItem, row.levelUpItem)) << "missing item that pays for the level after " << int{row.level};
  }
}

TEST_F(LoadedTablesTest, NewPlayersCanChooseEachCharacterClass) {
  for (const int32_t characterClass : {1, 2, 3}) {
    EXPECT_TRUE(canBeChosen(characterClass)) << "class " << characterClass;

    // The ids 1, 2 and 3 are therefore reserved in the table of heroes. Giving one of them to
    // another hero would still pass here, because only the existence of the row is checked.
    const int32_t leadHero = characterClass;  // the lead hero of a class has the same id as the class
    EXPECT_TRUE(tables.heroBaseDataList.GetHeroBaseByID(leadHero)) << "lead hero of class " << characterClass;
  }
}

TEST_F(LoadedTablesTest, AllNamesThatCanBeSuggestedAreLongEnough) {
  constexpr size_t kMinBytes = 4;  // the game refuses shorter names
  constexpr int32_t kSurname = 1;  // the game never suggests a surname
  for (const auto& name : tables.roleNameBaseData) {
    if (name.kind == kSurname) continue;
    // strlen counts bytes and not characters. A Chinese character takes three bytes in UTF-8, so a
    // name of one such character is too short, and a name of two has six bytes and passes.
    EXPECT_GE(strlen(name.text), kMinBytes) << name.text;
  }
}

TEST_F(LoadedTablesTest, PartnerAndTheHeroThatHeBecomesCountAsOne) {
  constexpr int kPartners = 6;  // the table has 12 rows for them, because each one can become another hero
  // Both rows of a partner must be counted as one, so 12 rows give 6. The constant must change
  // when the content gets another partner.
  EXPECT_EQ(tables.heroBaseDataList.partnerCount(), kPartners);
}

TEST_F(LoadedTablesTest, PlayersCanReachLevel100) {
  for (int32_t level = 1; level <= 100; level++) {
    EXPECT_TRUE(tables.playerBaseDataList.GetPlayerBaseByID(level)) << "level " << level;
  }
}

TEST_F(LoadedTablesTest, BattleLogHasASentenceForEachWeaponAndResult) {
  // The number selects the sentences of a kind of weapon, and 3 covers each weapon that has no
  // kind of its own. The names are only for the message of a failed test.
  const std::pair<uint32_t, const char*> weapons[] = {{0, "sword"}, {1, "sabre"}, {2, "zither"}, {3, "other weapon"}};
  for (const auto& [weapon, name] : weapons) {
    EXPECT_TRUE(tables.attackDescData.GetRandAtkDescData(weapon)) << name;
  }
  const std::pair<uint32_t, const char*> results[] = {
      {0, "first target was hit"}, {1, "no damage"}, {2, "further target was hit"}};
  for (const auto& [result, description] : results) {
    EXPECT_TRUE(tables.attackDescData.GetRandDefDescData(result)) << description;
  }
}

TEST_F(LoadedTablesTest, BeginnersGuideHasItsFirstStep) {
  constexpr int32_t kFirstStep = 2001;
  EXPECT_TRUE(tables.freshmanGuideData.getFreshmanGuideInfo(kFirstStep));
}

TEST_F(LoadedTablesTest, WorldBossHasAConfiguration) { EXPECT_TRUE(tables.worldBossData.getWorldBossConfig()); }

// The system's random numbers are the same after each start of the game.
TEST_F(LoadedTablesTest, SuggestedNamesDoNotDependOnTheSystemsRandomNumbers) {
  constexpr size_t kNamesPerReset = 3;
  // A set keeps each name once. If the names followed the system's random numbers, all five resets
  // would give the same three names, and the set could not grow beyond three.
  std::set<std::string> differentNames;
  for (int reset = 0; reset < 5; ++reset) {
    srand48(0);  // resets the system's random numbers
    for (size_t i = 0; i < kNamesPerReset; ++i) {
      differentNames.insert(tables.roleNameBaseData.GetRoleNameBase(kFemale));
    }
  }
  // One name more than a single reset can give is enough, so the test tolerates names that come up
  // repeatedly by chance among the 15.
  EXPECT_GT(differentNames.size(), kNamesPerReset)
      << "If each reset repeated the same names, players would soon have taken all of them.";
}

}  // namespace
