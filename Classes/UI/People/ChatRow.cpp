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

constexpr float kRowMargin = 6;          // left and right of the row's parts
constexpr float kMaxContentWidth = 290;  // width of a bubble's content
constexpr float kSidePadding = 16;       // left and right of a bubble's content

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

void CChatRow::placeParts(float rowWidth) {
  constexpr float kNameHeight = 24, kGap = 10;
  wrapText();
  const engine::Size bubbleBox = bubbleSize();
  const bool hasBubble = !body->text().empty();
  const float rowHeight = kNameHeight + (hasBubble ? bubbleBox.height : 0) + kGap;
  setSize(rowWidth, rowHeight);

  placeName(rowHeight - kNameHeight / 2);
  bubble->setVisible(hasBubble);
  placeBubble(bubbleBox, kGap / 2 + bubbleBox.height / 2);
}

// Returns the x coordinate at this distance from the sender's side of the row. The player's own messages are on the
// right, and those of others on the left.
float CChatRow::xFromSide(float distance) const {
  return message_.isOwn ? size().width - kRowMargin - distance : kRowMargin + distance;
}

// Places the name beside the mark of a special title.
void CChatRow::placeName(float y) {
  constexpr float kGapAfterMark = 4;
  const float markWidth = titleMark->isVisible() ? titleMark->size().width + kGapAfterMark : 0;
  titleMark->setPosition(xFromSide(titleMark->size().width / 2), y);
  shrinkToWidth(name, size().width - 2 * kRowMargin - markWidth);
  name->setAnchor(message_.isOwn ? 1 : 0, 0.5f);
  name->setPosition(xFromSide(markWidth), y);
}

// Places the bubble with its contents, and the help button beside it.
void CChatRow::placeBubble(engine::Size size, float y) {
  constexpr float kVoiceFlagX = kSidePadding + 10;
  constexpr float kGapBeforeButton = 8;
  const engine::Point centre{xFromSide(size.width / 2), y};
  bubble->setBackground(message_.isOwn ? "texture/picture/pic_voice_message_reverse.png"
                                       : "texture/picture/pic_voice_message.png");
  bubble->setSize(size);
  bubble->setPosition(centre);
  body->setPosition(centre);
  m_VoiceFlag->setVisible(message_.kind == ChatMessage::Voice);
  m_VoiceFlag->setFlippedX(message_.isOwn);
  m_VoiceFlag->setPosition(xFromSide(kVoiceFlagX), y);

  help->setVisible(isCallForHelp_);
  help->setPosition(xFromSide(size.width + help->size().width / 2 + kGapBeforeButton), y);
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

// Requests the state of the escort that needs help. The reply opens a popup in which the player can join the escort.
void CChatRow::OnBtn_Assist_Click() {
  if (!requireAnotherEscortAllowed()) return;
  playClickSound();
  const uint32_t escortId = message_.helpTeam;  // 0 if missing
  Logger::LogInfo("OnBtn_Assist_Click() team id = %d", static_cast<int>(escortId));
  if (escortId == 0 || isWaitingForReply()) return;
  GameNet::Request(25, EscortRequest::State, 4).U32(escortId).Send(GameNet::Wait::SpinnerAfterSecond);
}

}  // namespace Halvorn
