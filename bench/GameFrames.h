#pragma once

#include <cstdlib>
#include <filesystem>
#include <functional>
#include <string>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Data/GameDataManager.h"
#include "app/Game.h"
#include "bench/FrameTime.h"
#include "engine/Files.h"

// Starts the game with its tables and calls `measure`, which returns whether the game was fast enough. Returns the exit
// status for main().
inline int runInGame(const std::function<bool()>& measure) {
  using namespace Halvorn;
  std::string writableFolder = std::filesystem::temp_directory_path() / "bench-XXXXXX";
  if (!mkdtemp(writableFolder.data())) return 1;
  engine::files::setRoots({"content"});
  engine::files::setWritablePath(writableFolder + "/");
  if (!engine::director().view().open({.headless = true})) return 1;

  bool isFastEnough = false;
  {  // the game ends with this block, before the engine is reset
    GameApplication game;
    if (!game.start()) return 1;
    CGameDataManager::StaticInit();
    tables().InitAllData();
    ActionFactory::StaticInit();
    ActionFactory::Instance->InitAllData();
    Game::g_RootScene->setStatus(Game::CRootScene::Idle);
    isFastEnough = measure();
  }
  engine::director().reset();
  std::filesystem::remove_all(writableFolder);
  return isFastEnough ? 0 : 1;
}

// Starts the game, calls `show`, which opens the page with this description, and measures the page's frames. Returns
// the exit status for main().
inline int checkGameFrames(double highestRatio, const char* page, void (*show)()) {
  return runInGame([&] {
    show();
    const FrameTime time = measureFrames();
    return checkRatio(highestRatio, page, time.engine, time.baseline);
  });
}
