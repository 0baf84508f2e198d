#pragma once

#include "engine/Application.h"

namespace Halvorn {

// The game. The platform side creates and starts it. Before that, the platform side opens the engine's view, sets the
// folders of the game's files, and calls Platform::setBridge.
class GameApplication : public engine::Application {
 public:
  ~GameApplication() override;

  bool start() override;
  void pause() override;
  // Continues the game. Begins a relogin if the game was in the background for ten minutes, or if the connection was
  // lost meanwhile.
  void resume() override;
  bool isWaitingForServer() const override;

 private:
  double pauseTime_ = 0;  // engine::steadyClock() at the last pause
  bool hasStarted_ = false;
};

}  // namespace Halvorn
