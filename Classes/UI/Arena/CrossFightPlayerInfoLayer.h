#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Whom the player meets in the season. Strong opponents stay veiled: only their server is known. The fight follows
// after some seconds, or with a tap.
class CCrossFightPlayerInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/CrossFightPlayerInfo.layout"};
  CCrossFightPlayerInfoLayer();
  void onEnter() override;
  void onExit() override;
  void updateLayer() override;

 private:
  void End();

  Part<engine::Label> m_pPlayerName{this, "m_pPlayerName"}, m_pLevel{this, "m_pLevel"}, m_pWar{this, "m_pWar"},
      m_pWarInfo{this, "m_pWarInfo"}, m_pServerId{this, "m_pServerId"};
  Part<engine::Node> m_pIconNode{this, "m_pIconNode"}, veiled{this, "veiled"};
};

// The fight that the server has announced takes its turn among the battles.
void awaitSeasonDuel();

}  // namespace Halvorn
