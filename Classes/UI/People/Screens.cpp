#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerPeopleScreens() {}

}  // namespace Halvorn
