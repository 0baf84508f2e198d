#pragma once

#include <cstdint>

#include "Classes/Data/Columns.h"

namespace Halvorn {

// What a reward or a price consists of. The first kinds of ThingKind, up to heroes, name a template by its id; further
// kinds are amounts (silver, ingots, ...) and differ by table. Kind 0 is an empty place.
struct Goods {
  int32_t kind, id, count;

  static Columns<Goods> columns() { return {&Goods::kind, &Goods::id, &Goods::count}; }
};

}  // namespace Halvorn
