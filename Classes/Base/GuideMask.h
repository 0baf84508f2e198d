#pragma once

#include "Classes/Base/Guide.h"
#include "Classes/Base/Popups.h"
#include "Classes/Data/PlayerTables.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The mask of the beginner's guide. First the tutor speaks, and any tap goes on; then a finger points at something, and
// only a tap there passes, on to the screen below. It never locks anybody in: when that tap has led elsewhere, when
// something else has opened, and when taps there do nothing, the mask is out of the way.
class CGrayBackground : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{
      .layout = "layout/GrayBackground.layout", .z = 10002, .parent = PopupPlace::RootScene};

  CGrayBackground();
  void Initialize(const SFreshmanGuide& step) { ModifyInfo(step); }
  void ModifyInfo(const SFreshmanGuide& step);  // lays the mask out for a step

  // Leaves out the rest of the current sequence, once the player has confirmed it.
  static void confirmClose();

  void update(float) override { setVisible(!isElsewhere()); }
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;

 private:
  bool isElsewhere() const;
  void speak(const SFreshmanGuide& step);
  void placeTarget(const SFreshmanGuide& step);
  void placeFinger(const SFreshmanGuide& step);
  void placeSkip();
  void showTexts(bool shown);
  void cfDelayShow(float);
  void cfArrowFlash(float);
  void askToSkip();

  GlobalScreenPointer<CGrayBackground> globalPointer_;
  Part<engine::NineSlice> m9Sprite{this, "m9Sprite"};
  Part<engine::Sprite> mTutor{this, "mTutor"};
  Part<engine::Label> mDescription{this, "mDescription"};
  Part<engine::Sprite> mGray{this, "mGray"};  // the cover, with a hole in its middle
  Part<engine::Button> mBtnClose{this, "mBtnClose"};
  Part<engine::Label> m_lbBtnName{this, "m_lbBtnName"};
  Part<engine::Label> m_pContinue{this, "m_pContinue"};
  engine::Ref<engine::Sprite> target_;  // never seen: its box is where a tap passes
  engine::Ref<engine::Sprite> finger_;
  bool delayed_ = false;  // the tutor takes a breath before speaking
  int passedOn_ = 0;      // the page on which a tap has passed, which may have missed the button
  int passed_ = 0;        // how many have
};
extern CGrayBackground* g_pGrayBackground;

}  // namespace Halvorn
