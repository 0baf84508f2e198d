#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <vector>

namespace Halvorn::Data {

// The furnace, the forge and the markers of better equipment.
struct EquipmentState {
  // --- The furnace

  // Unique ids of the pieces that the player has picked: for the furnace, to feed a divine piece, or to transfer a
  // divine attribute.
  std::vector<uint64_t> pSmeltEquip;
  // Whether the furnace asks for confirmation before it smelts any piece of high quality. After the first such piece,
  // it asks only if a hero could use the piece, or if the player has spent much on it.
  bool equipSmeltTips = true;

  // Unique ids of the pieces from the last drop message. When the player uses a chest or another item that contains
  // equipment, this message has its content, and the tip about the item lists these pieces.
  std::vector<uint64_t> pSmeltDropEquip;

  // --- The forge

  // Offer that the player can forge: an item, or a piece with these stats.
  struct Offer {
    uint16_t kind = 0;  // a ThingKind
    uint16_t id = 0;
    std::array<int32_t, 4> stats{};
  } offer;

  // --- Markers

  // Kinds of equipment for which the player has gained a better piece, but hasn't looked at it yet: bit n for kind n,
  // and bit 0 for any kind. Use UpdateBlink, hasBetterEquip and forgetBetterEquip.
  std::bitset<11> better;
};
inline EquipmentState g_equipment;

}  // namespace Halvorn::Data
