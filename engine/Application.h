#pragma once

namespace engine {

// The game, as the platform's main program uses it. The program first opens the view and sets the folders of the files.
// Then it creates one application, starts it, and from then on runs the director. Destroying the application ends the
// game.
class Application {
 public:
  virtual ~Application() = default;

  virtual bool start() = 0;  // returns false if the game can't run

  // Called when the game becomes invisible, and when it becomes visible again. pause() also stops the director and the
  // music.
  virtual void pause() = 0;
  virtual void resume() = 0;

  // Whether the game is waiting for a reply of the server. Meanwhile its clock must not run faster than the real one,
  // because the reply needs real time and the game stops waiting after some seconds.
  virtual bool isWaitingForServer() const { return false; }
};

}  // namespace engine
