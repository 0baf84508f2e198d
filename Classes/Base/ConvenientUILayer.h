#pragma once

#include <functional>
#include <string>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Asks the player before something is paid or cannot be undone, and does it on a yes:
//
//   QuickBuyTips({.text = gameText(texts::sure, price), .yes = [number = number_] { forge(number); }});
//
// The answer may come much later. In a row, which each refresh replaces, it holds what it needs by value; a screen is
// held by it: [held = engine::Ref(this)] { held->buy(); }. Nothing without a text.
struct Question {
  std::string text;
  std::string note;  // in red below it
  std::string title;
  std::string titlePicture;      // a file, in place of the title
  std::function<bool()> isOpen;  // where time may answer it: the box goes as soon as there is nothing left to ask
  std::function<void()> yes;
  std::function<void()> closed;  // by either button: the player has read it
};
void QuickBuyTips(const Question& question);

// What is asked can change while a question stands there: a day begins, or other goods lie in the shop. Then its box
// stays, and a yes only closes it.
void expireOpenQuestion();
// For a box of its own that asks: an answer that does nothing once the question is forgotten.
std::function<void()> unlessForgotten(std::function<void()> answer);

// The box with the question, above everything else.
class CConvenientUILayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ConvenientUILayer.layout",
                                     .at = engine::Point{0, 230},
                                     .z = 10003,
                                     .parent = PopupPlace::RootScene};

  CConvenientUILayer();
  void Initialize(const Question& question);

  void On_Btn_Go();
  void On_Btn_Close();

 private:
  Part<engine::Button> mBtnClose{this, "mBtnClose"};
  Part<engine::Button> mBtnBuy{this, "mBtnBuy"};
  Part<engine::Label> mTipsInfo{this, "mTipsInfo"};
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Sprite> m_pTitle{this, "m_pTitle"};
  std::function<void()> yes_, closed_;
};

}  // namespace Halvorn
