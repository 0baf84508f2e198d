#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A cell of the calendar: one sign-in, with its number and its reward. A tap on the cell of the next sign-in signs the
// player in.
class CMonthSignDay : public CGameLayer {
 public:
  CMonthSignDay();
  // `signIn` is the number of the sign-in in this month, from 1. Once the player has missed a day, this number is lower
  // than the day of the month.
  void Initialize(int signIn);

 private:
  Part<engine::Label> date{this, "date"};  // number of the sign-in
  Part<engine::Node> reward{this, "reward"};
  Part<engine::Sprite> doubled{this, "doubled"};  // VIP level from which the reward is doubled

  Part<engine::NineSlice> today{this, "today"};  // highlights the sign-in of today
  Part<engine::Node> signedToday{this, "signedToday"};
  Part<engine::Node> cover{this, "cover"};  // over the sign-ins of earlier days
  Part<engine::Button> m_pBtnSign{this, "m_pBtnSign"};

  int signIn_ = 0;
};

// The calendar of the month, a tab of the daily hub. The player can sign in once a day, and gets a reward each time.
class MonthSignLayer : public CGameLayer {
 public:
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int index) const;

  Part<engine::Layer> m_pDays{this, "m_pDays"};  // placeholder of the calendar
  engine::Ref<RowList> rows_;
};

}  // namespace Halvorn
