#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup that opens when the world boss has been killed. It shows the name of the player who has killed him, and the
// signed-in player's damage, rank and rewards.
class CBossFinishedLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/BossFinishedLayer.layout", .tag = 1345};

  CBossFinishedLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void cfSuccessTip(float);

  Part<engine::Label> m_pTtfBossName{this, "m_pTtfBossName"};
  Part<engine::Label> m_pTtfKillerName{this, "m_pTtfKillerName"};
  Part<engine::Node> m_pRotateLight{this, "m_pRotateLight"};

  // The signed-in player's results. His rewards are heraldry, which is a currency, and forge points. Together with each
  // forge point, he gets a realm point, which the popup doesn't mention.
  Part<engine::Label> m_pTtfMyDamage{this, "m_pTtfMyDamage"};
  Part<engine::Label> m_pTtfMyRank{this, "m_pTtfMyRank"};
  Part<engine::Label> m_pTtfMyHeraldry{this, "m_pTtfMyHeraldry"};
  Part<engine::Label> m_pTtfMyRealm{this, "m_pTtfMyRealm"};  // forge points
};

}  // namespace Halvorn
