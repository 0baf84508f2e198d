// Invitations. Up to level 60, a player can enter the invitation code of another player, once. This earns him a reward.
// The owner of the code earns rewards when a certain number of players have entered it. The code is his role id.
#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "peer/Area.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of the requests and messages. A reply has the sub id of its request.
enum InvitationMessage : uint8_t {
  ListInvitedPlayers = 0,
  LevelLimits = 1,
  EnterCode = 2,
  ClaimableReward = 3,
  ClaimReward = 4,
};

// Highest level at which a player can enter an invitation code.
constexpr int kMaxLevelForCode = 60;
// Lowest level at which clients have a button to share the player's own code. The server doesn't check this level.
constexpr int kMinLevelForInviting = 10;

// A player who has entered another player's code.
struct Invitation {
  uint32_t role = 0;  // role id
  int64_t time = 0;   // when the player entered the code, in seconds since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Invitation, role, time)
};

// A role's invitations.
struct Invitations {
  static constexpr const char* kName = "invitations";
  uint32_t inviter = 0;             // id of the role whose code the player has entered, or 0
  std::vector<Invitation> invited;  // players who have entered this role's code
  std::vector<int> claimed;         // ids of the claimed rewards
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Invitations, inviter, invited, claimed)
};

// --- Rewards ---

// InviteAward: the rewards.
namespace RewardColumn {
enum : size_t {
  Id = 0,
  Kind = 3,            // 0 for the player who enters a code, otherwise for its owner
  InvitedPlayers = 4,  // number of players who must have entered the code
  Things = 5           // first of four
};
}
constexpr size_t kThingsPerReward = 4;

// Id of the reward for the player who enters a code.
constexpr int kRewardForCode = 0;

bool isForOwnerOfCode(const Row& reward) { return reward.number(RewardColumn::Kind) != 0; }

// Returns whether the player has earned a reward, but not claimed it yet.
bool isClaimable(const World& world, const Role& role, int rewardId) {
  const Invitations& state = role.state<Invitations>();
  const Table& rewards = world.tables["InviteAward"];
  const bool isClaimed = std::ranges::find(state.claimed, rewardId) != state.claimed.end();
  if (!rewards.has(rewardId) || isClaimed) return false;

  const Row& reward = rewards[rewardId];
  const bool hasEnteredCode = state.inviter != 0;
  const bool hasInvitedEnough = static_cast<int>(state.invited.size()) >= reward.number(RewardColumn::InvitedPlayers);
  return isForOwnerOfCode(reward) ? hasInvitedEnough : hasEnteredCode;
}

void sendClaimableReward(Session& session, int rewardId) { session.send(17, ClaimableReward, Body().i32(rewardId)); }

void sendClaimableRewards(Session& session) {
  for (const Row& reward : session.world.tables["InviteAward"]) {
    const int rewardId = reward.number(RewardColumn::Id);
    if (isClaimable(session.world, *session.role, rewardId)) sendClaimableReward(session, rewardId);
  }
}

void claimReward(Session& session, Reader& request) {
  constexpr int32_t kIsClaimed = 1;
  const int rewardId = request.i32();
  const Row& reward = session.world.tables["InviteAward"][rewardId];
  Transaction transaction(session);
  transaction.require(isClaimable(session.world, *session.role, rewardId), Refusal::NotPossible);
  transaction.addReward(thingsAt(reward, RewardColumn::Things, kThingsPerReward));
  if (!transaction.commit()) return;

  session.role->state<Invitations>().claimed.push_back(rewardId);
  transaction.sendChanges();
  session.send(17, ClaimReward, Body().i32(rewardId).i32(kIsClaimed));
}

// --- Invited players ---

// Returns the record of a player who has entered a code.
Body invitationRecord(const World& world, const Invitation& invitation) {
  constexpr size_t kNameSize = 24;
  const Role* player = world.player(invitation.role);  // null if the role's file is missing
  const std::string name = player ? player->name : "";
  const uint16_t level = player ? player->level : 0;
  const auto time = static_cast<uint32_t>(invitation.time);
  return Body().u32(invitation.role).text(name, kNameSize).u16(level).zeros(4).u32(time);
}

// Sends whether the player has entered a code, and the list of players whom he has invited. If the list is too long for
// one message, sends only its newest entries.
void sendInvitedPlayers(Session& session) {
  constexpr size_t kUnusedSize = 24, kHeadSize = kUnusedSize + 4 + 4, kRecordSize = 38;  // bytes
  constexpr size_t kMaxRecords = (kLongestBody - kHeadSize) / kRecordSize;
  const Invitations& state = session.role->state<Invitations>();
  const bool hasEnteredCode = state.inviter != 0;
  const size_t count = std::min(state.invited.size(), kMaxRecords);

  Body body;
  body.zeros(kUnusedSize).i32(hasEnteredCode).i32(static_cast<int>(count));
  for (const Invitation& invitation : std::span(state.invited).last(count)) {
    body.raw(invitationRecord(session.world, invitation).bytes());
  }
  session.send(17, ListInvitedPlayers, body);
}

void sendLevelLimits(Session& session, Reader&) {
  session.send(17, LevelLimits, Body().i32(kMaxLevelForCode).i32(kMinLevelForInviting));
}

// --- Codes ---

// Stores that a player has entered the code of `owner`. If the owner is in the game, also sends him the new list of
// invited players, and the reward that he may have earned with this player.
void addInvitedPlayer(World& world, Role& owner, uint32_t invitedRoleId) {
  std::vector<Invitation>& invited = owner.state<Invitations>().invited;
  invited.push_back({.role = invitedRoleId, .time = world.now() / 1000});
  Session* session = world.sessionOf(owner.id);
  if (!session) return;

  sendInvitedPlayers(*session);
  for (const Row& reward : world.tables["InviteAward"]) {
    const bool isJustEarned = reward.number(RewardColumn::InvitedPlayers) == static_cast<int>(invited.size());
    if (isForOwnerOfCode(reward) && isJustEarned) sendClaimableReward(*session, reward.number(RewardColumn::Id));
  }
}

void enterCode(Session& session, Reader& request) {
  constexpr int32_t kIsValid = 1;
  World& world = session.world;
  Role& role = *session.role;
  const uint32_t inviterId = request.u32();  // a code is the role id of its owner
  Invitations& state = role.state<Invitations>();
  const bool hasEnteredCode = state.inviter != 0;
  if (hasEnteredCode) return session.refuse(Refusal::NotPossible);
  const bool isOtherPlayer = world.player(inviterId) && inviterId != role.id;
  if (!isOtherPlayer) return session.refuse(Refusal::InviterUnknown);

  // No refusal has a text for this case. But players hardly ever see the text, because clients hide the input above
  // this level.
  if (role.level > kMaxLevelForCode) return session.refuse(Refusal::DoneForToday);

  state.inviter = inviterId;
  session.send(17, EnterCode, Body().i32(kIsValid));
  sendInvitedPlayers(session);
  sendClaimableReward(session, kRewardForCode);

  Role* inviter = world.roles.find(inviterId);  // null for a bot
  if (inviter) addInvitedPlayer(world, *inviter, role.id);
}

const AddArea invitations({
    .requestHandlers = {{17, ListInvitedPlayers, [](Session& session, Reader&) { sendInvitedPlayers(session); }},
                        {17, LevelLimits, sendLevelLimits},
                        {17, EnterCode, enterCode},
                        {17, ClaimReward, claimReward}},
    .onLogin = sendClaimableRewards,
});

}  // namespace
}  // namespace peer
