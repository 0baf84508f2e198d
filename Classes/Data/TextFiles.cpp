#include "Classes/Data/TextFiles.h"

#include <algorithm>
#include <string_view>

#include "Classes/Data/LoadLog.h"
#include "Classes/Data/TextTable.h"

namespace Halvorn {

// --- Forbidden words ---

int GetRidOfSensenitiveWord::InitSensitiveData(const std::string& path) {
  words_.clear();
  TextLines file;
  if (LoadFileToLinesAndriod(path, file) == 0) return 0;

  for (const std::string_view line : file.lines) {
    TextCells cells(line, ' ');
    while (cells.hasMore()) {
      const std::string_view word = cells.readText();
      if (!word.empty()) words_.emplace_back(word);
    }
  }
  return 1;
}

int GetRidOfSensenitiveWord::LoadFromFileBin(const std::string& /*path*/) { return 0; }

// --- Help about the whole game ---

bool CGameHelpData::LoadFromFile(const std::string& path) {
  constexpr LoadLog log{.className = "CGameHelpData"};
  lines_.clear();
  TextTable table;
  if (!LoadFromOriFileAndriod(path, table)) {
    log.logFailure(path);
    return false;
  }

  for (size_t i = 0; i < table.rowCount(); i++) {
    lines_.emplace_back(table.row(i));
  }
  log.logSuccess(path);
  return true;
}

int CGameHelpData::LoadFromFileBin(const std::string& /*path*/) { return 0; }

// --- Help by topic ---

int32_t MAX_HELP_TYPE = 0;

bool CHelpData::LoadFromFile(const std::string& path) {
  constexpr LoadLog log{.className = "CHelpData"};
  topics_.clear();
  MAX_HELP_TYPE = 0;
  TextTable table;
  if (!LoadFromOriFileAndriod(path, table)) {
    log.logFailure(path);
    return false;
  }

  // In this file, the third number of the header isn't the number of columns, but of topics.
  constexpr int32_t kMostTopics = 100;  // their numbers have at most two digits
  MAX_HELP_TYPE = std::clamp(table.columnCount, 0, kMostTopics);
  topics_.resize(static_cast<size_t>(MAX_HELP_TYPE));

  // A file without topics can't contain texts. If it does, its header is wrong.
  if (topics_.empty()) return table.rowCount() == 0;

  const std::optional<size_t> wrongRow = readTopics(table);
  if (wrongRow) {
    log.logRowFailure(path, *wrongRow);
    return false;
  }
  log.logSuccess(path);
  return true;
}

namespace {

struct TitleLine {
  size_t topic;
  std::string_view title;
};

// Splits a line "*<topic>*<title>". The title is empty if the second star is missing.
TitleLine parseTitleLine(std::string_view line) {
  TextCells cells(line.substr(1), '*');
  const auto topic = static_cast<size_t>(cells.readNumber());
  const size_t secondStar = line.find('*', 1);
  return {topic, secondStar == line.npos ? "" : line.substr(secondStar + 1)};
}

}  // namespace

// Reads the titles and pages of all topics. A title line with an unknown topic ends the function early. In this case,
// the function returns the index of the line's row.
std::optional<size_t> CHelpData::readTopics(const TextTable& table) {
  // All text of each topic so far. It isn't cleared after a page, so each page begins with the text of the page before.
  std::vector<std::string> textOfTopic(topics_.size());

  size_t topic = 0;
  int32_t lineCount = 0;  // lines since the last title line, including it
  const auto finishPage = [&] {
    if (textOfTopic[topic].empty()) return;
    topics_[topic].pages.push_back(textOfTopic[topic]);
    topics_[topic].lineCount = lineCount;
  };

  for (size_t i = 0; i < table.rowCount(); i++) {
    const std::string_view line = table.row(i);
    const bool isTitleLine = line.starts_with('*');
    if (!isTitleLine) {
      textOfTopic[topic].append(line).append("\n");
      lineCount++;
      continue;
    }

    finishPage();
    const TitleLine titleLine = parseTitleLine(line);
    if (titleLine.topic >= topics_.size()) return i;

    topic = titleLine.topic;
    topics_[topic].titles.emplace_back(titleLine.title);
    lineCount = 1;
  }
  finishPage();
  return std::nullopt;
}

int CHelpData::LoadFromFileBin(const std::string& /*path*/) { return 0; }

const SHelpData* CHelpData::GetHelpData(uint32_t topic) const {
  return topic < topics_.size() ? &topics_[topic] : nullptr;
}

}  // namespace Halvorn
