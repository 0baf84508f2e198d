#pragma once

#include "peer/World.h"

// Bonuses for new players. Each of a role's first seven days has one, and so has each of its first seven days as a VIP.
// The VIP bonuses also require a VIP level: level 1 for the first day, level 2 for the second one, and so on.
namespace peer {

// The things that bonuses improve, with their numbers in the table NewCharGift.
enum class DayBonus { Experience = 1, Drops, Silver, Smelting, Sales, QuickBattles, Enhancement };

// Returns the factor by which today's bonuses multiply something, or 1 without a bonus. For DayBonus::Enhancement,
// prices are divided by this factor. If the role has the same bonus as a new player and as a new VIP, the function
// returns the product of both factors.
int dayBonusFactor(const World& world, const Role& role, DayBonus bonus);

// Begins the role's first seven days as a VIP, unless they have begun already. Does nothing for a role without a VIP
// level.
void beginVipDays(const World& world, Role& role);

// Sends the numbers of today among the role's first seven days, and among its first seven days as a VIP. Afterwards,
// the numbers are 0.
void sendDayBonuses(Session& session);

}  // namespace peer
