#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "Classes/Data/EventTables.h"
#include "Classes/GameLogic/Records.h"

// Rules and results that several screens of the world boss show. All players of a server attack this boss together.
namespace Halvorn {

// --- The boss ---

// Returns the only row of the rules' table, or null if the table is invalid.
const WorldBossData* findBossRules();

// Returns the boss whom players can attack now. Between two bosses, returns the next one. Returns null if the table
// lacks him.
const WorldBossDataInfo* findCurrentBoss();

// Returns whether the lead hero is strong enough to attack the boss. If not, shows a tip.
bool requireBossCombatPower();

// Returns whether the player's VIP level is high enough for the screens to offer automatic attacks.
bool areAutomaticBossAttacksOffered();

// --- The ranking of the attackers ---

// Both functions return null until the ranking has arrived. findBossKiller also returns null if the boss has no killer.
// findOwnBossRecord also returns null if the player hasn't attacked the boss.
const GameNet::_str_worldboss_info* findBossKiller();
const GameNet::_str_worldboss_info* findOwnBossRecord();

// Returns the players with the most damage, the best one first. There are at most ten.
std::span<const GameNet::_str_worldboss_info> bestBossAttackers();

// Text that screens show if the player has no damage, rank or reward.
inline constexpr const char* kNoBossResult = "---";

// Returns the rank as a text, or kNoBossResult for a player without a rank.
std::string formatBossRank(uint32_t rank);

}  // namespace Halvorn
