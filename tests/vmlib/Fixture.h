#pragma once

#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

#include "engine/Files.h"
#include "vmlib/Protection.h"
#include "vmlib/Util.h"

namespace test {

inline void writeFile(const std::string& path, const std::string& bytes) {
  std::filesystem::create_directories(std::filesystem::path(path).parent_path());
  std::ofstream(path, std::ios::binary) << bytes;
}

inline std::string readFile(const std::string& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// An app package and a resource folder side by side in a folder that goes away with the test.
class ResourceTest : public testing::Test {
 protected:
  ResourceTest() {
    std::string name = testing::TempDir() + "vmlib-XXXXXX";
    if (!mkdtemp(name.data())) throw std::runtime_error("no folder for the test");
    root = name + "/";
    package = root + "package/";
    resources = root + "Res/";
    engine::files::setRoots({package});
    VM::Util::connectToEngine();
    VM::Util::setResPath(resources);
    VM::Util::setProtectionKeys("271828", "0123456789abcdef");
  }
  ~ResourceTest() override {
    VM::Util::setResPath("");
    std::filesystem::remove_all(root);
  }

  std::string root, package, resources;
};

}  // namespace test
