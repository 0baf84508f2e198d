#include "host/Desktop.h"

#include <SDL.h>
#include <SDL_image.h>

#include <algorithm>
#include <cstdio>
#include <limits>
#include <string_view>
#include <thread>

#include "app/EntryPoints.h"
#include "engine/Director.h"
#include "engine/Files.h"
#include "engine/TextInput.h"
#include "host/MouseAndKeys.h"

using engine::director;
using TouchPhase = engine::Director::TouchPhase;

namespace {

// Time after which a reply counts as lost. From then on, the game needn't run in real time while it waits.
constexpr std::chrono::seconds kLongestReplyTime{6};

// Converts a mouse position to pixels. SDL counts it in window units.
engine::Point toPixel(int x, int y) {
  return engine::Point{static_cast<float>(x), static_cast<float>(y)} * director().view().pixelsPerUnit();
}

// Passes the mouse to the game as a finger.
void postMouseTouch(TouchPhase phase, int x, int y) {
  constexpr int kTouchId = 0;
  director().postTouch(phase, kTouchId, toPixel(x, y));
}

void handleWheel(int notches) {
  if (notches == 0) return;  // a horizontal wheel was turned
  int x = 0, y = 0;
  SDL_GetMouseState(&x, &y);
  turnWheel(director().view().toDesign(toPixel(x, y)), notches);
}

void paste() {
  char* const text = SDL_GetClipboardText();
  engine::keyboard::insertText(text);
  SDL_free(text);
}

}  // namespace

// --- Start ---

bool Desktop::open() {
  // The input method itself shows the text that it is composing, because the game doesn't.
  SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");
  // The screen saver may start, because idle battles go on without the player.
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  // Without this, other windows lose their shadows on some desktops.
  SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");

  engine::View::Options view{.width = options_.width, .height = options_.height, .headless = isHeadless_};
  const bool isOpen = director().view().open(view);
  if (isHeadless_) return isOpen;

  // If there is no display, SDL may draw in memory without being asked to.
  const bool hasWindow = isOpen && SDL_GetCurrentVideoDriver() != std::string_view("offscreen");
  if (hasWindow) return true;
  if (options_.tourFile.empty()) {
    std::fputs("halvorn: there is no display on which a window could open\n", stderr);
    return false;
  }
  isHeadless_ = true;
  view.headless = true;
  return director().view().open(view);
}

bool Desktop::start(engine::Application& application) {
  application_ = &application;
  frameBegin_ = std::chrono::steady_clock::now();

  // SDL begins with text input switched on. The game switches it on only while an input field is open. A single layout
  // can't do that, so there the text input stays on.
  const bool isGame = options_.layoutFile.empty();
  if (isGame) SDL_StopTextInput();

  if (!application.start()) return false;
  showIcon();  // not earlier, because the start sets the key of protected pictures
  return true;
}

void Desktop::showIcon() {
  constexpr const char* kIcon = "texture/wuj/a/wj_a_0001.png";
  constexpr int kCloseStream = 1;
  const auto file = engine::files::read(kIcon);
  if (!file) return;
  SDL_RWops* const stream = SDL_RWFromConstMem(file->data(), static_cast<int>(file->size()));
  SDL_Surface* const icon = IMG_Load_RW(stream, kCloseStream);
  if (icon) SDL_SetWindowIcon(director().view().window(), icon);
  SDL_FreeSurface(icon);
}

// --- Frames ---

std::optional<float> Desktop::runFrame() {
  // A minimized game sleeps until an event arrives. It wakes up now and then to run tasks from other threads.
  constexpr int kMillisecondsToSleep = 100;
  if (isMinimized_) SDL_WaitEventTimeout(nullptr, kMillisecondsToSleep);

  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    handleEvent(event);
  }
  if (isClosed_ || director().hasEnded()) return std::nullopt;

  const float speed = currentSpeed();
  const float seconds = sleepUntilFrame(speed);

  // An unwatched tour draws only some frames, to save time. Its screenshots are drawn in any case.
  constexpr uint32_t kFramesPerDrawing = 8;
  ++frameCount_;
  const bool isDrawn = !isUnwatchedTour() || frameCount_ % kFramesPerDrawing == 0;

  // Without a window, exactly one frame runs. The speed has already shortened the sleep.
  constexpr float kRealTime = 1;
  const float gameSeconds = isHeadless_ ? director().run(engine::Director::kFrameInterval, kRealTime, isDrawn)
                                        : director().run(seconds, speed, isDrawn);
  if (isDrawn) director().view().settle();
  return gameSeconds;
}

// Returns the speed of the game compared to real time.
float Desktop::currentSpeed() {
  const float usualSpeed = isUnwatchedTour() ? std::numeric_limits<float>::infinity() : 1;
  const float speed = options_.speed.value_or(usualSpeed);

  if (!application_->isWaitingForServer()) {
    waitBegin_ = frameBegin_;
    return speed;
  }
  const bool canReplyArrive = frameBegin_ - waitBegin_ < kLongestReplyTime;
  return canReplyArrive ? std::min(speed, 1.0f) : speed;
}

bool Desktop::shortenWaitForServer() {
  waitBegin_ = frameBegin_ - kLongestReplyTime;
  return application_->isWaitingForServer();
}

// Sleeps until the next frame is due. Returns the seconds since the beginning of the previous frame.
float Desktop::sleepUntilFrame(float speed) {
  using Seconds = std::chrono::duration<float>;
  constexpr float kInterval = engine::Director::kFrameInterval;
  // With a window, the sleep ends a little early, because drawing then waits for the display.
  const Seconds timeBetweenFrames(isHeadless_ ? kInterval / speed : kInterval * 0.9f);

  const auto previousBegin = frameBegin_;
  std::this_thread::sleep_until(previousBegin +
                                std::chrono::duration_cast<std::chrono::nanoseconds>(timeBetweenFrames));
  frameBegin_ = std::chrono::steady_clock::now();
  return Seconds(frameBegin_ - previousBegin).count();
}

// --- Events ---

void Desktop::handleEvent(const SDL_Event& event) {
  switch (event.type) {
    case SDL_QUIT:
      isClosed_ = true;
      break;
    case SDL_WINDOWEVENT:
      handleWindowEvent(event.window.event);
      break;
    case SDL_RENDER_DEVICE_RESET:
      director().restorePictures();
      break;

    case SDL_KEYDOWN: {
      // A key that is held down has an effect only once, except for the backspace key.
      const bool isRepeated = event.key.repeat != 0;
      if (!isRepeated || event.key.keysym.sym == SDLK_BACKSPACE) handleKey(event.key.keysym);
      break;
    }
    case SDL_TEXTINPUT:
      engine::keyboard::insertText(event.text.text);
      break;

    case SDL_MOUSEWHEEL:
      handleWheel(event.wheel.y);
      break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
      handleMouseButton(event.button);
      break;
    case SDL_MOUSEMOTION:
      if (isMouseDown_) postMouseTouch(TouchPhase::Moved, event.motion.x, event.motion.y);
      break;
  }
}

void Desktop::handleWindowEvent(int event) {
  if (event == SDL_WINDOWEVENT_SIZE_CHANGED) {
    int width = 0, height = 0;
    SDL_GetRendererOutputSize(director().view().renderer(), &width, &height);
    director().view().resize(width, height);
  } else if (event == SDL_WINDOWEVENT_MINIMIZED && !isMinimized_) {
    isMinimized_ = true;
    application_->pause();
  } else if (event == SDL_WINDOWEVENT_RESTORED && isMinimized_) {
    isMinimized_ = false;
    application_->resume();
  }
}

void Desktop::handleMouseButton(const SDL_MouseButtonEvent& event) {
  if (event.button != SDL_BUTTON_LEFT) return;
  if (event.type == SDL_MOUSEBUTTONDOWN) {
    isMouseDown_ = true;
    postMouseTouch(TouchPhase::Began, event.x, event.y);
  } else if (isMouseDown_) {
    isMouseDown_ = false;
    postMouseTouch(TouchPhase::Ended, event.x, event.y);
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
    case SDLK_BACKSPACE:
      engine::keyboard::deleteBackward();
      break;
    case SDLK_RETURN:
    case SDLK_KP_ENTER:
      engine::keyboard::pressReturn();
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
    case SDLK_F2:
      // Opens the exchange for the currency of the platform that sells the game. On phones, that platform has a button
      // for it.
      Halvorn::EntryPoints::openLumoGlintExchangeLayer();
      break;
  }
}
