#pragma once

#include <functional>
#include <string>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Texts and functions of a confirmation box.
struct Question {
  std::string text;
  std::string note;          // in red, below the text
  std::string title;         // by default "Tip"
  std::string titlePicture;  // file name, in place of the title

  // Optional. Returns whether there is still something to ask. If not, because time has passed, the box closes by
  // itself.
  std::function<bool()> isOpen;

  // Called if the player agrees. This may be much later, so the function must own what it needs: values, or a reference
  // to the screen, such as [held = engine::Ref(this)]. Rows don't suit, because each refresh replaces them.
  std::function<void()> yes;

  // Called when the player has closed the box with either button, so he has read the text.
  std::function<void()> closed;
};

// Opens a confirmation box, which asks the player before something is paid or can't be undone:
//
//   showConfirmationBox({.text = gameText(texts::sure, price), .yes = [number = number_] { forge(number); }});
//
// Without a text, nothing happens.
void showConfirmationBox(const Question& question);

// Another name of showConfirmationBox.
inline void QuickBuyTips(const Question& question) { showConfirmationBox(question); }

// Makes the answer to the open confirmation box ineffective: the box stays, but "yes" only closes it. Called when its
// question may no longer be true, because a day begins or the shop has other goods.
void expireOpenQuestion();

// Returns a function that calls `answer`, unless expireOpenQuestion has been called in between. For popups that ask
// questions of their own.
std::function<void()> unlessForgotten(std::function<void()> answer);

// The confirmation box. It lies above everything else.
class CConvenientUILayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ConvenientUILayer.layout",
                                     .at = engine::Point{0, 230},
                                     .z = 10003,
                                     .parent = PopupPlace::RootScene};

  CConvenientUILayer();
  void Initialize(const Question& question);

  void On_Btn_Go();     // yes
  void On_Btn_Close();  // no

 private:
  Part<engine::Button> mBtnClose{this, "mBtnClose"};
  Part<engine::Button> mBtnBuy{this, "mBtnBuy"};
  Part<engine::Label> mTipsInfo{this, "mTipsInfo"};
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Sprite> m_pTitle{this, "m_pTitle"};

  std::function<void()> yes_;
  std::function<void()> closed_;
};

}  // namespace Halvorn
