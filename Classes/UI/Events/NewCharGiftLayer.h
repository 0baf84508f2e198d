#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Data/WelfareTables.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Tab of CCrazy7daysLayer with the bonus of the current day, such as double experience. A player has bonuses in two
// weeks: in his first seven days in the game, and in his first seven days as a VIP. If he is in both weeks, the tab
// shows only the first one.
class CNewCharGiftLayer : public CGameLayer {
 public:
  CNewCharGiftLayer();
  void updateLayer() override;

 private:
  void showWeek(uint32_t titleId, const char* picture, uint32_t explanationId);
  void showDay(const _SNewCharGiftData& bonus);
  void showVipStatus();

  // The week to which the bonus belongs: its title, a picture and an explanation.
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Sprite> m_PMainDesc{this, "m_PMainDesc"};
  Part<engine::Label> m_pDescTop{this, "m_pDescTop"};

  // The current day: the caption "today's bonus", the number of the day, and the bonus.
  Part<engine::Label> m_pDescLfBottom{this, "m_pDescLfBottom"};
  Part<engine::Label> m_pLbDays{this, "m_pLbDays"};
  Part<engine::Label> m_pDescRtBottom{this, "m_pDescRtBottom"};

  // Says whether the player's VIP level is high enough for a bonus of the VIP week.
  Part<engine::Label> m_pStatus{this, "m_pStatus"};
};

}  // namespace Halvorn
