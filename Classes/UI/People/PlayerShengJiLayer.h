#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

class CPlayerShengJiLayer;
inline CPlayerShengJiLayer* g_pPlayerShengJiLayer = nullptr;

// What new levels have brought. As soon as it can be read, any touch closes it; then the guide goes on, or a new
// feature is shown.
class CPlayerShengJiLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/PlayerShengjiLayer.layout"};

  void onEnter() override;
  void onExit() override;
  void updateLayer() override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  struct Row {
    Part<engine::Label> before, now;
    Part<engine::Sprite> arrow;
  };
  static void show(Row& row, int before, int now);
  void flash();

  GlobalScreenPointer<CPlayerShengJiLayer> globalPointer_{g_pPlayerShengJiLayer, this};
  Row level_{{this, "m_pLastLevel"}, {this, "m_pLevel"}, {this, "m_pGreenArrow3"}};
  Row places_{{this, "m_pLastPermitNum"}, {this, "m_pNowPermitNum"}, {this, "m_pGreenArrow1"}};
  Row stamina_{{this, "m_pLastTiLi"}, {this, "m_pNowTiLi"}, {this, "m_pGreenArrow2"}};
  Part<engine::Node> m_pBgBlack{this, "m_pBgBlack"}, report_{this, "report"}, m_pState{this, "m_pState"};
  Part<engine::Label> m_pOpenLevel{this, "m_pOpenLevel"};
  Part<engine::Sprite> m_pShengJiTitle{this, "m_pShengJiTitle"}, m_pRotateLight{this, "m_pRotateLight"},
      m_pColorLight{this, "m_pColorLight"}, m_pYellowLight{this, "m_pYellowLight"}, flash_{this, "flash"};
  int frame_ = 0;
};

// At the end of a battle that the player has watched. A report that is still open tells of further levels itself.
void reportNewLevel();

// The next function that new levels have opened, if there is one of which the player has not heard: nights bring some,
// and a report of a new level may have gone with a login. It waits while the guide leads him.
void tellNewFunction();

}  // namespace Halvorn
