#pragma once

#include "peer/Session.h"

// The treasure hunt: a board event with draws and a ranking. TreasureHunt.cpp has its rules.
namespace peer {

// Sends the player's free draws, his score and his rank.
void sendTreasureHunt(Session& session);

// These functions end a hunt. The first one mails a player the rewards that he hasn't claimed for his score. The other
// one mails all players the rewards for their ranks.
void mailScoreRewards(World& world, Role& role);
void mailRankRewards(World& world);

}  // namespace peer
