// The furnace and the forge.
//
// The furnace smelts up to six pieces of equipment at a time. Nobody may wear them, and they can't have gems or divine
// attributes. The player gets smelting points, stones and sometimes a gem. VIP level 5 gives him 50 percent more
// points.
//
// The forge makes new things for smelting points:
// - It offers a gem or a piece of equipment. The player can have the offer replaced: twice a day for free, and then for
//   ingots.
// - It makes the divine pieces that belong to the player's character class and level. He needs enough forge points for
//   them, but keeps these points.
#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Shops.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"
#include "peer/areas/FirstDays.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies. There is one exception: if the player only replaces the offer of the
// forge, the reply to UseForge is ViewForge.
enum EquipmentRequest : uint8_t { Smelt = 7, ForgeDivine = 10, UseForge = 11, ViewForge = 12 };

// There are four families of gems. Each has three levels, with consecutive item ids.
constexpr uint16_t kFirstGem = 700;
constexpr uint16_t kGemFamilies = 4;
constexpr uint16_t kIdsPerFamily = 10;

// What the forge offers to a player.
struct Forge {
  static constexpr const char* kName = "forge";
  int refreshes = 0;  // today's replacements of the offer

  // The offer.
  int kind = 0;                    // Thing::Item or Thing::Equipment
  int id = 0;                      // in the table of its kind; 0 before the first offer
  std::array<int32_t, 4> stats{};  // random properties of a piece of equipment

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Forge, refreshes, kind, id, stats)
};

// --- The furnace ---

// SmeltingBaseData
namespace SmeltingColumn {
enum : size_t { Points = 6 };
}

// Returns the smelting points that the role gets for a piece of equipment.
uint32_t smeltingPointsFor(const World& world, const Role& role, int equipmentId) {
  constexpr int kVipLevelWithBonus = 5;
  const int smeltId = world.tables["EquipBaseData"][equipmentId].number(EquipmentColumn::SmeltId);
  const int points = world.tables["SmeltingBaseData"][smeltId].number(SmeltingColumn::Points);
  const int pointsToday = points * multiplier(world, role, DayBonus::Smelting);
  const bool hasVipBonus = role.vip >= kVipLevelWithBonus;
  return static_cast<uint32_t>(hasVipBonus ? pointsToday * 3 / 2 : pointsToday);
}

// Gives the role a gem by chance. The chance rises with the number of smelted pieces, and six pieces always give one.
void giveGemByChance(Session& session, int smeltedPieces) {
  constexpr int kPiecesForCertainGem = 6;
  Random& random = session.world.random;
  const int family = random.between(0, kGemFamilies - 1);
  const bool isLucky = random.between(1, kPiecesForCertainGem) <= smeltedPieces;
  if (!isLucky) return;

  const auto gemId = static_cast<uint16_t>(kFirstGem + kIdsPerFamily * family);
  sendGains(session, give(session.world, *session.role, item(gemId)));
}

void smelt(Session& session, Reader& request) {
  constexpr uint16_t kStone = 502;
  constexpr int kMaxPieces = 6;
  World& world = session.world;
  Role& role = *session.role;
  const uint8_t pieceCount = request.u8();

  Transaction transaction(session);
  Body pieceUids;
  uint32_t points = 0;
  uint32_t stoneCount = 0;
  for (int i = 0; i < pieceCount; ++i) {
    const uint64_t uid = request.u64();
    const Equipment* piece = find(role.equipment, uid);
    const bool canSmelt = piece && piece->isPlain();
    transaction.require(canSmelt, Refusal::NotPossible).addCost(uid);
    pieceUids.u64(uid);
    if (!canSmelt) continue;

    const uint32_t quality = amountAt(world.tables["EquipBaseData"][piece->id], EquipmentColumn::Quality);
    points += smeltingPointsFor(world, role, piece->id);
    stoneCount += 3 * quality * quality;
  }
  const bool isCountValid = pieceCount > 0 && pieceCount <= kMaxPieces;
  transaction.require(isCountValid, Refusal::NotPossible).addReward({Thing::SmeltingPoints, 0, points});
  if (!transaction.commit()) return;

  role.countAction(DailyAction::Smelting, pieceCount);
  const std::vector<Gain> stones = give(world, role, item(kStone, stoneCount));
  giveGemByChance(session, pieceCount);

  Body reply;
  reply.u8(pieceCount).raw(pieceUids.bytes()).u16(static_cast<uint16_t>(points));
  reply.u8(static_cast<uint8_t>(stones.size()));
  for (const Gain& gain : stones) {
    reply.raw(reward(gain).bytes());
  }
  session.send(4, Smelt, reply);
  sendPoints(session);
}

// --- The offer of the forge ---

// Returns the record of a new piece, as the replies of the forge contain it.
Body forgedPieceRecord(const Equipment& piece) {
  Body body;
  body.u32(piece.id).u64(piece.uid);
  for (const int32_t stat : piece.stats) {
    body.i32(stat);
  }
  return body.u32(piece.holes);
}

// Returns the price of the offer in smelting points.
uint32_t offerPrice(const World& world, const Forge& forge) {
  if (forge.kind == Thing::Item) return amountAt(world.tables["ItemBaseData"][forge.id], ItemColumn::ForgePrice);
  return amountAt(world.tables["EquipBaseData"][forge.id], EquipmentColumn::ForgePrice);
}

// Returns whether a piece of equipment is a sensible offer: the player can wear it, and doesn't find much better ones
// in every battle. Smelting it again must not bring a profit, even with today's bonuses of the furnace.
bool isPieceWorthOffering(const World& world, const Role& role, const Forge& forge) {
  const bool canWear = wearingLevel(world.tables["EquipBaseData"][forge.id]) <= role.level;
  if (!canWear || isOutgrown(world, role, static_cast<uint16_t>(forge.id))) return false;
  return smeltingPointsFor(world, role, forge.id) < offerPrice(world, forge);
}

// Draws the kind and the id of an offer: in one of three cases a piece of equipment, otherwise a gem.
void drawThing(Random& random, Forge& forge) {
  const bool isPiece = random.between(1, 3) == 1;
  if (isPiece) {
    const int equipmentKind = random.between(1, 10);
    const int quality = random.between(2, 6);
    forge.kind = Thing::Equipment;
    forge.id = 100 * equipmentKind + quality;
  } else {
    const int family = random.between(0, kGemFamilies - 1);
    const int level = random.between(0, 1);
    forge.kind = Thing::Item;
    forge.id = kFirstGem + kIdsPerFamily * family + level;
  }
}

// Replaces the offer. The new one is always another thing, because players pay for replacements.
void drawOffer(Session& session) {
  const World& world = session.world;
  Random& random = session.world.random;
  Forge& forge = session.role->state<Forge>();
  const int formerId = forge.id;

  bool isAccepted = false;
  while (!isAccepted) {
    drawThing(random, forge);
    const bool isWorthOffering = forge.kind == Thing::Item || isPieceWorthOffering(world, *session.role, forge);
    isAccepted = forge.id != formerId && isWorthOffering;
  }

  forge.stats = {};
  if (forge.kind != Thing::Equipment) return;
  for (int32_t& stat : forge.stats) {
    stat = random.between(0, mostStat(world.tables["EquipBaseData"][forge.id]));
  }
}

void sendOffer(Session& session) {
  const Forge& forge = session.role->state<Forge>();
  Body body;
  body.u16(static_cast<uint16_t>(forge.refreshes))
      .u16(static_cast<uint16_t>(forge.kind))
      .u16(static_cast<uint16_t>(forge.id))
      .zeros(4);
  for (const int32_t stat : forge.stats) {
    body.i32(stat);
  }
  session.send(4, ViewForge, body);
}

void viewForge(Session& session, Reader&) {
  const bool hasOffer = session.role->state<Forge>().id != 0;
  if (!hasOffer) drawOffer(session);
  sendOffer(session);
}

// Lets the player pay for another offer. Returns false if he was refused.
bool payForRefresh(Session& session) {
  constexpr int kFreeRefreshes = 2;  // a day
  constexpr uint32_t kPrice = 20;
  Forge& forge = session.role->state<Forge>();
  const bool isFree = forge.refreshes < kFreeRefreshes;
  Transaction transaction(session);
  transaction.addCost(ingots(isFree ? 0 : kPrice));
  if (!transaction.commit()) return false;

  ++forge.refreshes;
  transaction.sendBalances();
  return true;
}

// Makes the offered thing. Returns false if the player was refused.
bool forgeOffer(Session& session) {
  Role& role = *session.role;
  const Forge& forge = role.state<Forge>();
  if (forge.id == 0) {
    session.refuse(Refusal::NotPossible);
    return false;
  }

  const bool isItem = forge.kind == Thing::Item;
  Transaction transaction(session);
  transaction.addCost({Thing::SmeltingPoints, 0, offerPrice(session.world, forge)})
      .addReward({isItem ? Thing::Item : Thing::Equipment, static_cast<uint16_t>(forge.id), 1});
  if (!transaction.commit()) return false;

  transaction.sendBalances();
  role.countAction(DailyAction::Forging);
  const Gain& forged = transaction.gains().front();
  Body reply;
  reply.u16(static_cast<uint16_t>(forge.kind));
  if (isItem) {
    reply.raw(reward(forged).bytes());
  } else {
    Equipment& piece = *find(role.equipment, forged.uid);
    piece.stats = forge.stats;
    reply.raw(forgedPieceRecord(piece).bytes());
  }
  session.send(4, UseForge, reply);
  return true;
}

// Makes the offer, or only replaces it. In both cases, the player then gets another offer.
void useForge(Session& session, Reader& request) {
  constexpr uint8_t kRefresh = 2;
  request.u8();  // the player's level
  const uint8_t action = request.u8();
  const bool isRefresh = action == kRefresh;
  const bool isDone = isRefresh ? payForRefresh(session) : forgeOffer(session);
  if (!isDone) return;

  drawOffer(session);
  sendOffer(session);
}

// --- Divine pieces ---

constexpr size_t kDivineOffers = 20;
constexpr size_t kColumnsPerDivineOffer = 3;

// Returns the divine pieces for a character class at a level: the row of this class with the highest level that the
// player has reached. Returns null if he is below all of them.
const Row* findDivineOffers(const World& world, int characterClass, int level) {
  const Row* offers = nullptr;
  for (const Row& row : world.tables["SpecialbuildBaseData"]) {
    const bool isForClass = row.number(SpecialColumn::Race) == characterClass;
    if (isForClass && row.number(SpecialColumn::Level) <= level) offers = &row;
  }
  return offers;
}

// Makes a divine piece. All divine pieces come from here.
void forgeDivine(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint8_t characterClassSeen = request.u8();
  const uint8_t levelSeen = request.u8();
  const size_t index = request.u16();

  // If the player has reached another level in the meantime, he may have chosen from other pieces.
  const Row* offers = findDivineOffers(world, role.race, role.level);
  const bool hasSeenOffers = offers == findDivineOffers(world, characterClassSeen, levelSeen);
  if (!offers || !hasSeenOffers || index >= kDivineOffers) return session.refuse(Refusal::NotPossible);

  const size_t offset = kColumnsPerDivineOffer * index;
  const uint16_t equipmentId = idAt(*offers, SpecialColumn::Piece + offset);
  if (equipmentId == 0) return session.refuse(Refusal::NotPossible);

  const int requiredForgePoints = offers->number(SpecialColumn::ForgePoints + offset);
  const bool hasForgePoints = static_cast<int>(role.forgePoints) >= requiredForgePoints;
  Transaction transaction(session);
  transaction.require(hasForgePoints, Refusal::TooFewPoints)
      .addCost({Thing::SmeltingPoints, 0, amountAt(*offers, SpecialColumn::Price + offset)})
      .addReward({Thing::Equipment, equipmentId, 1});
  if (!transaction.commit()) return;

  role.countAction(DailyAction::Forging);
  transaction.sendBalances();
  const Equipment& piece = *find(role.equipment, transaction.gains().front().uid);
  session.send(4, ForgeDivine, forgedPieceRecord(piece));
  sendEquipment(session, piece);  // the reply doesn't contain the divine attributes
}

const AddArea forge({
    .requestHandlers =
        {{4, Smelt, smelt}, {4, ForgeDivine, forgeDivine}, {4, UseForge, useForge}, {4, ViewForge, viewForge}},
    .onDayStart = [](World&, Role& role) { role.state<Forge>().refreshes = 0; },
});

}  // namespace
}  // namespace peer
