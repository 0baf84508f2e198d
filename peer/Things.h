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

// Something that a role can win, own or pay with.
struct Thing {
  enum Kind : uint8_t {
    Nothing,
    Item,
    Equipment,
    Skill,
    Hero,
    Ingots,
    Silver,
    Honour = 9,
    ForgePoints = 10,
    // These never stand in a message.
    SmeltingPoints = 100,
    Heraldry,
    Contribution,
    SkillPoints,
    PartnerCoins,
    HeartMethod,
  };

  Kind kind = Nothing;
  uint16_t id = 0;  // in the table of its kind
  uint32_t count = 1;
};
inline Thing item(uint16_t id, uint32_t count = 1) { return {Thing::Item, id, count}; }
inline Thing ingots(uint32_t count) { return {Thing::Ingots, 0, count}; }
inline Thing silver(uint32_t count) { return {Thing::Silver, 0, count}; }

// Tables name things by three cells: kind, id and count.
Thing thingAt(const Row& row, size_t column);
// All of so many places that hold one; each is so many columns wide.
std::vector<Thing> thingsAt(const Row& row, size_t column, size_t places, size_t width = 3);

void addCapped(uint32_t& money, uint32_t more);  // as far as clients can count
// Where a role keeps things of this kind; null for those that lie in its bag.
uint32_t* purse(Role& role, Thing::Kind kind);

// A thing that has come, as clients are told of it.
struct Gain {
  Thing thing;
  uint64_t uid = 0;                // of the object or the pile
  uint64_t innateSkill = 0;        // uid; of a hero
  std::array<int32_t, 4> stats{};  // of a piece of equipment
};

// Gives the role the thing; a reply or `sendGains` has to tell. Pieces of equipment, skills and heroes come one by one.
std::vector<Gain> give(World& world, Role& role, const Thing& thing);
void give(World& world, Role& role, const Thing& thing, std::vector<Gain>& gains);

// What the game pays for one of them. None for what nobody buys.
uint32_t priceOf(const World& world, Thing::Kind kind, uint16_t id);

// A new hero with its innate skill. Without a level of its own it has that of its player.
Hero& addHero(const World& world, Role& role, uint16_t id, uint16_t level = 0);
// What a piece like this gives, enhanced as far as it is.
void setMainValues(const World& world, Equipment& piece);
// Gives the piece stats of its own.
void rollStats(const World& world, Equipment& piece, Random& random);
// Enhances the piece by one, whatever that costs.
void grow(const World& world, Equipment& piece);
// Which stages of its divine attributes strengthen the lead hero, who wears it; 0 for none.
std::array<uint16_t, 2> activeDivine(const World& world, const Role& role, const Equipment& piece);
// A new piece with stats of its own.
Equipment& addEquipment(const World& world, Role& role, uint16_t id, Random& random);

// The heroes that players begin with have smaller ids than their partners.
constexpr int kLastLeadHero = 9;
// How many kinds of gear a hero can wear, from the first on.
inline int wearableKinds(const Hero& hero) { return hero.id <= kLastLeadHero ? 10 : 4; }
constexpr uint16_t kBreakthroughStone = 6001;  // an item
// Whether another hero becomes this one by breaking through; nobody begins with it.
bool isBreakthrough(const Table& heroes, int id);
// The ids of those that everybody begins with.
std::vector<uint16_t> partners(const World& world);

// The record of 23 bytes that many replies carry.
Body reward(const Gain& gain);
// The same with the stats behind a piece of equipment, and a list of such: their number comes first, and no money.
Body rewardWithStats(const Gain& gain);
Body rewardList(std::span<const Gain> gains);

}  // namespace peer
