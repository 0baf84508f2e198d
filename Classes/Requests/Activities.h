#pragma once

#include <cstdint>

// Requests of the activity centre, a popup with several events. All functions return whether the request was sent; see
// Request::Send.
namespace Halvorn::GameNet {

// --- Races of a new server: the first players who reach a goal win a reward (main id 15)

enum Race : int32_t { LevelRace = 1, PowerRace = 2 };

// Claims the reward for a goal. `goal` is the level or the combat power that a player must reach.
bool Send_NET_GS_OPER_Award(Race race, int32_t goal);

// --- Invitations: a new player can enter the code of the player who has invited him (main id 17)

// Requests two levels: the highest one at which a player can enter a code, and the lowest one at which he can invite
// others.
bool requestInviteLevels();
// Requests the list of the players whom the signed-in player has invited.
bool requestInvitedPlayers();
// Enters the code of the player who has invited the signed-in player.
bool sendInviterCode(uint32_t code);
// Claims a reward for an invitation. `rewardId` is the id of a row in the table InviteAward.
bool claimInvitationReward(int32_t rewardId);

// --- Red packets: gifts for several players, which open at a fixed time (main id 18)

// Each red packet has *tiers*: groups of players with different rewards. The tier of a player depends on his level, for
// example, or on his combat power.

// Requests the ranking of a red packet. Before the packet opens, the ranking compares the players by the value that
// decides their tier. Afterwards, it compares them by the sizes of their shares.
bool requestRedPacketRanking(uint32_t packetId, bool isOpen);
// Takes the player's share of a red packet. `tierId` is the id of the player's own tier.
bool grabRedPacket(uint32_t packetId, uint32_t tierId);

// --- The free meal (main id 2)

// Requests whether the player can have the meal now.
bool requestMealStatus();
bool eatMeal();

}  // namespace Halvorn::GameNet
