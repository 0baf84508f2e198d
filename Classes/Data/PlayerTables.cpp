/*
 * Describes the tables for player levels, role creation, new functions and the beginner's guide,
 * and answers queries on them. Depending on the table, a row is found by its key, by its position
 * or by a random draw. `unread` and `unreadText` hold the place of columns without a field, so
 * that the list still matches `columnCount`.
 */
#include "Classes/Data/PlayerTables.h"

#include "Classes/Core/Memory.h"

namespace Halvorn {

// --- Levels ---

CPlayerBaseDataList::CPlayerBaseDataList()
    : Table({.name = "CPlayerBaseDataList",
             .columnCount = 15,
             .columns = {&Row::level, &Row::experience, &Row::unused2, &Row::staminaLimit, &Row::unused8}}) {}

// This table has no key. The level serves as the row's number, so the file must list the levels in
// order.
const SPlayerBaseData* CPlayerBaseDataList::GetPlayerBaseByID(int32_t level) const {
  return atNumber(level, {"CPlayerBaseDataList::GetPlayerBaseByID[%d] failed", "No Player base data!"});
}

// --- Creation of a role ---

CCreateRoleData::CCreateRoleData()
    : Table({.name = "CCreateRoleData",
             .columnCount = 8,
             .columns = {&Row::id, &Row::race, &Row::sex, &Row::picture, &Row::partnerId, &Row::raceText,
                         &Row::description, unreadText(7)},
             .key = &Row::key,
             .completeRow = [](Row& row) { row.key = static_cast<uint16_t>(row.race << 8 | row.sex); },
             .log = {.failedLine = "CCreateRoleData::LoadFromFile(%s).failed",
                     .rowFailedLine = "CCreateRole::LoadFromFile(%s)-Line(%d) failed!"}}) {}

// The key isn't the row's `id` but combines class and sex: class 2 and sex 1 give 2 << 8 | 1 =
// 513. The sex must stay below 256, or it would change the bits of the class.
const _CreateRoleInfo* CCreateRoleData::GetCreateRoleDataByID(int32_t key) const {
  return find(key, "CCreateRoleData::GetCreateRoleDataByID[%d] failed");
}

CRoleNameBaseData::CRoleNameBaseData()
    : Table({.name = "CRoleNameBaseData",
             .columnCount = 2,
             .columns = {&Row::kind, &Row::text},
             .columnCheck = ColumnCheck::None}) {}

// Returns the member `name_`, which the next successful call overwrites, so callers that keep a
// name must copy it.
const char* CRoleNameBaseData::GetRoleNameBase(int32_t sex) {
  enum Kind : int32_t { Surname = 1, Male = 2, Female = 3 };
  const auto findName = [this](Kind kind) { return findRandom([kind](const Row& row) { return row.kind == kind; }); };

  // Names of both sexes must exist, whichever is asked for: a table without female names gives
  // null for a male role, too.
  const Row* male = findName(Male);
  const Row* female = findName(Female);
  const Row* surname = findName(Surname);
  const bool isKindMissing = !male || !female || !surname;
  if (isKindMissing) return nullptr;

  // The surname only has to exist. It isn't a part of the result.
  constexpr int32_t kMaleSex = 1;
  // Any sex other than 1 gets a female name, including 0.
  const Row* name = sex == kMaleSex ? male : female;
  appStrcpy(name_, name->text);
  return name_;
}

// --- New functions ---

COpenFunctionData::COpenFunctionData()
    : Table({.name = "COpenFunctionData",
             .columnCount = 5,
             .columns = {&Row::level, &Row::pageId, &Row::title, &Row::description, &Row::tab},
             .key = &Row::level,
             .lastDuplicateWins = true}) {}

const FunctionOpen* COpenFunctionData::getFreshFunctionInfo(int32_t level) const {
  // Most levels open no function. Only an empty table is an error.
  const char* assertion = rows().empty() ? "no data in map" : nullptr;
  return find(level, {kNoLogLine, assertion});
}

// Searches by page, which isn't the key, and so has to go through the rows. If a page occurs at
// levels 12 and 20, the result is 12.
int32_t COpenFunctionData::getOpenLevelofFunction(int32_t pageId) const {
  // The key is the level, so the function with the lowest level comes first.
  for (const Row* function : rowsByKey()) {
    if (function->pageId == pageId) return function->level;
  }
  // No row has this page. Callers must treat 0 separately if a test such as `level >= result`
  // shouldn't pass for an unlisted page.
  return 0;
}

// --- Beginner's guide ---

CFreshmanGuideData::CFreshmanGuideData()
    : Table({.name = "CFreshmanGuideData",
             .columnCount = 18,
             .columns = {&Row::id, &Row::canResume, &Row::resumePageId, &Row::tutorHeight, &Row::fingerRotation,
                         &Row::targetScale, &Row::text, &Row::targetX, &Row::targetY, &Row::fingerX, &Row::fingerY,
                         &Row::targetKind, &Row::targetWidth, &Row::targetHeight, &Row::unused14, &Row::beginsPointing,
                         &Row::secondText, unread(17)},
             .key = &Row::id,
             .lastDuplicateWins = true}) {}

const SFreshmanGuide* CFreshmanGuideData::getFreshmanGuideInfo(int32_t step) const {
  // Unlike a level without a new function, a missing step is an error even if the table has rows;
  // the text tells the two cases apart.
  const char* assertion = rows().empty() ? "no data in map" : "CFreshmanGuideData::getFreshmanGuideInfo-Error!";
  return find(step, {kNoLogLine, assertion});
}

// --- A table that nobody reads yet ---

CGonggaoData::CGonggaoData() : Table({.name = "CGonggaoData", .columnCount = 2, .columns = {&Row::id, &Row::text}}) {}

// `index` is the position of the row, not its `id`.
const SGonggaoData* CGonggaoData::GetGonggaoData(int32_t index) const { return at(index); }

}  // namespace Halvorn
