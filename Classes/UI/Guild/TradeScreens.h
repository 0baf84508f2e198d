#pragma once

#include <cstddef>

// Functions that open the popups of the guild's trade. If the player can't use a popup yet, it stays closed, and a tip
// shows the reason.
namespace Halvorn {

void openTradeMain();
void openTradeSkills();
void openRobbery();

// --- Escorts ---

// Opens the player's most urgent escort, for example one whose rewards he can collect. If he has no escort, he can
// start one.
void openMostUrgentEscort();

// Opens the escort of the hero in this slot of the bag. If he has none, the player can start a new one with him.
void openEscort(int bagSlot);

// --- Herb trips ---

// Both functions return whether they have opened the popup of a herb trip.

// Opens the most urgent trip, for example that of a hero who has returned.
bool openMostUrgentHerbTrip();

// Opens the trip of the hero with this index in herbGatherers(). If this hero isn't unlocked yet, opens the trip of the
// first unlocked one.
bool openHerbTrip(size_t gathererIndex = 0);

}  // namespace Halvorn
