#pragma once

#include <cstdint>

// Requests for battles, and for sweeps, which collect the rewards of battles without showing them (main id 8). All
// functions return whether the request was sent; see Request::Send.
//
// Some structs below are request contexts: values that the client keeps with a request, because the reply doesn't
// repeat them.
namespace Halvorn::GameNet {

// --- The story

// Starts a battle against a chapter's boss, or an *idle battle* in the chapter. Idle battles start by themselves, again
// and again, with a certain time between them. If it is too early for the next one, the request only chooses the
// chapter in which the idle battles continue.
bool Send_NET_GS_BATTLE_ENTER(uint16_t chapter, bool isBossBattle);

// Changes the settings for the rewards of battles. `flags` is the new value of PlayerNumbers::lootSettings.
bool Send_NET_GS_BATTLE_FLAG(uint8_t flags);

// Id of the item that gives another attempt against a boss.
constexpr uint16_t kBossTicket = 600;

// The player's payment for the sweep of a boss.
enum class BossPayment : uint16_t {
  Attempt = 1,   // one of today's attempts
  Ticket = 2,    // an item
  Purchase = 3,  // ingots
};
// Sweeps a chapter's boss. Returns false if the player has no ticket to pay with.
bool requestBossSweep(uint16_t chapter, BossPayment payment);

// Request context of beginning the sweep of a mission. The popup CSaoDangLayer sends this request. The sweep takes some
// time, and then another request ends it: see Send_Net_GS_BATTLE_SWEEP_END.
struct BegunSweep {
  uint16_t mission;  // id of the mission
  uint16_t battles;  // number of battles to sweep
};

// Ends the sweep of a mission, and requests its rewards. `battles` is the number of battles that the player chose when
// he began the sweep. If he ends it early, the server gives him rewards only for the finished battles.
bool Send_Net_GS_BATTLE_SWEEP_END(uint16_t missionId, uint16_t battles);
// Request context of Send_Net_GS_BATTLE_SWEEP_END.
struct EndedSweep {
  uint16_t mission;  // id of the mission
  uint16_t battles;  // number chosen at the beginning
};

// --- Stages of the noble houses, the trials and the reincarnation
//
// These functions also return false if the stage doesn't exist.

// Fights a stage of the noble houses, or sweeps it if `sweepFlag` is 1. The stages are numbered from 1.
bool Send_NET_GS_MINGMEN_BATTLE_ENTER(uint16_t stage, uint16_t sweepFlag);

// Fights a stage of a trial, or sweeps it if `sweepFlag` is 1. The chapters are numbered from 1, and the stages of each
// chapter from 0.
bool Send_NET_GS_DEMONS_BATTLE_ENTER(uint16_t chapter, uint16_t stage, uint16_t sweepFlag);
// Request context of the sweep of a trial's stage.
struct TrialSweep {
  int chapter;
  int stage;
};

// Fights a stage of the reincarnation, or sweeps it if `sweepFlag` is 1. `stage` is its id in the table of these
// stages.
bool Send_NET_GS_REINCARNATION_BATTLE_ENTER(uint16_t stage, uint16_t sweepFlag);

// --- Other battles

// Starts the next stage of the dreamland. `missionId` is one of the missions that the server offers for this stage.
bool Send_NET_GS_DREAMLAND_BATTLE_ENTER(uint16_t stage, uint16_t missionId);

// Attacks the world boss. The meaning of `unknownValue` isn't known: it is always 0, and the test servers ignore it.
bool Send_NET_GS_BOSS_BATTLE_ENTER(uint16_t bossId, uint16_t unknownValue);

}  // namespace Halvorn::GameNet
