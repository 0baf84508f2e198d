#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <vector>

namespace Halvorn::Data {

// The furnace, the forge and the markers of better equipment.
struct EquipmentState {
  // --- The furnace
  // Unique ids of the pieces that the player has picked for the furnace, or to feed or change a divine piece.
  std::vector<uint64_t> pSmeltEquip;
  // The furnace asks before it takes a piece of high quality. It stops asking once the player has smelted one.
  bool equipSmeltTips = true;

  // Unique ids of the pieces in the last drop message. Tips show them with the item that they were in.
  std::vector<uint64_t> pSmeltDropEquip;

  // --- The forge
  // What the forge offers: an item, or a piece with these stats.
  struct Offer {
    uint16_t kind = 0;  // a ThingKind
    uint16_t id = 0;
    std::array<int32_t, 4> stats{};
  } offer;

  // --- Markers
  // Kinds of equipment, from 1, of which the player has gained a better piece without seeing it yet. Bit 0 stands for
  // any kind. Use UpdateBlink, hasBetterEquip and forgetBetterEquip.
  std::bitset<11> better;
};
inline EquipmentState g_equipment;

}  // namespace Halvorn::Data
