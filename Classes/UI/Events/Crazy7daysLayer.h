#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The first seven days: a gift for each, and the bonus that runs in them.
class CCrazy7daysLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/Crazy7daysLayer.layout", .tag = 3004};

  void onNodeLoaded() override;
  void updateLayer() override;
  void showGifts() { tabs_.tap(0); }

 private:
  engine::Ref<engine::Node> makeRow(int index);
  void claim(int day);

  Part<engine::Label> m_pTtfCurrentDay{this, "m_pTtfCurrentDay"};
  Part<engine::Button> m_pBtnCrazy7{this, "m_pBtnCrazy7"}, m_pBtnNewChar{this, "m_pBtnNewChar"};
  Part<engine::Node> m_pNodeScroll{this, "m_pNodeScroll"}, m_pNodeNewChar{this, "m_pNodeNewChar"};
  Part<engine::Layer> m_pList{this, "m_pList"};
  engine::Ref<RowList> gifts_;
  Tabs tabs_;
};

// The bonus of a new character, or else of somebody who has just become a VIP.
class CNewCharGiftLayer : public CGameLayer {
 public:
  CNewCharGiftLayer();
  void updateLayer() override;

 private:
  Part<engine::Sprite> m_PMainDesc{this, "m_PMainDesc"};
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"}, m_pDescTop{this, "m_pDescTop"};
  Part<engine::Label> m_pDescLfBottom{this, "m_pDescLfBottom"}, m_pLbDays{this, "m_pLbDays"};
  Part<engine::Label> m_pDescRtBottom{this, "m_pDescRtBottom"}, m_pStatus{this, "m_pStatus"};
};

}  // namespace Halvorn
