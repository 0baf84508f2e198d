#pragma once

#include <cstdint>

// The activity centre: the races of a new server (main id 15), invitations (17) and red packets (18).
namespace Halvorn::GameNet {

enum Race : int32_t { LevelRace = 1, PowerRace = 2 };
bool Send_NET_GS_OPER_Award(Race race, int32_t goal);  // the level or combat power that it asks for

bool requestInviteLevels();
bool requestInvited();
bool sendInviterCode(uint32_t code);
bool claimInviteAward(int32_t award);

// The ranking by what a packet asks for, and once it is open by what it has brought.
bool requestRedPacketRanking(uint32_t packet, bool isOpen);
bool grabRedPacket(uint32_t packet, uint32_t tier);

bool requestMealStatus();
bool eatMeal();

}  // namespace Halvorn::GameNet
