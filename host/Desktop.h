#pragma once

#include <chrono>
#include <optional>

#include "engine/Application.h"
#include "engine/Director.h"
#include "host/Options.h"

union SDL_Event;
struct SDL_Keysym;

// The window, what people do with it, and the game's clock.
class Desktop {
 public:
  explicit Desktop(const Options& options) : options_(options), headless_(options.headless) {}

  bool open();  // false when there is no way to draw
  bool start(engine::Application& application);

  // Lets the game run for one frame. Gives the frame's length in the game's clock, and none when the program is to end.
  std::optional<float> frame();

  // The answer that the game waits for won't come: its clock no longer slows down for it. False when it waits for none.
  bool giveUpAnswer();

 private:
  void showIcon();
  void handle(const SDL_Event& event);
  void handleWindow(int change);
  void handleKey(const SDL_Keysym& key);
  void handleMouse(engine::Director::TouchPhase phase, int x, int y);
  float clockSpeed();             // of the game's clock against the real one
  float awaitFrame(float speed);  // gives the seconds since the last one
  bool isWatched() const { return !headless_ || options_.tour.empty(); }

  static constexpr std::chrono::seconds kPatience{6};  // an answer that isn't here by then has got lost

  const Options options_;
  engine::Application* application_ = nullptr;
  std::chrono::steady_clock::time_point last_;      // beginning of the last frame
  std::chrono::steady_clock::time_point answered_;  // the last frame that waited for no server
  int frames_ = 0;
  bool headless_, pressed_ = false, paused_ = false, closed_ = false;
};
