#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// An announcement of the game masters to all players. It runs once from right to left across the screen, above all
// other screens, and takes no touches.
class CGmAnnouncementLayer : public CGameLayer {
 public:
  // Shows the text and starts its movement. The layer removes itself when the text has left the screen.
  void AddText(const std::string& text);

 private:
  Part<engine::Label> m_text{this, "m_text"};
  Part<engine::NineSlice> m_p9SpriteBG{this, "m_p9SpriteBG"};  // background
};

// Shows an announcement, in place of the current one. An empty text only removes the current one.
void ShowGmAnnouncement(const std::string& text);

// --- Nobody uses these yet

// Creates a layer for announcements in advance, and stores it in g_GmAnnouncement.
void g_InitGmAnnouncement();
inline engine::Ref<CGmAnnouncementLayer> g_GmAnnouncement;

}  // namespace Halvorn
