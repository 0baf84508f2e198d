#pragma once

#include <string>

#include "Classes/GameLogic/BattleRecord.h"

namespace Halvorn {

// Decides which battle comes next, and requests it from the server.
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
// Adds the battle of a stage of the noble houses to the queue. The stages count from 1.
void chooseNobleHouse(int stage);

// If the player has chosen a chapter for the idle battles, sends his choice to the server. Does nothing if the server
// has confirmed the choice, or if the client still waits for the confirmation.
//
// The request for the next idle battle contains the chapter, too. But before this request, the player may leave the
// game, or want quick battles, which the client allows only after the confirmation.
void requestChosenChapter();

// Call this when the server has sent the current chapter of the idle battles.
void onIdleChapterReceived(int chapter);

// --- Titles ---

// The texts with which the battle page names a battle.
struct Title {
  std::string title;  // text above the battlefield
  std::string line;   // announcement during the countdown
  // Announcement while another battle is played back. Empty if `line` is short enough for it.
  std::string shortLine;

  int chapter = 0;      // 0 for battles outside the story
  bool isBoss = false;  // whether the opponent is the chapter's boss

  // Returns whether the player has chosen this battle. All other battles are idle battles.
  bool isChosen() const { return chapter == 0 || isBoss; }
};

// Returns the title of the battle that the client will request next.
Title nextTitle();
// Returns the title of the battle that the client has requested, and that hasn't begun yet.
Title currentTitle();
// Returns the title of the battle whose record is played back.
Title playedTitle(const Data::CBattleData& record);

// --- The course of a battle ---

// Requests the next battle. While the connection is lost, requests an idle battle instead, because any request is lost
// then. The battles that the player has chosen remain in the queue until the connection is back.
void request();

// Call this if the record of the requested battle doesn't arrive. Gives up the requested battle, and requests an idle
// battle.
void requestIdleBattleInstead();

// Call this if the request for the current battle came too early. The battle returns to the queue.
void postpone();

// Call this when the playback of a battle begins. If the client has given up this battle because its record was late,
// makes it the current battle again.
void begin(const Data::CBattleData& record);

// Call this when the current battle is over, or when the server has cancelled it.
void endCurrent();

}  // namespace NextBattle
}  // namespace Halvorn
