#pragma once

#include <cstdint>

#include "Classes/Data/EventTables.h"

// What the tables say of the god of wealth and his red packets. Rows that there aren't are null.
namespace Halvorn {

const _MammonsBase* mammonAt(int level);
const _MammonsBase* currentMammon();

int64_t silverOfTap(int godLevel);
// Of clearing the cool-down, in ingots.
int64_t coolDownPrice();

const _SRedPackData* redPackOf(const _MammonsBase* god);
// How many red packets the player may grab in a day.
int redPackAllowance(const _MammonsBase& god);

}  // namespace Halvorn
