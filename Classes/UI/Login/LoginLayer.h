#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Signs in with a typed account, or asks the server for a new one.
class CLoginLayer : public CGameLayer {
 public:
  CLoginLayer();
  const Binding& binding() const override;
  void onNodeLoaded() override;
  void Initialize(void*) override;
  void onEnter() override;
  void onExit() override;

 private:
  void OnBtn_Login_Click();
  void OnBtn_FastRegister_Click();
  void OnBtn_Return_Click();
  bool checkInput() const;  // shows a tip when the input will not do
  engine::Ref<engine::EditBox> makeInput(const char* name, const engine::Ref<engine::Label>& caption, int placeholder);

  OpenScreen<CLoginLayer> open_;
  engine::Ref<engine::Button> m_pBtnFastRegist;
  engine::Ref<engine::Label> m_pTtfVersion, m_lbAccount, m_plbPassword, m_lbVelmont;
  engine::Ref<engine::Label> labelLogin, labelRegister, labelFastRegist;
  engine::Ref<engine::EditBox> account_, password_;  // while the page is shown: typed texts do not outlive it
};

extern CLoginLayer* g_pLoginLayer;

}  // namespace Halvorn
