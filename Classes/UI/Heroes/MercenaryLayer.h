#pragma once

#include "Classes/UI/Heroes/PartnerPanel.h"

namespace Halvorn {

// The partners' page. It shows the panel of the partner whom the player has chosen. The player can also send this
// partner into the lineup.
class CMercenaryLayer : public CGameLayer {
 public:
  CMercenaryLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  void OnBtn_Mercenary_Click(int partnerIndex);  // shows the chosen partner
  void OnBtn_Chuzhan_Click();                    // sends the shown partner into the lineup

  engine::Ref<Strip> partners_;
  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};  // placeholder of the strip
  Part<CPartnerPanel> panel{this, "panel"};
  Part<engine::Button> m_pBtnChuzhan{this, "m_pBtnChuzhan"};  // sends the partner into the lineup
};

}  // namespace Halvorn
