#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Requests/Login.h"

namespace Halvorn {

class LoginSelectAccountLayer;
inline LoginSelectAccountLayer* g_LoginSelectAccountLayer = nullptr;

// Lists the account's roles over the login page, which takes no touches meanwhile. Picking one enters the game.
class LoginSelectAccountLayer : public CGameLayer {
 public:
  LoginSelectAccountLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

  bool canBeUsed() const { return roles_->parent() != nullptr; }

 private:
  engine::Ref<engine::Node> createCellItem(int index);
  void btnSelectPlayer(int index);

  std::vector<GameNet::_DBPlayerList> shown_;

  GlobalScreenPointer<LoginSelectAccountLayer> globalPointer_{g_LoginSelectAccountLayer, this};
  Part<engine::Layer> m_pAccountListLayer{this, "m_pAccountListLayer"};
  engine::Ref<RowList> roles_;
};

// Lets the player pick one of the roles. False when the picker cannot be shown.
bool openRolePicker();

}  // namespace Halvorn
