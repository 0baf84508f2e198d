#include "engine/Director.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/Label.h"
#include "engine/Log.h"
#include "engine/MainQueue.h"
#include "engine/Node.h"
#include "engine/Settings.h"
#include "engine/Utf8.h"

namespace engine {

Director& director() {
  // Never destroyed: objects that live until the end of the program sign off here when they die.
  static Director* const instance = new Director;
  return *instance;
}

float Director::run(float seconds, float speed, bool isSeen) {
  constexpr float kLongestPause = 0.1f;
  due_ += std::min(seconds, std::exchange(restarted_, false) ? kFrameInterval : kLongestPause) * speed;
  const auto frames = std::max(0L, std::lround(due_ / kFrameInterval));
  const float passed = static_cast<float>(frames) * kFrameInterval;
  due_ -= passed;
  for (auto left = frames; left > 0; --left) {
    step(kFrameInterval, false);
  }
  if (isSeen) present();
  return passed;
}

void Director::step(float dt, bool isSeen) {
  drainMainQueue();
  if (stopped_) return;
  touches_.step(dt);
  for (const auto touches = std::exchange(postedTouches_, {}); const PostedTouch& touch : touches) {
    const Point location = view_.toDesign(touch.pixel);
    switch (touch.phase) {
      case TouchPhase::Began:
        touches_.began(touch.id, location);
        break;
      case TouchPhase::Moved:
        touches_.moved(touch.id, location);
        break;
      case TouchPhase::Ended:
        touches_.ended(touch.id, location);
        break;
      case TouchPhase::Cancelled:
        touches_.cancelled(touch.id);
        break;
    }
  }
  scheduler_.step(dt);
  actions_.step(dt);
  if (isSeen) present();
}

void Director::present() {
  if (!view_.isOpen() || stopped_) return;
  draw();
  SDL_RenderPresent(view_.renderer());
}

void Director::draw() {
  renderer_.begin(view_);
  if (scene_) scene_->visit(renderer_, {});
  if (debugLine_) debugLine_->visit(renderer_, {});
  renderer_.end();
}

void Director::restorePictures() {
  textures_.reloadAll();
  notifications_.post("event_come_to_foreground");
}

bool Director::savePicture(const std::string& path) {
  if (!view_.isOpen()) return false;
  draw();  // what was presented can no longer be read
  const int width = static_cast<int>(view_.screen().width), height = static_cast<int>(view_.screen().height);
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, 24, SDL_PIXELFORMAT_RGB24);
  const bool saved =
      surface &&
      SDL_RenderReadPixels(view_.renderer(), nullptr, SDL_PIXELFORMAT_RGB24, surface->pixels, surface->pitch) == 0 &&
      IMG_SavePNG(surface, path.c_str()) == 0;
  if (!saved) log("%s: no picture saved: %s", path.c_str(), SDL_GetError());
  SDL_FreeSurface(surface);
  return saved;
}

void Director::runScene(const Ref<Node>& scene) {
  if (scene == scene_) return;
  if (const Ref<Node> old = std::exchange(scene_, scene)) {
    old->onExit();
    old->cleanUp();
  }
  if (scene_) scene_->onEnter();
}

void Director::start() {
  if (!stopped_) return;
  stopped_ = false;
  restarted_ = true;
}

void Director::setDebugLine(const std::string& text) {
  constexpr size_t kLongest = 512;  // bytes
  if (!debugLine_) {
    const Size design = view_.design();
    debugLine_ = Label::create("", "Helvetica", 12);
    debugLine_->setBox({design.width, 0});
    debugLine_->setAnchor(0, 1);
    debugLine_->setPosition(0, design.height);
    debugLine_->setOutline({0, 0, 0}, 1);
  }
  debugLine_->setText(std::string(utf8::cut(text, kLongest)));
}

void Director::postTouch(TouchPhase phase, int id, Point pixel) { postedTouches_.push_back({phase, id, pixel}); }

void Director::reset() {
  runScene(nullptr);
  settings::save();
  debugLine_.reset();
  postedTouches_.clear();
  touches_.cancelAll();
  frames_.clear();
  textures_.clear();
  Font::closeAll();
  due_ = 0;
  enterStep_ = 0;
  stopped_ = restarted_ = ended_ = false;
}

}  // namespace engine
