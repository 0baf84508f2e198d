#pragma once

#include <memory>
#include <string>

#include "engine/Actions.h"
#include "engine/Notifications.h"
#include "engine/Ref.h"
#include "engine/Renderer.h"
#include "engine/Scheduler.h"
#include "engine/Texture.h"
#include "engine/Touch.h"
#include "engine/View.h"

namespace engine {

class Label;
class Node;

// Owns the parts of the engine and runs the scene, frame by frame. The director reads no clock and never sleeps: its
// caller says how much time has passed.
class Director {
 public:
  // --- Time ---

  // Length of a frame in seconds. It is the same on every device, because many parts of the game count frames.
  static constexpr float kFrameInterval = 1.0f / 60;

  // Advances the game by the real time since the last call, in frames of kFrameInterval, and then draws once. `speed`
  // is the speed of the game's clock compared to the real one. Returns the seconds by which the game has advanced.
  //
  // At most a tenth of a second counts, and in the first call after start() at most one frame. So after an interruption
  // the game continues where it was, instead of catching up.
  float run(float seconds, float speed = 1, bool isDrawn = true);

  // Runs one frame, whose parts have this order: tasks from other threads, touches, update callbacks, timers, actions,
  // drawing.
  void step(float dt, bool isDrawn = true);
  void stepWithoutDrawing(float dt);

  // Between stop() and start(), time doesn't pass and nothing is drawn.
  void stop() { isStopped_ = true; }
  void start();

  // Asks the program to end after this frame.
  void end() { hasEnded_ = true; }
  bool hasEnded() const { return hasEnded_; }

  // --- Scene ---

  Node* scene() const { return scene_.get(); }
  void runScene(const Ref<Node>& scene);  // replaces the former scene; null for none

  // Shows a line of text above everything, at most 512 bytes. An empty text removes it.
  void setDebugLine(const std::string& text);

  // 0 until the game's scene runs, then 1. Only then are the bars beside the design area decorated.
  int enterStep() const { return enterStep_; }
  void setEnterStep(int step) { enterStep_ = step; }

  // Loads all textures again after the graphics device has lost them, and posts "event_come_to_foreground".
  void restorePictures();

  // Saves a screenshot as a PNG file. Returns whether that succeeded.
  bool savePicture(const std::string& path);

  // --- Touches ---

  enum class TouchPhase { Began, Moved, Ended, Cancelled };
  // Queues a touch for the next frame. `pixel` is counted from the top-left corner of the screen.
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

  // Removes the scene and all loaded pictures, so that the game can start again in the same process.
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
  int enterStep_ = 0;

  // Seconds that have passed but belong to no frame yet. Negative if the last frame was longer than the passed time.
  float secondsLeftOver_ = 0;
  bool isStopped_ = false;
  bool wasRestarted_ = false;  // by start(), since the last run()
  bool hasEnded_ = false;
};

Director& director();

}  // namespace engine
