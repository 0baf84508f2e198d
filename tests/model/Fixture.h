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

// Ids of rows that the fixture below adds to the configuration tables.
constexpr uint16_t kLeadHero = 1, kNextLeadHero = 4;     // the lead hero, before and after his breakthrough
constexpr uint16_t kPartner = 10, kOtherPartner = 11;    // partners have the ids 10 to 13
constexpr uint16_t kIntelligenceGem = 500, kBook = 510;  // items have the ids 500 to 510
constexpr uint16_t kItem = 501, kOtherItem = 502;        // ordinary items
constexpr uint16_t kSkill = 101;                         // skills have the ids 100 to 140
constexpr uint16_t pieceId(int slot, int quality) { return static_cast<uint16_t>(1000 * slot + quality); }

// A piece of equipment: the slot in which heroes wear it, and its quality.
struct PieceKind {
  int slotOnHero = 1, quality = 1;
};

// A signed-in player, and small configuration tables:
// - Heroes and players need kExperiencePerLevel for each level. The tables have 120 levels.
// - All items have the same quality.
// - There is a piece of equipment for each of the slots 1 to 10 and each of the qualities 1 to 4. Its main properties
//   are 40 and 21. Each enhancement adds 10 percent to its score.
class ModelTest : public testing::Test {
 protected:
  static constexpr int kIntelligencePerGem = 30;  // bonus for the wearer of an intelligence gem
  static constexpr int kBaseEnergyOfPiece = 20, kEnergyPerEnhancement = 2;
  static constexpr int kExperiencePerLevel = 100, kPotentialPerLevel = 3, kHighestHeroLevel = 50;

  using Row = std::map<int, int>;  // cells by column; a missing cell is 0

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
        line += cell != row.end() ? std::to_string(cell->second) : "0";
      }
    }
    const std::string path = folder_.path / "table.txt";
    ASSERT_TRUE(engine::files::write(path, test::textTable(columnCount, lines)));
    ASSERT_TRUE(table.LoadFromFile(path));
  }

  // Returns a row that begins with these cells.
  static Row rowOf(const std::vector<int>& cells) {
    Row row;
    for (const int cell : cells) {
      row.emplace(static_cast<int>(row.size()), cell);
    }
    return row;
  }
  // Returns the cell for a value that the table has in hundredths.
  static int hundredths(double value) { return static_cast<int>(value * 100); }

  // These functions return what the configuration gives all heroes: a property at level 1, and its growth per level.
  // Only the first seven properties aren't 0.
  static double baseValue(int property) { return property < 7 ? 10 * (property + 1) : 0; }
  static double growthPerLevel(int property) { return baseValue(property) / 20; }
  static double valueAtLevel(int level, int property) {
    return baseValue(property) + (level - 1) * growthPerLevel(property);
  }

  uint64_t newUid() { return ++lastUid_; }

  // These functions add an object with a new unique id to the player's objects.
  CItem* addPile(uint16_t itemId, uint32_t count = 0) {
    CItem* pile = g_player.Put(CItem::CreateItem(itemId, newUid()));
    pile->SetPileNum(count);
    return pile;
  }
  CEquip* addPiece(const PieceKind& kind) {
    return g_player.Put(CEquip::CreateEquip(pieceId(kind.slotOnHero, kind.quality), newUid()));
  }
  CSkill* addSkill(uint16_t id) { return g_player.Put(CSkill::CreateSkill(id, newUid())); }
  CHero* addHero(uint16_t id) { return addHero(id, newUid()); }
  CHero* addToLineup(uint16_t heroId, int16_t slot) { return addHero(heroId, newUid(), slot); }

  // Adds a hero with this unique id to the player's heroes. Without a slot, he isn't in the lineup.
  CHero* addHero(uint16_t id, uint64_t uid, int16_t lineupSlot = -1) {
    auto hero = CHero::CreateDropHero(id, uid);
    hero->position = lineupSlot;
    CHero* added = g_player.Put(std::move(hero));
    g_player.initializeHeroDisplayList(*added);
    return added;
  }

  // Deletes an object of the player, or one item of a pile. Returns false if there is no such object.
  static bool deleteObject(uint64_t uid, EType kind) { return g_player.DestoryAssignItem(uid, kind); }

  static CHero* heroInLineup(size_t slot) { return g_player.GetHeroFromDisplayList(slot); }
  static int combatPowerOf(const CHero& hero) { return hero.GetHeroZhanLi(); }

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
    enum { Id, Quality = 2, Race = 7, HighestLevel, Properties = 11, Potential = 55, NextHero = 58 };
    std::vector<Row> heroes;
    for (const int id : {1, 4, 10, 11, 12, 13}) {
      Row& hero = heroes.emplace_back();
      hero = {
          {Id, id}, {Quality, id % 10}, {Race, 1}, {HighestLevel, kHighestHeroLevel}, {Potential, kPotentialPerLevel}};
      if (id == kLeadHero) hero[NextHero] = kNextLeadHero;
      for (int property = 0; property < 7; property++) {
        hero[Properties + 2 * property] = hundredths(baseValue(property));
        hero[Properties + 2 * property + 1] = hundredths(growthPerLevel(property));
      }
    }
    load(tables().heroBaseDataList, heroes);
  }

  // Loads the levels of heroes, and those of players.
  void loadLevels() {
    enum { Level, Experience, StaminaLimit = 7 };  // only players have a stamina limit
    std::vector<Row> levels;
    for (int level = 1; level <= 120; level++) {
      levels.push_back({{Level, level}, {Experience, kExperiencePerLevel}, {StaminaLimit, 50}});
    }
    load(tables().heroExpIntervalData, levels);
    load(tables().playerBaseDataList, levels);
  }

  // Loads the items, and the state that gives the gem's bonus.
  void loadItems() {
    constexpr int kOrdinaryItem = 1, kSkillBook = 7, kGemState = 9, kPoints = 2;
    enum { Id, Kind = 2, Quality = 15, GemState = 20 };
    std::vector<Row> items;
    for (int id = kIntelligenceGem; id <= kBook; id++) {
      items.push_back({{Id, id}, {Kind, id == kBook ? kSkillBook : kOrdinaryItem}, {Quality, 3}});
    }
    items[0][GemState] = kGemState;
    load(tables().itemBaseDataList, items);

    enum { StateId, StateKind = 3, ValueKind = 12, Property, Value };
    load(tables().stateBaseData, {{{StateId, kGemState},
                                   {StateKind, 1},
                                   {ValueKind, kPoints},
                                   {Property, PROPERTY_INTELLIGENCE},
                                   {Value, kIntelligencePerGem}}});
  }

  void loadEquipment() {
    constexpr int kAnyClass = 4;
    enum { Id, Race = 3, Slot, Quality, FirstValue = 21, SecondValue = 23 };
    enum { ScoreGrowth = 24, Energy = 29, EnergyGrowth, Set = 38 };
    std::vector<Row> pieces;
    for (int slot = 1; slot <= 10; slot++) {
      for (int quality = 1; quality <= 4; quality++) {
        pieces.push_back({{Id, pieceId(slot, quality)},
                          {Race, kAnyClass},
                          {Slot, slot},
                          {Quality, quality},
                          {Set, quality},
                          {FirstValue, 40},
                          {SecondValue, 21},
                          {ScoreGrowth, hundredths(10)},
                          {Energy, hundredths(kBaseEnergyOfPiece)},
                          {EnergyGrowth, hundredths(kEnergyPerEnhancement)}});
      }
    }
    load(tables().equipBaseDataList, pieces);
  }

  void loadSkills() {
    enum { Id, Quality = 15 };
    std::vector<Row> skills;
    for (int id = 100; id <= 140; id++) {
      skills.push_back({{Id, id}, {Quality, 2}});
    }
    load(tables().skillBaseData, skills);
  }

  void loadLineupSlots() {
    std::vector<Row> slots;
    for (const int openingLevel : {1, 10, 20, 30, 1, 1}) {
      slots.push_back(rowOf({0, 0, openingLevel}));
    }
    load(tables().battlePosData, slots);
  }

  TemporaryFolder folder_;
  uint64_t lastUid_ = 0;
};

}  // namespace Halvorn::Data
