#pragma once

#include <cstdint>
#include <string>

#include "vmlib/ExcelParser.h"

// Tables of the season, a week of duels between players of several servers. The players are in five groups, by level.
// Their duels change their scores. The score decides a player's *grade*, and brings him a reward each time that it
// reaches a certain number. Each group has grades and rewards of its own.
namespace Halvorn {

// Number of groups. They have the ids 1 to 5.
constexpr int kSeasonGroups = 5;

// Returns the name of a group, or a text such as "errorGroup7" for an unknown one.
std::string seasonGroupName(int group);

// Returns the highest grade for which the score is enough, or the lowest grade if the score isn't enough for any.
// Returns null for an unknown group.
const VM::ExcelRow* seasonGrade(int group, uint32_t score);

// Returns the name of the grade that seasonGrade returns, or an error text for an unknown group.
std::string seasonGradeName(int group, uint32_t score);

// Returns the next reward for a player who has received `receivedCount` rewards for his score. Returns null after the
// last one.
const VM::ExcelRow* nextScoreReward(int group, int receivedCount);

}  // namespace Halvorn
