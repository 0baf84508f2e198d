#include "Classes/UI/People/GonggaoLayer.h"

#include <algorithm>

#include "Classes/Base/NoticeParser.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/TextBlock.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/OpenBoardEvent.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

enum BoardRequest : uint8_t { EventList = 18 };

namespace texts {
constexpr uint32_t join = 1130, timeLeft = 1131, notice = 1571, events = 1572, noNotice = 1994, isOver = 2186;
}

const _SActivityConfigData* findEventRow(uint16_t eventId) {
  return tables().activityConfigData.GetSActivityConfigDataByID(eventId);
}

// Returns the seconds until the end of an event. Returns 0 or less if the event is over.
int64_t secondsUntilEnd(uint16_t eventId) {
  const auto& events = Data::g_events.ActivityConfigArray;
  const auto event = std::ranges::find(events, eventId, &GameNet::_SActivityConfigInfo::id);
  if (event == events.end()) return 0;

  // `secondsLeft` was correct when the list of events arrived.
  const int64_t arrivalOfList = Data::g_events.Activitysec;
  const int64_t secondsSinceArrival = static_cast<int64_t>(engine::steadyClock()) - arrivalOfList;
  return event->secondsLeft - secondsSinceArrival;
}

}  // namespace

// --- The row of an event ---

CActiveRow::CActiveRow() {
  onClick("OnBtn_Join_Click", [this](engine::Node*) { openBoardEvent(eventId_); });
}

void CActiveRow::show(uint16_t eventId) {
  eventId_ = eventId;
  banner->setPicture(formatText("texture/picture/active_lb_%d.png", findEventRow(eventId)->kind));
  schedule("time", [this](float) { updateTime(); }, {.interval = 1});
  updateTime();
}

void CActiveRow::updateTime() {
  constexpr float kTimeWidth = 250;
  const int64_t seconds = secondsUntilEnd(eventId_);
  const bool isOpen = seconds > 0;
  time->setText(isOpen ? formatText("%s: %s", GameString(texts::timeLeft), formatDuration(seconds)) : "");
  shrinkToWidth(time, kTimeWidth);
  timeGround->setVisible(isOpen);
  joinButton->setEnabled(isOpen);
  joinButton->setTitle(GameString(isOpen ? texts::join : texts::isOver));
}

// --- The announcement board ---

void CGonggaoLayer::onNodeLoaded() {
  eventRows_ = RowList::createAt(m_pContainer, [this](int index) {
    const auto row = createFromLayout<CActiveRow>("layout/ActiveRow.layout");
    row->show(eventIds_[static_cast<size_t>(index)]);
    return row;
  });
}

void CGonggaoLayer::Initialize(Content content) {
  constexpr engine::Color kNoNoticeColor{255, 246, 220};
  const bool isNotice = content == Notice;
  content_ = content;
  m_lbFunTitle->setText(GameString(isNotice ? texts::notice : texts::events));
  eventRows_->setVisible(!isNotice);
  noticeGround->setVisible(isNotice);
  // If the game hides some of its features, it hides the text of the notice, too.
  notice->setVisible(isNotice && Config::showsAllFeatures());
  if (!isNotice) return;

  // The notice may still be downloading. Until it arrives, the board says that there is none, and looks for it again
  // and again.
  showLongText(notice, {Paragraph{.text = GameString(texts::noNotice), .color = kNoNoticeColor, .size = 20}});
  schedule("notice", [this](float) { showNotice(); }, {.interval = 0.2f});
}

void CGonggaoLayer::requestData() {
  if (content_ == Events) GameNet::Request(12, EventList).Send();
}

void CGonggaoLayer::updateLayer() {
  eventIds_.clear();
  for (const GameNet::_SActivityConfigInfo& event : Data::g_events.ActivityConfigArray) {
    if (findEventRow(event.id)) eventIds_.push_back(event.id);
  }

  const bool showsEvents = content_ == Events;
  const bool hasListArrived = Data::g_events.Activitysec > 0;
  empty->setVisible(showsEvents && hasListArrived && eventIds_.empty());
  if (showsEvents) eventRows_->setCount(static_cast<int>(eventIds_.size()));
}

// Shows the notice of the server, unless it hasn't arrived or is shown already.
void CGonggaoLayer::showNotice() {
  const auto& lines = NoticeParser::inst().lines;
  const bool isShownAlready = lines.data() == shownNotice_;
  if (lines.empty() || isShownAlready) return;
  shownNotice_ = lines.data();

  std::vector<Paragraph> paragraphs;
  for (const auto& line : lines) {
    for (const _NoticeItem& piece : line) {
      paragraphs.push_back({.text = piece.text, .color = piece.color, .size = static_cast<float>(piece.size)});
    }
  }
  showLongText(notice, paragraphs);
}

}  // namespace Halvorn
