#include "Classes/UI/Guild/GHMemberSetLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

using GameNet::Request, GameNet::Wait;

using enum Data::GuildMember::Post;
constexpr int Expel = 3;  // the tag of its button; those of the others are posts

namespace texts {
constexpr uint32_t post = 848, alreadyIs = 857, sureToLead = 858, sureToExpel = 859, seatsFull = 865, lead = 961,
                   expel = 962;
}

const GameNet::_t_sociaty_player* findMember(uint32_t role) {
  for (const Data::GuildMember& member : Data::g_guild.SociatyMemberArray) {
    if (member.player.roleId == role) return &member.player;
  }
  return nullptr;
}

bool hasFreeSeat() {
  const _SUnitedBasedata* level = tables().unitedBasedata.GetSUnitedBasedataByID(Data::g_united.level);
  const auto officers = std::ranges::count(Data::g_guild.SociatyMemberArray, Officer,
                                           [](const Data::GuildMember& member) { return int{member.player.post}; });
  return !level || officers < level->officers;
}

}  // namespace

CGHMemberSetLayer::CGHMemberSetLayer() { onClick("OnBtn_Set_Click", &CGHMemberSetLayer::OnBtn_Set_Click); }

void CGHMemberSetLayer::Initialize(uint32_t role) { role_ = role; }

void CGHMemberSetLayer::updateLayer() {
  const auto* member = findMember(role_);
  if (!member) return removeFromParent();  // has left the guild
  name->setText(GameNet::textOf(member->name));
}

void CGHMemberSetLayer::OnBtn_Set_Click(engine::Node* sender) {
  if (isWaitingForReply()) return;
  playClickSound();
  const auto* member = findMember(role_);
  if (!member) return;
  const int action = sender->tag();
  if (action == member->post) {
    return ShowSystemTips(formatText("%s%s", GameString(texts::alreadyIs), GameString(texts::post + member->post)));
  }
  if (action == Leader || action == Expel) {
    const bool isLeader = action == Leader;
    const uint32_t question = isLeader ? texts::sureToLead : texts::sureToExpel;
    return showConfirmationBox({.text = formatText("%s%s", GameString(question), GameNet::textOf(member->name)),
                                .title = GameString(isLeader ? texts::lead : texts::expel),
                                .yes = [held = engine::Ref(this), action] { held->set(action); }});
  }
  if (action == Officer && !hasFreeSeat()) return showTip(texts::seatsFull);
  set(action);
}

void CGHMemberSetLayer::set(int action) {
  if (!findMember(role_)) return;  // has left the guild while the player was asked
  if (action == Expel) {
    Request(21, 6, 4).U32(role_).Send(Wait::SpinnerAtOnce);
  } else {
    Request(21, 10, 8).U32(role_).U32(static_cast<uint32_t>(action)).Send(Wait::SpinnerAtOnce);
  }
  removeFromParent();
}

}  // namespace Halvorn
