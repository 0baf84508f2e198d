#pragma once

#include "engine/Application.h"

namespace Halvorn {

// The game. Before the platform side starts it, it must open the engine's view, and set the folders of the game's files
// and the Platform::Bridge.
class GameApplication : public engine::Application {
 public:
  ~GameApplication() override;

  bool start() override;
  void pause() override;
  // Also begins a relogin if the player was away for more than ten minutes, or if the connection was lost.
  void resume() override;
  bool isWaitingForServer() const override;

 private:
  double pauseTime_ = 0;  // engine::steadyClock() at the last pause
  bool hasStarted_ = false;
};

}  // namespace Halvorn
