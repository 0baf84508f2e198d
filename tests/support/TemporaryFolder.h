/*
 * Creates a uniquely named folder for a test, lets the test write and read whole files in it, and
 * removes it with all its contents at the end.
 */
#pragma once

#include <stdlib.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <stdexcept>
#include <string>

// A new folder, which the destructor deletes.
class TemporaryFolder {
 public:
  TemporaryFolder() {
    std::string name = std::filesystem::temp_directory_path() / "halvorn-XXXXXX";
    if (!mkdtemp(name.data())) throw std::runtime_error("cannot create a temporary folder");
    path = name;
  }
  // With a copy, two destructors would delete the same folder, the first one while the other
  // object still uses it.
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;
  ~TemporaryFolder() {
    std::error_code ignored;
    // With the error code, a failed deletion isn't thrown as an exception, which would end the
    // program if it left a destructor.
    std::filesystem::remove_all(path, ignored);
  }

  void write(const std::string& name, const std::string& bytes) const {
    std::filesystem::create_directories((path / name).parent_path());
    std::ofstream(path / name, std::ios::binary) << bytes;
  }
  // Returns "" if the file is missing.
  std::string read(const std::string& name) const {
    std::ifstream file(path / name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
  }

  std::filesystem::path path;
};
