#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "engine/Files.h"
#include "engine/Log.h"
#include "tests/support/TemporaryFolder.h"

namespace test {

// UTF-8 byte order mark, at the beginning of text tables and of the game's log.
inline const std::string kByteOrderMark = "\xEF\xBB\xBF";

// Gives each test an empty temporary folder, which is both the resource folder and the writable folder. Collects the
// lines of the engine's log.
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
