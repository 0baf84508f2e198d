#include "Classes/UI/Events/MonthSignLayer.h"

#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/Extern/MoreArrows.h"
#include "Classes/Extern/Things.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

using Data::g_events;

constexpr uint32_t kDay = 1103;  // text
constexpr int kPerRow = 3;
constexpr float kRowHeight = 125;

int days() { return tables().monthSignData.size(); }

}  // namespace

CMonthSignDay::CMonthSignDay() {
  onClick("OnBtn_Sign_Click", [this](engine::Node*) {
    if (isWaitingForReply()) return;
    playClickSound();
    GameNet::Request(2, 64, 1).U8(static_cast<uint8_t>(day_)).Send(GameNet::Wait::SpinnerAtOnce);
  });
}

void CMonthSignDay::Initialize(int day) {
  day_ = day;
  date->setText(gameText(kDay, day));
  const bool signable = !g_events.IsSigned && day == g_events.SignDays + 1;
  const bool isSignedToday = g_events.IsSigned && day == g_events.SignDays;
  today->setVisible(signable || isSignedToday);
  signedToday->setVisible(isSignedToday);
  cover->setVisible(day <= g_events.SignDays && !isSignedToday);
  m_pBtnSign->setVisible(signable);

  const _MonthSignReward* row = tables().monthSignData.getMonthSignDataByID(day);
  if (!row) return;
  showReward(reward, Thing::of(row->reward));
  if (row->reward.kind != Thing::Hero && row->doubleVipLevel > 0) {
    doubled->setPicture(formatText("texture/pic/doubleVip%d.png", +row->doubleVipLevel));
  }
}

void MonthSignLayer::onNodeLoaded() {
  weeks_ = RowList::createAt(m_pDays, kRowHeight, [this](int index) {
    const auto row = engine::Node::create();
    for (int place = 0; place < kPerRow; ++place) {
      const int day = index * kPerRow + place + 1;
      if (day > days()) continue;
      const auto cell = createFromLayout<CMonthSignDay>("layout/hd/MonthSignDay.layout");
      cell->Initialize(day);
      cell->setPosition(static_cast<float>(place) * m_pDays->size().width / kPerRow, 0);
      row->addChild(cell);
    }
    return row;
  });
  addScrollArrows(*weeks_);
}

void MonthSignLayer::updateLayer() { weeks_->setCount((days() + kPerRow - 1) / kPerRow); }

}  // namespace Halvorn
