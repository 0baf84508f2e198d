#pragma once

#include <cstdint>
#include <vector>

#include "Classes/Core/ThingKind.h"
#include "Classes/NetWork/Reader.h"

namespace Halvorn::GameNet {

// A reward, in the form in which most messages contain it.
struct [[gnu::packed]] _RewardBase {
  uint8_t kind;  // a ThingKind
  uint16_t id;   // row id in the kind's table
  uint32_t count;
  // Unique id of the new hero, skill or piece of equipment, or of the pile that an item joins.
  uint64_t uid;
  uint64_t innateSkillUid;  // unique id of a hero's innate skill
};

// A reward with additional fields for a piece of equipment. They are 0 if the message doesn't contain them.
struct [[gnu::packed]] Reward : _RewardBase {
  uint32_t stats[4];
  uint32_t gemSlots;  // number of open slots
};
static_assert(sizeof(_RewardBase) == 23 && sizeof(Reward) == 43);

// The layout of a reward's fields in a message.
enum class RewardRecord {
  // The layout of _RewardBase.
  Base,
  // 21 bytes. The count has two bytes and follows the uid.
  Short,
  // 19 bytes. The kind is a ThingKind minus 1. The last eight bytes are innateSkillUid for a hero, otherwise the count.
  Gift,
};

// The place of the additional fields for equipment (`stats` and `gemSlots`) in a list of rewards.
enum class RewardStats {
  // The message doesn't contain these fields.
  None,
  // The fields follow each piece of equipment.
  AfterEachEquipment,
  // The fields follow each reward, even if it isn't equipment.
  AfterEachReward,
  // The fields follow the whole list, once for each piece of equipment.
  AfterWholeList,
};

// Reads a list of rewards. `announcedCount` is the length of the list, as the message gives it. The result has fewer
// elements if the body ends earlier.
//
//   const uint8_t count = in.U8();
//   const auto rewards = ReadRewards(in, count, RewardStats::AfterEachEquipment);
std::vector<Reward> ReadRewards(Net::Reader& in, size_t announcedCount, RewardStats stats = RewardStats::None,
                                RewardRecord record = RewardRecord::Base);

}  // namespace Halvorn::GameNet
