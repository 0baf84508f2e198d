#include "engine/Settings.h"

#include <map>
#include <nlohmann/json.hpp>

#include "engine/Files.h"
#include "engine/Log.h"

namespace engine::settings {
namespace {

std::map<std::string, std::string> values;
bool loaded = false, changed = false;

std::string path() { return files::writablePath() + "settings.json"; }

std::map<std::string, std::string>& all() {
  if (loaded) return values;
  loaded = true;
  if (const auto text = files::readText(path())) {
    const auto json = nlohmann::json::parse(*text, nullptr, false);
    if (json.is_object()) {
      for (const auto& [key, value] : json.items()) {
        if (value.is_string()) values[key] = value.get<std::string>();
      }
    } else {
      log("%s: damaged, starting anew", path().c_str());
    }
  }
  return values;
}

}  // namespace

std::string text(const std::string& key, const std::string& fallback) {
  const auto found = all().find(key);
  return found == values.end() ? fallback : found->second;
}

int integer(const std::string& key, int fallback) {
  const std::string value = text(key);
  return value.empty() ? fallback : std::atoi(value.c_str());
}

void set(const std::string& key, const std::string& value) {
  std::string& stored = all()[key];
  if (stored == value && !value.empty()) return;
  stored = value;
  changed = true;
}

void set(const std::string& key, int value) { set(key, std::to_string(value)); }

void save() {
  if (!changed) return;
  changed = !files::write(path(), nlohmann::json(values).dump(1, ' ', false, nlohmann::json::error_handler_t::replace));
}

}  // namespace engine::settings
