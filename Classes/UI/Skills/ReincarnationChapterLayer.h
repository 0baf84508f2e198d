#pragma once

#include <cstddef>
#include <functional>
#include <utility>
#include <vector>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"

// Popups with the stages of the reincarnation: see Reincarnation.h.
namespace Halvorn {

// A stage on the map of ReincarnationChapterLayer.
class ReincarnationGuanKaCell : public CGameLayer {
 public:
  enum State { Won, Next, Locked };

  ReincarnationGuanKaCell();
  // `number` is the number of the stage within its difficulty, 1 to 12.
  void show(int number, State state);
  // Sets the function that a tap on the stage calls.
  void onChoose(std::function<void()> onChosen) { onChosen_ = std::move(onChosen); }

 private:
  std::function<void()> onChosen_ = [] {};

  Part<engine::Label> lb_chapter_index{this, "lb_chapter_index"};  // number of the stage
  Part<engine::Label> lb_boss_name{this, "lb_boss_name"};
  Part<engine::Sprite> m_pBossHead{this, "m_pBossHead"};

  // One of these nodes lies on the boss's head, depending on the state.
  Part<engine::Node> m_had_battled_node{this, "m_had_battled_node"};  // shown in the state Won
  Part<engine::Node> next{this, "next"};                              // shown in the state Next
  Part<engine::Node> node_not_open{this, "node_not_open"};            // shown in the state Locked
};

// Popup with a map of the twelve stages, and with the properties that the player has drawn for his lead hero. From
// here, the player begins the next stage, draws other properties, resets the stages, or lets his hero be reborn.
class ReincarnationChapterLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationChapterLayer.layout", .tag = 3009};

  ReincarnationChapterLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

  // While a finger is on a drawn property, a box describes it.
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;
  void onTouchCancelled(engine::Touch& touch) override;

  // Creates the map of the present difficulty, and scrolls to the next stage. Called again whenever the next stage or
  // the difficulty has changed.
  void rebuildMap();

  // Returns the slot, 0 to 2, of the last drawn property, or 0 if none has been drawn. Nobody calls this yet.
  static int getPropertyNumbersThisChapter();

 private:
  void addBackground();
  void scrollToNextStage();
  void showStages();
  void showProperties();
  void showPropertyDetails(size_t slot);
  void openStage(int number);
  void OnBtn_Enter_Soul();
  void OnBtn_Enter_Reset();
  void OnBtn_Enter_Up();

  GlobalScreenPointer<ReincarnationChapterLayer> globalPointer_;

  Part<engine::Label> m_lbDiffult{this, "m_lbDiffult"};  // difficulty
  Part<engine::ScrollView> way{this, "way"};             // the map
  std::vector<engine::Ref<ReincarnationGuanKaCell>> stages_;

  // Icons of the drawn properties.
  Parts<engine::Sprite, 3> m_pProperty{this, "m_pProperty"};

  // The box that describes a property.
  Part<engine::Node> m_pTips{this, "m_pTips"};
  Part<engine::Label> mTTFGoodsName0{this, "mTTFGoodsName0"};  // name
  Part<engine::Label> mTTFOwner0{this, "mTTFOwner0"};          // description
};
extern ReincarnationChapterLayer* g_pReincarnationChapterLayer;

// Popup with the next stage, which the player fights. If he has won it before a reset or a rebirth, and has VIP
// level 6, he *sweeps* it instead: he gets the rewards without a battle.
class ReincarnationChapterBattleLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/ReincarnationChapterBattle.layout"};

  ReincarnationChapterBattleLayer();
  // `number` is the number of the stage within its difficulty, 1 to 12.
  void Initialize(int number);

 private:
  void showButtons();
  void OnBtn_Menu_Battle();
  void OnBtn_Menu_Sweep();

  int stageNumber_ = 1;

  Part<engine::Label> lb_GKIndex{this, "lb_GKIndex"};  // number of the stage
  Part<engine::Sprite> m_pBossHead{this, "m_pBossHead"};
  Part<engine::Label> lb_boss_name{this, "lb_boss_name"};
  Part<engine::Label> lb_skill_name{this, "lb_skill_name"};
  Part<engine::Label> lb_skill_descp{this, "lb_skill_descp"};
  Part<engine::Label> lb_monster_descp{this, "lb_monster_descp"};
  Part<engine::Label> lb_drop_descp{this, "lb_drop_descp"};

  // Shown if the player can sweep the stage.
  Part<engine::Button> m_pSweep{this, "m_pSweep"};
  // Shown if the player can't sweep the stage.
  Part<engine::Button> m_pMenu_Battle{this, "m_pMenu_Battle"};
  Part<engine::Label> lb_Sweep_Tips{this, "lb_Sweep_Tips"};  // says who can sweep a stage
};

}  // namespace Halvorn
