// Recruiting. The player draws partners at random, for silver or for ingots.
//
// - For silver, he can draw one partner at a time, and only a few each day. Some time must pass between two draws.
// - For ingots, he can draw as often as he likes, one partner or ten at a time. These partners are the better ones, and
//   each brings a skill book. Once a day, a single draw is free, and ten draws are cheaper.
//
// Clients show the draws on two screens, one for partners and one for skill books. Requests don't say which one sends
// them, so draws for ingots always bring both.
#include <algorithm>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// The reply has the same sub id.
enum RecruitingRequest : uint8_t { MakeDraw = 2 };

enum DrawKind : uint32_t { ForSilver = 1, ForIngots = 2, TenForIngots = 3 };

// A role's draws.
struct Recruits {
  static constexpr const char* kName = "recruits";
  int silverDraws = 0;  // today's draws for silver
  int draws = 0;        // all draws for ingots so far; ten at a time count once

  // The next draw for silver, the next free draw for ingots, and the next cheaper ten draws, in milliseconds since
  // 1970. The last two are at the beginning of a day.
  int64_t nextSilver = 0;
  int64_t nextFree = 0;
  int64_t nextCheapTen = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Recruits, silverDraws, draws, nextSilver, nextFree, nextCheapTen)
};

// PointMoney: the first row is for silver, and the second one for ingots.
namespace PriceColumn {
enum : size_t {
  Price = 1,
  TenPrice = 2,  // price of ten draws
  Pause = 3,     // seconds between two draws for silver
  DrawsPerDay = 4
};
}
const Row& silverPrices(const World& world) { return world.tables["PointMoney"].at(0); }
const Row& ingotPrices(const World& world) { return world.tables["PointMoney"].at(1); }

// Returns the moment of the next free or cheaper draw, a little after midnight. Clients can request it a second early,
// and another second can pass until the server starts the new day. Without the delay, a player could use tomorrow's
// free draw just before midnight, and then get another one with the new day.
int64_t nextMidnight(const World& world) {
  constexpr int64_t kDay = 24 * 3600 * 1000, kDelay = 2000;
  const int64_t timeOfDay = world.localNow() % kDay;
  return world.now() - timeOfDay + kDay + kDelay;
}

// --- Partners and skill books ---

// Returns the ids of the partners that a draw for ingots can bring.
std::vector<uint16_t> partnersForIngots(const World& world) {
  constexpr int kMinQuality = 4;
  std::vector<uint16_t> heroes = partners(world);
  std::erase_if(
      heroes, [&](uint16_t id) { return world.tables["HeroBaseData"][id].number(HeroColumn::Quality) < kMinQuality; });
  return heroes;
}

// Returns whether partners can use the book to raise one of their skills.
bool canPartnersUse(const World& world, const Row& book) {
  const int bookId = book.number(ItemColumn::Id);
  return std::ranges::any_of(world.tables["SkillBaseData"],
                             [&](const Row& skill) { return skill.number(SkillColumn::BookItem) == bookId; });
}

// Returns the ids of the skill books that a draw can bring. They don't include the best books of other character
// classes, unless partners can use them. The player could neither learn such a skill nor merge the book into a better
// one.
std::vector<uint16_t> skillBooks(const World& world, const Role& role) {
  constexpr int kBookType = 7, kBestQuality = 5;
  std::vector<uint16_t> books;
  for (const Row& row : world.tables["ItemBaseData"]) {
    if (row.number(ItemColumn::Type) != kBookType) continue;

    const bool isBest = row.number(ItemColumn::Quality) >= kBestQuality;
    const bool isOfOwnClass = row.number(ItemColumn::Race) == role.race;
    const bool isUseful = !isBest || isOfOwnClass || canPartnersUse(world, row);
    if (isUseful) books.push_back(static_cast<uint16_t>(row.number(ItemColumn::Id)));
  }
  return books;
}

// --- Draws ---

// Sends the drawn objects, and then the reply to a draw. The new balances must arrive before the reply, because clients
// see by them whether the draw was free or cheaper.
void sendDraw(Session& session, const Transaction& transaction) {
  transaction.sendGainedThings();
  transaction.sendBalances();
  session.send(12, MakeDraw);
}

void drawForSilver(Session& session) {
  World& world = session.world;
  Recruits& recruits = session.role->state<Recruits>();
  const Row& prices = silverPrices(world);
  const uint16_t hero = world.random.oneOf(partners(world));

  Transaction transaction(session);
  transaction.require(recruits.silverDraws < prices.number(PriceColumn::DrawsPerDay), Refusal::DoneForToday);
  transaction.require(world.hasPassed(recruits.nextSilver), Refusal::NotYet);
  transaction.addCost(silver(static_cast<uint32_t>(prices.number(PriceColumn::Price))));
  transaction.addReward({Thing::Hero, hero});
  if (!transaction.commit()) return;

  ++recruits.silverDraws;
  recruits.nextSilver = world.now() + int64_t{1000} * prices.number(PriceColumn::Pause);
  sendDraw(session, transaction);
}

// Draws partners, each with a skill book. Returns false if the player can't pay the price.
bool drawForIngots(Session& session, int count, uint32_t price) {
  Random& random = session.world.random;
  const std::vector<uint16_t> heroes = partnersForIngots(session.world);
  const std::vector<uint16_t> books = skillBooks(session.world, *session.role);

  Transaction transaction(session);
  transaction.addCost(ingots(price));
  for (int i = 0; i < count; ++i) {
    transaction.addReward({Thing::Hero, random.oneOf(heroes)});
    transaction.addReward(item(random.oneOf(books)));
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
  if (isDrawn && isFree) nextFree = nextMidnight(session.world);
}

void drawTenForIngots(Session& session) {
  const auto usualPrice = static_cast<uint32_t>(ingotPrices(session.world).number(PriceColumn::TenPrice));
  const uint32_t reducedPrice = usualPrice * 8 / 10;
  int64_t& nextCheapTen = session.role->state<Recruits>().nextCheapTen;
  const bool isCheap = session.world.hasPassed(nextCheapTen);
  const bool isDrawn = drawForIngots(session, 10, isCheap ? reducedPrice : usualPrice);
  if (isDrawn && isCheap) nextCheapTen = nextMidnight(session.world);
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

  // These moments have usually passed. But older servers have saved later ones: a whole day after the last draw.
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
