#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerArenaScreens() {}

}  // namespace Halvorn
