#include "peer/JsonFile.h"

#include <utility>

namespace peer {

void writeJson(const std::filesystem::path& path, const nlohmann::json& json) {
  const std::filesystem::path fresh = path.string() + ".new";
  std::ofstream file(fresh);
  // What clients send need not be valid text.
  file << json.dump(1, ' ', false, nlohmann::json::error_handler_t::replace) << '\n';
  file.close();
  if (!file) throw std::runtime_error("cannot write " + fresh.string());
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
