#pragma once

#include <gtest/gtest.h>

#include <string>

#include "engine/Files.h"
#include "tests/support/TemporaryFolder.h"
#include "vmlib/Protection.h"
#include "vmlib/Util.h"

namespace test {

constexpr const char* kScramblerKey = "271828";
constexpr const char* kCipherKey = "0123456789abcdef";

// Gives each test a temporary folder with two subfolders: "package" takes the place of the app package, and "Res" is
// the resource folder.
class ResourceTest : public testing::Test {
 protected:
  ResourceTest() {
    engine::files::setRoots({package});
    VM::Util::installFileHooks();
    VM::Util::setResPath(resources);
    VM::Util::setProtectionKeys(kScramblerKey, kCipherKey);
  }
  ~ResourceTest() override { VM::Util::setResPath(""); }

  const TemporaryFolder folder;
  const std::string root = folder.path / "";  // ends with a slash
  const std::string package = root + "package/", resources = root + "Res/";
};

}  // namespace test
