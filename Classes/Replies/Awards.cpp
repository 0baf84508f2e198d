#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/Base/Screens.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Campaign.h"
#include "Classes/GameLogic/State/Drops.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/AwaitedScreens.h"
#include "Classes/Replies/Messages.h"
#include "Classes/Replies/Rewards.h"
#include "Classes/UI/People/GiftCodeLayer.h"

// Main id 14: vitality, the tasks of the main line, gift codes and the first seven days.
namespace Halvorn::GameNet {

using Data::g_events;
using Data::g_player;

namespace {

constexpr uint32_t kClaimed = 386;  // text

void showReceived() {
  if (!g_player.rewardDrops.empty()) Screens::openDialog(Screens::Dialog::ReceivedRewards);
}

// --- Vitality ---

void Recv_NET_GS_REWARD_VITALITY(Net::Reader& in) {
  if (in.Left() == 0) return;
  const uint8_t counter = in.U8(), times = in.U8();
  g_player.SetDoneTimesByIndex(counter, times);
  g_player.vitality = in.U16();
}

void Recv_NET_GS_REWARD_VITALITY_REWARD(Net::Reader& in) {
  g_player.rewardDrops.clear();
  for (Reward reward : ReadRewards(in, in.U8())) {
    ++reward.kind;  // here they begin with items at 0
    if (ThingKind::isObject(reward.kind)) addRewardToPopup(reward);
  }
  const auto& chests = tables().vitalityRewardData;
  const auto* claimed = findRequestContext<Data::ClaimedChest>();
  if (const auto* row = claimed ? chests.getVitalityRewardData(claimed->chest) : nullptr) {
    g_player.SetVitalityGiftFlag(static_cast<uint16_t>(row->points));
    // The chest's money has come before, but the popup shows all that was in it.
    if (!g_player.rewardDrops.empty()) {
      for (const Goods& goods : row->rewards) {
        if (goods.kind > ThingKind::Hero) Data::g_drops.ChallengeRewardVector.push_back({goods.kind, goods.count});
      }
    }
  }
  showTip(kClaimed);
  showReceived();
}

// --- The tasks of the main line ---

enum Kind { ArenaRank = 10, Clearance = 11 };

// The mark of a task that its kind keeps; none for what there is no place for.
uint32_t markOf(uint16_t task) { return task >= 1 && task <= 32 ? 1u << (task - 1) : 0; }
Data::PlayerNumbers::TaskMask* masksOf(uint8_t kind) {
  return kind >= 1 && kind <= g_player.mainTasks.size() ? &g_player.mainTasks[kind - 1u] : nullptr;
}

void Recv_NET_GS_REWARD_MAINTASK(Net::Reader& in) {
  const uint8_t kind = in.U8();
  const uint16_t value = in.U16();
  if (kind == Clearance) {
    Data::g_campaign.pTempNum = value;
    return;
  }
  if (kind == ArenaRank) {
    for (size_t i = 0; i < g_player.rankTargets.size(); ++i) {
      _SRankTarget& target = g_player.rankTargets[i];
      if (value == g_szPKTargetArray[i] && !target.claimed) target.rank = value;
      if (value < g_szPKTargetArray[i]) target.rank = static_cast<uint16_t>(g_szPKTargetArray[i]);
    }
  } else if (auto* masks = masksOf(kind)) {
    masks->reached |= markOf(value);
  }
}

void Recv_NET_GS_REWARD_MAINTASK_REWARD(Net::Reader& in) {
  const uint8_t kind = in.U8();
  const uint16_t value = in.U16();
  g_player.rewardDrops.clear();
  for (const Reward& reward : ReadRewards(in, in.U8(), RewardStats::AfterList)) {
    if (ThingKind::isObject(reward.kind)) addRewardToPopup(reward);
  }
  showTip(kClaimed);
  if (kind == Clearance) {
    g_player.mainLineClaimed = value;
  } else if (kind == ArenaRank) {
    const auto* target = std::ranges::find(g_szPKTargetArray, static_cast<int32_t>(value));
    if (target != std::end(g_szPKTargetArray)) {
      g_player.rankTargets[static_cast<size_t>(target - g_szPKTargetArray)] = {.rank = value, .claimed = 1};
    }
  } else if (auto* masks = masksOf(kind)) {
    masks->claimed |= markOf(value);
  }
}

// --- Codes, and the first seven days ---

void Recv_NET_GS_REWARD_ACTCODE(Net::Reader& in) {
  report("兑换码");
  for (const Reward& reward : ReadRewards(in, in.U8())) {
    addRewardWithTip(reward);
  }
  if (auto* popup = findWaitingScreen<CGiftCodeLayer>()) popup->removeFromParent();
}

void Recv_NET_GS_CRAZY_7DAYS_INFO(Net::Reader& in) {
  g_events.crazyDays = in.U8();
  g_events.crazyRewardFlag = in.U8();
}

void Recv_NET_GS_CRAZY_7DAYS_REWARD(Net::Reader& in) { addItemsAndEquipment(in); }

}  // namespace

constexpr Handler Recv_NET_GS_REWARD_NONE = ignore;

void initialize_NMT_GS_REWARD(MessageTable& table) {
  table.Register(0, Recv_NET_GS_REWARD_NONE);
  table.Register(1, Recv_NET_GS_REWARD_VITALITY);
  table.Register(2, Recv_NET_GS_REWARD_VITALITY_REWARD);
  table.Register(3, Recv_NET_GS_REWARD_MAINTASK);
  table.Register(4, Recv_NET_GS_REWARD_MAINTASK_REWARD);
  table.Register(5, Recv_NET_GS_REWARD_ACTCODE);
  table.Register(6, Recv_NET_GS_CRAZY_7DAYS_INFO);
  table.Register(7, Recv_NET_GS_CRAZY_7DAYS_REWARD);
}

}  // namespace Halvorn::GameNet
