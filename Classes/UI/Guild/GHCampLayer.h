#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup of the guild's trade camp. It shows which heroes are on an escort or a herb trip. A tap on a hero opens his
// escort or trip. The popup also offers an upgrade of the camp.
class CGHCampLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHCampLayer.layout"};

  CGHCampLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void showCamp();
  void showEscorts();
  void showHerbTrips();

  // Id and fund of the guild, and the level of the camp.
  Part<engine::Label> m_pUId{this, "m_pUId"};
  Part<engine::Label> m_pContribution{this, "m_pContribution"};
  Part<engine::Label> m_pSpEscortLvNew{this, "m_pSpEscortLvNew"};

  // One panel for each hero who can be on an escort, with his head and his state.
  Parts<engine::Node, 4> escortPanels_{this, "m_nYaBiao"};
  Parts<engine::Node, 4> escortHeads_{this, "hero"};
  Parts<engine::Label, 4> escortStates_{this, "m_lbHeroStatus"};

  // One panel for each hero who can gather herbs, with his head and his state. A text replaces the panels if there is
  // no such hero.
  Parts<engine::Node, 3> herbPanels_{this, "m_nCaiYao"};
  Parts<engine::Node, 3> herbHeads_{this, "herbHero"};
  Parts<engine::Label, 3> herbStates_{this, "m_lbPartNerCY"};
  Part<engine::Node> noHerbs{this, "noHerbs"};

  // Place for the figure of the lead hero.
  Part<engine::Node> m_pSoriteMainHero{this, "m_pSoriteMainHero"};

  // The camp's upgrade, see CampUpgradeNodes.
  Part<engine::Label> m_lbFullLevel{this, "m_lbFullLevel"};
  Part<engine::Label> m_pTtfContribute{this, "m_pTtfContribute"};
  Part<engine::Button> m_pBtnBuild{this, "m_pBtnBuild"};
  Part<engine::Label> note{this, "note"};
};

}  // namespace Halvorn
