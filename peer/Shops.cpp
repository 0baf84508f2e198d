#include "peer/Shops.h"

#include <algorithm>

#include "peer/Columns.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Returns the number that stands for an offer's currency in messages. `money` is Offer::money.
uint8_t currencyInMessage(uint8_t money) {
  enum Currency : uint8_t { Silver = 1, Ingots = 2, Honour = 9, Contribution = 12, SeasonPoints = 14 };
  switch (money) {
    case Thing::Silver:
      return Silver;
    case Thing::Ingots:
      return Ingots;
    case Thing::Honour:
      return Honour;
    case Thing::Contribution:
      return Contribution;
    default:
      return SeasonPoints;
  }
}

constexpr uint16_t kAllOffers = 0xFFFF;  // number in a request to buy all offers

// Returns the offers that a player wants to buy and can get. `number` is the number of one offer, from 1, or
// kAllOffers.
std::vector<Offer*> findWantedOffers(std::vector<Offer>& offers, uint16_t number, uint16_t shownStock) {
  std::vector<Offer*> wantedOffers;
  for (size_t i = 0; i < offers.size(); ++i) {
    // If the client shows another stock than the server has, the player has seen an outdated offer, which isn't sold.
    Offer& offer = offers[i];
    const bool isWanted = number == kAllOffers || (number == i + 1 && shownStock == offer.stock);
    if (isWanted && offer.stock > 0) wantedOffers.push_back(&offer);
  }
  return wantedOffers;
}

// Returns the reply to a purchase. `number` is the number from the request.
Body purchaseReply(uint16_t number, std::span<const Gain> gains) {
  // After the purchase of all offers, the second field is the number of records that follow. After the purchase of one
  // offer, it is the remaining stock, and one record follows.
  constexpr size_t kRemainingStock = 0;
  const size_t recordCountOrStock = number == kAllOffers ? gains.size() : kRemainingStock;
  Body reply;
  reply.u16(number).u16(static_cast<uint16_t>(recordCountOrStock));
  for (const Gain& gain : gains) {
    // Here, clients expect stats after every record, not only after those of equipment.
    reply.raw(rewardRecord(gain).bytes()).raw(newPieceStats(gain).bytes());
  }
  return reply;
}

}  // namespace

// --- Choosing offers ---

bool isUseful(const World& world, const Role& role, uint16_t item) {
  if (item != kBreakthroughStone) return true;  // all other items are always useful

  const auto canBreakThrough = [&](const Hero& hero) {
    const int next = world.tables["HeroBaseData"][hero.id].number(HeroColumn::BreakThroughHero);
    const bool isNextOwned = std::ranges::find(role.heroes, next, &Hero::id) != role.heroes.end();
    return next != 0 && !isNextOwned;
  };
  return std::ranges::any_of(role.heroes, canBreakThrough);
}

bool isOutgrown(const World& world, const Role& role, uint16_t piece) {
  constexpr int kLevelsUntilOutgrown = 15, kBestQuality = 6;
  const Row& row = world.tables["EquipBaseData"][piece];
  const bool isBest = row.number(EquipmentColumn::Quality) >= kBestQuality;
  return !isBest && role.level >= row.number(EquipmentColumn::LevelLimit) + kLevelsUntilOutgrown;
}

bool isUseful(const World& world, const Role& role, const Offer& offer) {
  switch (offer.kind) {
    case Thing::Item:
      return isUseful(world, role, offer.id);
    case Thing::Equipment:
      return !isOutgrown(world, role, offer.id);
    default:
      return true;
  }
}

std::vector<Offer> chooseOffers(World& world, const Role& role, std::span<const Offer> offers, size_t count) {
  constexpr int kDiscountChance = 20;                // percent
  constexpr int kFewestTenths = 6, kMostTenths = 9;  // of the usual price, with a discount
  Random& random = world.random;
  std::vector<Offer> candidates(offers.begin(), offers.end());
  std::erase_if(candidates, [&](const Offer& offer) { return !isUseful(world, role, offer); });

  std::vector<Offer> chosenOffers;
  while (chosenOffers.size() < count && !candidates.empty()) {
    const auto chosen = candidates.begin() + random.between(0, static_cast<int>(candidates.size()) - 1);
    Offer offer = *chosen;
    candidates.erase(chosen);
    if (random.percentChance(kDiscountChance)) {
      const auto tenths = static_cast<uint8_t>(random.between(kFewestTenths, kMostTenths));
      offer.discount = tenths;
      offer.price = std::max(1u, offer.price * tenths / 10);
    }
    chosenOffers.push_back(offer);
  }
  return chosenOffers;
}

std::optional<uint32_t> restockPrice(const World& world, int shop, int restocks) {
  enum Column : size_t { Shop = 1, From = 2, To = 3, Price = 5 };
  for (const Row& row : world.tables["UpdateCost"]) {
    const bool isInRange = row.number(From) <= restocks && restocks <= row.number(To);
    if (row.number(Shop) == shop && isInRange) return static_cast<uint32_t>(row.number(Price));
  }
  return std::nullopt;
}

// --- Messages ---

Body offerList(std::span<const Offer> offers) {
  Body body;
  body.u8(static_cast<uint8_t>(offers.size()));
  uint16_t number = 1;
  for (const Offer& offer : offers) {
    const auto kindFromZero = static_cast<uint8_t>(offer.kind - Thing::Item);
    body.u16(number).zeros(1).u8(kindFromZero).u16(offer.id).zeros(2).u16(offer.stock);
    body.u8(currencyInMessage(offer.money)).u32(offer.price).u8(offer.discount);
    ++number;
  }
  return body;
}

void sellOffers(Session& session, Reader& request, std::vector<Offer>& offers, uint8_t subId) {
  const uint16_t number = request.u16();
  const uint16_t shownStock = request.u16();
  const std::vector<Offer*> wantedOffers = findWantedOffers(offers, number, shownStock);

  Transaction transaction(session);
  transaction.require(!wantedOffers.empty(), Refusal::NotPossible);
  for (const Offer* offer : wantedOffers) {
    transaction.addCost({static_cast<Thing::Kind>(offer->money), 0, offer->price});
    transaction.addReward({static_cast<Thing::Kind>(offer->kind), offer->id, offer->stock});
  }
  if (!transaction.commit()) return;

  session.role->countAction(DailyAction::Purchase);
  for (Offer* offer : wantedOffers) {
    offer->stock = 0;
  }
  session.send(12, subId, purchaseReply(number, transaction.gains()));
  transaction.sendBalances();
}

}  // namespace peer
