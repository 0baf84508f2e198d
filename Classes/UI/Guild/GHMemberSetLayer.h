#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// What can be made of another member: one of three posts, or nobody.
class CGHMemberSetLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.interfaceId = 146};

  CGHMemberSetLayer();
  void Initialize(uint32_t role);
  void updateLayer() override;

  void confirmSet();  // the player is sure about a leader, or an expulsion

 private:
  void OnBtn_Set_Click(engine::Node* sender);

  OpenScreen<CGHMemberSetLayer> open_;
  Part<engine::Label> name{this, "name"};
  uint32_t role_ = 0;
  int action_ = -1;
};
extern CGHMemberSetLayer* g_pGHMemberSetLayer;

}  // namespace Halvorn
