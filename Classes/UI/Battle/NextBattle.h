#pragma once

#include <string>

#include "Classes/GameLogic/BattleRecord.h"

namespace Halvorn {

// Chooses the next battle and requests it from the server. Battles that the player has chosen come first. Screens add
// them to Data::g_battle.queue, and then open the battle page. While none of them waits, the next battle is an idle
// battle of the player's chapter.
namespace NextBattle {

// --- Choices of the player

// Moves the idle battles to another chapter. Removes the waiting battles against bosses from the queue.
void chooseIdleChapter(int chapter);
// Adds a battle against the boss of a chapter to the queue. The idle battles remain in their chapter.
void chooseBoss(int chapter);
// Calls chooseBoss or chooseIdleChapter.
void chooseChapter(int chapter, bool boss);
// Adds a battle against a noble house to the queue.
void chooseNobleHouse(int stage);

// Requests the chapter that the player has chosen, unless the server has confirmed it or will do so soon. The next idle
// battle would bring the choice to the server, too. But before it, the player may leave the game or start quick
// battles.
void requestChosenChapter();

// Called when the server has sent the chapter of the idle battles.
void onIdleChapterReceived(int chapter);

// --- Titles

// Texts by which the battle page names a battle.
struct Title {
  std::string title;    // above the battlefield
  std::string line;     // announces the next battle while the player waits for it
  std::string aside;    // announces it during another battle; empty if `line` is short enough
  int chapter = 0;      // 0 if the battle doesn't belong to a chapter of the story
  bool isBoss = false;  // whether the opponent is the chapter's boss

  // Returns whether the player has chosen this battle. All others are idle battles.
  bool isChosen() const { return chapter == 0 || isBoss; }
};
// Returns the title of the battle that the client will request next.
Title next();
// Returns the title of the battle that the client has requested last.
Title current();
// Returns the title of the battle whose record is played back.
Title playedTitle(const Data::CBattleData& record);

// --- The course of a battle

// Requests the next battle. Without a connection, the chosen battles remain in the queue.
void request();

// Called if the requested battle doesn't arrive. Gives it up, and requests an idle battle.
void requestIdleBattleInstead();

// Called if it is too early for the requested battle. The battle returns to the queue.
void postpone();

// Called when a battle begins. It may be a late one, which the client has given up already.
void begin(const Data::CBattleData& record);

// Called when the battle is over, or when it is withdrawn after its request.
void end();

}  // namespace NextBattle
}  // namespace Halvorn
