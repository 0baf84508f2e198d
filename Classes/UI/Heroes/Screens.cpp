#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerHeroesScreens() {}

}  // namespace Halvorn
