#include "Classes/Base/Screens.h"

#include "Classes/UI/Equipment/BaoshiHechengLayer.h"
#include "Classes/UI/Equipment/BaoshiJinjieLayer.h"
#include "Classes/UI/Equipment/BaoshiListLayer.h"
#include "Classes/UI/Equipment/EquipBestQhLayer.h"
#include "Classes/UI/Equipment/EquipFastForgeLayer.h"
#include "Classes/UI/Equipment/EquipGodFeedLayer.h"
#include "Classes/UI/Equipment/EquipGodTransformLayer.h"
#include "Classes/UI/Equipment/EquipHorseLayer.h"
#include "Classes/UI/Equipment/EquipInfoLayer.h"
#include "Classes/UI/Equipment/EquipJinjieLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/EquipNormalForgeLayer.h"
#include "Classes/UI/Equipment/EquipQhLayer.h"
#include "Classes/UI/Equipment/EquipSmeltLayer.h"
#include "Classes/UI/Equipment/EquipXiangqianLayer.h"
#include "Classes/UI/Equipment/EquipXilianLayer.h"
#include "Classes/UI/Equipment/PackageFilter.h"
#include "Classes/UI/Equipment/PackageLayer.h"
#include "Classes/UI/Equipment/PackageSale.h"
#include "Classes/UI/Equipment/ToolInfoLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerEquipmentScreens() {
  Screens::add<CPackageLayer>("CPackageLayer", Page::Bag);
  Screens::add<CPackageSale>("CPackageSale");
  Screens::add<CPackageFilter>("CPackageFilter");
  Screens::add<CToolInfoLayer>("CToolInfoLayer");
  Screens::add<CEquipInfoLayer>("CEquipInfoLayer");
  Screens::add<CEquipListLayer>("CEquipListLayer", Page::EquipList);
  Screens::add<CEquipItemLayer>("CEquipItemLayer");
  Screens::add<CEquipQhLayer>("CEquipQhLayer");
  Screens::add<CEquipXilianLayer>("CEquipXilianLayer");
  Screens::add<CEquipXiangqianLayer>("CEquipXiangqianLayer");
  Screens::add<CBaoshiListLayer>("CBaoshiListLayer");
  Screens::add<CBaoshiListItem>("CBaoshiListItem");
  Screens::add<CBaoshiHechengLayer>("CBaoshiHechengLayer");
  Screens::add<CEquipHorseLayer>("CEquipHorseLayer", Page::Mount);
  Screens::add<CEquipSmeltLayer>("CEquipSmeltLayer");
  Screens::add<CEquipFastForgeLayer>("CEquipFastForgeLayer");
  Screens::add<CEquipFastForgeItem>("CEquipFastForgeItem");
  Screens::add<CEquipNormalForgeLayer>("CEquipNormalForgeLayer");
  Screens::add<CBaoshiJinjieLayer>("CBaoshiJinjieLayer");
  Screens::add<CEquipBestQhLayer>("CEquipBestQhLayer");
  Screens::add<CEquipGodFeedLayer>("CEquipGodFeedLayer");
  Screens::add<CEquipGodTransformLayer>("CEquipGodTransformLayer");
  Screens::add<CEquipJinjieLayer>("CEquipJinjieLayer", Page::RankUp);
  onOpenThing(Thing::Item, [](const Thing& item) { openPopup<CToolInfoLayer>(item); });
  onOpenThing(Thing::Equip, [](const Thing& piece) { openPopup<CEquipInfoLayer>(piece); });
}

}  // namespace Halvorn
