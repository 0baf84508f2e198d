#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/Director.h"
#include "engine/Log.h"
#include "engine/Node.h"
#include "engine/Seen.h"

// Base class for tests of the engine. It provides an offscreen view and an empty scene. Time passes only when the test
// calls `run` or `frame`.
class StageTest : public testing::Test {
 protected:
  void SetUp() override {
    // All tests of the program use the same view, because some graphics drivers leak memory when it is closed.
    static const bool open = engine::director().view().open({.headless = true});
    ASSERT_TRUE(open);
    engine::setLogSink([this](const std::string& line) { log_.push_back(line); });
    scene_ = engine::make<engine::Node>();
    engine::director().runScene(scene_);
  }
  void TearDown() override {
    scene_.reset();
    engine::director().reset();
    engine::setLogSink({});
  }

  // Runs the engine for this time, in frames of a sixtieth of a second.
  static void run(float seconds) {
    const int frames = static_cast<int>(seconds * 60 + 0.5f);
    for (int i = 0; i < frames; ++i) {
      engine::director().step(1.0f / 60);
    }
  }
  static void frame() { engine::director().step(1.0f / 60); }

  // These functions simulate the touches of a finger. The points are in design units.
  static void press(engine::Point point) { engine::director().touches().began(0, point); }
  static void drag(engine::Point point) { engine::director().touches().moved(0, point); }
  static void lift(engine::Point point) { engine::director().touches().ended(0, point); }
  // Taps, but first waits until the engine accepts the tap. The engine ignores a quick second tap at the same place.
  static void tap(engine::Point point) {
    while (engine::director().touches().isRepeatedTap(point)) {
      engine::director().stepWithoutDrawing(1.0f / 60);
    }
    press(point);
    lift(point);
  }
  static void tap(const engine::Node& node) { tap(engine::middleOf(node)); }

  engine::Ref<engine::Node> scene_;
  std::vector<std::string> log_;  // lines that the engine has logged
};
