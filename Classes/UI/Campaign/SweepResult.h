#pragma once

#include <cstddef>
#include <cstdint>

#include "Classes/Requests/Battle.h"
#include "Classes/UI/Battle/BattleRewards.h"
#include "Classes/UI/Campaign/BattleOffLineResultLayer.h"  // for files that include this header for the popup

// Functions that show the result of battles that the player hasn't watched. Each of them opens a
// CBattleOffLineResultLayer.
//
// The drops of these battles arrive in earlier messages. The functions take them from Data::g_drops, and from
// PlayerNumbers::sweepDrops for sweeps of stages.
namespace Halvorn {

// --- Sweeps of missions, quick battles and idle battles

// Totals of such battles, as the server sends them.
struct [[gnu::packed]] SweepAward {
  static constexpr size_t kTiers = 5;

  // Number of pieces of equipment with a certain quality.
  struct [[gnu::packed]] Tier {
    int16_t dropped;  // all pieces
    int16_t sold;     // those that the server has sold at once
  };

  uint32_t experience;
  uint32_t silver;
  uint32_t seconds;  // duration of the battles
  uint32_t battles;
  Tier equipment[kTiers];  // by quality - 1
};
static_assert(sizeof(SweepAward) == 36);

// Shows the result of the sweep of a mission, of quick battles, or of the idle battles during the player's absence.
// `isSweep` is true only for the sweep. CampaignState::isFromSweep identifies quick battles.
void showIdleResult(const SweepAward& award, const Chests& chests, bool isSweep);

// --- Sweeps of bosses and stages

// What the server sends about such a sweep, apart from the drops.
struct SweepGain {
  int experience = 0;
  int silver = 0;
  int times = 1;  // number of sweeps
};

// Shows the result of the sweep of a chapter's boss. Some of these sweeps offer a visit to the shop for VIPs.
void showBossSweep(int chapter, const SweepGain& gain, const Chests& chests, bool offersTreasureShop);

void showNobleSweep(int stage, const SweepGain& gain);

// Shows the result of the sweep of a trial. `swept` is the request context, or null if it was lost.
void showTrialSweep(const GameNet::TrialSweep* swept, const SweepGain& gain);

void showReincarnationSweep(int stage, const SweepGain& gain);

}  // namespace Halvorn
