/*
 * Looks up groups, grades and score rewards by reading the season's tables afresh on each call.
 * Grades and rewards of all groups share one table each, so the searches skip rows of other groups
 * and rely on row order.
 */
#include "Classes/UI/Arena/SeasonTables.h"

#include "Classes/Core/Format.h"

namespace Halvorn {
namespace {

constexpr const char* kGroupTable = "CrossPKGroup";
constexpr const char* kGradeTable = "CrossPKReward";
constexpr const char* kRewardTable = "CrossPKLevelReward";

}  // namespace

std::string seasonGroupName(int group) {
  const VM::ExcelParser* groups = VM::ExcelParser::Get(kGroupTable);
  const VM::ExcelRow* row = groups ? groups->FindByKeyInt(group) : nullptr;
  return row ? row->QueryString("name") : formatText("errorGroup%d", group);
}

const VM::ExcelRow* seasonGrade(int group, uint32_t score) {
  const VM::ExcelParser* grades = VM::ExcelParser::Get(kGradeTable);
  if (!grades) return nullptr;

  // The table has the grades of each group in ascending order, so the last grade that fits is the highest one.
  const VM::ExcelRow* best = nullptr;
  for (int i = 0; const VM::ExcelRow* grade = grades->GetRow(i); ++i) {
    if (grade->QueryInt("groupIndex") != group) continue;
    const int64_t requiredScore = grade->QueryInt("score");
    const bool isLowestGrade = !best;  // every player has at least this grade
    // With required scores 100, 200 and 300, a score of 250 ends at 200, and 50 stays at 100.
    if (isLowestGrade || requiredScore <= score) best = grade;
  }
  return best;
}

std::string seasonGradeName(int group, uint32_t score) {
  // Checked here because seasonGrade returns null both for a missing table and for an unknown
  // group.
  if (!VM::ExcelParser::Get(kGradeTable)) return "Errorgroup:file";
  const VM::ExcelRow* grade = seasonGrade(group, score);
  return grade ? grade->QueryString("name") : formatText("could not find:%d%d", group, score);
}

const VM::ExcelRow* nextScoreReward(int group, int receivedCount) {
  const VM::ExcelParser* rewards = VM::ExcelParser::Get(kRewardTable);
  if (!rewards) return nullptr;

  int indexInGroup = 0;
  for (int i = 0; const VM::ExcelRow* reward = rewards->GetRow(i); ++i) {
    if (reward->QueryInt("groupIndex") != group) continue;
    // Rewards count from 0 within the group: after two received ones, this returns the group's
    // third row.
    if (indexInGroup == receivedCount) return reward;
    ++indexInGroup;
  }
  return nullptr;
}

}  // namespace Halvorn
