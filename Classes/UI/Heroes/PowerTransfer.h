#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "Classes/GameLogic/Hero.h"

// Rules of the power transfer: a hero, the *receiver*, gets all experience of other heroes. These are *consumed*, which
// means that the player loses them. Each point of experience costs one silver.
//
// The receiver can reach the player's level, but no higher one. If the consumed heroes have more experience than he
// can get, the rest is lost and costs nothing.
namespace Halvorn {

constexpr size_t kMostConsumedHeroes = 8;  // in one transfer

// Returns whether the hero can't get any experience at the moment. Always returns true for heroes who share the
// player's level.
bool isFull(const Data::CHero& hero);

// Returns the experience that the hero can still get. It brings him to one point below the level after the player's.
int64_t transferRoom(const Data::CHero& hero);

// Returns the experience that a transfer gets out of these heroes.
int64_t transferWorth(const std::vector<uint64_t>& consumedUids);

// What a power transfer would do.
struct TransferResult {
  int level = 0;           // new level of the receiver
  int64_t experience = 0;  // gained by the receiver, and the price in silver

  // Filled parts of the receiver's experience bar, from 0 to 1. If he reaches a new level, the bar changes from empty
  // to full.
  float progressBefore = 0;
  float progressAfter = 0;
};
// Returns the result of a transfer. Without a receiver, it only has the experience of the consumed heroes.
TransferResult transferTo(uint64_t receiverUid, const std::vector<uint64_t>& consumedUids);

// Returns whether the receiver would stay within the player's level if he got all experience of these heroes, and the
// player has the silver for it. Otherwise shows the reason as a tip.
bool mayTransfer(uint64_t receiverUid, const std::vector<uint64_t>& consumedUids);

}  // namespace Halvorn
