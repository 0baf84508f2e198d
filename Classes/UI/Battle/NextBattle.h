#pragma once

#include <string>

#include "Classes/GameLogic/BattleRecord.h"

namespace Halvorn {

// Chooses the next battle, and requests it from the server.
//
// The battles that the player has chosen come first. Screens add them to Data::g_battle.queue, and then open the battle
// page. While the queue is empty, the next battle is an *idle battle*: idle battles start by themselves, again and
// again, and all belong to one chapter of the story.
namespace NextBattle {

// --- Choices of the player ---

// Moves the idle battles to another chapter. Removes the battles against bosses from the queue.
void chooseIdleChapter(int chapter);
// Adds a battle against the boss of a chapter to the queue. The idle battles remain in their chapter.
void chooseBoss(int chapter);
// Calls chooseBoss if `boss` is true, and chooseIdleChapter if not.
void chooseChapter(int chapter, bool boss);
// Adds a battle against a noble house to the queue. The stages count from 1.
void chooseNobleHouse(int stage);

// If the player has chosen a chapter for the idle battles, sends his choice to the server. Does nothing if the server
// has confirmed the choice, or if its reply is still missing.
//
// The request for the next idle battle contains the choice, too. But it can come too late: the player may leave the
// game before, or want quick battles, which the client allows only after the confirmation.
void requestChosenChapter();

// Called when the server has sent the chapter of the idle battles.
void onIdleChapterReceived(int chapter);

// --- Titles ---

// The texts with which the battle page names a battle.
struct Title {
  std::string title;      // text above the battlefield
  std::string line;       // announces the battle while the player waits for it
  std::string shortLine;  // announces the battle during another one; empty if `line` is short enough
  int chapter = 0;        // 0 if the battle doesn't belong to a chapter of the story
  bool isBoss = false;    // whether the opponent is the chapter's boss

  // Returns whether the player has chosen this battle. All other battles are idle battles.
  bool isChosen() const { return chapter == 0 || isBoss; }
};
// Returns the title of the battle that the client will request next.
Title nextTitle();
// Returns the title of the battle that the client has requested last.
Title currentTitle();
// Returns the title of the battle whose record is played back.
Title playedTitle(const Data::CBattleData& record);

// --- The course of a battle ---

// Requests the next battle. Without a connection, requests an idle battle, and the chosen battles remain in the queue.
void request();

// Called if the record of the requested battle doesn't arrive. Gives this battle up, and requests an idle battle.
void requestIdleBattleInstead();

// Called if it is too early for the requested battle. The battle returns to the queue.
void postpone();

// Called when the playback of a battle begins. The client may have given up this battle before, because its record was
// late.
void begin(const Data::CBattleData& record);

// Called when the current battle is over, or when it is withdrawn after its request.
void endCurrent();

}  // namespace NextBattle
}  // namespace Halvorn
