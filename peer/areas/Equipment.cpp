// Equipment: what heroes wear, and how the player improves it.
//
// There are ten kinds of equipment. The lead hero can wear one piece of each kind, and partners one piece of each of
// the first four kinds. Some pieces are only for one character class. Every piece has a level, and a hero can wear it
// if his own level is at most ten levels lower.
//
// The player can improve a piece in these ways:
// - An enhancement raises its main properties, for silver and stones.
// - Reforging draws its *stats* anew, for silver. These are random increases of the wearer's four attributes.
// - A rank-up turns it into the next better piece, for materials. The new piece keeps the gems, the enhancements and
//   everything else that the player has done to the old one.
// - A *best enhancement* is a further bonus for one of three properties, in one of four grades. It costs silver and
//   essences, and the piece must have level 40 or more.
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
struct WearingRequest {
  uint16_t kind;     // kind of equipment, also the slot
  bool isTakingOff;  // false for putting on
  Hero* hero;        // null if the player doesn't own him
  Equipment* piece;  // null if the player doesn't own it
};

WearingRequest readWearingRequest(Role& role, Reader& request) {
  constexpr uint16_t kNoSlot = 0xFFFF;
  const uint16_t kind = request.u16();
  const uint16_t slot = request.u16();
  Hero* hero = find(role.heroes, request.u64());
  Equipment* piece = find(role.equipment, request.u64());
  return {.kind = kind, .isTakingOff = slot == kNoSlot, .hero = hero, .piece = piece};
}

// Returns the piece of this kind that the hero wears, or null.
Equipment* findWornPiece(const World& world, Role& role, const Hero& hero, int kind) {
  const auto isWornPiece = [&](const Equipment& piece) {
    return piece.wearer == hero.uid && equipmentRow(world, piece).number(EquipmentColumn::Type) == kind;
  };
  const auto piece = std::ranges::find_if(role.equipment, isWornPiece);
  return piece == role.equipment.end() ? nullptr : &*piece;
}

// Reason with which the server refuses a piece that a hero can't wear. Clients only offer pieces of the right kind and
// for the hero's character class, so only his level can be too low.
constexpr Refusal kCannotWear = Refusal::LevelTooLow;

// Returns whether the hero has a slot for the requested kind, and can wear the piece there.
bool canPutOn(const Session& session, const WearingRequest& wearing) {
  constexpr int kAnyClass = 4;
  if (!wearing.hero || !wearing.piece) return false;

  const Row& heroRow = session.world.tables["HeroBaseData"][wearing.hero->id];
  const Row& pieceRow = equipmentRow(session.world, *wearing.piece);
  const bool hasSlot = wearing.kind <= wearableKinds(*wearing.hero);
  const bool isKindCorrect = pieceRow.number(EquipmentColumn::Type) == wearing.kind;

  const int requiredClass = pieceRow.number(EquipmentColumn::RaceLimit);
  const bool isClassCorrect = requiredClass == kAnyClass || requiredClass == heroRow.number(HeroColumn::Race);

  const bool isLevelReached = session.role->levelOf(*wearing.hero) >= requiredLevel(pieceRow);
  return hasSlot && isKindCorrect && isClassCorrect && isLevelReached;
}

// Puts the piece on the hero. Returns the piece of the same kind that he has worn until now, or null if there is none.
// If the new piece belonged to another hero, also sends that hero's new properties.
Equipment* putOn(Session& session, const WearingRequest& wearing) {
  Role& role = *session.role;
  Equipment& piece = *wearing.piece;
  Equipment* formerPiece = findWornPiece(session.world, role, *wearing.hero, wearing.kind);
  const bool isAlreadyWorn = formerPiece == &piece;
  if (isAlreadyWorn) return nullptr;

  const Hero* formerWearer = find(role.heroes, piece.wearer);
  if (formerPiece) formerPiece->wearer = 0;
  piece.wearer = wearing.hero->uid;
  if (formerWearer && formerWearer != wearing.hero) sendHeroProperties(session, *formerWearer);
  return formerPiece;
}

// Value of the reply's slot field if the hero has taken the piece off.
constexpr int16_t kTakenOff = -1;

// Sends the hero's new properties, and then the reply to PutOnOrTakeOff. `newSlot` is the slot in which he wears the
// piece now, or kTakenOff.
void sendNewSlot(Session& session, const WearingRequest& wearing, int16_t newSlot) {
  const auto kind = static_cast<uint8_t>(wearing.kind);
  sendHeroProperties(session, *wearing.hero);
  session.send(4, PutOnOrTakeOff, Body().u8(kind).zeros(1).i16(newSlot).u64(wearing.hero->uid).u64(wearing.piece->uid));
}

void takeOff(Session& session, const WearingRequest& wearing) {
  const bool isWorn = wearing.hero && wearing.piece && wearing.piece->wearer == wearing.hero->uid;
  if (!isWorn) return session.refuse(Refusal::NotPossible);
  wearing.piece->wearer = 0;
  sendNewSlot(session, wearing, kTakenOff);
}

void putOnOrTakeOff(Session& session, Reader& request) {
  const WearingRequest wearing = readWearingRequest(*session.role, request);
  if (wearing.isTakingOff) return takeOff(session, wearing);
  if (!canPutOn(session, wearing)) return session.refuse(kCannotWear);
  putOn(session, wearing);
  sendNewSlot(session, wearing, static_cast<int16_t>(wearing.kind));
}

// Puts a piece on a hero, and moves the gems of his former piece to it. So the new piece must have all gem slots open,
// and no gems of its own.
void putOnAndMoveGems(Session& session, Reader& request) {
  constexpr int kAllGemSlots = 4;
  const WearingRequest wearing = readWearingRequest(*session.role, request);
  if (!canPutOn(session, wearing)) return session.refuse(kCannotWear);

  Equipment& piece = *wearing.piece;
  if (piece.hasGems() || piece.holes < kAllGemSlots) return session.refuse(Refusal::NotPossible);

  Equipment* formerPiece = putOn(session, wearing);
  if (formerPiece) piece.gems = std::exchange(formerPiece->gems, {});
  sendHeroProperties(session, *wearing.hero);

  // The reply has an id and a unique id for each gem. Gems in slots have no unique ids, but the client would take 0 for
  // an empty slot. So they get the unique id of the piece.
  Body gems;
  for (const uint16_t gemId : piece.gems) {
    const bool isSlotFilled = gemId != 0;
    gems.u16(gemId).u64(isSlotFilled ? piece.uid : 0);
  }
  const auto gemCount = static_cast<uint8_t>(piece.gems.size());
  session.send(4, PutOnAndMoveGems,
               Body().u16(wearing.kind).zeros(8).u64(piece.uid).u64(wearing.hero->uid).u8(gemCount).raw(gems.bytes()));
}

// --- Enhancement and reforging ---

// Returns the price of a piece's next enhancement in silver, without the bonus of the day. It rises with the piece's
// level and quality, and with `enhancement`, the number of earlier enhancements. The client computes the same price. If
// you change the formula, change the client's, too.
uint32_t enhancementPrice(const Row& pieceRow, int enhancement) {
  constexpr int64_t kBasePrice = 6000;

  // Weapons, which are kind 1, cost most.
  constexpr int64_t kKindFactors[] = {0, 4, 2, 1, 1, 1, 2, 2, 1, 2, 2};  // by kind of equipment
  const int64_t kindFactor = kKindFactors[std::clamp(pieceRow.number(EquipmentColumn::Type), 0, 10)];
  const int64_t quality = pieceRow.number(EquipmentColumn::Quality);
  const int64_t pieceLevel = pieceRow.number(EquipmentColumn::LevelLimit);

  // After every fifth enhancement, the price begins to grow more quickly.
  const int64_t growth = (enhancement / 5 + 1) * enhancement;
  const int64_t growingPrice = pieceLevel == 0 ? 2000 * growth : 400 * pieceLevel * (growth + 1);
  return static_cast<uint32_t>((kBasePrice + growingPrice) * kindFactor * quality / 50);
}

// Returns the number of stones for an enhancement: ten for each full 2000 silver of its price, and one more. The client
// computes the same number.
uint32_t enhancementStones(uint32_t silverPrice) { return silverPrice / 2000 * 10 + 1; }

// Raises the enhancement of a piece by one level, for silver and stones.
void enhance(Session& session, Reader& request) {
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  request.u8();  // number of levels, always 1
  const uint64_t stonePileUid = request.u64();
  if (!piece) return session.refuse(Refusal::NotPossible);

  const Row& row = equipmentRow(session.world, *piece);
  const uint16_t stoneId = idAt(row, EquipmentColumn::EnhanceItem);
  const uint32_t fullPrice = enhancementPrice(row, piece->enhancement);

  // The bonus of the day divides the price in silver, but not the number of stones.
  const auto bonusDivisor = static_cast<uint32_t>(dayBonusFactor(session.world, role, DayBonus::Enhancement));
  Transaction transaction(session);
  transaction.require(piece->enhancement < row.number(EquipmentColumn::MaxEnhanceLevel), Refusal::NotPossible)
      .addCost(silver(fullPrice / bonusDivisor))
      .addCost(item(stoneId, enhancementStones(fullPrice)));
  if (!transaction.commit()) return;

  raiseEnhancement(session.world, *piece);
  role.countAction(DailyAction::Enhancement);
  transaction.sendBalances();
  sendWearerProperties(session, *piece);
  const uint32_t stonesLeft = role.countOf(stoneId);
  session.send(4, Enhance, Body().u64(piece->uid).u16(piece->enhancement).u64(stonePileUid).u32(stonesLeft));
}

// Draws the stats of a piece anew, for silver. Pieces without a price can't be reforged.
void reforge(Session& session, Reader& request) {
  request.u8();  // always 0
  Role& role = *session.role;
  Equipment* piece = find(role.equipment, request.u64());
  if (!piece) return session.refuse(Refusal::NotPossible);

  const Row& row = equipmentRow(session.world, *piece);
  const int price = row.number(EquipmentColumn::ReforgePrice);
  const bool canReforge = price > 0;
  Transaction transaction(session);
  transaction.require(canReforge, Refusal::NotPossible).addCost(silver(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;

  Body stats;
  for (int32_t& stat : piece->stats) {
    stat = session.world.random.between(0, highestStat(row));
    stats.i32(stat);
  }
  transaction.sendBalances();
  sendWearerProperties(session, *piece);
  session.send(4, Reforge, Body().u64(piece->uid).raw(stats.bytes()));
}

// --- Rank-up ---

// EquipEvolution, by equipment id: the recipe of a rank-up. It has five materials, with three columns each.
namespace RankUpColumn {
enum : size_t { Material = 2, Count = 3, MaterialWidth = 3 };
}
constexpr size_t kMaterials = 5;

// Adds the materials for a rank-up to the costs. `recipe` is a row of EquipEvolution.
void addMaterials(Transaction& transaction, const Row& recipe) {
  for (size_t i = 0; i < kMaterials; ++i) {
    const size_t offset = RankUpColumn::MaterialWidth * i;
    const int count = recipe.number(RankUpColumn::Count + offset);
    if (count <= 0) continue;
    transaction.addCost(item(idAt(recipe, RankUpColumn::Material + offset), static_cast<uint32_t>(count)));
  }
}

// Replaces a piece by the piece of the next rank. The new piece has a new unique id, but keeps the wearer, the stats
// and all improvements of the old one.
Equipment& replaceByNextRank(World& world, Role& role, uint64_t oldUid, uint16_t nextId) {
  const Equipment oldPiece = *find(role.equipment, oldUid);
  std::erase_if(role.equipment, [oldUid](const Equipment& piece) { return piece.uid == oldUid; });

  // The new piece becomes a copy of the old one, except for both ids and the main properties, which depend on the rank.
  Equipment& newPiece = addEquipment(world, role, nextId, world.random);
  const uint64_t newUid = newPiece.uid;
  newPiece = oldPiece;
  newPiece.uid = newUid;
  newPiece.id = nextId;
  setMainValues(world, newPiece);
  return newPiece;
}

// A pile of materials that the request for a rank-up names. The reply contains the number of items that are left in it.
struct MaterialPile {
  uint64_t uid;
  uint16_t itemId;  // 0 if the player has no such pile
};

std::vector<MaterialPile> readMaterialPiles(const Role& role, Reader& request, int count) {
  std::vector<MaterialPile> piles;
  for (int i = 0; i < count; ++i) {
    const uint64_t uid = request.u64();
    request.u16();  // number of used items, which the server takes from the recipe
    const Item* pile = find(role.items, uid);
    piles.push_back({.uid = uid, .itemId = pile ? pile->id : uint16_t{0}});
  }
  return piles;
}

// Turns a piece into the piece of the next rank, for materials.
void rankUp(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint8_t pileCount = request.u8();
  const uint64_t oldUid = request.u64();
  const Equipment* oldPiece = find(role.equipment, oldUid);
  if (!oldPiece) return session.refuse(Refusal::NotPossible);

  const uint16_t nextId = idAt(equipmentRow(world, *oldPiece), EquipmentColumn::NextRank);
  const Table& recipes = world.tables["EquipEvolution"];
  const bool hasNextRank = nextId != 0 && recipes.has(oldPiece->id);
  if (!hasNextRank) return session.refuse(Refusal::NotPossible);

  const std::vector<MaterialPile> piles = readMaterialPiles(role, request, pileCount);
  Transaction transaction(session);
  addMaterials(transaction, recipes[oldPiece->id]);
  if (!transaction.commit()) return;

  const Equipment& newPiece = replaceByNextRank(world, role, oldUid, nextId);
  sendWearerProperties(session, newPiece);

  Body reply = record(world, role, newPiece);
  reply.u8(pileCount).u64(oldUid);
  for (const MaterialPile& pile : piles) {
    reply.u64(pile.uid).u16(role.cappedCountOf(pile.itemId));
  }
  session.send(4, RankUp, reply);
}

// --- Best enhancement ---

// UtmostStrengthen: the best enhancements. Each row is for one kind of equipment and one property. It has three columns
// for each grade: the bonus, and the price in essences and in silver.
namespace BestColumn {
enum : size_t { Kind = 1, Property = 2, Bonus = 5, Essences = 6, Silver = 7, GradeWidth = 3 };
}

// One grade of a best enhancement: the points that it adds to the property, and its price.
struct BestGrade {
  uint32_t bonus;
  uint32_t essences;
  uint32_t silver;
};

// Returns a grade from a row of UtmostStrengthen. Grades are numbered from 1.
BestGrade bestGrade(const Row& row, uint8_t grade) {
  const size_t offset = BestColumn::GradeWidth * (grade - 1u);
  return {.bonus = amountAt(row, BestColumn::Bonus + offset),
          .essences = amountAt(row, BestColumn::Essences + offset),
          .silver = amountAt(row, BestColumn::Silver + offset)};
}

// Returns the row of the best enhancement for a piece and a property. Returns null if this kind of equipment has none
// for the property.
const Row* findBestEnhancement(const World& world, const Equipment& piece, uint8_t property) {
  const int kind = equipmentRow(world, piece).number(EquipmentColumn::Type);
  const Table& rows = world.tables["UtmostStrengthen"];
  const auto row = std::ranges::find_if(rows, [&](const Row& candidate) {
    return candidate.number(BestColumn::Kind) == kind && candidate.number(BestColumn::Property) == property;
  });
  return row == rows.end() ? nullptr : &*row;
}

// Gives a piece a best enhancement, for essences and silver. A piece can have only one, so the new one must have a
// higher grade than the former one, or the same grade for another property.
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
  const bool canReplaceFormer = grade > formerGrade || (grade == formerGrade && property != formerProperty);
  const int pieceLevel = equipmentRow(session.world, *piece).number(EquipmentColumn::LevelLimit);
  const bool isLevelReached = pieceLevel >= kLowestPieceLevel;
  const Row* row = findBestEnhancement(session.world, *piece, property);
  if (!canReplaceFormer || !isLevelReached || !row) return session.refuse(Refusal::NotPossible);

  const BestGrade chosen = bestGrade(*row, grade);
  Transaction transaction(session);
  transaction.addCost(item(kEssence, chosen.essences)).addCost(silver(chosen.silver));
  if (!transaction.commit()) return;

  piece->best = {property, grade};
  transaction.sendBalances();
  sendWearerProperties(session, *piece);
  session.send(4, EnhanceToBest, Body().u64(piece->uid).u8(property).u8(grade).u32(role.countOf(kEssence)));
}

void addBestEnhancement(const World& world, const Equipment& piece, Properties& properties) {
  const auto [property, grade] = piece.best;
  const bool hasBestEnhancement = grade != 0;
  if (!hasBestEnhancement) return;
  const Row* row = findBestEnhancement(world, piece, property);
  if (row) properties[property] += static_cast<float>(bestGrade(*row, grade).bonus);
}

// --- Bonuses for equipment sets ---

// EquipmentSuit: the three bonuses of an equipment set, with two columns each. The first column has the number of
// pieces that a hero must wear for the bonus. The second one has a text such as "7,300": 300 points for property 7.
namespace SetColumn {
enum : size_t { RequiredPieces = 3, Bonus = 4, BonusWidth = 2 };
}
constexpr size_t kSetBonuses = 3;

// Adds the bonuses of all equipment sets of which the hero wears enough pieces.
void addSetBonuses(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  std::map<int, int> wornPieces;  // number of pieces, by id of the set
  for (const Equipment& piece : role.equipment) {
    if (piece.wearer == hero.uid) ++wornPieces[equipmentRow(world, piece).number(EquipmentColumn::Suit)];
  }

  for (const auto& [setId, pieceCount] : wornPieces) {
    const Row& row = world.tables["EquipmentSuit"][setId];
    for (size_t i = 0; i < kSetBonuses; ++i) {
      const size_t offset = SetColumn::BonusWidth * i;
      const int requiredPieces = row.number(SetColumn::RequiredPieces + offset);
      const bool isBonusActive = requiredPieces != 0 && pieceCount >= requiredPieces;
      if (!isBonusActive) continue;

      const std::string& bonus = row.text(SetColumn::Bonus + offset);  // such as "7,300"
      const size_t comma = bonus.find(',');
      const size_t property = std::stoul(bonus.substr(0, comma));
      properties[property] += std::stof(bonus.substr(comma + 1));
    }
  }
}

// --- Affinities ---

// HeroEquipGattai, by hero: his affinities. Each has a group of columns for the ids of up to five pieces, the property
// and the percentage. These are the offsets of the columns in their group.
namespace AffinityOffset {
enum : size_t { Pieces = 0, Property = 5, Percent = 6, GroupWidth = 8 };
}

// A hero's affinity for a piece of equipment: while he wears the piece, it raises one more property. The bonus is a
// percentage of the value that the piece has for this property (see affinityBaseValue()).
struct Affinity {
  size_t property;
  int percent;
};

// Returns the hero's affinity for a piece, or nothing if he has none.
std::optional<Affinity> findAffinity(const World& world, const Hero& hero, const Equipment& piece) {
  constexpr size_t kPiecesPerAffinity = 5;
  const Row& row = world.tables["HeroEquipGattai"][hero.id];

  // The row has a group of columns for each affinity. `group` is the first column of a group.
  for (size_t group = AffinityColumn::Groups; group < AffinityColumn::GroupsEnd; group += AffinityOffset::GroupWidth) {
    const std::vector<int> pieceIds = row.nonZeroNumbers(group + AffinityOffset::Pieces, kPiecesPerAffinity);
    const bool isForPiece = std::ranges::count(pieceIds, piece.id) > 0;
    if (!isForPiece) continue;
    return Affinity{.property = static_cast<size_t>(row.number(group + AffinityOffset::Property)),
                    .percent = row.number(group + AffinityOffset::Percent)};
  }
  return {};
}

// Returns the value of a piece for a property, in hundredths of a point. Affinities add a percentage of this value,
// which grows with each enhancement of the piece. Returns nothing for a property that affinities can't raise.
std::optional<int> affinityBaseValue(const World& world, const Equipment& piece, size_t property) {
  // EquipBaseData has two columns for each of three properties.
  struct Columns {
    size_t property;
    size_t value;
    size_t growthPerEnhancement;
  };
  constexpr size_t kFirst = EquipmentColumn::AffinityValues;
  constexpr Columns kColumns[] = {{Properties::Stamina, kFirst, kFirst + 1},
                                  {Properties::Energy, kFirst + 2, kFirst + 3},
                                  {Properties::LowAttack, kFirst + 4, kFirst + 5}};

  const auto* columns = std::ranges::find(kColumns, property, &Columns::property);
  if (columns == std::end(kColumns)) return {};
  const Row& row = equipmentRow(world, piece);
  return row.number(columns->value) + row.number(columns->growthPerEnhancement) * piece.enhancement;
}

// Adds the bonus for the hero's affinity to a piece that he wears. Does nothing if he has no affinity for it.
void addAffinityBonus(const World& world, const Hero& hero, const Equipment& piece, Properties& properties) {
  const std::optional<Affinity> affinity = findAffinity(world, hero, piece);
  if (!affinity) return;
  const std::optional<int> hundredths = affinityBaseValue(world, piece, affinity->property);
  if (!hundredths) return;

  // The value is in hundredths of a point, and the bonus is a percentage of it. So the product is divided by 100 twice.
  const float bonus = static_cast<float>(*hundredths * affinity->percent) / (100 * 100);
  properties[affinity->property] += bonus;

  // The table names only the lowest damage of an attack, but the highest damage rises with it.
  if (affinity->property == Properties::LowAttack) properties[Properties::HighAttack] += bonus;
}

// --- All effects on the wearer's properties ---

void addStats(const Equipment& piece, Properties& properties) {
  // The stats are increases of the four attributes, which have the first four indexes in `properties`.
  for (size_t attribute = 0; attribute < piece.stats.size(); ++attribute) {
    properties[attribute] += static_cast<float>(piece.stats[attribute]);
  }
}

void addMainProperties(const Equipment& piece, Properties& properties) {
  for (const auto& [property, value] : piece.main) {
    // A piece with a single main property has 0 as the second one. So 0 means "none" here, although it is the index of
    // the strength in `properties`.
    const bool isValid = property != 0 && property < properties.size();
    if (isValid) properties[property] += static_cast<float>(value);
  }
}

void addEquipmentProperties(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  addSetBonuses(world, role, hero, properties);
  addMountBonuses(world, role, hero, properties);
  for (const Equipment& piece : role.equipment) {
    if (piece.wearer != hero.uid) continue;
    addAffinityBonus(world, hero, piece, properties);
    addStats(piece, properties);
    addGemBonuses(world, piece, properties);
    addMainProperties(piece, properties);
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
