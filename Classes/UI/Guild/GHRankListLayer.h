#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"

namespace Halvorn {

// Page with the ten best guilds. It shows the last ranking that the server has sent, and doesn't request a new one.
class CGHRankListLayer : public CGameLayer {
 public:
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Layer> m_pListLayer{this, "m_pListLayer"};
  engine::Ref<RowList> guilds_;
  Part<engine::Node> empty{this, "empty"};  // replaces an empty list
};

}  // namespace Halvorn
