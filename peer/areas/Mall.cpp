// The mall.
//
// - The mall has nine offers. Two are there every day, and the others change at midnight. The player can also pay
//   ingots to restock the mall at once. The price rises with each time on the same day.
// - Its second shop sells treasures, which are rarer goods. It is open to players from VIP level 8 on. All others need
//   an invitation, which they sometimes get when they sweep the boss of a chapter. It is valid until midnight.
// - The money tree gives silver for ingots when the player shakes it. The VIP level decides how often he can do this
//   each day.
#include <algorithm>
#include <iterator>
#include <optional>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Shops.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of main id 12. A reply has the sub id of its request.
enum MallMessage : uint8_t {
  ShakeMoneyTree = 1,
  ViewGoods = 10,
  GoodsChanged = 11,
  RestockGoods = 12,
  BuyGoods = 13,
  ViewTreasures = 26,
  RestockTreasures = 27,
  BuyTreasures = 28,
};

// A role's offers in the mall, and what it has done there today.
struct Mall {
  static constexpr const char* kName = "mall";

  // The offers of the mall and of its treasure shop. At midnight, both lists become empty. Each shop gets new offers
  // when the player next views it.
  std::vector<Offer> offers;
  std::vector<Offer> treasureOffers;

  // Number of times that the player has paid today to restock each of the two shops.
  int refreshes = 0;
  int treasureRefreshes = 0;

  int shakes = 0;          // shakes of the money tree
  bool isInvited = false;  // invited to the treasure shop

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mall, offers, treasureOffers, refreshes, treasureRefreshes, shakes,
                                              isInvited)
};

// --- Offers ---

// The columns of the three lists below are the kind of the goods, their id, their number, the currency, and the price
// for all of the goods together.

// Offers that the mall has every day, because players look for them there: items for the primordial spirit (508) and
// for acupoints (6010). If a player lacks item 508, his client suggests a visit to the mall.
constexpr Offer kPermanentOffers[] = {
    {Thing::Item, 508, 5, Thing::Silver, 20000},
    {Thing::Item, 6010, 10, Thing::Silver, 30000},
};
constexpr Offer kChangingOffers[] = {
    {Thing::Item, 500, 5, Thing::Silver, 2000},       {Thing::Item, 501, 5, Thing::Silver, 5000},
    {Thing::Item, 502, 20, Thing::Silver, 6000},      {Thing::Item, 503, 5, Thing::Ingots, 40},
    {Thing::Item, 504, 1, Thing::Ingots, 30},         {Thing::Item, 505, 1, Thing::Ingots, 80},
    {Thing::Item, 509, 2, Thing::Ingots, 50},         {Thing::Item, 600, 1, Thing::Ingots, 30},
    {Thing::Item, 601, 3, Thing::Silver, 500},        {Thing::Item, 602, 3, Thing::Silver, 600},
    {Thing::Item, 603, 1, Thing::Ingots, 5},          {Thing::Item, 604, 1, Thing::Ingots, 20},
    {Thing::Item, 700, 1, Thing::Silver, 8000},       {Thing::Item, 710, 1, Thing::Silver, 8000},
    {Thing::Item, 720, 1, Thing::Silver, 8000},       {Thing::Item, 1500, 5, Thing::Ingots, 45},
    {Thing::Equipment, 103, 1, Thing::Silver, 12000}, {Thing::Equipment, 203, 1, Thing::Silver, 12000},
    {Thing::Equipment, 304, 1, Thing::Ingots, 60},
};
constexpr Offer kTreasureOffers[] = {
    {Thing::Item, 750, 1, Thing::Ingots, 40},    {Thing::Item, 754, 1, Thing::Ingots, 40},
    {Thing::Item, 756, 1, Thing::Ingots, 40},    {Thing::Item, 1000, 5, Thing::Ingots, 20},
    {Thing::Item, 506, 1, Thing::Ingots, 100},   {Thing::Item, 507, 1, Thing::Ingots, 80},
    {Thing::Item, 1200, 10, Thing::Ingots, 300}, {Thing::Item, 6001, 10, Thing::Ingots, 320},
    {Thing::Hero, 13, 1, Thing::Ingots, 880},
};

// Replaces the offers of the mall.
void restockGoods(World& world, Role& role) {
  constexpr size_t kOfferCount = 9;
  std::vector<Offer>& offers = role.state<Mall>().offers;

  // The permanent offers also come from chooseOffers(), because it gives some of them a discount. But it returns them
  // in random order, and players should find them in the same places every day. So they are sorted.
  offers = chooseOffers(world, role, kPermanentOffers, std::size(kPermanentOffers));
  std::ranges::sort(offers, {}, &Offer::id);

  const std::vector<Offer> changingOffers = chooseOffers(world, role, kChangingOffers, kOfferCount - offers.size());
  offers.insert(offers.end(), changingOffers.begin(), changingOffers.end());
}

// Replaces the offers of the treasure shop.
void restockTreasures(World& world, Role& role) {
  constexpr size_t kOfferCount = 3;
  role.state<Mall>().treasureOffers = chooseOffers(world, role, kTreasureOffers, kOfferCount);
}

// Sends the offers of a shop, and how often the player has paid to restock it today.
void sendShop(Session& session, MallMessage subId, int restocksToday, const std::vector<Offer>& offers) {
  // The message says when the next day's offers come, as an index of the table ShopRefreshTime. This table has only one
  // time, which is midnight.
  constexpr uint8_t kMidnight = 0;
  const Body list = offerList(offers);
  session.send(12, subId, Body().u16(static_cast<uint16_t>(restocksToday)).u8(kMidnight).raw(list.bytes()));
}

// --- Goods ---

void sendGoods(Session& session, Reader&) {
  Mall& mall = session.role->state<Mall>();
  if (mall.offers.empty()) restockGoods(session.world, *session.role);
  sendShop(session, ViewGoods, mall.refreshes, mall.offers);
}

// Sells the player new offers in the mall. The price rises with each time on the same day.
void payToRestockGoods(Session& session, Reader&) {
  constexpr int kMall = 1;  // number of the shop for restockPrice()
  Mall& mall = session.role->state<Mall>();
  const int restocksToday = mall.refreshes + 1;  // including this one
  const std::optional<uint32_t> price = restockPrice(session.world, kMall, restocksToday);
  if (!price) return session.refuse(Refusal::DoneForToday);

  Transaction transaction(session);
  transaction.addCost(ingots(*price));
  if (!transaction.commit()) return;

  mall.refreshes = restocksToday;
  restockGoods(session.world, *session.role);
  session.send(12, RestockGoods, offerList(mall.offers));
  transaction.sendBalances();
}

void buyGoods(Session& session, Reader& request) {
  sellOffers(session, request, session.role->state<Mall>().offers, BuyGoods);
}

// --- Treasures ---

// VipShopTimes: the limits and prices for new offers of treasures, by VIP level.
namespace TreasureColumn {
enum : size_t {
  RestocksPerDay = 1,
  BasicPrice = 2  // ingots for the day's first restock
};
}

bool canBuyTreasures(const Role& role) {
  constexpr int kMinVipLevel = 8;
  return role.vip >= kMinVipLevel || role.state<Mall>().isInvited;
}

void sendTreasures(Session& session) {
  Mall& mall = session.role->state<Mall>();
  if (mall.treasureOffers.empty()) restockTreasures(session.world, *session.role);
  sendShop(session, ViewTreasures, mall.treasureRefreshes, mall.treasureOffers);
}

// Sells the player new offers in the treasure shop. The day's second restock costs twice the basic price, the third one
// three times this price, and so on.
void payToRestockTreasures(Session& session, Reader&) {
  Role& role = *session.role;
  Mall& mall = role.state<Mall>();
  const Row& vipRow = session.world.tables["VipShopTimes"][role.vip];
  const int restocksToday = mall.treasureRefreshes + 1;  // including this one
  const auto price = static_cast<uint32_t>(restocksToday * vipRow.number(TreasureColumn::BasicPrice));

  Transaction transaction(session);
  transaction.require(canBuyTreasures(role), Refusal::VipTooLow);
  transaction.require(restocksToday <= vipRow.number(TreasureColumn::RestocksPerDay), Refusal::DoneForToday);
  transaction.addCost(ingots(price));
  if (!transaction.commit()) return;

  mall.treasureRefreshes = restocksToday;
  restockTreasures(session.world, role);
  session.send(12, RestockTreasures);
  sendTreasures(session);  // the reply doesn't contain the new offers
  transaction.sendBalances();
}

void buyTreasures(Session& session, Reader& request) {
  if (!canBuyTreasures(*session.role)) return session.refuse(Refusal::VipTooLow);
  sellOffers(session, request, session.role->state<Mall>().treasureOffers, BuyTreasures);
}

// --- The money tree ---

// Moneytree: the shakes of a day. Row 1 is for the first shake, row 2 for the second one, and so on.
namespace ShakeColumn {
enum : size_t {
  Price = 1,  // ingots
  Tier = 2    // higher tiers yield more silver
};
}

// Returns the silver for one shake. Clients show the same number before the player pays.
uint32_t silverFromShake(int playerLevel, int tier) {
  constexpr int kBasicSilver = 50000, kSilverPerLevel = 2000;
  const double tierFactor = 1 + tier * 0.75;
  const double silverForLevel = playerLevel * kSilverPerLevel * tierFactor;
  return static_cast<uint32_t>(kBasicSilver + silverForLevel);
}

// Sells the player one or several shakes of the money tree. Each shake of a day has its own price and its own silver.
void shakeMoneyTree(Session& session, Reader& request) {
  Role& role = *session.role;
  int& shakesToday = role.state<Mall>().shakes;
  const int64_t requestedShakes = request.u32();
  const int shakesPerDay = session.world.tables["Moneytreevip"][role.vip].number(MoneyTreeVipColumn::Shakes);
  if (requestedShakes == 0) return session.refuse(Refusal::NotPossible);
  if (requestedShakes > shakesPerDay - shakesToday) return session.refuse(Refusal::DoneForToday);

  const int lastShake = shakesToday + static_cast<int>(requestedShakes);
  uint32_t price = 0;
  uint32_t gainedSilver = 0;
  for (int shakeNumber = shakesToday + 1; shakeNumber <= lastShake; ++shakeNumber) {
    const Row& shake = session.world.tables["Moneytree"][shakeNumber];
    price += static_cast<uint32_t>(shake.number(ShakeColumn::Price));
    gainedSilver += silverFromShake(role.level, shake.number(ShakeColumn::Tier));
  }

  Transaction transaction(session);
  transaction.addCost(ingots(price)).addReward(silver(gainedSilver));
  if (!transaction.commit()) return;

  shakesToday = lastShake;
  session.send(12, ShakeMoneyTree, Body().u32(static_cast<uint32_t>(shakesToday)).u32(gainedSilver).u32(price));
  transaction.sendBalances();
}

// --- The player record and new days ---

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kMoneyTreeShakes = 110;  // offset in the record
  record.set<uint32_t>(kMoneyTreeShakes, static_cast<uint32_t>(role.state<Mall>().shakes));
}

void startDay(World&, Role& role) { role.state<Mall>() = {}; }

// Sends that the mall has other goods now. Clients then request them.
void sendNewDay(Session& session) { session.send(12, GoodsChanged); }

const AddArea mall({
    .requestHandlers = {{12, ShakeMoneyTree, shakeMoneyTree},
                        {12, ViewGoods, sendGoods},
                        {12, RestockGoods, payToRestockGoods},
                        {12, BuyGoods, buyGoods},
                        {12, ViewTreasures, [](Session& session, Reader&) { sendTreasures(session); }},
                        {12, RestockTreasures, payToRestockTreasures},
                        {12, BuyTreasures, buyTreasures}},
    .fillPlayerRecord = fillPlayerRecord,
    .onDayStart = startDay,
    .sendNewDay = sendNewDay,
});

}  // namespace

void inviteToTreasures(Role& role) { role.state<Mall>().isInvited = true; }

}  // namespace peer
