#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/UI/Guild/Trade.h"

namespace Halvorn {

// Where to rob, or to look for herbs.
class CGHBusinessSearchSelectMapLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessSearchSelectMapLayer.layout"};

  struct Purpose {
    TradeKind kind;
    std::function<bool(int map)> isOpen;
    std::function<void(int map)> chosen;
  };
  void Initialize(const Purpose& purpose);
  void onNodeLoaded() override;

 private:
  engine::Ref<engine::Node> makeRow(int row);
  void choose(int map);

  Part<engine::Layer> m_pLayer_Container{this, "m_pLayer_Container"};
  Part<engine::Node> m_pNode_Tip{this, "m_pNode_Tip"};  // what opens the map that a finger is on
  Part<engine::Label> m_pText_Tip{this, "m_pText_Tip"};
  engine::Ref<RowList> rows_;
  std::vector<int32_t> maps_;
  Purpose purpose_;
};

}  // namespace Halvorn
