#include "Classes/UI/Guild/GHMemberSetLayer.h"

#include <algorithm>

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Guild.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GuildRequests.h"

namespace Halvorn {
namespace {

using GameNet::Request, GameNet::Wait;
using enum Data::GuildMember::Post;

namespace texts {
constexpr uint32_t firstPost = 848, alreadyHasPost = 857, sureToMakeLeader = 858, sureToExpel = 859,
                   noFreeOfficerPost = 865, makeLeaderTitle = 961, expelTitle = 962;
}

// Each button has its *action* as its tag: the number of the member's new post, or kExpel.
constexpr int kExpel = 3;

// Returns null if the player with this id is no longer a member of the guild.
const GameNet::_t_sociaty_player* findMember(uint32_t roleId) {
  for (const Data::GuildMember& member : Data::g_guild.SociatyMemberArray) {
    if (member.player.roleId == roleId) return &member.player;
  }
  return nullptr;
}

// Returns whether the guild can have another officer. The guild's level sets the limit. If the table lacks this level,
// returns true, so that the server decides.
bool hasFreeOfficerPost() {
  const auto* level = tables().unitedBasedata.GetSUnitedBasedataByID(Data::g_united.level);
  const auto postOf = [](const Data::GuildMember& member) { return int{member.player.post}; };
  const auto officers = std::ranges::count(Data::g_guild.SociatyMemberArray, Officer, postOf);
  return !level || officers < level->officers;
}

}  // namespace

CGHMemberSetLayer::CGHMemberSetLayer() { onClick("OnBtn_Set_Click", &CGHMemberSetLayer::OnBtn_Set_Click); }

void CGHMemberSetLayer::Initialize(uint32_t roleId) { roleId_ = roleId; }

void CGHMemberSetLayer::updateLayer() {
  const auto* member = findMember(roleId_);
  if (!member) return removeFromParent();
  name->setText(GameNet::textOf(member->name));
}

void CGHMemberSetLayer::OnBtn_Set_Click(engine::Node* sender) {
  if (isWaitingForReply()) return;
  playClickSound();
  const auto* member = findMember(roleId_);
  if (!member) return;

  const int action = sender->tag();
  const bool isPresentPost = action == member->post;
  if (isPresentPost) {
    const char* postName = GameString(texts::firstPost + member->post);
    return ShowSystemTips(formatText("%s%s", GameString(texts::alreadyHasPost), postName));
  }
  const bool needsConfirmation = action == Leader || action == kExpel;
  if (needsConfirmation) return askForConfirmation(action, GameNet::textOf(member->name));
  if (action == Officer && !hasFreeOfficerPost()) return showTip(texts::noFreeOfficerPost);
  sendAction(action);
}

// Asks the player whether to expel the member, or whether to make him the leader. After a yes, sends the request.
void CGHMemberSetLayer::askForConfirmation(int action, const std::string& memberName) {
  const bool isExpulsion = action == kExpel;
  const uint32_t question = isExpulsion ? texts::sureToExpel : texts::sureToMakeLeader;
  const uint32_t title = isExpulsion ? texts::expelTitle : texts::makeLeaderTitle;
  // `held` keeps this popup alive until the player has answered.
  showConfirmationBox({.text = formatText("%s%s", GameString(question), memberName),
                       .title = GameString(title),
                       .yes = [held = engine::Ref(this), action] { held->sendAction(action); }});
}

// Requests the member's expulsion or his new post, and closes the popup.
void CGHMemberSetLayer::sendAction(int action) {
  // The member may have left the guild while the confirmation box was open.
  if (!findMember(roleId_)) return;

  if (action == kExpel) {
    Request(21, GuildRequest::Expel, 4).U32(roleId_).Send(Wait::SpinnerAtOnce);
  } else {
    const auto newPost = static_cast<uint32_t>(action);
    Request(21, GuildRequest::SetPost, 8).U32(roleId_).U32(newPost).Send(Wait::SpinnerAtOnce);
  }
  removeFromParent();
}

}  // namespace Halvorn
