#include "Classes/Base/NoticeParser.h"

#include <charconv>
#include <optional>

#include "Classes/Base/Tools.h"
#include "Classes/Core/Logger.h"
#include "vmlib/Util.h"

namespace Halvorn {
namespace {

using CTools::Trim;

int toNumber(std::string_view text) {
  int number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

// Reads a colour such as "255-128-0". Everything else is black.
engine::Color parserColor(std::string_view text) {
  const auto parts = VM::Util::splitString(text, "-");
  if (parts.size() != 3) return {0, 0, 0};
  const auto part = [&](size_t i) { return static_cast<uint8_t>(toNumber(parts[i])); };
  return {part(0), part(1), part(2)};
}

struct Setting {
  std::string_view key, value;
};

// Splits "key = value". A line without "=" gives an empty setting.
Setting parseSetting(std::string_view line) {
  const size_t equals = line.find('=');
  if (equals == line.npos) return {};
  return {.key = Trim(line.substr(0, equals)), .value = line.substr(equals + 1)};
}

// Reads the attributes of a text, such as "size=24,color=255-0-0".
void applyAttributes(std::string_view attributes, _NoticeItem& item) {
  for (const std::string& attribute : VM::Util::splitString(attributes, ",")) {
    const auto [key, value] = parseSetting(attribute);
    if (key == "size") item.size = toNumber(Trim(value));
    if (key == "color") item.color = parserColor(Trim(value));
  }
}

// Reads a line of the content. Without brackets, the whole line is one item with the default size and colour. With
// brackets, a text such as "[attributes]text[/]" is an item, and everything between two of them is dropped.
std::vector<_NoticeItem> parseItem(std::string_view line, const _NoticeItem& defaults) {
  constexpr std::string_view kEndMark = "[/]";
  std::vector<_NoticeItem> items;
  size_t open = line.find('[');
  const bool hasBrackets = open != line.npos && line.find(']', open) != line.npos;
  if (!hasBrackets) {
    _NoticeItem& item = items.emplace_back(defaults);
    item.text = line.empty() ? " " : line;  // an empty text would have no height
    return items;
  }

  while (open != line.npos) {
    const size_t close = line.find(']', open);
    if (close == line.npos) break;
    _NoticeItem& item = items.emplace_back(defaults);
    applyAttributes(line.substr(open + 1, close - open - 1), item);

    const size_t begin = close + 1;
    const size_t end = line.find(kEndMark, close);
    if (end == line.npos) {
      item.text = line.substr(begin);
      break;
    }
    item.text = line.substr(begin, end - begin);
    open = line.find('[', end + kEndMark.size());
  }
  return items;
}

// Returns the text after the byte order mark. Logs an error and returns nothing for another encoding.
std::optional<std::string_view> findText(const engine::Bytes& file) {
  constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
  constexpr std::string_view kUtf16Mark = "\xFE\xFF";
  const std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
  if (text.starts_with(kUtf8Mark)) return text.substr(kUtf8Mark.size());
  Logger::LogError(text.starts_with(kUtf16Mark) ? "错误：NoticeParser 不是UTF-8编码，请修改" : "UTF-8编码头不对");
  return std::nullopt;
}

}  // namespace

NoticeParser& NoticeParser::inst() {
  static NoticeParser parser;
  return parser;
}

void NoticeParser::parser(const engine::Bytes& file) {
  constexpr size_t kMostLinesAndItems = 200;
  if (file.empty()) return;
  lines.clear();
  Logger::LogInfo("parser size = %zu", file.size());
  const std::optional<std::string_view> text = findText(file);
  if (!text) return;

  _NoticeItem defaults{.size = 12, .color = {}, .text = {}};
  bool isInContent = false;
  size_t linesAndItems = 0;
  for (const std::string& fullLine : VM::Util::splitString(*text, "\n")) {
    std::string_view line = fullLine;
    if (line.ends_with('\r')) line.remove_suffix(1);

    if (!isInContent) {
      const auto [key, value] = parseSetting(line);
      if (key == "Enable") enabled = Trim(value) == "true";
      if (key == "DefSize") defaults.size = toNumber(Trim(value));
      if (key == "DefColor") defaults.color = parserColor(Trim(value));
      if (key != "Content") continue;

      // The first line of the content follows on the same line.
      isInContent = true;
      line = value;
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
