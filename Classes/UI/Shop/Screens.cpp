#include "Classes/Base/Screens.h"

#include "Classes/UI/Screens.h"
#include "Classes/UI/Shop/ChongzhiGiftLayer.h"
#include "Classes/UI/Shop/FirstChargeGiftLayer.h"
#include "Classes/UI/Shop/GoldPointLayer.h"
#include "Classes/UI/Shop/GoodsLayer.h"
#include "Classes/UI/Shop/PointMainLayer.h"
#include "Classes/UI/Shop/ShoppingMallLayer.h"
#include "Classes/UI/Shop/SilverPointLayer.h"
#include "Classes/UI/Shop/TiliZhanliPaylayer.h"
#include "Classes/UI/Shop/VipProgress.h"

namespace Halvorn {
namespace {

namespace titles {  // text ids
constexpr int mall = 1579, recruitment = 1898, ingotDraw = 1902, silverDraw = 1903;
}

constexpr int kHubTab = 0;  // highlighted while these pages are shown

}  // namespace

void registerShopScreens() {
  // Pages.
  Screens::add<CShoppingMallLayer>(Page::Mall, {.title = titles::mall, .tab = kHubTab});
  Screens::add<CPointMainLayer>(Page::Recruitment, {.title = titles::recruitment, .tab = kHubTab});
  Screens::add<CGoldPointLayer>(Page::IngotDraw,
                                {.title = titles::ingotDraw, .tab = kHubTab, .back = Page::Recruitment});
  Screens::add<CSilverPointLayer>(Page::SilverDraw,
                                  {.title = titles::silverDraw, .tab = kHubTab, .back = Page::Recruitment});

  // Parts of screens that only layouts create.
  Screens::add<CGoodsLayer>();
  Screens::add<CVipProgress>();
  Screens::add<CChongzhiGiftLayer>();
  Screens::add<CFirstChargeGiftLayer>();

  // Popups that other areas open.
  Screens::addSharedPopup(Screens::SharedPopup::StaminaBox, [](uint64_t) { offerStamina(); });
  // The treasures are a tab of the mall's page, which the caller has opened before.
  Screens::addSharedPopup(Screens::SharedPopup::TreasureShop, [](uint64_t) {
    if (g_ShoppingMallLayer) g_ShoppingMallLayer->SwitchToHighShop();
  });
}

}  // namespace Halvorn
