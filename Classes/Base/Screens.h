#pragma once

#include <functional>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Pages.h"

// Registry of the screens, through which Classes/Base and the areas of Classes/UI use screens without including them.
// Each area has a function that registers its screens here; Classes/UI/Screens.cpp calls all these functions. Whatever
// isn't registered does nothing.
namespace Halvorn::Screens {

// --- Classes ---

// Registers a class that only layouts create, as a part of other screens. `name` is its name in the layouts.
template <class Screen>
void add(const std::string& name = layoutName(typeid(Screen))) {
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
// Returns the options of a page, or the default options if it isn't registered.
PageOptions pageOptions(int interfaceId);

// --- Popups that other areas open ---

enum class Dialog {
  // These need the uid of a hero.
  PartnerTraining,
  PartnerSkills,
  HeartPractice,

  // The trials. Need the number of the first chapter: 1 for the venture (chapters 1 to 3), 4 for the heart demons
  // (chapters 4 to 7).
  HeartDemons,

  Reincarnation,

  // Needs the number of the topic.
  Help,

  // Offers stamina for ingots.
  StaminaBox,

  // Shows the rewards that the player has just received.
  ReceivedRewards,

  // Shows the next function that the player's level has unlocked, if he hasn't seen it yet.
  NewFunction,

  // Switches the mall's page to the shop for VIPs. No popup, and without an effect if the page isn't loaded.
  TreasureShop
};

// Registers how a popup opens:
//
//   addDialog(Dialog::PartnerTraining, [](uint64_t heroUid) { openPopup<CMercenaryPeiyangLayer>(heroUid); });
void addDialog(Dialog dialog, std::function<void(uint64_t number)> open);

// Opens a popup. `number` is the uid, chapter or topic that it needs.
void openDialog(Dialog dialog, uint64_t number = 0);

// --- Functions of the main loop and the logout ---

enum class Moment {
  // After the handling of replies. Only while the player is in the game.
  Battle,
  // At the end of the main loop, just before the refresh.
  Afterwards
};

// Registers a function that the main loop calls in every frame, whatever page is shown. Functions of the same moment
// are called in the order of their registration.
void everyFrame(Moment moment, std::function<void(float dt)> step);
// Calls the functions of a moment. Only the main loop does this.
void runFrameFunctions(Moment moment, float dt);

// Registers a function that is called when the player leaves the game. Pages, bars and popups close without such a
// function.
void addClosing(std::function<void()> close);
// Calls these functions. Only CRootScene::ReleaseGameInterface does this.
void runLogoutFunctions();

// --- Registration ---

// Registers the classes that all areas share.
void addShared();

// Registers the screens of all areas. Called once, at the start of the program.
void registerAll();

}  // namespace Halvorn::Screens
