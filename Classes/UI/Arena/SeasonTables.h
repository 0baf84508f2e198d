#pragma once

#include <cstdint>
#include <string>

#include "vmlib/ExcelParser.h"

// Tables of the season, a week of duels between players of several servers. Players fight in five groups, by level. In
// each group, a player's score gives him a *grade*, and rewards when it reaches certain numbers.
namespace Halvorn {

// Highest number of a group. The groups count from 1.
constexpr int kSeasonGroups = 5;

// Returns the name of a group, or a text such as "errorGroup7" for an unknown one.
std::string seasonGroupName(int group);

// Returns the best grade that the score reaches, or the first grade of the group if the score reaches none. Returns
// null for an unknown group.
const VM::ExcelRow* seasonGrade(int group, uint32_t score);

// Returns the name of this grade. For an unknown group, returns an error text.
std::string seasonGradeName(int group, uint32_t score);

// Returns the next reward for the score, if the player has received `receivedCount` rewards. Returns null after the
// last one.
const VM::ExcelRow* nextScoreReward(int group, int receivedCount);

}  // namespace Halvorn
