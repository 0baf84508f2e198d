#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"

namespace Halvorn {

// Base class of the three popups about skill books. The player can draw books at random, fuse several books into a
// better one, or buy books for skill points. Each popup has a tab for each of the three (SkillBookTabs.layout).
class SkillBookPopup : public CGameLayer {
 protected:
  enum Tab { DrawTab, FuseTab, ExchangeTab };

  explicit SkillBookPopup(Tab ownTab);
  void onNodeLoaded() override;

 private:
  void openTab(Tab tab);

  const Tab ownTab_;

  // The buttons of the tabs.
  Part<engine::Button> m_pBtnLottery{this, "m_pBtnLottery"};
  Part<engine::Button> m_pBtnFuse{this, "m_pBtnFuse"};
  Part<engine::Button> m_pBtnExchange{this, "m_pBtnExchange"};
};

}  // namespace Halvorn
