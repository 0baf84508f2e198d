#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Extern/RowList.h"

namespace Halvorn {

// Popup with the results of the player's last duels in the season.
class CCrossReportLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/ywd/CrossReportLayer.layout"};
  void onNodeLoaded() override;
  void updateLayer() override;

 private:
  Part<engine::Layer> m_pContainLayer{this, "m_pContainLayer"};  // placeholder of rows_
  engine::Ref<RowList> rows_;
  Part<engine::Node> empty{this, "empty"};  // shown if there are no results
  Part<engine::Node> note{this, "note"};    // encouraging words, shown if the results leave room for them
};

}  // namespace Halvorn
