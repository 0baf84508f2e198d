#pragma once

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/ScrollView.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Welcomes somebody who has played here before: shows account and server, and logs in with a tap nearly anywhere.
class CLoginAginLayer : public CGameLayer {
 public:
  CLoginAginLayer();
  const Binding& binding() const override;
  void onNodeLoaded() override;
  void Initialize(void*) override;
  void onEnter() override;
  bool onTouchBegan(engine::Touch& touch) override;
  void onTouchEnded(engine::Touch& touch) override;

  // What the publisher's SDK reports; a partner's login starts nothing yet.
  void login(const std::string& /*token*/, const std::string& /*userId*/) {}
  void alertTipForMessenger();

 private:
  void OnBtn_Chuzhan_Click();
  void OnBtn_Server_Click();
  void OnBtn_User_Click();

  void accountListCallback();
  void genAccountList();
  void closeAccountList();
  void selectAccount(int index);
  void showServer();
  float getAccountPasswordMaxX() const;

  OpenScreen<CLoginAginLayer> open_;
  engine::Ref<engine::Label> m_UserName, m_ServerName, m_ServerIndex, m_pTtfVersion, m_lbAccout, m_lbVelmont, lbLogin;
  engine::Ref<engine::Sprite> m_pServertStatus;
  engine::Ref<engine::NineSlice> m_p9Bg1;
  engine::Ref<engine::Menu> m_pMenuAccount;
  engine::Ref<engine::Button> m_pBtnEnter, m_pBtnUser, m_pBtnServer;
  engine::Ref<engine::Node> m_pServerNode, m_pAccountNode;
  engine::Ref<engine::ToggleItem> listToggle_;
  engine::Ref<engine::ScrollView> accountList_;  // while it is open
};

extern CLoginAginLayer* g_pLoginAginLayer;

}  // namespace Halvorn
