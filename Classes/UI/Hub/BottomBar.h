#pragma once

#include "Classes/Base/Bars.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The tabs of the main pages: home, battle, heroes, bag, skills, and the partners' bag.
class CMainBottomLayer : public BottomBar {
 public:
  CMainBottomLayer();
  void onNodeLoaded() override;
  void onEnter() override;

  void highlightBtn(int tab) override;
  void UpdateBlinkEfect() override;

  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  static constexpr int kTabs = 6;
  int tabAt(const engine::Touch& touch) const;  // -1 outside all of them
  void open(int tab);

  Parts<engine::Button, kTabs> tabs_{
      this, {"m_pBtnHome", "m_pBtnStroy", "m_pBtnZhuangbei", "m_pBtnBaoguo", "m_pBtnWugong", "m_pBtnHuoban"}};
  Part<engine::Sprite> m_pHole{this, "m_pHole"};  // behind the chosen tab
};

}  // namespace Halvorn
