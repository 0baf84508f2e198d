// Heroes for silver or ingots. The same draws bring skill books, and nothing in them says which of the two is wanted.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

struct Recruits {
  static constexpr const char* kName = "recruits";
  int silverDraws = 0;  // today
  int draws = 0;        // for ingots, ever
  // Milliseconds since 1970: the next draw for silver, the next free one for ingots, and when ten are cheaper again.
  // The last two come with the day.
  int64_t nextSilver = 0, nextFree = 0, nextCheapTen = 0;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Recruits, silverDraws, draws, nextSilver, nextFree, nextCheapTen)
};

enum Kind { ForSilver = 1, ForIngots, TenForIngots };
constexpr int kLeastForIngots = 4;  // stars: silver brings the weaker ones, too
enum Column { Price = 1, TenPrice, Seconds, DrawsADay };

const Row& prices(const World& world, int kind) { return world.tables["PointMoney"].at(kind == ForSilver ? 0 : 1); }

// Clients count up to a second ahead, and the day turns within another: nobody gets tomorrow's before that, and then
// once more.
int64_t afterMidnight(const World& world) {
  constexpr int64_t kDay = 24 * 3600 * 1000, kLater = 2000;
  return world.now() + kDay - world.localNow() % kDay + kLater;
}

template <class Chosen>
uint16_t oneOf(const Table& table, Random& random, Chosen chosen) {
  std::vector<uint16_t> ids;
  for (const Row& row : table) {
    if (chosen(row)) ids.push_back(static_cast<uint16_t>(row.number(ItemColumn::Id)));
  }
  return random.oneOf(ids);
}

void draw(Session& session, Reader& request) {
  constexpr int kBook = 7, kLegend = 5;  // type of item, and quality
  World& world = session.world;
  Role& role = *session.role;
  Recruits& recruits = role.state<Recruits>();
  const auto kind = static_cast<int>(request.u32());
  if (kind < ForSilver || kind > TenForIngots) return session.refuse(Refusal::NotPossible);
  const Row& row = prices(world, kind);
  int64_t& nextBonus = kind == TenForIngots ? recruits.nextCheapTen : recruits.nextFree;
  const bool hasBonus = kind != ForSilver && world.hasPassed(nextBonus);

  Transaction transaction(session);
  auto price = static_cast<uint32_t>(row.number(kind == TenForIngots ? TenPrice : Price));
  if (hasBonus) price = kind == TenForIngots ? price * 8 / 10 : 0;
  if (kind == ForSilver) {
    transaction.require(recruits.silverDraws < row.number(DrawsADay), Refusal::DoneForToday);
    transaction.require(world.hasPassed(recruits.nextSilver), Refusal::WaitNotOver).addCost(silver(price));
  } else {
    transaction.addCost(ingots(price));
  }
  std::vector<uint16_t> heroes = startingPartners(world);
  if (kind != ForSilver) {
    std::erase_if(heroes, [&](uint16_t id) {
      return world.tables["HeroBaseData"][id].number(HeroColumn::Quality) < kLeastForIngots;
    });
  }
  // Of another trade's legends nobody wants but those that raise a partner's skill: the others can neither be learnt
  // nor fused into something better.
  const auto raisesPartners = [&](const Row& book) {
    return std::ranges::any_of(world.tables["SkillBaseData"], [&](const Row& skill) {
      return skill.number(SkillColumn::BookItem) == book.number(ItemColumn::Id);
    });
  };
  const auto isDrawn = [&](const Row& book) {
    return book.number(ItemColumn::Type) == kBook &&
           (book.number(ItemColumn::Quality) < kLegend || book.number(ItemColumn::Race) == role.race ||
            raisesPartners(book));
  };
  for (int i = 0; i < (kind == TenForIngots ? 10 : 1); ++i) {
    transaction.addReward({Thing::Hero, world.random.oneOf(heroes)});
    if (kind != ForSilver) transaction.addReward(item(oneOf(world.tables["ItemBaseData"], world.random, isDrawn)));
  }
  if (!transaction.commit()) return;

  if (kind == ForSilver) {
    ++recruits.silverDraws;
    recruits.nextSilver = world.now() + row.number(Seconds) * int64_t{1000};
  } else {
    ++recruits.draws;
    if (hasBonus) nextBonus = afterMidnight(world);
  }
  transaction.sendGainedThings();
  transaction.sendBalances();  // before the answer: clients see by it whether the draw was free
  session.send(12, 2);
}

void describe(const World& world, const Role& role, Record& record) {
  const Recruits& recruits = role.state<Recruits>();
  const int left = prices(world, ForSilver).number(DrawsADay) - recruits.silverDraws;
  record.set<uint32_t>(114, world.secondsUntil(recruits.nextSilver))
      .set<uint16_t>(118, static_cast<uint16_t>(std::max(left, 0)));
  record.set<uint16_t>(205, static_cast<uint16_t>(recruits.draws))
      .set<uint32_t>(207, world.secondsUntil(recruits.nextFree));
  record.set<uint32_t>(201, world.secondsUntil(recruits.nextCheapTen));
}

const AddArea recruiting({
    .requestHandlers = {{12, 2, draw}},
    .fillPlayerRecord = describe,
    .onDayStart =
        [](World&, Role& role) {
          auto& recruits = role.state<Recruits>();
          recruits.silverDraws = 0;
          recruits.nextFree = recruits.nextCheapTen = 0;  // older files have them a whole day after the last ones
        },
});

}  // namespace
}  // namespace peer
