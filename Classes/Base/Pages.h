#pragma once

#include <cstdint>
#include <utility>

#include "engine/Node.h"

namespace Halvorn {

// Interface ids of the pages. Some tables contain these ids, too.
namespace Page {
enum Id : int {
  FirstLogin = 1,
  ReturningLogin = 2,
  ServerList = 3,
  ClassChoice = 5,
  RoleCreation = 6,
  RoleName = 7,
  Hub = 8,
  Heroes = 9,
  StoryMap = 10,
  Adventures = 11,
  Arena = 12,
  Mall = 13,
  Settings = 19,
  Battle = 20,
  EquipList = 21,
  HeroList = 23,
  Bag = 24,
  RankUp = 26,
  Skills = 27,
  Training = 33,
  HeroPicker = 34,
  SkillUpgrade = 35,
  SkillExploration = 39,
  SkillExchange = 40,
  PowerTransfer = 41,
  Lineup = 42,
  GameMaster = 80,
  Recruitment = 81,
  IngotDraw = 82,
  SilverDraw = 83,
  Splash = 97,
  GameHelp = 99,
  Activities = 106,
  Vitality = 108,
  Loading = 116,
  Update = 117,
  BattleBegin = 118,
  InvitedPlayers = 125,
  Partners = 130,
  WorldBossIntro = 137,
  WorldBoss = 138,
  GuildHall = 139,
  GuildList = 141,
  GuildRanks = 145,
  NobleHouse = 150,
  Mount = 151
};

// The highest interface id. Popups and parts of screens have interface ids, too.
constexpr int kLastId = 156;
constexpr bool isInterfaceId(int id) { return id >= 1 && id <= kLastId; }
}  // namespace Page

// Returns the layout file that the table in LayoutFiles.cpp has for an interface id. To load a page, use pageLayout
// instead: some files in the table don't exist.
const char* GameLayoutFile(uint32_t id);

// Settings of a page, given to Screens::add. They determine the bars that are shown with the page, and the effect of
// "back".
struct PageOptions {
  static constexpr int kTabOfPreviousPage = -1;

  // Text id of the title. A page with a title has the news line, the currency bar and the tab bar.
  int title = 0;

  // Index of the highlighted tab. A page with a tab but no title has the news line, the tab bar and, at tab 0, the
  // player's card. A page with neither has no bars.
  int tab = kTabOfPreviousPage;

  // Id of the page that "back" always opens. 0 stands for the previous page.
  int back = 0;

  // True if the player chooses something on this page, and another page then opens for the chosen thing. "Back" on the
  // other page skips this one.
  bool isForChoosing = false;
};

// --- Opening pages ---

namespace Game {

// Shows a page. The first time, this reads its layout.
void OpenInterface(int id);

// Returns the id of the shown page, or 0 if there is none.
int shownPageId();

// Loads a page and adds it to the scene, but doesn't show it. The battle page needs this, because battles begin before
// the player opens it.
void LoadInterface(int id);

// The two steps of openPage, between which the page gets its arguments.

// Returns a page from the cache, or loads it. Returns null if that fails.
engine::Node* findOrLoadPage(int id);
// Shows a page that got new arguments. If it is shown already, requests its data and draws it again.
void showInitializedPage(int id);

}  // namespace Game

// Interface id of the page whose class is Screen. Set by Screens::add.
template <class Screen>
inline int pageId = 0;

// Shows a page for a certain hero, piece of equipment or the like. The arguments go to the page's Initialize:
//
//   openPage<CEquipJinjieLayer>(piece);
//
// The page keeps the arguments until openPage is called again, even while other pages are shown. In the meantime, the
// player can sell the piece, for example. The page's updateLayer must then call goBack().
template <class Screen, class... Arguments>
void openPage(Arguments&&... arguments) {
  auto* page = dynamic_cast<Screen*>(Game::findOrLoadPage(pageId<Screen>));
  if (!page) return;
  page->Initialize(std::forward<Arguments>(arguments)...);
  Game::showInitializedPage(pageId<Screen>);
}

// Opens the previous page, or the page that PageOptions::back names. In the layout of a page, OnBtn_Close_Click and
// OnBtn_Return_Click do the same.
//
// "Back" uses a history of pages. When the player opens the hub or the page of another tab, the history is cleared.
// When he opens a page that is already in the history, the pages after this one are removed.
void goBack();

}  // namespace Halvorn
