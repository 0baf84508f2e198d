#include "Classes/Base/Screens.h"

#include "Classes/Base/ConvenientUILayer.h"
#include "Classes/UI/Equipment/EquipInfoLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/EquipQhLayer.h"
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
  Screens::addConfirmAction(ExpandBag, [](int) { BuyExpandPackage(); });
  onOpenThing(Thing::Item, [](const Thing& item) { openPopup<CToolInfoLayer>(item); });
  onOpenThing(Thing::Equip, [](const Thing& piece) { openPopup<CEquipInfoLayer>(piece); });
}

}  // namespace Halvorn
