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
#include "tests/support/TemporaryFolder.h"

namespace Halvorn::Data {

// A signed-in player in a world of a few rows.
//
//   heroes     1 the lead hero, 10 to 13 partners; level cap 50, 100 experience a level
//   items      500 a gem that gives 30 of property 2, 501 to 510 others; 510 a skill book of quality 3
//   equipment  1000 x slot + quality, for the slots 1 to 10 and the qualities 1 to 4
//   skills     100 to 140
class ModelTest : public testing::Test {
 protected:
  using Row = std::map<int, std::string>;  // by column; the others hold 0

  void SetUp() override {
    CGameDataManager::StaticInit();
    loadWorld();
  }

  void TearDown() override {
    g_player.ReloadAllData();
    ReInitializeData();
    g_uiCallbacks = {};
    engine::releaseClock();
  }

  void load(CProperty& table, int columns, const std::vector<Row>& rows) {
    std::string text =
        "\xEF\xBB\xBF"
        "1^" +
        std::to_string(rows.size()) + "^" + std::to_string(columns);
    for (const Row& row : rows) {
      text += "\n";
      for (int column = 0; column < columns; column++) {
        const auto cell = row.find(column);
        text += (column ? "^" : "") + (cell != row.end() ? cell->second : "0");
      }
    }
    const std::string path = folder_.path / "table.txt";
    ASSERT_TRUE(engine::files::write(path, text));
    ASSERT_TRUE(table.LoadFromFile(path));
  }

  static std::string str(int value) { return std::to_string(value); }

  CHero* addHero(uint16_t id, uint64_t uid, int16_t place = -1) {
    auto hero = CHero::CreateDropHero(id, uid);
    hero->position = place;
    CHero* added = g_player.Put(std::move(hero));
    g_player.initializeHeroDisplayList(*added);
    return added;
  }

 private:
  void loadWorld() {
    std::vector<Row> heroes, levels, items, equips, skills;
    for (const int id : {1, 10, 11, 12, 13}) {
      Row hero = {{0, str(id)}, {1, "hero"}, {2, str(id % 10)}, {7, "1"}, {8, "50"}, {55, "3"}};
      // Property p begins at 10 x (p + 1) and gains 0.5 x (p + 1) a level.
      for (int p = 0; p < 7; p++) {
        hero[11 + 2 * p] = str(1000 * (p + 1));
        hero[12 + 2 * p] = str(50 * (p + 1));
      }
      heroes.push_back(hero);
    }
    load(tables().heroBaseDataList, 69, heroes);
    for (int level = 1; level <= 60; level++) {
      levels.push_back({{0, str(level)}, {1, "100"}});
    }
    load(tables().heroExpIntervalData, 2, levels);
    for (Row& level : levels) {
      level[7] = "50";
    }
    load(tables().playerBaseDataList, 15, levels);

    for (int id = 500; id <= 510; id++) {
      items.push_back({{0, str(id)}, {1, "item"}, {2, id == 510 ? "7" : "1"}, {15, "3"}, {20, id == 500 ? "9" : "0"}});
    }
    load(tables().itemBaseDataList, 30, items);
    load(tables().stateBaseData, 50, {{{0, "9"}, {1, "gem"}, {3, "1"}, {12, "2"}, {13, "2"}, {14, "30"}}});
    for (int slot = 1; slot <= 10; slot++) {
      for (int quality = 1; quality <= 4; quality++) {
        equips.push_back({{0, str(1000 * slot + quality)},
                          {1, "piece"},
                          {3, "4"},
                          {4, str(slot)},
                          {5, str(quality)},
                          {38, str(quality)}});
      }
    }
    load(tables().equipBaseDataList, 39, equips);
    for (int id = 100; id <= 140; id++) {
      skills.push_back({{0, str(id)}, {1, "skill"}, {15, "2"}});
    }
    load(tables().skillBaseData, 66, skills);
    load(tables().battlePosData, 3, {{{2, "1"}}, {{2, "10"}}, {{2, "20"}}, {{2, "30"}}, {{2, "1"}}, {{2, "1"}}});
  }

  TemporaryFolder folder_;
};

}  // namespace Halvorn::Data
