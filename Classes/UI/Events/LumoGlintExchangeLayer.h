#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"
#include "engine/TextInput.h"

namespace Halvorn {

// Turns the partner platform's currency into ingots. Only the platform side opens it.
class CLumoGlintExchangeLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/LumoGlintExchangeLayer.layout", .tag = 3006};

  CLumoGlintExchangeLayer();
  void updateLayer() override;

 private:
  void OnBtn_Exchange_Click();

  Part<engine::Label> m_pExchangeGlint{this, "m_pExchangeGlint"};
  Part<engine::Label> m_pExchangeGlintGold{this, "m_pExchangeGlintGold"};
  Part<engine::Label> m_pOwnGold{this, "m_pOwnGold"};
  Part<engine::EditBox> amount{this, "amount"};
};

}  // namespace Halvorn
