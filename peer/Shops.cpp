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

}  // namespace

// --- Choosing offers ---

bool isUseful(const World& world, const Role& role, uint16_t item) {
  if (item != kBreakthroughStone) return true;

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
  constexpr int kDiscountChance = 20;                 // percent
  constexpr int kLowestPrice = 6, kHighestPrice = 9;  // tenths of the usual price
  Random& random = world.random;
  std::vector<Offer> candidates(offers.begin(), offers.end());
  std::erase_if(candidates, [&](const Offer& offer) { return !isUseful(world, role, offer); });

  std::vector<Offer> chosenOffers;
  while (chosenOffers.size() < count && !candidates.empty()) {
    const auto chosen = candidates.begin() + random.between(0, static_cast<int>(candidates.size()) - 1);
    Offer offer = *chosen;
    candidates.erase(chosen);
    if (random.percentChance(kDiscountChance)) {
      offer.discount = static_cast<uint8_t>(random.between(kLowestPrice, kHighestPrice));
      offer.price = std::max(1u, offer.price * offer.discount / 10);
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
    const auto kindInMessage = static_cast<uint8_t>(offer.kind - Thing::Item);
    body.u16(number).zeros(1).u8(kindInMessage).u16(offer.id).zeros(2).u16(offer.stock);
    body.u8(currencyInMessage(offer.money)).u32(offer.price).u8(offer.discount);
    ++number;
  }
  return body;
}

void sellOffers(Session& session, Reader& request, std::vector<Offer>& offers, uint8_t subId) {
  constexpr uint16_t kAllOffers = 0xFFFF;
  const uint16_t number = request.u16();
  const uint16_t shownStock = request.u16();
  const bool wantsAll = number == kAllOffers;

  // If the client shows another stock than the server has, the player has seen an outdated offer, which isn't sold.
  std::vector<Offer*> wantedOffers;
  for (size_t i = 0; i < offers.size(); ++i) {
    Offer& offer = offers[i];
    const bool isWanted = wantsAll || (number == i + 1 && shownStock == offer.stock);
    if (isWanted && offer.stock > 0) wantedOffers.push_back(&offer);
  }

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

  // The second number of the reply depends on the request. After the purchase of all offers, it is the number of
  // records that follow. After the purchase of one offer, it is the remaining stock, and one record follows. In this
  // reply, every record is followed by stats, not only those of equipment.
  constexpr size_t kRemainingStock = 0;
  const size_t recordCountOrStock = wantsAll ? transaction.gains().size() : kRemainingStock;
  Body reply;
  reply.u16(number).u16(static_cast<uint16_t>(recordCountOrStock));
  for (const Gain& gain : transaction.gains()) {
    reply.raw(rewardRecord(gain).bytes()).raw(newPieceStats(gain).bytes());
  }
  session.send(12, subId, reply);
  transaction.sendBalances();
}

}  // namespace peer
