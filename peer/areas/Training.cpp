// The three kinds of training for heroes.
//
// - Aptitude training raises a hero's critical hits or his toughness. It spends his *potential*, which are points that
//   he gets from levels and evolutions. A few trainings a day are free, and some more cost ingots.
// - Attribute training changes the four attributes of a partner at random, for silver or for ingots. The player can
//   wish which attributes should rise, and a result that doesn't fulfil his wishes is not applied.
// - Special training offers a partner new values of five properties, for silver. The player can lock some of the
//   values, for ingots. He then accepts the offer or not.
#include <algorithm>
#include <array>
#include <limits>
#include <map>
#include <utility>

#include "peer/Area.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Bag.h"
#include "peer/areas/Cells.h"

namespace peer {
namespace {

// The sub ids are those of the replies, too. TrainHero is for aptitude training and attribute training.
enum HeroRequest : uint8_t { TrainHero = 4, TrainSpecially = 11, AcceptSpecialTraining = 12 };

constexpr size_t kSpecialValues = 5;
using SpecialValues = std::array<uint8_t, kSpecialValues>;

// What the role remembers about its trainings.
struct Trainings {
  static constexpr const char* kName = "trainings";
  int aptitude = 0;    // today's aptitude trainings
  int cultivated = 0;  // today's attribute trainings for silver

  // Result of the last special training of each hero, by his unique id, until the player accepts it.
  std::map<uint64_t, SpecialValues> offers;

  // Older files have a single result instead: the hero's unique id, or 0, and the values.
  uint64_t offeredTo = 0;
  SpecialValues offer{};

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Trainings, aptitude, cultivated, offers, offeredTo, offer)
};

// --- Aptitude training ---

// HeroMatureCost, which has one row: the trainings a day without VIP levels, and the prices of the paid ones. A price
// is for the day's paid trainings with the numbers `From` to `To`.
namespace AptitudeCostColumn {
enum : size_t { Free = 0, Paid = 1, From = 3, To = 4, Price = 5, Width = 3 };
}
constexpr size_t kAptitudePrices = 4;

// HeroMatureVipInfo
namespace AptitudeVipColumn {
enum : size_t { ExtraTrainings = 1 };
}

// HeroMatureInterval, which has a row for paid trainings and one for free ones
namespace AptitudeTrainingColumn {
enum : size_t { Potential = 2 };
}

const Row& aptitudeCosts(const World& world) { return world.tables["HeroMatureCost"].at(0); }

int paidTrainingsPerDay(const World& world, const Role& role) {
  return aptitudeCosts(world).number(AptitudeCostColumn::Paid) +
         world.tables["HeroMatureVipInfo"][role.vip].number(AptitudeVipColumn::ExtraTrainings);
}

struct TrainingsLeft {
  int free;
  int paid;
};

// Returns the number of aptitude trainings that the role has left today. The free ones are used first.
TrainingsLeft trainingsLeftToday(const World& world, const Role& role) {
  const int done = role.state<Trainings>().aptitude;
  const int freePerDay = aptitudeCosts(world).number(AptitudeCostColumn::Free);
  const int paidDone = std::max(done - freePerDay, 0);
  return {.free = std::max(freePerDay - done, 0), .paid = paidTrainingsPerDay(world, role) - paidDone};
}

// Returns the price in ingots of the paid training with this number, counted from 1 each day.
int aptitudeTrainingPrice(const World& world, int number) {
  const Row& costs = aptitudeCosts(world);
  for (size_t i = 0; i < kAptitudePrices; ++i) {
    const size_t offset = AptitudeCostColumn::Width * i;
    const int from = costs.number(AptitudeCostColumn::From + offset);
    const int to = costs.number(AptitudeCostColumn::To + offset);
    if (from <= number && number <= to) return costs.number(AptitudeCostColumn::Price + offset);
  }
  return 0;
}

void trainAptitude(Session& session, Hero& hero, int times) {
  constexpr int kPaidTraining = 1, kFreeTraining = 2;  // rows of HeroMatureInterval
  World& world = session.world;
  Role& role = *session.role;
  const TrainingsLeft left = trainingsLeftToday(world, role);
  const int kind = left.free > 0 ? kFreeTraining : kPaidTraining;
  const int potential = times * world.tables["HeroMatureInterval"][kind].number(AptitudeTrainingColumn::Potential);
  const int paidTimes = std::max(times - left.free, 0);
  const int nextPaidNumber = paidTrainingsPerDay(world, role) - left.paid + 1;
  const int price = paidTimes * aptitudeTrainingPrice(world, nextPaidNumber);

  Transaction transaction(session);
  transaction.require(paidTimes <= left.paid, Refusal::DoneForToday)
      .require(potentialOf(world, role, hero) >= potential, Refusal::NotPossible)
      .addCost(ingots(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;

  const bool isLeadHero = hero.position == 0;
  role.state<Trainings>().aptitude += times;
  if (!isLeadHero) role.countAction(DailyAction::PartnerTraining, times);
  hero.potential -= potential;
  for (int i = 0; i < times; ++i) {
    const int trained = world.random.between(0, 1);  // critical hits or toughness
    const int gained = world.random.between(1, 3);
    uint16_t& aptitude = hero.innate[static_cast<size_t>(trained)];
    aptitude = static_cast<uint16_t>(aptitude + gained);
  }
  transaction.sendBalances();
  sendHero(session, hero);

  // This reply is also the one to attribute training. Here it has no results and no used items.
  session.send(5, TrainHero, Body().zeros(3));
}

// --- Attribute training ---

constexpr int kSilverTrainingsPerDay = 500;
constexpr int kMaxAttribute = std::numeric_limits<uint16_t>::max();

struct TrainingMode {
  int vipLevel;    // required
  int ingots;      // price of a training; 0 if it costs silver
  int lowestGain;  // the least that an attribute changes; negative for a loss
  int highestGain;
};
constexpr TrainingMode kTrainingModes[] = {
    {.vipLevel = 0, .ingots = 0, .lowestGain = -4, .highestGain = 5},
    {.vipLevel = 1, .ingots = 20, .lowestGain = -3, .highestGain = 8},
    {.vipLevel = 5, .ingots = 60, .lowestGain = -2, .highestGain = 17},
    {.vipLevel = 8, .ingots = 200, .lowestGain = 0, .highestGain = 50},
};

using AttributeChanges = std::array<int, 4>;

// Returns whether the changes fulfil the player's wishes. Bits 1 to 4 of `wishes` choose attributes. One of the chosen
// attributes has to rise, or all of them if bit 0 is set. If no attribute is chosen, any change is fine.
bool fulfilsWishes(const AttributeChanges& changes, uint16_t wishes) {
  const bool mustAllRise = (wishes & 1) != 0;
  int chosen = 0;
  int risen = 0;
  for (size_t i = 0; i < changes.size(); ++i) {
    const bool isChosen = (wishes >> (i + 1) & 1) != 0;
    if (!isChosen) continue;
    ++chosen;
    if (changes[i] > 0) ++risen;
  }
  if (chosen == 0) return true;
  return mustAllRise ? risen == chosen : risen > 0;
}

bool isFullyTrained(const Hero& hero) {
  return std::ranges::all_of(hero.attributes, [](int attribute) { return attribute == kMaxAttribute; });
}

// Trains a hero once, and returns the record of the result for the reply. An attribute never falls below its value
// without training.
Body trainAttributesOnce(Random& random, Hero& hero, const TrainingMode& mode, uint16_t wishes) {
  AttributeChanges changes{};
  for (size_t i = 0; i < changes.size(); ++i) {
    const int trained = hero.attributes[i];
    const int change = random.between(mode.lowestGain, mode.highestGain);
    changes[i] = std::clamp(change, -trained, kMaxAttribute - trained);
  }

  const bool isApplied = fulfilsWishes(changes, wishes);
  Body result;
  result.u64(hero.uid);
  for (size_t i = 0; i < changes.size(); ++i) {
    result.i16(static_cast<int16_t>(changes[i]));
    if (isApplied) hero.attributes[i] = static_cast<uint16_t>(hero.attributes[i] + changes[i]);
  }
  return result.u8(isApplied);
}

// Trains a hero `times` times. `modeNumber` is a row of kTrainingModes, from 1.
void trainAttributes(Session& session, Hero& hero, uint8_t modeNumber, uint8_t times, uint16_t wishes) {
  constexpr uint16_t kPill = 1500;  // item that replaces ingots
  constexpr uint32_t kIngotsPerPill = 10;
  constexpr uint32_t kSilverPerLevel = 500;  // of the hero
  if (modeNumber < 1 || modeNumber > std::size(kTrainingModes)) return session.refuse(Refusal::NotPossible);

  Role& role = *session.role;
  const TrainingMode& mode = kTrainingModes[modeNumber - 1];
  const bool costsSilver = mode.ingots == 0;
  const uint32_t silverPrice = costsSilver ? times * kSilverPerLevel * role.levelOf(hero) : 0;
  const uint32_t ingotPrice = times * static_cast<uint32_t>(mode.ingots);
  const uint32_t pills = std::min(role.countOf(kPill), ingotPrice / kIngotsPerPill);
  const uint64_t pillPile = pileUidOf(role, kPill);
  int& silverTrainings = role.state<Trainings>().cultivated;
  const bool isLimitReached = costsSilver && silverTrainings + times > kSilverTrainingsPerDay;

  Transaction transaction(session);
  transaction.require(!isFullyTrained(hero), Refusal::NotPossible)
      .require(role.vip >= mode.vipLevel, Refusal::VipTooLow)
      .require(!isLimitReached, Refusal::DoneForToday)
      .addCost(item(kPill, pills))
      .addCost(ingots(ingotPrice - pills * kIngotsPerPill))
      .addCost(silver(silverPrice));
  if (!transaction.commit()) return;

  if (costsSilver) silverTrainings += times;
  role.countAction(DailyAction::PartnerTraining, times);
  Body reply;
  reply.u8(modeNumber).u8(times);
  for (int i = 0; i < times; ++i) {
    reply.raw(trainAttributesOnce(session.world.random, hero, mode, wishes).bytes());
  }
  const bool hasUsedPills = pills > 0;
  reply.u8(hasUsedPills);
  if (hasUsedPills) reply.u64(pillPile).zeros(1).u32(role.countOf(kPill));

  transaction.sendBalances();
  sendHeroProperties(session, hero);
  session.send(5, TrainHero, reply);
}

// Handles requests for both kinds of training. For aptitude training, the number of times is 0, and the mode says
// whether the hero is trained once or ten times.
void trainHero(Session& session, Reader& request) {
  constexpr uint8_t kTenTimes = 2;
  Hero* hero = find(session.role->heroes, request.u64());
  const uint8_t mode = request.u8();
  const uint8_t times = request.u8();
  request.u8();  // always 0
  const uint16_t wishes = request.u16();
  if (!hero) return session.refuse(Refusal::NotPossible);

  const bool isAptitudeTraining = times == 0;
  if (isAptitudeTraining) return trainAptitude(session, *hero, mode == kTenTimes ? 10 : 1);
  if (times != 1 && times != 10) return session.refuse(Refusal::NotPossible);
  trainAttributes(session, *hero, mode, times, wishes);
}

// --- Special training ---

// HeroEnhanceCost: the price in silver for the player's levels `From` to `To`
namespace SpecialCostColumn {
enum : size_t { From = 0, To = 1, Price = 2 };
}

// Sends the result of a hero's last special training, which the player can accept.
void sendOffer(Session& session, uint64_t heroUid) {
  Body body;
  body.u64(heroUid);
  for (const uint8_t value : session.role->state<Trainings>().offers.at(heroUid)) {
    body.u8(value);
  }
  session.send(5, TrainSpecially, body);
}

// Returns the price of a special training in silver, without locked values.
uint32_t specialTrainingPrice(const World& world, int playerLevel) {
  for (const Row& row : world.tables["HeroEnhanceCost"]) {
    const bool isForLevel =
        row.number(SpecialCostColumn::From) <= playerLevel && playerLevel <= row.number(SpecialCostColumn::To);
    if (isForLevel) return amountAt(row, SpecialCostColumn::Price);
  }
  return 0;
}

// Returns the highest value that special training can reach. It rises every five levels of the player.
int specialValueLimit(int playerLevel) {
  const int steps = (playerLevel - 25) / 5;
  return std::min(60 + 10 * steps, 250);
}

void trainSpecially(Session& session, Reader& request) {
  constexpr int kLowestLevel = 26;
  constexpr uint32_t kIngotsPerLock = 20;
  World& world = session.world;
  Role& role = *session.role;
  const Hero* hero = find(role.heroes, request.u64());
  if (!hero) return session.refuse(Refusal::NotPossible);

  std::array<bool, kSpecialValues> isLocked{};
  const uint8_t listedLocks = request.u8();
  for (int i = 0; i < listedLocks; ++i) {
    const size_t index = request.u8();
    if (index < isLocked.size()) isLocked[index] = true;
  }
  const auto locks = static_cast<uint32_t>(std::ranges::count(isLocked, true));

  const int limit = specialValueLimit(role.level);
  bool canValueRise = false;
  for (size_t i = 0; i < kSpecialValues; ++i) {
    if (!isLocked[i] && hero->enhancements[i] < limit) canValueRise = true;
  }

  Transaction transaction(session);
  transaction.require(role.level >= kLowestLevel, Refusal::LevelTooLow)
      .require(canValueRise, Refusal::NotPossible)
      .addCost(silver(specialTrainingPrice(world, role.level)))
      .addCost(ingots(kIngotsPerLock * locks));
  if (!transaction.commit()) return;

  role.countAction(DailyAction::PartnerTraining);
  SpecialValues offer = hero->enhancements;
  for (size_t i = 0; i < kSpecialValues; ++i) {
    if (isLocked[i]) continue;
    const int change = world.random.between(-5, 9);
    offer[i] = static_cast<uint8_t>(std::clamp(offer[i] + change, 0, limit));
  }
  role.state<Trainings>().offers[hero->uid] = offer;
  transaction.sendBalances();
  sendOffer(session, hero->uid);
}

void acceptSpecialTraining(Session& session, Reader& request) {
  const uint64_t heroUid = request.u64();
  Hero* hero = find(session.role->heroes, heroUid);
  const auto offer = session.role->state<Trainings>().offers.extract(heroUid);
  if (!hero || !offer) return session.refuse(Refusal::NotPossible);

  hero->enhancements = offer.mapped();
  sendHeroProperties(session, *hero);
  session.send(5, AcceptSpecialTraining);
}

void removeOffersOfMissingHeroes(Session& session) {
  const Role& role = *session.role;
  std::erase_if(session.role->state<Trainings>().offers,
                [&](const auto& offer) { return !find(role.heroes, offer.first); });
}

// Sends all results that the player hasn't accepted yet. He has paid for them, so they outlast his login.
void sendOffers(Session& session) {
  Trainings& state = session.role->state<Trainings>();
  const uint64_t heroInOlderFile = std::exchange(state.offeredTo, 0);
  if (heroInOlderFile) state.offers.emplace(heroInOlderFile, state.offer);

  removeOffersOfMissingHeroes(session);
  for (const auto& [heroUid, offer] : state.offers) {
    sendOffer(session, heroUid);
  }
}

// A breakthrough gives the hero a new unique id, under which he keeps his offer.
void moveOfferToNewUid(Session& session, uint64_t formerUid, const Hero& hero) {
  auto& offers = session.role->state<Trainings>().offers;
  auto offer = offers.extract(formerUid);
  if (!offer) return;

  offer.key() = hero.uid;
  offers.insert(std::move(offer));
  sendOffer(session, hero.uid);
}

// --- Effects and counters ---

void addTrainingProperties(const World&, const Role& role, const Hero& hero, Properties& properties) {
  constexpr int kPerAptitudePoint = 10;
  for (size_t i = 0; i < hero.attributes.size(); ++i) {
    properties[i] += hero.attributes[i];
  }

  const auto [aptitudeForCritical, aptitudeForToughness] = hero.innate;
  const auto [critical, highAttack, hitting, life, block] = hero.enhancements;
  properties[Properties::Critical] += static_cast<float>(kPerAptitudePoint * aptitudeForCritical + critical);
  properties[Properties::Toughness] += static_cast<float>(kPerAptitudePoint * aptitudeForToughness);
  properties[Properties::HighAttack] += static_cast<float>(highAttack * 3 / 2);
  properties[Properties::Hitting] += hitting;
  properties[Properties::Life] += static_cast<float>(life * 10);
  properties[Properties::Block] += static_cast<float>(20 * role.level * block / 100);
}

void resetDailyTrainings(World&, Role& role) {
  Trainings& trainings = role.state<Trainings>();
  trainings.aptitude = 0;
  trainings.cultivated = 0;
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  // Offsets
  constexpr size_t kFreeAptitudeTrainingsLeft = 106, kPaidAptitudeTrainingsLeft = 108, kSilverTrainingsToday = 574;
  const TrainingsLeft left = trainingsLeftToday(world, role);
  record.set<uint16_t>(kFreeAptitudeTrainingsLeft, static_cast<uint16_t>(left.free));
  record.set<uint16_t>(kPaidAptitudeTrainingsLeft, static_cast<uint16_t>(left.paid));
  record.set<uint16_t>(kSilverTrainingsToday, static_cast<uint16_t>(role.state<Trainings>().cultivated));
}

void sendSilverTrainings(Session& session) {
  constexpr uint8_t kSilverTrainings = 54;
  const auto today = static_cast<uint16_t>(session.role->state<Trainings>().cultivated);
  session.send(2, kSilverTrainings, Body().u16(today));
}

void onLogin(Session& session) {
  sendSilverTrainings(session);
  sendOffers(session);
}

const AddArea training({
    .requestHandlers = {{5, TrainHero, trainHero},
                        {5, TrainSpecially, trainSpecially},
                        {5, AcceptSpecialTraining, acceptSpecialTraining}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = onLogin,
    .onDayStart = resetDailyTrainings,
    .sendNewDay = sendSilverTrainings,
    .onBreakthrough = moveOfferToNewUid,
    .onHeroesRemoved = removeOffersOfMissingHeroes,
    .addProperties = addTrainingProperties,
});

}  // namespace
}  // namespace peer
