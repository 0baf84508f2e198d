#pragma once

#include <cstdint>
#include <string>

#include "vmlib/ExcelParser.h"

// The groups of the season between servers, the grades in each, and the rewards on the way up.
namespace Halvorn {

// "errorGroup7" for one that nobody knows.
std::string seasonGroupName(int group);

// The best grade of the group that the score reaches; with a lower score the first. None for an unknown group.
const VM::ExcelRow* seasonGrade(int group, uint32_t score);

// Its name, or for an unknown group what is missing.
std::string seasonGradeName(int group, uint32_t score);

// The level reward that comes next, after so many; none when all are taken.
const VM::ExcelRow* nextScoreReward(int group, int taken);

}  // namespace Halvorn
