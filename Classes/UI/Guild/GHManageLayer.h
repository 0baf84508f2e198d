#pragma once

#include <optional>
#include <string>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/TextFieldLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which officers and the leader change the guild's notice, and the combat power that new members need. It
// stays open until the server has accepted a change (see Classes/Replies/Guild.cpp).
//
// If another officer changes the notice or the combat power in the meantime, the popup shows the new value, unless the
// player has already changed it, too.
class CGHManageLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHManageLayer.layout"};

  CGHManageLayer();
  void onNodeLoaded() override;
  void requestData() override;
  void updateLayer() override;

 private:
  int requiredPower() const;
  void setRequiredPower(int power);
  void sendNotice(const std::string& notice);
  void OnBtn_OK_Click();  // saves the changes

  Part<engine::Layer> m_pNoticeLayer{this, "m_pNoticeLayer"};
  engine::Ref<CTextFieldTTFLayer> notice_;
  std::string formerNotice_;  // notice before the player's changes

  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};
  std::optional<int> chosenPower_;  // empty until the player changes the value
};

// These functions return the next higher or lower value that the player can choose for the required combat power. The
// higher the values are, the larger are the steps between them.
int nextHigherPower(int value);
int nextLowerPower(int value);

}  // namespace Halvorn
