#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Core/Strings.h"
#include "engine/Label.h"

namespace Halvorn {

// Popup at the end of a run through the dreamland. It shows the number of stages that the player has won, and the soul
// points that they have brought.
class DreamlandEndLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/DreamlandEnd.layout"};

  void Initialize(int stagesWon, int soulPoints) {
    constexpr uint32_t kStagesWonText = 517;
    m_pStages->setText(gameText(kStagesWonText, stagesWon));
    showPoints(soulPoints);
  }

  // Updates the soul points. After a victory in the last stage, the server sends their number only when the popup is
  // already open.
  void showPoints(int soulPoints) {
    constexpr uint32_t kSoulPointsText = 518;
    m_pPoints->setText(gameText(kSoulPointsText, soulPoints));
  }

 private:
  Part<engine::Label> m_pStages{this, "m_pStages"};
  Part<engine::Label> m_pPoints{this, "m_pPoints"};
};

}  // namespace Halvorn
