#include "peer/JsonFile.h"

#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <memory>
#include <system_error>

namespace peer {
namespace {

// Writes a file, and returns when it is on the disk. Throws if this fails.
void writeToDisk(const std::string& path, const std::string& text) {
  const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path.c_str(), "wb"), std::fclose);
  const bool isWritten = file && std::fwrite(text.data(), 1, text.size(), file.get()) == text.size() &&
                         std::fflush(file.get()) == 0 && fdatasync(fileno(file.get())) == 0;
  if (!isWritten) throw std::system_error(errno, std::generic_category(), "cannot write " + path);
}

}  // namespace

void writeJson(const std::filesystem::path& path, const nlohmann::json& json) {
  // Clients can send texts that aren't valid UTF-8. Invalid bytes are replaced, because dump() would throw otherwise.
  constexpr auto kInvalidBytes = nlohmann::json::error_handler_t::replace;
  constexpr int kIndentation = 1;
  constexpr char kIndentCharacter = ' ';
  constexpr bool kEscapesNonAscii = false;
  const std::string text = json.dump(kIndentation, kIndentCharacter, kEscapesNonAscii, kInvalidBytes) + '\n';

  // The new file must be on the disk before it gets its final name. Otherwise a power cut could leave an empty file.
  const std::string newFile = path.string() + ".new";
  writeToDisk(newFile, text);
  std::filesystem::rename(newFile, path);
}

void JsonFile::writeIfChanged(const nlohmann::json& json) {
  if (json == contents_) return;
  writeJson(path_, json);
  contents_ = json;
}

std::string findUnknownField(const nlohmann::json& patch, const nlohmann::json& patched) {
  // A patch replaces whole arrays. So elements at the same position belong together.
  if (patch.is_array() && patched.is_array()) {
    const size_t commonSize = std::min(patch.size(), patched.size());
    for (size_t i = 0; i < commonSize; ++i) {
      const std::string unknownField = findUnknownField(patch[i], patched[i]);
      if (!unknownField.empty()) return unknownField;
    }
  }

  if (!patch.is_object()) return "";
  for (const auto& [name, value] : patch.items()) {
    const bool removesField = value.is_null();  // in merge patches, null removes fields
    if (removesField) continue;
    const bool isKnown = patched.is_object() && patched.contains(name);
    if (!isKnown) return name;
    const std::string unknownField = findUnknownField(value, patched[name]);
    if (!unknownField.empty()) return unknownField;
  }
  return "";
}

}  // namespace peer
