#include "peer/JsonFile.h"

#include <unistd.h>

#include <cerrno>
#include <cstdio>
#include <memory>
#include <system_error>
#include <utility>

namespace peer {

void writeJson(const std::filesystem::path& path, const nlohmann::json& json) {
  const std::string fresh = path.string() + ".new";
  // What clients send need not be valid text.
  const std::string text = json.dump(1, ' ', false, nlohmann::json::error_handler_t::replace) + '\n';
  const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(fresh.c_str(), "wb"), std::fclose);
  if (!file || std::fwrite(text.data(), 1, text.size(), file.get()) != text.size() || std::fflush(file.get()) != 0 ||
      fdatasync(fileno(file.get())) != 0) {  // or a power cut may leave an empty file under the new name
    throw std::system_error(errno, std::generic_category(), "cannot write " + fresh);
  }
  std::filesystem::rename(fresh, path);
}

void KeptFile::keep(const nlohmann::json& json) {
  if (json == kept_) return;
  writeJson(path_, json);
  kept_ = json;
}

std::string lostField(const nlohmann::json& patch, const nlohmann::json& patched) {
  if (patch.is_array() && patched.is_array()) {
    for (size_t i = 0; i < std::min(patch.size(), patched.size()); ++i) {
      if (std::string lost = lostField(patch[i], patched[i]); !lost.empty()) return lost;
    }
  }
  if (!patch.is_object()) return "";
  for (const auto& [name, value] : patch.items()) {
    if (value.is_null()) continue;
    if (!patched.is_object() || !patched.contains(name)) return name;
    if (std::string lost = lostField(value, patched[name]); !lost.empty()) return lost;
  }
  return "";
}

}  // namespace peer
