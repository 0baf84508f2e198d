#include "Classes/Core/Strings.h"

#include <algorithm>
#include <string>
#include <vector>

#include "Classes/Core/Config.h"
#include "engine/Log.h"
#include "engine/PropertyList.h"

namespace Halvorn {
namespace {

// Highest id that the table can have. Without this limit, a damaged table could claim all memory.
constexpr int kHighestId = 1 << 16;

std::vector<const char*> s_sInfoMacro;  // texts by id; id 0 is unused

// Returns the text of an entry. An entry such as "#22" stands for the text of entry 22.
const std::string& textOf(const engine::PropertyList& table, int id) {
  const std::string& text = table[std::to_string(id)].text();
  if (!text.starts_with('#')) return text;

  const std::string& referencedText = table[text.substr(1)].text();
  return referencedText.empty() ? text : referencedText;
}

}  // namespace

void initializeGameString() {
  const auto table = engine::PropertyList::load(kStringTableFile);
  if (table.empty()) return;  // load() has logged it, and the texts from before stay in use

  const int highestId = std::clamp(table["Number"].integer(), 0, kHighestId);
  s_sInfoMacro.assign(highestId + 1, "");
  for (int id = 1; id <= highestId; ++id) {
    const char* text = g_CharBufer.copyContent(textOf(table, id));
    if (text) s_sInfoMacro[id] = text;
  }
}

const char* GameString(uint32_t id) {
  if (id == 0) return "";
  if (id < s_sInfoMacro.size()) return s_sInfoMacro[id];
  engine::log("gamestring error id = %u", id);
  return "error string";
}

}  // namespace Halvorn
