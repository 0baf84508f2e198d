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

// Nobody calls this yet: it reads the layout ahead, and keeps it.
inline engine::Ref<CGmAnnouncementLayer> g_GmAnnouncement;
void g_InitGmAnnouncement();

// Takes the place of one that still runs; an empty one only ends it.
void ShowGmAnnouncement(const std::string& text);

}  // namespace Halvorn
