#pragma once

#include <string>

#include "Classes/GameLogic/GameObject.h"

namespace Halvorn {

// Determines which pieces of equipment the bag shows. The player never combines a kind with a quality.
struct EquipFilter {
  int kind = 0;     // 1 to 10, or 0 for all kinds
  int quality = 0;  // 1 to 6, or 0 for all qualities; 6 also stands for all divine pieces
  bool includesWornPieces = false;

  bool matches(const Data::CEquip& piece) const;

  // Returns the title of the button that opens the popup with the filter.
  std::string title() const;

  // These functions return the names of a single kind and a single quality.
  static const char* kindName(int kind);
  static const char* qualityName(int quality);
};

}  // namespace Halvorn
