#pragma once

#include "peer/Session.h"

// The treasure hunt: a board event with draws and a ranking. TreasureHunt.cpp has its rules.
namespace peer {

// Sends the player's remaining free draws, his score and his rank.
void sendTreasureHunt(Session& session);

// --- The end of a hunt ---

// Mails the player the rewards for his score that he hasn't claimed. Must be called before his score is reset.
void mailScoreRewards(World& world, Role& role);
// Mails each player the reward for his rank. Must be called before any score is reset, because that changes the ranks.
void mailRankRewards(World& world);

}  // namespace peer
