#pragma once

// Sweeps of the bosses of chapters, and further attempts at these bosses.
//
// The player has a number of attempts, which counts for the bosses of all chapters together. Each victory uses up an
// attempt, and so does each sweep. Without attempts, the player can use a ticket, which is an item, or pay ingots.
namespace Halvorn {

// Sweeps the boss of a chapter: the player gets the rewards without a battle. If this costs a ticket or ingots, asks
// the player first. If the sweep is impossible, shows a tip with the reason.
void sweepBoss(int chapter);

// Asks the player whether to use a ticket for another battle against the boss. If he has no ticket, shows a tip. The
// battle starts when the server has confirmed the use of the ticket.
void offerBossTicket();

// Asks the player whether to buy another attempt for ingots. If he has enough attempts, shows a tip.
void offerBossAttempt();

}  // namespace Halvorn
