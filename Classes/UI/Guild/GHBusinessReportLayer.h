#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"
#include "Classes/GameLogic/Records.h"
#include "engine/Label.h"

namespace Halvorn {

class CGHBusinessAttackReportItem : public CGameLayer {
 public:
  void Initialize(const GameNet::_PlunderReportInfo& report);

 private:
  Part<engine::Label> title{this, "title"};
  Part<engine::Label> text{this, "text"};
  Part<engine::Label> loot{this, "loot"};
};

// The player's robberies since the login, and what they brought.
class CGHBusinessReportLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/gh/GHBusinessReportLayer.layout"};

  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Node> note{this, "note"};
  Part<engine::Layer> m_pLayer_Container{this, "m_pLayer_Container"};
  engine::Ref<RowList> rows_;
};

}  // namespace Halvorn
