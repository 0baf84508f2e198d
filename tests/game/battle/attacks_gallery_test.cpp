#include <filesystem>

#include "Classes/GameLogic/State/Battle.h"
#include "Classes/UI/Battle/BattleLayer.h"
#include "tests/game/HubTest.h"

namespace Halvorn {
namespace {

// An attack in a battle between the player's lineup and monsters, or another action such as healing.
struct Attack {
  const char* name;  // of the test and its pictures

  // The fighters of both teams, by their ids in the tables of heroes and monsters.
  std::vector<uint16_t> heroes = {1, 10, 11};
  std::vector<uint16_t> monsters = {1001, 1005, 1003};

  // Slots of the fighter who acts, and of those whom he hits or heals. The heroes have the slots 0, 1 and so on, and
  // the monsters 8, 9 and so on.
  int actor = 0;
  std::vector<int> targets;

  uint16_t skill = 0;       // id, or 0 for a plain attack
  int damage = 300;         // to each target, negative for healing
  uint32_t stateIcons = 0;  // icons above each target: bit n stands for icon n + 1
  int actorLifeChange = 0;  // caused by the actor's states
};

constexpr int kFullLife = 1000;  // of each fighter

const Attack kAttacks[] = {
    {.name = "leap", .targets = {8}},
    {.name = "leap_upwards", .actor = 10, .targets = {1}},
    {.name = "bow", .heroes = {1, 12, 11}, .actor = 1, .targets = {10}},
    {.name = "music", .heroes = {3, 12, 11}, .targets = {9}, .damage = kFullLife},
    {.name = "broom", .heroes = {2, 15, 13}, .actor = 1, .targets = {8}},
    {.name = "knife", .monsters = {1002, 1006, 1010}, .actor = 8, .targets = {2}},
    {.name = "needles", .monsters = {1002, 1006, 1010}, .actor = 9, .targets = {2}},
    {.name = "ghost_fire", .monsters = {1002, 1006, 1010}, .actor = 10, .targets = {1}, .damage = kFullLife},
    {.name = "beads", .monsters = {1012, 1006, 1010}, .actor = 8, .targets = {0}},
    {.name = "slash_at_all", .heroes = {2, 10, 11}, .targets = {8, 9, 10}, .skill = 117},
    {.name = "slash_at_three",
     .monsters = {1004, 1005, 1003},
     .actor = 8,
     .targets = {0, 1, 2},
     .skill = 142,
     .damage = kFullLife},
    {.name = "sword_rain", .targets = {8, 9, 10}, .skill = 106, .stateIcons = 0b100001},
    {.name = "healing", .heroes = {3, 10, 11}, .targets = {0, 1, 2}, .skill = 122, .damage = -200},
    {.name = "bite", .actor = 10, .targets = {2}, .skill = 141, .stateIcons = 0b100},
    {.name = "six_a_side",
     .heroes = {1, 10, 11, 12, 13, 14},
     .monsters = {1001, 1002, 1006, 1008, 1009, 1012},
     .targets = {8, 9, 10, 11, 12, 13},
     .skill = 106},
    {.name = "poisoned", .targets = {8}, .stateIcons = 0b111, .actorLifeChange = -kFullLife},
};

class AttacksGallery : public HubTest, public testing::WithParamInterface<Attack> {
 protected:
  // Adds heroes to the player's lineup. Their unique ids are the same as their ids.
  static void addHeroes(const std::vector<uint16_t>& ids) {
    for (size_t place = 0; place < ids.size(); ++place) {
      auto hero = Data::CHero::CreateHero(ids[place], ids[place]);
      hero->position = static_cast<int8_t>(place);
      Data::g_player.initializeHeroDisplayList(*Data::g_player.Put(std::move(hero)));
    }
  }

  // Opens the battle page for a player with the longest possible name, which the pictures show.
  static void openBattlePage() {
    Data::g_player.name = "秋水长天落霞孤鹜";
    Data::g_player.SetLevel(20);
    Game::OpenInterface(Page::Battle);
    unblockPendingRequests();
  }

  // Stores the record of a battle that consists only of this attack, as if it had just arrived.
  static void storeRecord(const Attack& attack) {
    using Data::g_BattleData;
    constexpr uint8_t kAgainstMonsters = 1;
    Data::g_battle.mPVPorPVE = kAgainstMonsters;
    g_BattleData.Reset();
    g_BattleData.storedRounds = 1;
    g_BattleData.totalRounds = 1;
    g_BattleData.result = 1;  // star, so the player wins
    g_BattleData.monsters = {};
    for (size_t place = 0; place < attack.monsters.size(); ++place) {
      g_BattleData.monsters[place].id = attack.monsters[place];
    }
    g_BattleData.life.fill(kFullLife);
    g_BattleData.maxLife.fill(kFullLife);
    g_BattleData.lifeGain = g_BattleData.energyGain = {};

    g_BattleData.rounds[0].count = 1;
    Data::BattleAction& action = g_BattleData.rounds[0].actions[0];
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

  static void playFrames(int count) {
    for (int frame = 0; frame < count; ++frame) {
      g_pBattleLayer->updateBattle(1 / 60.0f);
      engine::director().stepWithoutDrawing(1 / 60.0f);
    }
  }
};

// Saves pictures in the folder gallery/attacks, for people to look at. Between two pictures, there is a tenth of a
// second, which is six frames.
TEST_P(AttacksGallery, PicturesOfTheAttackAreSaved) {
  const Attack& attack = GetParam();
  addHeroes(attack.heroes);
  openBattlePage();
  storeRecord(attack);
  g_pBattleLayer->playRecord();

  const std::string folder = std::string(kContentFolder) + "/../gallery/attacks";
  std::filesystem::create_directories(folder);
  constexpr int kFramesBeforeAttack = 108;  // the battle begins with a pause
  constexpr int kPictures = 26, kFramesPerPicture = 6;
  playFrames(kFramesBeforeAttack);
  for (int picture = 0; picture < kPictures; ++picture) {
    playFrames(kFramesPerPicture);
    EXPECT_TRUE(engine::director().saveScreenshot(formatText("%s/%s_%02d.png", folder, attack.name, picture)));
  }
}

INSTANTIATE_TEST_SUITE_P(Battle, AttacksGallery, testing::ValuesIn(kAttacks),
                         [](const auto& attack) { return attack.param.name; });

}  // namespace
}  // namespace Halvorn
