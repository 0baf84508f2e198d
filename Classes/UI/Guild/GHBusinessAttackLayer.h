#pragma once

#include <array>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/CircleBy.h"
#include "Classes/UI/Guild/Trade.h"
#include "engine/Button.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Looks for the escort of another guild, and robs it.
class CGHBusinessAttackLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessAttackLayer.layout"};

  CGHBusinessAttackLayer();
  void onExit() override;
  void updateLayer() override;
  void requestData() override;

  void found(uint32_t combatPower);  // who guards it; 0 when there is none

 private:
  enum class Stage { Start, Searching, Found };
  void setStage(Stage stage);
  void OnBtn_Searching_Click();
  void search(int map);
  void OnBtn_Battle_Click();

  Part<engine::Label> m_pLb_LeftCnt{this, "m_pLb_LeftCnt"};
  Part<engine::Node> m_pBtn_Searching{this, "m_pBtn_Searching"};
  Part<engine::Node> start{this, "start"};
  Part<engine::Node> searching{this, "searching"};
  Part<engine::Node> m_pSp_Searching{this, "m_pSp_Searching"};
  Part<engine::Node> m_pLayer_groupInfo{this, "m_pLayer_groupInfo"};
  Part<engine::Sprite> m_pSp_MapIcon{this, "m_pSp_MapIcon"};
  Part<engine::Label> m_pLb_Fight{this, "m_pLb_Fight"};
  Parts<CGHTeamPlace, 5> places_{this, "m_pSp_Actor"};
  engine::Ref<CCircleBy> circle_ = engine::make<CCircleBy>();
  Stage stage_ = Stage::Start;
  uint32_t battleValue_ = 0;
  double foundAt_ = 0;  // by the steady clock
};

}  // namespace Halvorn
