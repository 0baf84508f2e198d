#pragma once

#include <cstdint>

#include "Classes/Data/Columns.h"

namespace Halvorn {

// One part of a reward or a price. `kind` says what it consists of:
// - 0: nothing.
// - 1 to 4: items, pieces of equipment, skills or heroes, as in ThingKind. `id` is the id of their table row.
// - Above 4: an amount, for example of silver. Each table that contains goods has its own list of these kinds.
struct Goods {
  int32_t kind, id, count;

  static Columns<Goods> columns() { return {&Goods::kind, &Goods::id, &Goods::count}; }
};

}  // namespace Halvorn
