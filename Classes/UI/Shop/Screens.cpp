#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerShopScreens() {}

}  // namespace Halvorn
