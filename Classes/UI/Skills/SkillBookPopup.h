#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"

namespace Halvorn {

// Base class of the three popups about skill books. In the first one, the player draws books at random. In the second
// one, he fuses several books into a better one. In the third one, he buys books for skill points. All of them have the
// same three tabs (SkillBookTabs.layout), which open the popups.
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
