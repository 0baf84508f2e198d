#pragma once

#include <cstdint>

#include "Classes/GameLogic/Hero.h"
#include "engine/Button.h"
#include "engine/Node.h"
#include "engine/Sprite.h"

// Functions for the pages and popups that show one of the player's heroes.
//
// A hero has one equipment slot for each kind of equipment. So the parameter `equipKind` also says which slot is meant.
namespace Halvorn {

// Shows the hero's figure on a layer of the layout, in place of the previous figure. If the layer shows this hero
// already, his animation continues.
void showFigure(const engine::Ref<engine::Layer>& holder, const Data::CHero& hero);

// Shows the symbol of the hero's character class, which is a weapon.
void showClassSymbol(const engine::Ref<engine::Sprite>& symbol, const Data::CHero& hero);

// Shows the piece that the hero wears in an equipment slot, or nothing if the slot is empty. `slot` is the button of
// this slot, which also receives the taps on the piece.
void showSlot(const engine::Ref<engine::Button>& slot, const Data::CHero& hero, uint8_t equipKind);

// Handles a tap on one of the hero's equipment slots. Opens the information about the piece in the slot. If the slot is
// empty, opens the list of pieces for it. If `hero` is null, only shows a tip.
void onEquipSlotTapped(const Data::CHero* hero, uint8_t equipKind);

}  // namespace Halvorn
