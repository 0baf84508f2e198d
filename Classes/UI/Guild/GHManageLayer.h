#pragma once

#include <optional>
#include <string>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/TextFieldLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which officers and the leader change the guild's notice, and the combat power that new members need. The
// handlers of the replies close the popup.
//
// If another officer changes one of the two values in the meantime, the popup shows the new value, unless the player
// has changed it himself.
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
  void OnBtn_OK_Click();

  Part<engine::Layer> m_pNoticeLayer{this, "m_pNoticeLayer"};
  engine::Ref<CTextFieldTTFLayer> notice_;
  std::string formerNotice_;  // as last received from the server

  Part<engine::Label> m_pTtfCondition{this, "m_pTtfCondition"};
  std::optional<int> chosenPower_;  // empty until the player changes the value
};

// Return the next higher or lower value for the required combat power. The steps are larger for larger values.
int raisedCondition(int value);
int loweredCondition(int value);

}  // namespace Halvorn
