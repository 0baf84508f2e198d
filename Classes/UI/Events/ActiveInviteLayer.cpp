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
#include "Classes/Requests/Activities.h"
#include "Classes/Requests/Login.h"
#include "Classes/UI/Events/ActiveItemLayer.h"
#include "sdk/Platform.h"

namespace Halvorn {
namespace {

using Data::g_events;
using Data::g_player;

namespace texts {
constexpr uint32_t invitation = 548, enterValidCode = 1991;
}

// Returns the number of players who have entered the signed-in player's code. In spite of its name, inviterList
// contains these players, and not those who have invited somebody.
int countInvitedPlayers() { return static_cast<int>(g_events.inviterList.size()); }

// Creates the row of a reward. Returns null if the table lacks the reward.
engine::Ref<engine::Node> makeRewardRow(int rewardId) {
  const SInviteAwardData* reward = tables().inviteAwardData.GetInviteData(rewardId);
  if (!reward) return nullptr;

  // A player gets one reward for entering a code. All other rewards are for inviting a certain number of players.
  constexpr int32_t kForEnteringCode = 0;  // kind of the reward
  const bool isForEnteringCode = reward->kind == kForEnteringCode;
  const int neededPlayers = reward->invited;
  const bool hasEnteredCode = g_events.haveInviter;
  const bool hasInvitedEnough = countInvitedPlayers() >= neededPlayers;
  const bool isReached = isForEnteringCode ? hasEnteredCode : hasInvitedEnough;

  const int countedPlayers = std::min(countInvitedPlayers(), neededPlayers);
  const std::string progress = isForEnteringCode ? "" : formatText("%d/%d", countedPlayers, neededPlayers);

  // The server only sends the ids of the claimable rewards. So if a reward is reached but not claimable, the player has
  // claimed it already.
  const auto& claimableIds = g_events.InviterAwardStatus;
  const bool isClaimable = std::ranges::find(claimableIds, rewardId) != claimableIds.end();
  return makeActivityGoalRow({.title = GameNet::textOf(reward->title),
                              .rewards = reward->rewards,
                              .progress = progress,
                              .note = GameNet::textOf(reward->description),
                              .isClaimed = isReached && !isClaimable,
                              .isClaimable = isClaimable,
                              .claim = [rewardId] { GameNet::claimInvitationReward(rewardId); }});
}

// Returns the invitation code that the text contains, or nothing if the text isn't a number.
std::optional<uint32_t> parseCode(const std::string& text) {
  uint32_t code = 0;
  const char* textEnd = text.data() + text.size();
  const auto [numberEnd, error] = std::from_chars(text.data(), textEnd, code);
  const bool isNumber = error == std::errc() && numberEnd == textEnd;
  return isNumber ? std::optional(code) : std::nullopt;
}

// Returns the name of the game server on which the player is signed in.
std::string serverName() {
  const auto* server = GameNet::selectedServer();
  return server ? GameNet::textOf(server->name) : "";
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
  // The id of a reward is also its position in the table, so the list can pass its indexes as ids.
  rewards_ = RowList::createAt(list, makeRewardRow);
  addScrollArrows(*rewards_);
}

void CActiveInviteLayer::updateLayer() {
  const int lowestLevelForInviting = g_events.inviteHigherLevel;
  const int highestLevelForEnteringCode = g_events.inviteLowerLevel;
  const bool canInvite = g_player.level >= lowestLevelForInviting;
  const bool canEnterCode = !g_events.haveInviter && g_player.level <= highestLevelForEnteringCode;

  m_pBtnShare->setVisible(canInvite);  // the line with the player's own code
  m_pInviteCode->setText(std::to_string(g_player.roleId));
  showInvitedCount();
  m_pInvitedCodeNode->setVisible(canEnterCode);

  arrangeLines();
  rewards_->setCount(tables().inviteAwardData.size());
}

void CActiveInviteLayer::showInvitedCount() {
  // Above this count, the number is red. The reason is unknown.
  constexpr int kHighestNormalCount = 100;
  constexpr engine::Color kRed{255, 0, 0};
  const int invitedPlayers = countInvitedPlayers();
  m_pTtfFriendProcess->setText(std::to_string(invitedPlayers));
  m_pTtfFriendProcess->setColor(invitedPlayers > kHighestNormalCount ? kRed : onPaper::value);
}

// Places the visible lines one below the other, in the middle of their panel.
void CActiveInviteLayer::arrangeLines() {
  constexpr float kPanelMiddle = 568, kLineHeight = 42;  // points
  const engine::Ref<engine::Node> lines[] = {m_pBtnShare, friends, m_pInvitedCodeNode};
  const auto visibleLines = std::ranges::count_if(lines, [](const auto& line) { return line->isVisible(); });

  const float firstToLastLine = kLineHeight * static_cast<float>(visibleLines - 1);
  float y = kPanelMiddle + firstToLastLine / 2;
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
