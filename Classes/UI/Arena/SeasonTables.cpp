#include "Classes/UI/Arena/SeasonTables.h"

#include "Classes/Core/Format.h"

namespace Halvorn {

std::string seasonGroupName(int group) {
  const VM::ExcelParser* groups = VM::ExcelParser::Get("CrossPKGroup");
  const VM::ExcelRow* row = groups ? groups->FindByKeyInt(group) : nullptr;
  return row ? row->QueryString("name") : formatText("errorGroup%d", group);
}

const VM::ExcelRow* seasonGrade(int group, uint32_t score) {
  const VM::ExcelParser* grades = VM::ExcelParser::Get("CrossPKReward");
  const VM::ExcelRow* reached = nullptr;
  for (int i = 0; const VM::ExcelRow* row = grades ? grades->GetRow(i) : nullptr; ++i) {
    if (row->QueryInt("groupIndex") != group) continue;
    if (!reached || static_cast<int64_t>(row->QueryInt("score")) <= score) reached = row;
  }
  return reached;
}

std::string seasonGradeName(int group, uint32_t score) {
  if (!VM::ExcelParser::Get("CrossPKReward")) return "Errorgroup:file";
  const VM::ExcelRow* grade = seasonGrade(group, score);
  return grade ? grade->QueryString("name") : formatText("could not find:%d%d", group, score);
}

const VM::ExcelRow* nextScoreReward(int group, int taken) {
  const VM::ExcelParser* rewards = VM::ExcelParser::Get("CrossPKLevelReward");
  for (int i = 0; const VM::ExcelRow* row = rewards ? rewards->GetRow(i) : nullptr; ++i) {
    if (row->QueryInt("groupIndex") == group && taken-- == 0) return row;
  }
  return nullptr;
}

}  // namespace Halvorn
