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
  // The update of the app, and the login.
  Screens::add<CUpdateLayer>(Page::Update);
  Screens::add<CLoginLayer>(Page::FirstLogin);
  Screens::add<CLoginAginLayer>(Page::ReturningLogin);
  Screens::add<CLoginSelectServerLayer>(Page::ServerList);

  // The choice of a role. The layout has a different name for this class than the code.
  Screens::add<LoginSelectAccountLayer>("LoginSelectHeroLayer");
  Screens::callAtLogout([] {
    if (g_LoginSelectAccountLayer) g_LoginSelectAccountLayer->removeFromParent();
  });

  // The creation of a role.
  Screens::add<CCreateInfoLayer>(Page::RoleCreation);
  Screens::add<CreateInfoLayerNew>();

  // No button of the game leads to these pages. They are kept for code that builds on the client.
  Screens::add<CCreateLayer>(Page::ClassChoice);
  Screens::add<CCreateNameLayer>(Page::RoleName);
  Screens::add<CIosLoginLayer>(Page::Splash);
  Screens::add<CStartInterfaceLayer>(Page::Loading);
}

}  // namespace Halvorn
