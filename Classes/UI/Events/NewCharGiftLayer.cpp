#include "Classes/UI/Events/NewCharGiftLayer.h"

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/Crazy7daysLayer.h"

namespace Halvorn {
namespace {

using Data::g_events;

namespace texts {
constexpr uint32_t newPlayerExplanation = 1101, todaysBonus = 1102, dayNumber = 1103, notReached = 1141,
                   vipExplanation = 1195, bonusIsActive = 1201, vipLevelTooLow = 1202, newPlayerTitle = 1577,
                   vipTitle = 1578;
}

// Returns the bonus of one of the first seven days. Returns null if `day` is 0, which means that the seven days are
// over, or if the table lacks the day.
const _SNewCharGiftData* findBonus(int32_t day) {
  return day > 0 ? tables().newCharGiftData.GetSNewCharGiftDataByDays(day) : nullptr;
}

}  // namespace

CNewCharGiftLayer::CNewCharGiftLayer() {
  // This screen is a tab. So a close button in its layout doesn't close it, but leads back to the tab with the gifts.
  onClick("OnBtn_Close_Click", [](engine::Node*) {
    if (auto* popup = findOpenScreen<CCrazy7daysLayer>()) popup->showGifts();
  });
}

void CNewCharGiftLayer::updateLayer() {
  const auto* newPlayerBonus = findBonus(g_events.NewCharDays);
  const auto* vipBonus = findBonus(g_events.OpenVipDays);
  const bool isVipBonusShown = vipBonus && !newPlayerBonus;
  m_pStatus->setVisible(isVipBonusShown);

  if (newPlayerBonus) {
    showWeek(texts::newPlayerTitle, "texture/picture/lb_newCharInfo.png", texts::newPlayerExplanation);
    showDay(*newPlayerBonus);
  } else if (vipBonus) {
    showWeek(texts::vipTitle, "texture/picture/lb_vipGiftInfo.png", texts::vipExplanation);
    showDay(*vipBonus);
    showVipStatus();
  } else {
    // The other labels keep their texts from the layout, which say that the seven days are over.
    m_pLbDays->setText(GameString(texts::notReached));
  }
}

void CNewCharGiftLayer::showWeek(uint32_t titleId, const char* picture, uint32_t explanationId) {
  m_lbTitle->setText(GameString(titleId));
  m_PMainDesc->setPicture(picture);
  m_pDescTop->setText(GameString(explanationId));
}

void CNewCharGiftLayer::showDay(const _SNewCharGiftData& bonus) {
  m_pDescLfBottom->setText(GameString(texts::todaysBonus));
  m_pLbDays->setText(gameText(texts::dayNumber, bonus.days));
  m_pDescRtBottom->setText(bonus.description);
}

void CNewCharGiftLayer::showVipStatus() {
  const int32_t bonusId = g_events.OpenVipBufId;  // 0 if the VIP level is too low
  const bool isActive = bonusId != 0;
  m_pStatus->setText(GameString(isActive ? texts::bonusIsActive : texts::vipLevelTooLow));
  setGreenOrRed(m_pStatus, isActive);
}

}  // namespace Halvorn
