// The mall.
//
// - It has nine offers, which change every day. The player can also pay ingots to restock it at once, and pays more
// each
//   time.
// - Its second shop sells treasures, which are rarer goods. It is open to players from VIP level 8 on. All others need
//   an invitation, which they can get by a victory over the boss of a chapter. It is valid until midnight.
// - The money tree gives silver for ingots. The VIP level decides how often the player can shake it each day.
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

// Sub ids of the requests and messages. A reply has the sub id of its request.
enum MallMessage : uint8_t {
  ShakeMoneyTree = 1,
  ViewGoods = 10,
  NewGoods = 11,
  RestockGoods = 12,
  BuyGoods = 13,
  ViewTreasures = 26,
  RestockTreasures = 27,
  BuyTreasures = 28,
};

// The role's offers in the mall, and its numbers of the day.
struct Mall {
  static constexpr const char* kName = "mall";

  // The offers of the two shops. Empty until the player views the shop.
  std::vector<Offer> offers;
  std::vector<Offer> treasureOffers;

  // How often the player has paid to restock the two shops.
  int refreshes = 0;
  int treasureRefreshes = 0;

  int shakes = 0;          // shakes of the money tree
  bool isInvited = false;  // can buy treasures on any VIP level

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mall, offers, treasureOffers, refreshes, treasureRefreshes, shakes,
                                              isInvited)
};

// --- Offers ---

// Each line of these three lists has the kind of the goods, their id, their number, the currency and the price.

// Offers that the mall has every day. Players need these items for the primordial spirit (508) and for acupoints
// (6010). If a player lacks the first one, the client even offers to open the mall.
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

// Replaces the goods of the mall.
void restockGoods(World& world, Role& role) {
  constexpr size_t kOffers = 9;
  std::vector<Offer>& offers = role.state<Mall>().offers;

  // The permanent offers come first, and are sorted, so that they have the same places every day.
  offers = chooseOffers(world, role, kPermanentOffers, std::size(kPermanentOffers));
  std::ranges::sort(offers, {}, &Offer::id);

  const std::vector<Offer> changingOffers = chooseOffers(world, role, kChangingOffers, kOffers - offers.size());
  offers.insert(offers.end(), changingOffers.begin(), changingOffers.end());
}

void restockTreasures(World& world, Role& role) {
  constexpr size_t kOffers = 3;
  role.state<Mall>().treasureOffers = chooseOffers(world, role, kTreasureOffers, kOffers);
}

// Sends the offers of a shop, and how often the player has paid to restock it today.
void sendShop(Session& session, MallMessage subId, int restocks, const std::vector<Offer>& offers) {
  // Clients expect the index of the next time at which the goods change. The table ShopRefreshTime has only one time,
  // which is midnight.
  constexpr uint8_t kNextChange = 0;
  const Body list = offerList(offers);
  session.send(12, subId, Body().u16(static_cast<uint16_t>(restocks)).u8(kNextChange).raw(list.bytes()));
}

// --- Goods ---

void sendGoods(Session& session, Reader&) {
  Mall& mall = session.role->state<Mall>();
  if (mall.offers.empty()) restockGoods(session.world, *session.role);
  sendShop(session, ViewGoods, mall.refreshes, mall.offers);
}

void buyNewGoods(Session& session, Reader&) {
  constexpr int kMall = 1;  // number of the shop in the table of prices
  Mall& mall = session.role->state<Mall>();
  const std::optional<uint32_t> price = restockPrice(session.world, kMall, mall.refreshes + 1);

  Transaction transaction(session);
  transaction.require(price.has_value(), Refusal::DoneForToday).addCost(ingots(price.value_or(0)));
  if (!transaction.commit()) return;

  ++mall.refreshes;
  restockGoods(session.world, *session.role);
  session.send(12, RestockGoods, offerList(mall.offers));
  transaction.sendBalances();
}

void buyGoods(Session& session, Reader& request) {
  sellOffers(session, request, session.role->state<Mall>().offers, BuyGoods);
}

// --- Treasures ---

// VipShopTimes, by VIP level: how often the player can restock the treasures each day, and the price. The second time
// costs twice the basic price, the third time three times, and so on.
namespace TreasureColumn {
enum : size_t { RestocksPerDay = 1, BasicPrice = 2 };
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

void buyNewTreasures(Session& session, Reader&) {
  Role& role = *session.role;
  Mall& mall = role.state<Mall>();
  const Row& row = session.world.tables["VipShopTimes"][role.vip];
  const int restock = mall.treasureRefreshes + 1;  // number of this one today
  const auto price = static_cast<uint32_t>(restock * row.number(TreasureColumn::BasicPrice));

  Transaction transaction(session);
  transaction.require(canBuyTreasures(role), Refusal::VipTooLow);
  transaction.require(restock <= row.number(TreasureColumn::RestocksPerDay), Refusal::DoneForToday);
  transaction.addCost(ingots(price));
  if (!transaction.commit()) return;

  mall.treasureRefreshes = restock;
  restockTreasures(session.world, role);
  session.send(12, RestockTreasures);
  sendTreasures(session);
  transaction.sendBalances();
}

void buyTreasures(Session& session, Reader& request) {
  if (!canBuyTreasures(*session.role)) return session.refuse(Refusal::VipTooLow);
  sellOffers(session, request, session.role->state<Mall>().treasureOffers, BuyTreasures);
}

// --- The money tree ---

// Moneytree: the first shake of the day, the second one, and so on.
namespace ShakeColumn {
enum : size_t {
  Price = 1,  // ingots
  Tier = 2    // higher tiers yield more silver
};
}

uint32_t silverFromShake(int playerLevel, int tier) {
  const double tierFactor = 1 + tier * 0.75;
  return static_cast<uint32_t>(50000 + playerLevel * 2000 * tierFactor);
}

void shakeMoneyTree(Session& session, Reader& request) {
  Role& role = *session.role;
  Mall& mall = role.state<Mall>();
  const int64_t requestedShakes = request.u32();
  const int shakesPerDay = session.world.tables["Moneytreevip"][role.vip].number(MoneyTreeVipColumn::Shakes);
  const int shakesLeft = shakesPerDay - mall.shakes;
  if (requestedShakes == 0) return session.refuse(Refusal::NotPossible);
  if (requestedShakes > shakesLeft) return session.refuse(Refusal::DoneForToday);

  const int shakesAfterwards = mall.shakes + static_cast<int>(requestedShakes);
  uint32_t price = 0;
  uint32_t gainedSilver = 0;
  for (int number = mall.shakes + 1; number <= shakesAfterwards; ++number) {
    const Row& shake = session.world.tables["Moneytree"][number];
    price += static_cast<uint32_t>(shake.number(ShakeColumn::Price));
    gainedSilver += silverFromShake(role.level, shake.number(ShakeColumn::Tier));
  }

  Transaction transaction(session);
  transaction.addCost(ingots(price)).addReward(silver(gainedSilver));
  if (!transaction.commit()) return;

  mall.shakes = shakesAfterwards;
  const auto shakesToday = static_cast<uint32_t>(mall.shakes);
  session.send(12, ShakeMoneyTree, Body().u32(shakesToday).u32(gainedSilver).u32(price));
  transaction.sendBalances();
}

// --- The player record and new days ---

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  record.set<uint32_t>(110, static_cast<uint32_t>(role.state<Mall>().shakes));
}

// Resets the numbers of the day, and removes all offers. The next time that the player views a shop, it gets new ones.
void startDay(World&, Role& role) { role.state<Mall>() = {}; }

void sendNewDay(Session& session) { session.send(12, NewGoods); }

const AddArea mall({
    .requestHandlers = {{12, ShakeMoneyTree, shakeMoneyTree},
                        {12, ViewGoods, sendGoods},
                        {12, RestockGoods, buyNewGoods},
                        {12, BuyGoods, buyGoods},
                        {12, ViewTreasures, [](Session& session, Reader&) { sendTreasures(session); }},
                        {12, RestockTreasures, buyNewTreasures},
                        {12, BuyTreasures, buyTreasures}},
    .fillPlayerRecord = fillPlayerRecord,
    .onDayStart = startDay,
    .sendNewDay = sendNewDay,
});

}  // namespace

void inviteToTreasures(Role& role) { role.state<Mall>().isInvited = true; }

}  // namespace peer
