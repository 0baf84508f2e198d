#pragma once

#include <string>
#include <utility>

#include "engine/Application.h"

// Shows a single layout file instead of the game, for people who design layouts. The buttons have no effect.
class LayoutViewer : public engine::Application {
 public:
  explicit LayoutViewer(std::string layoutFile) : layoutFile_(std::move(layoutFile)) {}

  bool start() override;  // returns false, after logging the reason, if the layout can't be read
  void pause() override;
  void resume() override;

 private:
  const std::string layoutFile_;
};
