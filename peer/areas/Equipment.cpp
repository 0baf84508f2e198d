// Equipment: what heroes wear, and how the player improves it.
//
// There are ten kinds of equipment. The lead hero can wear a piece of each kind, and partners a piece of each of the
// first four. A few pieces are for one character class only. A hero can wear a piece from ten levels
// below the level of the piece.
//
// The player can improve a piece in these ways:
// - An enhancement raises its main properties, for silver and stones.
// - Reforging draws its random properties anew, for silver.
// - A rank-up turns it into the next better piece, for materials. The new piece keeps all other improvements.
// - The best enhancement gives a piece from level 40 on a further bonus, for silver and essences. There are three
//   properties to choose from, each in four grades.
//
// Gems, divine attributes and the mount have files of their own.
#include "peer/areas/Equipment.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"
#include "peer/areas/DivineAttributes.h"
#include "peer/areas/FirstDays.h"
#include "peer/areas/Gems.h"
#include "peer/areas/Mount.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies.
enum EquipmentRequest : uint8_t {
  PutOnOrTakeOff = 1,
  RankUp = 2,
  Reforge = 3,
  Enhance = 4,
  EnhanceToBest = 15,
  PutOnAndMoveGems = 16,
};

// --- Wearing ---

// A request to put a piece on a hero, or to take it off.
struct Wearing {
  uint16_t kind;     // kind of equipment; also the hero's slot
  bool isTakingOff;  // false for putting on
  Hero* hero;        // null if the player lacks him
  Equipment* piece;  // null if the player lacks it
};

Wearing readWearing(Role& role, Reader& request) {
  constexpr uint16_t kNoSlot = 0xFFFF;
  const uint16_t kind = request.u16();
  const uint16_t slot = request.u16();
  Hero* hero = find(role.heroes, request.u64());
  Equipment* piece = find(role.equipment, request.u64());
  return {.kind = kind, .isTakingOff = slot == kNoSlot, .hero = hero, .piece = piece};
}

// Returns the hero's piece of a kind, or null if he wears none.
Equipment* findWornPiece(const World& world, Role& role, const Hero& hero, int kind) {
  const auto isWornPiece = [&](const Equipment& piece) {
    return piece.wearer == hero.uid && equipmentRow(world, piece).number(EquipmentColumn::Type) == kind;
  };
  const auto piece = std::ranges::find_if(role.equipment, isWornPiece);
  return piece == role.equipment.end() ? nullptr : &*piece;
}

// Returns whether the hero can wear the piece in the requested slot.
bool canPutOn(const Session& session, const Wearing& wearing) {
  constexpr int kAnyClass = 4;
  if (!wearing.hero || !wearing.piece) return false;

  const Row& heroRow = session.world.tables["HeroBaseData"][wearing.hero->id];
  const Row& pieceRow = equipmentRow(session.world, *wearing.piece);
  const bool hasSlot = wearing.kind <= wearableKinds(*wearing.hero);
  const bool isOfThisKind = pieceRow.number(EquipmentColumn::Type) == wearing.kind;

  const int requiredClass = pieceRow.number(EquipmentColumn::RaceLimit);
  const bool isForHisClass = requiredClass == kAnyClass || requiredClass == heroRow.number(HeroColumn::Race);

  const bool isLevelReached = wearingLevel(pieceRow) <= session.role->levelOf(*wearing.hero);
  return hasSlot && isOfThisKind && isForHisClass && isLevelReached;
}

// Puts the piece on the hero in place of his former piece of the same kind. If another hero has worn the new piece,
// sends this other hero's properties. Returns the former piece, or null if there is none.
Equipment* putOn(Session& session, const Wearing& wearing) {
  Role& role = *session.role;
  Equipment* formerPiece = findWornPiece(session.world, role, *wearing.hero, wearing.kind);
  const Hero* formerWearer = find(role.heroes, wearing.piece->wearer);

  if (formerPiece) formerPiece->wearer = 0;
  wearing.piece->wearer = wearing.hero->uid;

  if (formerWearer && formerWearer != wearing.hero) sendHeroProperties(session, *formerWearer);
  return formerPiece == wearing.piece ? nullptr : formerPiece;
}

void putOnOrTakeOff(Session& session, Reader& request) {
  constexpr int16_t kTakenOff = -1;
  const Wearing wearing = readWearing(*session.role, request);
  if (wearing.isTakingOff) {
    const bool isWorn = wearing.hero && wearing.piece && wearing.piece->wearer == wearing.hero->uid;
    if (!isWorn) return session.refuse(Refusal::NotPossible);
    wearing.piece->wearer = 0;
  } else {
    if (!canPutOn(session, wearing)) return session.refuse(Refusal::LevelTooLow);
    putOn(session, wearing);
  }

  const auto kind = static_cast<uint8_t>(wearing.kind);
  const int16_t newSlot = wearing.isTakingOff ? kTakenOff : static_cast<int16_t>(wearing.kind);
  sendHeroProperties(session, *wearing.hero);
  session.send(4, PutOnOrTakeOff, Body().u8(kind).zeros(1).i16(newSlot).u64(wearing.hero->uid).u64(wearing.piece->uid));
}

// Puts a piece on a hero, and moves the gems of his former piece to it. The new piece must have slots for all gems, and
// no gems of its own.
void putOnAndMoveGems(Session& session, Reader& request) {
  constexpr int kSlotsForAllGems = 4;
  const Wearing wearing = readWearing(*session.role, request);
  if (!canPutOn(session, wearing)) return session.refuse(Refusal::LevelTooLow);

  Equipment& piece = *wearing.piece;
  if (piece.hasGems() || piece.holes < kSlotsForAllGems) return session.refuse(Refusal::NotPossible);

  Equipment* formerPiece = putOn(session, wearing);
  if (formerPiece) piece.gems = std::exchange(formerPiece->gems, {});
  sendHeroProperties(session, *wearing.hero);

  Body gems;
  for (const uint16_t gemId : piece.gems) {
    // A gem in a piece has no unique id. The client needs any number but 0 to recognize a filled slot.
    const uint64_t gemUid = gemId ? piece.uid : 0;
    gems.u16(gemId).u64(gemUid);
  }
  const auto gemCount = static_cast<uint8_t>(piece.gems.size());
  session.send(4, PutOnAndMoveGems,
               Body().u16(wearing.kind).zeros(8).u64(piece.uid).u64(wearing.hero->uid).u8(gemCount).raw(gems.bytes()));
}

// --- Enhancement and reforging ---

// Returns the price of the next enhancement in silver. The client computes the same price, so the formula can't change
// here alone.
uint32_t enhancementPrice(const Row& pieceRow, int enhancement) {
  constexpr int64_t kFactors[] = {0, 4, 2, 1, 1, 1, 2, 2, 1, 2, 2};  // by kind of equipment
  const int64_t factor = kFactors[std::clamp(pieceRow.number(EquipmentColumn::Type), 0, 10)];
  const int64_t pieceLevel = pieceRow.number(EquipmentColumn::LevelLimit);
  const int64_t quality = pieceRow.number(EquipmentColumn::Quality);

  const int64_t growth = (enhancement / 5 + 1) * enhancement;
  const int64_t variablePart = pieceLevel ? (growth + 1) * 400 * pieceLevel : growth * 2000;
  return static_cast<uint32_t>((variablePart + 6000) * factor * quality / 5 / 10);
}

void enhance(Session& session, Reader& request) {
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  request.u8();  // number of levels, always 1
  const uint64_t stonePile = request.u64();
  if (!piece) return session.refuse(Refusal::NotPossible);

  const Row& row = equipmentRow(session.world, *piece);
  const uint16_t stone = idAt(row, EquipmentColumn::EnhanceItem);
  const uint32_t fullPrice = enhancementPrice(row, piece->enhancement);
  const uint32_t stoneCount = fullPrice / 2000 * 10 + 1;
  // On some of the role's first days, enhancements cost only a part of the silver.
  const auto priceDivisor = static_cast<uint32_t>(multiplier(session.world, role, DayBonus::Enhancement));

  Transaction transaction(session);
  transaction.require(piece->enhancement < row.number(EquipmentColumn::MaxEnhanceLevel), Refusal::NotPossible)
      .addCost(silver(fullPrice / priceDivisor))
      .addCost(item(stone, stoneCount));
  if (!transaction.commit()) return;

  grow(session.world, *piece);
  role.countAction(DailyAction::Enhancement);
  transaction.sendBalances();
  sendWearerProperties(session, *piece);
  session.send(4, Enhance, Body().u64(piece->uid).u16(piece->enhancement).u64(stonePile).u32(role.countOf(stone)));
}

void reforge(Session& session, Reader& request) {
  request.u8();  // always 0
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  if (!piece) return session.refuse(Refusal::NotPossible);

  const Row& row = equipmentRow(session.world, *piece);
  const int price = row.number(EquipmentColumn::ReforgePrice);
  Transaction transaction(session);
  transaction.require(price > 0, Refusal::NotPossible).addCost(silver(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;

  Body stats;
  for (int32_t& stat : piece->stats) {
    stat = session.world.random.between(0, mostStat(row));
    stats.i32(stat);
  }
  transaction.sendBalances();
  sendWearerProperties(session, *piece);
  session.send(4, Reforge, Body().u64(piece->uid).raw(stats.bytes()));
}

// --- Rank-up ---

// EquipEvolution, by equipment id: the first of the materials. Each of the others is `Width` columns after the one
// before it.
namespace MaterialColumn {
enum : size_t { Item = 2, Count = 3, Width = 3 };
}
constexpr size_t kMaterials = 5;

void addMaterials(Transaction& transaction, const Row& recipe) {
  for (size_t i = 0; i < kMaterials; ++i) {
    const size_t offset = MaterialColumn::Width * i;
    const int count = recipe.number(MaterialColumn::Count + offset);
    if (count <= 0) continue;
    transaction.addCost(item(idAt(recipe, MaterialColumn::Item + offset), static_cast<uint32_t>(count)));
  }
}

// Replaces a piece by the piece of the next rank. The new piece has another unique id, but keeps all improvements.
Equipment& replaceByNextRank(World& world, Role& role, uint64_t oldUid, uint16_t nextId) {
  const Equipment oldPiece = *find(role.equipment, oldUid);
  std::erase_if(role.equipment, [oldUid](const Equipment& piece) { return piece.uid == oldUid; });

  Equipment& newPiece = addEquipment(world, role, nextId, world.random);
  const uint64_t newUid = newPiece.uid;
  newPiece = oldPiece;
  newPiece.uid = newUid;
  newPiece.id = nextId;
  setMainValues(world, newPiece);
  return newPiece;
}

void rankUp(Session& session, Reader& request) {
  struct Pile {
    uint64_t uid;
    uint16_t itemId;
  };
  World& world = session.world;
  Role& role = *session.role;
  const uint8_t pileCount = request.u8();
  const uint64_t oldUid = request.u64();

  const Equipment* oldPiece = find(role.equipment, oldUid);
  const uint16_t nextId = oldPiece ? idAt(equipmentRow(world, *oldPiece), EquipmentColumn::NextRank) : uint16_t{0};
  const Table& recipes = world.tables["EquipEvolution"];
  if (!nextId || !recipes.has(oldPiece->id)) return session.refuse(Refusal::NotPossible);

  // The request lists piles of materials. They don't decide the price, but the reply has to say what is left of them.
  std::vector<Pile> piles;
  for (int i = 0; i < pileCount; ++i) {
    const uint64_t uid = request.u64();
    request.u16();  // number of materials
    const Item* pile = find(role.items, uid);
    piles.push_back({uid, pile ? pile->id : uint16_t{0}});
  }

  Transaction transaction(session);
  addMaterials(transaction, recipes[oldPiece->id]);
  if (!transaction.commit()) return;

  const Equipment& newPiece = replaceByNextRank(world, role, oldUid, nextId);
  sendWearerProperties(session, newPiece);

  Body reply = record(world, role, newPiece);
  reply.u8(pileCount).u64(oldUid);
  for (const Pile& pile : piles) {
    reply.u64(pile.uid).u16(role.shortCountOf(pile.itemId));
  }
  session.send(4, RankUp, reply);
}

// --- Best enhancement ---

// UtmostStrengthen: a property that one kind of equipment can get, with the bonus and the price of the first grade. The
// columns of each further grade are `Width` columns after those of the grade before it.
namespace BestColumn {
enum : size_t { Kind = 1, Property = 2, Value = 5, Essences = 6, Silver = 7, Width = 3 };
}

// Returns a value, or a part of the price, of a grade. Grades count from 1.
uint32_t bestEnhancementCell(const Row& row, size_t columnOfFirstGrade, uint8_t grade) {
  return amountAt(row, columnOfFirstGrade + BestColumn::Width * (grade - 1u));
}

// Returns the row of the best enhancement that raises the property of such a piece, or null if there is none.
const Row* findBestEnhancement(const World& world, const Equipment& piece, uint8_t property) {
  const int kind = equipmentRow(world, piece).number(EquipmentColumn::Type);
  const Table& rows = world.tables["UtmostStrengthen"];
  const auto row = std::ranges::find_if(rows, [&](const Row& candidate) {
    return candidate.number(BestColumn::Kind) == kind && candidate.number(BestColumn::Property) == property;
  });
  return row == rows.end() ? nullptr : &*row;
}

// Gives a piece a best enhancement. It can replace one of a lower grade, or one of the same grade for another property.
void enhanceToBest(Session& session, Reader& request) {
  constexpr uint16_t kEssence = 1200;
  constexpr int kLowestPieceLevel = 40;
  constexpr uint8_t kHighestGrade = 4;
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  const uint8_t property = request.u8();
  const uint8_t grade = request.u8();
  if (!piece || grade < 1 || grade > kHighestGrade) return session.refuse(Refusal::NotPossible);

  const auto [formerProperty, formerGrade] = piece->best;
  const bool isSame = property == formerProperty && grade == formerGrade;
  if (isSame || grade < formerGrade) return session.refuse(Refusal::NotPossible);

  const Row* row = findBestEnhancement(session.world, *piece, property);
  const int pieceLevel = equipmentRow(session.world, *piece).number(EquipmentColumn::LevelLimit);
  if (!row || pieceLevel < kLowestPieceLevel) return session.refuse(Refusal::NotPossible);

  Transaction transaction(session);
  transaction.addCost(item(kEssence, bestEnhancementCell(*row, BestColumn::Essences, grade)))
      .addCost(silver(bestEnhancementCell(*row, BestColumn::Silver, grade)));
  if (!transaction.commit()) return;

  piece->best = {property, grade};
  transaction.sendBalances();
  sendWearerProperties(session, *piece);
  session.send(4, EnhanceToBest, Body().u64(piece->uid).u8(property).u8(grade).u32(role.countOf(kEssence)));
}

void addBestEnhancement(const World& world, const Equipment& piece, Properties& properties) {
  const auto [property, grade] = piece.best;
  if (grade == 0) return;
  const Row* row = findBestEnhancement(world, piece, property);
  if (row) properties[property] += static_cast<float>(bestEnhancementCell(*row, BestColumn::Value, grade));
}

// --- The properties that heroes gain from their equipment ---

// EquipmentSuit: the first bonus of an equipment set, and the number of worn pieces that it requires. The bonus is a
// text "property,value". Each further bonus is `Width` columns after the one before it.
namespace SetColumn {
enum : size_t { RequiredPieces = 3, Bonus = 4, Width = 2 };
}
constexpr size_t kSetBonuses = 3;

// Adds the bonuses for wearing several pieces of the same equipment set.
void addSetBonuses(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  std::map<int, int> pieceCounts;  // by id of the equipment set
  for (const Equipment& piece : role.equipment) {
    if (piece.wearer == hero.uid) ++pieceCounts[equipmentRow(world, piece).number(EquipmentColumn::Suit)];
  }

  for (const auto& [setId, pieceCount] : pieceCounts) {
    const Row& row = world.tables["EquipmentSuit"][setId];
    for (size_t i = 0; i < kSetBonuses; ++i) {
      const size_t offset = SetColumn::Width * i;
      const int requiredPieces = row.number(SetColumn::RequiredPieces + offset);
      if (requiredPieces == 0 || pieceCount < requiredPieces) continue;

      const auto property = static_cast<size_t>(row.number(SetColumn::Bonus + offset));
      const std::string& bonus = row.text(SetColumn::Bonus + offset);
      properties[property] += std::stof(bonus.substr(bonus.find(',') + 1));
    }
  }
}

// Columns of a property that grows with the enhancement, counted from its first column in EquipBaseData.
namespace GrowingOffset {
enum : size_t { Value = 0, Growth = 1, Width = 2 };
}

// Returns the piece's own value of a property, in hundredths. Only three properties have such values: those that an
// affinity can raise. Returns nothing for the others.
std::optional<int> growingValue(const World& world, const Equipment& piece, size_t property) {
  constexpr size_t kStamina = 3;
  constexpr std::array<size_t, 3> kGrowingProperties = {kStamina, Properties::Energy, Properties::LowAttack};
  const auto growing = std::ranges::find(kGrowingProperties, property);
  if (growing == kGrowingProperties.end()) return {};

  const Row& row = equipmentRow(world, piece);
  const auto index = static_cast<size_t>(growing - kGrowingProperties.begin());
  const size_t column = EquipmentColumn::Growing + GrowingOffset::Width * index;
  const int growth = row.number(column + GrowingOffset::Growth) * piece.enhancement;
  return row.number(column + GrowingOffset::Value) + growth;
}

// Columns of an affinity, counted from its first column in HeroEquipGattai.
namespace AffinityOffset {
enum : size_t { Pieces = 0, PieceCount = 5, Property = 5, Percent = 6, Width = 8 };
}

// Adds the hero's affinity for a piece: he gains some percent more from one of its properties.
void addAffinity(const World& world, const Hero& hero, const Equipment& piece, Properties& properties) {
  const Row& affinities = world.tables["HeroEquipGattai"][hero.id];
  for (size_t first = AffinityColumn::Groups; first < AffinityColumn::GroupsEnd; first += AffinityOffset::Width) {
    const std::vector<int> pieceIds = affinities.numbers(first + AffinityOffset::Pieces, AffinityOffset::PieceCount);
    if (std::ranges::find(pieceIds, piece.id) == pieceIds.end()) continue;

    const auto property = static_cast<size_t>(affinities.number(first + AffinityOffset::Property));
    const std::optional<int> hundredths = growingValue(world, piece, property);
    if (!hundredths) return;

    const int percent = affinities.number(first + AffinityOffset::Percent);
    const float bonus = static_cast<float>(*hundredths * percent) / 10000;

    properties[property] += bonus;
    if (property == Properties::LowAttack) properties[Properties::HighAttack] += bonus;
    return;
  }
}

void addMainValues(const Equipment& piece, Properties& properties) {
  for (const auto& [property, value] : piece.main) {
    // Many pieces have only one main property. The number of the second one is 0 then.
    const bool isValid = property != 0 && property < properties.size();
    if (isValid) properties[property] += static_cast<float>(value);
  }
}

void addEquipmentProperties(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  addSetBonuses(world, role, hero, properties);
  addMountBonuses(world, role, hero, properties);
  for (const Equipment& piece : role.equipment) {
    if (piece.wearer != hero.uid) continue;
    addAffinity(world, hero, piece, properties);
    for (size_t attribute = 0; attribute < piece.stats.size(); ++attribute) {
      properties[attribute] += static_cast<float>(piece.stats[attribute]);
    }
    addGemBonuses(world, piece, properties);
    addMainValues(piece, properties);
    addBestEnhancement(world, piece, properties);
    addDivineBonuses(world, role, piece, properties);
  }
}

const AddArea equipment({
    .requestHandlers = {{4, PutOnOrTakeOff, putOnOrTakeOff},
                        {4, RankUp, rankUp},
                        {4, Reforge, reforge},
                        {4, Enhance, enhance},
                        {4, EnhanceToBest, enhanceToBest},
                        {4, PutOnAndMoveGems, putOnAndMoveGems}},
    .addProperties = addEquipmentProperties,
});

}  // namespace

const Row& equipmentRow(const World& world, const Equipment& piece) { return world.tables["EquipBaseData"][piece.id]; }

void sendWearerProperties(Session& session, const Equipment& piece) {
  if (const Hero* wearer = find(session.role->heroes, piece.wearer)) sendHeroProperties(session, *wearer);
}

}  // namespace peer
