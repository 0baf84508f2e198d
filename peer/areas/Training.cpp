// The three kinds of training for heroes.
//
// - Aptitude training raises a hero's critical hits or his toughness. It spends his *potential*: points that he gets
//   from levels and evolutions. A few trainings a day are free, and some more cost ingots.
// - Attribute training changes the four attributes of a partner at random, for silver or for ingots. The player can
//   choose attributes that must rise. If they don't, the training has no effect.
// - Special training offers a partner new random values for five properties, for silver. The player can pay ingots to
//   lock some of the present values, so that they don't change. Then he accepts the offer or not.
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

// Sub ids of requests, and of their replies. Aptitude training and attribute training share TrainHero.
enum HeroRequest : uint8_t { TrainHero = 4, TrainSpecially = 11, AcceptSpecialTraining = 12 };

// The results of special training: values for critical hits, attack, hitting, life and blocking.
constexpr size_t kSpecialValues = 5;
using SpecialValues = std::array<uint8_t, kSpecialValues>;

// A role's trainings of today, and the results of special trainings that the player hasn't accepted yet.
struct Trainings {
  static constexpr const char* kName = "trainings";
  int aptitude = 0;    // today's aptitude trainings
  int cultivated = 0;  // today's attribute trainings for silver

  // The values that special training has offered, by the hero's unique id. A hero's next training replaces his offer.
  std::map<uint64_t, SpecialValues> offers;

  // Saved games from older servers have a single offer, in place of `offers`: the unique id of its hero (0 if there is
  // no offer), and its values.
  uint64_t offeredTo = 0;
  SpecialValues offer{};

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Trainings, aptitude, cultivated, offers, offeredTo, offer)
};

// --- Aptitude training ---

// HeroMatureCost: a single row with the daily limits of free and of paid trainings, and with four prices. Each price
// has three columns: the numbers of the first and the last paid training of the day that cost it, and the ingots.
namespace AptitudeCostColumn {
enum : size_t { FreePerDay = 0, PaidPerDay = 1, FirstTraining = 3, LastTraining = 4, Ingots = 5, PriceWidth = 3 };
}
constexpr size_t kAptitudePrices = 4;

// HeroMatureVipInfo, by VIP level: additional paid trainings per day.
namespace AptitudeVipColumn {
enum : size_t { ExtraTrainings = 1 };
}

// HeroMatureInterval: the potential that a training spends. There is a row for paid trainings, and one for free ones.
namespace AptitudeTrainingColumn {
enum : size_t { Potential = 2 };
}

const Row& aptitudeCosts(const World& world) { return world.tables["HeroMatureCost"].at(0); }

int freeTrainingsPerDay(const World& world) { return aptitudeCosts(world).number(AptitudeCostColumn::FreePerDay); }

int paidTrainingsPerDay(const World& world, const Role& role) {
  const Row& vipRow = world.tables["HeroMatureVipInfo"][role.vip];
  return aptitudeCosts(world).number(AptitudeCostColumn::PaidPerDay) + vipRow.number(AptitudeVipColumn::ExtraTrainings);
}

// Returns the number of trainings for which the player has paid today. He uses up the free ones first.
int paidTrainingsToday(const World& world, const Role& role) {
  return std::max(role.state<Trainings>().aptitude - freeTrainingsPerDay(world), 0);
}

struct TrainingsLeft {
  int free;
  int paid;
};

// Returns how many free and how many paid aptitude trainings the player can still make today.
TrainingsLeft trainingsLeftToday(const World& world, const Role& role) {
  const int freeLeft = std::max(freeTrainingsPerDay(world) - role.state<Trainings>().aptitude, 0);
  const int paidLeft = paidTrainingsPerDay(world, role) - paidTrainingsToday(world, role);
  return {.free = freeLeft, .paid = paidLeft};
}

// Returns the price in ingots of the day's next paid training. It rises during the day. Returns 0 after the last
// training with a price, but then the player has reached his daily limit anyway.
int nextPaidTrainingPrice(const World& world, const Role& role) {
  const int nextTraining = paidTrainingsToday(world, role) + 1;
  const Row& costs = aptitudeCosts(world);
  for (size_t i = 0; i < kAptitudePrices; ++i) {
    const size_t offset = AptitudeCostColumn::PriceWidth * i;
    const int firstTraining = costs.number(AptitudeCostColumn::FirstTraining + offset);
    const int lastTraining = costs.number(AptitudeCostColumn::LastTraining + offset);
    const bool isPriceOfNext = firstTraining <= nextTraining && nextTraining <= lastTraining;
    if (isPriceOfNext) return costs.number(AptitudeCostColumn::Ingots + offset);
  }
  return 0;
}

// Returns the potential that a free or a paid training spends.
int potentialPerTraining(const World& world, bool isFree) {
  constexpr int kPaidTraining = 1, kFreeTraining = 2;  // ids of the rows
  const Row& row = world.tables["HeroMatureInterval"][isFree ? kFreeTraining : kPaidTraining];
  return row.number(AptitudeTrainingColumn::Potential);
}

// Raises one of the hero's two aptitudes at random: the one for critical hits, or the one for toughness.
void raiseAptitude(Random& random, Hero& hero) {
  const auto index = static_cast<size_t>(random.between(0, 1));
  const int points = random.between(1, 3);
  uint16_t& aptitude = hero.innate[index];
  aptitude = static_cast<uint16_t>(aptitude + points);
}

// Makes one or ten aptitude trainings with a hero. The free trainings of the day are used up first.
void trainAptitude(Session& session, Hero& hero, int trainings) {
  World& world = session.world;
  Role& role = *session.role;
  const TrainingsLeft left = trainingsLeftToday(world, role);
  const int paidTrainings = std::max(trainings - left.free, 0);

  // The price of the next training applies to all trainings of the request, even if later ones alone would have another
  // price. Clients show the same sum.
  const bool isNextFree = left.free > 0;
  const int potential = trainings * potentialPerTraining(world, isNextFree);
  const int price = paidTrainings * nextPaidTrainingPrice(world, role);

  Transaction transaction(session);
  transaction.require(paidTrainings <= left.paid, Refusal::DoneForToday)
      .require(potentialOf(world, role, hero) >= potential, Refusal::NotPossible)
      .addCost(ingots(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;

  const bool isPartner = hero.position != 0;
  if (isPartner) role.countAction(DailyAction::PartnerTraining, trainings);
  role.state<Trainings>().aptitude += trainings;
  hero.potential -= potential;
  for (int i = 0; i < trainings; ++i) {
    raiseAptitude(world.random, hero);
  }
  transaction.sendBalances();
  sendHero(session, hero);

  // The reply has the same three fields as for attribute training: the mode, the number of results, and whether pills
  // were used. For aptitude training, all are 0.
  session.send(5, TrainHero, Body().zeros(3));
}

// --- Attribute training ---

constexpr size_t kAttributes = 4;
using AttributeChanges = std::array<int, kAttributes>;

// A kind of attribute training. The player chooses one, and the more expensive ones have better results.
struct TrainingMode {
  int requiredVipLevel;
  int ingots;  // price of one training, or 0 if it costs silver

  // Each attribute changes by a random number from `lowestChange` to `highestChange`.
  int lowestChange;
  int highestChange;
};
constexpr TrainingMode kTrainingModes[] = {
    {.requiredVipLevel = 0, .ingots = 0, .lowestChange = -4, .highestChange = 5},
    {.requiredVipLevel = 1, .ingots = 20, .lowestChange = -3, .highestChange = 8},
    {.requiredVipLevel = 5, .ingots = 60, .lowestChange = -2, .highestChange = 17},
    {.requiredVipLevel = 8, .ingots = 200, .lowestChange = 0, .highestChange = 50},
};

// The player's wish for an attribute training. A result that doesn't fulfil it isn't applied.
struct Wish {
  std::array<bool, kAttributes> isChosen{};  // whether each attribute should rise
  bool mustAllRise = false;                  // if false, one chosen attribute is enough
};

// Reads the mask of a wish. Bit 0 means that all chosen attributes must rise, and bits 1 to 4 choose attributes.
Wish readWish(Reader& request) {
  const uint16_t mask = request.u16();
  const auto isBitSet = [mask](size_t bit) { return ((mask >> bit) & 1) != 0; };
  Wish wish{.mustAllRise = isBitSet(0)};
  for (size_t i = 0; i < kAttributes; ++i) {
    wish.isChosen[i] = isBitSet(i + 1);
  }
  return wish;
}

// Returns whether a training with these changes fulfils the player's wish. If he has chosen no attribute, every
// training does.
bool isFulfilled(const Wish& wish, const AttributeChanges& changes) {
  int chosenAttributes = 0;
  int risingChosenAttributes = 0;
  for (size_t i = 0; i < kAttributes; ++i) {
    if (!wish.isChosen[i]) continue;
    ++chosenAttributes;
    if (changes[i] > 0) ++risingChosenAttributes;
  }
  if (chosenAttributes == 0) return true;
  return wish.mustAllRise ? risingChosenAttributes == chosenAttributes : risingChosenAttributes > 0;
}

// Highest number of points that attribute training can add to an attribute.
constexpr int kMaxTrainedPoints = std::numeric_limits<uint16_t>::max();

bool isFullyTrained(const Hero& hero) {
  return std::ranges::all_of(hero.attributes, [](int points) { return points == kMaxTrainedPoints; });
}

// Makes one attribute training with a hero, and returns its result for the reply. If the result doesn't fulfil the
// player's wish, the hero keeps his attributes, but the client still shows the changes that he would have got.
Body trainAttributesOnce(Random& random, Hero& hero, const TrainingMode& mode, const Wish& wish) {
  AttributeChanges changes{};
  for (size_t i = 0; i < kAttributes; ++i) {
    // An attribute can't lose more points than it has gained by earlier trainings.
    const int trainedPoints = hero.attributes[i];
    const int change = random.between(mode.lowestChange, mode.highestChange);
    changes[i] = std::clamp(change, -trainedPoints, kMaxTrainedPoints - trainedPoints);
  }

  const bool isApplied = isFulfilled(wish, changes);
  Body result;
  result.u64(hero.uid);
  for (size_t i = 0; i < kAttributes; ++i) {
    result.i16(static_cast<int16_t>(changes[i]));
    if (isApplied) hero.attributes[i] = static_cast<uint16_t>(hero.attributes[i] + changes[i]);
  }
  return result.u8(isApplied);
}

// Makes one or ten attribute trainings with a hero. `modeNumber` is the number of a row in kTrainingModes, from 1.
void trainAttributes(Session& session, Hero& hero, uint8_t modeNumber, uint8_t trainings, const Wish& wish) {
  constexpr int kSilverTrainingsPerDay = 500;
  constexpr uint32_t kSilverPerHeroLevel = 500;
  constexpr uint16_t kPill = 1500;  // pays in place of ingots
  constexpr uint32_t kIngotsPerPill = 10;
  if (modeNumber < 1 || modeNumber > std::size(kTrainingModes)) return session.refuse(Refusal::NotPossible);

  Role& role = *session.role;
  const TrainingMode& mode = kTrainingModes[modeNumber - 1];
  const bool costsSilver = mode.ingots == 0;
  const uint32_t silverPrice = costsSilver ? trainings * kSilverPerHeroLevel * role.levelOf(hero) : 0;
  const uint32_t ingotPrice = trainings * static_cast<uint32_t>(mode.ingots);
  const uint32_t usedPills = std::min(role.countOf(kPill), ingotPrice / kIngotsPerPill);
  const uint64_t pillPileUid = pileUidOf(role, kPill);  // read now, because commit() can remove the pile
  int& silverTrainingsToday = role.state<Trainings>().cultivated;
  const bool isLimitReached = costsSilver && silverTrainingsToday + trainings > kSilverTrainingsPerDay;

  Transaction transaction(session);
  transaction.require(!isFullyTrained(hero), Refusal::NotPossible)
      .require(role.vip >= mode.requiredVipLevel, Refusal::VipTooLow)
      .require(!isLimitReached, Refusal::DoneForToday)
      .addCost(item(kPill, usedPills))
      .addCost(ingots(ingotPrice - usedPills * kIngotsPerPill))
      .addCost(silver(silverPrice));
  if (!transaction.commit()) return;

  if (costsSilver) silverTrainingsToday += trainings;
  role.countAction(DailyAction::PartnerTraining, trainings);
  Body reply;
  reply.u8(modeNumber).u8(trainings);
  for (int i = 0; i < trainings; ++i) {
    reply.raw(trainAttributesOnce(session.world.random, hero, mode, wish).bytes());
  }
  const bool hasUsedPills = usedPills > 0;
  reply.u8(hasUsedPills);
  if (hasUsedPills) reply.u64(pillPileUid).zeros(1).u32(role.countOf(kPill));

  transaction.sendBalances();
  sendHeroProperties(session, hero);
  session.send(5, TrainHero, reply);
}

// Handles requests for attribute training and for aptitude training, which have the same sub id and the same fields.
// For aptitude training, the number of attribute trainings is 0, and the mode says whether the hero trains once or ten
// times.
void trainHero(Session& session, Reader& request) {
  constexpr uint8_t kTenTimes = 2;  // mode of aptitude training
  Hero* hero = find(session.role->heroes, request.u64());
  const uint8_t mode = request.u8();
  const uint8_t attributeTrainings = request.u8();
  request.u8();  // always 0
  const Wish wish = readWish(request);
  if (!hero) return session.refuse(Refusal::NotPossible);

  const bool isAptitudeTraining = attributeTrainings == 0;
  if (isAptitudeTraining) {
    const int aptitudeTrainings = mode == kTenTimes ? 10 : 1;
    return trainAptitude(session, *hero, aptitudeTrainings);
  }

  const bool isNumberValid = attributeTrainings == 1 || attributeTrainings == 10;
  if (!isNumberValid) return session.refuse(Refusal::NotPossible);
  trainAttributes(session, *hero, mode, attributeTrainings, wish);
}

// --- Special training ---

// HeroEnhanceCost: the price of a special training in silver. Each row is for a range of player levels.
namespace SpecialCostColumn {
enum : size_t { FirstLevel = 0, LastLevel = 1, Silver = 2 };
}

// Returns the price of a special training in silver, without the ingots for locked values.
uint32_t specialTrainingPrice(const World& world, int playerLevel) {
  for (const Row& row : world.tables["HeroEnhanceCost"]) {
    const bool isForLevel = row.number(SpecialCostColumn::FirstLevel) <= playerLevel &&
                            playerLevel <= row.number(SpecialCostColumn::LastLevel);
    if (isForLevel) return amountAt(row, SpecialCostColumn::Silver);
  }
  return 0;
}

// Returns the highest value that special training can reach. It is 60 for players of level 25, and rises by 10 with
// every fifth level. Clients compute the same limit.
int specialValueLimit(int playerLevel) {
  constexpr int kHighestLimit = 250;
  const int rises = (playerLevel - 25) / 5;
  return std::min(60 + 10 * rises, kHighestLimit);
}

using Locks = std::array<bool, kSpecialValues>;  // whether each value is locked

// Reads which values the player has locked. The request contains their indexes.
Locks readLocks(Reader& request) {
  Locks isLocked{};
  const uint8_t count = request.u8();
  for (int i = 0; i < count; ++i) {
    const size_t index = request.u8();
    if (index < isLocked.size()) isLocked[index] = true;
  }
  return isLocked;
}

// Returns whether a special training can raise any of the values.
bool canAnyRise(const SpecialValues& values, const Locks& isLocked, int limit) {
  for (size_t i = 0; i < values.size(); ++i) {
    if (!isLocked[i] && values[i] < limit) return true;
  }
  return false;
}

// Returns the values that a special training offers. Locked values stay the same, and the others change at random.
SpecialValues drawSpecialValues(Random& random, const SpecialValues& values, const Locks& isLocked, int limit) {
  constexpr int kLowestChange = -5, kHighestChange = 9;
  SpecialValues newValues = values;
  for (size_t i = 0; i < values.size(); ++i) {
    if (isLocked[i]) continue;
    const int change = random.between(kLowestChange, kHighestChange);
    newValues[i] = static_cast<uint8_t>(std::clamp(values[i] + change, 0, limit));
  }
  return newValues;
}

// Sends the values that special training has offered to a hero.
void sendOffer(Session& session, uint64_t heroUid) {
  Body body;
  body.u64(heroUid);
  for (const uint8_t value : session.role->state<Trainings>().offers.at(heroUid)) {
    body.u8(value);
  }
  session.send(5, TrainSpecially, body);
}

// Offers a hero new special values for silver. The player can lock some of the present values for ingots. The hero
// keeps all present values until the player accepts the offer.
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

// Gives a hero the values that his last special training has offered.
void acceptSpecialTraining(Session& session, Reader& request) {
  const uint64_t heroUid = request.u64();
  Hero* hero = find(session.role->heroes, heroUid);
  const auto offer = session.role->state<Trainings>().offers.extract(heroUid);
  if (!hero || !offer) return session.refuse(Refusal::NotPossible);

  hero->enhancements = offer.mapped();
  sendHeroProperties(session, *hero);
  session.send(5, AcceptSpecialTraining);
}

// Removes the offers for heroes whom the player no longer has.
void removeOffersOfMissingHeroes(Session& session) {
  const Role& role = *session.role;
  std::erase_if(session.role->state<Trainings>().offers,
                [&](const auto& offer) { return !find(role.heroes, offer.first); });
}

// Moves the single offer of a saved game from an older server to `offers`.
void adoptOfferOfOlderServer(Trainings& trainings) {
  const uint64_t heroUid = std::exchange(trainings.offeredTo, 0);
  if (heroUid) trainings.offers.emplace(heroUid, trainings.offer);
}

// Sends all offers that the player hasn't accepted yet. He has paid for them, so they are still valid when he comes
// back to the game.
void sendOffers(Session& session) {
  Trainings& trainings = session.role->state<Trainings>();
  adoptOfferOfOlderServer(trainings);
  removeOffersOfMissingHeroes(session);
  for (const auto& [heroUid, offer] : trainings.offers) {
    sendOffer(session, heroUid);
  }
}

// Lets a hero keep his offer after a breakthrough, which has given him a new unique id. The client gets the offer
// again, with this id.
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

  // Each special value has its own effect on its property. Clients show the same effects.
  const auto [critical, attack, hitting, life, block] = hero.enhancements;
  const int attackBonus = attack * 3 / 2;
  const int lifeBonus = life * 10;
  const int blockBonus = 20 * role.level * block / 100;

  properties[Properties::Critical] += static_cast<float>(kPerAptitudePoint * criticalAptitude + critical);
  properties[Properties::Toughness] += static_cast<float>(kPerAptitudePoint * toughnessAptitude);
  properties[Properties::HighAttack] += static_cast<float>(attackBonus);
  properties[Properties::Hitting] += hitting;
  properties[Properties::Life] += static_cast<float>(lifeBonus);
  properties[Properties::Block] += static_cast<float>(blockBonus);
}

void resetDailyTrainings(World&, Role& role) {
  Trainings& trainings = role.state<Trainings>();
  trainings.aptitude = 0;
  trainings.cultivated = 0;  // attribute trainings for silver
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  // Offsets of the fields.
  constexpr size_t kFreeAptitudeTrainingsLeft = 106, kPaidAptitudeTrainingsLeft = 108, kSilverTrainingsToday = 574;
  const TrainingsLeft left = trainingsLeftToday(world, role);
  record.set<uint16_t>(kFreeAptitudeTrainingsLeft, static_cast<uint16_t>(left.free));
  record.set<uint16_t>(kPaidAptitudeTrainingsLeft, static_cast<uint16_t>(left.paid));
  record.set<uint16_t>(kSilverTrainingsToday, static_cast<uint16_t>(role.state<Trainings>().cultivated));
}

// Sends the number of today's attribute trainings for silver, which have a daily limit.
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
