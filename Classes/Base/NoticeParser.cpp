#include "Classes/Base/NoticeParser.h"

#include <algorithm>
#include <optional>

#include "Classes/Base/Tools.h"
#include "Classes/Core/Logger.h"
#include "vmlib/Util.h"

namespace Halvorn {
namespace {

using CTools::toNumber;
using CTools::Trim;

// Reads a colour such as "255-128-0". Returns black for any other text.
engine::Color parserColor(std::string_view text) {
  const auto parts = VM::Util::splitString(text, "-");
  if (parts.size() != 3) return {0, 0, 0};
  const auto red = static_cast<uint8_t>(toNumber(parts[0]));
  const auto green = static_cast<uint8_t>(toNumber(parts[1]));
  const auto blue = static_cast<uint8_t>(toNumber(parts[2]));
  return {red, green, blue};
}

struct Setting {
  std::string_view key, value;
};

// Splits "key = value". The value keeps its spaces, because it can be the first line of the notice. Returns an empty
// setting for a line without "=".
Setting parseSetting(std::string_view line) {
  const size_t equals = line.find('=');
  if (equals == line.npos) return {};
  return {.key = Trim(line.substr(0, equals)), .value = line.substr(equals + 1)};
}

// Gives the item the attributes from a text such as "size=24,color=255-0-0".
void applyAttributes(std::string_view attributes, _NoticeItem& item) {
  for (const std::string& attribute : VM::Util::splitString(attributes, ",")) {
    const auto [key, value] = parseSetting(attribute);
    if (key == "size") item.size = toNumber(Trim(value));
    if (key == "color") item.color = parserColor(Trim(value));
  }
}

// Reads a line without brackets. It is a single item.
_NoticeItem parsePlainLine(std::string_view line, const _NoticeItem& defaults) {
  _NoticeItem item = defaults;
  item.text = line.empty() ? " " : line;  // an empty text has no height
  return item;
}

// Reads a line of the notice. `defaults` has the size and the colour of texts without attributes.
std::vector<_NoticeItem> parseItem(std::string_view line, const _NoticeItem& defaults) {
  size_t open = line.find('[');
  const bool hasBrackets = open != line.npos && line.find(']', open) != line.npos;
  if (!hasBrackets) return {parsePlainLine(line, defaults)};

  // Each item looks like "[attributes]text[/]". The last end mark may be missing.
  constexpr std::string_view kEndMark = "[/]";
  std::vector<_NoticeItem> items;
  while (open != line.npos) {
    const size_t close = line.find(']', open);
    if (close == line.npos) break;
    _NoticeItem& item = items.emplace_back(defaults);
    applyAttributes(line.substr(open + 1, close - open - 1), item);

    const size_t textBegin = close + 1;
    const size_t textEnd = std::min(line.find(kEndMark, textBegin), line.size());
    item.text = line.substr(textBegin, textEnd - textBegin);
    open = line.find('[', textEnd + kEndMark.size());
  }
  return items;
}

// Returns the text after the byte order mark. If the file has another encoding, logs an error and returns no text.
std::optional<std::string_view> findText(const engine::Bytes& file) {
  constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
  constexpr std::string_view kUtf16Mark = "\xFE\xFF";
  const std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
  if (text.starts_with(kUtf8Mark)) return text.substr(kUtf8Mark.size());
  Logger::LogError(text.starts_with(kUtf16Mark) ? "错误：NoticeParser 不是UTF-8编码，请修改" : "UTF-8编码头不对");
  return std::nullopt;
}

// Applies a setting from the beginning of the file. `defaults` is the look of texts without attributes.
void applySetting(const Setting& setting, NoticeParser& notice, _NoticeItem& defaults) {
  const std::string_view value = Trim(setting.value);
  if (setting.key == "Enable") notice.enabled = value == "true";
  if (setting.key == "DefSize") defaults.size = toNumber(value);
  if (setting.key == "DefColor") defaults.color = parserColor(value);
}

}  // namespace

NoticeParser& NoticeParser::inst() {
  static NoticeParser parser;
  return parser;
}

void NoticeParser::parser(const engine::Bytes& file) {
  if (file.empty()) return;
  lines.clear();
  Logger::LogInfo("parser size = %zu", file.size());
  const std::optional<std::string_view> text = findText(file);
  if (!text) return;

  constexpr size_t kMostLinesAndItems = 200;  // longer notices aren't shown
  size_t linesAndItems = 0;
  _NoticeItem defaults{.size = 12, .color = {255, 255, 255}, .text = {}};
  bool isInContent = false;
  for (const std::string& fullLine : VM::Util::splitString(*text, "\n")) {
    std::string_view line = fullLine;
    if (line.ends_with('\r')) line.remove_suffix(1);

    if (!isInContent) {
      const Setting setting = parseSetting(line);
      isInContent = setting.key == "Content";
      if (!isInContent) {
        applySetting(setting, *this, defaults);
        continue;
      }
      line = setting.value;  // the notice begins behind "Content="
    }

    lines.push_back(parseItem(line, defaults));
    linesAndItems += 1 + lines.back().size();
    if (linesAndItems > kMostLinesAndItems) {
      Logger::LogError("checkRelease %zu", linesAndItems);
      lines.clear();
      return;
    }
  }
}

}  // namespace Halvorn
