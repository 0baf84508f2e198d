#include "Classes/NetWork/Rewards.h"

namespace Halvorn::GameNet {
namespace {

constexpr size_t kStatsSize = sizeof(Reward) - sizeof(_RewardBase);

size_t sizeOf(RewardRecord record) {
  switch (record) {
    case RewardRecord::Short:
      return 21;
    case RewardRecord::Gift:
      return 19;
    default:
      return sizeof(_RewardBase);
  }
}

void readBase(Net::Reader& in, RewardRecord record, Reward& reward) {
  if (record == RewardRecord::Base) {
    static_cast<_RewardBase&>(reward) = in.Read<_RewardBase>();
    return;
  }
  reward.kind = in.U8();
  reward.id = in.U16();
  reward.uid = in.U64();
  if (record == RewardRecord::Short) {
    reward.count = in.U16();
    reward.heroValue = in.U64();
  } else {
    ++reward.kind;
    reward.heroValue = in.U64();
    reward.count = static_cast<uint32_t>(reward.heroValue);
  }
}

void readStats(Net::Reader& in, Reward& reward) {
  for (int i = 0; i < 4; ++i) {
    reward.stats[i] = in.U32();
  }
  reward.gemSlots = in.U32();
}

}  // namespace

std::vector<Reward> ReadRewards(Net::Reader& in, size_t claimed, RewardStats stats, RewardRecord record) {
  std::vector<Reward> rewards;
  while (rewards.size() < claimed && in.Left() >= sizeOf(record)) {
    Reward reward{};
    readBase(in, record, reward);
    if (stats == RewardStats::BehindEach ||
        (stats == RewardStats::BehindEquipment && reward.kind == ThingKind::Equip)) {
      if (in.Left() < kStatsSize) break;
      readStats(in, reward);
    }
    rewards.push_back(reward);
  }
  if (stats == RewardStats::AfterList) {
    for (Reward& reward : rewards) {
      if (reward.kind == ThingKind::Equip) readStats(in, reward);
    }
  }
  return rewards;
}

}  // namespace Halvorn::GameNet
