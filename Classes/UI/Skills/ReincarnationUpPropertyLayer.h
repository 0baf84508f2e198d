#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Popup in which the player draws random properties for his lead hero, and pays with ingots. The hero has three slots
// for such properties, and each slot has a card. When the player has drawn a property, the card of its slot turns over
// and shows the property.
class ReincarnationUpPropertyLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationUpProperty.layout"};

  ReincarnationUpPropertyLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  static constexpr size_t kCards = 3;

  // `card` is the index of the card, and of the slot.
  void changeBackTexture(size_t card);
  void turnToNewProperty(size_t card, bool hadProperty);
  void OnBtn_Get_Property(engine::Node* sender);

  Part<engine::Label> m_pYuanBao_Cost{this, "m_pYuanBao_Cost"};  // price of the next draw

  // The two sides of each card: the cover, and the picture of the property. The hidden side is scaled to width 0.
  Parts<engine::Sprite, kCards> m_sFont{this, "m_sFont"};  // covers
  Parts<engine::Sprite, kCards> m_sBack{this, "m_sBack"};  // pictures

  // The texts and the button below each card.
  Parts<engine::Label, kCards> m_Property_Name{this, "m_Property_Name"};
  Parts<engine::Label, kCards> m_Property_Desc{this, "m_Property_Desc"};
  Parts<engine::Button, kCards> m_pBtnProperty{this, "m_pBtnProperty"};

  // Id of the property that each card shows, or 0 for a card that shows its cover.
  std::array<int8_t, kCards> shownProperties_{};
};

}  // namespace Halvorn
