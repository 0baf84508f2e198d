#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <vector>

namespace Halvorn::Data {

// The furnace, the forge and the markers of better equipment.
struct EquipmentState {
  // --- The furnace
  std::vector<uint64_t> pSmeltEquip;      // unique ids of pieces that the player has picked to smelt or to feed
  std::vector<uint64_t> pSmeltDropEquip;  // unique ids of new pieces that no tip has shown yet
  bool equipSmeltTips = true;             // the furnace asks about pieces of high quality, until one is smelted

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
