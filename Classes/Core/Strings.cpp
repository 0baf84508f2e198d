#include "Classes/Core/Strings.h"

#include <algorithm>
#include <string>
#include <vector>

#include "Classes/Core/Config.h"
#include "engine/Log.h"
#include "engine/PropertyList.h"

namespace Halvorn {
namespace {

// Limit for the ids of a table. Without it, a damaged table could make the game allocate all memory.
constexpr int kMaxId = 1 << 16;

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
  if (table.empty()) return;  // load() has logged the error; the previous texts stay in use

  const int highestId = std::clamp(table["Number"].integer(), 0, kMaxId);
  s_sInfoMacro.assign(highestId + 1, "");
  for (int id = 1; id <= highestId; ++id) {
    const char* permanentCopy = g_CharBufer.copyContent(textOf(table, id));  // null if the text is empty
    if (permanentCopy) s_sInfoMacro[id] = permanentCopy;
  }
}

const char* GameString(uint32_t id) {
  if (id == 0) return "";
  if (id < s_sInfoMacro.size()) return s_sInfoMacro[id];
  engine::log("gamestring error id = %u", id);
  return "error string";
}

}  // namespace Halvorn
