#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Strip.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

struct _HeartDemonsConfig;
struct _HeartDemonsLine;

// The rush river and the heart demons: chapters of five bosses each. Their numbers go on from one to the other.
struct TrialMode {
  int firstChapter, chapters;
  uint32_t name;
  bool hasPractice;  // leads to the heart methods, which its bosses drop

  static const TrialMode& of(int chapter);
};

// What the map of the chapters and the stages of one have in common; they share their layout.
class HeartDemonsLayer : public CGameLayer {
 protected:
  HeartDemonsLayer();
  void showStage(int chapter, const _HeartDemonsLine& stage);
  void leave();  // for another page, with the map below

  Part<engine::Layer> strip{this, "strip"};
  Part<engine::Label> m_lbDemonName{this, "m_lbDemonName"}, lb_name{this, "lb_name"},
      lb_description{this, "lb_description"}, lb_bossReward{this, "lb_bossReward"},
      lb_battleTimes{this, "lb_battleTimes"}, hint{this, "hint"};
  Part<engine::Sprite> m_pBossHead{this, "m_pBossHead"};
  Part<engine::Button> m_pBattleEnter{this, "m_pBattleEnter"}, m_pBattleSweep{this, "m_pBattleSweep"},
      m_pHeartPractice{this, "m_pHeartPractice"};
};

// All chapters of a mode.
class HeartDemonsChapterLayer : public HeartDemonsLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/HeartDemonsChapterBattle.layout", .tag = 3008};

  HeartDemonsChapterLayer();
  void Initialize(int firstChapter);
  void updateLayer() override;

 private:
  int chapter() const { return first_ + chapters_->chosenIndex(); }
  engine::Ref<engine::Node> makeCell(int index, bool chosen) const;

  int first_ = 1;
  engine::Ref<Strip> chapters_;
};

// The stages of a chapter: those that are beaten can be swept, the next one is to be fought.
class HeartDemonsBattleLayer : public HeartDemonsLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/HeartDemonsChapterBattle.layout"};

  HeartDemonsBattleLayer();
  void Initialize(int chapter);
  void updateLayer() override;

 private:
  const _HeartDemonsLine& stage(int index) const;
  bool isOpen(int index) const;  // by the player's level
  int current() const;           // the next one, from 0; 5 when all are beaten
  // A stage that needs a higher level leads to the one before it.
  int reachable(int index) const { return index > 0 && !isOpen(index) ? index - 1 : index; }
  engine::Ref<engine::Node> makeCell(int index, bool chosen) const;
  void btn_Enter();
  void btn_sweep();

  int chapter_ = 1;
  const _HeartDemonsConfig* row_ = nullptr;
  engine::Ref<Strip> stages_;
};

}  // namespace Halvorn
