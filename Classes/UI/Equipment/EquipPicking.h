#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "Classes/GameLogic/GameObject.h"

// Lets the player pick pieces of equipment for a popup. The popup closes, and the equipment list opens. When the player
// leaves the list, the popup opens again with the picked pieces. Their unique ids are in Data::g_equipment.pSmeltEquip.
namespace Halvorn {

// What the player picks pieces for.
struct Picking {
  enum Purpose : uint8_t {
    Nothing,
    Furnace,   // to smelt the pieces
    Feeding,   // to feed the pieces to the divine piece `target`
    Transform  // to transfer the divine attributes of `target` to one piece
  };
  Purpose purpose = Nothing;

  // Unique id of a divine piece. The furnace needs none.
  uint64_t target = 0;
};

// Closes all popups and opens the equipment list, in which the player picks pieces.
void pickEquipment(Picking::Purpose purpose, uint64_t target = 0);

// Returns whether the player is picking pieces in the equipment list.
bool isPicking();

// Opens the popup again for which the player has picked pieces.
void reopenPopup(const Picking& picking);

// Returns how many pieces the popup takes.
size_t maxPickedPieces(Picking::Purpose purpose);

// Returns the unique ids of all pieces that the player can pick, in the order of the list.
std::vector<uint64_t> pickable(const Picking& picking);

// --- Automatic picking ---
//
// The game itself picks only *spare* pieces: those that aren't worth keeping (see isMissed).

// Picks as many spare pieces as the popup takes, the least valuable ones first. They replace the picked pieces.
void pickPlainest(const Picking& picking);

// Returns whether pickPlainest would find a piece.
bool hasPlainPiece(const Picking& picking);

// Handles a tap on the button for automatic picking. If only pieces are left that are worth keeping, a tip asks the
// player to pick them by hand.
void pickByButton(const Picking& picking);

// --- Valuable pieces ---

// Returns whether the piece is worth keeping: the player has invested much in it, or one of his heroes should wear it.
// Such a piece is never sold, smelted or fed automatically. If the player does this by hand, he must confirm it.
bool isMissed(const Data::CEquip& piece);

// Returns whether the piece is worth keeping or has a high quality. The player must confirm the sale of such a piece.
// The furnace asks him, too, until he has smelted a piece of high quality. From then on, it only asks about pieces that
// are worth keeping.
bool isPrecious(const Data::CEquip& piece);

// --- Smelting points ---

// Returns the points that the player gets if he smelts the piece.
int smeltingPoints(const Data::CEquip& piece);

// Returns the points as a text, such as "熔炼值 +20". On days with a bonus, the text also names its multiplier.
std::string smeltingGain(int points);

}  // namespace Halvorn
