/*
 * Turns reward records from server messages into changes of the player's data and into tips. Items
 * with a known pile go to g_player.AddToPile; everything else passes through addRewardByItemId,
 * which separates heroes from the other kinds. The list functions filter by kind and then call
 * addReward for each entry, while the tip functions for lists only display and change no data.
 * Where a tip names an owned object, the object must be added first.
 */
#include "Classes/Replies/Rewards.h"

#include <cstring>
#include <string>
#include <utility>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Extern/Things.h"

namespace Halvorn::GameNet {

using Data::g_player;

namespace {

constexpr uint32_t kGained = 777;  // text id

// Returns the text of the tip about an amount of ingots or silver.
std::string moneyTip(const Reward& reward) {
  constexpr uint32_t kSilver = 199, kIngots = 200;
  const uint32_t currency = reward.kind == Thing::Ingots ? kIngots : kSilver;
  return formatText("%s %s +%d", GameString(kGained), GameString(currency), reward.count);
}

// Returns the text of the tip about an object. The player must already own it, because the text contains its name.
std::string objectTip(const Reward& reward) {
  constexpr uint32_t kEquipmentGained = 737;
  const char* gained = GameString(kGained);

  // The lookups are dereferenced unchecked, so the reward's uid must belong to an owned object.
  // The default case treats any remaining kind as a hero, so callers must rule out currencies
  // first. For items, the number is the gained count, not the size of the pile.
  switch (reward.kind) {
    case Thing::Item:
      return formatText("%s %s*%d", gained, g_player.GetItem(reward.uid)->GetItemName(), reward.count);
    case Thing::Equip: {
      const Data::CEquip& piece = *g_player.GetEquip(reward.uid);
      return formatText("%s Lv%d %s", GameString(kEquipmentGained), piece.GetLevelLimit(), piece.GetItemName());
    }
    case Thing::Skill:
      return formatText("%s %s", gained, g_player.GetSkill(reward.uid)->GetItemName());
    default:
      return formatText("%s %s", gained, g_player.GetHero(reward.uid)->GetItemName());
  }
}

// Works from a thing without a unique id, so it also suits rewards that were not added here. A
// thing with an empty name gets no tip.
void showRewardTip(const Thing& reward) {
  constexpr uint32_t kReceived = 1328;
  const std::string name = lookOf(reward).name;
  if (!name.empty()) showTip(kReceived, name, reward.count);
}

}  // namespace

bool addReward(const Reward& reward) {
  if (reward.kind == Thing::Item) return g_player.AddToPile(reward.uid, reward.id, reward.count) != nullptr;
  return addRewardByItemId(reward);
}

bool addRewardByItemId(const Reward& reward) {
  if (reward.kind == Thing::Hero) {
    auto hero = Data::CHero::CreateDropHero(reward.id, reward.uid);
    return g_player.PutHero(std::move(hero), reward.innateSkillUid) != nullptr;
  }

  // `stats` and `gemSlots` only matter for equipment.
  Data::CEquip::Stats stats{};
  std::memcpy(stats.data(), reward.stats, sizeof stats);  // the record is packed, so its numbers aren't aligned
  return g_player.UpdatePlayerItemInfo(reward.uid, reward.id, reward.kind, reward.count, &stats, reward.gemSlots);
}

void addRewardWithTip(const Reward& reward) {
  const bool isMoney = reward.kind == Thing::Ingots || reward.kind == Thing::Silver;
  // Leaves before addReward, so the balance stays untouched here.
  if (isMoney) return ShowSystemTips(moneyTip(reward));

  if (!ThingKind::isObject(reward.kind)) return;
  const bool isAdded = addReward(reward);
  // A failed add shows no tip, because objectTip would look up an object that isn't there.
  if (isAdded) ShowSystemTips(objectTip(reward));
}

bool addRewardToPopup(const Reward& reward) {
  // On failure, nothing is appended, so the popup lists only what was really added.
  if (!addReward(reward)) return false;

  // For example, kind 3 is stored as 2. The kind must be at least 1, or the subtraction would wrap
  // in the unsigned byte.
  const auto dropKind = static_cast<uint8_t>(reward.kind - 1);  // kinds of drops begin at 0
  g_player.rewardDrops.push_back({.id = reward.id, .count = reward.count, .kind = dropKind, .uid = reward.uid});
  return true;
}

void addObjects(const std::vector<Reward>& rewards) {
  for (const Reward& reward : rewards) {
    // The result is ignored, so one object that can't be added doesn't stop the rest.
    if (ThingKind::isObject(reward.kind)) addReward(reward);
  }
}

void addItemsAndEquipment(const std::vector<Reward>& rewards) {
  for (const Reward& reward : rewards) {
    if (reward.kind == Thing::Item || reward.kind == Thing::Equip) addReward(reward);
  }
}

void addItemsAndEquipment(Net::Reader& in) {
  const uint8_t count = in.U8();
  addItemsAndEquipment(ReadRewards(in, count, RewardStats::AfterEachEquipment));
}

void showRewardTips(const std::vector<Reward>& rewards) {
  for (const Reward& reward : rewards) {
    showRewardTip(Thing::of(reward));
  }
}

void showRewardTips(const Data::PlayerNumbers::Drops& drops) {
  for (const _t_SDropItemInfo& drop : drops) {
    showRewardTip(Thing::fromRecord(drop.kind, drop.id, drop.count));
  }
}

}  // namespace Halvorn::GameNet
