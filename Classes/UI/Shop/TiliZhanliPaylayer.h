#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Asks whether the player wants to buy stamina for ingots. If he does, a second question names the price. If he can't
// buy stamina now, the second question names the reason, and offers a recharge. A recharge gives him ingots and raises
// his VIP level, which allows more purchases.
void offerStamina();

// Popup with a question about buying stamina. The left button answers it with yes, and the right one closes the popup.
class CTiliZhanliPaylayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/StaminaBox.layout"};

  struct Question {
    std::string text;
    std::string details;  // optional text below `text`
    uint32_t yesText;     // text id of the left button
    std::function<void()> onYes;
  };

  CTiliZhanliPaylayer();
  void Initialize(const Question& question);

 private:
  void OnLeftBtn();

  Part<engine::Label> text{this, "text"};
  Part<engine::Label> details{this, "more"};
  Part<engine::Button> yesButton{this, "left"};
  std::function<void()> onYes_ = [] {};
};

}  // namespace Halvorn
