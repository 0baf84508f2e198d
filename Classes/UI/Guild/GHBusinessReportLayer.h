#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

// A row of CGHBusinessReportLayer: the result and the loot of a robbery.
class CGHBusinessAttackReportItem : public CGameLayer {
 public:
  void Initialize(const GameNet::_PlunderReportInfo& report);

 private:
  Part<engine::Label> title{this, "title"};
  Part<engine::Label> text{this, "text"};
  Part<engine::Label> loot{this, "loot"};
};

// Popup with the reports of all robberies that the player has committed since the login.
class CGHBusinessReportLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessReportLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Layer> m_pLayer_Container{this, "m_pLayer_Container"};
  engine::Ref<RowList> reports_;

  // Text that says what the list contains. It is hidden if the list needs its space.
  Part<engine::Node> note{this, "note"};
};

}  // namespace Halvorn
