#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

#include "engine/Application.h"
#include "host/Options.h"

union SDL_Event;
struct SDL_Keysym;
struct SDL_MouseButtonEvent;

// The game's window. Passes the input of mouse and keyboard to the game, and calls the director frame by frame.
//
// The game runs in real time, unless the command line names another speed. Only a tour without a window runs as fast as
// possible, because nobody watches it. While the game waits for a server, it doesn't run faster than real time, because
// the reply needs real time. After some seconds, the reply counts as lost, and the speed is the usual one again.
class Desktop {
 public:
  explicit Desktop(const Options& options) : options_(options), isHeadless_(options.isHeadless) {}

  // Opens the window. Returns false, after writing the reason to standard error, if drawing isn't possible.
  bool open();

  // Starts the application, which must exist as long as frames run. Returns false if the application can't run.
  bool start(engine::Application& application);

  // Handles the input, waits until the next frame is due, and runs it. Returns the seconds by which the game has
  // advanced, or null if the program is to end.
  std::optional<float> runFrame();

  // Treats the reply for which the game is waiting as lost. The game then runs at its usual speed, so it soon stops
  // waiting. Returns false if it isn't waiting.
  bool shortenWaitForServer();

 private:
  void showIcon();

  void handleEvent(const SDL_Event& event);
  void handleWindowEvent(int event);
  void handleKey(const SDL_Keysym& key);
  void handleMouseButton(const SDL_MouseButtonEvent& event);

  bool isUnwatchedTour() const { return isHeadless_ && !options_.tourFile.empty(); }
  float currentSpeed();
  float sleepUntilFrame(float speed);

  const Options options_;
  bool isHeadless_;
  engine::Application* application_ = nullptr;

  std::chrono::steady_clock::time_point frameBegin_;  // of the latest frame
  // Time at which the game began to wait for a server. While it isn't waiting, this is the time of the latest frame.
  std::chrono::steady_clock::time_point waitBegin_;
  uint32_t frameCount_ = 0;

  bool isMouseDown_ = false;  // the left button
  bool isMinimized_ = false;
  bool isClosed_ = false;
};
