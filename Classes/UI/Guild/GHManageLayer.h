#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/TextFieldLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// The guild's notice, and how strong somebody has to be to join. The reply closes it.
class CGHManageLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHManageLayer.layout"};

  CGHManageLayer();
  void onNodeLoaded() override;

 private:
  void OnBtn_OK_Click();
  void setCondition(int value);

  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};
  Part<engine::Layer> m_pNoticeLayer{this, "m_pNoticeLayer"};
  engine::Ref<CTextFieldTTFLayer> notice_;
  int condition_ = 0;
};
// The next step above or below: small steps for small numbers.
int raisedCondition(int value);
int loweredCondition(int value);

}  // namespace Halvorn
