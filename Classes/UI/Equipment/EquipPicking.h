#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

// Lets the player pick pieces of equipment for a popup, such as the furnace. The popup closes, and the equipment list
// opens. When the player closes the list, the popup opens again with the picked pieces. PickedPieces.h has the
// functions that return these pieces.
namespace Halvorn {

// The popup for which the player picks pieces.
struct Picking {
  enum Purpose : uint8_t {
    // The player isn't picking pieces.
    Nothing,
    // The pieces are smelted.
    Furnace,
    // The pieces are fed to the divine piece `divinePieceUid`.
    Feeding,
    // The divine attributes of `divinePieceUid` are transferred to one piece.
    Transfer
  };
  Purpose purpose = Nothing;

  // Unique id of the divine piece for Feeding and Transfer. 0 for the other purposes.
  uint64_t divinePieceUid = 0;
};

// Closes all popups and opens the equipment list, in which the player picks pieces.
void openPickingList(Picking::Purpose purpose, uint64_t divinePieceUid = 0);

// Returns whether the player is picking pieces in the equipment list.
bool isPicking();

// Opens the popup for which the player has picked pieces, and shows these pieces in it.
void reopenPopup(const Picking& picking);

// Returns the highest number of pieces that the player can pick at once.
size_t maxPickedPieces(Picking::Purpose purpose);

// Returns the unique ids of all pieces that the player can pick, in the order of the list.
std::vector<uint64_t> pickableUids(const Picking& picking);

// --- Automatic picking ---
//
// A *spare* piece is one that isn't worth keeping (see isWorthKeeping). Automatic picking only takes such pieces.

// Replaces the picked pieces by the least valuable spare pieces. Picks as many as possible, up to maxPickedPieces.
void pickSparePieces(const Picking& picking);

// Returns whether pickSparePieces would find a piece.
bool hasSparePiece(const Picking& picking);

// Handles a tap on the button for automatic picking. If there are pieces, but no spare ones, a tip asks the player to
// pick them by hand.
void onAutoPickTapped(const Picking& picking);

// --- Valuable pieces ---

// Returns whether the piece is worth keeping: the player has invested much in it, or one of his heroes should wear it.
// The game never sells, smelts or feeds such a piece by itself. The player can do so after a confirmation.
bool isWorthKeeping(const Data::CEquip& piece);

// Returns whether the piece is worth keeping or has a high quality. The player must confirm the sale of such a piece.
//
// At first, he must also confirm its smelting. Once he has smelted a piece of high quality, the furnace only asks about
// pieces that are worth keeping.
bool isPrecious(const Data::CEquip& piece);

// --- Smelting points ---

// Returns the points that the player gets if he smelts the piece.
int smeltingPointsOf(const Data::CEquip& piece);

// Returns the points as a text, such as "熔炼值 +20". On days with a bonus, the text also names its multiplier.
std::string smeltingPointsText(int points);

}  // namespace Halvorn
