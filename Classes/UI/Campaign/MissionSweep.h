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

// Returns the minutes that each battle of a sweep takes. At high VIP levels, this is 0.
int minutesPerSweepBattle();

// Returns how many victories each battle of a sweep counts for. The player gets as many rewards as from three minutes
// of idle battles. This is also true at high VIP levels, where a sweep takes no time.
int victoriesPerSweepBattle(int missionId);

// --- The running sweep

bool isSweepRunning();

// Returns the seconds until all battles of the sweep are finished.
uint32_t sweepSecondsLeft();

// Returns the number of battles of the sweep that are finished already.
int finishedSweepBattles();

// --- Called by the handlers of the server's replies

// Stores the sweep as the running one. Subtracts its stamina from the player's, and adds its battles to today's number.
void beginSweep(const GameNet::BegunSweep& sweep);

// Removes the running sweep. For the battles that weren't finished, the player gets the stamina back, and he can sweep
// as many again today.
void endSweep(const GameNet::EndedSweep& sweep, int finishedBattles);

}  // namespace Halvorn
