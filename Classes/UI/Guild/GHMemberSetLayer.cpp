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
  const _SUnitedBasedata* level =
      CGameDataManager::Instance->unitedBasedata.GetSUnitedBasedataByID(Data::g_united.level);
  const auto officers = std::ranges::count(Data::g_guild.SociatyMemberArray, Officer,
                                           [](const Data::GuildMember& member) { return int{member.player.post}; });
  return !level || officers < level->officers;
}

void sendPost(uint32_t role, int post) {
  Request(21, 10, 8).U32(role).U32(static_cast<uint32_t>(post)).Send(Wait::AtOnce);
}

}  // namespace

CGHMemberSetLayer* g_pGHMemberSetLayer = nullptr;

CGHMemberSetLayer::CGHMemberSetLayer() : open_(g_pGHMemberSetLayer, this) {
  onClick("OnBtn_Set_Click", &CGHMemberSetLayer::OnBtn_Set_Click);
}

void CGHMemberSetLayer::Initialize(uint32_t role) { role_ = role; }

void CGHMemberSetLayer::updateLayer() {
  const auto* member = findMember(role_);
  if (!member) return removeFromParent();  // has left the guild
  name->setText(GameNet::textOf(member->name));
}

void CGHMemberSetLayer::OnBtn_Set_Click(engine::Node* sender) {
  if (busy()) return;
  click();
  const auto* member = findMember(role_);
  if (!member) return;
  action_ = sender->tag();
  if (action_ == member->post) {
    return ShowSystemTips(formatText("%s%s", GameString(texts::alreadyIs), GameString(texts::post + member->post)));
  }
  if (action_ == Leader || action_ == Expel) {
    const bool isLeader = action_ == Leader;
    const uint32_t question = isLeader ? texts::sureToLead : texts::sureToExpel;
    return QuickBuyTips({.action = SetGuildPost,
                         .text = formatText("%s%s", GameString(question), GameNet::textOf(member->name)),
                         .title = GameString(isLeader ? texts::lead : texts::expel)});
  }
  if (action_ == Officer && !hasFreeSeat()) return tip(texts::seatsFull);
  sendPost(role_, action_);
  removeFromParent();
}

void CGHMemberSetLayer::confirmSet() {
  if (action_ == Expel) Request(21, 6, 4).U32(role_).Send(Wait::AtOnce);
  if (action_ == Leader) sendPost(role_, Leader);
  removeFromParent();
}

}  // namespace Halvorn
