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
  Screens::add<CPackageLayer>(Page::Bag, {.title = 1574, .tab = 3});
  Screens::add<CEquipListLayer>(Page::EquipList, {.title = 531, .isForChoosing = true});
  Screens::add<CEquipQhLayer>();
  Screens::add<CEquipXilianLayer>();
  Screens::add<CEquipXiangqianLayer>();
  Screens::add<CEquipHorseLayer>(Page::Mount, {.title = 1632, .tab = 2, .back = Page::Heroes});
  Screens::add<CEquipBestQhLayer>();
  Screens::add<CEquipJinjieLayer>(Page::RankUp, {.title = 1731});
  onOpenThingInfo(Thing::Item, [](const Thing& item) { openPopup<CToolInfoLayer>(item); });
  onOpenThingInfo(Thing::Equip, [](const Thing& piece) { openPopup<CEquipInfoLayer>(piece); });
}

}  // namespace Halvorn
