/*
 * Gives roles their rewards, creates heroes and equipment from the tables of the game, and writes
 * the gains into messages. A table row becomes a Thing, give() adds it to a balance, a pile of
 * items or the role's objects, and the resulting Gain holds what the record functions need. The
 * main values of equipment follow from its id and enhancement alone, so they can be computed again
 * at any time, while its stats are rolled at random. Functions that depend on the lead hero take
 * the first one in `role.heroes`, so that list must not be empty.
 */
#include "peer/Things.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <string>

#include "peer/Columns.h"
#include "peer/HeartMethods.h"
#include "peer/World.h"

namespace peer {
namespace {

// Highest balance of a currency. Clients store balances as signed numbers.
constexpr uint32_t kMaxBalance = std::numeric_limits<int32_t>::max();

// Returns the lowest level of enhancement among the pieces that the lead hero wears. Returns 0 if he doesn't wear a
// piece of every kind.
int lowestEnhancement(const Role& role) {
  // This counts worn pieces, not their kinds, so it relies on a hero wearing at most one piece of
  // each kind.
  constexpr int kKinds = 10;
  constexpr int kHighestEnhancement = 20;
  int wornPieces = 0;
  int lowest = kHighestEnhancement;
  for (const Equipment& piece : role.equipment) {
    if (piece.wearer != role.heroes.front().uid) continue;
    ++wornPieces;
    lowest = std::min<int>(lowest, piece.enhancement);
  }
  return wornPieces < kKinds ? 0 : lowest;
}

// Returns the stage of a divine attribute that is in force, or null. Each stage requires that all pieces of the lead
// hero are enhanced to a certain level. If they aren't, an earlier stage is in force.
const Row* activeStage(const World& world, const Role& role, uint16_t reachedStage) {
  if (reachedStage == 0) return nullptr;

  // Without an enhanced piece of every kind, not even the first stage is in force.
  const int lowestLevel = lowestEnhancement(role);
  if (lowestLevel == 0) return nullptr;

  const Table& stages = world.tables["ArtifactBasedata"];
  // Goes back from the reached stage until one is in force. With a lowest level of 7, a stage that
  // requires 10 is skipped, and its predecessor that requires 5 is returned. An unknown id gives
  // the empty row, which requires 0 and ends the loop at once.
  const Row* stage = &stages[reachedStage];
  while (stage->number(ArtifactColumn::RequiredLevel) > lowestLevel) {
    const int previous = stage->number(ArtifactColumn::Previous);
    if (previous == 0) return nullptr;
    stage = &stages[previous];
  }
  return stage;
}

// Gives the role one hero, skill, piece of equipment or heart method.
Gain giveObject(World& world, Role& role, Thing::Kind kind, uint16_t id) {
  constexpr uint16_t kFirstLevel = 1;  // of new heroes
  // The count is 1 because each object has a uid of its own, and a gain has room for only one.
  Gain gain{.thing = {kind, id, 1}};
  switch (kind) {
    case Thing::Equipment: {
      const Equipment& piece = addEquipment(world, role, id, world.random);
      gain.uid = piece.uid;
      // The gain keeps the stats, so that newPieceStats() can write them later without access to
      // the role.
      gain.stats = piece.stats;
      return gain;
    }
    case Thing::Skill:
      gain.uid = role.skills.emplace_back(role.newUid(), id).uid;
      return gain;
    case Thing::Hero: {
      const Hero& hero = addHero(world, role, id, kFirstLevel);
      gain.uid = hero.uid;
      gain.innateSkill = hero.battleSkills[0];
      return gain;
    }
    case Thing::HeartMethod:
      gain.uid = addHeartMethod(world, role, id);
      return gain;
    default:
      // give() handles currencies and items before it calls this function, so they must not arrive
      // here.
      throw std::logic_error("there are no things of kind " + std::to_string(kind));
  }
}

}  // namespace

// --- Things: rewards and prices ---

Thing thingAt(const Row& row, size_t column) {
  // A thing takes up three neighbouring columns, in this order.
  enum Offset : size_t { Kind = 0, Id = 1, Count = 2 };
  return {static_cast<Thing::Kind>(row.number(column + Kind)), static_cast<uint16_t>(row.number(column + Id)),
          static_cast<uint32_t>(row.number(column + Count))};
}

// `width` is the distance between the first columns of two groups: with column 5, 3 groups and
// width 4, the things begin in columns 5, 9 and 13.
std::vector<Thing> thingsAt(const Row& row, size_t column, size_t groups, size_t width) {
  std::vector<Thing> things;
  for (size_t i = 0; i < groups; ++i) {
    const Thing thing = thingAt(row, column + i * width);
    if (thing.kind != Thing::Nothing) things.push_back(thing);
  }
  return things;
}

// --- Currencies ---

void addCapped(uint32_t& balance, uint32_t amount) {
  // Computing the remaining room first avoids an overflow in the sum. A balance of 2147483000 has
  // room for 647, so adding 1000 gives 2147483647. If a balance is above the limit already, the
  // room is 0 and it stays as it is.
  const uint32_t maxIncrease = kMaxBalance - std::min(balance, kMaxBalance);
  balance += std::min(amount, maxIncrease);
}

// The pointer leads into the role itself, so writing to it changes the balance. Null means that
// the kind isn't a currency kept here, and give() uses this to tell currencies from other things.
uint32_t* findBalance(Role& role, Thing::Kind kind) {
  switch (kind) {
    case Thing::Ingots:
      return &role.ingots;
    case Thing::Silver:
      return &role.silver;
    case Thing::Honour:
      return &role.honour;
    case Thing::ForgePoints:
      return &role.forgePoints;
    case Thing::SmeltingPoints:
      return &role.smeltingPoints;
    case Thing::Heraldry:
      return &role.heraldry;
    case Thing::Contribution:
      return &role.contribution;
    case Thing::SkillPoints:
      return &role.skillPoints;
    case Thing::Glint:
      return &role.partnerCoins;
    default:
      return nullptr;
  }
}

// --- Receiving things ---

void give(World& world, Role& role, const Thing& thing, std::vector<Gain>& gains) {
  if (uint32_t* balance = findBalance(role, thing.kind)) {
    addCapped(*balance, thing.count);
    gains.push_back({thing});
    return;
  }

  if (thing.kind == Thing::Item) {
    const uint64_t pileUid = role.addItem(thing.id, thing.count);
    // Items that land in the same pile share one gain, also across several calls with the same
    // `gains`: 3 and then 2 of an item are reported as 5.
    const auto earlierGain = std::ranges::find(gains, pileUid, &Gain::uid);
    if (earlierGain == gains.end()) {
      gains.push_back({thing, pileUid});
    } else {
      earlierGain->thing.count += thing.count;
    }
    return;
  }

  // Three equal pieces of equipment become three gains with a count of 1, as each has its own uid
  // and stats.
  for (uint32_t i = 0; i < thing.count; ++i) {
    gains.push_back(giveObject(world, role, thing.kind, thing.id));
  }
}

std::vector<Gain> give(World& world, Role& role, const Thing& thing) {
  std::vector<Gain> gains;
  give(world, role, thing, gains);
  return gains;
}

uint32_t sellPriceOf(const World& world, Thing::Kind kind, uint16_t id) {
  const auto price = [&](const char* table, size_t column) {
    return static_cast<uint32_t>(world.tables[table][id].number(column));
  };
  switch (kind) {
    case Thing::Item:
      return price("ItemBaseData", ItemColumn::SellPrice);
    case Thing::Equipment:
      return price("EquipBaseData", EquipmentColumn::SellPrice);
    case Thing::Hero:
      return price("HeroBaseData", HeroColumn::SellPrice);
    default:
      return 0;
  }
}

// --- Heroes ---

Hero& addHero(const World& world, Role& role, uint16_t id, uint16_t level) {
  Hero& hero = role.heroes.emplace_back();
  hero.uid = role.newUid();
  hero.id = id;
  hero.level = level;

  const auto skillId = static_cast<uint16_t>(world.tables["HeroBaseData"][id].number(HeroColumn::Skill));
  // Without a skill in the table, or with an unknown hero id, the skill slots keep their initial
  // values.
  if (skillId == 0) return hero;
  // The innate skill is an object of its own in the role. The hero refers to it by its uid, in the
  // first slot for battles and the first for the arena.
  const Skill& innateSkill = role.skills.emplace_back(role.newUid(), skillId);
  hero.battleSkills[0] = innateSkill.uid;
  hero.arenaSkills[0] = innateSkill.uid;
  return hero;
}

bool isBreakthroughResult(const Table& heroes, int id) {
  return std::ranges::any_of(heroes, [&](const Row& hero) { return hero.number(HeroColumn::BreakThroughHero) == id; });
}

std::vector<uint16_t> startingPartners(const World& world) {
  const Table& heroes = world.tables["HeroBaseData"];
  std::vector<uint16_t> ids;
  for (const Row& hero : heroes) {
    const int id = hero.number(HeroColumn::Id);
    // If the row of hero 200 names 201 as its breakthrough, 201 is left out, because it is reached
    // through 200. Lead heroes are left out by their low ids.
    if (id > kLastLeadHero && !isBreakthroughResult(heroes, id)) ids.push_back(static_cast<uint16_t>(id));
  }
  return ids;
}

// --- Equipment ---

int requiredLevel(const Row& piece) {
  // A level limit of 60 gives a required level of 50. In highestStat(), the same limit gives 65.
  constexpr int kLevelsBelowLimit = 10;
  return piece.number(EquipmentColumn::LevelLimit) - kLevelsBelowLimit;
}

int highestStat(const Row& piece) {
  constexpr int kPointsAboveLimit = 5;
  return piece.number(EquipmentColumn::LevelLimit) + kPointsAboveLimit;
}

Equipment& addEquipment(const World& world, Role& role, uint16_t id, Random& random) {
  Equipment& piece = role.equipment.emplace_back();
  piece.uid = role.newUid();
  // The id must be set before the calls below, since both find the table row through it.
  piece.id = id;
  for (size_t i = 0; i < piece.divine.size(); ++i) {
    piece.divine[i] = static_cast<uint16_t>(world.tables["EquipBaseData"][id].number(EquipmentColumn::Divine + i));
  }
  setMainValues(world, piece);
  rollStats(world, piece, random);
  return piece;
}

void rollStats(const World& world, Equipment& piece, Random& random) {
  const int highest = highestStat(world.tables["EquipBaseData"][piece.id]);
  for (int32_t& stat : piece.stats) {
    stat = random.between(1, highest);
  }
}

void raiseEnhancement(const World& world, Equipment& piece) {
  const Row& row = world.tables["EquipBaseData"][piece.id];
  const auto quality = static_cast<uint32_t>(row.number(EquipmentColumn::Quality));

  // The properties grow by a percentage of their values without enhancement. After every five levels, this percentage
  // is higher.
  constexpr uint32_t kLevelsPerRise = 5, kFirstFactor = 2;
  // Uses the level before the rise, so the level is incremented last. With quality 4, the steps
  // from levels 0 to 4 add 2 * 4 = 8 percent, and those from 5 to 9 add 12 percent.
  const uint32_t percent = (kFirstFactor + piece.enhancement / kLevelsPerRise) * quality;
  for (size_t i = 0; i < piece.main.size(); ++i) {
    const int baseValue = row.number(EquipmentColumn::BaseValues + EquipmentColumn::BasePropertyWidth * i);
    const uint32_t increase = percent * static_cast<uint32_t>(baseValue) / 100;
    // The increase is a share of the base value, not of the current one, so it doesn't compound.
    // It is rounded down, but is at least 1: 8 percent of 5 would otherwise add nothing.
    piece.main[i].value += std::max(1u, increase);
  }
  ++piece.enhancement;
}

void setMainValues(const World& world, Equipment& piece) {
  const Row& row = world.tables["EquipBaseData"][piece.id];
  for (size_t i = 0; i < piece.main.size(); ++i) {
    const size_t offset = EquipmentColumn::BasePropertyWidth * i;
    piece.main[i] = {.property = static_cast<uint8_t>(row.number(EquipmentColumn::BaseProperties + offset)),
                     .value = static_cast<uint32_t>(row.number(EquipmentColumn::BaseValues + offset))};
  }

  // The values above are those without enhancement. To add the effect of each level that the piece has reached, it gets
  // these levels again, one after another.
  const uint16_t reachedEnhancement = piece.enhancement;
  // The level has to restart at 0, because raiseEnhancement() derives its percentage from it and
  // counts it up again. For level 7, quality 4 and a base value of 100, five steps add 8 and two
  // add 12, which makes 164.
  piece.enhancement = 0;
  while (piece.enhancement < reachedEnhancement) {
    raiseEnhancement(world, piece);
  }
}

// Each result belongs to the divine attribute at the same position. It is 0 if no stage is in
// force, and both are 0 for pieces that the lead hero doesn't wear.
std::array<uint16_t, 2> activeDivineStages(const World& world, const Role& role, const Equipment& piece) {
  std::array<uint16_t, 2> stages{};
  if (piece.wearer != role.heroes.front().uid) return stages;

  for (size_t i = 0; i < stages.size(); ++i) {
    const Row* stage = activeStage(world, role, piece.divine[i]);
    if (stage) stages[i] = static_cast<uint16_t>(stage->number(ArtifactColumn::Id));
  }
  return stages;
}

// --- Parts of messages ---

Body rewardRecord(const Gain& gain) {
  return Body().u8(gain.thing.kind).u16(gain.thing.id).u32(gain.thing.count).u64(gain.uid).u64(gain.innateSkill);
}

Body newPieceStats(const Gain& gain) {
  constexpr uint32_t kOpenGemSlots = 0;  // new pieces have none
  Body body;
  for (const int32_t stat : gain.stats) {
    body.i32(stat);
  }
  return body.u32(kOpenGemSlots);
}

Body rewardWithStats(const Gain& gain) {
  Body body = rewardRecord(gain);
  // Only equipment has this extra part, so records differ in length, and a reader must look at the
  // kind to find the next one.
  if (gain.thing.kind == Thing::Equipment) body.raw(newPieceStats(gain).bytes());
  return body;
}

Body rewardList(std::span<const Gain> gains) {
  // The count precedes the records but is known only after filtering, so the records are collected
  // separately. It has 8 bits, so a list can hold at most 255 objects.
  uint8_t count = 0;
  Body records;
  for (const Gain& gain : gains) {
    const bool isObject = gain.thing.kind <= Thing::Hero;  // the higher kinds are currencies and heart methods
    if (!isObject) continue;
    records.raw(rewardWithStats(gain).bytes());
    ++count;
  }
  return Body().u8(count).raw(records.bytes());
}

}  // namespace peer
