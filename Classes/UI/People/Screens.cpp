/*
 * Registers the pages for settings, game help and the game master, which all have the hub as the
 * page to go back to, and two shared popups. It also ties the clean-up of chats and announcements
 * to the logout, and the recorder's update to the end of each frame.
 */
#include "Classes/Base/Screens.h"

#include "Classes/Base/Recorder.h"
#include "Classes/UI/People/GMLayer.h"
#include "Classes/UI/People/GmAnnouncementLayer.h"
#include "Classes/UI/People/HelpLayer.h"
#include "Classes/UI/People/OpenFunctionLayer.h"
#include "Classes/UI/People/SettingLayer.h"
#include "Classes/UI/Screens.h"

namespace Halvorn {
namespace {

namespace titles {  // text ids
constexpr int settings = 1790, gameHelp = 1961;
}

constexpr int kHubTab = 0;  // highlighted while these pages are shown

}  // namespace

void registerPeopleScreens() {
  Screens::add<CGameHelpLayer>(Page::GameHelp, {.title = titles::gameHelp, .tab = kHubTab, .back = Page::Hub});
  Screens::add<CSettingLayer>(Page::Settings, {.title = titles::settings, .tab = kHubTab, .back = Page::Hub});
  Screens::add<CGMLayer>(Page::GameMaster, {.back = Page::Hub});

  Screens::addSharedPopup(Screens::SharedPopup::Help, [](uint64_t topic) { openPopup<CHelpLayer>(topic); });
  // The number passed to a shared popup is ignored here, while the help popup above takes it as
  // its topic.
  Screens::addSharedPopup(Screens::SharedPopup::NewFunction, [](uint64_t) { announceNewFunction(); });

  Screens::callAtLogout(leaveChats);
  Screens::callAtLogout([] { ShowGmAnnouncement(""); });  // removes the current announcement
  Screens::callEveryFrame(Screens::Moment::EndOfFrame, [](float dt) { g_recorder.update(dt); });
}

}  // namespace Halvorn
