#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/TextInput.h"

namespace Halvorn {

// The player's own page: who he is, what he says of himself, and the way out of the game.
class CPlayerInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/PlayerInfoLayer.layout", .at = engine::Point{}, .tag = 3001};

  CPlayerInfoLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void showSignature();  // in place of the input

 private:
  void OnBtn_ChangeSign_Click();
  void OnBtn_ChangeName_Click();
  void OnBtn_Logout_Click();

  Part<engine::Node> m_pSpriteRole{this, "m_pSpriteRole"};
  Part<engine::Label> m_Name{this, "m_Name"}, m_ID{this, "m_ID"}, m_Title{this, "m_Title"}, m_Race{this, "m_Race"},
      m_Level{this, "m_Level"}, m_Reputation{this, "m_Reputation"}, m_Exp{this, "m_Exp"},
      m_VIPLevel{this, "m_VIPLevel"}, m_Zhanli{this, "m_Zhanli"}, m_Sign{this, "m_Sign"};
  Part<engine::EditBox> m_pInputSign{this, "m_pInputSign"};
  Part<engine::Button> m_BtnChangeSign{this, "m_BtnChangeSign"};
};

}  // namespace Halvorn
