#pragma once

#include <cstdint>

// The kinds of things that rewards and shops contain. Tables and messages use the same numbers, but in the records of
// drops, all numbers are lower by 1.
//
// The class Thing, with which screens show things, has the same constants: for example, Thing::Item.
namespace Halvorn::ThingKind {

enum Kind : int32_t {
  None = 0,

  // Objects
  Item = 1,
  Equip = 2,
  Skill = 3,
  Hero = 4,

  // Currencies and points
  Ingots = 5,
  Silver = 6,
  Stamina = 7,
  Energy = 8,  // arena energy
  Honour = 9,
  ForgePoints = 10,

  // A technique that a hero practises. It has an id, but isn't in the bag.
  HeartMethod = 13
};

// Returns whether things of this kind are objects, which have an id and lie in the bag. Most other kinds are amounts.
constexpr bool isObject(int32_t kind) { return kind >= Item && kind <= Hero; }

}  // namespace Halvorn::ThingKind
