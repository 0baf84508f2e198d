// What heroes wear, and how it gets better.
#include <algorithm>
#include <map>
#include <string>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/FirstDays.h"
#include "peer/areas/Mount.h"

namespace peer {
namespace {

constexpr uint16_t kTakeOff = 0xFFFF, kEssence = 1200;

const Row& rowOf(const World& world, const Equipment& piece) { return world.tables["EquipBaseData"][piece.id]; }

// A hero wears one piece of each kind.
Equipment* wornBy(const World& world, Role& role, const Hero& hero, int kind) {
  const auto piece = std::ranges::find_if(role.equipment, [&](const Equipment& candidate) {
    return candidate.wearer == hero.uid && rowOf(world, candidate).number(EquipmentColumn::Type) == kind;
  });
  return piece == role.equipment.end() ? nullptr : &*piece;
}

struct Move {
  uint16_t kind, place;
  Hero* hero;
  Equipment* piece;
};
Move read(Role& role, Reader& request) {
  const uint16_t kind = request.u16(), place = request.u16();
  Hero* hero = find(role.heroes, request.u64());
  return {kind, place, hero, find(role.equipment, request.u64())};
}

// Of the hero's race, and at most ten levels above him. Partners have places for the first kinds only.
bool fits(const Session& session, const Move& move) {
  constexpr int kAnyRace = 4;
  if (!move.hero || !move.piece || move.kind > wearableKinds(*move.hero)) return false;
  const Row& piece = rowOf(session.world, *move.piece);
  const int race = session.world.tables["HeroBaseData"][move.hero->id].number(HeroColumn::Race);
  return piece.number(EquipmentColumn::Type) == move.kind &&
         (piece.number(EquipmentColumn::RaceLimit) == kAnyRace || piece.number(EquipmentColumn::RaceLimit) == race) &&
         wearingLevel(piece) <= session.role->levelOf(*move.hero);
}

// Gives back the piece that he wore before.
Equipment* putOn(Session& session, const Move& move) {
  Role& role = *session.role;
  const uint64_t formerWearer = move.piece->wearer;
  Equipment* before = wornBy(session.world, role, *move.hero, move.kind);
  if (before) before->wearer = 0;
  move.piece->wearer = move.hero->uid;
  const Hero* former = find(role.heroes, formerWearer);
  if (former && former != move.hero) sendHeroProperties(session, *former);
  return before == move.piece ? nullptr : before;
}

void wear(Session& session, Reader& request) {
  constexpr int16_t kNowhere = -1;
  const Move move = read(*session.role, request);
  if (move.place == kTakeOff) {
    if (!move.hero || !move.piece || move.piece->wearer != move.hero->uid) return session.refuse(Refusal::NotPossible);
    move.piece->wearer = 0;
  } else {
    if (!fits(session, move)) return session.refuse(Refusal::LevelTooLow);
    putOn(session, move);
  }
  sendHeroProperties(session, *move.hero);
  session.send(4, 1,
               Body()
                   .u8(static_cast<uint8_t>(move.kind))
                   .u8(0)
                   .i16(move.place == kTakeOff ? kNowhere : static_cast<int16_t>(move.kind))
                   .u64(move.hero->uid)
                   .u64(move.piece->uid));
}

// The gems go over to the new piece, which has holes for all of them and no gems of its own.
void replace(Session& session, Reader& request) {
  constexpr int kHoles = 4;
  const Move move = read(*session.role, request);
  if (!fits(session, move)) return session.refuse(Refusal::LevelTooLow);
  if (move.piece->hasGems() || move.piece->holes < kHoles) return session.refuse(Refusal::NotPossible);
  Equipment* before = putOn(session, move);
  if (before) move.piece->gems = std::exchange(before->gems, {});
  sendHeroProperties(session, *move.hero);
  Body body;
  body.u16(move.kind).u64(0).u64(move.piece->uid).u64(move.hero->uid);
  body.u8(static_cast<uint8_t>(move.piece->gems.size()));
  for (const uint16_t gem : move.piece->gems) {
    body.u16(gem).u64(gem ? move.piece->uid : 0);  // it lies in the piece
  }
  session.send(4, 16, body);
}

void tellWearer(Session& session, const Equipment& piece) {
  if (const Hero* wearer = find(session.role->heroes, piece.wearer)) sendHeroProperties(session, *wearer);
}

// Grades count from 1. What stands here is the first one; each of the others is three columns further.
namespace BestColumn {
enum : unsigned { Kind = 1, Property = 2, Value = 5, Essence = 6, Silver = 7 };
}

// What a piece of its kind can be given with that property; null when there is nothing.
const Row* bestRow(const World& world, const Equipment& piece, uint8_t property) {
  const Table& options = world.tables["UtmostStrengthen"];
  const auto found = std::ranges::find_if(options, [&](const Row& row) {
    return row.number(BestColumn::Kind) == rowOf(world, piece).number(EquipmentColumn::Type) &&
           row.number(BestColumn::Property) == property;
  });
  return found == options.end() ? nullptr : &*found;
}

uint32_t enhancementPrice(const Row& row, int level) {
  constexpr int64_t kFactors[] = {0, 4, 2, 1, 1, 1, 2, 2, 1, 2, 2};
  const int64_t limit = row.number(EquipmentColumn::LevelLimit),
                factor = kFactors[std::clamp(row.number(EquipmentColumn::Type), 0, 10)];
  const int64_t steps = limit ? ((level / 5 + 1) * level + 1) * 400 * limit : (level / 5 + 1) * 2000 * level;
  return static_cast<uint32_t>((steps + 6000) * factor * row.number(EquipmentColumn::Quality) / 5 / 10);
}

void enhance(Session& session, Reader& request) {
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  request.u8();
  const uint64_t stones = request.u64();
  if (!piece) return session.refuse(Refusal::NotPossible);
  const Row& row = rowOf(session.world, *piece);
  const auto stone = static_cast<uint16_t>(row.number(EquipmentColumn::EnhanceItem));
  const uint32_t price = enhancementPrice(row, piece->enhancement);
  Transaction transaction(session);
  transaction.require(piece->enhancement < row.number(EquipmentColumn::MaxEnhanceLevel), Refusal::NotPossible);
  const auto cheaper = static_cast<uint32_t>(multiplier(session.world, role, DayBonus::Enhancement));
  transaction.addCost(silver(price / cheaper)).addCost(item(stone, price / 2000 * 10 + 1));
  if (!transaction.commit()) return;

  grow(session.world, *piece);
  role.countAction(DailyAction::Enhancement);
  transaction.sendBalances();
  tellWearer(session, *piece);
  session.send(4, 4, Body().u64(piece->uid).u16(piece->enhancement).u64(stones).u32(role.countOf(stone)));
}

void reforge(Session& session, Reader& request) {
  request.u8();
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  if (!piece) return session.refuse(Refusal::NotPossible);
  const int price = rowOf(session.world, *piece).number(EquipmentColumn::ReforgePrice);
  Transaction transaction(session);
  transaction.require(price > 0, Refusal::NotPossible).addCost(silver(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;
  Body reply;
  reply.u64(piece->uid);
  for (int32_t& stat : piece->stats) {
    stat = session.world.random.between(0, mostStat(rowOf(session.world, *piece)));
    reply.i32(stat);
  }
  transaction.sendBalances();
  tellWearer(session, *piece);
  session.send(4, 3, reply);
}

namespace EquipEvolutionColumn {
enum : size_t { Material = 2, Count = 3 };  // of the first of five
}

// The piece becomes that of the next rank, with all that was done to it.
void rankUp(Session& session, Reader& request) {
  const int count = request.u8();
  Role& role = *session.role;
  World& world = session.world;
  const uint64_t uid = request.u64();
  const Equipment* old = find(role.equipment, uid);
  const int next = old ? rowOf(world, *old).number(EquipmentColumn::NextRank) : 0;
  if (!next || !world.tables["EquipEvolution"].has(old->id)) return session.refuse(Refusal::NotPossible);
  const Row& recipe = world.tables["EquipEvolution"][old->id];
  Transaction transaction(session);
  Body materials;
  for (size_t i = 0; i < 5; ++i) {
    const auto needed = static_cast<uint32_t>(std::max(0, recipe.number(EquipEvolutionColumn::Count + 3 * i)));
    if (needed)
      transaction.addCost(item(static_cast<uint16_t>(recipe.number(EquipEvolutionColumn::Material + 3 * i)), needed));
  }
  std::vector<uint64_t> piles;
  for (int i = 0; i < count; ++i) {
    piles.push_back(request.u64());
    request.u16();
  }
  std::vector<uint16_t> ids;
  for (const uint64_t pile : piles) {
    const Item* material = find(role.items, pile);
    ids.push_back(material ? material->id : uint16_t{0});
  }
  if (!transaction.commit()) return;

  const Equipment before = *find(role.equipment, uid);
  std::erase_if(role.equipment, [&](const Equipment& piece) { return piece.uid == uid; });
  Equipment& after = addEquipment(world, role, static_cast<uint16_t>(next), world.random);
  const Equipment made = after;
  after = before;
  after.uid = made.uid;
  after.id = made.id;
  setMainValues(world, after);
  tellWearer(session, after);
  Body reply = record(world, role, after);
  reply.u8(static_cast<uint8_t>(count)).u64(uid);
  for (size_t i = 0; i < piles.size(); ++i) {
    reply.u64(piles[i]).u16(role.shortCountOf(ids[i]));
  }
  session.send(4, 2, reply);
}

// One of three attributes, in one of four grades: a better one than the piece has, or as good a one of another
// attribute.
void enhanceToBest(Session& session, Reader& request) {
  constexpr int kLowestLevel = 40;
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  const uint8_t property = request.u8(), grade = request.u8();
  if (!piece || grade < 1 || grade > 4 || grade < piece->best[1]) return session.refuse(Refusal::NotPossible);
  if (piece->best == std::array{property, grade}) return session.refuse(Refusal::NotPossible);
  const Row* option = bestRow(session.world, *piece, property);
  if (!option || rowOf(session.world, *piece).number(EquipmentColumn::LevelLimit) < kLowestLevel) {
    return session.refuse(Refusal::NotPossible);
  }
  Transaction transaction(session);
  transaction.addCost(item(kEssence, static_cast<uint32_t>(option->number(BestColumn::Essence - 3 + 3 * grade))));
  transaction.addCost(silver(static_cast<uint32_t>(option->number(BestColumn::Silver - 3 + 3 * grade))));
  if (!transaction.commit()) return;
  piece->best = {property, grade};
  transaction.sendBalances();
  tellWearer(session, *piece);
  session.send(4, 15, Body().u64(piece->uid).u8(property).u8(grade).u32(role.countOf(kEssence)));
}

// --- Divine attributes ---

constexpr const char* kStages = "ArtifactBasedata";

// What all levels up to one have taken, and what the next one takes, of a piece with two attributes.
int levelCurve(int level) { return level <= 2 ? std::max(level, 0) : (level - 1) * (3 * level - 6) / 2 + 2; }
int stepOf(const Equipment& piece, const Row& stage) {
  return piece.divine[1] ? std::max(1, 3 * (stage.number(ArtifactColumn::Level) - 1))
                         : stage.number(ArtifactColumn::Experience);
}

// What a piece has eaten, and is worth as food.
int eaten(const World& world, const Equipment& piece) {
  if (!piece.divine[0]) return 0;
  const Row& stage = world.tables[kStages][piece.divine[0]];
  const int experience = static_cast<int>(piece.divineExperience);
  return piece.divine[1] ? levelCurve(stage.number(ArtifactColumn::Level)) + experience + 9
                         : stage.number(ArtifactColumn::TotalExperience) + experience;
}

// To the stage for which it has eaten enough.
void rise(const World& world, Equipment& piece) {
  if (!piece.divine[0]) return;
  for (const Row* stage = &world.tables[kStages][piece.divine[0]];
       stage->number(ArtifactColumn::Next) && static_cast<int>(piece.divineExperience) >= stepOf(piece, *stage);
       stage = &world.tables[kStages][piece.divine[0]]) {
    piece.divineExperience -= static_cast<uint32_t>(stepOf(piece, *stage));
    piece.divine[0] = static_cast<uint16_t>(stage->number(ArtifactColumn::Next));
  }
}

void feed(Session& session, Reader& request) {
  constexpr int kMost = 6;
  World& world = session.world;
  Role& role = *session.role;
  const uint64_t uid = request.u64();
  const Equipment* target = find(role.equipment, uid);
  const int count = request.u8();
  if (!target || !target->divine[0] || count < 1 || count > kMost) return session.refuse(Refusal::NotPossible);
  Transaction transaction(session);
  std::vector<uint64_t> food;
  int experience = 0;
  for (int i = 0; i < count; ++i) {
    const Equipment* piece = find(role.equipment, food.emplace_back(request.u64()));
    const bool isFood = piece && piece != target && piece->wearer == 0 && piece->divine[0] && !piece->hasGems();
    transaction.require(isFood, Refusal::NotPossible).addCost(food.back());
    if (isFood) experience += eaten(world, *piece);
  }
  const int level = rowOf(world, *target).number(EquipmentColumn::LevelLimit);
  transaction.addCost(silver(static_cast<uint32_t>(level * level * 100 * experience)));
  if (!transaction.commit()) return;
  const std::vector<Gain> left = give(world, role, item(kEssence, static_cast<uint32_t>(count + experience / 10)));

  Equipment& piece = *find(role.equipment, uid);
  piece.divineExperience += static_cast<uint32_t>(experience);
  rise(world, piece);
  transaction.sendBalances();
  tellWearer(session, piece);
  Body reply;
  reply.u64(uid).u16(piece.divine[0]).u16(piece.divine[1]).u32(piece.divineExperience);
  reply.u8(static_cast<uint8_t>(count));
  for (const uint64_t gone : food) {
    reply.u64(gone);
  }
  session.send(4, 9, reply.u8(1).raw(reward(left.front()).bytes()));
}

// Dearer the further the new piece is above the old one.
void transfer(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  Equipment *from = find(role.equipment, request.u64()), *to = find(role.equipment, request.u64());
  if (!from || !to || from == to || !from->divine[0] || to->divine[0]) return session.refuse(Refusal::NotPossible);
  if (rowOf(world, *from).number(EquipmentColumn::Type) != rowOf(world, *to).number(EquipmentColumn::Type)) {
    return session.refuse(Refusal::NotPossible);
  }
  const int64_t level = rowOf(world, *from).number(EquipmentColumn::LevelLimit),
                above = std::max<int64_t>(0, rowOf(world, *to).number(EquipmentColumn::LevelLimit) - level);
  const int64_t stage = world.tables[kStages][from->divine[0]].number(ArtifactColumn::Level),
                growth = above * stage * stage;
  const int64_t price =
      from->divine[1] ? (140 * above + 280 * level) * growth + 80000 : (100 * above + 200 * level) * growth + 10000;
  Transaction transaction(session);
  transaction.require(price <= role.silver, Refusal::TooLittleSilver).addCost(silver(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;
  to->divine = std::exchange(from->divine, {});
  to->divineExperience = std::exchange(from->divineExperience, 0);
  transaction.sendBalances();
  tellWearer(session, *from);
  tellWearer(session, *to);
  session.send(4, 8, Body().u64(from->uid).u64(to->uid));
}

// --- Gems ---

constexpr int kGem = 4;
int familyOf(const World& world, uint16_t gem) {
  return world.tables["ItemBaseData"][gem].number(ItemColumn::NestedType);
}

void punch(Session& session, Reader& request) {
  constexpr uint8_t kHoles = 4;
  Equipment* piece = find(session.role->equipment, request.u64());
  const uint64_t tool = request.u64();
  if (!piece || piece->holes >= kHoles || request.u8() != piece->holes + 1) return session.refuse(Refusal::NotPossible);
  const Row& row = rowOf(session.world, *piece);
  const unsigned column = EquipmentColumn::PunchItems - 1 + piece->holes;
  const auto needed = static_cast<uint16_t>(piece->holes ? row.number(column) : 0);
  Transaction transaction(session);
  transaction.addCost(needed ? item(needed)
                             : silver(static_cast<uint32_t>(row.number(EquipmentColumn::FirstHolePrice))));
  if (!transaction.commit()) return;
  transaction.sendBalances();
  Body reply;
  reply.u16(++piece->holes);
  if (piece->holes > 1) reply.u64(tool).u32(session.role->countOf(needed));
  session.send(4, 13, reply);
}

void setGem(Session& session, Reader& request) {
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  const uint64_t uid = request.u64();
  const uint8_t hole = request.u8();
  const Item* pile = find(role.items, uid);
  if (!piece || !pile || hole >= piece->holes || piece->gems[hole]) return session.refuse(Refusal::NotPossible);
  const uint16_t gem = pile->id;
  const bool isThere = std::ranges::any_of(piece->gems, [&](uint16_t other) {
    return other && familyOf(session.world, other) == familyOf(session.world, gem);
  });
  const bool isGem = session.world.tables["ItemBaseData"][gem].number(ItemColumn::Type) == kGem;
  if (isThere || !isGem || !role.takeItem(gem)) return session.refuse(Refusal::NotPossible);
  piece->gems[hole] = gem;
  tellWearer(session, *piece);
  session.send(4, 5, Body().u64(piece->uid).u64(uid).u8(hole));
}

void takeGem(Session& session, Reader& request) {
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  const uint8_t hole = request.u8();
  if (!piece || hole >= piece->gems.size() || !piece->gems[hole]) return session.refuse(Refusal::NotPossible);
  const uint16_t gem = std::exchange(piece->gems[hole], uint16_t{0});
  const uint64_t pile = role.addItem(gem);
  tellWearer(session, *piece);
  session.send(4, 6, Body().u16(gem).u64(pile).u64(piece->uid).u8(hole));
}

// Of several gems one better one, and of a gem in a hole and some like it one in the hole.
void mergeGems(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint64_t uid = request.u64();
  const uint32_t count = request.u32();
  Equipment* piece = find(role.equipment, request.u64());
  const uint8_t hole = request.u8();
  const Item* pile = find(role.items, uid);
  if (!pile || !world.tables["Gem"].has(pile->id)) return session.refuse(Refusal::NotPossible);
  const uint16_t gem = pile->id;
  const Row& row = world.tables["Gem"][gem];
  const auto each = static_cast<uint32_t>(world.tables["ItemBaseData"][gem].number(ItemColumn::MergeCount));
  const bool isSet = piece && hole < piece->gems.size() && piece->gems[hole] == gem;
  const auto result = static_cast<uint16_t>(row.number(GemColumn::Result));
  const uint32_t times = each ? count / each : 0;
  const auto factor = static_cast<uint32_t>(row.number(GemColumn::CostFactor));
  Transaction transaction(session);
  transaction.require(times > 0 && count % each == 0 && isSet == (piece != nullptr), Refusal::NotPossible);
  transaction.addCost(item(gem, count - isSet)).addCost(silver(10000 * times * factor * factor));
  if (!transaction.commit()) return;
  uint64_t made = 0;
  if (isSet) {
    piece->gems[hole] = result;
    tellWearer(session, *piece);
  } else {
    made = role.addItem(result, times);
  }
  transaction.sendBalances();
  session.send(9, 1,
               Body()
                   .u64(uid)
                   .u32(role.countOf(gem))
                   .u64(made)
                   .u16(result)
                   .u32(role.countOf(result))
                   .u64(isSet ? piece->uid : 0)
                   .u8(hole));
}

namespace GemUpColumn {
enum : unsigned { Gem = 1, Targets = 2, Material = 7, MaterialCount = 8, Price = 11 };
}

// A gem of the highest common level becomes one of four special ones.
void advanceGem(Session& session, Reader& request) {
  constexpr uint16_t kTargets = 4;
  Role& role = *session.role;
  const uint64_t uid = request.u64();
  const uint16_t target = request.u16();
  const Item* pile = find(role.items, uid);
  const Table& recipes = session.world.tables["gemUpData"];
  const auto recipe =
      std::ranges::find_if(recipes, [&](const Row& row) { return pile && row.number(GemUpColumn::Gem) == pile->id; });
  if (recipe == recipes.end() || target < 1 || target > kTargets) return session.refuse(Refusal::NotPossible);
  const auto gem = pile->id, result = static_cast<uint16_t>(recipe->number(GemUpColumn::Targets - 1 + target)),
             material = static_cast<uint16_t>(recipe->number(GemUpColumn::Material));
  const auto materialPile = std::ranges::find(role.items, material, &Item::id);
  const uint64_t materialUid = materialPile == role.items.end() ? 0 : materialPile->uid;
  Transaction transaction(session);
  transaction.addCost(item(gem)).addCost(
      item(material, static_cast<uint32_t>(recipe->number(GemUpColumn::MaterialCount))));
  transaction.addCost(silver(static_cast<uint32_t>(recipe->number(GemUpColumn::Price))));
  if (!transaction.commit()) return;
  const uint64_t made = role.addItem(result);
  transaction.sendBalances();
  Body reply;
  reply.u64(uid).u32(role.countOf(gem)).u64(made).u16(result).u32(role.countOf(result)).u64(0).u8(0);
  session.send(9, 2, reply.u64(materialUid).u32(role.countOf(material)));
}

// --- The mount ---

namespace RideColumn {
enum : size_t { PlayerLevel = 1, VipLevel = 2, Price = 3, Bonuses = 4 };
}

void raiseMount(Session& session, Reader& request) {
  Role& role = *session.role;
  int& level = role.state<Mount>().level;
  const Table& levels = session.world.tables["RideBaseData"];
  if (!levels.has(level + 1) || request.u8() != level) return session.refuse(Refusal::NotPossible);
  const Row& next = levels[level + 1];
  Transaction transaction(session);
  transaction.require(role.level >= next.number(RideColumn::PlayerLevel), Refusal::LevelTooLow)
      .require(role.vip >= next.number(RideColumn::VipLevel), Refusal::VipTooLow);
  transaction.addCost(ingots(static_cast<uint32_t>(next.number(RideColumn::Price))));
  if (!transaction.commit()) return;
  ++level;
  transaction.sendBalances();
  sendHeroProperties(session, role.heroes.front());
  session.send(4, 14, Body().u8(static_cast<uint8_t>(level)));
}

// --- What it all gives ---

namespace SuitColumn {
enum : int { FirstBonus = 3, SecondBonus = 5, ThirdBonus = 7 };  // how many pieces, and what they give
}

// Pieces of one set help each other.
void strengthenBySets(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  std::map<int, int> worn;  // how many, by set
  for (const Equipment& piece : role.equipment) {
    worn[rowOf(world, piece).number(EquipmentColumn::Suit)] += piece.wearer == hero.uid;
  }
  for (const auto& [set, pieces] : worn) {
    const Row& row = world.tables["EquipmentSuit"][set];
    for (const size_t bonus : {SuitColumn::FirstBonus, SuitColumn::SecondBonus, SuitColumn::ThirdBonus}) {
      if (row.number(bonus) == 0 || pieces < row.number(bonus)) continue;
      const std::string& value = row.text(bonus + 1);  // "property,value"
      properties[static_cast<size_t>(row.number(bonus + 1))] += std::stof(value.substr(value.find(',') + 1));
    }
  }
}

// Some pieces suit a hero: he gets more out of one of their properties.
void strengthenByAffinity(const World& world, const Hero& hero, const Equipment& piece, Properties& properties) {
  constexpr std::array<size_t, 3> kGrowing = {3, 8, 9};
  const Row &row = world.tables["HeroEquipGattai"][hero.id], &own = rowOf(world, piece);
  for (size_t group = AffinityColumn::Groups; group < AffinityColumn::GroupsEnd; group += 8) {
    const std::vector<int> pieces = row.numbers(group, 5);
    if (std::ranges::find(pieces, piece.id) == pieces.end()) continue;
    const auto property = std::ranges::find(kGrowing, static_cast<size_t>(row.number(group + 5)));
    if (property == kGrowing.end()) return;
    const size_t column = EquipmentColumn::Growing + 2 * static_cast<size_t>(property - kGrowing.begin());
    const int value = own.number(column) + own.number(column + 1) * piece.enhancement;
    const float bonus = static_cast<float>(value * row.number(group + 6)) / 10000;
    properties[*property] += bonus;
    if (*property == Properties::LowAttack) properties[Properties::HighAttack] += bonus;
    return;
  }
}

// Stages count in hundredths of a percent. One kind of theirs is the force of critical hits, which has another number
// among the properties.
void strengthenByStage(const Row& stage, Properties& properties) {
  constexpr int kCriticalForce = 36;
  const int kind = stage.number(ArtifactColumn::Property);
  const auto property = static_cast<size_t>(kind == kCriticalForce ? Properties::CriticalForce : kind);
  properties[property] += static_cast<float>(stage.number(ArtifactColumn::Value)) / 10000;
}

void strengthen(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  strengthenBySets(world, role, hero, properties);
  const int mount = role.state<Mount>().level;
  for (size_t i = 0; i < 18 && mount > 0 && hero.uid == role.heroes.front().uid; ++i) {
    properties[i] += static_cast<float>(world.tables["RideBaseData"][mount].number(RideColumn::Bonuses + i));
  }
  for (const Equipment& piece : role.equipment) {
    if (piece.wearer != hero.uid) continue;
    strengthenByAffinity(world, hero, piece, properties);
    for (size_t i = 0; i < piece.stats.size(); ++i) {
      properties[i] += static_cast<float>(piece.stats[i]);
    }
    for (const uint16_t gem : piece.gems) {
      const int state = gem ? world.tables["ItemBaseData"][gem].number(ItemColumn::NestedBuff) : 0;
      if (state == 0) continue;
      const Row& row = world.tables["StateBaseData"][state];
      for (size_t column = StateColumn::Property; row.number(column) != 0; column += 3) {
        properties[static_cast<size_t>(row.number(column))] += static_cast<float>(row.number(column + 1));
      }
    }
    for (const Equipment::Value& main : piece.main) {  // many have only one: the other counts for nothing
      if (main.property && main.property < properties.size()) {
        properties[main.property] += static_cast<float>(main.value);
      }
    }
    if (const Row* best = piece.best[1] ? bestRow(world, piece, piece.best[0]) : nullptr) {
      properties[piece.best[0]] += static_cast<float>(best->number(BestColumn::Value - 3 + 3 * piece.best[1]));
    }
    for (const uint16_t divine : activeDivine(world, role, piece)) {
      if (divine) strengthenByStage(world.tables[kStages][divine], properties);
    }
  }
}

const AddArea equipment({
    .requestHandlers = {{4, 1, wear},
                        {4, 2, rankUp},
                        {4, 3, reforge},
                        {4, 4, enhance},
                        {4, 5, setGem},
                        {4, 6, takeGem},
                        {4, 8, transfer},
                        {4, 9, feed},
                        {4, 13, punch},
                        {4, 14, raiseMount},
                        {4, 15, enhanceToBest},
                        {4, 16, replace},
                        {9, 1, mergeGems},
                        {9, 2, advanceGem}},
    .fillPlayerRecord =
        [](const World&, const Role& role, Record& record) {
          record.set<uint8_t>(569, static_cast<uint8_t>(role.state<Mount>().level));
        },
    .onDayStart =
        [](World& world, Role& role) {
          for (Equipment& piece : role.equipment) {
            rise(world, piece);  // a stage may ask for less than it did
          }
        },
    .addProperties = strengthen,
});

}  // namespace
}  // namespace peer
