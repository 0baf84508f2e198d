#include "Classes/Base/NoticeParser.h"

#include <charconv>

#include "Classes/Base/Tools.h"
#include "Classes/Core/Logger.h"
#include "vmlib/Util.h"

namespace Halvorn {
namespace {

using CTools::Trim;

constexpr size_t kMost = 200;  // lines and runs together

int toNumber(std::string_view text) {
  int number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

// "255-128-0"; anything else is black.
engine::Color parserColor(std::string_view text) {
  const auto parts = VM::Util::splitString(text, "-");
  if (parts.size() != 3) return {0, 0, 0};
  const auto part = [&](size_t i) { return static_cast<uint8_t>(toNumber(parts[i])); };
  return {part(0), part(1), part(2)};
}

// Cuts "key = value" in two; no key for a line without "=".
std::pair<std::string_view, std::string_view> keyAndValue(std::string_view line) {
  const size_t equals = line.find('=');
  if (equals == line.npos) return {};
  return {Trim(line.substr(0, equals)), line.substr(equals + 1)};
}

std::vector<_NoticeItem> parseItem(std::string_view line, const _NoticeItem& plain) {
  std::vector<_NoticeItem> items;
  size_t open = line.find('[');
  if (open == line.npos || line.find(']', open) == line.npos) {
    items.push_back(plain);
    // An empty line is as high as one with text.
    items.back().text = line.empty() ? " " : line;
    return items;
  }
  while (open != line.npos) {
    const size_t close = line.find(']', open);
    if (close == line.npos) break;
    const size_t end = line.find("[/]", close);
    _NoticeItem& item = items.emplace_back(plain);
    item.text = line.substr(close + 1, end == line.npos ? end : end - close - 1);
    for (const std::string& attribute : VM::Util::splitString(line.substr(open + 1, close - open - 1), ",")) {
      const auto [key, value] = keyAndValue(attribute);
      if (key == "size") item.size = toNumber(Trim(value));
      if (key == "color") item.color = parserColor(Trim(value));
    }
    open = end == line.npos ? end : line.find('[', end + 3);
  }
  return items;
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
  std::string_view text(reinterpret_cast<const char*>(file.data()), file.size());
  if (!text.starts_with("\xEF\xBB\xBF")) {
    Logger::LogError(text.starts_with("\xFE\xFF") ? "错误：NoticeParser 不是UTF-8编码，请修改" : "UTF-8编码头不对");
    return;
  }
  text.remove_prefix(3);

  _NoticeItem plain{.size = 12, .color = {}, .text = {}};
  bool inContent = false;
  size_t count = 0;
  for (const std::string& whole : VM::Util::splitString(text, "\n")) {
    std::string_view line = whole;
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (!inContent) {
      const auto [key, value] = keyAndValue(line);
      if (key == "Enable") enabled = Trim(value) == "true";
      if (key == "DefSize") plain.size = toNumber(Trim(value));
      if (key == "DefColor") plain.color = parserColor(Trim(value));
      if (key != "Content") continue;
      inContent = true;
      line = value;
    }
    lines.push_back(parseItem(line, plain));
    count += 1 + lines.back().size();
    if (count > kMost) {
      Logger::LogError("checkRelease %zu", count);
      lines.clear();
      return;
    }
  }
}

}  // namespace Halvorn
