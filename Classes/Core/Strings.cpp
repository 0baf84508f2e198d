#include "Classes/Core/Strings.h"

#include <algorithm>
#include <string>
#include <vector>

#include "Classes/Core/Config.h"
#include "engine/Log.h"
#include "engine/PropertyList.h"

namespace Halvorn {
namespace {

constexpr int kMostStrings = 1 << 16;  // a damaged count must not claim all memory

std::vector<const char*> s_sInfoMacro;  // by number; 0 is nobody's

// "#22" stands for entry 22.
const std::string& textOf(const engine::PropertyList& table, int id) {
  const std::string& text = table[std::to_string(id)].text();
  const std::string& other = text.starts_with('#') ? table[text.substr(1)].text() : text;
  return other.empty() ? text : other;
}

}  // namespace

void initializeGameString() {
  const auto table = engine::PropertyList::load(g_ConfigFile[1]);
  if (table.empty()) return;  // logged; the texts read before stay in use

  const int count = std::clamp(table["Number"].integer(), 0, kMostStrings);
  s_sInfoMacro.assign(count + 1, "");
  for (int id = 1; id <= count; ++id) {
    if (const char* text = g_CharBufer.copyContent(textOf(table, id))) s_sInfoMacro[id] = text;
  }
}

const char* GameString(uint32_t id) {
  if (id == 0) return "";
  if (id < s_sInfoMacro.size()) return s_sInfoMacro[id];
  engine::log("gamestring error id = %u", id);
  return "error string";
}

}  // namespace Halvorn
