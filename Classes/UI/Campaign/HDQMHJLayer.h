#pragma once

#include "Classes/UI/Campaign/AdventureTab.h"
#include "engine/Label.h"

namespace Halvorn {

// The dreamland, a tab of the adventure hub. In a *run*, the player fights stage after stage until his first defeat. At
// each stage, the server offers three battles, and the player chooses one of them.
class CHDQMHJLayer : public AdventureTab {
 public:
  CHDQMHJLayer();
  void updateLayer() override;

  // Requests the offer for the next stage, unless the client has it already. If the player has no runs left today,
  // shows the entrance instead. Does nothing while the tab shows its entrance.
  void requestData() override;

  // Shows the entrance again, because a run has ended. In spite of this function's name, the player may have won all
  // stages.
  void FailedAndReset();

 private:
  bool requireEntry() override;
  void onEntered() override { requestData(); }
  void showBattle(size_t index);
  void startBattle(size_t index);

  GlobalScreenPointer<CHDQMHJLayer> globalPointer_;

  int shownStage_ = 0;                               // stage of the shown offer
  Part<engine::Label> m_pRuns{this, "m_pRuns"};      // runs ended today
  Part<engine::Label> m_pStage{this, "m_pStage"};    // number of the next stage
  Part<engine::Label> m_pPoints{this, "m_pPoints"};  // soul points
};
extern CHDQMHJLayer* g_pQMHJLayer;

// Requests the offer for the next stage, and returns whether the request was sent. After the last stage, ends the run
// instead.
bool Send_NET_GS_DREAMLAND_BATTLE_PREVIEW();

// Ends the run after a defeat or after the last stage, and opens a popup with its result.
void endDreamlandRun();

}  // namespace Halvorn
