#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/HeroPictures.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Cell of a horizontal list in which the player chooses a hero, a chapter or a boss. It shows a head with a caption
// below it. If the cell isn't open, the head is dark and has a lock.
class HeadCell : public CGameLayer {
 public:
  // `icon` is the number of a monster's picture. `quality` is the colour of the frame.
  void showBoss(int icon, int quality, const std::string& captionText, bool isOpen, bool isChosen);
  void showHero(const HeroLook& hero, const std::string& captionText, bool isOpen, bool isChosen);
  // Shows a lock without a head, for a hero whom the player doesn't have yet.
  void showMissingHero(const std::string& captionText);

  // Sets a text on the lock, such as the required level.
  void setRequirement(const std::string& text) { need->setText(text); }

 private:
  void showState(const std::string& captionText, bool isOpen, bool isChosen);

  Part<engine::Node> head{this, "head"};          // contains the head of a hero
  Part<engine::Sprite> picture{this, "picture"};  // head of a boss
  Part<engine::Sprite> frame{this, "frame"};      // frame of a boss
  Part<engine::Label> caption{this, "caption"};

  Part<engine::Node> marker{this, "marker"};  // shown if the cell is chosen
  Part<engine::Node> lock{this, "lock"};      // shown if the cell isn't open; contains `need`
  Part<engine::Label> need{this, "need"};
};

}  // namespace Halvorn
