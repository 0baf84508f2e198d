#pragma once

#include "Classes/UI/Campaign/AdventureTab.h"
#include "engine/Label.h"

namespace Halvorn {

// The dreamland, a tab of the adventure hub. The player fights stage after stage, until a defeat ends the run. At each
// stage, he chooses between three battles, which the server offers.
class CHDQMHJLayer : public AdventureTab {
 public:
  CHDQMHJLayer();
  void updateLayer() override;

  // Requests the offer for the next stage. Does nothing if the client has this offer already, or while the tab shows
  // its entrance.
  void requestData() override;

  // Shows the entrance again. Called when the run has ended.
  void FailedAndReset();

 private:
  bool requireEntry() override;
  void onEntered() override { requestData(); }
  void showBattle(size_t index);
  void startBattle(size_t index);

  GlobalScreenPointer<CHDQMHJLayer> globalPointer_;

  int shownStage_ = 0;  // 0 without an offer
  Part<engine::Label> m_pRuns{this, "m_pRuns"};
  Part<engine::Label> m_pStage{this, "m_pStage"};
  Part<engine::Label> m_pPoints{this, "m_pPoints"};
};
extern CHDQMHJLayer* g_pQMHJLayer;

// Requests the offer for the next stage, and returns whether the request was sent. After the last stage, ends the run
// instead.
bool Send_NET_GS_DREAMLAND_BATTLE_PREVIEW();

// Ends the run after a defeat or after the last stage, and opens a popup with its result.
void endDreamlandRun();

}  // namespace Halvorn
