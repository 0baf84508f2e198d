#pragma once

#include <functional>
#include <string>

#include "Classes/Base/GameLayer.h"
#include "Classes/Base/Pages.h"

// What the frame of the game knows about its screens. Each area of Classes/UI has one function that adds its rows here
// (Classes/UI/Screens.cpp calls them all); what has no row yet does nothing when it is asked for.
namespace Halvorn::Screens {

// A class that only layouts make, as a part of other screens. They call it by its own name, if not by another one.
template <class Screen>
void add(const std::string& name = layoutName(typeid(Screen))) {
  engine::layoutClasses().add(name, [] { return engine::make<Screen>(); });
}

// A class that is a page:
//
//   Screens::add<CHeroLayer>(Page::Heroes, {.title = 1582, .tab = 2});
void addPage(int interfaceId, const PageFrame& frame);
template <class Screen>
void add(Page::Id page, const PageFrame& frame = {}) {
  add<Screen>();
  pageId<Screen> = page;
  addPage(page, frame);
}
bool hasPage(int interfaceId);
PageFrame frameOf(int interfaceId);

// What else ends when the player leaves the game. Pages, bars and popups go by themselves.
void addClosing(std::function<void()> close);
void closeAll();

// Popups that other areas open. Their area says how, in its Screens.cpp; until then nothing happens:
//
//   addDialog(Dialog::PartnerTraining, [](uint64_t hero) { openPopup<CMercenaryPeiyangLayer>(hero); });
enum class Dialog {
  PartnerTraining,  // of a hero
  PartnerSkills,    // of a hero
  HeartPractice,    // of a hero
  HeartDemons,      // and the rush river, by the first chapter
  Reincarnation,
  Help,             // about a topic
  StaminaBox,       // where stamina is bought
  ReceivedRewards,  // what the last award has brought
  NewFunction,      // that a level has opened, if the player has not heard of it yet
  TreasureShop      // of the VIPs, in the mall
};
void addDialog(Dialog dialog, std::function<void(uint64_t about)> open);
void openDialog(Dialog dialog, uint64_t about = 0);

// What runs in every frame of the main loop, whatever page is shown, in the order of adding.
enum class Moment {
  Battle,     // while the player is in the game
  Afterwards  // when everything else has been done
};
void everyFrame(Moment moment, std::function<void(float dt)> step);
void runFrame(Moment moment, float dt);

// The tips and boxes that all areas share.
void addShared();

// Adds the rows of every area; called once at start-up.
void registerAll();

}  // namespace Halvorn::Screens
