#pragma once

#include <cstdint>

#include "Classes/Requests/Battle.h"

// Rules for the sweeps of missions. A sweep repeats a mission several times without showing the battles. The player
// gets the rewards when he ends the sweep. Only one sweep can run at a time: see PlayerNumbers::missionSweep.
namespace Halvorn {

struct SMissionBaseData;

// --- Limits and duration of a sweep

// Returns how many battles the player can still sweep in a mission today.
int sweepBattlesLeft(const SMissionBaseData& mission);

// Returns the minutes that each battle of a sweep takes: three, or 0 at high VIP levels.
int minutesPerSweepBattle();

// Each battle of a sweep brings the rewards of several victories. Returns their number: it is the number of idle
// battles in three minutes, even if the sweep takes no time.
int victoriesPerSweepBattle(int missionId);

// --- The running sweep

bool isSweepRunning();

// Returns the seconds until all battles of the sweep are finished.
uint32_t sweepSecondsLeft();

// Returns how many battles of the running sweep are finished.
int finishedSweepBattles();

// --- Called by the handlers of the server's replies

// Stores the sweep as the running one. Subtracts its stamina, and counts its battles for today's limit.
void beginSweep(const GameNet::BegunSweep& sweep);

// Removes the running sweep. Gives back the stamina for its unfinished battles, which then no longer count for today's
// limit.
void endSweep(const GameNet::EndedSweep& sweep, int finishedBattles);

}  // namespace Halvorn
