#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/ExchangeSort.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/Replies/Messages.h"

// Invitations: main id 17. A new player can enter the invitation code of another player, and both get rewards.
namespace Halvorn::GameNet {

using Data::g_events;

namespace {

// Id of the reward that a player gets for entering an invitation code. All other rewards are for inviting players.
constexpr int32_t kRewardForInvited = 0;

// Handles the list of the players whom the signed-in player has invited, and whether he himself has entered a code.
void Recv_NET_GS_Invate_Info(Net::Reader& in) {
  in.Skip(24);  // unused
  const bool hasEnteredCode = in.I32() != 0;
  const int32_t count = in.I32();

  if (hasEnteredCode) g_events.haveInviter = true;
  g_events.inviterList = in.Records<_str_invitation_info>(static_cast<size_t>(std::max(0, count)));

  // Unlike std::sort, exchangeSort puts players with equal levels into the order that players know.
  const auto hasLowerLevel = [](const auto& one, const auto& other) { return one.level < other.level; };
  exchangeSort(g_events.inviterList, hasLowerLevel);
}

// Handles the highest level at which a player can enter a code, and the lowest level at which he can invite others.
void Recv_NET_GS_Invate_Level(Net::Reader& in) {
  g_events.inviteLowerLevel = in.I32();   // highest level for entering a code
  g_events.inviteHigherLevel = in.I32();  // lowest level for inviting others
}

// Handles a reward that the player can claim from now on. If it is the reward for entering a code, he has entered one.
void Recv_NET_GS_Invate_Push_Award(Net::Reader& in) {
  const int32_t rewardId = in.I32();
  g_events.InviterAwardStatus.push_back(rewardId);
  if (rewardId == kRewardForInvited) g_events.haveInviter = true;
}

// Handles the reply after the player has tried to claim a reward.
void Recv_NET_GS_Invate_Award(Net::Reader& in) {
  constexpr uint32_t kClaimedText = 425, kNotClaimedText = 426;
  const int32_t rewardId = in.I32();
  const bool isClaimed = in.I32() != 0;
  showTip(isClaimed ? kClaimedText : kNotClaimedText);
  if (!isClaimed) return;

  auto& claimableRewards = g_events.InviterAwardStatus;
  const auto claimedReward = std::ranges::find(claimableRewards, rewardId);
  if (claimedReward == claimableRewards.end()) return;
  claimableRewards.erase(claimedReward);
  if (rewardId == kRewardForInvited) g_events.haveInviter = true;
}

// Confirms the code that the player has entered. The client ignores this message, because the server also sends the
// reward for the code.
constexpr Handler Recv_NET_GS_Invate_Valid = ignore;

}  // namespace

void initialize_NMT_GS_INVATE(MessageTable& table) {
  table.Register(0, Recv_NET_GS_Invate_Info);
  table.Register(1, Recv_NET_GS_Invate_Level);
  table.Register(2, Recv_NET_GS_Invate_Valid);
  table.Register(3, Recv_NET_GS_Invate_Push_Award);
  table.Register(4, Recv_NET_GS_Invate_Award);
}

}  // namespace Halvorn::GameNet
