#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace Halvorn::Data {

struct EquipmentState {
  // For whom the equipment list offers pieces, and of which kind; no hero: it only shows them.
  struct Choice {
    uint64_t hero = 0;
    uint8_t kind = 0;
    // Or the list picks pieces for the furnace, which opens again over this page.
    int furnaceOver = 0;
  } choice;

  std::vector<uint64_t> pSmeltEquip;  // picked for the furnace
  bool equipSmeltTips = true;         // precious pieces are asked about, once a login

  // What the forge offers: an item or, with stats, a piece.
  struct Offer {
    uint16_t kind = 0, id = 0;
    std::array<int32_t, 4> stats{};
  } offer;

  uint64_t punching = 0;                  // the piece that gets a hole
  bool autoExchangeBaoshi = false;        // the gems go over to the new piece
  bool IsSellEquip = false;               // what changes next is the price of a sale
  std::vector<uint64_t> pSmeltDropEquip;  // unique ids of the pieces that no tip has told of yet
};
inline EquipmentState g_equipment;

}  // namespace Halvorn::Data
