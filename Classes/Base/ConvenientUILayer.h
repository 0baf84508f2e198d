#pragma once

#include <functional>
#include <string>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Texts and functions of a confirmation box. Everything except `text` is optional.
struct Confirmation {
  std::string text;
  std::string note;          // red text below the main text
  std::string title;         // empty for the usual title
  std::string titlePicture;  // picture file that replaces the title

  // For a question that can become pointless while the box is open, because time passes. When this function returns
  // false, the box closes by itself.
  std::function<bool()> isStillNeeded;

  // Called if the player agrees. This may be much later, so the function must own everything that it uses. It can
  // capture values, or keep its screen alive with [held = engine::Ref(this)]. It can't use a row of a list, because
  // each refresh replaces the rows.
  std::function<void()> yes;

  // Called when the player has closed the box, with either button. If the game ends before that, he may not have read
  // the text.
  std::function<void()> onClosed;
};

// Opens a confirmation box, which asks the player before something is paid or can't be undone:
//
//   showConfirmationBox({.text = gameText(texts::sure, price), .yes = [number = number_] { forge(number); }});
//
// If the text is empty, nothing happens.
void showConfirmationBox(const Confirmation& confirmation);

// Another name for showConfirmationBox.
inline void QuickBuyTips(const Confirmation& confirmation) { showConfirmationBox(confirmation); }

// Makes the open confirmation box ineffective: it stays open, but "yes" only closes it. Called when its text may have
// become wrong, because a day begins or the shop has other goods.
void expireOpenConfirmation();

// Returns a function that calls `answer`, but does nothing once expireOpenConfirmation has been called. Popups that ask
// the player without a confirmation box use it for their answers.
std::function<void()> unlessExpired(std::function<void()> answer);

// The confirmation box. It lies above everything else.
class CConvenientUILayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ConvenientUILayer.layout",
                                     .at = engine::Point{0, 230},
                                     .z = 10003,
                                     .parent = PopupPlace::RootScene};

  CConvenientUILayer();
  void Initialize(const Confirmation& confirmation);

  void On_Btn_Go();     // handles the answer "yes"
  void On_Btn_Close();  // handles the answer "no"

 private:
  void showTitle(const Confirmation& confirmation);

  Part<engine::Button> mBtnClose{this, "mBtnClose"};
  Part<engine::Button> mBtnBuy{this, "mBtnBuy"};
  Part<engine::Label> mTipsInfo{this, "mTipsInfo"};
  Part<engine::Label> m_lbTitle{this, "m_lbTitle"};
  Part<engine::Sprite> m_pTitle{this, "m_pTitle"};

  std::function<void()> yes_;
  std::function<void()> onClosed_;
};

}  // namespace Halvorn
