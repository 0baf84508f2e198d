#include <filesystem>

#include "Classes/GameLogic/State/Battle.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

// Who stands where: on the left the player's lineup, on the right monsters.
struct Attack {
  const char* name;
  std::vector<uint16_t> heroes, monsters;
  int slot;               // of who acts
  uint16_t skill;         // 0 for a plain attack
  std::vector<int> hits;  // slots
  int damage = 300;       // of 1000
  uint32_t states = 0;    // of all whom it hits, afterwards
  int actorLifeChange = 0;
};

const Attack kAttacks[] = {
    {"leap", {1, 10, 11}, {1001, 1005, 1003}, 0, 0, {8}},
    {"leap_upwards", {1, 10, 11}, {1001, 1005, 1003}, 10, 0, {1}},
    {"bow", {1, 12, 11}, {1001, 1005, 1003}, 1, 0, {10}},
    {"music", {3, 12, 11}, {1001, 1005, 1003}, 0, 0, {9}, 1000},
    {"broom", {2, 15, 13}, {1001, 1005, 1003}, 1, 0, {8}},
    {"knife", {1, 10, 11}, {1002, 1006, 1010}, 8, 0, {2}},
    {"needles", {1, 10, 11}, {1002, 1006, 1010}, 9, 0, {2}},
    {"ghost_fire", {1, 10, 11}, {1002, 1006, 1010}, 10, 0, {1}, 1000},
    {"beads", {1, 10, 11}, {1012, 1006, 1010}, 8, 0, {0}},
    {"slash_at_all", {2, 10, 11}, {1001, 1005, 1003}, 0, 117, {8, 9, 10}},
    {"slash_at_three", {1, 10, 11}, {1004, 1005, 1003}, 8, 142, {0, 1, 2}, 1000},
    {"sword_rain", {1, 10, 11}, {1001, 1005, 1003}, 0, 106, {8, 9, 10}, 300, 0x21},
    {"healing", {3, 10, 11}, {1001, 1005, 1003}, 0, 122, {0, 1, 2}, -200},
    {"bite", {1, 10, 11}, {1001, 1005, 1003}, 10, 141, {2}, 300, 0x4},
    {"six_a_side", {1, 10, 11, 12, 13, 14}, {1001, 1002, 1006, 1008, 1009, 1012}, 0, 106, {8, 9, 10, 11, 12, 13}},
    {"poisoned", {1, 10, 11}, {1001, 1005, 1003}, 0, 0, {8}, 300, 0x7, -1000},
};

class AttacksGallery : public HubTest, public testing::WithParamInterface<Attack> {};

// A series of pictures of each kind of attack, a tenth of a second apart, in gallery/attacks.
TEST_P(AttacksGallery, IsWorthLookingAt) {
  using Data::g_BattleData, Data::g_player;
  const Attack& attack = GetParam();
  for (size_t place = 0; place < attack.heroes.size(); ++place) {
    auto hero = Data::CHero::CreateHero(attack.heroes[place], attack.heroes[place]);
    hero->position = static_cast<int8_t>(place);
    g_player.initializeHeroDisplayList(*g_player.Put(std::move(hero)));
  }
  g_player.name = "秋水长天落霞孤鹜";
  g_player.SetLevel(20);
  Game::OpenInterface(Page::Battle);
  Data::g_Loading = 2;

  g_BattleData.Reset();
  g_BattleData.storedRounds = g_BattleData.totalRounds = 1;
  g_BattleData.result = 1;
  g_BattleData.monsters = {};
  for (size_t place = 0; place < attack.monsters.size(); ++place) {
    g_BattleData.monsters[place].id = attack.monsters[place];
  }
  g_BattleData.life.fill(1000);
  g_BattleData.maxLife.fill(1000);
  g_BattleData.lifeGain = g_BattleData.energyGain = {};
  g_BattleData.rounds[0].count = 1;
  for (Data::BattleAction& action : g_BattleData.rounds[0].actions) {
    action = {};
    action.head.slot = static_cast<uint8_t>(attack.slot);
    action.head.skillId = attack.skill;
    action.head.actorLifeChange = attack.actorLifeChange;
    action.head.targets = static_cast<int8_t>(attack.hits.size());
    for (size_t i = 0; i < attack.hits.size(); ++i) {
      action.targets[i] = {static_cast<uint8_t>(attack.hits[i]), 0, -attack.damage};
      action.head.states[attack.hits[i]] = attack.states;
    }
  }
  Data::g_battle.mPVPorPVE = 1;
  g_pBattleLayer->playRecord();

  const std::string folder = std::string(kContentFolder) + "/../gallery/attacks";
  std::filesystem::create_directories(folder);
  const auto fight = [](int frames) {
    for (; frames > 0; --frames) {
      g_pBattleLayer->updateBattle(1 / 60.0f);
      engine::director().stepWithoutDrawing(1 / 60.0f);  // only what is saved gets drawn
    }
  };
  fight(108);  // the opening
  for (int i = 0; i < 26; ++i) {
    fight(6);
    EXPECT_TRUE(engine::director().saveScreenshot(formatText("%s/%s_%02d.png", folder, attack.name, i)));
  }
}

INSTANTIATE_TEST_SUITE_P(Battle, AttacksGallery, testing::ValuesIn(kAttacks),
                         [](const auto& attack) { return attack.param.name; });

}  // namespace
}  // namespace Halvorn
