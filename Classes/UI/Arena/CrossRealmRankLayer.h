#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/UI/Arena/ChallengeItemLayer.h"

namespace Halvorn {

// Popup with the best players of the last season. While a season runs, a text says that the ranking will follow at its
// end.
class CCrossRealmRankLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/CrossRealmRank.layout"};
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Layer> m_pCrossRankLayer{this, "m_pCrossRankLayer"};  // placeholder of players_
  engine::Ref<CChallengeListTableView> players_;
  Part<engine::Node> m_pCrossRankDes{this, "m_pCrossRankDes"};  // text in place of the ranking
};

}  // namespace Halvorn
