#pragma once

#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"

namespace Halvorn {

// Page on which the player selects the game server for his next login. It lists all servers. Above the list, it shows
// the server on which the chosen account has played last.
class CLoginSelectServerLayer : public CGameLayer {
 public:
  CLoginSelectServerLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  enum class TextStyle { Plain, Outlined };
  engine::Ref<engine::Node> createRow(const GameNet::_SGameServerInfo& server, TextStyle style);
  void showLastServer();

  void OnBtn_EnterServerLeft_Click(const GameNet::_SGameServerInfo& server);
  void OnBtn_Sure_Click();

  // Above the list, one of these parts is visible.
  Part<engine::Node> mLastServer{this, "mLastServer"};      // server of the last login
  Part<engine::Node> mNoLastServer{this, "mNoLastServer"};  // text if there is no such server

  // All servers. `servers_` is a copy, because the login server can send a new list while the page is shown.
  Part<engine::Layer> mScrollViewLayer{this, "mScrollViewLayer"};  // placeholder of serverRows_
  engine::Ref<RowList> serverRows_;
  std::vector<GameNet::_SGameServerInfo> servers_;

  Part<engine::Label> m_pTtfVersion{this, "m_pTtfVersion"};  // version of the app
};

}  // namespace Halvorn
