#pragma once

#include "peer/World.h"

namespace peer {

// Each of a role's first seven days makes something better, and so does each of its first seven as a VIP. What both
// double is there four times.
enum class DayBonus { Experience = 1, Drops, Silver, Smelting, Sales, QuickBattles, Enhancement };
int multiplier(const World& world, const Role& role, DayBonus bonus);  // 1 on other days

// The first day as a VIP is that on which the role becomes one.
void beginVipDays(const World& world, Role& role);
void sendDayBonuses(Session& session);

}  // namespace peer
