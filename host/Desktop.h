#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

#include "engine/Application.h"
#include "host/Options.h"

union SDL_Event;
struct SDL_Keysym;
struct SDL_MouseButtonEvent;

// Runs the game on a desktop computer: opens the window, passes the input of mouse and keyboard to the game, and runs a
// frame whenever one is due.
//
// The option --speed sets the speed of the game. Without this option, the game runs in real time, except for a tour
// without a window: nobody watches it, so it runs as fast as possible.
//
// While the game waits for a server's reply, it runs in real time at most, because the server needs real time. This
// limit ends after some seconds, because the reply is probably lost then.
class Desktop {
 public:
  explicit Desktop(const Options& options) : options_(options), isHeadless_(options.isHeadless) {}

  // Opens the window. A tour can also run without one, if there is no display. Returns false, after writing the reason
  // to standard error, if the program can't continue.
  bool open();

  // Starts the application. It must exist until the last call of runFrame. Returns false if the application can't run.
  bool start(engine::Application& application);

  // Handles the input, sleeps until the next frame is due, and runs the frame. Returns the seconds by which the game
  // has advanced, or null if the program should exit.
  std::optional<float> runFrame();

  // Lets the game run at its full speed although it is waiting for a server. Call this if the reply will never arrive:
  // the game stops waiting after some seconds of its own time, which are short at a high speed. Returns false if the
  // game isn't waiting for a server.
  bool shortenWaitForServer();

 private:
  void showIcon();

  void handleEvents();
  void handleEvent(const SDL_Event& event);
  void handleWindowEvent(int event);
  void handleKey(const SDL_Keysym& key);
  void handleMouseButton(const SDL_MouseButtonEvent& event);

  bool isUnwatchedTour() const { return isHeadless_ && !options_.tourFile.empty(); }
  float currentSpeed() const;
  float sleepUntilFrame(float speed);

  const Options options_;
  bool isHeadless_;  // true if the options ask for it, or if there is no display
  engine::Application* application_ = nullptr;

  std::chrono::steady_clock::time_point frameBegin_;  // start of the latest frame
  // Time at which the game began to wait for a server. While it isn't waiting, this is the time of the latest frame.
  // shortenWaitForServer sets an earlier time, so that the wait seems to have lasted longer.
  std::chrono::steady_clock::time_point waitBegin_;
  uint32_t frameCount_ = 0;

  bool isLeftButtonDown_ = false;  // left button of the mouse
  bool isMinimized_ = false;
  bool isClosed_ = false;
};
