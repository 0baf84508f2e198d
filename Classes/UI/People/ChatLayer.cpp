#include "Classes/UI/People/ChatLayer.h"

#include <algorithm>

#include "Classes/Base/Recorder.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Hub/Markers.h"
#include "Classes/UI/Login/RoleNames.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

enum ChatRequest : uint8_t { ReportMessage = 1 };

namespace texts {
constexpr uint32_t forbiddenText = 276, noGuild = 878;
}

// Reports to the game server that the player sends a message to the server's channel, unless this daily task is done.
// The game server can't count the messages itself, because they go through the voice SDK.
void reportForDailyTask() {
  constexpr uint32_t kChatTask = 2;  // tasks are numbered from 1
  constexpr size_t kTaskIndex = kChatTask - 1;
  const auto* task = tables().welfareInfoData.getWelfareDetailInfo(kChatTask);
  if (!task) return;

  const bool isDone = Data::g_events.finishCount[kTaskIndex] >= task->times;
  const bool isClaimed = Data::g_events.isReceiveReward[kTaskIndex] != 0;
  if (!isDone && !isClaimed) GameNet::Request(13, ReportMessage).Send();
}

// Returns whether a player can send the text. He can't send a blank text, or one of those that only the game sends.
bool isPlayerMessage(const std::string& text) {
  const bool isBlank = text.find_first_not_of(' ') == text.npos;
  const bool isOfGame = text == kVipIsHere || text == kEscortNeedsHelp;
  return !isBlank && !isOfGame;
}

}  // namespace

CChatLayer::CChatLayer() {
  onClick("OnBtn_Send_Click", &CChatLayer::OnBtn_Send_Click);
  onClick("OnBtn_WordChat_Click", &CChatLayer::OnBtn_WordChat_Click);
  onClick("OnBtn_TeamChat_Click", &CChatLayer::OnBtn_TeamChat_Click);
}

void CChatLayer::Initialize(ChatChannel* channel) {
  using namespace engine::act;
  // The bar fills again and again. It only shows that a recording is running, and doesn't measure the voice.
  m_VoiceLevel->run(forever(sequence(progressTo(0, 20), progressTo(0.3f, 100))));

  m_pInput->onChange = [this](engine::EditBox& input) { channel_->draft = input.text(); };
  m_pInput->onReturn = [this](engine::EditBox& input) {
    OnBtn_Send_Click();
    input.attach();  // lets the player type again
  };
  scheduleUpdate();
  showChannel(*channel);
}

void CChatLayer::onExit() {
  constexpr bool kDiscard = false;
  g_recorder.end(kDiscard);
  g_recorder.stopPlaying();
  CGameLayer::onExit();
}

// --- Switching channels ---

void CChatLayer::OnBtn_WordChat_Click() {
  playClickSound();
  showChannel(g_worldChat);
}

void CChatLayer::OnBtn_TeamChat_Click() {
  playClickSound();
  const bool hasGuild = Data::g_united.id != 0;
  if (!hasGuild) return showTip(texts::noGuild);
  showChannel(g_guildChat);
}

void CChatLayer::showChannel(ChatChannel& channel) {
  g_recorder.stopPlaying();
  // Ends the input, because the text that the player is typing isn't meant for the other channel.
  m_pInput->detach();
  while (!rows_.empty()) {
    removeFirstRow();
  }

  channel_ = &channel;
  const bool isWorldChat = channel_ == &g_worldChat;
  m_BtnWordChat->setEnabled(!isWorldChat);
  m_BtnTeamChat->setEnabled(isWorldChat);
  updateLayer();
}

void CChatLayer::updateLayer() {
  const bool isGuildChat = channel_ == &g_guildChat;
  const bool hasLeftGuild = isGuildChat && Data::g_united.id == 0;
  if (hasLeftGuild) {
    // The player may be tapping "send" at this moment, to send a text to the guild. This tap must not send an old draft
    // to the whole server, so the draft is deleted.
    g_worldChat.draft.clear();
    return showChannel(g_worldChat);
  }

  m_pInput->setText(channel_->draft);
  setMarker(m_BtnTeamChat, Marker::RedPoint, !isGuildChat && g_guildChat.hasUnreadMessages());

  const bool hasPlaybackEnded = !g_recorder.isPlaying();
  if (hasPlaybackEnded) {
    for (const auto& row : rows_) {
      row->setPlaying(false);
    }
  }
}

// --- The list of messages ---

// Brings the list up to date in each frame. Adds only one row per frame, so that a long history doesn't delay the
// frame.
void CChatLayer::update(float) {
  m_NodeSpeaking->setVisible(g_recorder.isRecording());
  removeOutdatedRows();
  addNextRow();

  // The refresh removes the markers for unread messages from other screens, such as the hub.
  const bool wereMessagesUnread = channel_->markAsRead();
  if (wereMessagesUnread) Game::g_RootScene->updateScreens();
  empty->setVisible(rows_.empty());
}

// Removes the rows of messages that the channel no longer has.
void CChatLayer::removeOutdatedRows() {
  const int firstMessageNumber = channel_->firstMessageNumber();
  while (!rows_.empty() && messageNumberOfFirstRow_ < firstMessageNumber) {
    removeFirstRow();
  }
  if (rows_.empty()) messageNumberOfFirstRow_ = firstMessageNumber;
}

void CChatLayer::removeFirstRow() {
  rows_.front()->removeFromParent();
  rows_.pop_front();
  ++messageNumberOfFirstRow_;
}

// Adds a row for the oldest message that has none, if there is such a message.
void CChatLayer::addNextRow() {
  const auto& messages = channel_->messages();
  const auto indexOfFirstRow = static_cast<size_t>(messageNumberOfFirstRow_ - channel_->firstMessageNumber());
  const size_t nextIndex = indexOfFirstRow + rows_.size();
  if (nextIndex < messages.size()) addRow(messages[nextIndex]);
}

void CChatLayer::addRow(const ChatMessage& message) {
  constexpr float kTolerance = 1;  // points
  const bool isNewestMessageVisible = m_ContentLayer->offset().y >= m_ContentLayer->maxOffset().y - kTolerance;
  const auto row = createFromLayout<CChatRow>("layout/ChatRow.layout");
  row->show(message, *channel_, m_ContentLayer->size().width);
  m_ContentLayer->content()->addChild(row);
  rows_.push_back(row);

  // While the player is reading older messages, only a message of his own scrolls the list.
  const bool shouldScroll = isNewestMessageVisible || message.isOwn;
  placeRows(shouldScroll ? Scroll::ToEnd : Scroll::KeepPlace);
}

// Places the rows below each other after a new row has been added at the end.
void CChatLayer::placeRows(Scroll scroll) {
  float rowsHeight = 0;
  for (const auto& row : rows_) {
    rowsHeight += row->size().height;
  }
  // The new row pushes the other rows up. To keep their place on the screen, the content moves down by the same height.
  const float heightOfNewRow = rows_.back()->size().height;
  const float offsetThatKeepsPlace = m_ContentLayer->offset().y - heightOfNewRow;
  const engine::Size window = m_ContentLayer->size();
  m_ContentLayer->setContentSize({window.width, std::max(rowsHeight, window.height)});

  float y = m_ContentLayer->contentSize().height;
  for (const auto& row : rows_) {
    y -= row->size().height;
    row->setPosition(0, y);
  }
  const float offset = scroll == Scroll::ToEnd ? m_ContentLayer->maxOffset().y : offsetThatKeepsPlace;
  m_ContentLayer->setOffset({0, offset});
}

// --- Sending messages ---

void CChatLayer::OnBtn_Send_Click() {
  // The report is sent even if the text turns out to be blank or forbidden.
  if (channel_ == &g_worldChat) reportForDailyTask();
  playClickSound();

  const std::string& text = channel_->draft;
  if (!isPlayerMessage(text)) return;
  if (isTextForbidden(text)) return showTip(texts::forbiddenText);
  channel_->send(text);
  channel_->draft.clear();
  m_pInput->setText("");
}

bool CChatLayer::onTouchBegan(engine::Touch& touch) {
  if (isInsideTouch(touch, m_BtnVoice)) beginRecording(touch);
  return true;  // popups take every touch
}

// To discard a recording, the player lifts the finger outside the voice button.
void CChatLayer::onTouchEnded(engine::Touch& touch) {
  const bool isOnButton = isInsideTouch(touch, m_BtnVoice);
  endRecording(touch, isOnButton ? Recording::Send : Recording::Discard);
}

void CChatLayer::onTouchCancelled(engine::Touch& touch) { endRecording(touch, Recording::Discard); }

void CChatLayer::beginRecording(engine::Touch& touch) {
  const bool hasBegun = g_recorder.begin(*channel_);
  if (!hasBegun) return;
  recordingFinger_ = engine::Ref(&touch);
  m_BtnVoice->setHighlighted(true);
}

void CChatLayer::endRecording(const engine::Touch& touch, Recording recording) {
  // A player who holds the button for a shorter time has touched it by mistake.
  constexpr float kMinSeconds = 0.3f;
  if (recordingFinger_ != &touch) return;
  recordingFinger_ = nullptr;
  m_BtnVoice->setHighlighted(false);

  if (!g_recorder.isRecording()) return;
  playClickSound();
  const bool isLongEnough = g_recorder.seconds() >= kMinSeconds;
  g_recorder.end(recording == Recording::Send && isLongEnough);
}

}  // namespace Halvorn
