#include "Classes/UI/Screens.h"

#include "Classes/Base/RootScene.h"
#include "Classes/Base/Screens.h"
#include "Classes/UI/Login/CreateInfoLayer.h"
#include "Classes/UI/Login/CreateInfoLayerNew.h"
#include "Classes/UI/Login/CreateLayer.h"
#include "Classes/UI/Login/CreateNameLayer.h"
#include "Classes/UI/Login/IosLoginLayer.h"
#include "Classes/UI/Login/LoginAginLayer.h"
#include "Classes/UI/Login/LoginLayer.h"
#include "Classes/UI/Login/RolePicker.h"
#include "Classes/UI/Login/SelectServerLayer.h"
#include "Classes/UI/Login/StartInterfaceLayer.h"
#include "Classes/UI/Login/UpdateLayer.h"

namespace Halvorn {

void registerLoginScreens() {
  Screens::add<CLoginLayer>("CLoginLayer", Page::FirstLogin);
  Screens::add<CLoginAginLayer>("CLoginAginLayer", Page::ReturningLogin);
  Screens::add<CLoginSelectServerLayer>("CLoginSelectServerLayer", Page::ServerList);
  Screens::add<LoginSelectAccountLayer>("LoginSelectHeroLayer");
  Screens::add<CCreateInfoLayer>("CCreateInfoLayer", Page::RoleCreation);
  Screens::add<CreateInfoLayerNew>("CreateInfoLayerNew");
  Screens::add<CCreateLayer>("CCreateLayer", Page::RaceChoice);  // nothing opens it
  Screens::add<CCreateNameLayer>("CCreateNameLayer", Page::RoleName);
  Screens::add<CIosLoginLayer>("CIosLoginLayer", Page::Splash);               // nothing opens it
  Screens::add<CStartInterfaceLayer>("CStartInterfaceLayer", Page::Loading);  // nothing opens it
  Screens::add<CUpdateLayer>("CUpdateLayer", Page::Update);
}

}  // namespace Halvorn
