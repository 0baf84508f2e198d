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
  void OnBtn_Next_Click(engine::Node* sender);  // chooses the hero of the tapped button
  void OnBtn_Random_Click();                    // proposes a name
  void OnBtn_EnterGame_Click();                 // creates the role

  void createNameInput();
  void OnBtn_Select_Role(int index);  // chooses a hero
  void showFigure(int index);

  Part<engine::Label> m_lbCreateRole{this, "m_lbCreateRole"};  // title

  // The chosen hero. `m_pRole` is his figure. Before the first choice, it is a node with the figure's position and
  // scale.
  int chosenIndex_ = 0;
  Part<engine::Label> m_lbHeroName{this, "m_lbHeroName"};
  Part<engine::Label> m_lbHeroIntroduce{this, "m_lbHeroIntroduce"};
  Part<engine::Node> m_pRole{this, "m_pRole"};
  Parts<engine::Sprite, 3> m_pIconPet{this, "m_pIconPet"};  // pictures on the heroes' buttons

  Part<engine::Node> mName{this, "mName"};  // position of the input
  engine::Ref<engine::EditBox> nameInput_;  // exists while the screen is shown
};

}  // namespace Halvorn
