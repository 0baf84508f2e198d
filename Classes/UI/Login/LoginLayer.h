#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Page on which the player types his account and his password. For new players, it also has a button that creates an
// account at once, without a name and a password.
class CLoginLayer : public CGameLayer {
 public:
  CLoginLayer();

  // Sets the text of the account's input for the next time that the page opens. Called if the client remembers an
  // account, but not its password.
  void Initialize(std::string account) { initialAccount_ = std::move(account); }

  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;

 private:
  engine::Ref<engine::EditBox> createInput(const char* name, float y, uint32_t placeholderText);
  bool checkInput() const;

  void OnBtn_Login_Click();
  void OnBtn_FastRegister_Click();
  void OnBtn_Return_Click();

  // Titles of the buttons.
  Part<engine::Label> labelLogin{this, "labelLogin"};
  Part<engine::Label> labelRegister{this, "labelRegister"};
  Part<engine::Label> labelFastRegist{this, "labelFastRegist"};
  Part<engine::Button> m_pBtnFastRegist{this, "m_pBtnFastRegist"};

  // The inputs for the account and the password. They exist only while the page is shown, so that the typed texts are
  // lost when it closes. The two labels are empty: the layout only uses them to place the inputs.
  engine::Ref<engine::EditBox> account_;
  engine::Ref<engine::EditBox> password_;
  Part<engine::Label> m_lbAccount{this, "m_lbAccount"};
  Part<engine::Label> m_plbPassword{this, "m_plbPassword"};
  std::string initialAccount_;

  Part<engine::Label> m_pTtfVersion{this, "m_pTtfVersion"};  // version of the app
};

}  // namespace Halvorn
