#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Cell of the calendar in MonthSignLayer: one sign-in, with its number and its reward. A tap on the cell of the next
// sign-in signs the player in.
class CMonthSignDay : public CGameLayer {
 public:
  CMonthSignDay();
  // `signIn` is the number of the sign-in in this month, from 1. It isn't the day of the month, because the player can
  // miss days.
  void Initialize(int signIn);

 private:
  Part<engine::Label> date{this, "date"};  // number of the sign-in
  Part<engine::Node> reward{this, "reward"};
  Part<engine::Sprite> doubled{this, "doubled"};  // VIP level from which the reward is doubled

  Part<engine::NineSlice> today{this, "today"};         // highlights today's sign-in
  Part<engine::Node> signedToday{this, "signedToday"};  // stamp on today's sign-in
  Part<engine::Node> cover{this, "cover"};              // stamp on earlier sign-ins
  Part<engine::Button> m_pBtnSign{this, "m_pBtnSign"};  // covers the cell of the next sign-in

  int signIn_ = 0;
};

// Calendar of the month, a tab of the daily welfare (CDailyWelfareLayer). The player can sign in once a day, and gets a
// reward each time.
class MonthSignLayer : public CGameLayer {
 public:
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  engine::Ref<engine::Node> makeRow(int rowIndex) const;

  Part<engine::Layer> m_pDays{this, "m_pDays"};  // placeholder of rows_
  engine::Ref<RowList> rows_;
};

}  // namespace Halvorn
