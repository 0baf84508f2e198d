#include "Classes/UI/Events/ActiveInviteLayer.h"

#include <algorithm>
#include <charconv>
#include <optional>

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
#include "sdk/Platform.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;

namespace texts {
constexpr uint32_t invitation = 548, enterValidCode = 1991;
}

int countInvitedPlayers() { return static_cast<int>(g_events.inviterList.size()); }

// Creates the row of a reward. Its id is also its position in the table. Returns null if the table lacks the reward.
engine::Ref<engine::Node> makeRewardRow(int id) {
  const SInviteAwardData* reward = tables().inviteAwardData.GetInviteData(id);
  if (!reward) return nullptr;

  const auto& claimableIds = g_events.InviterAwardStatus;
  const bool isClaimable = std::ranges::find(claimableIds, id) != claimableIds.end();
  ActivityGoal goal{.title = GameNet::textOf(reward->title),
                    .rewards = reward->rewards,
                    .note = GameNet::textOf(reward->description),
                    .isClaimable = isClaimable,
                    .claim = [id] { GameNet::claimInviteAward(id); }};

  constexpr int32_t kForInvitedPlayer = 0;
  if (reward->kind == kForInvitedPlayer) {
    goal.isClaimed = g_events.haveInviter && !isClaimable;
    return makeActivityGoalRow(goal);
  }

  const int invited = std::min(countInvitedPlayers(), reward->invited);
  goal.progress = formatText("%d/%d", invited, reward->invited);
  goal.isClaimed = invited == reward->invited && !isClaimable;
  return makeActivityGoalRow(goal);
}

// Parses an invitation code. Returns nothing if the text isn't a number, or contains anything else.
std::optional<uint32_t> parseCode(const std::string& text) {
  uint32_t code = 0;
  const char* textEnd = text.data() + text.size();
  const auto [numberEnd, error] = std::from_chars(text.data(), textEnd, code);
  const bool isNumber = error == std::errc() && numberEnd == textEnd;
  return isNumber ? std::optional(code) : std::nullopt;
}

std::string serverName() {
  const auto& servers = GameNet::g_gsServerList;
  const auto index = static_cast<size_t>(GameNet::g_ServerIndex);
  return index < servers.size() ? GameNet::textOf(servers[index].name) : "";
}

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
  rewards_ = RowList::createAt(list, makeRewardRow);
  addScrollArrows(*rewards_);
}

void CActiveInviteLayer::updateLayer() {
  const bool canInvite = g_player.level >= g_events.inviteHigherLevel;
  m_pBtnShare->setVisible(canInvite);
  m_pInviteCode->setText(std::to_string(g_player.roleId));

  // Above 100, the number is red. The reason isn't known.
  constexpr int kHighestNormalNumber = 100;
  constexpr engine::Color kRed{255, 0, 0};
  m_pTtfFriendProcess->setText(std::to_string(countInvitedPlayers()));
  m_pTtfFriendProcess->setColor(countInvitedPlayers() > kHighestNormalNumber ? kRed : onPaper::value);

  const bool canEnterCode = !g_events.haveInviter && g_player.level <= g_events.inviteLowerLevel;
  m_pInvitedCodeNode->setVisible(canEnterCode);

  arrangeLines();
  rewards_->setCount(tables().inviteAwardData.size());
}

// Places the visible lines one below the other, in the middle of their background.
void CActiveInviteLayer::arrangeLines() {
  constexpr float kMiddle = 568, kLineHeight = 42;
  const engine::Ref<engine::Node> lines[] = {m_pBtnShare, friends, m_pInvitedCodeNode};
  const auto visibleLines = std::ranges::count_if(lines, [](const auto& line) { return line->isVisible(); });

  float y = kMiddle + kLineHeight * static_cast<float>(visibleLines - 1) / 2;
  for (const auto& line : lines) {
    if (!line->isVisible()) continue;
    line->setY(y);
    y -= kLineHeight;
  }
}

void CActiveInviteLayer::OnBtn_Ok_Click() {
  if (isWaitingForReply()) return;
  playClickSound();
  const std::optional<uint32_t> enteredCode = parseCode(code->text());
  if (!enteredCode) return showTip(texts::enterValidCode);
  GameNet::sendInviterCode(*enteredCode);
}

void CActiveInviteLayer::OnBtn_Share_Click() {
  playClickSound();
  Platform::shareToSns(gameText(texts::invitation, g_player.roleId, serverName()));
}

}  // namespace Halvorn
