#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"

namespace Halvorn {

// The roles of the account on the chosen server, over the login page. Picking one enters the game. While it is open the
// page below does nothing.
class LoginSelectAccountLayer : public CGameLayer {
 public:
  LoginSelectAccountLayer();
  const Binding& binding() const override;
  void onNodeLoaded() override;
  bool canBeUsed() const { return static_cast<bool>(roles_); }

 private:
  void btnSelectPlayer(int index);

  OpenScreen<LoginSelectAccountLayer> open_;
  engine::Ref<engine::Layer> m_pAccountListLayer;
  engine::Ref<RowList> roles_;
};

extern LoginSelectAccountLayer* g_LoginSelectAccountLayer;

// False when it is open already or cannot be shown; the caller then decides for the player.
bool openRolePicker();

}  // namespace Halvorn
