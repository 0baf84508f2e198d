#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "engine/Button.h"

namespace Halvorn {

// Who has come furthest in the dreamland, and the reward for that, once.
class DreamlandRankLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/DreamlandRank.layout"};

  DreamlandRankLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  engine::Ref<engine::Node> makeRow(int index);

  Part<engine::Layer> m_pList{this, "m_pList"};
  Part<engine::Button> m_pBtnReward{this, "m_pBtnReward"};
  engine::Ref<RowList> list_;
};

}  // namespace Halvorn
