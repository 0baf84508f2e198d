#pragma once

#include "Classes/UI/Events/BoardEvent.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup that sells a pack: several things at a reduced price. A player can buy the pack only a few times, and the
// server has a limited stock of it for all players.
//
// The event with the id 1000 has no pack. While it runs, the first purchase of each recharge offer brings three times
// its ingots. The popup then only shows a picture, and its button leads to the recharge screen.
class CActiveGiftLayer : public CBundleEvent {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/Active/ActiveGiftLayer.layout"};

  CActiveGiftLayer();
  void updateLayer() override;

 private:
  void onInitialized() override;
  void showTripleRecharge();
  void OnBtn_Buy_Click();

  bool isTripleRecharge() const;

  // Meanings of the event's fields `progress` and `claimed` for a pack.
  uint32_t purchasesLeft() const { return eventState().progress; }  // remaining purchases of this player
  int32_t stock() const { return eventState().claimed; }            // remaining packs for all players

  uint32_t buyButtonTextId() const;

  // The pack:
  Part<engine::Label> m_pTtfOldPrice{this, "m_pTtfOldPrice"};
  Part<engine::Label> m_pTtfNewPrice{this, "m_pTtfNewPrice"};
  Part<engine::Label> m_pTtfLeftNum{this, "m_pTtfLeftNum"};      // stock
  Part<engine::Label> m_pTtfMyLeftNum{this, "m_pTtfMyLeftNum"};  // purchases left

  // Picture for the event that triples recharges.
  Part<engine::Sprite> m_pGoodsBG{this, "m_pGoodsBG"};

  Part<engine::Button> m_pBtnBuy{this, "m_pBtnBuy"};
};

}  // namespace Halvorn
