#pragma once

#include <array>
#include <functional>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"

namespace Halvorn {

// A stage on the way.
class ReincarnationGuanKaCell : public CGameLayer {
 public:
  enum State { Won, Next, Locked };

  ReincarnationGuanKaCell();
  void show(int stage, State state);
  void onChoose(std::function<void()> choose) { choose_ = std::move(choose); }

 private:
  std::function<void()> choose_ = [] {};
  Part<engine::Sprite> m_pBossHead{this, "m_pBossHead"};
  Part<engine::Node> node_not_open{this, "node_not_open"}, m_had_battled_node{this, "m_had_battled_node"},
      next{this, "next"};
  Part<engine::Label> lb_boss_name{this, "lb_boss_name"}, lb_chapter_index{this, "lb_chapter_index"};
};

// Twelve bosses along a river, to be beaten one after the other. Each rebirth leads to a harder one.
class ReincarnationChapterLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationChapterLayer.layout", .tag = 3009};

  ReincarnationChapterLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  // A finger that rests on a property is told what it does.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch& touch) override;
  void buildWay();  // also when another stage is next, perhaps along another river
  // No screen calls this yet. How many properties there are besides the first.
  static int getPropertyNumbersThisChapter();

 private:
  void choose(int stage);
  void OnBtn_Enter_Reset();
  void OnBtn_Enter_Up();

  GlobalScreenPointer<ReincarnationChapterLayer> globalPointer_;
  std::vector<engine::Ref<ReincarnationGuanKaCell>> cells_;
  Part<engine::ScrollView> way{this, "way"};
  Part<engine::Label> m_lbDiffult{this, "m_lbDiffult"}, mTTFGoodsName0{this, "mTTFGoodsName0"},
      mTTFOwner0{this, "mTTFOwner0"};
  Part<engine::Node> m_pTips{this, "m_pTips"};
  Parts<engine::Sprite, 3> m_pProperty{this, "m_pProperty"};
};
extern ReincarnationChapterLayer* g_pReincarnationChapterLayer;

// The next stage: a fight, or for those who have won it before a sweep.
class ReincarnationChapterBattleLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationChapterBattle.layout"};

  ReincarnationChapterBattleLayer();
  void Initialize(int stage);

 private:
  void OnBtn_Menu_Battle();
  void OnBtn_Menu_Sweep();

  int stage_ = 1;
  Part<engine::Sprite> m_pBossHead{this, "m_pBossHead"};
  Part<engine::Label> lb_GKIndex{this, "lb_GKIndex"}, lb_boss_name{this, "lb_boss_name"},
      lb_skill_name{this, "lb_skill_name"}, lb_skill_descp{this, "lb_skill_descp"},
      lb_monster_descp{this, "lb_monster_descp"}, lb_drop_descp{this, "lb_drop_descp"},
      lb_Sweep_Tips{this, "lb_Sweep_Tips"};
  Part<engine::Button> m_pMenu_Battle{this, "m_pMenu_Battle"}, m_pSweep{this, "m_pSweep"};
};

}  // namespace Halvorn
