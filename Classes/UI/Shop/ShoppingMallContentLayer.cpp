/*
 * Fills the popup's label with the player's token count, such as X3 for three.
 */
#include "Classes/UI/Shop/ShoppingMallContentLayer.h"

#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

void CShoppingMallContentLayer::updateLayer() { tokens->setText(formatText("X%d", Data::g_player.CountOf(kToken))); }

}  // namespace Halvorn
