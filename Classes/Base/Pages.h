#pragma once

#include <cstdint>
#include <utility>

#include "engine/Node.h"

namespace Halvorn {

// The pages, by interface id.
namespace Page {
constexpr int kLastId = 156;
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

// The layout file of a page, and of much else that has an interface id. Most screens name theirs themselves.
const char* GameLayoutFile(uint32_t page);

// What the frame does for a page, besides showing and drawing it; Screens::add says it.
struct PageFrame {
  static constexpr int kAsBefore = -1;
  int title = 0;               // text of the bars; with a tab alone the player's card stands there
  int tab = kAsBefore;         // that is lit; without either there are no bars
  int back = 0;                // where "back" always leads, if not to the page before
  bool isForChoosing = false;  // whoever goes on from there has chosen, and comes back to the page before it
};

namespace Game {

// Shows the page of that interface id, building it from its layout the first time. The usual way to go anywhere.
void OpenInterface(int id);
int shownInterface();  // 0 before the first one

// Builds the page and lets it run without showing it; the battle begins so.
void LoadInterface(int id);

engine::Node* keptPage(int id);  // built the first time
void showPage(int id);           // and asks and draws anew when it is shown already: it may be about something else now

}  // namespace Game

template <class Screen>
inline int pageId = 0;  // Screens::add knows it

// Opens a page with what it is about, which goes to its Initialize, as with openPopup:
//
//   openPage<CEquipJinjieLayer>(piece);
//
// It keeps that until it is opened with something else. When that is gone, its updateLayer leads back: goBack().
template <class Screen, class... Arguments>
void openPage(Arguments&&... arguments) {
  auto* page = dynamic_cast<Screen*>(Game::keptPage(pageId<Screen>));
  if (!page) return;
  page->Initialize(std::forward<Arguments>(arguments)...);
  Game::showPage(pageId<Screen>);
}

// To the page from which the player has come. The hub and the tabs begin a new way, and who opens a page that lies on
// his way is back there. OnBtn_Close_Click and OnBtn_Return_Click do it in the layout of every page.
void goBack();

}  // namespace Halvorn
