#include <filesystem>

#include "Classes/GameLogic/State/Battle.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

// An attack in a battle between the player's lineup and monsters.
struct Attack {
  const char* name;
  std::vector<uint16_t> heroes = {1, 10, 11}, monsters = {1001, 1005, 1003};  // ids, by place

  // The slots 0 to 7 belong to the heroes, and the slots from 8 on to the monsters.
  int actor = 0;
  std::vector<int> targets;

  uint16_t skill = 0;       // id, or 0 for a plain attack
  int damage = 300;         // each target has 1000 points of life; negative for healing
  uint32_t stateIcons = 0;  // icons of all targets, see BattleActionHead::states
  int actorLifeChange = 0;
};

constexpr int kDeadly = 1000;

const Attack kAttacks[] = {
    {.name = "leap", .targets = {8}},
    {.name = "leap_upwards", .actor = 10, .targets = {1}},
    {.name = "bow", .heroes = {1, 12, 11}, .actor = 1, .targets = {10}},
    {.name = "music", .heroes = {3, 12, 11}, .targets = {9}, .damage = kDeadly},
    {.name = "broom", .heroes = {2, 15, 13}, .actor = 1, .targets = {8}},
    {.name = "knife", .monsters = {1002, 1006, 1010}, .actor = 8, .targets = {2}},
    {.name = "needles", .monsters = {1002, 1006, 1010}, .actor = 9, .targets = {2}},
    {.name = "ghost_fire", .monsters = {1002, 1006, 1010}, .actor = 10, .targets = {1}, .damage = kDeadly},
    {.name = "beads", .monsters = {1012, 1006, 1010}, .actor = 8, .targets = {0}},
    {.name = "slash_at_all", .heroes = {2, 10, 11}, .targets = {8, 9, 10}, .skill = 117},
    {.name = "slash_at_three",
     .monsters = {1004, 1005, 1003},
     .actor = 8,
     .targets = {0, 1, 2},
     .skill = 142,
     .damage = kDeadly},
    {.name = "sword_rain", .targets = {8, 9, 10}, .skill = 106, .stateIcons = 0x21},
    {.name = "healing", .heroes = {3, 10, 11}, .targets = {0, 1, 2}, .skill = 122, .damage = -200},
    {.name = "bite", .actor = 10, .targets = {2}, .skill = 141, .stateIcons = 0x4},
    {.name = "six_a_side",
     .heroes = {1, 10, 11, 12, 13, 14},
     .monsters = {1001, 1002, 1006, 1008, 1009, 1012},
     .targets = {8, 9, 10, 11, 12, 13},
     .skill = 106},
    {.name = "poisoned", .targets = {8}, .stateIcons = 0x7, .actorLifeChange = -kDeadly},
};

class AttacksGallery : public HubTest, public testing::WithParamInterface<Attack> {};

// Saves a series of pictures of each attack in gallery/attacks, with a tenth of a second between them.
TEST_P(AttacksGallery, SavesPictures) {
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
  unblockPendingRequests();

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
    action.head.slot = static_cast<uint8_t>(attack.actor);
    action.head.skillId = attack.skill;
    action.head.actorLifeChange = attack.actorLifeChange;
    action.head.targets = static_cast<int8_t>(attack.targets.size());
    for (size_t i = 0; i < attack.targets.size(); ++i) {
      const int slot = attack.targets[i];
      action.targets[i] = {.slot = static_cast<uint8_t>(slot), .flags = 0, .value = -attack.damage};
      action.head.states[slot] = attack.stateIcons;
    }
  }
  Data::g_battle.mPVPorPVE = 1;
  g_pBattleLayer->playRecord();

  const std::string folder = std::string(kContentFolder) + "/../gallery/attacks";
  std::filesystem::create_directories(folder);
  const auto playFrames = [](int count) {
    for (int frame = 0; frame < count; ++frame) {
      g_pBattleLayer->updateBattle(1 / 60.0f);
      engine::director().stepWithoutDrawing(1 / 60.0f);
    }
  };
  constexpr int kOpeningFrames = 108, kPictures = 26, kFramesPerPicture = 6;
  playFrames(kOpeningFrames);
  for (int picture = 0; picture < kPictures; ++picture) {
    playFrames(kFramesPerPicture);
    EXPECT_TRUE(engine::director().saveScreenshot(formatText("%s/%s_%02d.png", folder, attack.name, picture)));
  }
}

INSTANTIATE_TEST_SUITE_P(Battle, AttacksGallery, testing::ValuesIn(kAttacks),
                         [](const auto& attack) { return attack.param.name; });

}  // namespace
}  // namespace Halvorn
