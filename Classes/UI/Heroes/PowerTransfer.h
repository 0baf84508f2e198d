#pragma once

#include <cstdint>
#include <vector>

#include "Classes/GameLogic/Hero.h"

// What it is worth when heroes give their strength to another one.
namespace Halvorn {

// He can take nothing before the player's next level, or never again: whoever grows with the player.
bool isFull(const Data::CHero& hero);

// What he can take before he would outgrow the player.
int64_t transferRoom(const Data::CHero& hero);
int64_t transferWorth(const std::vector<uint64_t>& material);

struct TransferResult {
  int level = 0;                // of the receiver, then
  int64_t experience = 0;       // that he takes, a silver each; less than it is worth when he would outgrow the player
  float before = 0, after = 0;  // his way through that level, 0 to 1
};
TransferResult transferTo(uint64_t receiver, const std::vector<uint64_t>& material);

// Whether the receiver stays within the player's level, and the silver suffices; a tip says why not.
bool mayTransfer(uint64_t receiver, const std::vector<uint64_t>& material);

}  // namespace Halvorn
