#pragma once

#include <memory>
#include <string>

#include "engine/Actions.h"
#include "engine/Notifications.h"
#include "engine/Ref.h"
#include "engine/Renderer.h"
#include "engine/Scheduler.h"
#include "engine/SpriteFrame.h"
#include "engine/Touch.h"
#include "engine/View.h"

namespace engine {

class Label;
class Node;

// Owns the parts of the engine and runs the scene. The director reads no clock and never sleeps. Instead, its caller
// passes the time since the last call.
//
// A *frame* is a step of the game's time. Several frames can run before the scene is drawn again.
class Director {
 public:
  // --- Time ---

  // Length of a frame in seconds. It is the same on every device, because many parts of the game count frames.
  static constexpr float kFrameInterval = 1.0f / 60;

  // Advances the game in whole frames, and then draws once unless `isDrawn` is false. `seconds` is the real time since
  // the last call, and `speed` the speed of the game compared to real time. Returns the seconds by which the game has
  // advanced.
  //
  // After an interruption, the game continues where it was, instead of catching up. For this purpose, `seconds` is
  // limited to a tenth of a second, and in the first call after start() to the length of one frame.
  float run(float seconds, float speed = 1, bool isDrawn = true);

  // Runs one frame of `dt` seconds, and then draws unless `isDrawn` is false. The parts of a frame have this order:
  // tasks from other threads, touches, update callbacks, timers, actions.
  void step(float dt, bool isDrawn = true);
  void stepWithoutDrawing(float dt);

  // stop() pauses the game until start() is called. Meanwhile only tasks from other threads run, and nothing is drawn.
  void stop() { isStopped_ = true; }
  void start();

  // Asks the program to end after this frame.
  void end() { hasEnded_ = true; }
  bool hasEnded() const { return hasEnded_; }

  // --- Scene ---

  Node* scene() const { return scene_.get(); }
  // Replaces the scene. If `scene` is null, there is none until the next call.
  void runScene(const Ref<Node>& scene);

  // Shows a line of text above everything. Only the first 512 bytes are shown. An empty text removes the line.
  void setDebugLine(const std::string& text);

  // Whether the game's scene has started. From then on, the game decorates the borders beside the design area (see
  // View).
  bool hasGameStarted() const { return hasGameStarted_; }
  void setGameStarted(bool hasStarted) { hasGameStarted_ = hasStarted; }

  // Loads all textures again after the graphics device has lost them. Then posts "event_come_to_foreground".
  void restoreTextures();

  // Saves a screenshot as a PNG file. Returns whether this succeeded.
  bool saveScreenshot(const std::string& path);

  // --- Touches ---

  enum class TouchPhase { Began, Moved, Ended, Cancelled };
  // Queues a touch for the next frame. `pixel` is its position on the screen, from the top-left corner.
  void postTouch(TouchPhase phase, int id, Point pixel);

  // --- Parts of the engine ---

  View& view() { return view_; }
  Renderer& renderer() { return renderer_; }
  Scheduler& scheduler() { return scheduler_; }
  ActionManager& actions() { return actions_; }
  TouchDispatcher& touches() { return touches_; }
  KeyDispatcher& keys() { return keys_; }
  Notifications& notifications() { return notifications_; }
  TextureCache& textures() { return textures_; }
  FrameCache& frames() { return frames_; }

  // Removes the scene and everything that was loaded, so that the game can start again in the same process. Also saves
  // the settings.
  void reset();

 private:
  struct PostedTouch {
    TouchPhase phase;
    int id;
    Point pixel;
  };

  void dispatch(const PostedTouch& posted);
  void draw();
  void present();

  View view_;
  Renderer renderer_;
  Scheduler scheduler_;
  ActionManager actions_;
  TouchDispatcher touches_;
  KeyDispatcher keys_;
  Notifications notifications_;
  TextureCache textures_;
  FrameCache frames_;

  Ref<Node> scene_;
  Ref<Label> debugLine_;
  std::vector<PostedTouch> postedTouches_;
  bool hasGameStarted_ = false;

  // Seconds that have passed, but for which run() hasn't run a frame yet. Negative after run() has rounded the number
  // of frames up.
  float secondsBehind_ = 0;
  bool isStopped_ = false;
  bool wasRestarted_ = false;  // no run() since start()
  bool hasEnded_ = false;
};

Director& director();

}  // namespace engine
