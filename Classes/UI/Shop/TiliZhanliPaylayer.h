#pragma once

#include <functional>
#include <string>

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Stamina for ingots: asks whether the player wants some, and then names the price, or what stands in the way.
void offerStamina();

// The box in which it asks: two lines and two buttons, of which the right one only closes it.
class CTiliZhanliPaylayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/sc/StaminaBox.layout"};
  struct Question {
    std::string text, more;
    uint32_t yes;  // what the left button says
    std::function<void()> answer;
  };

  CTiliZhanliPaylayer();
  void Initialize(const Question& question);

 private:
  void OnLeftBtn();

  Part<engine::Label> text{this, "text"}, more{this, "more"};
  Part<engine::Button> left{this, "left"};
  std::function<void()> answer_ = [] {};
};

}  // namespace Halvorn
