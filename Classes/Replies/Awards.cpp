#include <algorithm>
#include <iterator>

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

// Messages about rewards (main id 14): for vitality, for the tasks of the main line, for gift codes, and for the first
// seven days.
namespace Halvorn::GameNet {

using Data::g_events;
using Data::g_player;

namespace {

constexpr uint32_t kRewardClaimed = 386;  // text id

// --- Vitality: points for daily actions, which open chests ---

// Handles a daily action of the player, with the number of times that he has done it today, and his points.
void Recv_NET_GS_REWARD_VITALITY(Net::Reader& in) {
  if (in.BytesLeft() == 0) return;  // an empty message must not reset the points
  const uint8_t action = in.U8();
  const uint8_t timesDone = in.U8();
  g_player.SetDoneTimesByIndex(action, timesDone);
  g_player.vitality = in.U16();
}

// Returns the table row of the chest that the player has opened, or null. The chest's number is in the request's
// context.
const VitalityRewardData* findOpenedChest() {
  const auto* request = findRequestContext<Data::ClaimedChest>();
  return request ? tables().vitalityRewardData.getVitalityRewardData(request->chest) : nullptr;
}

// Adds the currencies in a chest to the reward popup. They come from the chest's table row, because the message
// contains only objects.
void listCurrencies(const VitalityRewardData& chest) {
  for (const Goods& goods : chest.rewards) {
    const bool isCurrency = goods.kind > ThingKind::Hero;  // Hero is the last kind of object
    if (isCurrency) Data::g_drops.ChallengeRewardVector.push_back({goods.kind, goods.count});
  }
}

// Handles the content of a chest that the player has opened.
void Recv_NET_GS_REWARD_VITALITY_REWARD(Net::Reader& in) {
  g_player.rewardDrops.clear();
  const uint8_t count = in.U8();
  for (Reward reward : ReadRewards(in, count)) {
    ++reward.kind;  // the kinds in this message are smaller by 1 than ThingKinds
    if (ThingKind::isObject(reward.kind)) addRewardToPopup(reward);
  }

  const VitalityRewardData* chest = findOpenedChest();
  if (chest) g_player.SetVitalityGiftFlag(static_cast<uint16_t>(chest->points));
  showTip(kRewardClaimed);

  // For a chest without objects, no popup opens. Its currencies aren't listed then, because the next reward popup would
  // show them.
  if (g_player.rewardDrops.empty()) return;
  if (chest) listCurrencies(*chest);
  Screens::openSharedPopup(Screens::SharedPopup::ReceivedRewards);
}

// --- The tasks of the main line ---

// Kinds of tasks that messages identify by their target. The tasks of all other kinds have numbers from 1. Each of
// these other kinds has two masks, for its reached and its claimed tasks, with a bit for each number.
enum TaskKind : uint8_t {
  ArenaRank = 10,  // the target is a rank in the arena
  Clearance = 11   // the target is a chapter
};

// Returns the masks of the reached and the claimed tasks of a kind, or null if the kind has no masks.
Data::PlayerNumbers::TaskMask* findTaskMasks(uint8_t kind) {
  const bool hasMasks = kind >= 1 && kind <= g_player.mainTasks.size();
  return hasMasks ? &g_player.mainTasks[kind - 1u] : nullptr;
}

// Returns the bit that stands for a task in these masks. Returns 0 for a number without a bit.
uint32_t taskBit(uint16_t number) {
  constexpr uint16_t kHighestNumber = 32;
  const bool hasBit = number >= 1 && number <= kHighestNumber;
  return hasBit ? 1u << (number - 1) : 0;
}

// Handles a new best rank of the player in the arena. Marks all tasks as reached that ask for this rank or a worse one.
void reachRankTargets(uint16_t rank) {
  for (size_t i = 0; i < g_player.rankTargets.size(); ++i) {
    const int32_t requiredRank = g_szPKTargetArray[i];
    _SRankTarget& target = g_player.rankTargets[i];
    const bool isReached = rank <= requiredRank;                           // 1 is the best rank
    const bool isClaimedAlready = rank == requiredRank && target.claimed;  // then target.rank is set, too
    if (isReached && !isClaimedAlready) target.rank = static_cast<uint16_t>(requiredRank);
  }
}

// Handles a task whose target the player has reached.
void Recv_NET_GS_REWARD_MAINTASK(Net::Reader& in) {
  const uint8_t kind = in.U8();
  const uint16_t task = in.U16();

  if (kind == Clearance) {
    // The player opens this chapter by winning the battle that the client is still playing back. The new chapter would
    // reveal the victory, so it is only shown at the end of the battle.
    uint16_t& chapterForEndOfBattle = Data::g_campaign.pTempNum;
    chapterForEndOfBattle = task;
  } else if (kind == ArenaRank) {
    reachRankTargets(task);
  } else if (auto* masks = findTaskMasks(kind)) {
    masks->reached |= taskBit(task);
  }
}

// Marks an arena task as claimed: the one that asks for exactly this rank.
void claimRankTarget(uint16_t rank) {
  const auto* target = std::ranges::find(g_szPKTargetArray, static_cast<int32_t>(rank));
  if (target == std::end(g_szPKTargetArray)) return;
  const auto index = static_cast<size_t>(target - g_szPKTargetArray);
  g_player.rankTargets[index] = {.rank = rank, .claimed = 1};
}

// Handles the reply after the player has claimed the reward for a task. Only shows a tip: the objects are listed for
// the reward popup, but this handler doesn't open it.
void Recv_NET_GS_REWARD_MAINTASK_REWARD(Net::Reader& in) {
  const uint8_t kind = in.U8();
  const uint16_t task = in.U16();
  const uint8_t rewardCount = in.U8();

  g_player.rewardDrops.clear();
  for (const Reward& reward : ReadRewards(in, rewardCount, RewardStats::AfterWholeList)) {
    if (ThingKind::isObject(reward.kind)) addRewardToPopup(reward);
  }
  showTip(kRewardClaimed);

  if (kind == Clearance) {
    g_player.clearanceClaimed = task;
  } else if (kind == ArenaRank) {
    claimRankTarget(task);
  } else if (auto* masks = findTaskMasks(kind)) {
    masks->claimed |= taskBit(task);
  }
}

// --- Gift codes and the first seven days ---

// Handles the gifts for a gift code that the player has entered, and closes the popup for entering codes.
void Recv_NET_GS_REWARD_ACTCODE(Net::Reader& in) {
  report("兑换码");
  const uint8_t count = in.U8();
  for (const Reward& reward : ReadRewards(in, count)) {
    addRewardWithTip(reward);
  }
  if (auto* popup = findWaitingScreen<CGiftCodeLayer>()) popup->removeFromParent();
}

// Handles the number of days on which the player has signed in, up to seven, and the mask of the gifts that he has
// claimed for these days.
void Recv_NET_GS_CRAZY_7DAYS_INFO(Net::Reader& in) {
  g_events.crazyDays = in.U8();
  g_events.crazyRewardFlag = in.U8();
}

// Handles the gift for one of the first seven days.
void Recv_NET_GS_CRAZY_7DAYS_REWARD(Net::Reader& in) { addItemsAndEquipment(in); }

// The message with the sub id 0 has no known meaning.
constexpr Handler Recv_NET_GS_REWARD_NONE = ignore;

}  // namespace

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
