#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"

namespace Halvorn {

// The best ten guilds, as the last ranking had them.
class CGHRankListLayer : public CGameLayer {
 public:
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Layer> m_pListLayer{this, "m_pListLayer"};
  Part<engine::Node> empty{this, "empty"};
  engine::Ref<RowList> rows_;
};

}  // namespace Halvorn
