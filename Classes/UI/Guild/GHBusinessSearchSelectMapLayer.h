#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/UI/Guild/Trade.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup in which the player chooses the map for a robbery or a herb trip.
class CGHBusinessSearchSelectMapLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessSearchSelectMapLayer.layout"};

  // What the player chooses a map for.
  struct Purpose {
    TradeKind kind;  // Escort for a robbery
    std::function<bool(int mapId)> isMapOpen;
    std::function<void(int mapId)> onMapChosen;
  };
  void Initialize(const Purpose& purpose);
  void onNodeLoaded() override;

 private:
  engine::Ref<engine::Node> createRow(int row);
  engine::Ref<engine::Node> createCell(int mapId);
  void showHowToOpen(int mapId, bool isShown);
  void choose(int mapId);

  Part<engine::Layer> m_pLayer_Container{this, "m_pLayer_Container"};
  engine::Ref<RowList> rows_;

  // Shows how to open a locked map, while a finger is on it.
  Part<engine::Node> m_pNode_Tip{this, "m_pNode_Tip"};
  Part<engine::Label> m_pText_Tip{this, "m_pText_Tip"};

  Purpose purpose_;
  std::vector<int32_t> mapIds_;
};

}  // namespace Halvorn
