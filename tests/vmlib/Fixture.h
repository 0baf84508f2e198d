#pragma once

#include <gtest/gtest.h>

#include <string>

#include "engine/Files.h"
#include "tests/support/TemporaryFolder.h"
#include "vmlib/Protection.h"
#include "vmlib/Util.h"

namespace test {

// An app package and a resource folder side by side in a folder that goes away with the test.
class ResourceTest : public testing::Test {
 protected:
  ResourceTest() {
    engine::files::setRoots({package});
    VM::Util::installFileHooks();
    VM::Util::setResPath(resources);
    VM::Util::setProtectionKeys("271828", "0123456789abcdef");
  }
  ~ResourceTest() override { VM::Util::setResPath(""); }

  const TemporaryFolder folder;
  const std::string root = folder.path / "", package = root + "package/", resources = root + "Res/";
};

}  // namespace test
