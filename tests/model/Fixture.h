#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "Classes/Core/UiCallbacks.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/ClientState.h"
#include "Classes/GameLogic/Player.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "tests/data/Fixture.h"
#include "tests/support/TemporaryFolder.h"

namespace Halvorn::Data {

// Columns of the configuration tables that the tests fill.
namespace HeroColumn {
enum { Id, Name, Quality, Race = 7, HighestLevel, Properties = 11, Potential = 55, Skill, NextHero = 58 };
}
namespace LevelColumn {  // levels of heroes, and levels of players, which also have a stamina limit
enum { Level, Experience, StaminaLimit = 7 };
}
namespace ItemColumn {
enum { Id, Name, Kind, Quality = 15, GemState = 20 };
}
namespace StateColumn {
enum { Id, Name, Kind = 3, ValueKind = 12, Property, Value };
}
namespace EquipColumn {  // ScoreGrowth and EnergyGrowth are per enhancement
enum { Id, Name, Race = 3, Slot, Quality, Set = 38 };
enum { FirstProperty = 20, FirstValue, SecondProperty, SecondValue, ScoreGrowth, Energy = 29, EnergyGrowth };
}  // namespace EquipColumn
namespace SkillColumn {
enum { Id, Name, Quality = 15 };
}

// Ids of rows that the fixture below adds to these tables.
constexpr uint16_t kLeadHero = 1, kPartner = 10, kOtherPartner = 11;        // partners have the ids 10 to 13
constexpr uint16_t kGem = 500, kItem = 501, kOtherItem = 502, kBook = 510;  // items have the ids 500 to 510
constexpr uint16_t kSkill = 101;                                            // skills have the ids 100 to 140
constexpr uint16_t pieceId(int slot, int quality) { return static_cast<uint16_t>(1000 * slot + quality); }

// A signed-in player, and small configuration tables:
// - All heroes have the strength kStrength at level 1. They and the player need kExperiencePerLevel for each level.
// - A gem adds kGemBonus to its wearer's intelligence. The skill book has the quality 3.
// - There is a piece of equipment for each of the slots 1 to 10 and each of the qualities 1 to 4.
class ModelTest : public testing::Test {
 protected:
  static constexpr int kGemBonus = 30;
  static constexpr int kExperiencePerLevel = 100, kHighestHeroLevel = 50;
  static constexpr double kStrength = 10, kStrengthPerLevel = 0.5;

  using Row = std::map<int, std::string>;  // cells by column; a missing cell is 0

  void SetUp() override {
    CGameDataManager::StaticInit();
    loadTables();
  }

  void TearDown() override {
    g_player.ReloadAllData();
    ReInitializeData();
    g_uiCallbacks = {};
    engine::releaseClock();
  }

  // Replaces the rows of a table.
  void load(TableFile& table, const std::vector<Row>& rows) {
    const auto columnCount = static_cast<int>(table.format().columnCount);
    std::vector<std::string> lines;
    for (const Row& row : rows) {
      std::string& line = lines.emplace_back();
      for (int column = 0; column < columnCount; column++) {
        const auto cell = row.find(column);
        if (column > 0) line += '^';
        line += cell != row.end() ? cell->second : "0";
      }
    }
    const std::string path = folder_.path / "table.txt";
    ASSERT_TRUE(engine::files::write(path, test::textTable(columnCount, lines)));
    ASSERT_TRUE(table.LoadFromFile(path));
  }

  static std::string str(int value) { return std::to_string(value); }
  // Returns the cell for a value that the table has in hundredths.
  static std::string hundredths(double value) { return str(static_cast<int>(value * 100)); }

  // Adds a hero to the player's heroes. Without a slot, he isn't in the lineup.
  CHero* addHero(uint16_t id, uint64_t uid, int16_t lineupSlot = -1) {
    auto hero = CHero::CreateDropHero(id, uid);
    hero->position = lineupSlot;
    CHero* added = g_player.Put(std::move(hero));
    g_player.initializeHeroDisplayList(*added);
    return added;
  }

 private:
  void loadTables() {
    loadHeroes();
    loadLevels();
    loadItems();
    loadEquipment();
    loadSkills();
    loadLineupSlots();
  }

  void loadHeroes() {
    std::vector<Row> heroes;
    for (const int id : {1, 10, 11, 12, 13}) {
      using namespace HeroColumn;
      const int quality = id % 10;
      const std::string highestLevel = str(kHighestHeroLevel);
      Row hero = {{Id, str(id)},   {Name, "hero"}, {Quality, str(quality)}, {Race, "1"}, {HighestLevel, highestLevel},
                  {Potential, "3"}};
      // The properties 0 to 6 are the strength, and 2 to 7 times the strength.
      for (int property = 0; property < 7; property++) {
        const int factor = property + 1;
        hero[Properties + 2 * property] = hundredths(factor * kStrength);
        hero[Properties + 2 * property + 1] = hundredths(factor * kStrengthPerLevel);
      }
      heroes.push_back(hero);
    }
    load(tables().heroBaseDataList, heroes);
  }

  // Loads the levels of heroes, and those of players.
  void loadLevels() {
    std::vector<Row> levels;
    for (int level = 1; level <= 60; level++) {
      levels.push_back({{LevelColumn::Level, str(level)}, {LevelColumn::Experience, str(kExperiencePerLevel)}});
    }
    load(tables().heroExpIntervalData, levels);
    for (Row& level : levels) {
      level[LevelColumn::StaminaLimit] = "50";
    }
    load(tables().playerBaseDataList, levels);
  }

  // Loads the items, and the state that gives the gem's bonus.
  void loadItems() {
    constexpr const char *kGemState = "9", *kPoints = "2";
    constexpr const char *kOrdinaryItem = "1", *kSkillBook = "7";
    std::vector<Row> items;
    for (int id = kGem; id <= kBook; id++) {
      using namespace ItemColumn;
      items.push_back({{Id, str(id)},
                       {Name, "item"},
                       {Kind, id == kBook ? kSkillBook : kOrdinaryItem},
                       {Quality, "3"},
                       {GemState, id == kGem ? kGemState : "0"}});
    }
    load(tables().itemBaseDataList, items);
    load(tables().stateBaseData, {{{StateColumn::Id, kGemState},
                                   {StateColumn::Name, "gem"},
                                   {StateColumn::Kind, "1"},
                                   {StateColumn::ValueKind, kPoints},
                                   {StateColumn::Property, str(PROPERTY_INTELLIGENCE)},
                                   {StateColumn::Value, str(kGemBonus)}}});
  }

  void loadEquipment() {
    constexpr const char* kAnyClass = "4";
    std::vector<Row> pieces;
    for (int slot = 1; slot <= 10; slot++) {
      for (int quality = 1; quality <= 4; quality++) {
        using namespace EquipColumn;
        pieces.push_back({{Id, str(pieceId(slot, quality))},
                          {Name, "piece"},
                          {Race, kAnyClass},
                          {Slot, str(slot)},
                          {Quality, str(quality)},
                          {Set, str(quality)}});
      }
    }
    load(tables().equipBaseDataList, pieces);
  }

  void loadSkills() {
    std::vector<Row> skills;
    for (int id = 100; id <= 140; id++) {
      skills.push_back({{SkillColumn::Id, str(id)}, {SkillColumn::Name, "skill"}, {SkillColumn::Quality, "2"}});
    }
    load(tables().skillBaseData, skills);
  }

  void loadLineupSlots() {
    constexpr int kOpeningLevel = 2;  // column: player level that opens the slot
    std::vector<Row> slots;
    for (const int level : {1, 10, 20, 30, 1, 1}) {
      slots.push_back({{kOpeningLevel, str(level)}});
    }
    load(tables().battlePosData, slots);
  }

  TemporaryFolder folder_;
};

}  // namespace Halvorn::Data
