#include "Classes/UI/People/ChatLayer.h"

#include <algorithm>

#include "Classes/Base/Recorder.h"
#include "Classes/Base/RootScene.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Hub/Markers.h"
#include "Classes/UI/Login/RoleNames.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t badWord = 276, noGuild = 878, vipIsHere = 1318, tooManyEscorts = 1390, helpEscort = 1404,
                   escortOn = 1421;
}

constexpr engine::Color kVip{190, 92, 0};

// What the escort asks for, and on which road.
std::string helpText(int mapId) {
  const _SBusinessMap* map = tables().businessMapData.GetBusinessMapInfoById(mapId);
  return (map ? gameText(texts::escortOn, map->name) : "") + GameString(texts::helpEscort);
}

}  // namespace

// --- A message ---

CChatRow::CChatRow() {
  onClick("OnBtn_Play_Click", [this](engine::Node*) {
    if (message_.kind == ChatMessage::Voice) setPlaying(g_recorder.play(message_) || playing_);
  });
  onClick("OnBtn_Assist_Click", &CChatRow::OnBtn_Assist_Click);
}

void CChatRow::show(const ChatMessage& message, bool inGuild) {
  constexpr float kEdge = 6, kNameHeight = 24, kPadding = 16, kMostText = 290, kGap = 10;
  message_ = message;
  asksForHelp_ = inGuild && message.text == kEscortNeedsHelp;
  announcesVip_ = !inGuild && message.text == kVipIsHere;
  setPlaying(false);
  showText(message);
  const bool isVoice = message.kind == ChatMessage::Voice, own = message.isOwn;
  body->setBox({0, 0});
  if (body->size().width > kMostText) body->setBox({kMostText, 0});
  engine::Size inside = body->size();
  if (isVoice) inside = {std::min(100 + 4 * message.seconds, kMostText), 24};

  // Everything stands at the edge of who speaks.
  const bool isEmpty = body->text().empty();
  const engine::Size size{inside.width + 2 * kPadding, inside.height + kPadding};
  const float height = kNameHeight + (isEmpty ? 0 : size.height) + kGap;
  const float middle = own ? width_ - kEdge - size.width / 2 : kEdge + size.width / 2;
  const float up = kGap / 2 + size.height / 2;
  const auto atEdge = [&](float distance) { return own ? width_ - kEdge - distance : kEdge + distance; };
  setSize(width_, height);
  titleMark->setPosition(atEdge(titleMark->size().width / 2), height - kNameHeight / 2);
  shrinkToWidth(name, width_ - 2 * kEdge - (titleMark->isVisible() ? titleMark->size().width + 4 : 0));
  name->setAnchor(own ? 1 : 0, 0.5f);
  name->setPosition(atEdge(titleMark->isVisible() ? titleMark->size().width + 4 : 0), height - kNameHeight / 2);
  bubble->setVisible(!isEmpty);
  bubble->setBackground(own ? "texture/picture/pic_voice_message_reverse.png"
                            : "texture/picture/pic_voice_message.png");
  bubble->setPreferredSize(size);
  bubble->setPosition(middle, up);
  body->setPosition(middle, up);
  m_VoiceFlag->setVisible(isVoice);
  m_VoiceFlag->setFlippedX(own);
  m_VoiceFlag->setPosition(atEdge(kPadding + 10), up);
  help->setVisible(asksForHelp_);
  help->setPosition(atEdge(size.width + help->size().width / 2 + 8), up);
}

void CChatRow::showText(const ChatMessage& message) {
  titleMark->setVisible(message.specialTitle == 1);
  name->setColor(message.isOwn ? onPaper::good : onPaper::caption);
  name->setText(formatText("%s(VIP%d)", message.name, message.vipLevel));
  if (message.kind == ChatMessage::Voice) {
    body->setText(formatText("%.1fs", message.seconds));
  } else if (announcesVip_) {
    name->setColor(kVip);
    name->setText(gameText(texts::vipIsHere, message.name, std::to_string(message.vipLevel)));
    body->setText("");
  } else {
    body->setText(asksForHelp_ ? helpText(message.helpMap) : message.text);
  }
}

void CChatRow::setPlaying(bool playing) {
  if (std::exchange(playing_, playing) == playing) return;
  m_VoiceFlag->stopAllActions();
  m_VoiceFlag->setVisible(message_.kind == ChatMessage::Voice);
  if (playing) m_VoiceFlag->run(engine::act::forever(engine::act::blink(1, 2)));
}

void CChatRow::OnBtn_Assist_Click() {
  const auto* allowed = tables().businessVipData.GetBusinessVipData(Data::g_player.vipLevel);
  const size_t teams = allowed ? static_cast<size_t>(allowed->teams) : 0;
  if (Data::g_united.getConvoyTeams().size() >= teams) return showTip(texts::tooManyEscorts);
  playClickSound();
  Logger::LogInfo("OnBtn_Assist_Click() team id = %d", static_cast<int>(message_.helpTeam));
  if (message_.helpTeam && !isWaitingForReply()) {
    GameNet::Request(25, 4, 4).U32(message_.helpTeam).Send(GameNet::Wait::SpinnerAfterSecond);
  }
}

// --- The panel ---

CChatLayer::CChatLayer() {
  onClick("OnBtn_Send_Click", &CChatLayer::OnBtn_Send_Click);
  onClick("OnBtn_WordChat_Click", [this](engine::Node*) {
    playClickSound();
    choose(g_worldChat);
  });
  onClick("OnBtn_TeamChat_Click", [this](engine::Node*) {
    playClickSound();
    if (Data::g_united.id == 0) return showTip(texts::noGuild);
    choose(g_guildChat);
  });
}

void CChatLayer::Initialize(ChatChannel* channel) {
  using namespace engine::act;
  m_VoiceLevel->run(forever(sequence(progressTo(0, 20), progressTo(0.3f, 100))));
  m_pInput->onChange = [this](engine::EditBox& input) { channel_->draft = input.text(); };
  m_pInput->onReturn = [this](engine::EditBox& input) {
    OnBtn_Send_Click();
    input.attach();
  };
  scheduleUpdate();
  choose(*channel);
}

void CChatLayer::onExit() {
  g_recorder.end(false);
  g_recorder.stopPlaying();
  CGameLayer::onExit();
}

void CChatLayer::choose(ChatChannel& channel) {
  g_recorder.stopPlaying();
  m_pInput->detach();  // the rest of a sentence is not for the other channel
  while (!rows_.empty()) {
    dropRow();
  }
  channel_ = &channel;
  const bool isWorld = channel_ == &g_worldChat;
  m_BtnWordChat->setEnabled(!isWorld);
  m_BtnTeamChat->setEnabled(isWorld);
  updateLayer();
}

void CChatLayer::updateLayer() {
  const bool isExpelled = channel_ == &g_guildChat && Data::g_united.id == 0;
  if (isExpelled) {
    g_worldChat.draft.clear();  // who is just sending something to the guild doesn't mean this
    return choose(g_worldChat);
  }
  m_pInput->setText(channel_->draft);
  setMarker(m_BtnTeamChat, Marker::RedPoint, channel_ != &g_guildChat && g_guildChat.hasUnreadMessages());
  if (g_recorder.isPlaying()) return;
  for (const auto& row : rows_) {
    row->setPlaying(false);
  }
}

// One row a frame, so that a long history costs no pause.
void CChatLayer::update(float) {
  m_NodeSpeaking->setVisible(g_recorder.isRecording());
  const int first = channel_->firstMessageNumber();
  while (!rows_.empty() && firstShown_ < first) {
    dropRow();
  }
  if (rows_.empty()) firstShown_ = first;
  const size_t next = static_cast<size_t>(firstShown_ - first) + rows_.size();
  if (next < channel_->messages().size()) addRow(channel_->messages()[next]);
  if (channel_->markAsRead()) Game::g_RootScene->updateScreens();
  empty->setVisible(rows_.empty());
}

void CChatLayer::addRow(const ChatMessage& message) {
  const bool isAtEnd = m_ContentLayer->offset().y >= m_ContentLayer->maxOffset().y - 1;
  const auto row = createFromLayout<CChatRow>("layout/ChatRow.layout");
  row->setWidth(m_ContentLayer->size().width);
  row->show(message, channel_ == &g_guildChat);
  m_ContentLayer->content()->addChild(row);
  rows_.push_back(row);
  placeRows(isAtEnd || message.isOwn);
}

void CChatLayer::dropRow() {
  rows_.front()->removeFromParent();
  rows_.pop_front();
  ++firstShown_;
}

// Whoever reads what was said before is left there.
void CChatLayer::placeRows(bool toEnd) {
  float height = 0;
  for (const auto& row : rows_) {
    height += row->size().height;
  }
  const engine::Size window = m_ContentLayer->size();
  const float below = m_ContentLayer->offset().y - rows_.back()->size().height;
  m_ContentLayer->setContentSize({window.width, std::max(height, window.height)});
  float top = m_ContentLayer->contentSize().height;
  for (const auto& row : rows_) {
    top -= row->size().height;
    row->setPosition(0, top);
  }
  m_ContentLayer->setOffset({0, toEnd ? m_ContentLayer->maxOffset().y : below});
}

// --- What the player says ---

void CChatLayer::OnBtn_Send_Click() {
  constexpr uint32_t kTask = 2;  // of the day: to speak in the world's chat
  const auto* task = tables().welfareInfoData.getWelfareDetailInfo(kTask);
  const auto& events = Data::g_events;
  if (channel_ == &g_worldChat && task && events.finishCount[kTask - 1] < task->times &&
      !events.isReceiveReward[kTask - 1]) {
    GameNet::Request(13, 1).Send();
  }
  playClickSound();
  const std::string& text = channel_->draft;
  if (text.find_first_not_of(' ') == text.npos || text == kVipIsHere || text == kEscortNeedsHelp) return;
  if (g_IsIncludeForbidWords(text)) return showTip(texts::badWord);
  channel_->send(text);
  channel_->draft.clear();
  m_pInput->setText("");
}

bool CChatLayer::onTouchBegan(engine::Touch& touch) {
  if (isInsideTouch(touch, m_BtnVoice) && g_recorder.begin(*channel_)) {
    speaker_ = engine::Ref(&touch);
    m_BtnVoice->setHighlighted(true);
  }
  return true;
}

void CChatLayer::onTouchEnded(engine::Touch& touch) { endRecording(touch, isInsideTouch(touch, m_BtnVoice)); }
void CChatLayer::onTouchCancelled(engine::Touch& touch) { endRecording(touch, false); }

void CChatLayer::endRecording(const engine::Touch& touch, bool send) {
  constexpr float kShortest = 0.3f;  // what is shorter was a slip of the finger
  if (speaker_ != &touch) return;
  speaker_ = nullptr;
  m_BtnVoice->setHighlighted(false);
  if (!g_recorder.isRecording()) return;
  playClickSound();
  g_recorder.end(send && g_recorder.seconds() >= kShortest);
}

}  // namespace Halvorn
