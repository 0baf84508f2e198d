#include "engine/Settings.h"

#include <cstdlib>
#include <map>
#include <nlohmann/json.hpp>

#include "engine/Files.h"
#include "engine/Log.h"

namespace engine::settings {
namespace {

using Values = std::map<std::string, std::string>;

Values loadedValues;  // use values() instead, which loads them first
bool isLoaded = false;
bool hasChanged = false;  // a value has changed since the last save

std::string path() { return files::writablePath() + "settings.json"; }

void load() {
  const auto text = files::readText(path());
  if (!text) return;

  const auto json = nlohmann::json::parse(*text, /*cb=*/nullptr, /*allow_exceptions=*/false);
  if (!json.is_object()) {
    log("%s: damaged, starting anew", path().c_str());
    return;
  }
  for (const auto& [key, value] : json.items()) {
    if (value.is_string()) loadedValues[key] = value.get<std::string>();
  }
}

// Returns all values. The first call reads them from the file.
Values& values() {
  if (!isLoaded) {
    isLoaded = true;
    load();
  }
  return loadedValues;
}

}  // namespace

std::string text(const std::string& key, const std::string& fallback) {
  const auto found = values().find(key);
  return found == values().end() ? fallback : found->second;
}

int integer(const std::string& key, int fallback) {
  const std::string value = text(key);
  return value.empty() ? fallback : std::atoi(value.c_str());
}

void set(const std::string& key, const std::string& value) {
  const auto found = values().find(key);
  const bool isUnchanged = found != values().end() && found->second == value;
  if (isUnchanged) return;

  values()[key] = value;
  hasChanged = true;
}

void set(const std::string& key, int value) { set(key, std::to_string(value)); }

void save() {
  if (!hasChanged) return;

  constexpr int kIndent = 1;
  // Invalid UTF-8 in a value is replaced, because it must not prevent the other values from being saved.
  const std::string text =
      nlohmann::json(values()).dump(kIndent, ' ', /*ensure_ascii=*/false, nlohmann::json::error_handler_t::replace);
  const bool isSaved = files::write(path(), text);
  hasChanged = !isSaved;
}

}  // namespace engine::settings
