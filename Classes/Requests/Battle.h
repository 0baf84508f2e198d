#pragma once

#include <cstdint>

// Battles and sweeps: main id 8.
namespace Halvorn::GameNet {

bool Send_NET_GS_BATTLE_ENTER(uint16_t chapter, bool boss);
bool Send_NET_GS_BATTLE_FLAG(uint8_t flags);
bool Send_NET_GS_MINGMEN_BATTLE_ENTER(uint16_t stage, uint16_t sweep);
bool Send_NET_GS_DEMONS_BATTLE_ENTER(uint16_t chapter, uint16_t stage, uint16_t sweep);
struct TrialSweep {
  int chapter, stage;  // the stage from 0
};
bool Send_NET_GS_REINCARNATION_BATTLE_ENTER(uint16_t stage, uint16_t sweep);

constexpr uint16_t kBossTicket = 600;  // an item that gives another attempt against a story boss

// How the sweep of a story boss is paid: with one of the attempts left, with a ticket, or with an attempt bought for
// it.
enum class BossPayment : uint16_t { Attempt = 1, Ticket = 2, Purchase = 3 };
bool Send_NET_GS_BATTLE_BOSS_SWEEP(uint16_t chapter, BossPayment payment);

bool Send_Net_GS_BATTLE_SWEEP_END(uint16_t mission, uint16_t battles);
struct BegunSweep {
  uint16_t mission, battles;
};
struct EndedSweep {
  uint16_t mission, battles;  // as many as it was begun with
};
bool Send_NET_GS_DREAMLAND_BATTLE_ENTER(uint16_t stage, uint16_t mission);
bool Send_NET_GS_BOSS_BATTLE_ENTER(uint16_t boss, uint16_t value);

// Tells the statistics of a challenge, with its number.
void reportChallenge(const char* event, int id);

}  // namespace Halvorn::GameNet
