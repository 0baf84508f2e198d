#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Requests/Adventures.h"
#include "engine/Button.h"
#include "engine/Label.h"

namespace Halvorn {

// Clears the rest of a river dungeon at once. The server agrees first, then the sweep is finished, and what it has
// brought shows.
class CLDLHSaoDangLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/LDLHSaoDangLayer.layout", .fadeInSeconds = 0.3f};

  CLDLHSaoDangLayer();
  void Initialize(size_t dungeon);
  void updateLayer() override;

  void finish();  // the server has swept

 private:
  void OnBtn_SaoDang_Click();

  Part<engine::Label> m_Name{this, "m_Name"};
  Part<engine::Label> m_pHint{this, "m_pHint"};
  Part<engine::Node> m_NodeSweepFinish{this, "m_NodeSweepFinish"};
  Part<engine::Button> m_BtnSaoDang{this, "m_BtnSaoDang"};
  Part<engine::Layer> m_pFinds{this, "m_pFinds"};
  GameNet::DungeonSweep sweep_{};
  bool finished_ = false;
};
}  // namespace Halvorn
