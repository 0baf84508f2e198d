#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Extern/Tabs.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup for new players. One tab has a gift for each of the first seven days on which the player signs in. The other
// tab shows the bonus of the current day (CNewCharGiftLayer).
class CCrazy7daysLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/Crazy7daysLayer.layout", .tag = 3004};

  void onNodeLoaded() override;
  void updateLayer() override;

  // Chooses the tab with the gifts, as a tap on its button does.
  void showGifts() { tabs_.tap(GiftsTab); }

 private:
  enum Tab { GiftsTab, BonusTab };

  engine::Ref<engine::Node> makeGiftRow(int index);
  void claimGift(int day);

  Part<engine::Label> m_pTtfCurrentDay{this, "m_pTtfCurrentDay"};

  // The tab with the gifts: its button, the parent of its content, and the placeholder of the list.
  Part<engine::Button> m_pBtnCrazy7{this, "m_pBtnCrazy7"};
  Part<engine::Node> m_pNodeScroll{this, "m_pNodeScroll"};
  Part<engine::Layer> m_pList{this, "m_pList"};
  engine::Ref<RowList> gifts_;

  // The tab with the bonus: its button, and the parent of its content.
  Part<engine::Button> m_pBtnNewChar{this, "m_pBtnNewChar"};
  Part<engine::Node> m_pNodeNewChar{this, "m_pNodeNewChar"};

  Tabs tabs_;
};

}  // namespace Halvorn
