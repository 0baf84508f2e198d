#pragma once

// Sweeps of the bosses of chapters, and further attempts at these bosses.
//
// A victory over such a boss takes one of the player's attempts, and so does a sweep. A player without attempts can use
// a ticket, which is an item, or pay ingots.
namespace Halvorn {

// Sweeps the boss of a chapter: the player gets the rewards without a battle. If this costs a ticket or ingots, asks
// the player first.
void sweepBoss(int chapter);

// Asks the player whether to use a ticket. If he agrees, he gets another attempt, and the handler of the server's reply
// starts the battle against the boss that the story map shows. If he has no ticket, shows a tip.
void offerBossTicket();

// Asks the player whether to buy another attempt for ingots.
void offerBossAttempt();

}  // namespace Halvorn
