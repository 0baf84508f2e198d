#pragma once

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/RowList.h"

namespace Halvorn {

// For players without a guild: some that can be joined, or the one that was searched for. New ones are founded here
// too.
class CGHListLayer : public CGameLayer {
 public:
  CGHListLayer();
  void onNodeLoaded() override;
  void updateLayer() override;
  void requestData() override;

 private:
  void OnBtn_Creat_Click();

  Part<engine::Layer> list{this, "list"};
  Part<engine::Node> empty{this, "empty"};
  engine::Ref<RowList> rows_;
};

}  // namespace Halvorn
