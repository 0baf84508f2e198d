#pragma once

#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/Extern/HeroPictures.h"
#include "engine/Label.h"
#include "engine/Sprite.h"

namespace Halvorn {

// Cell with the head of a hero or a boss, for a horizontal list in which the player chooses one of them.
class HeadCell : public CGameLayer {
 public:
  static constexpr const char* kLayout = "layout/hd/HeadCell.layout";
  static constexpr float kWidth = 92;  // width of a cell in the list, with its margin

  void onNodeLoaded() override;

  // Shows the head of a boss. `icon` is the number of his picture, and `quality` decides the colour of the frame.
  void showBoss(int icon, int quality);
  void showHero(const HeroLook& hero);

  // Sets the text below the head.
  void setCaption(const std::string& text);

  // Shows that the player has chosen this cell.
  void markAsChosen() { marker->setVisible(true); }

  // Darkens the cell and shows a lock. `requirement` is the text on the lock, such as the level that the player needs.
  void showLock(const std::string& requirement = "");

 private:
  Part<engine::Node> head{this, "head"};          // contains the head of a hero
  Part<engine::Sprite> picture{this, "picture"};  // head of a boss
  Part<engine::Sprite> frame{this, "frame"};      // coloured frame of a boss
  Part<engine::Label> caption{this, "caption"};

  Part<engine::Node> marker{this, "marker"};  // shown if the cell is chosen
  Part<engine::Node> lock{this, "lock"};
  Part<engine::Label> need{this, "need"};  // text on the lock
};

}  // namespace Halvorn
