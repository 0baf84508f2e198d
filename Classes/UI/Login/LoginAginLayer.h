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

// Page that welcomes a player who has logged in on this device before. It shows his account and the game server. The
// player can choose another one of his accounts, or another server. A tap anywhere else logs him in.
class CLoginAginLayer : public CGameLayer {
 public:
  CLoginAginLayer();
  void onNodeLoaded() override;
  void onEnter() override;
  bool onTouchBegan(engine::Touch&) override { return true; }
  void onTouchEnded(engine::Touch&) override { OnBtn_Chuzhan_Click(); }

  // --- Called by the publisher's SDK ---

  // Receives the result of a login at a partner of the publisher. It has no effect yet.
  void login(const std::string& /*token*/, const std::string& /*userId*/) {}
  // Tells the player that he needs the publisher's messenger to log in.
  void alertTipForMessenger();

 private:
  void OnBtn_Chuzhan_Click();
  void OnBtn_Server_Click();
  void OnBtn_User_Click();

  void showServer();
  void useChosenAccount();
  float getAccountPasswordMaxX() const;

  // The list of remembered accounts.
  void accountListCallback();
  void genAccountList();
  int addAccountButtons(engine::Size buttonSize);
  engine::Ref<engine::Node> createAccountButton(int accountIndex, engine::Size size);
  void closeAccountList();
  void onAccountItemSelected(int accountIndex);

  GlobalScreenPointer<CLoginAginLayer> globalPointer_{g_pLoginAginLayer, this};

  // The field with the chosen account.
  Part<engine::NineSlice> m_p9Bg1{this, "m_p9Bg1"};    // background
  Part<engine::Label> m_lbAccout{this, "m_lbAccout"};  // the word "account"
  Part<engine::Label> m_UserName{this, "m_UserName"};
  Part<engine::ToggleItem> accounts_{this, "accounts"};  // opens and closes accountList_
  engine::Ref<engine::Node> accountList_;                // null while it is closed

  // The field with the chosen game server.
  Part<engine::NineSlice> m_p9Bg2{this, "m_p9Bg2"};          // background
  Part<engine::Label> m_ServerIndex{this, "m_ServerIndex"};  // number
  Part<engine::Label> m_ServerName{this, "m_ServerName"};
  Part<engine::Sprite> m_pServertStatus{this, "m_pServertStatus"};

  Part<engine::Label> lbLogin{this, "lbLogin"};              // title of the login button
  Part<engine::Label> m_pTtfVersion{this, "m_pTtfVersion"};  // version of the app
};

}  // namespace Halvorn
