#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct SChapterBaseData;

// Page with the map of the story. Each chapter is a place on the map. A tap on an open chapter opens its panel. There,
// the player moves the idle battles to this chapter, sweeps its first mission, or fights or sweeps its boss.
class CStoryMainLayer : public CGameLayer {
 public:
  CStoryMainLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  void updateLayer() override;

  // Opens the panel of the newest open chapter. Leaves out chapters without a place on the map.
  void OpenLastChapterInf();

  // Sets whether the player can scroll the map.
  void setScrollEnable(bool on) { m_pScroll->setTouchEnabled(on); }

  // Starts a battle against the boss of the panel's chapter.
  void BossBattle();

 private:
  // The map.
  engine::Node* findPlace(int chapter) const;
  void fillPlace(engine::Node& place, const SChapterBaseData& chapter);
  void updatePlace(engine::Node& place, int chapter) const;
  void scrollToIdleBattles();
  void scrollForGuide();

  // The panel.
  void openPanel(int chapter);
  void closePanel();
  bool isPanelReady() const;
  void showChapter(const SChapterBaseData& chapter);
  void openBattlePage();

  void openMissionSweep(uint16_t missionId);

  void OnBtn_Mission_Click(int chapter);
  void OnBtn_Guaji_Click();
  void OnBtn_Boss_Click();
  void OnBtn_BuyBossTime_Click();
  void OnBtn_Sweep_Click();

  GlobalScreenPointer<CStoryMainLayer> globalPointer_;

  // The map, and the scroll view that contains it.
  Part<engine::ScrollView> m_pScroll{this, "m_pScroll"};
  Part<engine::Layer> m_pWorldLayer{this, "m_pWorldLayer"};
  Part<engine::Sprite> m_pSelectRect{this, "m_pSelectRect"};  // marks the chapter of the idle battles

  // The panel. While it is closed, `panelChapter_` is the chapter that it has shown last.
  int panelChapter_ = 1;
  Part<engine::Layer> m_pStoryLayer{this, "m_pStoryLayer"};
  Part<engine::Label> m_pMissionName{this, "m_pMissionName"};  // name of the chapter
  Part<engine::Sprite> m_pIcon1{this, "m_pIcon1"};             // a monster of the idle battles
  Part<engine::Sprite> m_pIcon2{this, "m_pIcon2"};             // the boss
  Part<engine::Label> m_LbTimes{this, "m_LbTimes"};            // attempts left at bosses
  Part<engine::Label> stamina{this, "stamina"};
};
extern CStoryMainLayer* g_pStoryMainLayer;

}  // namespace Halvorn
