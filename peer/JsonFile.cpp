#include "peer/JsonFile.h"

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

}  // namespace peer
