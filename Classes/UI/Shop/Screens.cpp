#include "Classes/Base/Screens.h"

#include "Classes/Base/RootScene.h"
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
  Screens::add<CShoppingMallLayer>("CShoppingMallLayer", Page::Mall);
  Screens::add<CGoodsLayer>("CGoodsLayer");

  Screens::add<CVipProgress>("CVipProgress");
  Screens::add<CPointMainLayer>("CPointMainLayer", Page::Recruitment);
  Screens::add<CGoldPointLayer>("CGoldPointLayer", Page::PremiumDraw);
  Screens::add<CSilverPointLayer>("CSilverPointLayer", Page::SilverDraw);
  Screens::add<CChongzhiGiftLayer>("CChongzhiGiftLayer");
  Screens::add<CFirstChargeGiftLayer>("CFirstChargeGiftLayer");
  Screens::addDoor(Screens::Door::TreasureShop, [](uint64_t) {
    if (g_ShoppingMallLayer) g_ShoppingMallLayer->SwitchToHighShop();
  });
  Screens::addDoor(Screens::Door::StaminaBox, [](uint64_t) { offerStamina(); });
  Screens::everySecond(tickRecruits);
}

}  // namespace Halvorn
