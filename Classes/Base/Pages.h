#pragma once

#include <cstdint>
#include <utility>

#include "engine/Node.h"

namespace Halvorn {

// Interface ids of the pages. Some tables name pages by these ids, too.
namespace Page {
constexpr int kLastId = 156;  // also counts popups and parts
enum Id : int {
  FirstLogin = 1,
  ReturningLogin = 2,
  ServerList = 3,
  RaceChoice = 5,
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
  PremiumDraw = 82,
  SilverDraw = 83,
  Splash = 97,
  Guide = 99,
  Activities = 106,
  Vitality = 108,
  Loading = 116,
  Update = 117,
  BattleBegin = 118,
  Friends = 125,
  Partners = 130,
  BossIntro = 137,
  BossDetail = 138,
  GuildHall = 139,
  GuildList = 141,
  GuildRanks = 145,
  NobleHouse = 150,
  Mount = 151
};
}  // namespace Page

// Returns the layout file of an interface id. Only pages need this: popups and parts of screens name their files
// themselves.
const char* GameLayoutFile(uint32_t id);

// Settings of a page, given to Screens::add: which bars are shown with it, and what "back" does.
struct PageOptions {
  static constexpr int kTabOfPageBefore = -1;

  // Text id of the title. A page with a title has the news line, the currency bar and the tab bar.
  int title = 0;

  // Index of the highlighted tab. A page with a tab but no title has the news line, the tab bar and, at tab 0, the
  // player's card. A page with neither has no bars.
  int tab = kTabOfPageBefore;

  // Page to which "back" always leads. 0 means the page from which the player came.
  int back = 0;

  // On this page, the player chooses something for another page, which then opens. "Back" on the other page skips this
  // one.
  bool isForChoosing = false;
};

namespace Game {

// Shows a page. Its layout is read when it is opened for the first time.
void OpenInterface(int id);

// Returns the id of the shown page, or 0 if there is none.
int shownInterface();

// Loads a page and lets it run without showing it. This is how battles begin before the player opens their page.
void LoadInterface(int id);

// Returns a page from the cache. Loads it first if it isn't there. Returns null if it can't be loaded.
engine::Node* loadPage(int id);

// Shows a page that has just been given something else to show. If the page is open already, it requests its data and
// is drawn again.
void showPage(int id);

}  // namespace Game

// Interface id of the page that has the class Screen. Set by Screens::add.
template <class Screen>
inline int pageId = 0;

// Opens a page for a certain hero, piece or the like. The arguments go to the page's Initialize:
//
//   openPage<CEquipJinjieLayer>(piece);
//
// The page keeps these values until it is opened for something else. If the object no longer exists by then, the page's
// updateLayer calls goBack().
template <class Screen, class... Arguments>
void openPage(Arguments&&... arguments) {
  auto* page = dynamic_cast<Screen*>(Game::loadPage(pageId<Screen>));
  if (!page) return;
  page->Initialize(std::forward<Arguments>(arguments)...);
  Game::showPage(pageId<Screen>);
}

// Opens the page from which the player came. The hub and the pages of the other tabs begin a new history. In the layout
// of a page, OnBtn_Close_Click and OnBtn_Return_Click do the same.
void goBack();

}  // namespace Halvorn
