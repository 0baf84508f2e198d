#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "Classes/GameLogic/Hero.h"

// Rules of the power transfer. One hero, the *receiver*, gets the experience of up to eight other heroes. These heroes
// are *consumed*: the player loses them. The price is one silver for each point of experience.
//
// The receiver can't exceed the player's level. At that level, his experience ends one point below the next level. If
// the consumed heroes have more experience than he can get, the rest is lost and costs nothing.
namespace Halvorn {

constexpr size_t kMostConsumedHeroes = 8;  // limit for one transfer

// Returns whether the hero can't get any experience, because his level is already the highest possible one. This is
// always so for heroes that share the player's level.
bool isAtLevelLimit(const Data::CHero& hero);

// Returns the experience that the hero can still get. With this experience, he would be one point below the level after
// the player's.
int64_t gainableExperience(const Data::CHero& hero);

// Returns the experience that a receiver gets from these heroes if no limit applies. It consists of their own
// experience, and of an additional amount that the hero table defines for each of them.
int64_t totalExperienceOf(const std::vector<uint64_t>& consumedUids);

// Result of a power transfer, calculated in advance.
struct TransferResult {
  int level = 0;           // new level of the receiver
  int64_t experience = 0;  // experience that the receiver gains, and also the price in silver

  // Filled part of the receiver's experience bar before and after the transfer, from 0 to 1. If the receiver reaches a
  // new level, the whole bar counts as gained, so the values are 0 and 1.
  float progressBefore = 0;
  float progressAfter = 0;
};

// Calculates the result of a transfer without requesting the transfer. If `receiverUid` is 0, the result only has the
// experience of the consumed heroes.
TransferResult previewTransfer(uint64_t receiverUid, const std::vector<uint64_t>& consumedUids);

// Returns whether the receiver can get all experience of these heroes, and the player can pay for it. If not, shows the
// reason as a tip. The picker of heroes checks this before the player adds another hero to the transfer.
bool requirePossibleTransfer(uint64_t receiverUid, const std::vector<uint64_t>& consumedUids);

}  // namespace Halvorn
