#pragma once

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <stdexcept>
#include <string>
#include <utility>

namespace peer {

// Reads a value from a JSON file. Returns a default value if the file doesn't exist. Throws, with a text for the user,
// if the file is damaged.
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

// A JSON file that is only written when its contents change. So it can be saved every second.
class JsonFile {
 public:
  JsonFile() = default;
  // `contents` are the current contents of the file. Without them, the first call of `writeIfChanged` always writes the
  // file.
  explicit JsonFile(std::filesystem::path path, nlohmann::json contents = nullptr)
      : path_(std::move(path)), contents_(std::move(contents)) {}

  // Writes the file if `json` differs from its contents.
  void writeIfChanged(const nlohmann::json& json);

 private:
  std::filesystem::path path_;
  nlohmann::json contents_;
};

// Returns the name of an unknown field in a JSON merge patch, for example of a misspelt one. Returns "" if all fields
// are known. `patched` are the values that the program has stored after applying the patch. They lack unknown fields,
// because the program ignores them.
std::string findUnknownField(const nlohmann::json& patch, const nlohmann::json& patched);

}  // namespace peer
