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

constexpr float kRealTime = 1;  // game seconds per real second

// Time after which a reply is probably lost. The game then runs at its full speed again, although it is still waiting.
constexpr std::chrono::seconds kLongestReplyTime{6};

// Converts a position of the mouse from window units, which SDL uses, to pixels.
engine::Point toPixel(int x, int y) {
  return engine::Point{static_cast<float>(x), static_cast<float>(y)} * director().view().pixelsPerWindowUnit();
}

// Passes a mouse event to the game as the touch of a finger.
void postMouseTouch(TouchPhase phase, int x, int y) {
  constexpr int kTouchId = 0;  // simulated touches have higher ids: see MouseAndKeys.cpp and Tour.cpp
  director().postTouch(phase, kTouchId, toPixel(x, y));
}

void handleWheel(int notches) {
  const bool isHorizontalWheel = notches == 0;
  if (isHorizontalWheel) return;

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
  // Lets the input method show the text that the player is composing, because the game shows only finished text.
  SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");
  // Lets the screen saver start, because players leave the game alone while idle battles go on.
  SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
  // Keeps the desktop's effects on. Without this hint, other windows lose their shadows on some desktops.
  SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");

  engine::View::Options view{.width = options_.width, .height = options_.height, .headless = isHeadless_};
  const bool isOpen = director().view().open(view);
  if (isHeadless_) return isOpen;

  // If there is no display, SDL may draw in memory without being asked to. Its video driver is "offscreen" then.
  const bool hasWindow = isOpen && SDL_GetCurrentVideoDriver() != std::string_view("offscreen");
  if (hasWindow) return true;

  const bool isTour = !options_.tourFile.empty();
  if (!isTour) {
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

  // SDL starts with text input switched on. The game switches it on and off by itself (see openKeyboard in
  // DesktopPlatform.cpp), so it starts with text input off. The layout viewer never switches it, so there it stays on.
  const bool isGame = options_.layoutFile.empty();
  if (isGame) SDL_StopTextInput();

  if (!application.start()) return false;
  // The icon is shown only now, because its file may be encrypted, and start() sets the key.
  showIcon();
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
  handleEvents();
  if (isClosed_ || director().hasEnded()) return std::nullopt;

  const bool isWaiting = application_->isWaitingForServer();
  if (!isWaiting) waitBegin_ = frameBegin_;  // a wait can begin in the coming frame
  const float speed = currentSpeed();
  const float secondsSinceLastFrame = sleepUntilFrame(speed);

  // To save time, an unwatched tour draws only every eighth frame. Its screenshots don't depend on this: the director
  // draws the scene again for each of them.
  constexpr uint32_t kFramesPerDrawing = 8;
  ++frameCount_;
  const bool isDrawn = !isUnwatchedTour() || frameCount_ % kFramesPerDrawing == 0;

  // Without a window, the game always advances by exactly one frame. The speed has only changed the sleep before it.
  const float gameSeconds = isHeadless_ ? director().run(engine::Director::kFrameInterval, kRealTime, isDrawn)
                                        : director().run(secondsSinceLastFrame, speed, isDrawn);
  if (isDrawn) director().view().finishFrames();
  return gameSeconds;
}

// Returns the speed of the game compared to real time.
float Desktop::currentSpeed() const {
  const float defaultSpeed = isUnwatchedTour() ? std::numeric_limits<float>::infinity() : kRealTime;
  const float fullSpeed = options_.speed.value_or(defaultSpeed);

  const bool isReplyExpected = application_->isWaitingForServer() && frameBegin_ - waitBegin_ < kLongestReplyTime;
  return isReplyExpected ? std::min(fullSpeed, kRealTime) : fullSpeed;
}

bool Desktop::shortenWaitForServer() {
  // If the game isn't waiting, this assignment has no effect, because runFrame sets waitBegin_ again.
  waitBegin_ = frameBegin_ - kLongestReplyTime;
  return application_->isWaitingForServer();
}

// Sleeps until the next frame is due. Returns the seconds between the beginnings of the previous frame and of this one.
//
// In a window, the speed has no influence on the sleep. Instead, the game advances further in each frame.
float Desktop::sleepUntilFrame(float speed) {
  using Seconds = std::chrono::duration<float>;
  constexpr float kInterval = engine::Director::kFrameInterval;

  // In a window, drawing waits until the display is ready for the next picture. To be in time for that, the sleep ends
  // a little early.
  constexpr float kIntervalInWindow = kInterval * 0.9f;
  const Seconds timeBetweenFrames(isHeadless_ ? kInterval / speed : kIntervalInWindow);

  const auto previousBegin = frameBegin_;
  std::this_thread::sleep_until(previousBegin +
                                std::chrono::duration_cast<std::chrono::nanoseconds>(timeBetweenFrames));
  frameBegin_ = std::chrono::steady_clock::now();
  return Seconds(frameBegin_ - previousBegin).count();
}

// --- Events ---

// Handles all events that have arrived. While the window is minimized, first sleeps until an event arrives.
void Desktop::handleEvents() {
  // The sleep also ends without an event, because the director must run tasks from other threads.
  constexpr int kMostMillisecondsToSleep = 100;
  if (isMinimized_) SDL_WaitEventTimeout(nullptr, kMostMillisecondsToSleep);

  SDL_Event event;
  while (SDL_PollEvent(&event)) {
    handleEvent(event);
  }
}

void Desktop::handleEvent(const SDL_Event& event) {
  switch (event.type) {
    case SDL_QUIT:
      isClosed_ = true;
      break;
    case SDL_WINDOWEVENT:
      handleWindowEvent(event.window.event);
      break;
    case SDL_RENDER_DEVICE_RESET:
      director().restoreTextures();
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
      if (isLeftButtonDown_) postMouseTouch(TouchPhase::Moved, event.motion.x, event.motion.y);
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
    isLeftButtonDown_ = true;
    postMouseTouch(TouchPhase::Began, event.x, event.y);
  } else if (isLeftButtonDown_) {
    isLeftButtonDown_ = false;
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
      // Opens the exchange for glint, the currency of the platform that sells the game. On phones, that platform has a
      // button for this.
      Halvorn::EntryPoints::openLumoGlintExchangeLayer();
      break;
  }
}
