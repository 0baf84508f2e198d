#pragma once

#include <cstdint>

// Requests for battles, and for sweeps, which collect the rewards of battles without showing them (main id 8). All
// functions return whether the request was sent; see Request::Send.
//
// Some structs below are request contexts: values that the client keeps with a request, because the reply doesn't
// repeat them.
namespace Halvorn::GameNet {

// --- The story

// Starts the next idle battle in a chapter, or a battle against the chapter's boss. If it is too early for an idle
// battle, the server only moves the idle battles to this chapter.
bool Send_NET_GS_BATTLE_ENTER(uint16_t chapter, bool boss);

// Changes the settings for the rewards of battles: see PlayerNumbers::battleFlags.
bool Send_NET_GS_BATTLE_FLAG(uint8_t flags);

// Id of the item that gives another attempt against a boss.
constexpr uint16_t kBossTicket = 600;

// How the player pays for the sweep of a boss.
enum class BossPayment : uint16_t {
  Attempt = 1,   // with one of today's attempts
  Ticket = 2,    // with a ticket
  Purchase = 3,  // with ingots
};
// Sweeps a chapter's boss. Returns false if the player has no ticket to pay with.
bool Send_NET_GS_BATTLE_BOSS_SWEEP(uint16_t chapter, BossPayment payment);

// Ends the current sweep of a mission, and requests its rewards. `battles` is the number with which the sweep has
// begun. The popup of the sweep sends the request that begins it.
bool Send_Net_GS_BATTLE_SWEEP_END(uint16_t mission, uint16_t battles);
// Request contexts of the two requests that begin and end a sweep.
struct BegunSweep {
  uint16_t mission;
  uint16_t battles;
};
struct EndedSweep {
  uint16_t mission;
  uint16_t battles;  // as in BegunSweep
};

// --- Stages. These functions start the battle of a stage, or sweep the stage if `sweep` is 1. They return false for an
// unknown stage.

// For the noble houses, whose stages count from 1.
bool Send_NET_GS_MINGMEN_BATTLE_ENTER(uint16_t stage, uint16_t sweep);

// For the trials, whose chapters count from 1 and their stages from 0.
bool Send_NET_GS_DEMONS_BATTLE_ENTER(uint16_t chapter, uint16_t stage, uint16_t sweep);
// Request context of a trial's sweep.
struct TrialSweep {
  int chapter;
  int stage;
};

// For the stages of the reincarnation, which have ids.
bool Send_NET_GS_REINCARNATION_BATTLE_ENTER(uint16_t stage, uint16_t sweep);

// --- Other battles

// Starts the next stage of the dreamland, with one of the missions that the server offers for it.
bool Send_NET_GS_DREAMLAND_BATTLE_ENTER(uint16_t stage, uint16_t mission);

// Attacks the world boss. `value` is always 0, and the test servers ignore it.
bool Send_NET_GS_BOSS_BATTLE_ENTER(uint16_t boss, uint16_t value);

}  // namespace Halvorn::GameNet
