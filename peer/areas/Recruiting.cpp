// Recruiting. The player draws partners at random, for silver or for ingots.
//
// - For silver, he can draw one partner at a time, and only a few each day. Some time must pass between two draws.
// - For ingots, he can draw as often as he likes, one partner or ten at a time. These partners are the better ones, and
//   each brings a skill book. Once a day, a single draw is free, and ten draws cost a fifth less.
//
// Clients have one screen for drawing partners and one for drawing skill books. Both send the same requests, so draws
// for ingots always bring both.
#include <algorithm>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub id of the request and of its reply.
enum RecruitingRequest : uint8_t { MakeDraw = 2 };

enum DrawKind : uint32_t { ForSilver = 1, ForIngots = 2, TenForIngots = 3 };

// A role's draws.
struct Recruits {
  static constexpr const char* kName = "recruits";
  int silverDraws = 0;  // today's draws for silver
  int draws = 0;        // all draws for ingots so far; ten at a time count as one

  // The next draw for silver, the next free draw for ingots, and the next ten draws at the reduced price, in
  // milliseconds since 1970. The last two are at the beginning of a day.
  int64_t nextSilver = 0;
  int64_t nextFree = 0;
  int64_t nextCheapTen = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Recruits, silverDraws, draws, nextSilver, nextFree, nextCheapTen)
};

// PointMoney: the first row is for silver, and the second one for ingots.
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

// Returns the moment of tomorrow's free draw, and of the ten draws at the reduced price: two seconds after midnight.
//
// Clients can request a draw up to a second early, and the server begins a day up to a second late. Without the two
// seconds, a player could make tomorrow's free draw before the server begins the new day. Then he would get another
// one, because startDay() resets this moment.
int64_t startOfTomorrow(const World& world) {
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
// A book of the best quality must be for the player's own character class, or for partners. Any other one would be
// useless: the player can't learn its skill, and no fusion can turn it into a better book.
std::vector<uint16_t> skillBooks(const World& world, const Role& role) {
  constexpr int kBookType = 7, kBestQuality = 5;
  std::vector<uint16_t> bookIds;
  for (const Row& row : world.tables["ItemBaseData"]) {
    if (row.number(ItemColumn::Type) != kBookType) continue;

    const bool isBest = row.number(ItemColumn::Quality) >= kBestQuality;
    const bool isOfOwnClass = row.number(ItemColumn::Race) == role.race;
    const bool isUseful = !isBest || isOfOwnClass || canPartnersUse(world, row);
    if (isUseful) bookIds.push_back(static_cast<uint16_t>(row.number(ItemColumn::Id)));
  }
  return bookIds;
}

// --- Draws ---

// Sends the drawn partners and books, the new balances and the reply. The balances must arrive before the reply,
// because clients find out from them whether the player has paid the full price.
void sendDraw(Session& session, const Transaction& transaction) {
  transaction.sendGainedThings();
  transaction.sendBalances();
  session.send(12, MakeDraw);
}

void drawForSilver(Session& session) {
  World& world = session.world;
  Recruits& recruits = session.role->state<Recruits>();
  const Row& prices = silverPrices(world);
  const auto price = static_cast<uint32_t>(prices.number(PriceColumn::Price));
  const uint16_t partnerId = world.random.oneOf(startingPartners(world));

  Transaction transaction(session);
  transaction.require(recruits.silverDraws < prices.number(PriceColumn::DrawsPerDay), Refusal::DoneForToday);
  transaction.require(world.hasPassed(recruits.nextSilver), Refusal::WaitNotOver);
  transaction.addCost(silver(price)).addReward({Thing::Hero, partnerId});
  if (!transaction.commit()) return;

  ++recruits.silverDraws;
  recruits.nextSilver = world.now() + int64_t{1000} * prices.number(PriceColumn::Pause);
  sendDraw(session, transaction);
}

// Draws partners, each with a skill book. Returns false if the server has refused the draw.
bool drawForIngots(Session& session, int count, uint32_t price) {
  Random& random = session.world.random;
  const std::vector<uint16_t> partnerIds = partnersForIngots(session.world);
  const std::vector<uint16_t> bookIds = skillBooks(session.world, *session.role);

  Transaction transaction(session);
  transaction.addCost(ingots(price));
  for (int i = 0; i < count; ++i) {
    transaction.addReward({Thing::Hero, random.oneOf(partnerIds)});
    transaction.addReward(item(random.oneOf(bookIds)));
  }
  if (!transaction.commit()) return false;

  ++session.role->state<Recruits>().draws;
  sendDraw(session, transaction);
  return true;
}

void drawOneForIngots(Session& session) {
  const auto usualPrice = static_cast<uint32_t>(ingotPrices(session.world).number(PriceColumn::Price));
  int64_t& nextFree = session.role->state<Recruits>().nextFree;
  const bool isFree = session.world.hasPassed(nextFree);
  const bool isDrawn = drawForIngots(session, 1, isFree ? 0 : usualPrice);
  if (isDrawn && isFree) nextFree = startOfTomorrow(session.world);
}

void drawTenForIngots(Session& session) {
  const auto usualPrice = static_cast<uint32_t>(ingotPrices(session.world).number(PriceColumn::TenPrice));
  const uint32_t reducedPrice = usualPrice * 8 / 10;
  int64_t& nextCheapTen = session.role->state<Recruits>().nextCheapTen;
  const bool isCheap = session.world.hasPassed(nextCheapTen);
  const bool isDrawn = drawForIngots(session, 10, isCheap ? reducedPrice : usualPrice);
  if (isDrawn && isCheap) nextCheapTen = startOfTomorrow(session.world);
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
  const Recruits& recruits = role.state<Recruits>();
  const int silverDrawsLeft = silverPrices(world).number(PriceColumn::DrawsPerDay) - recruits.silverDraws;
  record.set<uint32_t>(114, world.secondsUntil(recruits.nextSilver));
  record.set<uint16_t>(118, static_cast<uint16_t>(std::max(silverDrawsLeft, 0)));
  record.set<uint32_t>(201, world.secondsUntil(recruits.nextCheapTen));
  record.set<uint16_t>(205, static_cast<uint16_t>(recruits.draws));
  record.set<uint32_t>(207, world.secondsUntil(recruits.nextFree));
}

void startDay(World&, Role& role) {
  Recruits& recruits = role.state<Recruits>();
  recruits.silverDraws = 0;

  // Older servers have saved a moment a whole day after the last draw, which can be later today.
  recruits.nextFree = 0;
  recruits.nextCheapTen = 0;
}

const AddArea recruiting({
    .requestHandlers = {{12, MakeDraw, draw}},
    .fillPlayerRecord = fillPlayerRecord,
    .onDayStart = startDay,
});

}  // namespace
}  // namespace peer
