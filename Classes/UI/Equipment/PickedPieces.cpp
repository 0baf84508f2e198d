/*
 * Resolves the picked uids through g_player on each call, so no pointer to a piece is kept between
 * calls.
 */
#include "Classes/UI/Equipment/PickedPieces.h"

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"

namespace Halvorn {

using Data::g_player;

std::vector<uint64_t>& pickedUids() { return Data::g_equipment.pSmeltEquip; }  // not only for smelting

std::vector<const Data::CEquip*> pickedPieces() {
  std::vector<const Data::CEquip*> pieces;
  for (const uint64_t uid : pickedUids()) {
    // Skips a lost piece but leaves its uid in the list.
    if (const Data::CEquip* piece = g_player.GetEquip(uid)) pieces.push_back(piece);
  }
  return pieces;
}

void unpickLostPieces() {
  std::erase_if(pickedUids(), [](uint64_t uid) { return !g_player.GetEquip(uid); });
}

}  // namespace Halvorn
