#pragma once

#include <string>

#include "Classes/GameLogic/GameObject.h"

namespace Halvorn {

// Determines which pieces of equipment the bag shows: all pieces, one kind, or one quality.
struct EquipFilter {
  int kind = 0;     // 1 to 10, or 0 for all kinds
  int quality = 0;  // 1 to 6, or 0 for all qualities; divine pieces always count as 6
  bool includesWornPieces = false;

  bool matches(const Data::CEquip& piece) const;

  // Returns the name of the chosen kind or quality. If none is chosen, returns the word "filter".
  std::string title() const;

  // Returns the name of a quality from 1 to 6.
  static const char* qualityName(int quality);
};

}  // namespace Halvorn
