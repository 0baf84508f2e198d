#pragma once

#include <any>
#include <array>
#include <cstdint>
#include <span>

#include "Classes/GameLogic/Hero.h"

// Requests about the player's heroes (main id 5) and the acupoints of the lead hero (main id 22). All functions return
// whether the request was sent; see Request::Send.
//
// Some structs below are request contexts: values that the client keeps with a request, because the reply doesn't
// repeat them.
namespace Halvorn::GameNet {

// --- Changes of a hero's properties

// Copy of a hero's properties before a request that can change them. It is the request context, or a part of it. The
// reply's handler compares the copy with the new properties, and shows the changes.
struct HeroSnapshot {
  explicit HeroSnapshot(const Data::CHero& hero) : uid(hero.uid), properties(hero.properties) {}

  uint64_t uid;
  std::array<float, Data::kHeroProperties> properties;
};

// Returns the HeroSnapshot of the lead hero as a request context. The context is empty if there is no lead hero.
std::any leadHeroSnapshot();

// --- The lineup: the heroes that fight for the player

// Moves a hero to a slot of the lineup. `from` is his present slot, or -1 if he is in the reserve. If the new slot has
// a hero, the two change places.
bool requestLineupSlot(uint64_t heroUid, int from, int to);

// Moves a hero from the reserve to the first free slot. If no slot is free, he replaces the weakest partner.
bool requestAnyLineupSlot(uint64_t heroUid);

// --- Training

// Requests attribute training, which changes strength, agility, intelligence and stamina at random.
// - `mode` is 1 for training that costs silver. For ingots, it is 2, 3 or 4, and a higher mode gives better results.
// - `times` is 1 or 10.
// - `wishes` is a mask that says which results the server applies. Bits 1 to 4 choose attributes. If none is chosen,
//   the server applies every result. Otherwise, at least one of the chosen attributes must rise. If bit 0 is set, all
//   of them must rise.
bool requestAttributeTraining(uint64_t heroUid, uint8_t mode, int times, uint16_t wishes);
// Request context of requestAttributeTraining.
struct AttributeTraining {
  uint64_t uid;  // the hero's unique id
};
// Result of one attribute training, as the reply contains it. "Mature" means training here.
struct [[gnu::packed]] _SHeroMature {
  uint64_t heroUid;    // nothing reads it
  int16_t changes[4];  // strength, agility, intelligence, stamina
  uint8_t applied;     // 1 if the hero got these changes
};
static_assert(sizeof(_SHeroMature) == 17);

// Requests aptitude training, which raises critical hits and toughness. The hero is trained once, or ten times at once.
bool requestAptitudeTraining(const Data::CHero& hero, bool isTenTimes);
// Request context of requestAptitudeTraining.
struct AptitudeTraining {
  uint16_t times;
  HeroSnapshot hero;
};

// Requests special training, which offers new values for five properties. `locked` contains the indexes of the
// properties whose values must stay the same.
bool requestSpecialTraining(uint64_t heroUid, std::span<const uint8_t> locked);
// Accepts the values that the last special training has offered.
bool acceptSpecialTraining(const Data::CHero& hero);
// Request context of acceptSpecialTraining.
struct AcceptedSpecialTraining {
  HeroSnapshot hero;
  std::array<uint8_t, 5> values;  // the accepted values
};

// --- Growth

// Raises the hero's primordial spirit by feeding items from a pile to it.
bool requestSpiritFeeding(uint64_t heroUid, uint64_t pileUid, uint16_t itemCount);
// Request context of requestSpiritFeeding.
struct RaisedSpirit {
  uint64_t hero;  // unique id
};

// Tries to turn the hero into a hero of the next quality. This uses up stones and duplicates, which are other heroes
// with the same id. `duplicates` are their unique ids.
bool requestBreakthrough(uint64_t heroUid, uint16_t stones, std::span<const uint64_t> duplicates);
// Request context of requestBreakthrough.
struct RequestedBreakthrough {
  uint64_t hero;  // unique id
};

// Requests a power transfer: the hero gets the experience of other heroes, who disappear. `consumedUids` are the unique
// ids of these other heroes.
bool requestPowerTransfer(uint64_t heroUid, std::span<const uint64_t> consumedUids);

// --- Acupoints: points on the lead hero's body that add properties once they are open

// Tries to open the next acupoint.
bool requestAcupointOpening();
// Opens the next meridian, which is a group of ten acupoints. This uses up `itemCount` items of a pile.
bool requestMeridianOpening(uint64_t pileUid, uint16_t itemCount);

}  // namespace Halvorn::GameNet
