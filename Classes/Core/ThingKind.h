#pragma once

#include <cstdint>

// What kind of thing something is, as rewards and shops count them. Records of drops begin with items at 0. Where there
// are `Thing`s, these names are among theirs: `Thing::Item`.
namespace Halvorn::ThingKind {

enum Kind : int32_t {
  None,
  Item,
  Equip,
  Skill,
  Hero,
  Ingots,
  Silver,
  Stamina,
  Energy,
  Honour,
  ForgePoints,
  HeartMethod = 13
};
// What lies in the bag. Most of the others are amounts.
constexpr bool isObject(int32_t kind) { return kind >= Item && kind <= Hero; }

}  // namespace Halvorn::ThingKind
