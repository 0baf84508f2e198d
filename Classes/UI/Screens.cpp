#include "Classes/Base/Screens.h"

#include "Classes/UI/Battle/Screens.h"
#include "Classes/UI/Hub/Screens.h"
#include "Classes/UI/Login/Screens.h"

namespace Halvorn {

void Screens::registerAll() {
  addShared();
  registerLoginScreens();
  registerHubScreens();
  registerBattleScreens();
}

}  // namespace Halvorn
