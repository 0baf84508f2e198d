#pragma once

#include <string>

#include "Classes/GameLogic/BattleRecord.h"

namespace Halvorn {

// What the battle screen asks the server for next: what other screens have put into Data::g_battle.queue before they
// opened the battle page, and when nothing waits there, the chapter that fights on by itself.
namespace NextBattle {

// Where the battles go on from now. A boss only waits for its turn; whoever chooses a chapter wants it no more.
void chooseChapter(int chapter, bool boss);
// For who leaves soon, or wants quick battles, the next battle comes too late to tell the servers.
void goToChosenChapter();
// The servers say where the battles are.
void onIdleChapterReceived(int chapter);
void chooseNobleHouse(int stage);

struct Title {
  std::string title;    // over the field
  std::string line;     // "next: ..."
  std::string aside;    // the same in the corner, while another battle is played
  int chapter = 0;      // 0 when it is not of the story
  bool isBoss = false;  // of the chapter
  bool isChosen() const { return chapter == 0 || isBoss; }
};
Title next();
Title current();                            // that was asked for last
Title of(const Data::CBattleData& battle);  // that is played, wherever the player wants to go on

// Asks for what was announced. Without a connection it keeps its place.
void request();
// No battle came: asks for one of the chapter.
void requestAgain();
// This one has come, however late.
void begin(const Data::CBattleData& battle);
// The server has refused it as too early.
void postpone();
// The battle is over: what was known of its kind belonged to it alone.
void end();

}  // namespace NextBattle
}  // namespace Halvorn
