#pragma once

#include "Classes/Base/Guide.h"
#include "Classes/Base/Popups.h"
#include "Classes/Data/PlayerTables.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The mask of the beginner's guide. First the tutor speaks, and any tap goes on. Then a finger points at the step's
// target, and only a tap on the target passes to the screen below.
//
// The mask never locks the player in: it hides itself while the step can't be done. That is the case if another page or
// popup is open, or if several taps on the target had no effect.
class CGrayBackground : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{
      .layout = "layout/GrayBackground.layout", .z = 10002, .parent = PopupPlace::RootScene};

  CGrayBackground();
  void Initialize(const SFreshmanGuide& step) { ModifyInfo(step); }

  // Shows a step in its current phase.
  void ModifyInfo(const SFreshmanGuide& step);

  // Skips the rest of the current sequence of steps. Called when the player has confirmed it.
  static void confirmClose();

  void update(float) override { setVisible(canStepBeDone()); }
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  bool canStepBeDone() const;

  void showSpeech(const SFreshmanGuide& step);
  void showSpeechNodes(bool shown);
  void placeTarget(const SFreshmanGuide& step);
  void placeFinger(const SFreshmanGuide& step);
  void placeSkipButton();

  void cfDelayShow(float);
  void cfArrowFlash(float);
  void askToSkip();

  GlobalScreenPointer<CGrayBackground> globalPointer_;

  // The tutor's speech.
  Part<engine::Sprite> mTutor{this, "mTutor"};
  Part<engine::NineSlice> m9Sprite{this, "m9Sprite"};  // background of the text
  Part<engine::Label> mDescription{this, "mDescription"};
  Part<engine::Label> m_pContinue{this, "m_pContinue"};
  bool isSpeechDelayed_ = false;

  // The button that skips the rest of the sequence.
  Part<engine::Button> mBtnClose{this, "mBtnClose"};
  Part<engine::Label> m_lbBtnName{this, "m_lbBtnName"};

  Part<engine::Sprite> mGray{this, "mGray"};  // shade with a hole in its middle
  engine::Ref<engine::Sprite> target_;        // invisible; taps in its box pass
  engine::Ref<engine::Sprite> finger_;        // its tag is the index of its picture

  // Taps on the target that have passed in the current step, and the page on which the last one did.
  int passedTaps_ = 0;
  int pageOfLastTap_ = 0;
};

// The open mask, or null.
extern CGrayBackground* g_pGrayBackground;

}  // namespace Halvorn
