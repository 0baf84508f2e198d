#pragma once

namespace engine {

// The game, as the platform's main program uses it. The program first opens the view and sets the folders in which the
// game finds and stores its files. Then it creates one application, starts it, and from then on runs the director.
// Destroying the application ends the game.
class Application {
 public:
  virtual ~Application() = default;

  virtual bool start() = 0;  // false if this fails

  // Called when the game becomes invisible, and when it becomes visible again. pause() also stops the director and the
  // music.
  virtual void pause() = 0;
  virtual void resume() = 0;

  // Whether the game is waiting for a reply of the server. Meanwhile the game must not run faster than real time.
  // Otherwise the wait could time out before the reply arrives, because the timeout is measured in game time.
  virtual bool isWaitingForServer() const { return false; }
};

}  // namespace engine
