#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/HeroPictures.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Somebody in a strip of heads, of whom one is chosen: chapters, their bosses, heroes.
class HeadCell : public CGameLayer {
 public:
  // With a caption below. Who is locked stands in the shadow.
  void showBoss(int icon, int quality, const std::string& text, bool isOpen, bool isChosen);
  void showNeed(const std::string& text) { need->setText(text); }  // stands on who is locked
  void showHero(const HeroLook& hero, const std::string& text, bool isOpen, bool isChosen);
  void showVacant(const std::string& text) { show(text, false, false); }  // the place of somebody who is still to come

 private:
  void show(const std::string& text, bool isOpen, bool isChosen);

  Part<engine::Node> head{this, "head"}, marker{this, "marker"}, lock{this, "lock"};
  Part<engine::Sprite> picture{this, "picture"}, frame{this, "frame"};
  Part<engine::Label> caption{this, "caption"}, need{this, "need"};
};

}  // namespace Halvorn
