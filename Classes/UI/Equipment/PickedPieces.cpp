#include "Classes/UI/Equipment/PickedPieces.h"

#include "Classes/GameLogic/Player.h"
#include "Classes/GameLogic/State/Equipment.h"

namespace Halvorn {

using Data::g_equipment;
using Data::g_player;

std::vector<const Data::CEquip*> pickedPieces() {
  std::vector<const Data::CEquip*> pieces;
  for (const uint64_t uid : g_equipment.pSmeltEquip) {
    if (const Data::CEquip* piece = g_player.GetEquip(uid)) pieces.push_back(piece);
  }
  return pieces;
}

void unpickAllPieces() { g_equipment.pSmeltEquip.clear(); }

void unpickLostPieces() {
  std::erase_if(g_equipment.pSmeltEquip, [](uint64_t uid) { return !g_player.GetEquip(uid); });
}

}  // namespace Halvorn
