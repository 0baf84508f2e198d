/*
 * Connects the equipment pages with their layer classes, titles and tabs, and sets which popup
 * shows the details of an item or a piece. The popups are created only when their callbacks run.
 */
#include "Classes/Base/Screens.h"

#include "Classes/Extern/Things.h"
#include "Classes/UI/Equipment/EquipHorseLayer.h"
#include "Classes/UI/Equipment/EquipInfoLayer.h"
#include "Classes/UI/Equipment/EquipJinjieLayer.h"
#include "Classes/UI/Equipment/EquipListLayer.h"
#include "Classes/UI/Equipment/PackageLayer.h"
#include "Classes/UI/Equipment/ToolInfoLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {
namespace {

namespace texts {
constexpr int equipment = 531, bag = 1574, mount = 1632, rankUp = 1731;
}

// Indexes in the tab bar.
constexpr int kHeroTab = 2, kBagTab = 3;

}  // namespace

void registerEquipmentScreens() {
  Screens::add<CPackageLayer>(Page::Bag, {.title = texts::bag, .tab = kBagTab});
  Screens::add<CEquipListLayer>(Page::EquipList, {.title = texts::equipment, .isForChoosing = true});
  Screens::add<CEquipJinjieLayer>(Page::RankUp, {.title = texts::rankUp});
  Screens::add<CEquipHorseLayer>(Page::Mount, {.title = texts::mount, .tab = kHeroTab, .back = Page::Heroes});

  // Passes the whole Thing because CToolInfoLayer needs its uid as well as its id: with uid 0 it
  // stays open without an owned pile, but otherwise it closes once the pile is gone.
  onOpenThingInfo(Thing::Item, [](const Thing& item) { openPopup<CToolInfoLayer>(item); });
  onOpenThingInfo(Thing::Equip, [](const Thing& piece) { openPopup<CEquipInfoLayer>(piece); });
}

}  // namespace Halvorn
