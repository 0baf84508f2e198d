#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerEventsScreens() {}

}  // namespace Halvorn
