#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerEquipmentScreens() {}

}  // namespace Halvorn
