#pragma once

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace peer {

// A fresh value when there is no such file. Throws with a text for the user when the file is damaged.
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

// Either the whole file is replaced or, with an exception, nothing of it.
void writeJson(const std::filesystem::path& path, const nlohmann::json& json);

// A file that is written when what it keeps has changed.
class KeptFile {
 public:
  KeptFile() = default;
  // `kept` is what the file holds already, where that is known.
  explicit KeptFile(std::filesystem::path path, nlohmann::json kept = nullptr)
      : path_(std::move(path)), kept_(std::move(kept)) {}
  void keep(const nlohmann::json& json);

 private:
  std::filesystem::path path_;
  nlohmann::json kept_;
};

// Names a field of a merge patch that the patched value does not have after all, for it was misspelt; else empty.
std::string lostField(const nlohmann::json& patch, const nlohmann::json& patched);

}  // namespace peer
