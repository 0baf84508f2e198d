// The furnace and the forge.
//
// The furnace turns up to six pieces of equipment at a time into smelting points and stones, and sometimes the player
// also gets a gem. He gets 50 percent more points from VIP level 5 on. The furnace takes no pieces that somebody wears,
// and none with gems or divine attributes.
//
// The forge makes new things for smelting points:
// - There is always one offer, a gem or a piece of equipment. The player can *refresh* it, which means that another
//   offer takes its place: twice a day for free, and then for ingots.
// - He can choose from some *divine* pieces for his character class and level, which have special attributes. Nothing
//   else in the game gives him such pieces. Each requires a number of forge points, which he gets in duels and from the
//   world boss. Forging doesn't use them up.
#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Shops.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"
#include "peer/areas/FirstDays.h"
#include "peer/areas/UidList.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies. With UseForge, clients forge the offer or refresh it. The reply to a
// refresh is the new offer, and each message with an offer has the sub id ViewForge.
enum EquipmentRequest : uint8_t { Smelt = 7, ForgeDivine = 10, UseForge = 11, ViewForge = 12 };

// Returns the item id of an ordinary gem. Families and levels are numbered from 0.
constexpr int ordinaryGemId(int family, int level) { return 700 + 10 * family + level; }
constexpr int kGemFamilies = 4;

// The forge's offer to a player, and how often he has refreshed it.
struct Forge {
  static constexpr const char* kName = "forge";
  int refreshes = 0;  // today's refreshes

  // The offered thing.
  int kind = 0;                    // Thing::Item or Thing::Equipment
  int id = 0;                      // table row, or 0 before the first offer
  std::array<int32_t, 4> stats{};  // stats of a piece of equipment

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Forge, refreshes, kind, id, stats)
};

// --- The furnace ---

// SmeltingBaseData: what the furnace makes of a piece. Each piece of equipment names one of the rows.
namespace SmeltingColumn {
enum : size_t { Points = 6 };
}

// Returns the smelting points that the player gets for a piece of equipment today. This includes the bonus of the day,
// and the 50 percent that he gets in addition from VIP level 5 on.
uint32_t smeltingPointsFor(const World& world, const Role& role, int equipmentId) {
  constexpr int kVipLevelWithBonus = 5;
  const int smeltId = world.tables["EquipBaseData"][equipmentId].number(EquipmentColumn::SmeltId);
  const int usualPoints = world.tables["SmeltingBaseData"][smeltId].number(SmeltingColumn::Points);
  const int pointsToday = usualPoints * dayBonusFactor(world, role, DayBonus::Smelting);
  const bool hasVipBonus = role.vip >= kVipLevelWithBonus;
  return static_cast<uint32_t>(hasVipBonus ? pointsToday * 3 / 2 : pointsToday);
}

// Gives the player a gem by chance. Each smelted piece adds a sixth to the chance, so six pieces always bring a gem.
void giveGemByChance(Session& session, int smeltedPieces) {
  constexpr int kPiecesForCertainGem = 6;
  constexpr int kLowestLevel = 0;
  Random& random = session.world.random;
  const int family = random.between(0, kGemFamilies - 1);
  const auto gemId = static_cast<uint16_t>(ordinaryGemId(family, kLowestLevel));
  const bool isLucky = random.between(1, kPiecesForCertainGem) <= smeltedPieces;
  if (isLucky) sendGains(session, give(session.world, *session.role, item(gemId)));
}

// Turns pieces of equipment into smelting points and stones. The better a piece, the more stones the player gets.
void smelt(Session& session, Reader& request) {
  constexpr uint16_t kStone = 502;
  constexpr int kMaxPieces = 6;
  World& world = session.world;
  Role& role = *session.role;
  const uint8_t pieceCount = request.u8();
  const std::vector<uint64_t> pieceUids = readUids(request, pieceCount);
  const bool isCountValid = pieceCount >= 1 && pieceCount <= kMaxPieces;

  Transaction transaction(session);
  transaction.require(isCountValid, Refusal::NotPossible);
  uint32_t points = 0;
  uint32_t stoneCount = 0;
  for (const uint64_t uid : pieceUids) {
    const Equipment* piece = find(role.equipment, uid);
    const bool canSmelt = piece && piece->isPlain();
    transaction.require(canSmelt, Refusal::NotPossible).addCost(uid);
    if (!canSmelt) continue;

    const uint32_t quality = amountAt(world.tables["EquipBaseData"][piece->id], EquipmentColumn::Quality);
    points += smeltingPointsFor(world, role, piece->id);
    stoneCount += 3 * quality * quality;
  }
  transaction.addReward({Thing::SmeltingPoints, 0, points});
  if (!transaction.commit()) return;

  role.countAction(DailyAction::Smelting, pieceCount);

  // The reply needs a list that contains only the stones. So they aren't a reward of the transaction, whose gains also
  // contain the smelting points.
  const std::vector<Gain> stones = give(world, role, item(kStone, stoneCount));
  giveGemByChance(session, pieceCount);

  Body stoneRecords;
  for (const Gain& gain : stones) {
    stoneRecords.raw(rewardRecord(gain).bytes());
  }
  session.send(4, Smelt,
               uidList(pieceUids)
                   .u16(static_cast<uint16_t>(points))
                   .u8(static_cast<uint8_t>(stones.size()))
                   .raw(stoneRecords.bytes()));

  // When the client receives the reply, it adds the points itself. The correct balance must follow after the reply, so
  // that the points don't count twice.
  sendPoints(session);
}

// --- The offer of the forge ---

// Returns the record of a new piece for the reply to its forging.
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

// Returns whether an offer is useful for the player. Gems always are. A piece of equipment must have a level at which
// he can wear it, and must not be much worse than those that he finds in battles. Besides, it must cost more points
// than he would get for smelting it, even with today's bonuses. Otherwise, he could make points from nothing.
bool isWorthOffering(const World& world, const Role& role, const Forge& forge) {
  if (forge.kind == Thing::Item) return true;
  const bool canWear = requiredLevel(world.tables["EquipBaseData"][forge.id]) <= role.level;
  if (!canWear || isOutgrown(world, role, static_cast<uint16_t>(forge.id))) return false;
  return smeltingPointsFor(world, role, forge.id) < offerPrice(world, forge);
}

// Draws the kind and the id of a new offer. A third of the offers are pieces of equipment, and the others are gems.
void drawOfferedThing(Random& random, Forge& forge) {
  const bool isEquipment = random.between(1, 3) == 1;
  if (isEquipment) {
    const int equipmentKind = random.between(1, 10);
    const int quality = random.between(2, 6);
    forge.kind = Thing::Equipment;
    forge.id = 100 * equipmentKind + quality;  // id of an ordinary piece
  } else {
    const int family = random.between(0, kGemFamilies - 1);
    const int level = random.between(0, 1);
    forge.kind = Thing::Item;
    forge.id = ordinaryGemId(family, level);
  }
}

// Replaces the offer by a new one that is useful for the player. It is never the same thing again, because players pay
// for refreshes.
void drawOffer(Session& session) {
  const World& world = session.world;
  Random& random = session.world.random;
  Forge& forge = session.role->state<Forge>();
  const int formerId = forge.id;
  bool isAcceptable = false;
  while (!isAcceptable) {
    drawOfferedThing(random, forge);
    isAcceptable = forge.id != formerId && isWorthOffering(world, *session.role, forge);
  }

  forge.stats = {};
  if (forge.kind != Thing::Equipment) return;  // gems have no stats
  for (int32_t& stat : forge.stats) {
    stat = random.between(0, highestStat(world.tables["EquipBaseData"][forge.id]));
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

// Sends the offer. The first offer is only drawn when the player looks at the forge.
void viewForge(Session& session, Reader&) {
  const bool hasOffer = session.role->state<Forge>().id != 0;
  if (!hasOffer) drawOffer(session);
  sendOffer(session);
}

// Takes the price of a refresh. Returns false if the request was refused.
bool payForRefresh(Session& session) {
  constexpr int kFreeRefreshesPerDay = 2;
  constexpr uint32_t kPrice = 20;  // ingots
  Forge& forge = session.role->state<Forge>();
  const bool isFree = forge.refreshes < kFreeRefreshesPerDay;
  Transaction transaction(session);
  transaction.addCost(ingots(isFree ? 0 : kPrice));
  if (!transaction.commit()) return false;

  ++forge.refreshes;
  transaction.sendBalances();
  return true;
}

// Gives the offered thing to the player for smelting points. Returns false if the request was refused.
bool forgeOffer(Session& session) {
  Role& role = *session.role;
  const Forge& forge = role.state<Forge>();
  const bool hasOffer = forge.id != 0;
  if (!hasOffer) {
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
    reply.raw(rewardRecord(forged).bytes());
  } else {
    // The new piece has random stats at first, but the player must get those that he has seen in the offer.
    Equipment& piece = *find(role.equipment, forged.uid);
    piece.stats = forge.stats;
    reply.raw(forgedPieceRecord(piece).bytes());
  }
  session.send(4, UseForge, reply);
  return true;
}

// Forges the offer, or only refreshes it. In both cases, a new offer takes its place.
void useForge(Session& session, Reader& request) {
  constexpr uint8_t kRefresh = 2;
  request.u8();  // player's level, which the server knows
  const uint8_t action = request.u8();
  const bool isAccepted = action == kRefresh ? payForRefresh(session) : forgeOffer(session);
  if (!isAccepted) return;

  drawOffer(session);
  sendOffer(session);
}

// --- Divine pieces ---

constexpr size_t kDivineOffers = 20;
constexpr size_t kColumnsPerDivineOffer = 3;

// Returns the row with the divine pieces that players of a character class and a level can forge. Returns null if their
// level is too low for all rows.
const Row* findDivineOffers(const World& world, int characterClass, int level) {
  // Each class has several rows, sorted by the level from which players can use them. The last row for this level or a
  // lower one applies.
  const Row* offers = nullptr;
  for (const Row& row : world.tables["SpecialbuildBaseData"]) {
    const bool isForClass = row.number(DivineForgeColumn::Race) == characterClass;
    if (isForClass && row.number(DivineForgeColumn::Level) <= level) offers = &row;
  }
  return offers;
}

// Forges the divine piece that the player has chosen from the offers for his character class and level.
void forgeDivine(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint8_t shownClass = request.u8();
  const uint8_t shownLevel = request.u8();
  const size_t index = request.u16();

  // The index belongs to the offers that the client has shown. If the player has reached a higher level since then, he
  // can have other offers now, where the same index stands for another piece.
  const Row* offers = findDivineOffers(world, role.race, role.level);
  const Row* shownOffers = findDivineOffers(world, shownClass, shownLevel);
  const bool isIndexValid = offers == shownOffers && index < kDivineOffers;
  if (!offers || !isIndexValid) return session.refuse(Refusal::NotPossible);

  const size_t offset = kColumnsPerDivineOffer * index;
  const uint16_t equipmentId = idAt(*offers, DivineForgeColumn::Piece + offset);
  if (equipmentId == 0) return session.refuse(Refusal::NotPossible);

  // The player needs a number of forge points, but doesn't pay them. The price is in smelting points.
  const int requiredForgePoints = offers->number(DivineForgeColumn::ForgePoints + offset);
  const bool hasForgePoints = static_cast<int>(role.forgePoints) >= requiredForgePoints;
  Transaction transaction(session);
  transaction.require(hasForgePoints, Refusal::TooFewPoints)
      .addCost({Thing::SmeltingPoints, 0, amountAt(*offers, DivineForgeColumn::Price + offset)})
      .addReward({Thing::Equipment, equipmentId, 1});
  if (!transaction.commit()) return;

  role.countAction(DailyAction::Forging);
  transaction.sendBalances();
  const Equipment& piece = *find(role.equipment, transaction.gains().front().uid);
  session.send(4, ForgeDivine, forgedPieceRecord(piece));
  sendEquipment(session, piece);  // the reply lacks the divine attributes
}

const AddArea forge({
    .requestHandlers =
        {{4, Smelt, smelt}, {4, ForgeDivine, forgeDivine}, {4, UseForge, useForge}, {4, ViewForge, viewForge}},
    .onDayStart = [](World&, Role& role) { role.state<Forge>().refreshes = 0; },
});

}  // namespace
}  // namespace peer
