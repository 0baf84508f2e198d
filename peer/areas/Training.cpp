// The three kinds of training for heroes.
//
// - Aptitude training raises a hero's critical hits or his toughness. It spends his *potential*, which are points that
//   he gets from levels and evolutions. A few trainings a day are free, and some more cost ingots.
// - Attribute training changes the four attributes of a partner at random, for silver or for ingots. The player can
//   wish that certain attributes rise. If they don't, the hero stays as he was.
// - Special training offers a partner new random values for five properties, for silver. The player can lock some of
//   his present values for ingots, so that they don't change. Then he accepts the offer or not.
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

// Sub ids of requests, and of their replies. TrainHero is for aptitude training and for attribute training.
enum HeroRequest : uint8_t { TrainHero = 4, TrainSpecially = 11, AcceptSpecialTraining = 12 };

// The results of special training: values for critical hits, attack, hitting, life and blocking.
constexpr size_t kSpecialValues = 5;
using SpecialValues = std::array<uint8_t, kSpecialValues>;

// State of the role's trainings.
struct Trainings {
  static constexpr const char* kName = "trainings";
  int aptitude = 0;    // today's aptitude trainings
  int cultivated = 0;  // today's attribute trainings for silver

  // The values that the last special training of each hero has offered, by his unique id, until the player accepts
  // them.
  std::map<uint64_t, SpecialValues> offers;

  // Older files have a single offer instead: the hero's unique id, or 0, and the values.
  uint64_t offeredTo = 0;
  SpecialValues offer{};

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Trainings, aptitude, cultivated, offers, offeredTo, offer)
};

// --- Aptitude training ---

// HeroMatureCost has a single row: the number of free and of paid trainings per day, and the prices of the paid ones.
// There are four prices, with three columns each. A price applies to the paid trainings of the day with the numbers
// `From` to `To`.
namespace AptitudeCostColumn {
enum : size_t { Free = 0, Paid = 1, From = 3, To = 4, Ingots = 5, PriceWidth = 3 };
}
constexpr size_t kAptitudePrices = 4;

// HeroMatureVipInfo, by VIP level: additional paid trainings per day.
namespace AptitudeVipColumn {
enum : size_t { ExtraTrainings = 1 };
}

// HeroMatureInterval: the potential that a training uses up. There is a row for paid trainings, and one for free ones.
namespace AptitudeTrainingColumn {
enum : size_t { Potential = 2 };
}

const Row& aptitudeCosts(const World& world) { return world.tables["HeroMatureCost"].at(0); }

int freeTrainingsPerDay(const World& world) { return aptitudeCosts(world).number(AptitudeCostColumn::Free); }

int paidTrainingsPerDay(const World& world, const Role& role) {
  const Row& vipRow = world.tables["HeroMatureVipInfo"][role.vip];
  return aptitudeCosts(world).number(AptitudeCostColumn::Paid) + vipRow.number(AptitudeVipColumn::ExtraTrainings);
}

// Returns the number of today's paid trainings. The player uses the free ones first.
int paidTrainingsToday(const World& world, const Role& role) {
  return std::max(role.state<Trainings>().aptitude - freeTrainingsPerDay(world), 0);
}

struct TrainingsLeft {
  int free;
  int paid;
};

// Returns the number of aptitude trainings that the player has left today.
TrainingsLeft trainingsLeftToday(const World& world, const Role& role) {
  const int freeLeft = std::max(freeTrainingsPerDay(world) - role.state<Trainings>().aptitude, 0);
  const int paidLeft = paidTrainingsPerDay(world, role) - paidTrainingsToday(world, role);
  return {.free = freeLeft, .paid = paidLeft};
}

// Returns the price in ingots of the day's next paid training.
int nextPaidTrainingPrice(const World& world, const Role& role) {
  const int number = paidTrainingsToday(world, role) + 1;
  const Row& costs = aptitudeCosts(world);
  for (size_t i = 0; i < kAptitudePrices; ++i) {
    const size_t offset = AptitudeCostColumn::PriceWidth * i;
    const int from = costs.number(AptitudeCostColumn::From + offset);
    const int to = costs.number(AptitudeCostColumn::To + offset);
    if (from <= number && number <= to) return costs.number(AptitudeCostColumn::Ingots + offset);
  }
  return 0;
}

int potentialPerTraining(const World& world, bool isFree) {
  constexpr int kPaidTraining = 1, kFreeTraining = 2;  // ids of the rows
  const Row& row = world.tables["HeroMatureInterval"][isFree ? kFreeTraining : kPaidTraining];
  return row.number(AptitudeTrainingColumn::Potential);
}

// Raises one of the hero's two aptitudes: the one for critical hits, or the one for toughness.
void raiseAptitude(Random& random, Hero& hero) {
  const auto index = static_cast<size_t>(random.between(0, 1));
  const int points = random.between(1, 3);
  hero.innate[index] = static_cast<uint16_t>(hero.innate[index] + points);
}

// Trains a hero `times` times. All of these trainings use up as much potential as the first of them, and all paid ones
// cost as much as the first paid one.
void trainAptitude(Session& session, Hero& hero, int times) {
  World& world = session.world;
  Role& role = *session.role;
  const TrainingsLeft left = trainingsLeftToday(world, role);
  const int potential = times * potentialPerTraining(world, left.free > 0);
  const int paidTimes = std::max(times - left.free, 0);
  const int price = paidTimes * nextPaidTrainingPrice(world, role);

  Transaction transaction(session);
  transaction.require(paidTimes <= left.paid, Refusal::DoneForToday)
      .require(potentialOf(world, role, hero) >= potential, Refusal::NotPossible)
      .addCost(ingots(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;

  const bool isPartner = hero.position != 0;
  if (isPartner) role.countAction(DailyAction::PartnerTraining, times);
  role.state<Trainings>().aptitude += times;
  hero.potential -= potential;
  for (int i = 0; i < times; ++i) {
    raiseAptitude(world.random, hero);
  }
  transaction.sendBalances();
  sendHero(session, hero);

  // The reply has the same fields as that to attribute training, but all of them are empty.
  session.send(5, TrainHero, Body().zeros(3));
}

// --- Attribute training ---

constexpr size_t kAttributes = 4;
using AttributeChanges = std::array<int, kAttributes>;

// A way to train attributes. The player chooses one of them.
struct TrainingMode {
  int vipLevel;  // required
  int ingots;    // price of one training, or 0 if it costs silver

  // The limits of an attribute's change.
  int lowest;
  int highest;
};
constexpr TrainingMode kTrainingModes[] = {
    {.vipLevel = 0, .ingots = 0, .lowest = -4, .highest = 5},
    {.vipLevel = 1, .ingots = 20, .lowest = -3, .highest = 8},
    {.vipLevel = 5, .ingots = 60, .lowest = -2, .highest = 17},
    {.vipLevel = 8, .ingots = 200, .lowest = 0, .highest = 50},
};

// The attributes that the player wishes to rise.
struct Wishes {
  std::array<bool, kAttributes> isChosen{};
  bool mustAllRise = false;  // otherwise, one of the chosen ones is enough
};

Wishes readWishes(Reader& request) {
  const uint16_t bits = request.u16();
  Wishes wishes{.mustAllRise = (bits & 1) != 0};
  for (size_t i = 0; i < kAttributes; ++i) {
    wishes.isChosen[i] = (bits >> (i + 1) & 1) != 0;
  }
  return wishes;
}

bool areFulfilled(const Wishes& wishes, const AttributeChanges& changes) {
  int chosen = 0;
  int risen = 0;
  for (size_t i = 0; i < kAttributes; ++i) {
    if (!wishes.isChosen[i]) continue;
    ++chosen;
    if (changes[i] > 0) ++risen;
  }
  const bool hasWishes = chosen > 0;
  if (!hasWishes) return true;
  return wishes.mustAllRise ? risen == chosen : risen > 0;
}

constexpr int kMaxTrainedPoints = std::numeric_limits<uint16_t>::max();

bool isFullyTrained(const Hero& hero) {
  return std::ranges::all_of(hero.attributes, [](int points) { return points == kMaxTrainedPoints; });
}

// Trains a hero once, and returns the record of the result for the reply. A hero can't lose more points than he has
// gained by training.
Body trainAttributesOnce(Random& random, Hero& hero, const TrainingMode& mode, const Wishes& wishes) {
  AttributeChanges changes{};
  for (size_t i = 0; i < kAttributes; ++i) {
    const int trainedPoints = hero.attributes[i];
    const int change = random.between(mode.lowest, mode.highest);
    changes[i] = std::clamp(change, -trainedPoints, kMaxTrainedPoints - trainedPoints);
  }

  const bool isApplied = areFulfilled(wishes, changes);
  Body result;
  result.u64(hero.uid);
  for (size_t i = 0; i < kAttributes; ++i) {
    result.i16(static_cast<int16_t>(changes[i]));
    if (isApplied) hero.attributes[i] = static_cast<uint16_t>(hero.attributes[i] + changes[i]);
  }
  return result.u8(isApplied);
}

// Trains a hero `times` times. `modeNumber` is the number of a row in kTrainingModes, from 1.
void trainAttributes(Session& session, Hero& hero, uint8_t modeNumber, uint8_t times, const Wishes& wishes) {
  constexpr int kSilverTrainingsPerDay = 500;
  constexpr uint32_t kSilverPerHeroLevel = 500;
  constexpr uint16_t kPill = 1500;  // item that replaces ingots
  constexpr uint32_t kIngotsPerPill = 10;
  if (modeNumber < 1 || modeNumber > std::size(kTrainingModes)) return session.refuse(Refusal::NotPossible);

  Role& role = *session.role;
  const TrainingMode& mode = kTrainingModes[modeNumber - 1];
  const bool costsSilver = mode.ingots == 0;
  const uint32_t silverPrice = costsSilver ? times * kSilverPerHeroLevel * role.levelOf(hero) : 0;
  const uint32_t ingotPrice = times * static_cast<uint32_t>(mode.ingots);
  const uint32_t usedPills = std::min(role.countOf(kPill), ingotPrice / kIngotsPerPill);
  const uint64_t pillPile = pileUidOf(role, kPill);
  int& silverTrainingsToday = role.state<Trainings>().cultivated;
  const bool isLimitReached = costsSilver && silverTrainingsToday + times > kSilverTrainingsPerDay;

  Transaction transaction(session);
  transaction.require(!isFullyTrained(hero), Refusal::NotPossible)
      .require(role.vip >= mode.vipLevel, Refusal::VipTooLow)
      .require(!isLimitReached, Refusal::DoneForToday)
      .addCost(item(kPill, usedPills))
      .addCost(ingots(ingotPrice - usedPills * kIngotsPerPill))
      .addCost(silver(silverPrice));
  if (!transaction.commit()) return;

  if (costsSilver) silverTrainingsToday += times;
  role.countAction(DailyAction::PartnerTraining, times);
  Body reply;
  reply.u8(modeNumber).u8(times);
  for (int i = 0; i < times; ++i) {
    reply.raw(trainAttributesOnce(session.world.random, hero, mode, wishes).bytes());
  }
  const bool hasUsedPills = usedPills > 0;
  reply.u8(hasUsedPills);
  if (hasUsedPills) reply.u64(pillPile).zeros(1).u32(role.countOf(kPill));

  transaction.sendBalances();
  sendHeroProperties(session, hero);
  session.send(5, TrainHero, reply);
}

// Handles requests for aptitude training and for attribute training, which have the same fields. In those for aptitude
// training, `times` is 0, and `mode` decides whether the hero trains once or ten times.
void trainHero(Session& session, Reader& request) {
  constexpr uint8_t kTenTimes = 2;
  Hero* hero = find(session.role->heroes, request.u64());
  const uint8_t mode = request.u8();
  const uint8_t times = request.u8();
  request.u8();  // always 0
  const Wishes wishes = readWishes(request);
  if (!hero) return session.refuse(Refusal::NotPossible);

  const bool isAptitudeTraining = times == 0;
  if (isAptitudeTraining) return trainAptitude(session, *hero, mode == kTenTimes ? 10 : 1);
  if (times != 1 && times != 10) return session.refuse(Refusal::NotPossible);
  trainAttributes(session, *hero, mode, times, wishes);
}

// --- Special training ---

// HeroEnhanceCost: the price in silver, for players with the levels `From` to `To`.
namespace SpecialCostColumn {
enum : size_t { From = 0, To = 1, Silver = 2 };
}

// Returns the price of a special training without locked values.
uint32_t specialTrainingPrice(const World& world, int playerLevel) {
  for (const Row& row : world.tables["HeroEnhanceCost"]) {
    const bool isForLevel =
        row.number(SpecialCostColumn::From) <= playerLevel && playerLevel <= row.number(SpecialCostColumn::To);
    if (isForLevel) return amountAt(row, SpecialCostColumn::Silver);
  }
  return 0;
}

// Returns the highest value that special training can reach. It is 60 for a player with level 25, and rises by 10 for
// every five further levels.
int specialValueLimit(int playerLevel) {
  constexpr int kHighestLimit = 250;
  const int steps = (playerLevel - 25) / 5;
  return std::min(60 + 10 * steps, kHighestLimit);
}

using Locks = std::array<bool, kSpecialValues>;  // whether each value is locked

// Reads the list of the values that the player has locked. It has their indexes.
Locks readLocks(Reader& request) {
  Locks isLocked{};
  const uint8_t count = request.u8();
  for (int i = 0; i < count; ++i) {
    const size_t index = request.u8();
    if (index < isLocked.size()) isLocked[index] = true;
  }
  return isLocked;
}

// Returns whether the training can raise any of the values.
bool canAnyRise(const SpecialValues& values, const Locks& isLocked, int limit) {
  for (size_t i = 0; i < values.size(); ++i) {
    if (!isLocked[i] && values[i] < limit) return true;
  }
  return false;
}

// Returns the values after a training: locked ones are as before, and the others change at random.
SpecialValues drawSpecialValues(Random& random, const SpecialValues& values, const Locks& isLocked, int limit) {
  SpecialValues newValues = values;
  for (size_t i = 0; i < values.size(); ++i) {
    if (isLocked[i]) continue;
    const int change = random.between(-5, 9);
    newValues[i] = static_cast<uint8_t>(std::clamp(values[i] + change, 0, limit));
  }
  return newValues;
}

// Sends the values that a hero's last special training has offered.
void sendOffer(Session& session, uint64_t heroUid) {
  Body body;
  body.u64(heroUid);
  for (const uint8_t value : session.role->state<Trainings>().offers.at(heroUid)) {
    body.u8(value);
  }
  session.send(5, TrainSpecially, body);
}

void trainSpecially(Session& session, Reader& request) {
  constexpr int kLowestPlayerLevel = 26;
  constexpr uint32_t kIngotsPerLock = 20;
  World& world = session.world;
  Role& role = *session.role;
  const Hero* hero = find(role.heroes, request.u64());
  if (!hero) return session.refuse(Refusal::NotPossible);

  const Locks isLocked = readLocks(request);
  const SpecialValues& values = hero->enhancements;
  const int limit = specialValueLimit(role.level);
  const auto lockCount = static_cast<uint32_t>(std::ranges::count(isLocked, true));
  Transaction transaction(session);
  transaction.require(role.level >= kLowestPlayerLevel, Refusal::LevelTooLow)
      .require(canAnyRise(values, isLocked, limit), Refusal::NotPossible)
      .addCost(silver(specialTrainingPrice(world, role.level)))
      .addCost(ingots(kIngotsPerLock * lockCount));
  if (!transaction.commit()) return;

  role.countAction(DailyAction::PartnerTraining);
  role.state<Trainings>().offers[hero->uid] = drawSpecialValues(world.random, values, isLocked, limit);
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

void adoptOfferOfOlderFile(Trainings& trainings) {
  const uint64_t heroUid = std::exchange(trainings.offeredTo, 0);
  if (heroUid) trainings.offers.emplace(heroUid, trainings.offer);
}

// Sends all offers that the player hasn't accepted yet. He has paid for them, so he keeps them when he leaves the game.
void sendOffers(Session& session) {
  Trainings& trainings = session.role->state<Trainings>();
  adoptOfferOfOlderFile(trainings);
  removeOffersOfMissingHeroes(session);
  for (const auto& [heroUid, offer] : trainings.offers) {
    sendOffer(session, heroUid);
  }
}

// Keeps the offer of a hero who has got a new unique id by a breakthrough.
void moveOfferToNewUid(Session& session, uint64_t formerUid, const Hero& hero) {
  auto& offers = session.role->state<Trainings>().offers;
  auto offer = offers.extract(formerUid);
  if (!offer) return;

  offer.key() = hero.uid;
  offers.insert(std::move(offer));
  sendOffer(session, hero.uid);
}

// --- Effects and counters ---

// Adds the results of all three kinds of training to a hero's properties.
void addTrainingProperties(const World&, const Role& role, const Hero& hero, Properties& properties) {
  for (size_t attribute = 0; attribute < kAttributes; ++attribute) {
    properties[attribute] += hero.attributes[attribute];
  }

  constexpr int kPerAptitudePoint = 10;
  const auto [criticalAptitude, toughnessAptitude] = hero.innate;
  const auto [critical, attack, hitting, life, block] = hero.enhancements;
  properties[Properties::Critical] += static_cast<float>(kPerAptitudePoint * criticalAptitude + critical);
  properties[Properties::Toughness] += static_cast<float>(kPerAptitudePoint * toughnessAptitude);
  properties[Properties::HighAttack] += static_cast<float>(attack * 3 / 2);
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

// Sends the number of today's attribute trainings for silver.
void sendSilverTrainings(Session& session) {
  constexpr uint8_t kSilverTrainings = 54;
  const auto trainingsToday = static_cast<uint16_t>(session.role->state<Trainings>().cultivated);
  session.send(2, kSilverTrainings, Body().u16(trainingsToday));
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
