#pragma once

#include <cstdlib>
#include <filesystem>
#include <functional>
#include <string>

#include "Classes/Base/ActionFactory.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Data/GameDataManager.h"
#include "app/Game.h"
#include "bench/Floor.h"
#include "engine/Files.h"

// Starts the game with its tables and lets `measure` do its work, which tells whether all was fast enough. Returns the
// program's exit status.
inline int withGame(const std::function<bool()>& measure) {
  using namespace Halvorn;
  std::string written = std::filesystem::temp_directory_path() / "bench-XXXXXX";
  if (!mkdtemp(written.data())) return 1;
  engine::files::setRoots({"content"});
  engine::files::setWritablePath(written + "/");
  if (!engine::director().view().open({.headless = true})) return 1;
  bool isFast = false;
  {
    GameApplication game;
    if (!game.start()) return 1;
    CGameDataManager::StaticInit();
    tables().InitAllData();
    ActionFactory::StaticInit();
    ActionFactory::Instance->InitAllData();
    Game::g_RootScene->setStatus(Game::CRootScene::Idle);
    isFast = measure();
  }
  engine::director().reset();
  std::filesystem::remove_all(written);
  return isFast ? 0 : 1;
}

// Measures the game with what `show` puts on stage.
inline int measureGame(double allowed, const char* what, void (*show)()) {
  return withGame([&] {
    show();
    const Result result = measureStage();
    return keepsTo(allowed, what, result.engine, result.floor);
  });
}
