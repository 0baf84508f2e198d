#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerCampaignScreens() {}

}  // namespace Halvorn
