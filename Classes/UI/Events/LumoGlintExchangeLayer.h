#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Popup in which the player exchanges glint for ingots. Glint is the currency of the platform that sells the game. The
// game has no button for this popup: the platform opens it with CMainLayer::OpenLumoGlintExchangeLayer.
class CLumoGlintExchangeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/LumoGlintExchangeLayer.layout", .tag = 3006};

  CLumoGlintExchangeLayer();
  void updateLayer() override;

 private:
  void OnBtn_Exchange_Click();

  Part<engine::Label> m_pExchangeGlint{this, "m_pExchangeGlint"};          // glint that the player can exchange
  Part<engine::Label> m_pExchangeGlintGold{this, "m_pExchangeGlintGold"};  // ingots for all this glint
  Part<engine::Label> m_pOwnGold{this, "m_pOwnGold"};                      // the player's ingots
  Part<engine::EditBox> amount{this, "amount"};                            // glint that he wants to exchange
};

}  // namespace Halvorn
