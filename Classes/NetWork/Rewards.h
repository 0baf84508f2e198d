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
  // 21 bytes: like _RewardBase, but the count has two bytes and follows the uid.
  Short,
  // 19 bytes: the ThingKind minus 1, the id, the uid, and eight bytes that are innateSkillUid for a hero, otherwise the
  // count.
  Gift,
};

// The place of the fields `stats` and `gemSlots` of equipment in a list of rewards.
enum class RewardStats {
  // The list has no stats and gem slots.
  None,
  // Each piece of equipment is followed by its stats and gem slots.
  AfterEachEquipment,
  // Each reward is followed by stats and gem slots, even if it isn't equipment.
  AfterEachReward,
  // The whole list is followed by the stats and gem slots of all its pieces of equipment.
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
