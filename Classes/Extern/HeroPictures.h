#pragma once

#include "Classes/GameLogic/Hero.h"
#include "engine/Node.h"
#include "engine/Skeleton.h"

// Heroes as all screens show them. A lead hero looks different after each reincarnation; 0 is a hero before the first.
namespace Halvorn {

namespace Game {
int getReinIconOffset(int reincarnation);      // what is added to a lead hero's icon
int getReinSkeletonOffset(int reincarnation);  // the variant of the figure, 0 to 2
}  // namespace Game

struct HeroHead {
  int icon = 0;
  int quality = 0;  // of the frame; 0 for none
  int level = 0;    // 0 for none
  int reincarnation = 0;

  static HeroHead of(const Data::CHero& hero);                           // one of the player's own
  static HeroHead of(int heroId, int level = 0, int reincarnation = 0);  // by the configuration
  bool isLead() const { return icon >= 1 && icon <= 9; }
  int picture() const { return icon + (isLead() ? Game::getReinIconOffset(reincarnation) : 0); }
};
// Shows a head in the middle of a node of the layout, in place of the one before. Without a picture it shows nothing.
void showHead(const engine::Ref<engine::Node>& holder, const HeroHead& head);

// The figure that stands on the battle field; it plays "stand". None when its files are missing.
engine::Ref<engine::Skeleton> heroFigure(int icon, int reincarnation = 0);
engine::Ref<engine::Skeleton> monsterFigure(int model);

// Lets the hero's figure stand on a point of the node, looking to the left, in place of the one before. While it is the
// same hero it goes on moving.
void showFigure(const engine::Ref<engine::Node>& holder, const HeroHead& hero, engine::Point feet = {},
                float scale = 1.2f);

}  // namespace Halvorn
