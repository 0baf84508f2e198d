#pragma once

#include <array>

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

  Part<engine::Button> m_pBtnHome{this, "m_pBtnHome"};
  Part<engine::Button> m_pBtnStroy{this, "m_pBtnStroy"};
  Part<engine::Button> m_pBtnZhuangbei{this, "m_pBtnZhuangbei"};
  Part<engine::Button> m_pBtnBaoguo{this, "m_pBtnBaoguo"};
  Part<engine::Button> m_pBtnWugong{this, "m_pBtnWugong"};
  Part<engine::Button> m_pBtnHuoban{this, "m_pBtnHuoban"};
  Part<engine::Sprite> m_pHole{this, "m_pHole"};  // behind the chosen tab
  std::array<engine::Ref<engine::Button>, kTabs> tabs_;
};

}  // namespace Halvorn
