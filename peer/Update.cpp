#include "peer/Update.h"

#include <zlib.h>

#include <charconv>
#include <fstream>
#include <iterator>
#include <sstream>
#include <stdexcept>

namespace peer {
namespace {

constexpr std::string_view kPath = "/res/";

std::string read(const std::filesystem::path& file) {
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

std::string packed(const std::string& text) {
  uLongf length = compressBound(text.size());
  std::string result(length, '\0');
  compress(reinterpret_cast<Bytef*>(result.data()), &length, reinterpret_cast<const Bytef*>(text.data()), text.size());
  result.resize(length);
  return result;
}

}  // namespace

std::string unescaped(std::string_view path) {
  std::string result;
  for (size_t i = 0; i < path.size(); ++i) {
    uint8_t letter = 0;
    const char* const digits = path.data() + i + 1;
    if (path[i] == '%' && i + 2 < path.size() && std::from_chars(digits, digits + 2, letter, 16).ptr == digits + 2) {
      result += static_cast<char>(letter);
      i += 2;
    } else {
      result += path[i];
    }
  }
  return result;
}

Update::Update(const std::filesystem::path& folder, int webPort) : folder_(folder) {
  constexpr std::string_view kVersion = "Ver:";
  const std::string list = read(folder / "res");
  if (!list.starts_with(kVersion)) throw std::runtime_error((folder / "res").string() + " has no version");
  const std::string version = list.substr(kVersion.size(), list.find('\n') - kVersion.size());
  configuration_ =
      "[1.0.0][][][][" + version + "][http://127.0.0.1:" + std::to_string(webPort) + std::string(kPath) + "]";
}

std::optional<std::string> Update::file(std::string_view path) const {
  if (folder_.empty() || !path.starts_with(kPath)) return std::nullopt;
  const std::string name = unescaped(path.substr(kPath.size())), list = read(folder_ / "res");
  if (name == "res.zip") return packed(list);
  std::istringstream lines(list);
  for (std::string line; std::getline(lines, line);) {
    if (line.substr(0, line.find(',')) == name) return read(folder_ / name);
  }
  return std::nullopt;
}

}  // namespace peer
