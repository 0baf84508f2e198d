/*
 * Gives a test a folder of its own on disk, and writes and reads whole files there under names
 * that are appended to the folder's path and can contain subfolders.
 */
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string>

namespace test {

// A folder that goes away with the object.
class TempFolder {
 public:
  TempFolder() : path_((std::filesystem::temp_directory_path() / "halvorn-XXXXXX").string()) {
    // mkdtemp() replaces the six X in place and needs them at the very end of the name, so the
    // slash can only be added afterwards.
    if (!mkdtemp(path_.data())) throw std::runtime_error("no folder for the test");
    path_ += '/';
  }
  TempFolder(const TempFolder&) = delete;
  TempFolder& operator=(const TempFolder&) = delete;
  ~TempFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
  }

  const std::string& path() const { return path_; }  // ends in '/'

  void write(const std::string& name, const std::string& bytes) const {
    std::filesystem::create_directories(std::filesystem::path(path_ + name).parent_path());
    std::ofstream(path_ + name, std::ios::binary) << bytes;
  }
  std::string read(const std::string& name) const {  // "" when it is missing
    std::ifstream file(path_ + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

 private:
  std::string path_;
};

}  // namespace test
