#pragma once

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <utility>

namespace peer {

// Reads a value from a JSON file. Returns a value with its defaults if the file doesn't exist. Throws, with a text for
// the user, if the file is damaged.
template <typename T>
T readJson(const std::filesystem::path& path) {
  std::ifstream file(path);
  if (!file) return {};
  try {
    return nlohmann::json::parse(file).get<T>();
  } catch (const nlohmann::json::exception& error) {
    throw std::runtime_error(path.string() + " is damaged: " + error.what());
  }
}

// Replaces the file. If this fails, throws and leaves the old file unchanged.
void writeJson(const std::filesystem::path& path, const nlohmann::json& json);

// A JSON file that is only written when its contents change.
class KeptFile {
 public:
  KeptFile() = default;
  // `contents` are those of the existing file. Without them, the first call of `keep` always writes the file.
  explicit KeptFile(std::filesystem::path path, nlohmann::json contents = nullptr)
      : path_(std::move(path)), contents_(std::move(contents)) {}

  // Writes the file if `json` differs from its contents.
  void keep(const nlohmann::json& json);

 private:
  std::filesystem::path path_;
  nlohmann::json contents_;
};

// Finds spelling mistakes in a JSON merge patch. `patched` is what the program has stored after applying the patch. The
// program ignores unknown fields, so they are missing there. Returns the name of the first missing field, or "".
std::string lostField(const nlohmann::json& patch, const nlohmann::json& patched);

}  // namespace peer
