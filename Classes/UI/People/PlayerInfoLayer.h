#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Button.h"
#include "engine/Label.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Popup with the information about the player. He can change his name and his signature here, and log out.
class CPlayerInfoLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/PlayerInfoLayer.layout", .at = engine::Point{}, .tag = 3001};

  CPlayerInfoLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  // Shows the player's signature. If he is editing it, ends the input.
  void showSignature();

 private:
  void OnBtn_ChangeName_Click();
  void OnBtn_ChangeSign_Click();
  void editSignature();
  void sendSignature();
  void OnBtn_Logout_Click();

  Part<engine::Node> m_pSpriteRole{this, "m_pSpriteRole"};  // figure of the lead hero
  Part<engine::Label> m_Name{this, "m_Name"};
  Part<engine::Label> m_ID{this, "m_ID"};
  Part<engine::Label> m_Title{this, "m_Title"};
  Part<engine::Label> m_Race{this, "m_Race"};  // name of the lead hero in the hero table
  Part<engine::Label> m_Level{this, "m_Level"};
  Part<engine::Label> m_Exp{this, "m_Exp"};
  Part<engine::Label> m_VIPLevel{this, "m_VIPLevel"};
  Part<engine::Label> m_Zhanli{this, "m_Zhanli"};          // combat power of the lead hero
  Part<engine::Label> m_Reputation{this, "m_Reputation"};  // honour

  // The signature: a text that the player writes about himself. While he is editing it, the input takes the place of
  // the label.
  Part<engine::Label> m_Sign{this, "m_Sign"};
  Part<engine::EditBox> m_pInputSign{this, "m_pInputSign"};
  Part<engine::Button> m_BtnChangeSign{this, "m_BtnChangeSign"};  // begins the input, and then ends it
};

}  // namespace Halvorn
