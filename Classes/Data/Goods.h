#pragma once

#include <cstdint>

#include "Classes/Data/Columns.h"

namespace Halvorn {

// One part of a reward or a price, such as three swords or 500 silver.
struct Goods {
  int32_t kind;   // a ThingKind; 0 for an empty entry
  int32_t id;     // id in the kind's table; unused for currencies
  int32_t count;  // number of things, or amount

  static Columns<Goods> columns() { return {&Goods::kind, &Goods::id, &Goods::count}; }
};

}  // namespace Halvorn
