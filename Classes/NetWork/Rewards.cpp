#include "Classes/NetWork/Rewards.h"

namespace Halvorn::GameNet {
namespace {

constexpr size_t kStatsSize = sizeof(Reward) - sizeof(_RewardBase);

// Returns the size of a reward in a message, in bytes, without its stats and gem slots. See RewardRecord.
size_t sizeInMessage(RewardRecord record) {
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
  switch (record) {
    case RewardRecord::Base:
      static_cast<_RewardBase&>(reward) = in.Read<_RewardBase>();
      break;
    case RewardRecord::Short:
      reward.kind = in.U8();
      reward.id = in.U16();
      reward.uid = in.U64();
      reward.count = in.U16();
      reward.innateSkillUid = in.U64();
      break;
    case RewardRecord::Gift:
      reward.kind = static_cast<uint8_t>(in.U8() + 1);  // sent as ThingKind minus 1
      reward.id = in.U16();
      reward.uid = in.U64();
      // The last field is the uid of a hero's innate skill, or the count of anything else. Both members are set,
      // because the kind decides which one is used.
      reward.innateSkillUid = in.U64();
      reward.count = static_cast<uint32_t>(reward.innateSkillUid);
      break;
  }
}

void readStats(Net::Reader& in, Reward& reward) {
  for (int i = 0; i < 4; ++i) {
    reward.stats[i] = in.U32();
  }
  reward.gemSlots = in.U32();
}

bool isFollowedByStats(const Reward& reward, RewardStats stats) {
  switch (stats) {
    case RewardStats::AfterEachReward:
      return true;
    case RewardStats::AfterEachEquipment:
      return reward.kind == ThingKind::Equip;
    default:
      return false;
  }
}

}  // namespace

std::vector<Reward> ReadRewards(Net::Reader& in, size_t announcedCount, RewardStats stats, RewardRecord record) {
  std::vector<Reward> rewards;
  while (rewards.size() < announcedCount && in.BytesLeft() >= sizeInMessage(record)) {
    Reward reward{};
    readBase(in, record, reward);
    if (isFollowedByStats(reward, stats)) {
      if (in.BytesLeft() < kStatsSize) break;  // the reward is incomplete
      readStats(in, reward);
    }
    rewards.push_back(reward);
  }

  if (stats == RewardStats::AfterWholeList) {
    for (Reward& reward : rewards) {
      if (reward.kind == ThingKind::Equip) readStats(in, reward);
    }
  }
  return rewards;
}

}  // namespace Halvorn::GameNet
