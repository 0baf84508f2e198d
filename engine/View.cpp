#include "engine/View.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>

#include "engine/Atlas.h"
#include "engine/Log.h"

namespace engine {

View::~View() { close(); }

bool View::open(const Options& options) {
  close();
  options_ = options;
  if (options.headless) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
  SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2,opengl");
  if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
    log("No video: %s", SDL_GetError());
    return false;
  }
  SDL_Rect place{SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, options.width, options.height}, room;
  if (options.width == 0) {
    const bool isSeen = !options.headless && SDL_GetDisplayUsableBounds(0, &room) == 0;
    place.h = isSeen ? room.h * 7 / 8 : static_cast<int>(options.design.height);  // the title bar needs some, too
    place.w = static_cast<int>(static_cast<float>(place.h) * options.design.width / options.design.height);
    if (isSeen) {
      place.x = room.x + (room.w - place.w) / 2;
      place.y = room.y + (room.h - place.h) / 2;
    }
  }
  const Uint32 flags = options.headless ? 0 : SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  window_ = SDL_CreateWindow(options.title.c_str(), place.x, place.y, place.w, place.h, flags);
  if (window_) {
    renderer_ = SDL_CreateRenderer(window_, -1, options.headless ? 0 : SDL_RENDERER_PRESENTVSYNC);
  }
  if (!renderer_) {
    log("No window to draw in: %s", SDL_GetError());
    close();
    return false;
  }
  int width = 0, height = 0;
  SDL_GetRendererOutputSize(renderer_, &width, &height);
  resize(width, height);
  return true;
}

void View::close() {
  const bool wasOpen = window_ != nullptr;
  Atlas::leaveAll();
  if (renderer_) SDL_DestroyRenderer(renderer_);  // and the canvas with it
  canvas_ = nullptr;
  if (window_) SDL_DestroyWindow(window_);
  renderer_ = nullptr;
  window_ = nullptr;
  if (wasOpen) SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void View::settle() {
  const SDL_Rect corner{0, 0, 1, 1};
  uint32_t pixel = 0;
  if (canvas_) SDL_RenderReadPixels(renderer_, &corner, SDL_PIXELFORMAT_RGBA32, &pixel, sizeof pixel);
}

void View::resize(int width, int height) {
  if (options_.headless) {
    if (canvas_) SDL_DestroyTexture(canvas_);
    canvas_ = SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, width, height);
    SDL_SetRenderTarget(renderer_, canvas_);
  }
  screen_ = {static_cast<float>(width), static_cast<float>(height)};
  const Size design = options_.design;
  scale_ = std::min(screen_.width / design.width, screen_.height / design.height);
  offset_ = {std::floor((screen_.width - design.width * scale_) / 2),
             std::floor((screen_.height - design.height * scale_) / 2)};
}

float View::borderWidth() const { return screen_.width - options_.design.width * scale_; }
float View::borderHeight() const { return screen_.height - options_.design.height * scale_; }

float View::pixelsPerUnit() const {
  int width = 0;
  SDL_GetWindowSize(window_, &width, nullptr);
  return screen_.width / static_cast<float>(std::max(1, width));
}

BorderForm View::borderForm() const {
  // Less than a pixel on each side is rounding, not a border.
  if (borderHeight() >= 2) return BorderForm::AboveAndBelow;
  if (borderWidth() >= 2) return BorderForm::LeftAndRight;
  return BorderForm::None;
}

Point View::toDesign(Point pixel) const {
  return {(pixel.x - offset_.x) / scale_, options_.design.height - (pixel.y - offset_.y) / scale_};
}

Point View::toScreen(Point place) const {
  return {offset_.x + place.x * scale_, offset_.y + (options_.design.height - place.y) * scale_};
}

}  // namespace engine
