#pragma once

#include "Classes/GameLogic/Hero.h"
#include "engine/Node.h"
#include "engine/Skeleton.h"

// Pictures of heroes and monsters, as all screens show them: a *head* is an icon, and a *figure* is animated.
//
// The lead hero looks different after some of his reincarnations. `reincarnation` is the number of times that he was
// reborn. It is 0 for all other heroes.
namespace Halvorn {

namespace Game {

// Returns the difference between the number of the lead hero's pictures and his icon number.
int getReinIconOffset(int reincarnation);

// Returns the variant of the lead hero's figure, 0 to 2 (see g_szTemplateHeroSkeletonFile).
int getReinSkeletonOffset(int reincarnation);

}  // namespace Game

// The values that decide how a hero's head and figure look.
struct HeroLook {
  int icon = 0;     // icon number from the hero table; 0 for no hero
  int quality = 0;  // colour of the frame, 0 for no frame
  int level = 0;    // written on the head, 0 for no text
  int reincarnation = 0;

  // Returns the look of one of the player's own heroes.
  static HeroLook of(const Data::CHero& hero);
  // Returns the look of a hero from the hero table. If the id is unknown, returns the defaults, which show no hero.
  static HeroLook of(int heroId, int level = 0, int reincarnation = 0);

  bool isLead() const;
  // Returns the number in the file names of the hero's pictures (see g_szTemplateHeroFile).
  int pictureNumber() const;
};

// Shows a hero's head in the centre of a layout node, in place of the previous head. For icon 0, the node stays empty.
void showHead(const engine::Ref<engine::Node>& holder, const HeroLook& hero);

// Returns a hero's figure as on the battlefield, playing its animation "stand". Returns null if its files are missing.
// For icon 0, returns the figure of the first character class.
engine::Ref<engine::Skeleton> heroFigure(int icon, int reincarnation = 0);
// Returns a monster's figure, playing its animation "stand". Returns null if its files are missing. `picture` is a
// column of the monster table.
engine::Ref<engine::Skeleton> monsterFigure(int picture);

// Shows a hero's figure on a layout node, in place of the previous figure. The figure looks to the left, and its feet
// are at the position `feet` on the node. If the node shows this hero already, his animation continues.
void showFigure(const engine::Ref<engine::Node>& holder, const HeroLook& hero, engine::Point feet = {},
                float scale = 1.2f);

}  // namespace Halvorn
