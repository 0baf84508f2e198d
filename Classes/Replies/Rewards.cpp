#include "Classes/Replies/Rewards.h"

#include <cstring>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

std::string lineOf(const Reward& reward) {
  constexpr uint32_t kSilver = 199, kIngots = 200, kEquipment = 737, kGained = 777;
  const char* gained = GameString(kGained);
  switch (reward.kind) {
    case Thing::Item:
      return formatText("%s %s*%d", gained, g_player.GetItem(reward.uid)->GetItemName(), +reward.count);
    case Thing::Equip: {
      const Data::CEquip& piece = *g_player.GetEquip(reward.uid);
      return formatText("%s Lv%d %s", GameString(kEquipment), piece.GetLevelLimit(), piece.GetItemName());
    }
    case Thing::Skill:
      return formatText("%s %s", gained, g_player.GetSkill(reward.uid)->GetItemName());
    case Thing::Hero:
      return formatText("%s %s", gained, g_player.GetHero(reward.uid)->GetItemName());
    default:
      return formatText("%s %s +%d", gained, GameString(reward.kind == Thing::Ingots ? kIngots : kSilver),
                        +reward.count);
  }
}

}  // namespace

bool addReward(const Reward& reward) {
  if (reward.kind == Thing::Item) return g_player.AddToPile(reward.uid, reward.id, reward.count);
  return addPurchase(reward);
}

bool addPurchase(const Reward& reward) {
  if (reward.kind == Thing::Hero) {
    return g_player.PutHero(Data::CHero::CreateDropHero(reward.id, reward.uid), reward.heroValue);
  }
  Data::CEquip::Stats stats{};
  std::memcpy(stats.data(), reward.stats, sizeof stats);  // packed, so not aligned
  return g_player.UpdatePlayerItemInfo(reward.uid, reward.id, reward.kind, reward.count, &stats, reward.gemSlots);
}

void addRewardWithTip(const Reward& reward) {
  const bool isMoney = reward.kind == Thing::Ingots || reward.kind == Thing::Silver;  // the balance comes by itself
  if (isMoney || (ThingKind::isObject(reward.kind) && addReward(reward))) ShowSystemTips(lineOf(reward));
}

bool addRewardToPopup(const Reward& reward) {
  if (!addReward(reward)) return false;
  const auto dropKind = static_cast<uint8_t>(reward.kind - 1);
  g_player.rewardDrops.push_back({.id = reward.id, .count = reward.count, .kind = dropKind, .uid = reward.uid});
  return true;
}

void addItemsAndEquipment(const std::vector<Reward>& rewards) {
  for (const Reward& reward : rewards) {
    if (reward.kind == Thing::Item || reward.kind == Thing::Equip) addReward(reward);
  }
}
void addItemsAndEquipment(Net::Reader& in) {
  addItemsAndEquipment(ReadRewards(in, in.U8(), RewardStats::BehindEquipment));
}

namespace {

template <class Record, class AsThing>
void tellEach(const std::vector<Record>& records, AsThing asThing) {
  constexpr uint32_t kReceived = 1328;
  for (const Record& record : records) {
    const Thing thing = asThing(record);
    if (const ThingLook look = lookOf(thing); !look.name.empty()) showTip(kReceived, look.name, thing.count);
  }
}

}  // namespace

void showRewardTips(const std::vector<Reward>& rewards) {
  tellEach(rewards, [](const Reward& reward) { return Thing::of(reward); });
}
void showRewardTips(const Data::PlayerNumbers::Drops& drops) {
  tellEach(drops, [](const _t_SDropItemInfo& drop) { return Thing::dropped(drop.kind, drop.id, drop.count); });
}

}  // namespace Halvorn::GameNet
