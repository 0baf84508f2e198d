#pragma once

#include <cstdint>
#include <vector>

namespace Halvorn::Data {

struct EquipmentState {
  // For whom the equipment list offers pieces, and of which kind; no hero: it only shows them.
  struct Choice {
    uint64_t hero = 0;
    uint8_t kind = 0;
  } choice;

  uint64_t punching = 0;                  // the piece that gets a hole
  bool autoExchangeBaoshi = false;        // the gems go over to the new piece
  bool IsSellEquip = false;               // what changes next is the price of a sale
  std::vector<uint64_t> pSmeltDropEquip;  // unique ids of the pieces that no tip has told of yet
};
inline EquipmentState g_equipment;

}  // namespace Halvorn::Data
