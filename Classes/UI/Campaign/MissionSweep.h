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

// Returns how many victories a battle of a sweep counts for. The rewards of a battle are those that a player in the
// game would get from the idle battles of three minutes, even if the battle takes no time.
int victoriesPerSweepBattle(int missionId);

// --- The running sweep

bool isSweepRunning();

// Returns the seconds until all battles are finished.
uint32_t sweepSecondsLeft();

int finishedSweepBattles();

// --- Replies of the server

// Starts the sweep in the model: subtracts its stamina, and counts its battles for today.
void beginSweep(const GameNet::BegunSweep& sweep);

// Ends the sweep in the model. `battles` is the number of finished battles. The player gets the stamina of the others
// back, and can sweep them again today.
void endSweep(const GameNet::EndedSweep& sweep, int battles);

}  // namespace Halvorn
