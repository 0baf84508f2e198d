#include "Classes/UI/Screens.h"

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
  Screens::add<CLoginLayer>(Page::FirstLogin);
  Screens::add<CLoginAginLayer>(Page::ReturningLogin);
  Screens::add<CLoginSelectServerLayer>(Page::ServerList);
  Screens::add<LoginSelectAccountLayer>("LoginSelectHeroLayer");
  Screens::callAtLogout([] {
    if (g_LoginSelectAccountLayer) g_LoginSelectAccountLayer->removeFromParent();
  });
  Screens::add<CCreateInfoLayer>(Page::RoleCreation);
  Screens::add<CreateInfoLayerNew>();
  Screens::add<CCreateLayer>(Page::ClassChoice);  // nothing opens it
  Screens::add<CCreateNameLayer>(Page::RoleName);
  Screens::add<CIosLoginLayer>(Page::Splash);         // nothing opens it
  Screens::add<CStartInterfaceLayer>(Page::Loading);  // nothing opens it
  Screens::add<CUpdateLayer>(Page::Update);
}

}  // namespace Halvorn
