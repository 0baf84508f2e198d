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

  // The guild's name, id, fund and notice.
  Part<engine::Label> m_pName{this, "m_pName"};
  Part<engine::Label> m_pUId{this, "m_pUId"};
  Part<engine::Label> m_pContribution{this, "m_pContribution"};
  Part<engine::Label> m_pTipsContent{this, "m_pTipsContent"};

  // The guild's level and number of members. A text and a bar show the experience until the next level.
  Part<engine::Label> m_pLevel{this, "m_pLevel"};
  Part<engine::Label> m_pMemberNum{this, "m_pMemberNum"};
  Part<engine::Label> m_pExp{this, "m_pExp"};
  Part<engine::ProgressBar> m_pCurExp{this, "m_pCurExp"};

  // Buttons that have a marker until the player has opened the feature behind them.
  Part<engine::Button> m_pRankBtn{this, "m_pRankBtn"};      // exercise room
  Part<engine::Button> m_pCityBtn{this, "m_pCityBtn"};      // trade
  Part<engine::Button> m_pCaiyaoBtn{this, "m_pCaiyaoBtn"};  // herb trips
};

// Called when the hall has opened. If the player has come to the hall through a daily task, opens the part of the hall
// where this task is done. Data::g_guild.GHEnterFlag contains this part.
void openRequestedHallPart();

}  // namespace Halvorn
