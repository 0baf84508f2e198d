#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Progress.h"

namespace Halvorn {

// The guild's hall: what it is and has, and the houses that lead to everything its members do.
class CGHMainLayer : public CGameLayer {
 public:
  CGHMainLayer();
  void onEnter() override;
  void updateLayer() override;
  void requestData() override;

 private:
  Part<engine::Label> m_pLevel{this, "m_pLevel"};
  Part<engine::Label> m_pName{this, "m_pName"};
  Part<engine::Label> m_pUId{this, "m_pUId"};
  Part<engine::Label> m_pMemberNum{this, "m_pMemberNum"};
  Part<engine::Label> m_pExp{this, "m_pExp"};
  Part<engine::ProgressBar> m_pCurExp{this, "m_pCurExp"};
  Part<engine::Label> m_pTipsContent{this, "m_pTipsContent"};
  Part<engine::Label> m_pContribution{this, "m_pContribution"};
  Part<engine::Button> m_pRankBtn{this, "m_pRankBtn"};
  Part<engine::Button> m_pCityBtn{this, "m_pCityBtn"};
  Part<engine::Button> m_pCaiyaoBtn{this, "m_pCaiyaoBtn"};
};

// What another screen has sent the player to the hall for.
void openRequestedHallPart();

}  // namespace Halvorn
