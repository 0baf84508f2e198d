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

// Each day of a player's first week has a bonus, and so has each day of his first week as a VIP. Returns whether there
// is a bonus today for which openAnnouncementBoard hasn't shown a tip yet.
bool hasUnseenBonus();

// --- The season: duels between servers

// The season's popup covers the hub, but not the bars. So the hub's buttons do nothing while it is open, and the tabs
// of the bottom bar close it.
bool isSeasonPopupOpen();
void closeSeasonPopup();

// --- Other popups

// Returns whether the popup with the stages of the reincarnation is open. This popup also covers the bars.
bool isReincarnationOpen();

// Closes the mailbox and the information about the player. Called when the player leaves the hub.
void closeHubPopups();

}  // namespace Halvorn
