#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

struct SMissionBaseData;

// Popup for the sweep of a mission, which repeats the mission without showing the battles. The player chooses the
// number of battles and starts the sweep. Then the popup shows the remaining time. The player claims the rewards at the
// end, or ends the sweep early.
//
// The popup lies on the story map, so that the player can open other pages while the sweep runs.
class CSaoDangLayer : public CGameLayer {
 public:
  CSaoDangLayer();

  // Shows the running sweep. If no sweep is running, lets the player start a sweep of this mission.
  void Initialize(uint16_t missionId);

  void updateLayer() override;

 private:
  enum class Phase { Choosing, Running, TimeUp };
  Phase phase() const;

  std::string formatBattles() const;
  std::string formatStatus() const;
  const char* buttonTitle() const;

  void onCountChosen(int newCount);
  void setCount(int count);

  void OnBtn_SaoDang_Click();
  void startSweep();
  void onSweepNotStarted();
  void endSweepOrWarn();
  void requestEnd();

  GlobalScreenPointer<CSaoDangLayer> globalPointer_;

  uint16_t missionId_ = 0;
  int count_ = 1;  // battles of the sweep

  // Whether the player has tried to end the running sweep. From then on, the popup has a close button, because he may
  // have to make room in the bag first.
  bool hasTriedToEnd_ = false;

  Part<engine::Label> m_Name{this, "m_Name"};  // name of the mission
  Part<engine::Label> m_Num{this, "m_Num"};    // number of battles
  Part<engine::Button> m_BtnAdd{this, "m_BtnAdd"};
  Part<engine::Button> m_BtnSub{this, "m_BtnSub"};
  Part<engine::Label> m_pTime{this, "m_pTime"};             // price, or remaining time
  Part<engine::Button> m_BtnSaoDang{this, "m_BtnSaoDang"};  // starts and ends the sweep
  Part<engine::Button> m_BtnClose{this, "btnClose"};
};
extern CSaoDangLayer* g_pSaoDangLayer;

}  // namespace Halvorn
