/*
 * Turns real time into frames of fixed length and leads each frame through the parts of the
 * engine. run() and step() share stepWithoutDrawing() for the game's logic and present() for the
 * picture, so several frames can pass for one drawing. Touches wait in postedTouches_ until a
 * frame delivers them. isStopped_ holds back both frames and drawing, and start() leaves a mark
 * that the next run() uses up.
 */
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
  // The director is never deleted, because objects that live until the end of the program use it in their destructors.
  static Director* const instance = new Director;
  return *instance;
}

// --- Time ---

float Director::run(float seconds, float speed, bool isDrawn) {
  constexpr float kMaxSecondsPerCall = 0.1f;
  // After a pause of 5 seconds, the first call counts only 1/60 second, and a later call of that
  // length 0.1 seconds, which is 6 frames at normal speed.
  const float maxSeconds = wasRestarted_ ? kFrameInterval : kMaxSecondsPerCall;
  wasRestarted_ = false;
  secondsBehind_ += std::min(seconds, maxSeconds) * speed;

  // Rounding up runs a frame slightly too early. Then secondsBehind_ is negative, which delays the next frame.
  const long frames = std::max(0L, std::lround(secondsBehind_ / kFrameInterval));
  const float gameSeconds = static_cast<float>(frames) * kFrameInterval;
  secondsBehind_ -= gameSeconds;

  for (long i = 0; i < frames; ++i) {
    stepWithoutDrawing(kFrameInterval);
  }
  if (isDrawn) present();
  return gameSeconds;
}

void Director::step(float dt, bool isDrawn) {
  stepWithoutDrawing(dt);
  if (isDrawn) present();
}

void Director::stepWithoutDrawing(float dt) {
  // Comes before the check, so that a task that calls start() or stop() affects this same frame.
  drainMainQueue();
  if (isStopped_) return;

  touches_.step(dt);
  // The member is emptied before the loop. A touch that is posted during dispatch() thus waits for
  // the next frame, and can't disturb the iteration.
  for (const auto touches = std::exchange(postedTouches_, {}); const PostedTouch& touch : touches) {
    dispatch(touch);
  }
  scheduler_.step(dt);
  actions_.step(dt);
}

void Director::start() {
  // Without this check, a call while the game is running would cut the next run() to a single
  // frame.
  if (!isStopped_) return;
  isStopped_ = false;
  wasRestarted_ = true;
}

// --- Touches ---

void Director::postTouch(TouchPhase phase, int id, Point pixel) { postedTouches_.push_back({phase, id, pixel}); }

void Director::dispatch(const PostedTouch& posted) {
  const Point location = view_.toDesign(posted.pixel);
  switch (posted.phase) {
    case TouchPhase::Began:
      touches_.began(posted.id, location);
      break;
    case TouchPhase::Moved:
      touches_.moved(posted.id, location);
      break;
    case TouchPhase::Ended:
      touches_.ended(posted.id, location);
      break;
    case TouchPhase::Cancelled:
      touches_.cancelled(posted.id);
      break;
  }
}

// --- Drawing ---

// Draws the scene and shows it on the screen.
void Director::present() {
  if (!view_.isOpen() || isStopped_) return;
  draw();
  SDL_RenderPresent(view_.renderer());
}

void Director::draw() {
  const Transform identity;
  renderer_.begin(view_);
  if (scene_) scene_->visit(renderer_, identity);
  if (debugLine_) debugLine_->visit(renderer_, identity);
  renderer_.end();
}

void Director::restoreTextures() {
  // Comes before the notification, so that its receivers don't run until the reload has been done.
  textures_.reloadAll();
  notifications_.post("event_come_to_foreground");
}

bool Director::saveScreenshot(const std::string& path) {
  if (!view_.isOpen()) return false;

  // The scene is drawn again, because the last picture can't be read after SDL_RenderPresent.
  draw();
  constexpr int kBitsPerPixel = 24;
  const int width = static_cast<int>(view_.screenSize().width);
  const int height = static_cast<int>(view_.screenSize().height);
  SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormat(0, width, height, kBitsPerPixel, SDL_PIXELFORMAT_RGB24);
  const bool isRead = surface && SDL_RenderReadPixels(view_.renderer(), nullptr, SDL_PIXELFORMAT_RGB24, surface->pixels,
                                                      surface->pitch) == 0;
  const bool isSaved = isRead && IMG_SavePNG(surface, path.c_str()) == 0;
  if (!isSaved) log("%s: no picture saved: %s", path.c_str(), SDL_GetError());
  // SDL_FreeSurface ignores null, so this also covers a surface that couldn't be created.
  SDL_FreeSurface(surface);
  return isSaved;
}

// --- Scene ---

void Director::runScene(const Ref<Node>& scene) {
  if (scene == scene_) return;

  // From here on, scene() returns the new scene, even during the old one's onExit() and cleanUp().
  Ref<Node> oldScene = std::exchange(scene_, scene);
  if (oldScene) {
    oldScene->onExit();
    oldScene->cleanUp();
    // The old scene is deleted before the new one starts.
    oldScene.reset();
  }
  if (scene_) scene_->onEnter();
}

void Director::setDebugLine(const std::string& text) {
  constexpr size_t kMaxBytes = 512;
  // The label takes its width and position from the design size at the first call. Later calls
  // only change its text, until reset() drops it.
  if (!debugLine_) {
    const Size design = view_.designSize();
    debugLine_ = Label::create("", "Helvetica", 12);
    debugLine_->setBox({design.width, 0});  // as high as its text
    debugLine_->setAnchor(0, 1);
    debugLine_->setPosition(0, design.height);
    debugLine_->setOutline({0, 0, 0}, 1);
  }
  debugLine_->setText(std::string(utf8::truncated(text, kMaxBytes)));
}

void Director::reset() {
  // Goes first, so that the scene's exit code still finds textures and fonts, and the settings it
  // changes are saved below.
  runScene(nullptr);
  settings::save();
  debugLine_.reset();
  postedTouches_.clear();
  touches_.cancelAll();
  frames_.clear();
  textures_.clear();
  Font::closeAll();
  // These values are reset after the scene's exit, so that a stop() or end() called there doesn't
  // carry over.
  hasGameStarted_ = false;
  secondsBehind_ = 0;
  isStopped_ = false;
  wasRestarted_ = false;
  hasEnded_ = false;
}

}  // namespace engine
