#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Core/ThingKind.h"
#include "Classes/NetWork/Reader.h"

namespace Halvorn::GameNet {

// Something that the server gives to the player, as most messages contain it.
struct [[gnu::packed]] _RewardBase {
  uint8_t kind;  // a ThingKind
  uint16_t id;   // in the table of this kind
  uint32_t count;
  uint64_t uid;        // of the new object or the pile
  uint64_t heroValue;  // uid of a hero's innate skill
};

// A reward together with the properties of a piece of equipment. These are 0 if the message doesn't contain them.
struct [[gnu::packed]] Reward : _RewardBase {
  uint32_t stats[4];
  uint32_t gemSlots;  // number of open slots for gems
};
static_assert(sizeof(_RewardBase) == 23 && sizeof(Reward) == 43);

// The form in which a message contains a reward.
enum class RewardRecord {
  Base,   // a _RewardBase
  Short,  // 21 bytes: the count has only two bytes and comes after the uid
  Gift,   // 19 bytes: kinds are lower by 1, and heroValue is also the count
};

// The place where a message contains the `stats` and `gemSlots` of its rewards.
enum class RewardStats {
  None,             // the message doesn't contain them
  BehindEquipment,  // after each piece of equipment
  BehindEach,       // after each reward, even if it isn't equipment
  AfterList,        // after all rewards, for the pieces of equipment only
};

// Reads a list of rewards. `announcedCount` is the length that the message gives. The result is shorter if the body
// ends earlier.
//
//   const uint8_t count = in.U8();
//   const auto rewards = ReadRewards(in, count, RewardStats::BehindEquipment);
std::vector<Reward> ReadRewards(Net::Reader& in, size_t announcedCount, RewardStats stats = RewardStats::None,
                                RewardRecord record = RewardRecord::Base);

}  // namespace Halvorn::GameNet
