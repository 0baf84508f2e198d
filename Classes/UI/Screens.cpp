#include "Classes/Base/Screens.h"

#include "Classes/UI/Battle/Screens.h"
#include "Classes/UI/Login/Screens.h"

namespace Halvorn {

void Screens::registerAll() {
  addShared();
  registerLoginScreens();
  registerBattleScreens();
}

}  // namespace Halvorn
