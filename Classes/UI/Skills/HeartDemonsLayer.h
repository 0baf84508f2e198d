#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Strip.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

// Popups about the *trials*. A trial is a chapter of five bosses, whom the player fights one after the other. There are
// two kinds of trials: chapters 1 to 3 are the venture, and chapters 4 to 7 are the heart demons.
namespace Halvorn {

struct _HeartDemonsConfig;
struct _HeartDemonsLine;

// Base class of the two popups below, which have the same layout: a horizontal list, and the details of a boss.
class HeartDemonsLayer : public CGameLayer {
 protected:
  HeartDemonsLayer();

  // Shows the boss of a stage, and how often the player can still fight in this chapter today.
  void showBoss(int chapter, const _HeartDemonsLine& stage);

  // Closes this popup and the popup with the chapters, which can lie below this one. Call this before another page
  // opens.
  void closeBothPopups();

  Part<engine::Label> m_lbDemonName{this, "m_lbDemonName"};  // title
  Part<engine::Layer> strip{this, "strip"};                  // placeholder of the horizontal list

  // The boss.
  Part<engine::Sprite> m_pBossHead{this, "m_pBossHead"};
  Part<engine::Label> lb_name{this, "lb_name"};
  Part<engine::Label> lb_description{this, "lb_description"};
  Part<engine::Label> lb_bossReward{this, "lb_bossReward"};    // names of the rewards
  Part<engine::Label> lb_battleTimes{this, "lb_battleTimes"};  // attempts left today

  Part<engine::Button> m_pHeartPractice{this, "m_pHeartPractice"};  // opens the heart methods

  // These three are at the same place, and one of them is shown. The hint says that the stage isn't open yet.
  Part<engine::Button> m_pBattleEnter{this, "m_pBattleEnter"};
  Part<engine::Button> m_pBattleSweep{this, "m_pBattleSweep"};
  Part<engine::Label> hint{this, "hint"};

 private:
  void openHeartMethods();
  void centerButtons();
};

// Popup in which the player chooses a chapter of the venture or of the heart demons.
class HeartDemonsChapterLayer : public HeartDemonsLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/HeartDemonsChapterBattle.layout", .tag = 3008};

  HeartDemonsChapterLayer();
  // `firstChapter` is 1 for the venture and 4 for the heart demons.
  void Initialize(int firstChapter);
  void updateLayer() override;

 private:
  int chosenChapter() const { return firstChapter_ + chapters_->chosenIndex(); }
  int firstOpenIndex() const;
  bool requireOpenChapter(int index) const;
  engine::Ref<engine::Node> makeCell(int index, bool isChosen) const;

  int firstChapter_ = 1;
  engine::Ref<Strip> chapters_;
};

// Popup with the five stages of a chapter. The player sweeps the stages that he has won, or fights the next one.
class HeartDemonsBattleLayer : public HeartDemonsLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/HeartDemonsChapterBattle.layout"};

  HeartDemonsBattleLayer();
  void Initialize(int chapter);
  void updateLayer() override;

 private:
  // In these functions, the stages count from 0.
  const _HeartDemonsLine& stage(int index) const;
  bool isLevelReached(int index) const;
  int nextStage() const;
  int choosableStage(int index) const;

  engine::Ref<engine::Node> makeCell(int index, bool isChosen) const;
  void btn_Enter();
  void btn_sweep();

  int chapter_ = 1;
  const _HeartDemonsConfig* row_ = nullptr;
  engine::Ref<Strip> stages_;  // null if the table lacks the chapter
};

}  // namespace Halvorn
