#pragma once

#include <cstdint>

#include "Classes/Data/Columns.h"

namespace Halvorn {

// One part of a reward or a price: items, equipment, skills, heroes or an amount, such as silver. Kinds 1 to 4 are
// those of ThingKind, and `id` names a row of their table. The meaning of the other kinds depends on the table that
// contains the goods. Kind 0 stands for nothing.
struct Goods {
  int32_t kind, id, count;

  static Columns<Goods> columns() { return {&Goods::kind, &Goods::id, &Goods::count}; }
};

}  // namespace Halvorn
