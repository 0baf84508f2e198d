#pragma once

#include <cstdint>

// Battles: main id 8, and the states of main id 7, of which the client keeps nothing.
namespace Halvorn::GameNet {

bool Send_NET_GS_BATTLE_ENTER(uint16_t chapter, bool boss);
bool Send_NET_GS_BATTLE_FLAG(uint8_t flags);
bool Send_NET_GS_MINGMEN_BATTLE_ENTER(uint16_t stage, uint16_t sweep);
bool Send_NET_GS_DEMONS_BATTLE_ENTER(uint16_t chapter, uint16_t stage, uint16_t sweep);
bool Send_NET_GS_REINCARNATION_BATTLE_ENTER(uint16_t stage, uint16_t sweep);

bool Send_Net_GS_BATTLE_SWEEP_START(uint16_t mission, uint16_t battles);
bool Send_Net_GS_BATTLE_SWEEP_END(uint16_t mission, uint16_t battles);
bool Send_NET_GS_DREAMLAND_BATTLE_PREVIEW(uint16_t stage);  // nothing behind the last stage
bool Send_NET_GS_DREAMLAND_BATTLE_ENTER(uint16_t stage, uint16_t mission);
bool Send_NET_GS_BOSS_BATTLE_ENTER(uint16_t boss, uint16_t value);

// Tells the statistics of a challenge, with its number.
void reportChallenge(const char* event, int id);

}  // namespace Halvorn::GameNet
