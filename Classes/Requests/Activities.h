#pragma once

#include <cstdint>

// Requests of the activity centre, a popup with several events. All functions return whether the request was sent; see
// Request::Send.
namespace Halvorn::GameNet {

// --- Races of a new server: the first players who reach a goal win a reward (main id 15)

enum Race : int32_t { LevelRace = 1, PowerRace = 2 };

// Claims the reward for a goal, which is a level or a combat power.
bool Send_NET_GS_OPER_Award(Race race, int32_t goal);

// --- Invitations: a new player can enter the code of the player who has invited him (main id 17)

// Requests the highest level for entering a code, and the lowest level for inviting others.
bool requestInviteLevels();
// Requests the players whom the player has invited.
bool requestInvited();
bool sendInviterCode(uint32_t code);
bool claimInviteAward(int32_t award);

// --- Red packets: gifts for several players, which open at a fixed time (main id 18)

// Requests the ranking of a red packet. Once the packet is open, this is a ranking of the players by what they have got
// from it. Before, it ranks them by the level or the combat power that decides their share.
bool requestRedPacketRanking(uint32_t packet, bool isOpen);
// Takes the player's share. The tier is the one for his level, combat power or rank.
bool grabRedPacket(uint32_t packet, uint32_t tier);

// --- The free meal (main id 2)

// Requests whether the player can have the meal now.
bool requestMealStatus();
bool eatMeal();

}  // namespace Halvorn::GameNet
