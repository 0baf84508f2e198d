#include "Classes/UI/Shop/ShoppingMallContentLayer.h"

#include "Classes/Core/Strings.h"
#include "Classes/GameLogic/Player.h"

namespace Halvorn {

void CShoppingMallContentLayer::updateLayer() {
  constexpr uint16_t kToken = 1;
  const Data::CItem* owned = Data::g_player.GetItemById(kToken);
  tokens->setText(formatText("X%d", owned ? static_cast<int>(owned->GetPileNum()) : 0));
}

}  // namespace Halvorn
