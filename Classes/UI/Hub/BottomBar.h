#pragma once

#include "Classes/Base/Bars.h"
#include "engine/Button.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The bottom bar, with the tabs of the main pages: the hub, battles, heroes, equipment, skills and items. The tabs for
// equipment and items open the same page, the bag.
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
  enum Tab { Home, Battles, Heroes, Equipment, Skills, Items };
  static constexpr int kTabCount = 6;
  static constexpr int kNoTab = -1;

  // Returns the tab under the finger, or kNoTab.
  int tabAt(const engine::Touch& touch) const;
  void openTab(int tab);
  void updateMarkersOfHeroes();

  // The buttons of the tabs, in the order of Tab. Some names in the layout mislead: "Zhuangbei" means equipment, but
  // this button opens the heroes, and "Huoban" means partners, but this button opens the items.
  Parts<engine::Button, kTabCount> tabButtons_{
      this, {"m_pBtnHome", "m_pBtnStroy", "m_pBtnZhuangbei", "m_pBtnBaoguo", "m_pBtnWugong", "m_pBtnHuoban"}};
  Part<engine::Sprite> m_pHole{this, "m_pHole"};  // light behind the highlighted tab
};

}  // namespace Halvorn
