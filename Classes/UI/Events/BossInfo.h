#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "Classes/Data/EventTables.h"
#include "Classes/GameLogic/Records.h"

// Rules and values of the world boss that several of his screens use. All players of a server attack this boss
// together.
namespace Halvorn {

// --- The boss ---

// Returns null if the configuration has no valid rules.
const WorldBossData* findBossRules();

// Returns the boss who can be attacked now, or the next one. Returns null if the configuration lacks him.
const WorldBossDataInfo* findCurrentBoss();

// Returns whether the lead hero is strong enough to attack the boss. If not, shows a tip.
bool requireBossCombatPower();

// --- The ranking of the attackers ---

// These two functions return null if there is no such player, or if the ranking hasn't arrived yet.
const GameNet::_str_worldboss_info* findBossKiller();
const GameNet::_str_worldboss_info* findOwnBossRecord();  // the signed-in player, if he has attacked the boss

// Returns the players with the most damage, the best one first. There are at most ten.
std::span<const GameNet::_str_worldboss_info> bestBossAttackers();

// Text in place of a value that the player doesn't have.
inline constexpr const char* kNoBossValue = "---";

// Returns the rank as a text, or kNoBossValue for a player without a rank.
std::string formatBossRank(uint32_t rank);

}  // namespace Halvorn
