#pragma once

// Popups of the hub that other files open, close or take into account.
namespace Halvorn {

// --- The announcement board
// The board shows either the board events, which are offers and contests for a limited time, or the server's notice.

// Opens the board with the events. If the player has a new bonus, also shows a tip about it.
void openAnnouncementBoard();
// Opens the board with the notice. Downloads the notice if the client doesn't have it yet.
void openNotice();
void closeAnnouncementBoard();

// Returns whether the player has a bonus for which openAnnouncementBoard hasn't shown a tip yet. There are bonuses for
// each day of a player's first week, and for each day of his first week as a VIP.
bool hasUnseenBonus();

// --- The season: duels between servers

// The season's popup covers the hub, but the buttons of the bars still work.
bool isSeasonPopupOpen();
void closeSeasonPopup();

// --- Others

// Returns whether the popup with the stages of the reincarnation is open. It covers the bars, too.
bool isReincarnationOpen();

// Closes the popups that don't stay open on other pages: the mailbox and the information about the player.
void closeHubPopups();

}  // namespace Halvorn
