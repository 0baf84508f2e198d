#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// The guild's camp: who is on the road, who gathers herbs, and who could go.
class CGHCampLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHCampLayer.layout"};

  CGHCampLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

 private:
  Parts<engine::Node, 4> escorts_{this, "m_nYaBiao"}, escortHeads_{this, "hero"};
  Parts<engine::Label, 4> escortStates_{this, "m_lbHeroStatus"};
  Parts<engine::Node, 3> herbs_{this, "m_nCaiYao"}, herbHeads_{this, "herbHero"};
  Parts<engine::Label, 3> herbStates_{this, "m_lbPartNerCY"};
  Part<engine::Node> noHerbs{this, "noHerbs"};
  Part<engine::Node> m_pSoriteMainHero{this, "m_pSoriteMainHero"};
  Part<engine::Label> m_pUId{this, "m_pUId"};
  Part<engine::Label> m_pContribution{this, "m_pContribution"};
  Part<engine::Label> m_pSpEscortLvNew{this, "m_pSpEscortLvNew"};
  Part<engine::Label> m_lbFullLevel{this, "m_lbFullLevel"};
  Part<engine::Label> m_pTtfContribute{this, "m_pTtfContribute"};
  Part<engine::Button> m_pBtnBuild{this, "m_pBtnBuild"};
  Part<engine::Label> note{this, "note"};
};

}  // namespace Halvorn
