#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The map of the world. Each chapter is a place on it; a tap on one that is open brings a panel, where the player sends
// the heroes there or challenges the chapter's boss.
class CStoryMainLayer : public CGameLayer {
 public:
  CStoryMainLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

  void OpenLastChapterInf();                // the panel of the newest chapter
  void showStageSweep(uint16_t missionId);  // over the map
  void setScrollEnable(bool on) { m_pScroll->setTouchEnabled(on); }
  void BossBattle();  // against the boss of the shown chapter

 private:
  int chapterCount() const;
  engine::Node* place(int chapter) const;  // on the map; none for a chapter without one
  void choose(int chapter);
  void showPanel(bool shown);
  void fight(bool boss);
  void challengeBoss();
  void sweepBoss();

  void OnBtn_Mission_Click(int chapter);
  void OnBtn_Guaji_Click();
  void OnBtn_Boss_Click();
  void OnBtn_BuyBossTime_Click();
  void OnBtn_Sweep_Click();

  GlobalScreenPointer<CStoryMainLayer> globalPointer_;
  Part<engine::ScrollView> m_pScroll{this, "m_pScroll"};
  Part<engine::Layer> m_pWorldLayer{this, "m_pWorldLayer"};
  Part<engine::Sprite> m_pSelectRect{this, "m_pSelectRect"};
  Part<engine::Layer> m_pStoryLayer{this, "m_pStoryLayer"};
  Part<engine::Label> m_pMissionName{this, "m_pMissionName"};
  Part<engine::Sprite> m_pIcon1{this, "m_pIcon1"};  // somebody who fights there
  Part<engine::Sprite> m_pIcon2{this, "m_pIcon2"};  // the boss
  Part<engine::Label> m_LbTimes{this, "m_LbTimes"};
  Part<engine::Label> stamina{this, "stamina"};
  int selected_ = 1;
};
extern CStoryMainLayer* g_pStoryMainLayer;

}  // namespace Halvorn
