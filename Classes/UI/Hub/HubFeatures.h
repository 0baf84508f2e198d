#pragma once

#include <cstddef>

// Features whose buttons on the hub do more than open a page or a popup: their requirements, what a tap does, and when
// the button needs a marker. The table in HubButtons.cpp uses these functions.
namespace Halvorn {

// --- Features that are marked as new until the player has opened them

bool isArenaNew();
void openArena();

// Returns the combat power that the lead hero needs for the world boss.
int worldBossCombatPower();
bool isWorldBossNew();
void openWorldBoss();

bool isGuildNew();
void openGuild();

// --- Trials: chapters of five bosses, in two groups with a button each

struct TrialGroup {
  int firstChapter;  // chapters are counted from 1
  int lastChapter;
  // Player level from which the button looks open. The level that a tap on the button requires is in the tables: see
  // trialLevel. Currently, both levels are the same.
  int buttonLevel;
};
inline constexpr TrialGroup kVenture{.firstChapter = 1, .lastChapter = 3, .buttonLevel = 10};
inline constexpr TrialGroup kHeartDemons{.firstChapter = 4, .lastChapter = 7, .buttonLevel = 20};

// Returns the player level that the first chapter of the group requires.
int trialLevel(const TrialGroup& group);
// Returns whether the group's button needs a marker. It has one if the player has reached the group's buttonLevel only
// a few levels ago, and can fight in one of its chapters now.
bool hasNewTrial(const TrialGroup& group);
void openTrials(const TrialGroup& group);

// --- The season: duels between servers

void openSeason();

// --- The furnace

// Returns whether a beginner has so many spare pieces of equipment that he should smelt them.
bool shouldSmelt();

// --- Offers for recharges, which are purchases of ingots
// The hub shows one of three offers at a time. The first offer has a gift for the player's first recharge. Once he has
// claimed this gift, the second offer appears, which has a gift for another recharge. The last offer has no gift.

bool isFirstRechargeOffered();
bool isSecondRechargeOffered();
bool isRechargeOffered();

}  // namespace Halvorn
