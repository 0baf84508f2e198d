#pragma once

#include "peer/World.h"

// Bonuses for new players. Each of a role's first seven days has one, such as twice the experience. The same seven
// bonuses apply again on the role's first seven days as a VIP. But then, each bonus also requires a VIP level: level 1
// on the first day, level 2 on the second one, and so on.
namespace peer {

// The effects that a bonus can have: more experience, for example, or cheaper enhancements. The table NewCharGift uses
// these numbers.
enum class DayBonus { Experience = 1, Drops, Silver, Smelting, Sales, QuickBattles, Enhancement };

// Returns the factor that today's bonuses have for one effect: 2 stands for twice the experience, for example. Returns
// 1 if there is no such bonus today. For DayBonus::Enhancement, the caller must divide the price by the factor.
//
// If the role has the same bonus twice, as a new player and as a new VIP, the two factors are multiplied.
int dayBonusFactor(const World& world, const Role& role, DayBonus bonus);

// Begins the role's first seven days as a VIP, unless they have begun already. Does nothing for a role without a VIP
// level.
void beginVipDays(const World& world, Role& role);

// Sends which of the role's first seven days it is today, and which of its first seven days as a VIP. The numbers go
// from 1 to 7, and are 0 on all other days. Clients know the bonus of each day.
void sendBonusDays(Session& session);

}  // namespace peer
