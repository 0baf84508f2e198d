#include "Classes/UI/Login/Screens.h"

#include "Classes/Base/Screens.h"
#include "Classes/UI/Login/CreateInfoLayer.h"
#include "Classes/UI/Login/CreateInfoLayerNew.h"
#include "Classes/UI/Login/LoginAginLayer.h"
#include "Classes/UI/Login/LoginLayer.h"
#include "Classes/UI/Login/RolePicker.h"
#include "Classes/UI/Login/SelectServerLayer.h"
#include "Classes/UI/Login/UpdateLayer.h"

namespace Halvorn {

void registerLoginScreens() {
  Screens::add<CLoginLayer>("CLoginLayer", 1);
  Screens::add<CLoginAginLayer>("CLoginAginLayer", 2);
  Screens::add<CLoginSelectServerLayer>("CLoginSelectServerLayer", 3);
  Screens::add<LoginSelectAccountLayer>("LoginSelectHeroLayer");
  Screens::add<CCreateInfoLayer>("CCreateInfoLayer", 6);
  Screens::add<CreateInfoLayerNew>("CreateInfoLayerNew");
  Screens::add<CUpdateLayer>("CUpdateLayer", 117);
}

}  // namespace Halvorn
