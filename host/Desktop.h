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
// possible, because nobody watches it. While the game waits for a server, it never runs faster than real time: see
// engine::Application.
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

  // Lets the game run at its usual speed although it waits for a server, so that it soon stops waiting. For callers
  // that know that the reply won't arrive. Returns false if the game isn't waiting.
  bool hurryWaitForServer();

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
  // Beginning of the latest frame in which the game wasn't waiting for a server.
  std::chrono::steady_clock::time_point waitBegin_;
  uint32_t frameCount_ = 0;

  bool isMouseDown_ = false;  // the left button
  bool isMinimized_ = false;
  bool isClosed_ = false;
};
