#include "Classes/Base/Screens.h"

#include "Classes/UI/Screens.h"
#include "Classes/UI/Shop/ChongzhiGiftLayer.h"
#include "Classes/UI/Shop/FirstChargeGiftLayer.h"
#include "Classes/UI/Shop/GoldPointLayer.h"
#include "Classes/UI/Shop/GoodsLayer.h"
#include "Classes/UI/Shop/PointMainLayer.h"
#include "Classes/UI/Shop/Recruiting.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"
#include "Classes/UI/Shop/SilverPointLayer.h"
#include "Classes/UI/Shop/TiliZhanliPaylayer.h"
#include "Classes/UI/Shop/VipProgress.h"

namespace Halvorn {

void registerShopScreens() {
  Screens::add<CShoppingMallLayer>(Page::Mall, {.title = 1579, .tab = 0});
  Screens::add<CGoodsLayer>();

  Screens::add<CVipProgress>();
  Screens::add<CPointMainLayer>(Page::Recruitment, {.title = 1898, .tab = 0});
  Screens::add<CGoldPointLayer>(Page::IngotDraw, {.title = 1902, .tab = 0, .back = Page::Recruitment});
  Screens::add<CSilverPointLayer>(Page::SilverDraw, {.title = 1903, .tab = 0, .back = Page::Recruitment});
  Screens::add<CChongzhiGiftLayer>();
  Screens::add<CFirstChargeGiftLayer>();
  Screens::addSharedPopup(Screens::SharedPopup::TreasureShop, [](uint64_t) {
    if (g_ShoppingMallLayer) g_ShoppingMallLayer->SwitchToHighShop();
  });
  Screens::addSharedPopup(Screens::SharedPopup::StaminaBox, [](uint64_t) { offerStamina(); });
}

}  // namespace Halvorn
