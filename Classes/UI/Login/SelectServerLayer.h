#pragma once

#include <vector>

#include "Classes/Base/GameLayer.h"
#include "Classes/Core/LastLogin.h"
#include "Classes/Extern/RowList.h"
#include "engine/Label.h"

namespace Halvorn {

// All game servers, with the one of the remembered login on top. Choosing one takes effect at the next login.
class CLoginSelectServerLayer : public CGameLayer {
 public:
  const Binding& binding() const override;
  void onNodeLoaded() override;
  void onEnter() override;

 private:
  void OnBtn_Sure_Click();
  void choose(int index);
  void showServers();
  engine::Ref<engine::Node> makeRow(int index);

  engine::Ref<engine::Layer> mScrollViewLayer;
  engine::Ref<engine::Node> mLastServer;  // where the remembered one stands
  engine::Ref<engine::Label> m_pTtfVersion;
  engine::Ref<RowList> list_;
  std::vector<GameNet::_SGameServerInfo> servers_;  // as shown; the server's list may be replaced meanwhile
};

}  // namespace Halvorn
