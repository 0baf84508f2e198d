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

// Runs the one scene, frame by frame. Time comes in through run and step: nothing here reads a clock or sleeps.
class Director {
 public:
  // What has passed since the last picture, in frames of kFrameInterval, since much counts frames; and one picture.
  // After being held up for long, the game goes on where it was. Gives how far its clock went, which can run faster.
  float run(float seconds, float speed = 1, bool isSeen = true);
  // One frame, in this order: what other threads posted, touches, updates by priority, timers, actions, drawing; the
  // last only if somebody sees it.
  void step(float dt, bool isSeen = true);

  Node* scene() const { return scene_.get(); }
  void runScene(const Ref<Node>& scene);

  // While stopped nothing moves or is drawn. What has passed until the first run after a restart counts as one frame.
  void stop() { stopped_ = true; }
  void start();

  // Asks the program to end, after the frame.
  void end() { ended_ = true; }
  bool hasEnded() const { return ended_; }

  static constexpr float kFrameInterval = 1.0f / 60;

  // A number the game keeps here while it starts, so that the platform side can see how far it got.
  int enterStep() const { return enterStep_; }
  void setEnterStep(int step) { enterStep_ = step; }

  // A line of text over everything; "" takes it away. At most 512 bytes are kept.
  void setDebugLine(const std::string& text);

  // After the device lost its pictures: loads them anew, and posts "event_come_to_foreground".
  void restorePictures();

  // Saves what is on screen now as a PNG.
  bool savePicture(const std::string& path);

  // Touches as the platform reports them, in pixels from the top-left corner. They are dispatched in the next step.
  enum class TouchPhase { Began, Moved, Ended, Cancelled };
  void postTouch(TouchPhase phase, int id, Point pixel);

  View& view() { return view_; }
  Renderer& renderer() { return renderer_; }
  Scheduler& scheduler() { return scheduler_; }
  ActionManager& actions() { return actions_; }
  TouchDispatcher& touches() { return touches_; }
  KeyDispatcher& keys() { return keys_; }
  Notifications& notifications() { return notifications_; }
  TextureCache& textures() { return textures_; }
  FrameCache& frames() { return frames_; }

  // Ends the scene and forgets everything that was registered, loaded or counted, so that another run can begin.
  void reset();

 private:
  void draw();
  void present();  // draws, where somebody sees it

  struct PostedTouch {
    TouchPhase phase;
    int id;
    Point pixel;
  };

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
  float due_ = 0;  // seconds that no frame has counted yet, or below 0 those that one has counted ahead
  int enterStep_ = 0;
  bool stopped_ = false, restarted_ = false, ended_ = false;
};

Director& director();

}  // namespace engine
