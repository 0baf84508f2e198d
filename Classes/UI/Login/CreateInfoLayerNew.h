#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"
#include "engine/Sprite.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Screen on which a new player chooses one of three heroes and a name for his role. The hero decides the character
// class.
class CreateInfoLayerNew : public CGameLayer {
 public:
  CreateInfoLayerNew();
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;

 private:
  void OnBtn_Next_Click(engine::Node* sender);
  void OnBtn_Random_Click();
  void OnBtn_EnterGame_Click();

  // In these functions, `index` identifies a hero: it is his character class - 1.
  void OnBtn_Select_Role(int index);
  void showFigure(int index);

  void createNameInput();

  Part<engine::Label> m_lbCreateRole{this, "m_lbCreateRole"};  // title

  // The chosen hero. `m_pRole` is his figure. Before the first choice, it is an empty node with the position and scale
  // that the figures get.
  int chosenIndex_ = 0;
  Part<engine::Label> m_lbHeroName{this, "m_lbHeroName"};
  Part<engine::Label> m_lbHeroIntroduce{this, "m_lbHeroIntroduce"};
  Part<engine::Node> m_pRole{this, "m_pRole"};
  Parts<engine::Sprite, 3> m_pIconPet{this, "m_pIconPet"};  // pictures on the buttons of the heroes

  Part<engine::Node> mName{this, "mName"};  // position of nameInput_
  engine::Ref<engine::EditBox> nameInput_;  // exists while the screen is shown
};

}  // namespace Halvorn
