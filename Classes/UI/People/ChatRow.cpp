#include "Classes/UI/People/ChatRow.h"

#include <algorithm>

#include "Classes/Base/Recorder.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Logger.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/PaperColours.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/United.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Guild/GuildRequests.h"
#include "engine/Actions.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t vipIsHere = 1318, tooManyEscorts = 1390, needsHelp = 1404, mapName = 1421;
}

constexpr float kMaxContentWidth = 290;  // width of a bubble's content
constexpr float kSidePadding = 16;       // left and right of the content

// Returns the sentence that stands for kEscortNeedsHelp.
std::string callForHelp(int mapId) {
  const _SBusinessMap* map = tables().businessMapData.GetBusinessMapInfoById(mapId);
  const std::string mapName = map ? gameText(texts::mapName, map->name) : "";
  return mapName + GameString(texts::needsHelp);
}

// Returns whether the player can join another escort. If not, shows a tip.
bool requireAnotherEscortAllowed() {
  const auto* rules = tables().businessVipData.GetBusinessVipData(Data::g_player.vipLevel);
  const size_t allowedEscorts = rules ? static_cast<size_t>(rules->teams) : 0;
  const bool isAnotherAllowed = Data::g_united.getConvoyTeams().size() < allowedEscorts;
  if (!isAnotherAllowed) showTip(texts::tooManyEscorts);
  return isAnotherAllowed;
}

}  // namespace

CChatRow::CChatRow() {
  onClick("OnBtn_Play_Click", &CChatRow::OnBtn_Play_Click);
  onClick("OnBtn_Assist_Click", &CChatRow::OnBtn_Assist_Click);
}

void CChatRow::show(const ChatMessage& message, const ChatChannel& channel, float width) {
  const bool isInGuild = &channel == &g_guildChat;
  message_ = message;
  isCallForHelp_ = isInGuild && message.text == kEscortNeedsHelp;
  isVipAnnouncement_ = !isInGuild && message.text == kVipIsHere;
  setPlaying(false);
  showTexts();
  placeParts(width);
}

void CChatRow::showTexts() {
  constexpr engine::Color kVipColor{190, 92, 0};
  constexpr int kTitleWithMark = 1;
  titleMark->setVisible(message_.specialTitle == kTitleWithMark);
  name->setColor(message_.isOwn ? onPaper::good : onPaper::caption);
  name->setText(formatText("%s(VIP%d)", message_.name, message_.vipLevel));

  if (message_.kind == ChatMessage::Voice) {
    body->setText(formatText("%.1fs", message_.seconds));
  } else if (isVipAnnouncement_) {
    // The sentence takes the place of the name, and there is no bubble.
    name->setColor(kVipColor);
    name->setText(gameText(texts::vipIsHere, message_.name, std::to_string(message_.vipLevel)));
    body->setText("");
  } else {
    body->setText(isCallForHelp_ ? callForHelp(message_.helpMap) : message_.text);
  }
}

// Wraps the text if it is too wide for one line.
void CChatRow::wrapText() {
  constexpr engine::Size kUnlimited{0, 0};
  body->setBox(kUnlimited);
  const bool isTooWide = body->size().width > kMaxContentWidth;
  if (isTooWide) body->setBox({kMaxContentWidth, 0});
}

// Returns the size that the bubble needs for its text. For a voice message, the width grows with the length of the
// recording.
engine::Size CChatRow::bubbleSize() const {
  constexpr float kTopPadding = 8;  // above and below the content
  constexpr float kMinVoiceWidth = 100, kVoiceWidthPerSecond = 4, kVoiceHeight = 24;
  engine::Size content = body->size();
  if (message_.kind == ChatMessage::Voice) {
    const float voiceWidth = kMinVoiceWidth + kVoiceWidthPerSecond * message_.seconds;
    content = {std::min(voiceWidth, kMaxContentWidth), kVoiceHeight};
  }
  return {content.width + 2 * kSidePadding, content.height + 2 * kTopPadding};
}

// Places everything at the sender's side of the row: on the right for the player's own messages, on the left for those
// of others.
void CChatRow::placeParts(float rowWidth) {
  constexpr float kMargin = 6, kNameHeight = 24, kGap = 10;
  const bool isOwn = message_.isOwn;
  const auto xFromSide = [=](float distance) { return isOwn ? rowWidth - kMargin - distance : kMargin + distance; };

  wrapText();
  const engine::Size size = bubbleSize();
  const bool hasBubble = !body->text().empty();
  const float rowHeight = kNameHeight + (hasBubble ? size.height : 0) + kGap;
  setSize(rowWidth, rowHeight);

  // The name, behind the mark of a special title.
  const float nameY = rowHeight - kNameHeight / 2;
  const float markWidth = titleMark->isVisible() ? titleMark->size().width + 4 : 0;
  titleMark->setPosition(xFromSide(titleMark->size().width / 2), nameY);
  shrinkToWidth(name, rowWidth - 2 * kMargin - markWidth);
  name->setAnchor(isOwn ? 1 : 0, 0.5f);
  name->setPosition(xFromSide(markWidth), nameY);

  // The bubble with its contents.
  const engine::Point bubbleCentre{xFromSide(size.width / 2), kGap / 2 + size.height / 2};
  bubble->setVisible(hasBubble);
  bubble->setBackground(isOwn ? "texture/picture/pic_voice_message_reverse.png"
                              : "texture/picture/pic_voice_message.png");
  bubble->setSize(size);
  bubble->setPosition(bubbleCentre);
  body->setPosition(bubbleCentre);
  m_VoiceFlag->setVisible(message_.kind == ChatMessage::Voice);
  m_VoiceFlag->setFlippedX(isOwn);
  m_VoiceFlag->setPosition(xFromSide(kSidePadding + 10), bubbleCentre.y);

  // The button beside the bubble.
  help->setVisible(isCallForHelp_);
  help->setPosition(xFromSide(size.width + help->size().width / 2 + 8), bubbleCentre.y);
}

void CChatRow::setPlaying(bool isPlaying) {
  if (isPlaying == isPlaying_) return;
  isPlaying_ = isPlaying;
  m_VoiceFlag->stopAllActions();
  m_VoiceFlag->setVisible(message_.kind == ChatMessage::Voice);
  if (isPlaying) m_VoiceFlag->run(engine::act::forever(engine::act::blink(1, 2)));
}

void CChatRow::OnBtn_Play_Click() {
  if (message_.kind != ChatMessage::Voice) return;
  const bool hasStarted = g_recorder.play(message_);
  if (hasStarted) setPlaying(true);
}

void CChatRow::OnBtn_Assist_Click() {
  if (!requireAnotherEscortAllowed()) return;
  playClickSound();
  Logger::LogInfo("OnBtn_Assist_Click() team id = %d", static_cast<int>(message_.helpTeam));
  if (message_.helpTeam == 0 || isWaitingForReply()) return;

  // The reply opens the popup of the escort, in which the player can join it.
  GameNet::Request(25, EscortRequest::State, 4).U32(message_.helpTeam).Send(GameNet::Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn
