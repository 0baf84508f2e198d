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
    int page = 0;  // where "back" leads, if not to the heroes
  } choice;

  // Or the player picks pieces there, for a popup that opens again over the page.
  struct Picking {
    enum For : uint8_t { Nothing, Furnace, Feeding, Transform } purpose = Nothing;
    uint64_t target = 0;  // the divine piece that they are for
    int page = 0;
  } picking;
  std::vector<uint64_t> pSmeltEquip;  // what is picked

  uint64_t ranking = 0;        // the piece that the rank-up page shows
  int rankingOver = 0;         // and where its "back" leads
  bool equipSmeltTips = true;  // precious pieces are asked about, once a login

  // What the forge offers: an item or, with stats, a piece.
  struct Offer {
    uint16_t kind = 0, id = 0;
    std::array<int32_t, 4> stats{};
  } offer;

  std::vector<uint64_t> pSmeltDropEquip;  // unique ids of the pieces that no tip has told of yet
};
inline EquipmentState g_equipment;

}  // namespace Halvorn::Data
