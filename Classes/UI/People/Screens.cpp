#include "Classes/Base/Screens.h"

#include "Classes/Base/Recorder.h"
#include "Classes/Base/RootScene.h"
#include "Classes/UI/People/GMLayer.h"
#include "Classes/UI/People/GmAnnouncementLayer.h"
#include "Classes/UI/People/HelpLayer.h"
#include "Classes/UI/People/MailLayer.h"
#include "Classes/UI/People/PlayerInfoLayer.h"
#include "Classes/UI/People/PlayerShengJiLayer.h"
#include "Classes/UI/People/SettingLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {

void registerPeopleScreens() {
  Screens::add<CGameHelpLayer>("CGameHelpLayer", Page::Guide);
  Screens::addDoor(Screens::Door::Help, [](uint64_t topic) { openPopup<CHelpLayer>(topic); });
  Screens::addDoor(Screens::Door::NewFunction, [](uint64_t) { tellNewFunction(); });
  Screens::add<CSettingLayer>("CSettingLayer", Page::Settings);
  Screens::add<CGMLayer>("CGMLayer", Page::GameMaster);  // nothing opens it
  Screens::addClosing(leaveChats);
  Screens::addClosing([] { ShowGmAnnouncement(""); });
  Screens::everyFrame(Screens::Moment::Afterwards, [](float dt) { g_recorder.update(dt); });
}

}  // namespace Halvorn
