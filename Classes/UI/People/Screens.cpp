#include "Classes/Base/Screens.h"

#include "Classes/Base/RootScene.h"
#include "Classes/UI/People/HelpLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerPeopleScreens() {
  Screens::add<CGameHelpLayer>("CGameHelpLayer", Page::Guide);
  Screens::add<CHelpLayer>("CHelpLayer");
  Screens::addDoor(Screens::Door::Help, [](uint64_t topic) { openPopup<CHelpLayer>(topic); });
}

}  // namespace Halvorn
