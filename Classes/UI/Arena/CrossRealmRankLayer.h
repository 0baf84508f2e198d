#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Arena/ChallengeItemLayer.h"

namespace Halvorn {

// Who was the best of the season, once it is over. Before that: what there is to win.
class CCrossRealmRankLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/CrossRealmRank.layout"};
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Layer> m_pCrossRankLayer{this, "m_pCrossRankLayer"};
  Part<engine::Node> m_pCrossRankDes{this, "m_pCrossRankDes"};
  engine::Ref<CChallengeListTableView> players_;
};

}  // namespace Halvorn
