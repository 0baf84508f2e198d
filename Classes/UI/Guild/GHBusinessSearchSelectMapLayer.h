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

  // Purpose for which the player chooses a map.
  struct Purpose {
    // The popup shows the maps for this kind of trip. Robberies take place on the maps for escorts.
    TradeKind kind;
    std::function<bool(int mapId)> isMapOpen;
    std::function<void(int mapId)> onMapChosen;
  };
  void Initialize(const Purpose& purpose);
  void onNodeLoaded() override;

 private:
  engine::Ref<engine::Node> createRow(int rowIndex);
  engine::Ref<engine::Node> createCell(int mapId);
  void onPressedChanged(int mapId, bool isPressed);
  void choose(int mapId);

  Part<engine::Layer> m_pLayer_Container{this, "m_pLayer_Container"};
  engine::Ref<RowList> rows_;

  // While a finger is on a locked map, this text says how to open the map.
  Part<engine::Node> m_pNode_Tip{this, "m_pNode_Tip"};
  Part<engine::Label> m_pText_Tip{this, "m_pText_Tip"};

  Purpose purpose_;
  std::vector<int32_t> mapIds_;
};

}  // namespace Halvorn
