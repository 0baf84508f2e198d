// The hub of a player who has everything, with its bars, open panels and markers, updated and drawn, against handing
// the same triangles to SDL directly.
#include <filesystem>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/UI/Hub/MainLayer.h"
#include "app/Game.h"
#include "bench/Floor.h"
#include "engine/Button.h"
#include "engine/Files.h"

using namespace Halvorn;

namespace {

void showHub() {
  CGameDataManager::StaticInit();
  CGameDataManager::Instance->InitAllData();
  ActionFactory::StaticInit();
  ActionFactory::Instance->InitAllData();

  auto& player = Data::g_player;
  player.name = "青崖客";
  player.race = player.sex = 1;
  player.level = Data::kHighestLevel;
  player.mails[1] = {};
  auto lead = Data::CHero::CreateDropHero(1, 1, player.level);
  lead->position = 0;
  lead->properties = {2000};
  player.initializeHeroDisplayList(*player.Put(std::move(lead)));

  Game::g_RootScene->setStatus(Game::CRootScene::Idle);
  Game::OpenInterface(Page::Hub);
  dynamic_cast<engine::Button&>(*g_pMainLayer->find("panelToggle")).click();
  for (int frame = 0; frame < 60; ++frame)
    engine::director().step(1.0f / 60);
}

}  // namespace

int main() {
  const auto written = std::filesystem::temp_directory_path() / "halvorn-bench-hub/";
  std::filesystem::create_directories(written);
  engine::files::setRoots({"content"});
  engine::files::setWritablePath(written);
  if (!engine::director().view().open({.headless = true})) return 1;
  bool isFast = false;
  {
    GameApplication game;
    if (!game.start()) return 1;
    showHub();
    const Result hub = measureStage();
    isFast = keepsTo(1.5, "The hub", hub.engine, hub.floor);
  }
  engine::director().reset();
  std::filesystem::remove_all(written);
  return isFast ? 0 : 1;
}
