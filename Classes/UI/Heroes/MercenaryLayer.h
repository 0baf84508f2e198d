#pragma once

#include "Classes/UI/Heroes/PartnerPanel.h"

namespace Halvorn {

// A page for the partners alone, with the way into the lineup.
class CMercenaryLayer : public CGameLayer {
 public:
  CMercenaryLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

 private:
  void OnBtn_Mercenary_Click(int partner);
  void OnBtn_Chuzhan_Click();

  engine::Ref<Strip> partners_;

  Part<engine::Layer> m_pContainerLayer{this, "m_pContainerLayer"};
  Part<CPartnerPanel> panel{this, "panel"};
  Part<engine::Button> m_pBtnChuzhan{this, "m_pBtnChuzhan"};
};

}  // namespace Halvorn
