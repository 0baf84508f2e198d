#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerGuildScreens() {}

}  // namespace Halvorn
