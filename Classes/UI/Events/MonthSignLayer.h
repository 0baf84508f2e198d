#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A day of the calendar.
class CMonthSignDay : public CGameLayer {
 public:
  CMonthSignDay();
  void Initialize(int day);  // from 1

 private:
  Part<engine::NineSlice> today{this, "today"};
  Part<engine::Label> date{this, "date"};
  Part<engine::Node> reward{this, "reward"};
  Part<engine::Sprite> doubled{this, "doubled"};
  Part<engine::Node> cover{this, "cover"}, signedToday{this, "signedToday"};
  Part<engine::Button> m_pBtnSign{this, "m_pBtnSign"};
  int day_ = 0;
};

// The calendar of the month: a reward for every day on which the player signs in.
class MonthSignLayer : public CGameLayer {
 public:
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Layer> m_pDays{this, "m_pDays"};
  engine::Ref<RowList> weeks_;
};

}  // namespace Halvorn
