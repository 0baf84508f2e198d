#pragma once

#include <cstdint>

#include "Classes/GameLogic/Hero.h"
#include "engine/Button.h"
#include "engine/Node.h"
#include "engine/Sprite.h"

// Functions for the pages and popups that show one of the player's heroes.
namespace Halvorn {

// Shows the hero's figure on a layer of the layout, in place of the previous figure. If the layer shows this hero
// already, his animation continues.
void showFigure(const engine::Ref<engine::Layer>& holder, const Data::CHero& hero);

// Shows the weapon that stands for the hero's character class.
void showRace(const engine::Ref<engine::Sprite>& symbol, const Data::CHero& hero);

// Shows the piece that the hero wears in one of his equipment slots. The piece lets taps through to the slot, which is
// a button.
void showSlot(const engine::Ref<engine::Button>& slot, const Data::CHero& hero, uint8_t equipKind);

// Handles a tap on one of the hero's equipment slots. Opens the information about the piece in the slot. If the slot is
// empty, opens the list of pieces for it. `hero` may be null.
void openSlot(const Data::CHero* hero, uint8_t equipKind);

}  // namespace Halvorn
