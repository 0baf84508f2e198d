#pragma once

#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"

namespace Halvorn {

// All game servers, and on top the one of the remembered login. The chosen one is where the next login leads.
class CLoginSelectServerLayer : public CGameLayer {
 public:
  CLoginSelectServerLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  void OnBtn_Sure_Click();
  void OnBtn_EnterServerLeft_Click(const GameNet::_SGameServerInfo& server);
  enum class Lettering { Plain, Outlined };
  engine::Ref<engine::Node> makeRow(const GameNet::_SGameServerInfo& server, Lettering lettering = Lettering::Plain);

  Part<engine::Layer> mScrollViewLayer{this, "mScrollViewLayer"};
  Part<engine::Node> mLastServer{this, "mLastServer"};      // where the remembered one stands
  Part<engine::Node> mNoLastServer{this, "mNoLastServer"};  // says that there is none
  Part<engine::Label> m_pTtfVersion{this, "m_pTtfVersion"};
  engine::Ref<RowList> list_;
  std::vector<GameNet::_SGameServerInfo> servers_;  // as shown: the list of the next login replaces the common one
};

}  // namespace Halvorn
