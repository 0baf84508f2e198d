#pragma once

#include <optional>
#include <string>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/TextFieldLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// The guild's notice, and how strong somebody has to be to join. What the player leaves alone follows other officers.
// The reply closes it.
class CGHManageLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHManageLayer.layout"};

  CGHManageLayer();
  void onNodeLoaded() override;
  void requestData() override;
  void updateLayer() override;

 private:
  void OnBtn_OK_Click();
  int condition() const;
  void setCondition(int value);

  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};
  Part<engine::Layer> m_pNoticeLayer{this, "m_pNoticeLayer"};
  engine::Ref<CTextFieldTTFLayer> notice_;
  std::string known_;             // notice, as it was when it was put there
  std::optional<int> condition_;  // of the player's own
};
// The next step above or below: small steps for small numbers.
int raisedCondition(int value);
int loweredCondition(int value);

}  // namespace Halvorn
