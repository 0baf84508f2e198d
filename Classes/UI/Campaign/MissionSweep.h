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

// Returns the number of victories for which the player gets rewards after one battle of a sweep. This is the number of
// idle battles in three minutes, even if the sweep takes no time.
int victoriesPerSweepBattle(int missionId);

// --- The running sweep

bool isSweepRunning();

// Returns the seconds until all battles are finished.
uint32_t sweepSecondsLeft();

int finishedSweepBattles();

// --- Called by the handlers of the server's replies

// Starts the sweep in the model: subtracts its stamina, and counts its battles for today.
void beginSweep(const GameNet::BegunSweep& sweep);

// Ends the sweep in the model. `battles` is the number of finished battles. The player gets the stamina of the others
// back, and can sweep them again today.
void endSweep(const GameNet::EndedSweep& sweep, int battles);

}  // namespace Halvorn
