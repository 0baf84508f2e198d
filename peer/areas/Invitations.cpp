// Invitations. Up to level 60, a player can enter the invitation code of another player, once. Then he can claim a
// reward, and the other player gets rewards as soon as his code was entered often enough. The code is his role id.
#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "peer/Area.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of the requests and messages. The replies have the sub ids of their requests.
enum InvitationMessage : uint8_t {
  ListInvited = 0,
  InviteLevels = 1,
  EnterCode = 2,
  ClaimableReward = 3,
  ClaimReward = 4,
};

// Highest level at which a player can enter a code.
constexpr int kMaxInvitedLevel = 60;
// Level from which clients let a player invite others. The server doesn't check it.
constexpr int kMinInviterLevel = 10;

// A player who has entered the invitation code of another one.
struct Invitation {
  uint32_t role = 0;  // role id
  int64_t time = 0;   // seconds since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Invitation, role, time)
};

// A role's invitations.
struct Invitations {
  static constexpr const char* kName = "invitations";
  uint32_t inviter = 0;             // role id of the player whose code was entered, or 0
  std::vector<Invitation> invited;  // players who have entered this role's code
  std::vector<int> claimed;         // ids of the claimed rewards
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Invitations, inviter, invited, claimed)
};

// --- Rewards ---

// InviteAward: the rewards.
namespace RewardColumn {
enum : size_t {
  Id = 0,
  Kind = 3,     // 0 for the player who enters a code, otherwise for the owner of the code
  Invited = 4,  // required number of invited players
  Things = 5    // four
};
}
constexpr size_t kThingsPerReward = 4;

// Id of the reward for entering a code.
constexpr int kRewardForInvited = 0;

bool isForInviter(const Row& reward) { return reward.number(RewardColumn::Kind) != 0; }

bool canClaim(const World& world, const Role& role, int rewardId) {
  const Invitations& state = role.state<Invitations>();
  const Table& rewards = world.tables["InviteAward"];
  const bool isClaimed = std::ranges::find(state.claimed, rewardId) != state.claimed.end();
  if (!rewards.has(rewardId) || isClaimed) return false;

  const Row& reward = rewards[rewardId];
  if (!isForInviter(reward)) return state.inviter != 0;
  return static_cast<int>(state.invited.size()) >= reward.number(RewardColumn::Invited);
}

void sendClaimableRewards(Session& session) {
  for (const Row& reward : session.world.tables["InviteAward"]) {
    const int rewardId = reward.number(RewardColumn::Id);
    if (canClaim(session.world, *session.role, rewardId)) session.send(17, ClaimableReward, Body().i32(rewardId));
  }
}

void claimReward(Session& session, Reader& request) {
  constexpr int32_t kIsClaimed = 1;
  const int rewardId = request.i32();
  const Row& reward = session.world.tables["InviteAward"][rewardId];
  Transaction transaction(session);
  transaction.require(canClaim(session.world, *session.role, rewardId), Refusal::NotPossible);
  transaction.addReward(thingsAt(reward, RewardColumn::Things, kThingsPerReward));
  if (!transaction.commit()) return;

  session.role->state<Invitations>().claimed.push_back(rewardId);
  transaction.sendChanges();
  session.send(17, ClaimReward, Body().i32(rewardId).i32(kIsClaimed));
}

// --- Invited players ---

// Sends whether the player has entered a code, and the players who have entered his own code. If a message has no room
// for all of them, sends the last ones.
void sendInvitedPlayers(Session& session) {
  constexpr size_t kHeadSize = 32, kRecordSize = 38, kNameSize = 24;
  constexpr size_t kMaxPlayers = (kLongestBody - kHeadSize) / kRecordSize;
  const Invitations& state = session.role->state<Invitations>();
  const std::span sentInvitations = std::span(state.invited).last(std::min(state.invited.size(), kMaxPlayers));
  const bool hasEnteredCode = state.inviter != 0;

  Body body;
  body.zeros(24).i32(hasEnteredCode).i32(static_cast<int>(sentInvitations.size()));
  for (const Invitation& invitation : sentInvitations) {
    const Role* player = session.world.player(invitation.role);
    const std::string name = player ? player->name : "";
    const uint16_t level = player ? player->level : 0;
    body.u32(invitation.role).text(name, kNameSize).u16(level).zeros(4).u32(static_cast<uint32_t>(invitation.time));
  }
  session.send(17, ListInvited, body);
}

void sendLevels(Session& session, Reader&) {
  session.send(17, InviteLevels, Body().i32(kMaxInvitedLevel).i32(kMinInviterLevel));
}

// Adds an invited player to the invitations of his inviter. If the inviter is in the game, also sends him the new list
// and the reward that he has reached with it.
void addInvitedPlayer(World& world, Role& inviter, uint32_t invitedRoleId) {
  std::vector<Invitation>& invited = inviter.state<Invitations>().invited;
  invited.push_back({.role = invitedRoleId, .time = world.now() / 1000});
  Session* session = world.sessionOf(inviter.id);
  if (!session) return;

  sendInvitedPlayers(*session);
  for (const Row& reward : world.tables["InviteAward"]) {
    const bool isReachedNow = reward.number(RewardColumn::Invited) == static_cast<int>(invited.size());
    if (!isForInviter(reward) || !isReachedNow) continue;
    session->send(17, ClaimableReward, Body().i32(reward.number(RewardColumn::Id)));
  }
}

void enterCode(Session& session, Reader& request) {
  constexpr int32_t kIsValid = 1;
  World& world = session.world;
  Role& role = *session.role;
  const uint32_t code = request.u32();
  Invitations& state = role.state<Invitations>();
  if (state.inviter != 0) return session.refuse(Refusal::NotPossible);
  if (!world.player(code) || code == role.id) return session.refuse(Refusal::InviterUnknown);
  if (role.level > kMaxInvitedLevel) return session.refuse(Refusal::DoneForToday);

  state.inviter = code;
  session.send(17, EnterCode, Body().i32(kIsValid));
  sendInvitedPlayers(session);
  session.send(17, ClaimableReward, Body().i32(kRewardForInvited));

  Role* inviter = world.roles.find(code);  // null for a bot
  if (inviter) addInvitedPlayer(world, *inviter, role.id);
}

const AddArea invitations({
    .requestHandlers = {{17, ListInvited, [](Session& session, Reader&) { sendInvitedPlayers(session); }},
                        {17, InviteLevels, sendLevels},
                        {17, EnterCode, enterCode},
                        {17, ClaimReward, claimReward}},
    .onLogin = sendClaimableRewards,
});

}  // namespace
}  // namespace peer
