// The mall: goods that change every day, the money tree, and treasures for high VIP levels.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Shops.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

struct Mall {
  static constexpr const char* kName = "mall";
  std::vector<Offer> offers, treasureOffers;
  int refreshes = 0, treasureRefreshes = 0, shakes = 0;  // today
  bool isInvited = false;                                // to the treasures, today
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mall, offers, treasureOffers, refreshes, treasureRefreshes, shakes,
                                              isInvited)
};

constexpr size_t kGoods = 9, kTreasures = 3;

// Whoever lacks these is sent here.
constexpr Offer kDailyWares[] = {{Thing::Item, 508, 5, Thing::Silver, 20000},
                                 {Thing::Item, 6010, 10, Thing::Silver, 30000}};
constexpr Offer kWares[] = {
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
constexpr Offer kRareWares[] = {
    {Thing::Item, 750, 1, Thing::Ingots, 40},    {Thing::Item, 754, 1, Thing::Ingots, 40},
    {Thing::Item, 756, 1, Thing::Ingots, 40},    {Thing::Item, 1000, 5, Thing::Ingots, 20},
    {Thing::Item, 506, 1, Thing::Ingots, 100},   {Thing::Item, 507, 1, Thing::Ingots, 80},
    {Thing::Item, 1200, 10, Thing::Ingots, 300}, {Thing::Item, 6001, 10, Thing::Ingots, 320},
    {Thing::Hero, 13, 1, Thing::Ingots, 880},
};

void restock(World& world, Role& role) {
  std::vector<Offer>& offers = role.state<Mall>().offers;
  offers = chooseOffers(world, role, kDailyWares, std::size(kDailyWares));
  std::ranges::sort(offers, {}, &Offer::id);  // each where it lies every day
  const std::vector<Offer> others = chooseOffers(world, role, kWares, kGoods - offers.size());
  offers.insert(offers.end(), others.begin(), others.end());
}
void restockTreasures(World& world, Role& role) {
  role.state<Mall>().treasureOffers = chooseOffers(world, role, kRareWares, kTreasures);
}

// All shops begin with how often they were refreshed today, and which of their times comes next.
void sendShop(Session& session, uint8_t subId, int refreshes, const std::vector<Offer>& goods) {
  session.send(12, subId, Body().u16(static_cast<uint16_t>(refreshes)).u8(0).raw(offerList(goods).bytes()));
}

void view(Session& session, Reader&) {
  Mall& mall = session.role->state<Mall>();
  if (mall.offers.empty()) restock(session.world, *session.role);
  sendShop(session, 10, mall.refreshes, mall.offers);
}
void sendTreasures(Session& session) {
  Mall& mall = session.role->state<Mall>();
  if (mall.treasureOffers.empty()) restockTreasures(session.world, *session.role);
  sendShop(session, 26, mall.treasureRefreshes, mall.treasureOffers);
}
void viewTreasures(Session& session, Reader&) { sendTreasures(session); }

void refresh(Session& session, Reader&) {
  constexpr int kOfMall = 1;
  Mall& mall = session.role->state<Mall>();
  const auto price = restockPrice(session.world, kOfMall, mall.refreshes + 1);
  Transaction transaction(session);
  transaction.require(price.has_value(), Refusal::DoneForToday).addCost(ingots(price.value_or(0)));
  if (!transaction.commit()) return;
  ++mall.refreshes;
  restock(session.world, *session.role);
  session.send(12, 12, offerList(mall.offers));
  transaction.sendBalances();
}

// The shop of treasures is for good customers, and for those whom a boss has led there.
bool maySeeTreasures(const Role& role) {
  constexpr int kVip = 8;
  return role.vip >= kVip || role.state<Mall>().isInvited;
}

void sellTreasures(Session& session, Reader& request) {
  if (!maySeeTreasures(*session.role)) return session.refuse(Refusal::VipTooLow);
  sellOffers(session, request, session.role->state<Mall>().treasureOffers, 28);
}

namespace VipShopColumn {
enum : size_t { Times = 1, PriceStep = 2 };
}

void refreshTreasures(Session& session, Reader&) {
  Role& role = *session.role;
  Mall& mall = role.state<Mall>();
  const Row& row = session.world.tables["VipShopTimes"][role.vip];
  Transaction transaction(session);
  transaction.require(maySeeTreasures(role), Refusal::VipTooLow);
  transaction.require(mall.treasureRefreshes < row.number(VipShopColumn::Times), Refusal::DoneForToday);
  transaction.addCost(
      ingots(static_cast<uint32_t>((mall.treasureRefreshes + 1) * row.number(VipShopColumn::PriceStep))));
  if (!transaction.commit()) return;
  ++mall.treasureRefreshes;
  restockTreasures(session.world, role);
  session.send(12, 27);
  sendTreasures(session);
  transaction.sendBalances();
}

namespace ShakeColumn {
enum : size_t { Price = 1, Tier = 2 };
}

void shake(Session& session, Reader& request) {
  Role& role = *session.role;
  Mall& mall = role.state<Mall>();
  const int allowed = session.world.tables["Moneytreevip"][role.vip].number(MoneyTreeVipColumn::Shakes) - mall.shakes;
  const uint32_t times = request.u32();
  Transaction transaction(session);
  transaction.require(times > 0, Refusal::NotPossible)
      .require(static_cast<int64_t>(times) <= allowed, Refusal::DoneForToday);
  uint32_t cost = 0, gained = 0;
  for (int i = 1; i <= static_cast<int>(times) && i <= allowed; ++i) {
    const Row& row = session.world.tables["Moneytree"][mall.shakes + i];
    cost += static_cast<uint32_t>(row.number(ShakeColumn::Price));
    gained += static_cast<uint32_t>(50000 + role.level * 2000 * (1 + row.number(ShakeColumn::Tier) * 0.75));
  }
  if (!transaction.addCost(ingots(cost)).addReward(silver(gained)).commit()) return;
  mall.shakes += static_cast<int>(times);
  session.send(12, 1, Body().u32(static_cast<uint32_t>(mall.shakes)).u32(gained).u32(cost));
  transaction.sendBalances();
}

const AddArea mall({
    .requestHandlers = {{12, 1, shake},
                        {12, 10, view},
                        {12, 12, refresh},
                        {12, 13,
                         [](Session& session, Reader& request) {
                           sellOffers(session, request, session.role->state<Mall>().offers, 13);
                         }},
                        {12, 26, viewTreasures},
                        {12, 27, refreshTreasures},
                        {12, 28, sellTreasures}},
    .fillPlayerRecord =
        [](const World&, const Role& role, Record& record) {
          record.set<uint32_t>(110, static_cast<uint32_t>(role.state<Mall>().shakes));
        },
    .onDayStart = [](World&, Role& role) { role.state<Mall>() = {}; },  // other goods as soon as somebody looks
    .sendNewDay = [](Session& session) { session.send(12, 11); },
});

}  // namespace

void inviteToTreasures(Role& role) { role.state<Mall>().isInvited = true; }

}  // namespace peer
