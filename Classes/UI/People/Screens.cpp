#include "Classes/Base/Screens.h"

#include "Classes/Base/Recorder.h"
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
  Screens::add<CGameHelpLayer>(Page::GameHelp, {.title = 1961, .tab = 0, .back = Page::Hub});
  Screens::addSharedPopup(Screens::SharedPopup::Help, [](uint64_t topic) { openPopup<CHelpLayer>(topic); });
  Screens::addSharedPopup(Screens::SharedPopup::NewFunction, [](uint64_t) { tellNewFunction(); });
  Screens::add<CSettingLayer>(Page::Settings, {.title = 1790, .tab = 0, .back = Page::Hub});
  Screens::add<CGMLayer>(Page::GameMaster, {.back = Page::Hub});  // nothing opens it
  Screens::callAtLogout(leaveChats);
  Screens::callAtLogout([] { ShowGmAnnouncement(""); });
  Screens::callEveryFrame(Screens::Moment::EndOfFrame, [](float dt) { g_recorder.update(dt); });
}

}  // namespace Halvorn
