#pragma once

#include "Classes/Base/Popups.h"
#include "Classes/Core/Strings.h"
#include "engine/Label.h"

namespace Halvorn {

// A run through the dreamland is over: how far it went, and what it was worth.
class DreamlandEndLayer : public CGameLayer {
 public:
  static constexpr PopupPlace kPlace{.layout = "layout/hd/DreamlandEnd.layout"};

  void Initialize(int stages, int points) {
    constexpr uint32_t kStages = 517;
    m_pStages->setText(gameText(kStages, stages));
    showPoints(points);
  }
  void showPoints(int points) {
    constexpr uint32_t kPoints = 518;
    m_pPoints->setText(gameText(kPoints, points));
  }

 private:
  Part<engine::Label> m_pStages{this, "m_pStages"};
  Part<engine::Label> m_pPoints{this, "m_pPoints"};
};

}  // namespace Halvorn
