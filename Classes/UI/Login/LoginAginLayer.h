#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/Menu.h"
#include "engine/Sprite.h"

namespace Halvorn {

class CLoginAginLayer;
inline CLoginAginLayer* g_pLoginAginLayer = nullptr;

// Welcomes somebody who has played here before: shows account and server, and a tap nearly anywhere logs in.
class CLoginAginLayer : public CGameLayer {
 public:
  CLoginAginLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  bool onTouchBegan(engine::Touch&) override { return true; }
  void onTouchEnded(engine::Touch&) override { OnBtn_Chuzhan_Click(); }

  // From the publisher's SDK. A partner's login starts nothing yet.
  void login(const std::string& /*token*/, const std::string& /*userId*/) {}
  void alertTipForMessenger();

 private:
  void OnBtn_Chuzhan_Click();
  void OnBtn_Server_Click();
  void OnBtn_User_Click();

  void accountListCallback();
  void genAccountList();
  void closeAccountList();
  void onAccountItemSelected(int index);

  void takeLogin();  // the chosen one becomes the held account, and shows
  void showServer();
  float getAccountPasswordMaxX() const;

  GlobalScreenPointer<CLoginAginLayer> globalPointer_{g_pLoginAginLayer, this};
  Part<engine::Label> m_lbAccout{this, "m_lbAccout"};
  Part<engine::Label> m_UserName{this, "m_UserName"};
  Part<engine::Label> m_ServerIndex{this, "m_ServerIndex"};
  Part<engine::Label> m_ServerName{this, "m_ServerName"};
  Part<engine::Sprite> m_pServertStatus{this, "m_pServertStatus"};
  Part<engine::NineSlice> m_p9Bg1{this, "m_p9Bg1"};  // the list of accounts hangs below it
  Part<engine::NineSlice> m_p9Bg2{this, "m_p9Bg2"};
  Part<engine::ToggleItem> accounts_{this, "accounts"};
  Part<engine::Label> lbLogin{this, "lbLogin"};
  Part<engine::Label> m_pTtfVersion{this, "m_pTtfVersion"};

  engine::Ref<engine::Node> accountList_;  // while it is open
};

}  // namespace Halvorn
