#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"

namespace Halvorn {

// The player's last fights of the season.
class CCrossReportLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/CrossReportLayer.layout"};
  CCrossReportLayer();
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Layer> m_pContainLayer{this, "m_pContainLayer"};
  Part<engine::Node> empty{this, "empty"}, note{this, "note"};
  engine::Ref<RowList> rows_;
};
}  // namespace Halvorn
