#pragma once

#include "Classes/Base/Popups.h"
#include "engine/Label.h"

namespace Halvorn {

// What can be made of another member: one of three posts, or nobody.
class CGHMemberSetLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHMemberSetLayer.layout"};

  CGHMemberSetLayer();
  void Initialize(uint32_t role);
  void updateLayer() override;

 private:
  void set(int action);
  void OnBtn_Set_Click(engine::Node* sender);

  Part<engine::Label> name{this, "name"};
  uint32_t role_ = 0;
};

}  // namespace Halvorn
