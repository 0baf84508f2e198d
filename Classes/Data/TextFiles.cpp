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
    while (cells.more()) {
      const std::string_view word = cells.text();
      if (!word.empty()) words_.emplace_back(word);
    }
  }
  return 1;
}

int GetRidOfSensenitiveWord::LoadFromFileBin(const std::string& /*path*/) { return 0; }

// --- Help ---

bool CGameHelpData::LoadFromFile(const std::string& path) {
  constexpr LoadLog log{"CGameHelpData"};
  lines_.clear();
  TextTable table;
  if (!LoadFromOriFileAndriod(path, table)) {
    log.failed(path);
    return false;
  }

  for (size_t i = 0; i < table.rows(); i++) {
    lines_.emplace_back(table.row(i));
  }
  log.successful(path);
  return true;
}

int CGameHelpData::LoadFromFileBin(const std::string& /*path*/) { return 0; }

int32_t MAX_HELP_TYPE = 0;

bool CHelpData::LoadFromFile(const std::string& path) {
  constexpr LoadLog log{"CHelpData"};
  constexpr int32_t kMostTopics = 100;  // the file has two digits for them

  topics_.clear();
  MAX_HELP_TYPE = 0;
  TextTable table;
  if (!LoadFromOriFileAndriod(path, table)) {
    log.failed(path);
    return false;
  }

  // In this file, the header's third number isn't the number of columns, but of topics.
  MAX_HELP_TYPE = std::clamp(table.columns, 0, kMostTopics);
  topics_.resize(static_cast<size_t>(MAX_HELP_TYPE));
  if (topics_.empty()) return table.rows() == 0;

  // The text of each topic so far. A topic can have several titles. Then each of its pages repeats the text of the
  // pages before it.
  std::vector<std::string> texts(topics_.size());
  size_t topic = 0;
  int32_t lineCount = 0;
  const auto finishPage = [&] {
    if (texts[topic].empty()) return;
    topics_[topic].pages.push_back(texts[topic]);
    topics_[topic].lineCount = lineCount;
  };

  for (size_t i = 0; i < table.rows(); i++) {
    const std::string_view line = table.row(i);
    const bool isTitle = line.starts_with('*');
    if (!isTitle) {
      texts[topic].append(line).append("\n");
      lineCount++;
      continue;
    }

    finishPage();
    topic = static_cast<size_t>(TextCells(line.substr(1), '*').number());
    if (topic >= topics_.size()) {
      log.rowFailed(path, i);
      return false;
    }

    const size_t secondStar = line.find('*', 1);
    const std::string_view title = secondStar == line.npos ? "" : line.substr(secondStar + 1);
    topics_[topic].titles.emplace_back(title);
    lineCount = 1;
  }
  finishPage();

  log.successful(path);
  return true;
}

int CHelpData::LoadFromFileBin(const std::string& /*path*/) { return 0; }

const SHelpData* CHelpData::GetHelpData(uint32_t type) const {
  return type < topics_.size() ? &topics_[type] : nullptr;
}

}  // namespace Halvorn
