#pragma once

#include <array>
#include <bitset>
#include <cstdint>
#include <vector>

namespace Halvorn::Data {

struct EquipmentState {
  std::vector<uint64_t> pSmeltEquip;  // what is picked for the furnace and its like
  bool equipSmeltTips = true;         // the furnace asks about pieces of high quality, once a login

  std::bitset<11> better;  // gained, and not seen yet: see UpdateBlink

  // What the forge offers: an item or, with stats, a piece.
  struct Offer {
    uint16_t kind = 0, id = 0;
    std::array<int32_t, 4> stats{};
  } offer;

  std::vector<uint64_t> pSmeltDropEquip;  // unique ids of the pieces that no tip has told of yet
};
inline EquipmentState g_equipment;

}  // namespace Halvorn::Data
