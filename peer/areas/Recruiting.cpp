// Recruiting. The player draws partners at random, for silver or for ingots. They are duplicates of the partners with
// whom every player begins.
//
// - For silver, he can draw one partner at a time, and only a few each day. Some time must pass between two draws.
// - For ingots, he can draw as often as he likes, one partner or ten at a time. He only gets partners of high quality,
//   each with a skill book. Each day, the first single draw is free, and the first ten at a time cost a fifth less.
//
// Clients have one screen for drawing partners and one for drawing skill books. Both send the same requests, so draws
// for ingots always bring both.
#include <algorithm>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"

namespace peer {
namespace {

// Sub id of the request and of its reply.
enum RecruitingRequest : uint8_t { MakeDraw = 2 };

enum DrawKind : uint32_t { ForSilver = 1, ForIngots = 2, TenForIngots = 3 };

// A role's draws so far, and when it can draw again.
struct DrawState {
  static constexpr const char* kName = "recruits";
  int silverDraws = 0;  // today's draws for silver

  // Number of draws for ingots that the player has ever made. Ten draws at a time count as one, as they do in clients.
  int draws = 0;

  // Moments from which certain draws are possible again, in milliseconds since 1970.
  int64_t nextSilver = 0;    // draw for silver
  int64_t nextFree = 0;      // free draw
  int64_t nextCheapTen = 0;  // ten draws at the reduced price

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(DrawState, silverDraws, draws, nextSilver, nextFree, nextCheapTen)
};

// PointMoney: the prices of draws. The first row is for silver, and the second one for ingots.
namespace PriceColumn {
enum : size_t {
  Price = 1,       // price of one draw
  TenPrice = 2,    // price of ten draws
  Pause = 3,       // seconds between two draws for silver
  DrawsPerDay = 4  // limit of draws for silver
};
}
const Row& silverPrices(const World& world) { return world.tables["PointMoney"].at(0); }
const Row& ingotPrices(const World& world) { return world.tables["PointMoney"].at(1); }

// Returns the moment from which tomorrow's free draw and tomorrow's reduced price are available: two seconds after
// midnight.
//
// At midnight itself, they would come too early. The server can begin the new day up to a second late, and a client can
// request a draw up to a second early. So the player could make tomorrow's free draw on the old day. Then startDay()
// would give him another one.
int64_t startOfTomorrowsOffers(const World& world) {
  constexpr int64_t kDay = 24 * 3600 * 1000, kDelay = 2000;  // milliseconds
  const int64_t timeOfDay = world.localNow() % kDay;
  const int64_t midnight = world.now() - timeOfDay + kDay;
  return midnight + kDelay;
}

// --- Partners and skill books ---

// Returns the ids of the partners that a draw for ingots can bring.
std::vector<uint16_t> partnersForIngots(const World& world) {
  constexpr int kMinQuality = 4;
  const Table& heroes = world.tables["HeroBaseData"];
  std::vector<uint16_t> partnerIds = startingPartners(world);
  std::erase_if(partnerIds, [&](uint16_t id) { return heroes[id].number(HeroColumn::Quality) < kMinQuality; });
  return partnerIds;
}

// Returns whether partners can use the book to raise one of their skills.
bool canPartnersUse(const World& world, const Row& book) {
  const int bookId = book.number(ItemColumn::Id);
  const auto isRaisedByBook = [bookId](const Row& skill) { return skill.number(SkillColumn::BookItem) == bookId; };
  return std::ranges::any_of(world.tables["SkillBaseData"], isRaisedByBook);
}

// Returns the ids of the skill books that a draw can bring.
//
// Leaves out the books that the player could only turn into skill points. These are the books of the best quality that
// are for another character class, and that partners can't use either. The player can fuse all other books into better
// ones, or use them.
std::vector<uint16_t> skillBooks(const World& world, const Role& role) {
  constexpr int kBookType = 7, kBestQuality = 5;
  std::vector<uint16_t> bookIds;
  for (const Row& row : world.tables["ItemBaseData"]) {
    if (row.number(ItemColumn::Type) != kBookType) continue;

    const bool isBest = row.number(ItemColumn::Quality) >= kBestQuality;
    const bool isOfOwnClass = row.number(ItemColumn::Race) == role.race;
    const bool isUseful = !isBest || isOfOwnClass || canPartnersUse(world, row);
    if (isUseful) bookIds.push_back(idAt(row, ItemColumn::Id));
  }
  return bookIds;
}

// --- Draws ---

// Sends the drawn partners and books, the new balances, and the reply. The balances must arrive before the reply,
// because clients compare them with the former ones to find out whether this was a free or a cheaper draw.
void sendDraw(Session& session, const Transaction& transaction) {
  transaction.sendGainedThings();
  transaction.sendBalances();
  session.send(12, MakeDraw);
}

// Draws one partner for silver. The player can do this only a few times a day, with a pause in between.
void drawForSilver(Session& session) {
  World& world = session.world;
  DrawState& state = session.role->state<DrawState>();
  const Row& prices = silverPrices(world);
  const uint16_t partnerId = world.random.oneOf(startingPartners(world));

  Transaction transaction(session);
  transaction.require(state.silverDraws < prices.number(PriceColumn::DrawsPerDay), Refusal::DoneForToday)
      .require(world.hasPassed(state.nextSilver), Refusal::WaitNotOver)
      .addCost(silver(amountAt(prices, PriceColumn::Price)))
      .addReward({Thing::Hero, partnerId});
  if (!transaction.commit()) return;

  const int64_t pause = int64_t{1000} * prices.number(PriceColumn::Pause);  // milliseconds
  ++state.silverDraws;
  state.nextSilver = world.now() + pause;
  sendDraw(session, transaction);
}

// Draws some partners for ingots, each with a skill book. Returns false if the request was refused.
bool drawForIngots(Session& session, int partnerCount, uint32_t price) {
  Random& random = session.world.random;
  const std::vector<uint16_t> partnerIds = partnersForIngots(session.world);
  const std::vector<uint16_t> bookIds = skillBooks(session.world, *session.role);

  Transaction transaction(session);
  transaction.addCost(ingots(price));
  for (int i = 0; i < partnerCount; ++i) {
    transaction.addReward({Thing::Hero, random.oneOf(partnerIds)});
    transaction.addReward(item(random.oneOf(bookIds)));
  }
  if (!transaction.commit()) return false;

  ++session.role->state<DrawState>().draws;  // ten partners count as one draw
  sendDraw(session, transaction);
  return true;
}

// Draws one partner for ingots. The first of these draws on each day is free.
void drawOneForIngots(Session& session) {
  const uint32_t fullPrice = amountAt(ingotPrices(session.world), PriceColumn::Price);
  int64_t& nextFree = session.role->state<DrawState>().nextFree;
  const bool isFree = session.world.hasPassed(nextFree);
  const bool isDrawn = drawForIngots(session, 1, isFree ? 0 : fullPrice);
  if (isDrawn && isFree) nextFree = startOfTomorrowsOffers(session.world);
}

// Draws ten partners for ingots. The first of these draws on each day costs a fifth less.
void drawTenForIngots(Session& session) {
  const uint32_t fullPrice = amountAt(ingotPrices(session.world), PriceColumn::TenPrice);
  const uint32_t reducedPrice = fullPrice * 8 / 10;
  int64_t& nextCheapTen = session.role->state<DrawState>().nextCheapTen;
  const bool isCheap = session.world.hasPassed(nextCheapTen);
  const bool isDrawn = drawForIngots(session, 10, isCheap ? reducedPrice : fullPrice);
  if (isDrawn && isCheap) nextCheapTen = startOfTomorrowsOffers(session.world);
}

void draw(Session& session, Reader& request) {
  const uint32_t kind = request.u32();
  switch (kind) {
    case ForSilver:
      return drawForSilver(session);
    case ForIngots:
      return drawOneForIngots(session);
    case TenForIngots:
      return drawTenForIngots(session);
    default:
      return session.refuse(Refusal::NotPossible);
  }
}

// --- The player record and new days ---

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  // Offsets of the fields.
  constexpr size_t kSecondsUntilSilverDraw = 114, kSilverDrawsLeft = 118;
  constexpr size_t kSecondsUntilCheapTenDraws = 201, kIngotDraws = 205, kSecondsUntilFreeDraw = 207;
  const DrawState& state = role.state<DrawState>();
  const int silverDrawsLeft = silverPrices(world).number(PriceColumn::DrawsPerDay) - state.silverDraws;
  record.set<uint32_t>(kSecondsUntilSilverDraw, world.secondsUntil(state.nextSilver));
  record.set<uint16_t>(kSilverDrawsLeft, static_cast<uint16_t>(std::max(silverDrawsLeft, 0)));
  record.set<uint32_t>(kSecondsUntilCheapTenDraws, world.secondsUntil(state.nextCheapTen));
  record.set<uint16_t>(kIngotDraws, static_cast<uint16_t>(state.draws));
  record.set<uint32_t>(kSecondsUntilFreeDraw, world.secondsUntil(state.nextFree));
}

void startDay(World&, Role& role) {
  DrawState& state = role.state<DrawState>();
  state.silverDraws = 0;

  // Usually, the free draw and the reduced price are available on a new day anyway. But older servers have stored that
  // they are available 24 hours after the last draw, which can be later today.
  state.nextFree = 0;
  state.nextCheapTen = 0;
}

const AddArea recruiting({
    .requestHandlers = {{12, MakeDraw, draw}},
    .fillPlayerRecord = fillPlayerRecord,
    .onDayStart = startDay,
});

}  // namespace
}  // namespace peer
