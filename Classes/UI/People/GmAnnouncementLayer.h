#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// What the game masters say to everybody runs once across the screen, above everything, and takes no touches.
class CGmAnnouncementLayer : public CGameLayer {
 public:
  void AddText(const std::string& text);

 private:
  Part<engine::Label> m_text{this, "m_text"};
  Part<engine::NineSlice> m_p9SpriteBG{this, "m_p9SpriteBG"};
};

// Takes the place of one that still runs; an empty one only ends it.
void ShowGmAnnouncement(const std::string& text);

}  // namespace Halvorn
