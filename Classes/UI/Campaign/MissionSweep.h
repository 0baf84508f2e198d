#pragma once

#include <cstdint>

#include "Classes/Requests/Battle.h"

// Rules for the sweeps of missions. A sweep repeats a mission several times without showing the battles. The player
// gets the rewards when he ends it. Only one sweep can run at a time: see PlayerNumbers::missionSweep.
namespace Halvorn {

struct SMissionBaseData;

// --- Limits and duration

// Returns how many battles the player can still sweep in a mission today.
int sweepBattlesLeft(const SMissionBaseData& mission);

// Returns the minutes that each battle of a sweep takes: three, or 0 at high VIP levels.
int minutesPerSweepBattle();

// Returns for how many victories in the mission the player is rewarded after one battle of a sweep. This is the number
// of idle battles that take place in three minutes, even at VIP levels at which the sweep takes no time.
int victoriesPerSweepBattle(int missionId);

// --- The running sweep

bool isSweepRunning();

// Returns the seconds until all battles of the sweep are finished.
uint32_t sweepSecondsLeft();

// Returns the number of battles of the sweep that are finished already.
int finishedSweepBattles();

// --- Called by the handlers of the server's replies

// Stores the sweep as the running one. Subtracts the stamina that it costs, and adds its battles to those of today.
void beginSweep(const GameNet::BegunSweep& sweep);

// Removes the running sweep. For the battles that weren't finished, the player gets the stamina back, and he can sweep
// as many again today.
void endSweep(const GameNet::EndedSweep& sweep, int finishedBattles);

}  // namespace Halvorn
