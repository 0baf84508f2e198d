// Players name by whom they were invited, and both get something for it. The code is the inviter's role id.
#include <algorithm>
#include <span>

#include "peer/Area.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

constexpr int kLatestLevel = 60;    // to name the inviter
constexpr int kEarliestLevel = 10;  // to invite others

struct Invitation {
  uint32_t role = 0;
  int64_t time = 0;  // seconds since 1970
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Invitation, role, time)
};

struct Invitations {
  static constexpr const char* kName = "invitations";
  uint32_t inviter = 0;
  std::vector<Invitation> invited;
  std::vector<int> claimed;  // rewards
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Invitations, inviter, invited, claimed)
};

namespace AwardColumn {
enum : size_t { Id = 0, Kind = 3, Invited = 4, Rewards = 5 };  // kind 0 is for who was invited
}

bool isOpen(const World& world, const Role& role, int award) {
  const Invitations& own = role.state<Invitations>();
  const Table& awards = world.tables["InviteAward"];
  if (!awards.has(award) || std::ranges::find(own.claimed, award) != own.claimed.end()) return false;
  const Row& row = awards[award];
  return row.number(AwardColumn::Kind) == 0 ? own.inviter != 0
                                            : static_cast<int>(own.invited.size()) >= row.number(AwardColumn::Invited);
}

// The last ones, as many as a message holds.
void sendInvited(Session& session) {
  constexpr size_t kHead = 32, kRecord = 38, kMost = (kLongestBody - kHead) / kRecord;
  const Invitations& own = session.role->state<Invitations>();
  const std::span last = std::span(own.invited).last(std::min(own.invited.size(), kMost));
  Body body;
  body.zeros(24).i32(own.inviter != 0).i32(static_cast<int>(last.size()));
  for (const Invitation& invitation : last) {
    const Role* player = session.world.player(invitation.role);
    body.u32(invitation.role).text(player ? player->name : "", 24).u16(player ? player->level : 0);
    body.zeros(4).u32(static_cast<uint32_t>(invitation.time));
  }
  session.send(17, 0, body);
}

void sendAwards(Session& session) {
  for (const Row& row : session.world.tables["InviteAward"]) {
    if (isOpen(session.world, *session.role, row.number(AwardColumn::Id))) {
      session.send(17, 3, Body().i32(row.number(AwardColumn::Id)));
    }
  }
}

void nameInviter(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint32_t code = request.u32();
  Invitations& own = role.state<Invitations>();
  if (own.inviter != 0) return session.refuse(Refusal::NotPossible);
  if (!world.player(code) || code == role.id) return session.refuse(Refusal::InviterUnknown);
  if (role.level > kLatestLevel) return session.refuse(Refusal::DoneForToday);
  own.inviter = code;
  session.send(17, 2, Body().i32(1));
  sendInvited(session);
  session.send(17, 3, Body().i32(0));

  Role* inviter = world.roles.find(code);
  if (!inviter) return;  // one of those who are made up
  auto& invited = inviter->state<Invitations>().invited;
  invited.push_back({role.id, world.now() / 1000});
  Session* other = world.sessionOf(inviter->id);
  if (!other) return;
  sendInvited(*other);
  for (const Row& row : world.tables["InviteAward"]) {
    if (row.number(AwardColumn::Kind) != 0 && row.number(AwardColumn::Invited) == static_cast<int>(invited.size())) {
      other->send(17, 3, Body().i32(row.number(AwardColumn::Id)));
    }
  }
}

void claim(Session& session, Reader& request) {
  const int award = request.i32();
  const Row& row = session.world.tables["InviteAward"][award];
  Transaction transaction(session);
  transaction.require(isOpen(session.world, *session.role, award), Refusal::NotPossible);
  transaction.addReward(thingsAt(row, AwardColumn::Rewards, 4));
  if (!transaction.commit()) return;
  session.role->state<Invitations>().claimed.push_back(award);
  transaction.sendChanges();
  session.send(17, 4, Body().i32(award).i32(1));
}

const AddArea invitations({
    .requestHandlers =
        {{17, 0, [](Session& session, Reader&) { sendInvited(session); }},
         {17, 1, [](Session& session, Reader&) { session.send(17, 1, Body().i32(kLatestLevel).i32(kEarliestLevel)); }},
         {17, 2, nameInviter},
         {17, 4, claim}},
    .onLogin = sendAwards,
});

}  // namespace
}  // namespace peer
