#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "peer/Bytes.h"
#include "peer/Random.h"
#include "peer/Role.h"
#include "peer/Tables.h"

namespace peer {

struct World;

// --- Things: rewards and prices ---

// Something that a role can receive or pay: some objects of the same kind, or an amount of a currency.
struct Thing {
  enum Kind : uint8_t {
    Nothing = 0,

    // Objects.
    Item = 1,
    Equipment = 2,
    Skill = 3,
    Hero = 4,

    // Currencies.
    Ingots = 5,
    Silver = 6,
    Honour = 9,
    ForgePoints = 10,

    // More currencies, and heart methods. Messages never contain these numbers, because clients don't know them.
    SmeltingPoints = 100,
    Heraldry = 101,
    Contribution = 102,
    SkillPoints = 103,
    Glint = 104,
    HeartMethod = 105,
  };

  Kind kind = Nothing;
  uint16_t id = 0;  // id of the object's table row, or 0 for currencies
  uint32_t count = 1;
};
inline Thing item(uint16_t id, uint32_t count = 1) { return {Thing::Item, id, count}; }
inline Thing ingots(uint32_t count) { return {Thing::Ingots, 0, count}; }
inline Thing silver(uint32_t count) { return {Thing::Silver, 0, count}; }

// Returns the thing that three successive cells of a row describe: kind, id and count. `column` is the first one.
Thing thingAt(const Row& row, size_t column);
// Returns the things from several groups of cells. Each group begins with the three cells of thingAt(), and has `width`
// cells. Groups without a thing are left out.
std::vector<Thing> thingsAt(const Row& row, size_t column, size_t groups, size_t width = 3);

// --- Currencies ---

// Adds to a balance of a currency. The result is at most the highest number that clients can show.
void addCapped(uint32_t& balance, uint32_t amount);
// Returns the role's balance of a currency, so that the caller can change it. Returns null if the kind is no currency.
uint32_t* findBalance(Role& role, Thing::Kind kind);

// --- Receiving things ---

// A thing that a role has received, with the details that clients need to show it.
struct Gain {
  Thing thing;
  uint64_t uid = 0;                // uid of the object or the pile
  uint64_t innateSkill = 0;        // uid of a hero's innate skill
  std::array<int32_t, 4> stats{};  // of a piece of equipment, see Equipment::stats
};

// Gives the role a thing, and returns what the role has received. Each new hero, skill or piece of equipment is an
// element of its own.
//
// The function sends nothing. The caller must put the gains into a reply, or pass them to sendGains().
std::vector<Gain> give(World& world, Role& role, const Thing& thing);
// Gives the role a thing, and adds what the role has received to `gains`.
void give(World& world, Role& role, const Thing& thing, std::vector<Gain>& gains);

// Returns the silver that players get for selling one such object, or 0 if they can't sell it.
uint32_t sellPriceOf(const World& world, Thing::Kind kind, uint16_t id);

// --- Heroes ---

// Highest id of a lead hero, before or after his breakthroughs. All higher ids belong to partners.
constexpr int kLastLeadHero = 9;

// Id of the item that breakthroughs cost.
constexpr uint16_t kBreakthroughStone = 6001;

// Adds a new hero with his innate skill. With level 0, he always has the player's level.
Hero& addHero(const World& world, Role& role, uint16_t id, uint16_t level = 0);
// Returns whether a hero with this id is the result of another hero's breakthrough. No player begins with such a hero.
bool isBreakthroughResult(const Table& heroes, int id);
// Returns the ids of the partners with whom every player begins.
std::vector<uint16_t> startingPartners(const World& world);

// --- Equipment ---

// Returns the number of kinds of equipment that the hero can wear. Kinds are numbered from 1. The lead hero can wear
// all of them, and partners only the first ones.
inline int wearableKinds(const Hero& hero) {
  constexpr int kAllKinds = 10, kKindsOfPartners = 4;
  return hero.id <= kLastLeadHero ? kAllKinds : kKindsOfPartners;
}
// Returns the level that a hero needs to wear a piece. `piece` is its row in EquipBaseData.
int requiredLevel(const Row& piece);
// Returns the highest value that a stat of a piece can have. *Stats* are its random increases of the four attributes.
int highestStat(const Row& piece);

// Adds a new piece of equipment with random stats.
Equipment& addEquipment(const World& world, Role& role, uint16_t id, Random& random);
// Draws new stats for a piece.
void rollStats(const World& world, Equipment& piece, Random& random);
// Raises the enhancement of a piece by one level, and increases its main properties.
void raiseEnhancement(const World& world, Equipment& piece);
// Sets the main properties of a piece to the values for its id and its level of enhancement.
void setMainValues(const World& world, Equipment& piece);

// Returns the present stages of a piece's two divine attributes, as ids in ArtifactBasedata. 0 stands for an attribute
// without effect. Divine attributes only have an effect if the lead hero wears the piece, and a piece of every other
// kind. High stages also require that all of these pieces are enhanced to a certain level.
std::array<uint16_t, 2> activeDivineStages(const World& world, const Role& role, const Equipment& piece);

// --- Parts of messages ---

// Returns the record of 23 bytes that describes a received thing in most messages.
Body rewardRecord(const Gain& gain);
// Returns 20 bytes: the stats of a new piece of equipment, and the number of its open gem slots.
Body newPieceStats(const Gain& gain);
// Returns the result of rewardRecord(), and for a piece of equipment also that of newPieceStats().
Body rewardWithStats(const Gain& gain);
// Returns the number of received objects, and then the result of rewardWithStats() for each. Currencies and heart
// methods are left out.
Body rewardList(std::span<const Gain> gains);

}  // namespace peer
