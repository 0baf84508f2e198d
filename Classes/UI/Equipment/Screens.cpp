#include "Classes/Base/Screens.h"

#include "Classes/UI/Equipment/EquipBestQhLayer.h"
#include "Classes/UI/Equipment/EquipHorseLayer.h"
#include "Classes/UI/Equipment/EquipInfoLayer.h"
#include "Classes/UI/Equipment/EquipJinjieLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/EquipQhLayer.h"
#include "Classes/UI/Equipment/EquipXiangqianLayer.h"
#include "Classes/UI/Equipment/EquipXilianLayer.h"
#include "Classes/UI/Equipment/PackageLayer.h"
#include "Classes/UI/Equipment/ToolInfoLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerEquipmentScreens() {
  Screens::add<CPackageLayer>("CPackageLayer", Page::Bag);
  Screens::add<CEquipListLayer>("CEquipListLayer", Page::EquipList);
  Screens::add<CEquipQhLayer>("CEquipQhLayer");
  Screens::add<CEquipXilianLayer>("CEquipXilianLayer");
  Screens::add<CEquipXiangqianLayer>("CEquipXiangqianLayer");
  Screens::add<CEquipHorseLayer>("CEquipHorseLayer", Page::Mount);
  Screens::add<CEquipBestQhLayer>("CEquipBestQhLayer");
  Screens::add<CEquipJinjieLayer>("CEquipJinjieLayer", Page::RankUp);
  onOpenThing(Thing::Item, [](const Thing& item) { openPopup<CToolInfoLayer>(item); });
  onOpenThing(Thing::Equip, [](const Thing& piece) { openPopup<CEquipInfoLayer>(piece); });
}

}  // namespace Halvorn
