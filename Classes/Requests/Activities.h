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

// Requests two levels: up to the first one, a player can enter a code. From the second one on, he can invite others.
bool requestInviteLevels();
// Requests the players whom the player has invited.
bool requestInvited();
bool sendInviterCode(uint32_t code);
// Claims a reward for an invitation. `award` is the id of a row in the table InviteAward.
bool claimInviteAward(int32_t award);

// --- Red packets: gifts for several players, which open at a fixed time (main id 18)

// Requests the ranking of a red packet. Before the packet opens, the ranking lists the players with the highest level
// or combat power, because these numbers decide the shares. Afterwards, it lists the players with the largest shares.
bool requestRedPacketRanking(uint32_t packet, bool isOpen);
// Takes the player's share. Each red packet has tiers for different levels, combat powers or ranks. `tier` is the id of
// the player's own tier.
bool grabRedPacket(uint32_t packet, uint32_t tier);

// --- The free meal (main id 2)

// Requests whether the player can have the meal now.
bool requestMealStatus();
bool eatMeal();

}  // namespace Halvorn::GameNet
