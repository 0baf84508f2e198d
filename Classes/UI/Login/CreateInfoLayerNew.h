#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"
#include "engine/Sprite.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Three heroes to choose from, a name to type or to draw, and the way into the game.
class CreateInfoLayerNew : public CGameLayer {
 public:
  CreateInfoLayerNew();
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;

 private:
  void OnBtn_Next_Click(engine::Node* sender);  // one of the heroes, by tag
  void OnBtn_Select_Role(int index);
  void OnBtn_Random_Click();
  void OnBtn_EnterGame_Click();

  Part<engine::Label> m_lbCreateRole{this, "m_lbCreateRole"};
  Part<engine::Label> m_lbHeroName{this, "m_lbHeroName"};
  Part<engine::Label> m_lbHeroIntroduce{this, "m_lbHeroIntroduce"};
  Parts<engine::Sprite, 3> m_pIconPet{this, "m_pIconPet"};
  Part<engine::Node> m_pRole{this, "m_pRole"};  // the chosen hero's figure, and before the first choice its place
  Part<engine::Node> mName{this, "mName"};      // where the name is typed
  engine::Ref<engine::EditBox> name_;           // while the screen is shown
  int selected_ = 0;
};

}  // namespace Halvorn
