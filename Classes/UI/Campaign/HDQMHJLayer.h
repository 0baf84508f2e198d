#pragma once

#include "Classes/UI/Campaign/EventPage.h"
#include "engine/Label.h"

namespace Halvorn {

// The dreamland: stage after stage, with three opponents to choose from, until a battle is lost.
class CHDQMHJLayer : public EventPage {
 public:
  CHDQMHJLayer();
  void updateLayer() override;

  void requestData() override;  // unless the player knows what it offers, or stands outside
  void FailedAndReset();        // the run is over

 private:
  bool mayEnter() override;
  void entered() override { requestData(); }
  void showChoice(size_t choice);
  void fight(size_t choice);

  int stage_ = 0;  // whose opponents are shown
  GlobalScreenPointer<CHDQMHJLayer> globalPointer_;
  Part<engine::Label> m_pRuns{this, "m_pRuns"};
  Part<engine::Label> m_pStage{this, "m_pStage"};
  Part<engine::Label> m_pPoints{this, "m_pPoints"};
};
extern CHDQMHJLayer* g_pQMHJLayer;

// Asks what the next stage offers. Behind the last one the run ends, as it does with a lost battle.
bool Send_NET_GS_DREAMLAND_BATTLE_PREVIEW();
void endDreamlandRun();

}  // namespace Halvorn
