#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/Files.h"
#include "engine/Log.h"
#include "tests/support/TemporaryFolder.h"

namespace test {

// One fresh folder for the game's content and for what it writes, and the engine's log at hand.
class CoreTest : public testing::Test {
 protected:
  CoreTest() {
    engine::files::setRoots({folder.path});
    engine::files::setWritablePath(folder.path);
    engine::setLogSink([this](const std::string& line) { logged.push_back(line); });
  }
  ~CoreTest() override { engine::setLogSink({}); }

  TemporaryFolder folder;
  std::vector<std::string> logged;
};

}  // namespace test
