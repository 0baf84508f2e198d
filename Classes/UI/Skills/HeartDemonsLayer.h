#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/Strip.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

// Popups about the *trials*. A trial is a chapter of five bosses, whom the player fights one after the other. Each boss
// is a *stage* of the chapter. Chapters 1 to 3 are the *venture*, and chapters 4 to 7 are the *heart demons*. The class
// names say "HeartDemons" for both.
namespace Halvorn {

struct _HeartDemonsConfig;  // a chapter
struct _HeartDemonsLine;    // a stage

// Base class of the popup with the chapters, and of the popup with the stages of a chapter. They share a layout, which
// has a horizontal list and the details of one boss.
class TrialLayer : public CGameLayer {
 protected:
  TrialLayer();

  // Shows the boss of a stage, his rewards, and the number of attempts that the player has left in the chapter today.
  void showStage(int chapter, const _HeartDemonsLine& stage);

  // Closes the popups with the chapters and with the stages. Must be called before a page opens, because the popups
  // would cover the page.
  void closeTrialPopups();

  Part<engine::Label> m_lbDemonName{this, "m_lbDemonName"};  // title of the popup
  Part<engine::Layer> strip{this, "strip"};                  // placeholder of the horizontal list

  // The boss.
  Part<engine::Sprite> m_pBossHead{this, "m_pBossHead"};
  Part<engine::Label> lb_name{this, "lb_name"};
  Part<engine::Label> lb_description{this, "lb_description"};
  Part<engine::Label> lb_bossReward{this, "lb_bossReward"};    // names of the rewards
  Part<engine::Label> lb_battleTimes{this, "lb_battleTimes"};  // attempts left today

  // Opens the heart methods, which are rewards of the heart demons (see HeartMethods.h).
  Part<engine::Button> m_pHeartPractice{this, "m_pHeartPractice"};

  // These three are at the same place, and only one of them is shown.
  Part<engine::Button> m_pBattleEnter{this, "m_pBattleEnter"};  // opens a chapter, or begins a battle
  Part<engine::Button> m_pBattleSweep{this, "m_pBattleSweep"};  // sweeps a stage
  Part<engine::Label> hint{this, "hint"};                       // says that the stage isn't open yet

 private:
  void openHeartMethods();
  void moveButtonsToMiddle();
};

// Popup in which the player chooses a chapter of the venture or of the heart demons.
class HeartDemonsChapterLayer : public TrialLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/HeartDemonsChapterBattle.layout", .tag = 3008};

  HeartDemonsChapterLayer();
  // `firstChapter` is 1 for the venture and 4 for the heart demons.
  void Initialize(int firstChapter);
  void updateLayer() override;

 private:
  // In these functions, `index` is a position in the list of chapters.
  int chapterAt(int index) const { return firstChapter_ + index; }
  int indexOfFirstOpenChapter() const;
  engine::Ref<engine::Node> makeCell(int index, bool isChosen) const;

  int chosenChapter() const { return chapterAt(chapters_->chosenIndex()); }

  int firstChapter_ = 1;
  engine::Ref<Strip> chapters_;
};

// Popup with the five stages of a chapter. The player fights the next stage, or *sweeps* a stage that he has won: he
// gets its rewards again without a battle.
class HeartDemonsBattleLayer : public TrialLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/HeartDemonsChapterBattle.layout"};

  HeartDemonsBattleLayer();
  void Initialize(int chapter);
  void updateLayer() override;

 private:
  // In these functions, `index` is the position of a stage in its chapter, 0 to 4.
  const _HeartDemonsLine& stageAt(int index) const;
  bool hasRequiredLevel(int index) const;
  bool isChoosable(int index) const;
  bool requireChoosableStage(int index);
  engine::Ref<engine::Node> makeCell(int index, bool isChosen) const;

  int nextStageIndex() const;
  void btn_Enter();
  void btn_sweep();

  int chapter_ = 1;

  // Both are null if the table lacks the chapter.
  const _HeartDemonsConfig* chapterRow_ = nullptr;
  engine::Ref<Strip> stages_;
};

}  // namespace Halvorn
