#pragma once

#include <cstdint>
#include <string>

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which officers and the leader give a member another post, or expel him from the guild.
class CGHMemberSetLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHMemberSetLayer.layout"};

  CGHMemberSetLayer();
  void Initialize(uint32_t roleId);
  void updateLayer() override;

 private:
  void OnBtn_Set_Click(engine::Node* sender);
  void askForConfirmation(int action, const std::string& memberName);
  void sendAction(int action);

  Part<engine::Label> name{this, "name"};
  uint32_t roleId_ = 0;
};

}  // namespace Halvorn
