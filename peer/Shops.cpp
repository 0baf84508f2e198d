#include "peer/Shops.h"

#include <algorithm>

#include "peer/Columns.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

uint8_t currency(uint8_t money) {
  switch (money) {
    case Thing::Silver:
      return 1;
    case Thing::Ingots:
      return 2;
    case Thing::Honour:
      return 9;
    case Thing::Contribution:
      return 12;
    default:
      return 14;  // points of the season
  }
}

}  // namespace

bool isUseful(const World& world, const Role& role, uint16_t item) {
  const auto canChange = [&](const Hero& hero) {
    const int next = world.tables["HeroBaseData"][hero.id].number(HeroColumn::BreakThroughHero);
    return next != 0 && std::ranges::find(role.heroes, next, &Hero::id) == role.heroes.end();
  };
  return item != kBreakthroughStone || std::ranges::any_of(role.heroes, canChange);
}

bool isOutgrown(const World& world, const Role& role, uint16_t piece) {
  constexpr int kLevelsBehind = 15, kBestQuality = 6;
  const Row& row = world.tables["EquipBaseData"][piece];
  return row.number(EquipmentColumn::Quality) < kBestQuality &&
         row.number(EquipmentColumn::LevelLimit) + kLevelsBehind <= role.level;
}

bool isUseful(const World& world, const Role& role, const Offer& ware) {
  return (ware.kind != Thing::Item || isUseful(world, role, ware.id)) &&
         (ware.kind != Thing::Equipment || !isOutgrown(world, role, ware.id));
}

std::vector<Offer> choose(World& world, const Role& role, std::span<const Offer> wares, size_t count) {
  constexpr int kCheaper = 20;  // percent of them
  Random& random = world.random;
  std::vector<Offer> left(wares.begin(), wares.end()), goods;
  std::erase_if(left, [&](const Offer& ware) { return !isUseful(world, role, ware); });
  while (goods.size() < count && !left.empty()) {
    const auto chosen = left.begin() + random.between(0, static_cast<int>(left.size()) - 1);
    Offer offer = *chosen;
    left.erase(chosen);
    if (random.chance(kCheaper)) {
      offer.discount = static_cast<uint8_t>(random.between(6, 9));
      offer.price = std::max(1u, offer.price * offer.discount / 10);
    }
    goods.push_back(offer);
  }
  return goods;
}

std::optional<uint32_t> refreshPrice(const World& world, int shop, int number) {
  enum Column : size_t { Shop = 1, From, To, Price = 5 };
  for (const Row& row : world.tables["UpdateCost"]) {
    if (row.number(Shop) == shop && number >= row.number(From) && number <= row.number(To)) {
      return static_cast<uint32_t>(row.number(Price));
    }
  }
  return std::nullopt;
}

Body goodsList(std::span<const Offer> goods) {
  Body body;
  body.u8(static_cast<uint8_t>(goods.size()));
  uint16_t number = 0;
  for (const Offer& offer : goods) {
    body.u16(++number).u8(0).u8(offer.kind - Thing::Item).u16(offer.id).u16(0).u16(offer.stock);
    body.u8(currency(offer.money)).u32(offer.price).u8(offer.discount);
  }
  return body;
}

void sell(Session& session, Reader& request, std::vector<Offer>& goods, uint8_t subId) {
  constexpr uint16_t kAll = 0xFFFF;
  const uint16_t id = request.u16(), count = request.u16();
  std::vector<Offer*> wanted;
  for (size_t i = 0; i < goods.size(); ++i) {
    if (goods[i].stock > 0 && (id == kAll || (id == i + 1 && count == goods[i].stock))) wanted.push_back(&goods[i]);
  }

  Transaction transaction(session);
  transaction.require(!wanted.empty(), Refusal::NotPossible);
  for (const Offer* offer : wanted) {
    transaction.addCost({static_cast<Thing::Kind>(offer->money), 0, offer->price});
    transaction.addReward({static_cast<Thing::Kind>(offer->kind), offer->id, offer->stock});
  }
  if (!transaction.commit()) return;
  session.role->countAction(DailyAction::Purchase);
  for (Offer* offer : wanted) {
    offer->stock = 0;
  }
  Body reply;
  reply.u16(id).u16(static_cast<uint16_t>(id == kAll ? transaction.gains().size() : 0));
  for (const Gain& gain : transaction.gains()) {
    reply.raw(reward(gain).bytes());
    for (const int32_t stat : gain.stats) {
      reply.i32(stat);
    }
    reply.u32(0);  // holes for gems
  }
  session.send(12, subId, reply);
  transaction.sendBalances();
}

}  // namespace peer
