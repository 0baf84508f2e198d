#pragma once

#include <string>

namespace Halvorn {

// What the battle screen asks the server for next. Other screens choose it by setting a selector
// (Data::g_battle.NobleChapterId and its like) before they open the battle page; without one it is the chapter that
// fights on by itself.
namespace NextBattle {

// In place of whatever else was chosen. The chapter stays; its boss is for the next battle only.
void chooseChapter(int chapter, bool boss);
void chooseNobleHouse(int stage);

struct Title {
  std::string title;      // over the field
  std::string line;       // "next: ..."
  bool isChosen = false;  // by a screen
};
Title title();

// Sends the request and takes the selector back, so that a battle is asked for once. False when nothing could be sent.
bool request();
// The battle that was asked for is over, or never came: what was known of its kind belongs to it alone.
void forget();

}  // namespace NextBattle
}  // namespace Halvorn
