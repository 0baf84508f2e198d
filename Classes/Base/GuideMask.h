#pragma once

#include "Classes/Base/Guide.h"
#include "Classes/Base/Popups.h"
#include "Classes/Data/PlayerTables.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The mask of the beginner's guide. First the tutor speaks, and any tap ends his speech. Then a finger points at the
// step's target, and only a tap on the target passes to the screen below.
//
// The mask must never lock the player in. So while the player can't do the step, the mask is invisible and takes no
// taps:
//
// - if a popup is open and the target is on a page, or the other way round
// - if a tap on the target has led to another page
// - if several taps on the target have had no effect
class CGrayBackground : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{
      .layout = "layout/GrayBackground.layout", .z = 10002, .parent = PopupPlace::RootScene};

  CGrayBackground();
  void Initialize(const SFreshmanGuide& step) { ModifyInfo(step); }

  // Shows the current step in its current phase. `step` is its row of the step table.
  void ModifyInfo(const SFreshmanGuide& step);

  // Ends the current sequence early. Called after the player has confirmed it.
  static void confirmClose();

  void onNodeLoaded() override;
  void update(float) override { setVisible(canStepBeDone()); }
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  bool canStepBeDone() const;

  void placeHole(const SFreshmanGuide& step);
  void showSpeech(const SFreshmanGuide& step);
  void showBossBattleText(const SFreshmanGuide& step);
  void delaySpeech();
  void setSpeechVisible(bool visible);
  void placeTarget(const SFreshmanGuide& step);
  void placeFinger(const SFreshmanGuide& step);
  void placeSkipButton();

  void cfDelayShow(float);
  void cfArrowFlash(float);
  void continueAfterBossBattle();
  void endSpeech();
  void countTapOnTarget();
  void askToSkip();

  GlobalScreenPointer<CGrayBackground> globalPointer_;

  // The tutor's speech.
  Part<engine::Sprite> mTutor{this, "mTutor"};
  Part<engine::NineSlice> m9Sprite{this, "m9Sprite"};  // background of the text
  Part<engine::Label> mDescription{this, "mDescription"};
  Part<engine::Label> m_pContinue{this, "m_pContinue"};
  bool isSpeechDelayed_ = false;

  // The button that ends the sequence early.
  Part<engine::Button> mBtnClose{this, "mBtnClose"};
  Part<engine::Label> m_lbBtnName{this, "m_lbBtnName"};

  Part<engine::Sprite> mGray{this, "mGray"};  // shade with a hole in its middle
  engine::Ref<engine::Sprite> target_;        // invisible; its box is the target
  engine::Ref<engine::Sprite> finger_;
  int fingerPicture_ = 0;  // index in kFingers

  // Number of taps on the target in the current step, and the page that was shown at the last of these taps.
  int targetTaps_ = 0;
  int pageOfLastTap_ = 0;
};

// The open mask, or null.
extern CGrayBackground* g_pGrayBackground;

}  // namespace Halvorn
