#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

class CPlayerShengJiLayer;
inline CPlayerShengJiLayer* g_pPlayerShengJiLayer = nullptr;

// The report of a new level: a popup that compares the player's level, the slots of his lineup and his stamina with the
// values in the last report. The popup begins with a flash. After the flash, any tap closes the popup. Then the
// beginner's guide continues, or a new function is announced.
class CPlayerShengJiLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/PlayerShengjiLayer.layout"};

  void onEnter() override;
  void onExit() override;
  void updateLayer() override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  // Row that shows a value before and after its change.
  struct ValueRow {
    Part<engine::Label> formerValue;
    Part<engine::Label> newValue;
    Part<engine::Sprite> arrow;  // arrow between the two values
  };
  static void showValues(ValueRow& row, int formerValue, int newValue);

  void startAnimations();
  void showNextFlashFrame();
  void startTitle();
  void showReport();

  GlobalScreenPointer<CPlayerShengJiLayer> globalPointer_{g_pPlayerShengJiLayer, this};

  // The flash, and the title that appears with it.
  Part<engine::Sprite> flash_{this, "flash"};
  int flashFrame_ = 0;  // number of the shown picture, or 0
  Part<engine::Sprite> m_pShengJiTitle{this, "m_pShengJiTitle"};

  // Lights behind the title.
  Part<engine::Sprite> m_pRotateLight{this, "m_pRotateLight"};
  Part<engine::Sprite> m_pColorLight{this, "m_pColorLight"};
  Part<engine::Sprite> m_pYellowLight{this, "m_pYellowLight"};

  // The report, which appears after the flash.
  Part<engine::Node> m_pBgBlack{this, "m_pBgBlack"};  // shade over the page
  Part<engine::Node> report_{this, "report"};
  ValueRow levelRow_{{this, "m_pLastLevel"}, {this, "m_pLevel"}, {this, "m_pGreenArrow3"}};
  ValueRow slotRow_{{this, "m_pLastPermitNum"}, {this, "m_pNowPermitNum"}, {this, "m_pGreenArrow1"}};
  ValueRow staminaRow_{{this, "m_pLastTiLi"}, {this, "m_pNowTiLi"}, {this, "m_pGreenArrow2"}};

  // Sign with the player's new level. It is only shown at the levels 10, 20, 30, 40 and 50.
  Part<engine::Node> m_pState{this, "m_pState"};
  Part<engine::Label> m_pOpenLevel{this, "m_pOpenLevel"};
};

// Opens the report if the player has a new level that wasn't reported yet, and is on the battle page. Call this at the
// end of a battle. Does nothing if a report is open already, because that report always shows the current level.
void reportNewLevel();

}  // namespace Halvorn
