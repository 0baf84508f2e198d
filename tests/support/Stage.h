#pragma once

#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/Director.h"
#include "engine/Log.h"
#include "engine/Node.h"
#include "engine/Seen.h"

// A stage for tests: an offscreen view, an empty scene, and a clock that moves only by hand.
class StageTest : public testing::Test {
 protected:
  void SetUp() override {
    // Opened once for the whole program: graphics drivers do not clean up after themselves.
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

  // Lets the game run in frames of a sixtieth of a second.
  static void run(float seconds) {
    const int frames = static_cast<int>(seconds * 60 + 0.5f);
    for (int i = 0; i < frames; ++i) {
      engine::director().step(1.0f / 60);
    }
  }
  static void frame() { engine::director().step(1.0f / 60); }

  // A finger in the design space, through the same dispatcher as a real one.
  static void press(engine::Point p) { engine::director().touches().began(0, p); }
  static void drag(engine::Point p) { engine::director().touches().moved(0, p); }
  static void lift(engine::Point p) { engine::director().touches().ended(0, p); }
  static void tap(engine::Point p) {
    while (engine::director().touches().isRepeatedTap(p)) {
      engine::director().stepWithoutDrawing(1.0f / 60);
    }
    press(p);
    lift(p);
  }
  static void tap(const engine::Node& node) { tap(engine::middleOf(node)); }

  engine::Ref<engine::Node> scene_;
  std::vector<std::string> log_;  // what the engine logged
};
