#pragma once

#include <string>
#include <utility>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Signs in with a typed account, or asks the server for a new one.
class CLoginLayer : public CGameLayer {
 public:
  CLoginLayer();
  void Initialize(std::string account) { given_ = std::move(account); }  // whose password nobody knows but the player
  void onNodeLoaded() override;
  void onEnter() override;
  void onExit() override;

 private:
  void OnBtn_Login_Click();
  void OnBtn_FastRegister_Click();
  void OnBtn_Return_Click();

  engine::Ref<engine::EditBox> genEditBox(const char* name, float y, uint32_t placeholder);
  bool checkInput() const;  // false, and a tip, for what cannot be an account and its password

  Part<engine::Button> m_pBtnFastRegist{this, "m_pBtnFastRegist"};
  Part<engine::Label> labelLogin{this, "labelLogin"};
  Part<engine::Label> labelRegister{this, "labelRegister"};
  Part<engine::Label> labelFastRegist{this, "labelFastRegist"};
  Part<engine::Label> m_lbAccount{this, "m_lbAccount"};
  Part<engine::Label> m_plbPassword{this, "m_plbPassword"};
  Part<engine::Label> m_pTtfVersion{this, "m_pTtfVersion"};

  std::string given_;  // until the page is shown
  // While the page is shown: what was typed does not outlive it.
  engine::Ref<engine::EditBox> account_, password_;
};

}  // namespace Halvorn
