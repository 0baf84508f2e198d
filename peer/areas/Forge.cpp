// The furnace, whose points the forge spends on new things.
#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Shops.h"
#include "peer/Transaction.h"
#include "peer/areas/FirstDays.h"

namespace peer {
namespace {

constexpr uint16_t kStone = 502, kFirstGem = 700, kGemFamilies = 4;

struct Forge {
  static constexpr const char* kName = "forge";
  int refreshes = 0;  // today
  int kind = 0, id = 0;
  std::array<int32_t, 4> stats{};  // of an offered piece
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Forge, refreshes, kind, id, stats)
};

// --- The furnace ---

namespace SmeltingColumn {
enum : size_t { Points = 6 };
}

uint32_t pointsFor(const World& world, const Role& role, int piece) {
  constexpr int kGenerousVip = 5;
  const int kind = world.tables["EquipBaseData"][piece].number(EquipmentColumn::SmeltId);
  const Table& grades = world.tables["SmeltingBaseData"];
  const int points = grades.has(kind) ? grades[kind].number(SmeltingColumn::Points) : 0;
  const int all = points * multiplier(world, role, DayBonus::Smelting);
  return static_cast<uint32_t>(role.vip >= kGenerousVip ? all * 3 / 2 : all);
}

void smelt(Session& session, Reader& request) {
  constexpr int kMost = 6;
  Role& role = *session.role;
  Random& random = session.world.random;
  Transaction transaction(session);
  std::vector<uint64_t> pieces;
  uint32_t points = 0, stones = 0;
  const int count = request.u8();
  for (int i = 0; i < count; ++i) {
    const uint64_t uid = pieces.emplace_back(request.u64());
    const Equipment* piece = find(role.equipment, uid);
    const bool isPlain = piece && piece->isPlain();
    transaction.require(isPlain, Refusal::NotPossible).addCost(uid);
    if (!isPlain) continue;
    const int quality = session.world.tables["EquipBaseData"][piece->id].number(EquipmentColumn::Quality);
    points += pointsFor(session.world, role, piece->id);
    stones += static_cast<uint32_t>(3 * quality * quality);
  }
  transaction.require(count > 0 && count <= kMost, Refusal::NotPossible).addReward({Thing::SmeltingPoints, 0, points});
  if (!transaction.commit()) return;
  role.countAction(DailyAction::Smelting, count);

  const std::vector<Gain> found = give(session.world, role, item(kStone, stones));
  const auto gem = static_cast<uint16_t>(kFirstGem + 10 * random.between(0, kGemFamilies - 1));
  if (random.between(1, 6) <= count) sendGains(session, give(session.world, role, item(gem)));
  Body reply;
  reply.u8(static_cast<uint8_t>(count));
  for (const uint64_t piece : pieces) {
    reply.u64(piece);
  }
  reply.u16(static_cast<uint16_t>(points)).u8(static_cast<uint8_t>(found.size()));
  for (const Gain& gain : found) {
    reply.raw(reward(gain).bytes());
  }
  session.send(4, 7, reply);
  sendPoints(session);
}

// --- The forge ---

Body forged(const Equipment& piece) {
  Body body;
  body.u32(piece.id).u64(piece.uid);
  for (const int32_t stat : piece.stats) {
    body.i32(stat);
  }
  body.u32(piece.holes);
  return body;
}

uint32_t forgePrice(const World& world, const Forge& forge) {
  const int price = forge.kind == Thing::Item
                        ? world.tables["ItemBaseData"][forge.id].number(ItemColumn::ForgePrice)
                        : world.tables["EquipBaseData"][forge.id].number(EquipmentColumn::ForgePrice);
  return static_cast<uint32_t>(price);
}

// He can wear the piece and hasn't outgrown it, and melting it again is no gain, whatever bonus the furnace has today.
bool isWorthOffering(const World& world, const Role& role, const Forge& forge) {
  return wearingLevel(world.tables["EquipBaseData"][forge.id]) <= role.level &&
         !isOutgrown(world, role, static_cast<uint16_t>(forge.id)) &&
         pointsFor(world, role, forge.id) < forgePrice(world, forge);
}

// Always something else than before: others are paid for.
void offer(Session& session) {
  const World& world = session.world;
  Forge& forge = session.role->state<Forge>();
  Random& random = session.world.random;
  const int before = forge.id;
  while (forge.id == before || (forge.kind == Thing::Equipment && !isWorthOffering(world, *session.role, forge))) {
    forge.kind = random.between(1, 3) == 1 ? Thing::Equipment : Thing::Item;
    forge.id = forge.kind == Thing::Item ? kFirstGem + 10 * random.between(0, kGemFamilies - 1) + random.between(0, 1)
                                         : 100 * random.between(1, 10) + random.between(2, 6);
  }
  const Row& piece = world.tables["EquipBaseData"][forge.id];
  for (int32_t& stat : forge.stats) {
    stat = forge.kind == Thing::Equipment ? random.between(0, mostStat(piece)) : 0;
  }
}

void view(Session& session, Reader&) {
  const Forge& forge = session.role->state<Forge>();
  if (forge.id == 0) offer(session);
  Body body;
  body.u16(static_cast<uint16_t>(forge.refreshes)).u16(static_cast<uint16_t>(forge.kind));
  body.u16(static_cast<uint16_t>(forge.id)).zeros(4);
  for (const int32_t stat : forge.stats) {
    body.i32(stat);
  }
  session.send(4, 12, body);
}

void forgeOffered(Session& session, Reader& request) {
  constexpr int kRefresh = 2, kFree = 2, kPrice = 20;
  World& world = session.world;
  Role& role = *session.role;
  Forge& forge = role.state<Forge>();
  request.u8();
  const bool refreshes = request.u8() == kRefresh;
  const bool isItem = forge.kind == Thing::Item;
  Transaction transaction(session);
  if (refreshes) {
    transaction.addCost(ingots(forge.refreshes < kFree ? 0 : kPrice));
  } else {
    if (forge.id == 0) return session.refuse(Refusal::NotPossible);
    transaction.addCost({Thing::SmeltingPoints, 0, forgePrice(world, forge)});
    transaction.addReward({isItem ? Thing::Item : Thing::Equipment, static_cast<uint16_t>(forge.id), 1});
  }
  if (!transaction.commit()) return;
  forge.refreshes += refreshes;
  transaction.sendBalances();
  if (!refreshes) {
    role.countAction(DailyAction::Forging);
    Body reply;
    reply.u16(static_cast<uint16_t>(forge.kind));
    if (isItem) {
      reply.raw(reward(transaction.gains().front()).bytes());
    } else {
      Equipment& piece = *find(role.equipment, transaction.gains().front().uid);
      piece.stats = forge.stats;
      reply.raw(forged(piece).bytes());
    }
    session.send(4, 11, reply);
  }
  offer(session);
  view(session, request);
}

// The row of the race with the highest level that is not above the player's.
const Row* specials(const World& world, int race, int level) {
  const Row* current = nullptr;
  for (const Row& row : world.tables["SpecialbuildBaseData"]) {
    if (row.number(SpecialColumn::Race) == race && row.number(SpecialColumn::Level) <= level) current = &row;
  }
  return current;
}

// Only what is forged here is divine.
void forgeSpecial(Session& session, Reader& request) {
  constexpr size_t kOffers = 20;
  Role& role = *session.role;
  const int race = request.u8(), level = request.u8();
  const size_t number = request.u16();
  const Row* row = specials(session.world, role.race, role.level);
  const auto id = static_cast<uint16_t>(row && number < kOffers ? row->number(SpecialColumn::Piece + 3 * number) : 0);
  const bool isAgreed = row == specials(session.world, race, level);  // his level may have risen since
  if (id == 0 || !isAgreed) return session.refuse(Refusal::NotPossible);
  Transaction transaction(session);
  transaction.require(static_cast<int>(role.forgePoints) >= row->number(SpecialColumn::ForgePoints + 3 * number),
                      Refusal::TooFewPoints);
  transaction.addCost(
      {Thing::SmeltingPoints, 0, static_cast<uint32_t>(row->number(SpecialColumn::Price + 3 * number))});
  transaction.addReward({Thing::Equipment, id, 1});
  if (!transaction.commit()) return;
  role.countAction(DailyAction::Forging);
  transaction.sendBalances();
  const Equipment& piece = *find(role.equipment, transaction.gains().front().uid);
  session.send(4, 10, forged(piece));
  sendEquipment(session, piece);  // whose attributes the answer has no room for
}

const AddArea forge({
    .requestHandlers = {{4, 7, smelt}, {4, 10, forgeSpecial}, {4, 11, forgeOffered}, {4, 12, view}},
    .onDayStart = [](World&, Role& role) { role.state<Forge>().refreshes = 0; },
});

}  // namespace
}  // namespace peer
