#pragma once

#include <cstddef>
#include <cstdint>

#include "Classes/Requests/Battle.h"
#include "Classes/UI/Battle/BattleRewards.h"

// Functions that show the result of battles that the player hasn't watched. Each function opens a
// CBattleOffLineResultLayer.
//
// The drops of these battles arrive in earlier messages, which store them in Data::g_drops, and for sweeps of stages
// also in PlayerNumbers::sweepDrops. Each function removes the drops that it has shown.
namespace Halvorn {

// --- Sweeps of missions, quick battles and idle battles

// Totals of the sweep of a mission, of quick battles or of idle battles, as the server sends them.
struct [[gnu::packed]] SweepAward {
  static constexpr size_t kTiers = 5;

  // Numbers of pieces of equipment with the same quality.
  struct [[gnu::packed]] Tier {
    int16_t dropped;  // all pieces, including sold ones
    int16_t sold;     // pieces sold at once
  };

  uint32_t experience;
  uint32_t silver;
  uint32_t seconds;  // duration of the battles
  uint32_t battles;
  Tier equipment[kTiers];  // indexed by quality - 1
};
static_assert(sizeof(SweepAward) == 36);

// Shows the result of the sweep of a mission, of quick battles, or of the idle battles during the player's absence.
// `isSweep` says whether the battles belong to a sweep. CampaignState::isFromSweep says whether they are quick battles,
// in spite of its name. The function sets isFromSweep to false, because the next result can be about other battles.
void showIdleResult(const SweepAward& award, const Chests& chests, bool isSweep);

// --- Sweeps of bosses, and of stages of the noble houses, the trials and the reincarnation

// Experience and silver from one or several sweeps, as the server sends them.
struct SweepGain {
  int experience = 0;
  int silver = 0;
  int times = 1;  // number of sweeps
};

// Shows the result of the sweep of a chapter's boss. The server decides whether the popup also has a button that opens
// the shop for VIPs (`offersTreasureShop`).
void showBossSweep(int chapter, const SweepGain& gain, const Chests& chests, bool offersTreasureShop);

void showNobleSweep(int stage, const SweepGain& gain);

// Shows the result of the sweep of a trial. `swept` is the request context, or null if it was lost.
void showTrialSweep(const GameNet::TrialSweep* swept, const SweepGain& gain);

void showReincarnationSweep(int stage, const SweepGain& gain);

}  // namespace Halvorn
