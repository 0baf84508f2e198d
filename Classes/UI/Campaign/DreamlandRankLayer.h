#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"

namespace Halvorn {

// Popup with the ranking of the dreamland: the players who have won the most stages in a run. The player can claim a
// reward for his own best run here.
class DreamlandRankLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/DreamlandRank.layout"};

  DreamlandRankLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);

  engine::Ref<RowList> ranking_;
  Part<engine::Layer> m_pList{this, "m_pList"};  // placeholder of the ranking
  Part<engine::Button> m_pBtnReward{this, "m_pBtnReward"};
};

}  // namespace Halvorn
