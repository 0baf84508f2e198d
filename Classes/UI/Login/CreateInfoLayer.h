#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Sprite.h"

namespace Halvorn {

// The page on which a new player makes a role. It plays the showcase, which then puts the choice of the hero on it.
class CCreateInfoLayer : public CGameLayer {
 public:
  void Initialize(void*) override;
  void onEnter() override;

  void setBtnEnable(bool enabled);

 private:
  // An older choice. Its buttons wait outside the screen.
  std::array<Part<engine::Button>, 3> m_pBtnPet{{{this, "m_pBtnPet0"}, {this, "m_pBtnPet1"}, {this, "m_pBtnPet2"}}};
  Part<engine::Sprite> m_pTitle{this, "m_pTitle"};
};

}  // namespace Halvorn
