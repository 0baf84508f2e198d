#pragma once

#include "engine/Application.h"

namespace Halvorn {

// The whole game, from the first log line to the last. The host opens the view, sets the files' folders and the
// platform side, and starts it.
class GameApplication : public engine::Application {
 public:
  ~GameApplication() override;

  bool start() override;
  void pause() override;   // to the background
  void resume() override;  // back; after ten minutes, or without its connection, the player logs in again
  bool isWaitingForServer() const override;

 private:
  double leftAt_ = 0;  // when the app went to the background
  bool started_ = false;
};

}  // namespace Halvorn
