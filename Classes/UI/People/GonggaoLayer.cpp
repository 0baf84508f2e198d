#include "Classes/UI/People/GonggaoLayer.h"

#include "Classes/Base/NoticeParser.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Core/Config.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/TextBlock.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"
#include "Classes/UI/Events/BoardEvent.h"
#include "engine/Device.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t notice = 1571, events = 1572, timeLeft = 1131, noNotice = 1994, join = 1130, over = 2186;
}

const _SActivityConfigData* rowOf(uint16_t event) {
  return tables().activityConfigData.GetSActivityConfigDataByID(event);
}

}  // namespace

// --- An event ---

CActiveRow::CActiveRow() {
  onClick("OnBtn_Join_Click", [this](engine::Node*) { openBoardEvent(id_); });
}

void CActiveRow::show(uint16_t id) {
  id_ = id;
  banner->setPicture(formatText("texture/picture/active_lb_%d.png", rowOf(id)->kind));
  schedule("time", [this](float) { updateTime(); }, {.interval = 1});
  updateTime();
}

void CActiveRow::updateTime() {
  const auto& events = Data::g_events.ActivityConfigArray;
  const auto event = std::ranges::find(events, id_, &GameNet::_SActivityConfigInfo::id);
  const int64_t passed = static_cast<int64_t>(engine::steadyClock()) - Data::g_events.Activitysec;
  const int64_t left = event == events.end() ? 0 : event->secondsLeft - passed;
  time->setText(left > 0 ? formatText("%s: %s", GameString(texts::timeLeft), formatDuration(left)) : "");
  shrinkToWidth(time, 250);
  timeGround->setVisible(left > 0);
  joinButton->setEnabled(left > 0);
  joinButton->setTitle(GameString(left > 0 ? texts::join : texts::over));
}

// --- The board ---

void CGonggaoLayer::onNodeLoaded() {
  events_ = RowList::createAt(m_pContainer, [this](int index) {
    const auto row = createFromLayout<CActiveRow>("layout/ActiveRow.layout");
    row->show(ids_[static_cast<size_t>(index)]);
    return row;
  });
}

void CGonggaoLayer::Initialize(Content content) {
  content_ = content;
  m_lbFunTitle->setText(GameString(content == Notice ? texts::notice : texts::events));
  events_->setVisible(content == Events);
  notice->setVisible(content == Notice && Config::showsAllFeatures());
  noticeGround->setVisible(content == Notice);
  // The notice may still be on its way, or never come.
  if (content == Notice) {
    showLongText(notice, std::vector<Paragraph>{{GameString(texts::noNotice), {255, 246, 220}, 20}});
  }
  if (content == Notice) schedule("notice", [this](float) { showNotice(); }, {.interval = 0.2f});
}

void CGonggaoLayer::requestData() {
  if (content_ == Events) GameNet::Request(12, 18).Send();
}

void CGonggaoLayer::updateLayer() {
  ids_.clear();
  for (const GameNet::_SActivityConfigInfo& event : Data::g_events.ActivityConfigArray) {
    if (rowOf(event.id)) ids_.push_back(event.id);
  }
  const bool isListKnown = Data::g_events.Activitysec > 0;
  empty->setVisible(content_ == Events && isListKnown && ids_.empty());
  if (content_ == Events) events_->setCount(static_cast<int>(ids_.size()));
}

void CGonggaoLayer::showNotice() {
  const auto& lines = NoticeParser::inst().lines;
  if (lines.empty() || std::exchange(shownNotice_, lines.data()) == lines.data()) return;
  std::vector<Paragraph> text;
  for (const auto& line : lines) {
    for (const _NoticeItem& run : line) {
      text.push_back({run.text, run.color, static_cast<float>(run.size)});
    }
  }
  showLongText(notice, text);
}

}  // namespace Halvorn
