#include "Classes/Base/Screens.h"

#include "Classes/UI/Login/Screens.h"

namespace Halvorn {

void Screens::registerAll() {
  addShared();
  registerLoginScreens();
}

}  // namespace Halvorn
