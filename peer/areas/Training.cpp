// Training of heroes: their aptitude, the cultivation of partners, and special training.
#include <algorithm>
#include <limits>
#include <map>
#include <utility>

#include "peer/Area.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

struct Trainings {
  static constexpr const char* kName = "trainings";
  int aptitude = 0;    // today
  int cultivated = 0;  // for silver, today
  // What the last special training of each hero has found, until he takes it over.
  std::map<uint64_t, std::array<uint8_t, 5>> offers;
  // The only one of them in older files.
  uint64_t offeredTo = 0;
  std::array<uint8_t, 5> offer{};
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Trainings, aptitude, cultivated, offers, offeredTo, offer)
};

// --- The aptitude ---

namespace AptitudeCostColumn {
enum : size_t { Free = 0, Paid = 1, Bands = 3 };
}
namespace AptitudeVipColumn {
enum : size_t { ExtraTrainings = 1 };
}
namespace AptitudeTrainingColumn {
enum : size_t { Potential = 2 };
}

int freeADay(const World& world) { return world.tables["HeroMatureCost"].at(0).number(AptitudeCostColumn::Free); }

// Trainings for ingots that a day has.
int paidADay(const World& world, const Role& role) {
  return world.tables["HeroMatureCost"].at(0).number(AptitudeCostColumn::Paid) +
         world.tables["HeroMatureVipInfo"][role.vip].number(AptitudeVipColumn::ExtraTrainings);
}

// What is left of today's. Free ones go first.
struct Left {
  int free, paid;
};
Left left(const World& world, const Role& role) {
  const int done = role.state<Trainings>().aptitude, free = freeADay(world);
  return {std::max(free - done, 0), paidADay(world, role) - std::max(done - free, 0)};
}

void trainAptitude(Session& session, Hero& hero, int times) {
  constexpr size_t kBandWidth = 3, kBands = 4;
  World& world = session.world;
  Role& role = *session.role;
  const Left today = left(world, role);
  const int potential =
      times * world.tables["HeroMatureInterval"][today.free > 0 ? 2 : 1].number(AptitudeTrainingColumn::Potential);
  const int paid = std::max(times - today.free, 0);
  const int number = paidADay(world, role) + 1 - today.paid;
  const Row& prices = world.tables["HeroMatureCost"].at(0);
  int price = 0;
  for (size_t band = AptitudeCostColumn::Bands; band < AptitudeCostColumn::Bands + kBands * kBandWidth && price == 0;
       band += kBandWidth) {
    if (prices.number(band) <= number && number <= prices.number(band + 1)) price = prices.number(band + 2);
  }
  Transaction transaction(session);
  transaction.require(paid <= today.paid, Refusal::DoneForToday);
  transaction.require(potentialOf(world, role, hero) >= potential, Refusal::NotPossible);
  transaction.addCost(ingots(static_cast<uint32_t>(paid * price)));
  if (!transaction.commit()) return;

  role.state<Trainings>().aptitude += times;
  if (hero.position != 0) role.countAction(DailyAction::PartnerTraining, times);
  hero.potential -= potential;
  for (int i = 0; i < times; ++i) {
    uint16_t& property = hero.innate[static_cast<size_t>(world.random.between(0, 1))];
    property = static_cast<uint16_t>(property + world.random.between(1, 3));
  }
  transaction.sendBalances();
  sendHero(session, hero);
  session.send(5, 4, Body().zeros(3));
}

// --- Cultivation ---

constexpr int kSilverTrainings = 500;  // a day

struct Mode {
  int vip, ingots;  // what it asks for; the first one takes silver
  int worst, best;  // of a change
};
constexpr Mode kModes[] = {{0, 0, -4, 5}, {1, 20, -3, 8}, {5, 60, -2, 17}, {8, 200, 0, 50}};

// The player says which attributes have to rise, bits 1 to 4: one of them, or with bit 0 all.
bool isWanted(const std::array<int, 4>& changes, uint16_t options) {
  int chosen = 0, risen = 0;
  for (size_t i = 0; i < changes.size(); ++i) {
    const bool counts = options >> (i + 1) & 1;
    chosen += counts;
    risen += counts && changes[i] > 0;
  }
  return chosen == 0 || (options & 1 ? risen == chosen : risen > 0);
}

constexpr int kMostAttribute = std::numeric_limits<uint16_t>::max();

bool isFullyTrained(const Hero& hero) {
  return std::ranges::all_of(hero.attributes, [](int attribute) { return attribute == kMostAttribute; });
}

// An attribute never falls below what the hero was born with.
std::string attempt(Random& random, Hero& hero, const Mode& mode, uint16_t options) {
  std::array<int, 4> changes{};
  for (size_t i = 0; i < changes.size(); ++i) {
    changes[i] = std::clamp(random.between(mode.worst, mode.best), -int{hero.attributes[i]},
                            kMostAttribute - hero.attributes[i]);
  }
  const bool applied = isWanted(changes, options);
  Body result;
  result.u64(hero.uid);
  for (size_t i = 0; i < changes.size(); ++i) {
    result.i16(static_cast<int16_t>(changes[i]));
    if (applied) hero.attributes[i] = static_cast<uint16_t>(hero.attributes[i] + changes[i]);
  }
  return result.u8(applied).bytes();
}

void cultivate(Session& session, Hero& hero, int kind, int times, uint16_t options) {
  constexpr uint16_t kPill = 1500;
  constexpr uint32_t kPillWorth = 10, kSilverALevel = 500;
  Role& role = *session.role;
  if (kind < 1 || kind > static_cast<int>(std::size(kModes))) return session.refuse(Refusal::NotPossible);
  const Mode& mode = kModes[kind - 1];
  const bool isSilver = kind == 1;
  const auto attempts = static_cast<uint32_t>(times);
  const uint32_t price = attempts * static_cast<uint32_t>(mode.ingots);
  const uint32_t pills = std::min(role.countOf(kPill), price / kPillWorth);
  const auto pile = std::ranges::find(role.items, kPill, &Item::id);
  const uint64_t pileUid = pile == role.items.end() ? 0 : pile->uid;
  int& cultivated = role.state<Trainings>().cultivated;

  Transaction transaction(session);
  transaction.require(!isFullyTrained(hero), Refusal::NotPossible);
  transaction.require(role.vip >= mode.vip, Refusal::VipTooLow);
  transaction.require(!isSilver || cultivated + times <= kSilverTrainings, Refusal::DoneForToday);
  transaction.addCost(item(kPill, pills)).addCost(ingots(price - pills * kPillWorth));
  transaction.addCost(silver(isSilver ? attempts * kSilverALevel * role.levelOf(hero) : 0));
  if (!transaction.commit()) return;

  if (isSilver) cultivated += times;
  role.countAction(DailyAction::PartnerTraining, times);
  Body body;
  body.u8(static_cast<uint8_t>(kind)).u8(static_cast<uint8_t>(times));
  for (int i = 0; i < times; ++i) {
    body.raw(attempt(session.world.random, hero, mode, options));
  }
  body.u8(pills > 0);
  if (pills > 0) body.u64(pileUid).u8(0).u32(role.countOf(kPill));
  transaction.sendBalances();
  sendHeroProperties(session, hero);
  session.send(5, 4, body);
}

void train(Session& session, Reader& request) {
  Hero* hero = find(session.role->heroes, request.u64());
  const int kind = request.u8(), attempts = request.u8();
  request.u8();
  const uint16_t options = request.u16();
  if (!hero) return session.refuse(Refusal::NotPossible);
  if (attempts == 0) return trainAptitude(session, *hero, kind == 2 ? 10 : 1);
  if (attempts != 1 && attempts != 10) return session.refuse(Refusal::NotPossible);
  cultivate(session, *hero, kind, attempts, options);
}

// --- Special training ---

void sendOffer(Session& session, uint64_t hero) {
  Body body;
  body.u64(hero);
  for (const uint8_t value : session.role->state<Trainings>().offers.at(hero)) {
    body.u8(value);
  }
  session.send(5, 11, body);
}

namespace EnhanceCostColumn {
enum : size_t { From = 0, To = 1, Price = 2 };
}

void offerEnhancement(Session& session, Reader& request) {
  constexpr uint32_t kLockPrice = 20;
  constexpr int kFirstLevel = 26;
  World& world = session.world;
  Role& role = *session.role;
  const Hero* hero = find(role.heroes, request.u64());
  if (!hero) return session.refuse(Refusal::NotPossible);
  std::array<bool, 5> locked{};
  const uint8_t locks = request.u8();
  for (int i = 0; i < locks; ++i) {
    const size_t value = request.u8();
    if (value < locked.size()) locked[value] = true;
  }
  const Table& prices = world.tables["HeroEnhanceCost"];
  const auto price = std::ranges::find_if(prices, [&](const Row& row) {
    return row.number(EnhanceCostColumn::From) <= role.level && role.level <= row.number(EnhanceCostColumn::To);
  });
  Transaction transaction(session);
  transaction.require(role.level >= kFirstLevel, Refusal::LevelTooLow);
  const int most = std::min((role.level - 25) / 5 * 10 + 60, 250);
  bool canRise = false;
  for (size_t i = 0; i < locked.size(); ++i) {
    canRise |= !locked[i] && hero->enhancements[i] < most;
  }
  transaction.require(canRise, Refusal::NotPossible);
  transaction.addCost(
      silver(price == prices.end() ? 0 : static_cast<uint32_t>(price->number(EnhanceCostColumn::Price))));
  transaction.addCost(ingots(kLockPrice * static_cast<uint32_t>(std::ranges::count(locked, true))));
  if (!transaction.commit()) return;

  role.countAction(DailyAction::PartnerTraining);
  auto& offer = role.state<Trainings>().offers[hero->uid] = hero->enhancements;
  for (size_t i = 0; i < locked.size(); ++i) {
    if (!locked[i]) offer[i] = static_cast<uint8_t>(std::clamp(offer[i] + world.random.between(-5, 9), 0, most));
  }
  transaction.sendBalances();
  sendOffer(session, hero->uid);
}

void takeEnhancement(Session& session, Reader& request) {
  const uint64_t uid = request.u64();
  Hero* hero = find(session.role->heroes, uid);
  const auto offer = session.role->state<Trainings>().offers.extract(uid);
  if (!hero || !offer) return session.refuse(Refusal::NotPossible);
  hero->enhancements = offer.mapped();
  sendHeroProperties(session, *hero);
  session.send(5, 12);
}

void forgetWhoHasLeft(Session& session) {
  std::erase_if(session.role->state<Trainings>().offers,
                [&](const auto& offer) { return !find(session.role->heroes, offer.first); });
}

// They have been paid for.
void sendOffers(Session& session) {
  Trainings& state = session.role->state<Trainings>();
  if (const uint64_t hero = std::exchange(state.offeredTo, 0)) state.offers.emplace(hero, state.offer);
  forgetWhoHasLeft(session);
  for (const auto& [hero, offer] : state.offers) {
    sendOffer(session, hero);
  }
}

void rename(Session& session, uint64_t before, const Hero& now) {
  auto& offers = session.role->state<Trainings>().offers;
  auto offer = offers.extract(before);
  if (!offer) return;
  offer.key() = now.uid;
  offers.insert(std::move(offer));
  sendOffer(session, now.uid);
}

// --- What all of it is good for ---

void strengthen(const World&, const Role& role, const Hero& hero, Properties& properties) {
  constexpr int kAptitude = 10;  // what a point of it is worth
  for (size_t i = 0; i < hero.attributes.size(); ++i) {
    properties[i] += hero.attributes[i];
  }
  const auto& values = hero.enhancements;
  properties[Properties::Critical] += static_cast<float>(kAptitude * hero.innate[0] + values[0]);
  properties[Properties::Toughness] += static_cast<float>(kAptitude * hero.innate[1]);
  properties[Properties::HighAttack] += static_cast<float>(values[1] * 3 / 2);
  properties[Properties::Hitting] += values[2];
  properties[Properties::Life] += static_cast<float>(values[3] * 10);
  properties[Properties::Block] += static_cast<float>(20 * role.level * values[4] / 100);
}

void beginDay(World&, Role& role) {
  Trainings& trainings = role.state<Trainings>();
  trainings.aptitude = trainings.cultivated = 0;
}

void describe(const World& world, const Role& role, Record& record) {
  const Left today = left(world, role);
  record.set<uint16_t>(106, static_cast<uint16_t>(today.free));
  record.set<uint16_t>(108, static_cast<uint16_t>(today.paid));
  record.set<uint16_t>(574, static_cast<uint16_t>(role.state<Trainings>().cultivated));
}

void sendCultivated(Session& session) {
  session.send(2, 54, Body().u16(static_cast<uint16_t>(session.role->state<Trainings>().cultivated)));
}

const AddArea training({
    .requestHandlers = {{5, 4, train}, {5, 11, offerEnhancement}, {5, 12, takeEnhancement}},
    .fillPlayerRecord = describe,
    .onLogin =
        [](Session& session) {
          sendCultivated(session);
          sendOffers(session);
        },
    .onDayStart = beginDay,
    .sendNewDay = sendCultivated,
    .onBreakthrough = rename,
    .onHeroesRemoved = forgetWhoHasLeft,
    .addProperties = strengthen,
});

}  // namespace
}  // namespace peer
