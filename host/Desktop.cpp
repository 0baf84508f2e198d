#include "host/Desktop.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <cstdio>
#include <limits>
#include <string_view>
#include <thread>

#include "app/EntryPoints.h"
#include "engine/Files.h"
#include "engine/TextInput.h"
#include "host/MouseAndKeys.h"

using engine::director;
using Phase = engine::Director::TouchPhase;

namespace {

engine::Point toPixel(int x, int y) {
  return engine::Point{static_cast<float>(x), static_cast<float>(y)} * director().view().pixelsPerWindowUnit();
}

void paste() {
  char* const text = SDL_GetClipboardText();
  engine::keyboard::insertText(text);
  SDL_free(text);
}

}  // namespace

bool Desktop::open() {
  SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");     // input methods show themselves what they are composing
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");  // the battles go on without anybody
  SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");  // other windows keep their shadows
  engine::View::Options view{.width = options_.width, .height = options_.height, .headless = headless_};
  const bool isOpen = director().view().open(view);
  if (headless_) return isOpen;
  // Without a display SDL draws offscreen by itself.
  if (isOpen && SDL_GetCurrentVideoDriver() != std::string_view("offscreen")) return true;
  if (options_.tour.empty()) {
    std::fputs("halvorn: there is no display to play on\n", stderr);
    return false;
  }
  view.headless = headless_ = true;
  return director().view().open(view);
}

bool Desktop::start(engine::Application& application) {
  application_ = &application;
  last_ = std::chrono::steady_clock::now();
  // The game opens the keyboard with an input; a layout alone has nobody who does.
  if (options_.layout.empty()) SDL_StopTextInput();
  const bool hasStarted = application.start();
  if (hasStarted) showIcon();  // only now can protected pictures be read
  return hasStarted;
}

void Desktop::showIcon() {
  const auto file = engine::files::read("texture/wuj/a/wj_a_0001.png");
  if (!file) return;
  SDL_Surface* const icon = IMG_Load_RW(SDL_RWFromConstMem(file->data(), static_cast<int>(file->size())), 1);
  if (icon) SDL_SetWindowIcon(director().view().window(), icon);
  SDL_FreeSurface(icon);
}

std::optional<float> Desktop::frame() {
  // Out of sight the program sleeps until something happens, and looks up now and then for what other threads post.
  if (paused_) SDL_WaitEventTimeout(nullptr, 100);
  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    handle(event);
  }
  if (closed_ || director().hasEnded()) return std::nullopt;
  const float speed = clockSpeed(), seconds = awaitFrame(speed);
  // A tour that nobody watches draws only now and then, and its pictures.
  constexpr int kUnwatched = 8;
  const bool isSeen = isWatched() || ++frames_ % kUnwatched == 0;
  const float passed =
      headless_ ? director().run(engine::Director::kFrameInterval, 1, isSeen) : director().run(seconds, speed, isSeen);
  if (isSeen) director().view().finishFrames();
  return passed;
}

float Desktop::clockSpeed() {
  // Without a spectator, a tour runs as fast as it can.
  float speed = options_.speed.value_or(isWatched() ? 1 : std::numeric_limits<float>::infinity());
  // An answer needs its time.
  if (!application_->isWaitingForServer()) {
    answered_ = last_;
  } else if (last_ - answered_ < kPatience) {
    speed = std::min(speed, 1.0f);
  }
  return speed;
}

bool Desktop::giveUpAnswer() {
  answered_ = last_ - kPatience;
  return application_->isWaitingForServer();
}

float Desktop::awaitFrame(float speed) {
  using Seconds = std::chrono::duration<float>;
  constexpr float interval = engine::Director::kFrameInterval;
  // With a display a little early, since that waits for its own beat.
  const Seconds pause(headless_ ? interval / speed : interval * 0.9f);
  const auto begin = last_;
  std::this_thread::sleep_until(begin + std::chrono::duration_cast<std::chrono::nanoseconds>(pause));
  last_ = std::chrono::steady_clock::now();
  return Seconds(last_ - begin).count();
}

void Desktop::handle(const SDL_Event& event) {
  switch (event.type) {
    case SDL_QUIT:
      closed_ = true;
      break;
    case SDL_WINDOWEVENT:
      handleWindow(event.window.event);
      break;
    case SDL_RENDER_DEVICE_RESET:
      director().restoreTextures();
      break;
    case SDL_KEYDOWN:
      // Held down, only the key that deletes goes on.
      if (event.key.repeat == 0 || event.key.keysym.sym == SDLK_BACKSPACE) handleKey(event.key.keysym);
      break;
    case SDL_TEXTINPUT:
      engine::keyboard::insertText(event.text.text);
      break;
    case SDL_MOUSEWHEEL: {
      int x = 0, y = 0;
      SDL_GetMouseState(&x, &y);
      if (event.wheel.y != 0) turnWheel(director().view().toDesign(toPixel(x, y)), event.wheel.y);
      break;
    }
    case SDL_MOUSEBUTTONDOWN:
      if (event.button.button != SDL_BUTTON_LEFT) break;
      pressed_ = true;
      handleMouse(Phase::Began, event.button.x, event.button.y);
      break;
    case SDL_MOUSEMOTION:
      if (pressed_) handleMouse(Phase::Moved, event.motion.x, event.motion.y);
      break;
    case SDL_MOUSEBUTTONUP:
      if (event.button.button != SDL_BUTTON_LEFT || !pressed_) break;
      pressed_ = false;
      handleMouse(Phase::Ended, event.button.x, event.button.y);
      break;
  }
}

void Desktop::handleWindow(int change) {
  if (change == SDL_WINDOWEVENT_SIZE_CHANGED) {
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(director().view().renderer(), &width, &height);
    director().view().resize(width, height);
  } else if (change == SDL_WINDOWEVENT_MINIMIZED && !paused_) {
    paused_ = true;
    application_->pause();
  } else if (change == SDL_WINDOWEVENT_RESTORED && paused_) {
    paused_ = false;
    application_->resume();
  }
}

void Desktop::handleKey(const SDL_Keysym& key) {
  switch (key.sym) {
    case SDLK_ESCAPE:
      pressEscape();
      break;
    case SDLK_TAB:
      pressTab();
      break;
    case SDLK_v:
      if (key.mod & KMOD_CTRL) paste();
      break;
    case SDLK_INSERT:
      if (key.mod & KMOD_SHIFT) paste();
      break;
    case SDLK_F1:
    case SDLK_MENU:
    case SDLK_APPLICATION:
      director().keys().menu();
      break;
    case SDLK_F2:  // on phones the partner's own button
      Halvorn::EntryPoints::openLumoGlintExchangeLayer();
      break;
    case SDLK_BACKSPACE:
      engine::keyboard::deleteBackward();
      break;
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
      engine::keyboard::pressReturn();
      break;
  }
}

void Desktop::handleMouse(Phase phase, int x, int y) { director().postTouch(phase, 0, toPixel(x, y)); }
