/*
 * Finds the player's heart methods, and works out their bonuses and experience from the
 * configuration table. Nothing is cached: each call searches the list or parses the level
 * thresholds again. The thresholds are totals counted from level 1, while a method's own
 * experience counts from the beginning of its current level.
 */
#include "Classes/UI/Skills/HeartMethods.h"

#include <algorithm>
#include <charconv>
#include <string_view>
#include <vector>

#include "Classes/Core/Strings.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn::HeartMethods {
namespace {

using GameNet::_SoulMethod;

// Returns the total experience with which each level begins. Index 0 is for level 1.
std::vector<int> levelBeginnings(const _HeartPracticeConfig& row) {
  std::vector<int> beginnings;
  const std::string_view list = row.levels;  // such as "0,100,300"
  size_t numberStart = 0;
  while (numberStart < list.size()) {
    // No comma follows the last number, so find() returns npos, which is cut to the end of the
    // list. Otherwise numberEnd + 1 would wrap to 0 and the loop would start over.
    const size_t numberEnd = std::min(list.find(',', numberStart), list.size());
    int experience = 0;
    // An entry that isn't a number counts as 0 but keeps its place, so later levels keep their
    // index.
    std::from_chars(list.data() + numberStart, list.data() + numberEnd, experience);
    beginnings.push_back(experience);
    numberStart = numberEnd + 1;
  }
  return beginnings;
}

// Returns the player's first heart method that meets the condition, or null.
template <class Condition>
const _SoulMethod* findIf(Condition condition) {
  const auto& methods = Data::g_player.heartMethods;
  const auto found = std::ranges::find_if(methods, condition);
  return found == methods.end() ? nullptr : &*found;
}

}  // namespace

const _SoulMethod* find(uint64_t uid) {
  return findIf([uid](const _SoulMethod& method) { return method.uid == uid; });
}

const _SoulMethod* findPractised(uint64_t heroUid, uint8_t slot) {
  if (heroUid == 0) return nullptr;  // 0 marks the methods that nobody practises
  return findIf([=](const _SoulMethod& method) { return method.heroUid == heroUid && method.slot == slot; });
}

const _HeartPracticeConfig* findRow(const _SoulMethod& method) {
  return tables().heartPracticeData.GetHeartPracticeDataById(method.id);
}

std::string formatBonus(const _HeartPracticeConfig& row, uint32_t level) {
  // Level 1 already includes one growth: value 100 and growth 40 give 140 at level 1 and 180 at
  // level 2.
  return formatText(row.valueFormat, row.value + static_cast<int>(level) * row.growth);
}

std::string formatBonusPerLevel(const _HeartPracticeConfig& row) { return formatText(row.valueFormat, row.growth); }

int experienceForNextLevel(const _SoulMethod& method) {
  const auto* row = findRow(method);
  if (!row) return 0;

  const std::vector<int> beginnings = levelBeginnings(*row);
  const size_t highestLevel = std::min<size_t>(beginnings.size(), kHighestLevel);
  // Level 0 is excluded because level - 1 would wrap around.
  const bool hasNextLevel = method.level >= 1 && method.level < highestLevel;
  if (!hasNextLevel) return 0;

  const size_t levelIndex = method.level - 1;
  // With "0,100,300", level 2 needs 300 - 100 = 200.
  return beginnings[levelIndex + 1] - beginnings[levelIndex];
}

int experienceFromConversion(const _SoulMethod& method) {
  const auto* row = findRow(method);
  if (!row) return 0;

  const std::vector<int> beginnings = levelBeginnings(*row);
  const bool isKnownLevel = method.level >= 1 && method.level <= beginnings.size();
  // With "0,100,300", level 2 adds 100. A level outside the list adds 0, but the other two amounts
  // still count.
  const int experienceOfLowerLevels = isKnownLevel ? beginnings[method.level - 1] : 0;
  const int experienceOfThisLevel = static_cast<int>(method.experience);
  return row->convertedExperience + experienceOfLowerLevels + experienceOfThisLevel;
}

}  // namespace Halvorn::HeartMethods
