#pragma once

#include "peer/Session.h"

// The treasure hunt: a board event with draws and a ranking. TreasureHunt.cpp has its rules.
namespace peer {

// Sends the player's free draws, his score and his rank.
void sendTreasureHunt(Session& session);

// The end of a hunt. Call both functions before the scores are reset.

// Mails the player the rewards for his score that he hasn't claimed.
void mailScoreRewards(World& world, Role& role);
// Mails all players the rewards for their ranks.
void mailRankRewards(World& world);

}  // namespace peer
