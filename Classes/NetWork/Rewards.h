#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Core/ThingKind.h"
#include "Classes/NetWork/Reader.h"

namespace Halvorn::GameNet {

// A thing that the server gives to the player.
struct [[gnu::packed]] _RewardBase {
  uint8_t kind;  // a ThingKind
  uint16_t id;
  uint32_t count;
  uint64_t uid;
  uint64_t heroValue;
};
struct [[gnu::packed]] Reward : _RewardBase {
  uint32_t stats[4];  // these two are for equipment, and zero where the message does not bring them
  uint32_t gemSlots;
};
static_assert(sizeof(_RewardBase) == 23 && sizeof(Reward) == 43);

// What a reward looks like on the wire differs from message to message, and so does the place of the stats.
enum class RewardRecord {
  Base,   // 23 bytes, as above
  Short,  // 21 bytes, with the count behind the uid
  Gift,   // 19 bytes: the kinds start at 0, and one number is both count and hero value
};
enum class RewardStats {
  None,
  BehindEquipment,  // directly behind each record of kind 2
  BehindEach,
  AfterList,  // for the records of kind 2, one after the other
};

// The next rewards: as many as the sender claims and the body holds whole.
//
//   const auto rewards = ReadRewards(in, in.U8(), RewardStats::BehindEquipment);
std::vector<Reward> ReadRewards(Net::Reader& in, size_t claimed, RewardStats stats = RewardStats::None,
                                RewardRecord record = RewardRecord::Base);

}  // namespace Halvorn::GameNet
