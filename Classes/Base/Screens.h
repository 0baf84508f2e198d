#pragma once

#include <functional>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Pages.h"

// Registry of the screens. It allows Classes/Base and the areas of Classes/UI to open screens of other areas without
// including them. Each area has a function that registers its screens, and registerAll calls these functions. Opening a
// screen that isn't registered has no effect.
namespace Halvorn::Screens {

// --- Classes ---

// Registers a class that only layout files create, as a part of another screen. Classes that the code creates are
// registered automatically (see isRegisteredForLayouts). `name` is the name of the class in layout files.
template <class Screen>
void add(const std::string& name = classNameInLayouts(typeid(Screen))) {
  engine::layoutClasses().add(name, [] { return engine::make<Screen>(); });
}

// Registers a page:
//
//   Screens::add<CHeroLayer>(Page::Heroes, {.title = 1582, .tab = 2});
void addPage(int interfaceId, const PageOptions& options);
template <class Screen>
void add(Page::Id page, const PageOptions& options = {}) {
  add<Screen>();
  pageId<Screen> = page;
  addPage(page, options);
}

// Returns whether a page is registered.
bool hasPage(int interfaceId);
// Returns the options of a page, or the default options if the page isn't registered.
PageOptions pageOptions(int interfaceId);

// --- Popups that other areas open ---

enum class SharedPopup {
  // The argument of these three is the uid of a hero.
  PartnerTraining,
  PartnerSkills,
  HeartPractice,

  // The trials. The argument is their first chapter: 1 for the venture (chapters 1 to 3), 4 for the heart demons
  // (chapters 4 to 7).
  Trials,

  Reincarnation,

  // Explains a part of the game. The argument is the number of this topic.
  Help,

  // Offers stamina for ingots.
  StaminaBox,

  // Shows the rewards that the player has just received.
  ReceivedRewards,

  // Announces the next feature that the player's level has unlocked, if there is one that he hasn't seen yet.
  NewFunction,

  // The shop for VIPs. It isn't a popup, but a part of the mall's page, and opens only if this page is loaded.
  TreasureShop
};

// Registers the function that opens a popup:
//
//   addSharedPopup(SharedPopup::PartnerTraining, [](uint64_t heroUid) { openPopup<CMercenaryPeiyangLayer>(heroUid); });
void addSharedPopup(SharedPopup popup, std::function<void(uint64_t argument)> open);

// Opens a popup. Most popups need no argument.
void openSharedPopup(SharedPopup popup, uint64_t argument = 0);

// --- Functions that the main loop and the logout call ---

// Moments in the main loop (CRootScene::update) at which it calls registered functions.
enum class Moment {
  // Just after the messages of the frame were handled, while the player is in the game. Battles continue at this
  // moment.
  Battle,
  // At the end of the main loop, just before the refresh.
  EndOfFrame
};

// Registers a function that the main loop calls in every frame, whatever page is shown. Functions of the same moment
// are called in the order of their registration.
void callEveryFrame(Moment moment, std::function<void(float dt)> function);
// Calls the functions of a moment. Only the main loop does this.
void runFrameFunctions(Moment moment, float dt);

// Registers a function that is called when the player leaves the game. The function ends something that a login has
// begun, such as the chat. Pages, bars and popups close without such a function.
void callAtLogout(std::function<void()> function);
// Calls the functions that were given to callAtLogout. Only CRootScene::ReleaseGameInterface does this.
void runLogoutFunctions();

// --- Registration ---

// Registers the classes that all areas share.
void addShared();

// Registers the screens of all areas. Called once, at the start of the program. Defined in Classes/UI/Screens.cpp.
void registerAll();

}  // namespace Halvorn::Screens
