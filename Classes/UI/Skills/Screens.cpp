#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerSkillsScreens() {}

}  // namespace Halvorn
