#include "Classes/UI/Events/NewCharGiftLayer.h"

#include "Classes/Base/OpenScreens.h"
#include "Classes/Base/ScreenTools.h"
#include "Classes/Data/GameDataManager.h"
#include "Classes/GameLogic/State/Events.h"
#include "Classes/UI/Events/Crazy7daysLayer.h"

namespace Halvorn {

// What the screen shows during the whole week.
struct CNewCharGiftLayer::BonusWeek {
  uint32_t title;  // text id
  const char* picture;
  uint32_t explanation;  // text id
};

namespace {

using Data::g_events;

namespace texts {
constexpr uint32_t newPlayerExplanation = 1101, todaysBonus = 1102, dayNumber = 1103, noBonus = 1141,
                   vipExplanation = 1195, bonusIsActive = 1201, vipLevelTooLow = 1202, newPlayerTitle = 1577,
                   vipTitle = 1578;
}

// Returns null if the day has no bonus. After the week, the number of the day is 0.
const _SNewCharGiftData* findBonus(int32_t day) {
  return day > 0 ? tables().newCharGiftData.GetSNewCharGiftDataByDays(day) : nullptr;
}

}  // namespace

CNewCharGiftLayer::CNewCharGiftLayer() {
  // The screen is a tab, so a close button in its layout doesn't close it, but leads back to the tab with the gifts.
  onClick("OnBtn_Close_Click", [](engine::Node*) {
    if (auto* popup = findOpenScreen<CCrazy7daysLayer>()) popup->showGifts();
  });
}

void CNewCharGiftLayer::updateLayer() {
  constexpr BonusWeek kNewPlayerWeek{texts::newPlayerTitle, "texture/picture/lb_newCharInfo.png",
                                     texts::newPlayerExplanation};
  constexpr BonusWeek kVipWeek{texts::vipTitle, "texture/picture/lb_vipGiftInfo.png", texts::vipExplanation};

  // The bonus for new players comes first. All of them get it, so there is no status.
  if (const auto* bonus = findBonus(g_events.NewCharDays)) {
    m_pStatus->setVisible(false);
    showBonus(kNewPlayerWeek, *bonus);
    return;
  }

  const auto* vipBonus = findBonus(g_events.OpenVipDays);
  m_pStatus->setVisible(vipBonus != nullptr);
  if (!vipBonus) return m_pLbDays->setText(GameString(texts::noBonus));
  showBonus(kVipWeek, *vipBonus);

  const bool isActive = g_events.OpenVipBufId != 0;
  m_pStatus->setText(GameString(isActive ? texts::bonusIsActive : texts::vipLevelTooLow));
  setGreenOrRed(m_pStatus, isActive);
}

void CNewCharGiftLayer::showBonus(const BonusWeek& week, const _SNewCharGiftData& bonus) {
  m_lbTitle->setText(GameString(week.title));
  m_PMainDesc->setPicture(week.picture);
  m_pDescTop->setText(GameString(week.explanation));

  m_pDescLfBottom->setText(GameString(texts::todaysBonus));
  m_pLbDays->setText(gameText(texts::dayNumber, bonus.days));
  m_pDescRtBottom->setText(bonus.description);
}

}  // namespace Halvorn
