#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// Page of the guild hall. It shows the player's guild, and its buttons lead to everything that members can do.
class CGHMainLayer : public CGameLayer {
 public:
  CGHMainLayer();
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void showLevel();
  void showNewFeatures();

  // The guild's name, number, fund and notice.
  Part<engine::Label> m_pName{this, "m_pName"};
  Part<engine::Label> m_pUId{this, "m_pUId"};
  Part<engine::Label> m_pContribution{this, "m_pContribution"};
  Part<engine::Label> m_pTipsContent{this, "m_pTipsContent"};

  // The guild's level, the number of members that it allows, and the experience until the next one.
  Part<engine::Label> m_pLevel{this, "m_pLevel"};
  Part<engine::Label> m_pMemberNum{this, "m_pMemberNum"};
  Part<engine::Label> m_pExp{this, "m_pExp"};
  Part<engine::ProgressBar> m_pCurExp{this, "m_pCurExp"};

  // Buttons of the exercise room, the trade and the herb trips.
  Part<engine::Button> m_pRankBtn{this, "m_pRankBtn"};
  Part<engine::Button> m_pCityBtn{this, "m_pCityBtn"};
  Part<engine::Button> m_pCaiyaoBtn{this, "m_pCaiyaoBtn"};
};

// Opens the part of the hall that the player has requested together with the hall, if any. See
// Data::GuildState::GHEnterFlag.
void openRequestedHallPart();

}  // namespace Halvorn
