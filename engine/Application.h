#pragma once

namespace engine {

// The game as the platform sees it. The platform opens the view, names the files' folders, makes one application and
// starts it; from then on it steps the director. Destroying the application ends the run.
class Application {
 public:
  virtual ~Application() = default;

  virtual bool start() = 0;   // false when there is nothing to run
  virtual void pause() = 0;   // nobody sees the game any more: it stops the director and what sounds
  virtual void resume() = 0;  // the counterpart

  // Whether a server's answer is awaited. Meanwhile the game's clock runs no faster than the real one, so that the
  // game's time limits are fair to the network.
  virtual bool isWaitingForServer() const { return false; }
};

}  // namespace engine
