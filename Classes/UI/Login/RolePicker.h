#pragma once

#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"
#include "Classes/Requests/Login.h"

namespace Halvorn {

class LoginSelectAccountLayer;
inline LoginSelectAccountLayer* g_LoginSelectAccountLayer = nullptr;

// List of the account's roles, which covers the login page and takes all touches. A tap on a role enters the game with
// it.
class LoginSelectAccountLayer : public CGameLayer {
 public:
  LoginSelectAccountLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

  // Returns whether the player can see the list. He can't if the layout lacks the list's placeholder.
  bool hasVisibleList() const { return roleRows_->parent() != nullptr; }

 private:
  engine::Ref<engine::Node> createCellItem(int index);
  void btnSelectPlayer(int index);

  GlobalScreenPointer<LoginSelectAccountLayer> globalPointer_{g_LoginSelectAccountLayer, this};

  Part<engine::Layer> m_pAccountListLayer{this, "m_pAccountListLayer"};  // placeholder of roleRows_
  engine::Ref<RowList> roleRows_;
  std::vector<GameNet::_DBPlayerList> shownRoles_;
};

// Opens the list in which the player chooses one of the account's roles. Returns false if the list can't be shown.
bool openRolePicker();

}  // namespace Halvorn
