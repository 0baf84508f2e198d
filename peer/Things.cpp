#include "peer/Things.h"

#include <algorithm>
#include <limits>
#include <stdexcept>
#include <string>
#include <utility>

#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/HeartMethods.h"
#include "peer/World.h"

namespace peer {
namespace {

// Clients count in signed numbers.
constexpr uint32_t kMost = std::numeric_limits<int32_t>::max();

// The stage that is in force: none before every place of the lead hero is filled with pieces enhanced that far.
const Row* activeStage(const World& world, const Role& role, uint16_t divine) {
  constexpr int kPlaces = 10;
  if (!divine) return nullptr;
  int worn = 0, level = 20;
  for (const Equipment& piece : role.equipment) {
    if (piece.wearer != role.heroes.front().uid) continue;
    ++worn;
    level = std::min<int>(level, piece.enhancement);
  }
  if (worn < kPlaces || level == 0) return nullptr;
  const Row* stage = &world.tables["ArtifactBasedata"][divine];
  while (stage->number(ArtifactColumn::RequiredLevel) > level) {
    if (!stage->number(ArtifactColumn::Previous)) return nullptr;
    stage = &world.tables["ArtifactBasedata"][stage->number(ArtifactColumn::Previous)];
  }
  return stage;
}

}  // namespace

Thing thingAt(const Row& row, size_t column) {
  return {static_cast<Thing::Kind>(row.number(column)), static_cast<uint16_t>(row.number(column + 1)),
          static_cast<uint32_t>(row.number(column + 2))};
}

std::vector<Thing> thingsAt(const Row& row, size_t column, size_t places, size_t width) {
  std::vector<Thing> things;
  for (size_t i = 0; i < places; ++i) {
    if (const Thing thing = thingAt(row, column + i * width); thing.kind != Thing::Nothing) things.push_back(thing);
  }
  return things;
}

void addCapped(uint32_t& money, uint32_t more) { money += std::min(more, kMost - std::min(money, kMost)); }

uint32_t* purse(Role& role, Thing::Kind kind) {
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
    case Thing::PartnerCoins:
      return &role.partnerCoins;
    default:
      return nullptr;
  }
}

void give(World& world, Role& role, const Thing& thing, std::vector<Gain>& gains) {
  if (uint32_t* money = purse(role, thing.kind)) {
    addCapped(*money, thing.count);
    gains.push_back({thing});
    return;
  }
  if (thing.kind == Thing::Item) {
    const uint64_t pile = role.addItem(thing.id, thing.count);
    const auto known = std::ranges::find(gains, pile, &Gain::uid);
    if (known == gains.end()) {
      gains.push_back({thing, pile});
    } else {
      known->thing.count += thing.count;
    }
    return;
  }
  for (uint32_t i = 0; i < thing.count; ++i) {
    Gain gain{{thing.kind, thing.id, 1}};
    if (thing.kind == Thing::Equipment) {
      const Equipment& piece = addEquipment(world, role, thing.id, world.random);
      gain.uid = piece.uid;
      gain.stats = piece.stats;
    } else if (thing.kind == Thing::Skill) {
      gain.uid = role.skills.emplace_back(role.newUid(), thing.id).uid;
    } else if (thing.kind == Thing::Hero) {
      const Hero& hero = addHero(world, role, thing.id, 1);
      gain.uid = hero.uid;
      gain.innateSkill = hero.battleSkills[0];
    } else if (thing.kind == Thing::HeartMethod) {
      gain.uid = addHeartMethod(world, role, thing.id);
    } else {
      throw std::logic_error("there are no things of kind " + std::to_string(thing.kind));
    }
    gains.push_back(gain);
  }
}

std::vector<Gain> give(World& world, Role& role, const Thing& thing) {
  std::vector<Gain> gains;
  give(world, role, thing, gains);
  return gains;
}

uint32_t priceOf(const World& world, Thing::Kind kind, uint16_t id) {
  const auto price = [&](const char* table, size_t column) {
    return static_cast<uint32_t>(world.tables[table][id].number(column));
  };
  if (kind == Thing::Item) return price("ItemBaseData", ItemColumn::SellPrice);
  if (kind == Thing::Equipment) return price("EquipBaseData", EquipmentColumn::SellPrice);
  return kind == Thing::Hero ? price("HeroBaseData", HeroColumn::SellPrice) : 0;
}

Hero& addHero(const World& world, Role& role, uint16_t id, uint16_t level) {
  Hero& hero = role.heroes.emplace_back();
  hero.uid = role.newUid();
  hero.id = id;
  hero.level = level;
  const auto skill = static_cast<uint16_t>(world.tables["HeroBaseData"][id].number(HeroColumn::Skill));
  if (skill == 0) return hero;
  hero.battleSkills[0] = hero.arenaSkills[0] = role.skills.emplace_back(role.newUid(), skill).uid;
  return hero;
}

std::vector<uint16_t> partners(const World& world) {
  const Table& heroes = world.tables["HeroBaseData"];
  std::vector<uint16_t> ids;
  for (const Row& hero : heroes) {
    const int id = hero.number(HeroColumn::Id);
    if (id > kLastLeadHero && !isBreakthrough(heroes, id)) ids.push_back(static_cast<uint16_t>(id));
  }
  return ids;
}

bool isBreakthrough(const Table& heroes, int id) {
  return std::ranges::any_of(heroes, [&](const Row& hero) { return hero.number(HeroColumn::BreakThroughHero) == id; });
}

void setMainValues(const World& world, Equipment& piece) {
  const Row& row = world.tables["EquipBaseData"][piece.id];
  for (size_t i = 0; i < piece.main.size(); ++i) {
    piece.main[i] = {static_cast<uint8_t>(row.number(EquipmentColumn::BaseProperties + 2 * i)),
                     static_cast<uint32_t>(row.number(EquipmentColumn::BaseProperties + 1 + 2 * i))};
  }
  for (const int steps = std::exchange(piece.enhancement, uint16_t{0}); piece.enhancement < steps;) {
    grow(world, piece);
  }
}

Equipment& addEquipment(const World& world, Role& role, uint16_t id, Random& random) {
  Equipment& piece = role.equipment.emplace_back();
  piece.uid = role.newUid();
  piece.id = id;
  for (size_t i = 0; i < piece.divine.size(); ++i) {
    piece.divine[i] = static_cast<uint16_t>(world.tables["EquipBaseData"][id].number(EquipmentColumn::Divine + i));
  }
  setMainValues(world, piece);
  rollStats(world, piece, random);
  return piece;
}

void rollStats(const World& world, Equipment& piece, Random& random) {
  for (int32_t& stat : piece.stats) {
    stat = random.between(1, mostStat(world.tables["EquipBaseData"][piece.id]));
  }
}

void grow(const World& world, Equipment& piece) {
  const Row& row = world.tables["EquipBaseData"][piece.id];
  const uint32_t quality = static_cast<uint32_t>(row.number(EquipmentColumn::Quality));
  for (size_t i = 0; i < piece.main.size(); ++i) {
    const auto base = static_cast<uint32_t>(row.number(EquipmentColumn::BaseProperties + 1 + 2 * i));
    piece.main[i].value += std::max(1u, (piece.enhancement / 5 * quality + 2 * quality) * base / 100);
  }
  ++piece.enhancement;
}

std::array<uint16_t, 2> activeDivine(const World& world, const Role& role, const Equipment& piece) {
  std::array<uint16_t, 2> stages{};
  for (size_t i = 0; i < stages.size() && piece.wearer == role.heroes.front().uid; ++i) {
    if (const Row* stage = activeStage(world, role, piece.divine[i])) {
      stages[i] = static_cast<uint16_t>(stage->number(ArtifactColumn::Id));
    }
  }
  return stages;
}

Body reward(const Gain& gain) {
  Body body;
  body.u8(gain.thing.kind).u16(gain.thing.id).u32(gain.thing.count).u64(gain.uid).u64(gain.innateSkill);
  return body;
}

Body rewardWithStats(const Gain& gain) {
  Body body = reward(gain);
  if (gain.thing.kind != Thing::Equipment) return body;
  for (const int32_t stat : gain.stats) {
    body.i32(stat);
  }
  return body.u32(0);  // holes for gems
}

Body rewardList(std::span<const Gain> gains) {
  uint8_t count = 0;
  Body records;
  for (const Gain& gain : gains) {
    if (gain.thing.kind > Thing::Hero) continue;
    records.raw(rewardWithStats(gain).bytes());
    ++count;
  }
  return Body().u8(count).raw(records.bytes());
}

}  // namespace peer
