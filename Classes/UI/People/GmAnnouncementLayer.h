#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"

namespace Halvorn {

// What the game masters say to everybody runs once across the screen, above everything, and takes no touches.
class CGmAnnouncementLayer : public CGameLayer {
 public:
  void AddText(const std::string& text);

 private:
  Part<engine::Label> m_text{this, "m_text"};
};

// Takes the place of one that still runs.
void ShowGmAnnouncement(const std::string& text);

}  // namespace Halvorn
