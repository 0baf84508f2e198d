#pragma once

#include "Classes/NetWork/Area.h"

// Battles: main id 8, and the states of main id 7, of which the client keeps nothing.
namespace Halvorn::GameNet {

bool Send_NET_GS_BATTLE_ENTER(uint16_t chapter, bool boss);
bool Send_Net_GS_BATTLE_SWEEP_START(uint16_t mission, uint16_t battles);  // a mission of 0 battles is a quick battle
bool Send_NET_GS_BATTLE_FLAG(uint8_t flags);
bool Send_NET_GS_MINGMEN_BATTLE_ENTER(uint16_t stage, uint16_t sweep);
bool Send_NET_GS_DEMONS_BATTLE_ENTER(uint16_t chapter, uint16_t stage, uint16_t sweep);
bool Send_NET_GS_REINCARNATION_BATTLE_ENTER(uint16_t stage, uint16_t sweep);

void initialize_NMT_GS_BATTLE(Area& area);

}  // namespace Halvorn::GameNet
