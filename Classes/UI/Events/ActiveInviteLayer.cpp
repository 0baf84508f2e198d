#include "Classes/UI/Events/ActiveInviteLayer.h"

#include <algorithm>
#include <charconv>

#include "Classes/Base/Pages.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/GameNet.h"
#include "Classes/Requests/Activities.h"
#include "Classes/UI/Events/ActiveItemLayer.h"
#include "Classes/UI/Events/HaoyouListLayer.h"
#include "sdk/Platform.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;

}  // namespace

CActiveInviteLayer::CActiveInviteLayer() {
  onClick("OnBtn_Ok_Click", &CActiveInviteLayer::OnBtn_Ok_Click);
  onClick("OnBtn_Share_Click", &CActiveInviteLayer::OnBtn_Share_Click);
  onClick("OnBtn_Friend_Click", [](engine::Node*) {
    playClickSound();
    Game::OpenInterface(Page::InvitedPlayers);
  });
}

void CActiveInviteLayer::onNodeLoaded() {
  awards_ = RowList::createAt(list, inviteAward);
  addScrollArrows(*awards_);
}

void CActiveInviteLayer::updateLayer() {
  constexpr size_t kMostInvited = 100;
  constexpr engine::Color kRed{255, 0, 0};
  m_pBtnShare->setVisible(g_player.level >= g_events.inviteHigherLevel);
  m_pInviteCode->setText(std::to_string(g_player.roleId));
  m_pTtfFriendProcess->setText(std::to_string(g_events.inviterList.size()));
  m_pTtfFriendProcess->setColor(g_events.inviterList.size() > kMostInvited ? kRed : onPaper::value);
  m_pInvitedCodeNode->setVisible(!g_events.haveInviter && g_player.level <= g_events.inviteLowerLevel);
  placeLines();
  awards_->setCount(tables().inviteAwardData.size());
}

// Those that are there stand in the middle together.
void CActiveInviteLayer::placeLines() {
  constexpr float kMiddle = 568, kApart = 42;
  const engine::Ref<engine::Node> lines[] = {m_pBtnShare, friends, m_pInvitedCodeNode};
  const auto count = std::ranges::count_if(lines, [](const auto& line) { return line->isVisible(); });
  float y = kMiddle + kApart * static_cast<float>(count - 1) / 2;
  for (const auto& line : lines) {
    if (!line->isVisible()) continue;
    line->setY(y);
    y -= kApart;
  }
}

void CActiveInviteLayer::OnBtn_Ok_Click() {
  constexpr uint32_t kNoCode = 1991;
  if (isWaitingForReply()) return;
  playClickSound();
  const std::string& text = code->text();
  uint32_t number = 0;
  const auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (fault != std::errc() || end != text.data() + text.size()) return showTip(kNoCode);
  GameNet::sendInviterCode(number);
}

void CActiveInviteLayer::OnBtn_Share_Click() {
  constexpr uint32_t kInvitation = 548;
  playClickSound();
  const auto& servers = GameNet::g_gsServerList;
  const auto server = static_cast<size_t>(GameNet::g_ServerIndex);
  const std::string name = server < servers.size() ? GameNet::textOf(servers[server].name) : "";
  Platform::call("shareToSns", gameText(kInvitation, g_player.roleId, name));
}

}  // namespace Halvorn
