#pragma once

#include "Classes/Extern/RowList.h"
#include "Classes/UI/Campaign/AdventureTab.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The hundred-flower valley, a tab of the adventure hub. It has seven gates, and each gate leads to a dungeon. The
// player unlocks a gate when he has won all stages of the gate before it. The tab shows either all gates, or the stages
// of the gate that the player has chosen.
class CHDBaiHuaGuLayer : public AdventureTab {
 public:
  CHDBaiHuaGuLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void updateGate(size_t gate);
  void chooseGate(size_t gate);
  void showGates();
  engine::Ref<engine::Node> makeStageRow(int stage);
  void OnBtn_TiaoZhan_Click(int stage);

  // All gates.
  Part<engine::Node> m_pGates{this, "m_pGates"};

  // The chosen gate: its picture, its name, the number of the next stage, and the list of stages with its placeholder.
  size_t chosenGate_ = 0;
  Part<engine::Node> m_pDetail{this, "m_pDetail"};
  Part<engine::Sprite> m_pGatePicture{this, "m_pGatePicture"};
  Part<engine::Label> m_pGateName{this, "m_pGateName"};
  Part<engine::Label> m_pProgress{this, "m_pProgress"};
  engine::Ref<RowList> stages_;
  Part<engine::Layer> m_pStages{this, "m_pStages"};
};

}  // namespace Halvorn
