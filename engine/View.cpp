#include "engine/View.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>

#include "engine/Atlas.h"
#include "engine/Log.h"

namespace engine {
namespace {

// Returns the first position and size of the window. If the options contain no size, the window has the proportions of
// the design space and fits the display.
SDL_Rect initialWindowBox(const View::Options& options) {
  constexpr int kCentred = SDL_WINDOWPOS_CENTERED;
  if (options.width != 0) return {kCentred, kCentred, options.width, options.height};

  const auto widthFor = [&](int height) {
    return static_cast<int>(static_cast<float>(height) * options.design.width / options.design.height);
  };
  SDL_Rect display{};
  const bool hasDisplay = !options.headless && SDL_GetDisplayUsableBounds(0, &display) == 0;
  if (!hasDisplay) {
    const int height = static_cast<int>(options.design.height);
    return {kCentred, kCentred, widthFor(height), height};
  }

  const int height = display.h * 7 / 8;  // leaves space for the title bar
  const int width = widthFor(height);
  return {display.x + (display.w - width) / 2, display.y + (display.h - height) / 2, width, height};
}

}  // namespace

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

  const SDL_Rect box = initialWindowBox(options);
  const Uint32 windowFlags = options.headless ? 0 : SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
  const Uint32 rendererFlags = options.headless ? 0 : SDL_RENDERER_PRESENTVSYNC;
  window_ = SDL_CreateWindow(options.title.c_str(), box.x, box.y, box.w, box.h, windowFlags);
  if (window_) renderer_ = SDL_CreateRenderer(window_, -1, rendererFlags);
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
  // The textures of the current atlases are destroyed together with the renderer.
  Atlas::startNewAtlases();

  if (renderer_) SDL_DestroyRenderer(renderer_);  // destroys the canvas, too
  renderer_ = nullptr;
  canvas_ = nullptr;

  if (window_) {
    SDL_DestroyWindow(window_);
    window_ = nullptr;
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
  }
}

void View::finishFrames() {
  if (!canvas_) return;

  // Reading a pixel waits for the driver, because it must draw everything before.
  const SDL_Rect corner{0, 0, 1, 1};
  uint32_t pixel = 0;
  SDL_RenderReadPixels(renderer_, &corner, SDL_PIXELFORMAT_RGBA32, &pixel, sizeof pixel);
}

void View::resize(int width, int height) {
  if (options_.headless) {
    // The renderer draws into a texture of this size instead of the window.
    if (canvas_) SDL_DestroyTexture(canvas_);
    canvas_ = SDL_CreateTexture(renderer_, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_TARGET, width, height);
    SDL_SetRenderTarget(renderer_, canvas_);
  }

  screen_ = {static_cast<float>(width), static_cast<float>(height)};
  const Size design = options_.design;
  scale_ = std::min(screen_.width / design.width, screen_.height / design.height);
  offset_ = {
      std::floor((screen_.width - design.width * scale_) / 2),
      std::floor((screen_.height - design.height * scale_) / 2),
  };
}

float View::borderWidth() const { return screen_.width - options_.design.width * scale_; }
float View::borderHeight() const { return screen_.height - options_.design.height * scale_; }

BorderSides View::borderSides() const {
  constexpr float kMinPixels = 2;  // less is rounding error
  if (borderHeight() >= kMinPixels) return BorderSides::AboveAndBelow;
  if (borderWidth() >= kMinPixels) return BorderSides::LeftAndRight;
  return BorderSides::None;
}

float View::pixelsPerWindowUnit() const {
  int width = 0;
  SDL_GetWindowSize(window_, &width, nullptr);
  return screen_.width / static_cast<float>(std::max(1, width));
}

Point View::toDesign(Point pixel) const {
  return {(pixel.x - offset_.x) / scale_, options_.design.height - (pixel.y - offset_.y) / scale_};
}

Point View::toScreen(Point point) const {
  return {offset_.x + point.x * scale_, offset_.y + (options_.design.height - point.y) * scale_};
}

}  // namespace engine
