#pragma once

#include "Classes/Extern/Strip.h"
#include "Classes/UI/Campaign/AdventureTab.h"
#include "engine/Label.h"

namespace Halvorn {

struct SHuoDongBaseData;

// The rush river, a tab of the adventure hub. It has several dungeons, which open one after the other as the player's
// level rises. A dungeon is a chain of battles, its stages. In a *run*, the player wins one stage after the other. A
// new run begins with the next day, or with a reset for ingots. The tab shows the next battle and the rewards of the
// chosen dungeon.
class CLDLHLayer : public AdventureTab {
 public:
  CLDLHLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

  // These functions let the player choose the next or the previous dungeon by a swipe.
  bool onTouchBegan(engine::Touch&) override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  engine::Ref<engine::Node> makeCell(int index, bool isChosen) const;
  size_t chosenDungeon() const;
  void showNextBattle();
  void showRewards(const SHuoDongBaseData& dungeon);

  void OnBtn_TiaoZhan_Click();
  void OnBtn_Reset_Click();
  void OnBtn_SaoDang_Click();

  // The list of open dungeons, and its placeholder.
  engine::Ref<Strip> dungeons_;
  Part<engine::Layer> m_pDungeons{this, "m_pDungeons"};

  // The chosen dungeon.
  Part<engine::Label> m_pDescription{this, "m_pDescription"};
  Parts<engine::Node, 4> rewards_{this, "m_pReward"};

  // The next battle in the chosen dungeon: figure and name of the monster, and number and name of the stage.
  Part<engine::Node> m_pEnemy{this, "m_pEnemy"};
  Part<engine::Label> m_pEnemyName{this, "m_pEnemyName"};
  Part<engine::Label> m_pProgress{this, "m_pProgress"};
};

}  // namespace Halvorn
