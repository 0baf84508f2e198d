#include "Classes/Data/PlayerTables.h"

#include "Classes/Core/Memory.h"
#include "Classes/Data/TextTable.h"

namespace Halvorn {

CPlayerBaseDataList::CPlayerBaseDataList()
    : Table({.name = "CPlayerBaseDataList",
             .width = 15,
             .columns = {&Row::level, &Row::experience, &Row::values2, &Row::energyLimit, &Row::values8}}) {}

const SPlayerBaseData* CPlayerBaseDataList::GetPlayerBaseByID(int32_t level) const {
  const Row* row = at(level - 1);
  if (!row) reportMiss({"CPlayerBaseDataList::GetPlayerBaseByID[%d] failed", "No Player base data!"}, level);
  return row;
}

CCreateRoleData::CCreateRoleData()
    : Table({.name = "CCreateRoleData",
             .width = 8,
             .columns = {&Row::id, &Row::race, &Row::sex, &Row::picture, &Row::petId, &Row::raceText, &Row::description,
                         unreadText(7)},
             .key = &Row::key,
             .prepare = [](Row& row) { row.key = static_cast<uint16_t>(row.race << 8 | row.sex); },
             .log = {.failedLine = "CCreateRoleData::LoadFromFile(%s).failed",
                     .rowFailedLine = "CCreateRole::LoadFromFile(%s)-Line(%d) failed!"}}) {}

const _CreateRoleInfo* CCreateRoleData::GetCreateRoleDataByID(int32_t key) const {
  return find(key, "CCreateRoleData::GetCreateRoleDataByID[%d] failed");
}

CRoleNameBaseData::CRoleNameBaseData()
    : Table({.name = "CRoleNameBaseData", .width = 2, .columns = {&Row::kind, &Row::text}, .check = Check::None}) {}

const char* CRoleNameBaseData::GetRoleNameBase(int32_t sex) {
  enum { Surname = 1, Male, Female };
  const auto one = [this](int32_t kind) { return draw([kind](const Row& row) { return row.kind == kind; }); };
  const Row* male = one(Male);
  const Row* female = one(Female);
  if (!one(Surname) || !male || !female) return nullptr;
  appStrcpy(name_, sex == 1 ? male->text : female->text);
  return name_;
}

COpenFunctionData::COpenFunctionData()
    : Table({.name = "COpenFunctionData",
             .width = 5,
             .columns = {&Row::level, &Row::function, &Row::title, &Row::description, &Row::page},
             .key = &Row::level,
             .lastWins = true}) {}

const FunctionOpen* COpenFunctionData::getFreshFunctionInfo(int32_t level) const {
  return find(level, {nullptr, rows().empty() ? "no data in map" : nullptr});
}

int32_t COpenFunctionData::getOpenLevelofFunction(int32_t function) const {
  for (size_t i = 0; i < index().size(); i++) {
    const Row& row = rows()[index()[i]];
    if (row.function == function) return row.level;
  }
  return 0;
}

CFreshmanGuideData::CFreshmanGuideData()
    : Table({.name = "CFreshmanGuideData",
             .width = 18,
             .columns = {&Row::id, &Row::active, &Row::interface, &Row::tutorHeight, &Row::fingerRotation,
                         &Row::targetScale, &Row::text, &Row::targetX, &Row::targetY, &Row::fingerX, &Row::fingerY,
                         &Row::targetKind, &Row::targetWidth, &Row::targetHeight, &Row::value14, &Row::points,
                         &Row::secondText, unread(17)},
             .key = &Row::id,
             .lastWins = true}) {}

const SFreshmanGuide* CFreshmanGuideData::getFreshmanGuideInfo(int32_t step) const {
  return find(step, {nullptr, rows().empty() ? "no data in map" : "CFreshmanGuideData::getFreshmanGuideInfo-Error!"});
}

int GetRidOfSensenitiveWord::InitSensitiveData(const std::string& path) {
  words_.clear();
  TextLines file;
  if (LoadFileToLinesAndriod(path, file) == 0) return 0;
  for (const std::string_view line : file.lines) {
    for (TextCells pieces(line, ' '); pieces.more();) {
      if (const std::string_view word = pieces.text(); !word.empty()) words_.emplace_back(word);
    }
  }
  return 1;
}

int GetRidOfSensenitiveWord::LoadFromFileBin(const std::string& /*path*/) { return 0; }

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

// The text of a topic follows its entry line, "*<topic>*<title>". The third number of the header is that of the topics.
bool CHelpData::LoadFromFile(const std::string& path) {
  constexpr LoadLog log{"CHelpData"};
  constexpr int32_t mostTypes = 100;  // entry lines have two digits for them
  types_.clear();
  MAX_HELP_TYPE = 0;
  TextTable table;
  if (!LoadFromOriFileAndriod(path, table)) {
    log.failed(path);
    return false;
  }
  MAX_HELP_TYPE = std::clamp(table.columns, 0, mostTypes);
  types_.resize(static_cast<size_t>(MAX_HELP_TYPE));
  if (types_.empty()) return table.rows() == 0;

  std::vector<std::string> texts(types_.size());  // gathered so far, by topic
  size_t current = 0;
  int32_t lineCount = 0;
  const auto endPage = [&] {
    if (texts[current].empty()) return;
    types_[current].pages.push_back(texts[current]);
    types_[current].lineCount = lineCount;
  };

  for (size_t i = 0; i < table.rows(); i++) {
    const std::string_view line = table.row(i);
    if (!line.starts_with('*')) {
      texts[current].append(line).append("\n");
      lineCount++;
      continue;
    }
    endPage();
    const auto type = static_cast<size_t>(TextCells(line.substr(1), '*').number());
    if (type >= types_.size()) {
      log.rowFailed(path, i);
      return false;
    }
    const size_t title = line.find('*', 1);
    types_[type].titles.emplace_back(title == line.npos ? "" : line.substr(title + 1));
    current = type;
    lineCount = 1;
  }
  endPage();
  log.successful(path);
  return true;
}

int CHelpData::LoadFromFileBin(const std::string& /*path*/) { return 0; }

const SHelpData* CHelpData::GetHelpData(uint32_t type) const { return type < types_.size() ? &types_[type] : nullptr; }

CGonggaoData::CGonggaoData() : Table({.name = "CGonggaoData", .width = 2, .columns = {&Row::id, &Row::text}}) {}

const SGonggaoData* CGonggaoData::GetGonggaoData(int32_t index) const { return at(index); }

}  // namespace Halvorn
