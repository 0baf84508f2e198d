#pragma once

#include <cstddef>
#include <cstdint>

#include "Classes/Requests/Battle.h"
#include "Classes/UI/Battle/BattleRewards.h"

// Functions that show the result of battles that the player hasn't watched. Each of them opens a
// CBattleOffLineResultLayer.
//
// The drops of these battles arrive in earlier messages. The functions show the drops in Data::g_drops, and for sweeps
// of stages also those in PlayerNumbers::sweepDrops. Then they remove them from there.
namespace Halvorn {

// --- Sweeps of missions, quick battles and idle battles

// Totals of the sweep of a mission, of quick battles or of idle battles, as the server sends them.
struct [[gnu::packed]] SweepAward {
  static constexpr size_t kTiers = 5;

  // Numbers of pieces of equipment with the same quality: all pieces that were dropped, and those among them that the
  // server has sold at once.
  struct [[gnu::packed]] Tier {
    int16_t dropped;
    int16_t sold;
  };

  uint32_t experience;
  uint32_t silver;
  uint32_t seconds;  // duration of the battles
  uint32_t battles;
  Tier equipment[kTiers];  // indexed by quality - 1
};
static_assert(sizeof(SweepAward) == 36);

// Shows the result of the sweep of a mission, of quick battles, or of the idle battles during the player's absence.
// `isSweep` is true for a sweep. CampaignState::isFromSweep is true for quick battles, in spite of its name, and this
// function sets it to false again.
void showIdleResult(const SweepAward& award, const Chests& chests, bool isSweep);

// --- Sweeps of bosses, and of stages of the noble houses, the trials and the reincarnation

// Gains of one or several sweeps, except the drops, as the server sends them.
struct SweepGain {
  int experience = 0;
  int silver = 0;
  int times = 1;  // number of sweeps
};

// Shows the result of the sweep of a chapter's boss. If `offersTreasureShop` is true, the popup has a button that opens
// the shop for VIPs. The server decides this.
void showBossSweep(int chapter, const SweepGain& gain, const Chests& chests, bool offersTreasureShop);

void showNobleSweep(int stage, const SweepGain& gain);

// Shows the result of the sweep of a trial. `swept` is the request context, or null if it was lost.
void showTrialSweep(const GameNet::TrialSweep* swept, const SweepGain& gain);

void showReincarnationSweep(int stage, const SweepGain& gain);

}  // namespace Halvorn
