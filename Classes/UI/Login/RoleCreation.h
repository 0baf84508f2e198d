#pragma once

#include <array>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Skeleton.h"
#include "engine/Sprite.h"
#include "engine/TextInput.h"

namespace Halvorn {

// The page on which a new player makes a hero: first the showcase, then the screen of the choice.
class CCreateInfoLayer : public CGameLayer {
 public:
  const Binding& binding() const override;
  void onEnter() override;
  void setBtnEnable(bool enabled);

 private:
  std::array<engine::Ref<engine::Button>, 3> pets() const { return {m_pBtnPet0, m_pBtnPet1, m_pBtnPet2}; }

  engine::Ref<engine::Button> m_pBtnPet0, m_pBtnPet1, m_pBtnPet2;  // of an older flow; they stay off
  engine::Ref<engine::Sprite> m_pTitle;
};

// Plays the two showcase figures, then puts the screen of the choice on the page and goes.
class CStartPicLayer : public engine::Layer {
 public:
  static engine::Ref<CStartPicLayer> create() { return engine::make<CStartPicLayer>(); }
  CStartPicLayer();
  void onEnter() override;

 private:
  void show(size_t part);
  engine::Ref<engine::Skeleton> figure_;
};

// A name field that grows with its text, to the left.
class NameInputEditBox : public engine::EditBox {
 public:
  explicit NameInputEditBox(engine::Point corner);
  void setText(const std::string& text) override;

 private:
  void fit();
};

// Three heroes to choose from, a name to type or to draw, and the way into the game.
class CreateInfoLayerNew : public CGameLayer {
 public:
  const Binding& binding() const override;
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;

 private:
  void OnBtn_EnterGame_Click();
  void OnBtn_Random_Click();
  void OnBtn_Next_Click(engine::Node* sender);
  void OnBtn_Select_Role(int index);

  engine::Ref<engine::Node> m_pRole;  // a placeholder at first, then the chosen hero's figure
  engine::Ref<engine::Layer> mName;
  engine::Ref<engine::Sprite> m_pIconPet0, m_pIconPet1, m_pIconPet2;
  engine::Ref<engine::Label> m_lbCreateRole, m_lbHeroName, m_lbHeroIntroduce;
  engine::Ref<NameInputEditBox> nameField_;
  int selected_ = 0;
};

}  // namespace Halvorn
