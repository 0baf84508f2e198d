#include "Classes/UI/Events/DayChargeGiftLayer.h"

#include <algorithm>

#include "Classes/Base/ScreenTools.h"
#include "Classes/NetWork/Request.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr uint32_t claimed = 413, claim = 420, over = 1134, tooLittle = 1138, missing = 1140;
}

}  // namespace

CDayChargeGiftLayer::CDayChargeGiftLayer() : CBundleEvent(6) {
  onClick("OnBtn_Buy_Click", &CDayChargeGiftLayer::OnBtn_Buy_Click);
  onClick("OnBtn_Charge_Click", [this](engine::Node*) { leaveForRecharge(); });
}

void CDayChargeGiftLayer::updateLayer() {
  const int32_t state = record().claimed;
  if (state == 0 || state == 1) m_pBtnBuy->setTitle(GameString(state ? texts::claimed : texts::claim));
  if (!row()) return;
  const int64_t target = row()->amount, recharged = std::min<int64_t>(record().progress, target);
  m_pChargeBar->setPercent(target > 0 ? 100 * static_cast<float>(recharged) / static_cast<float>(target) : 100);
  m_pTtfChargeProcess->setText(formatText("%d/%d", recharged, target));
  m_pTtfLeftCharge->setText(gameText(texts::missing, target - recharged));
}

void CDayChargeGiftLayer::OnBtn_Buy_Click() {
  if (!goesOn()) return;
  if (record().claimed > 0) return showTip(texts::claimed);
  if (row() && record().progress < static_cast<uint32_t>(row()->amount)) return showTip(texts::tooLittle);
  if (isOver()) return showTip(texts::over);
  GameNet::Request(12, 20).Send(GameNet::Wait::SpinnerAtOnce);
}

}  // namespace Halvorn
