#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Three cards with a random property each, drawn for ingots. A card that is drawn again turns over.
class ReincarnationUpPropertyLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationUpProperty.layout"};

  ReincarnationUpPropertyLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  static constexpr size_t kCards = 3;
  void OnBtn_Get_Property(engine::Node* sender);
  void changeBackTexture(size_t card);
  void turnOver(size_t card, bool wasHeld);

  std::array<int8_t, kCards> shown_{};  // the property of each card, 0 for none
  Part<engine::Label> m_pYuanBao_Cost{this, "m_pYuanBao_Cost"};
  Parts<engine::Button, kCards> m_pBtnProperty{this, "m_pBtnProperty"};
  Parts<engine::Label, kCards> m_Property_Name{this, "m_Property_Name"};
  Parts<engine::Label, kCards> m_Property_Desc{this, "m_Property_Desc"};
  Parts<engine::Sprite, kCards> m_sFont{this, "m_sFont"};
  Parts<engine::Sprite, kCards> m_sBack{this, "m_sBack"};
};

}  // namespace Halvorn
