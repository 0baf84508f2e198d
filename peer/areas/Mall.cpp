// The mall.
//
// - Its goods change every day. The player can also pay ingots to have them replaced at once, and pays more each time.
// - Treasures are rarer goods, for players from VIP level 8 on. A victory over the boss of a chapter can invite other
//   players for one day.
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

// Sub ids of the requests and messages. The replies have the sub ids of their requests.
enum MallMessage : uint8_t {
  ShakeMoneyTree = 1,
  ListGoods = 10,
  GoodsHaveChanged = 11,
  ReplaceGoods = 12,
  BuyGoods = 13,
  ListTreasures = 26,
  ReplaceTreasures = 27,
  BuyTreasures = 28,
};

// A role's offers in the mall, and the day's counters.
struct Mall {
  static constexpr const char* kName = "mall";

  // Empty until the player looks at them.
  std::vector<Offer> offers;
  std::vector<Offer> treasureOffers;

  // How often the player has paid for other offers, and shaken the money tree.
  int refreshes = 0;
  int treasureRefreshes = 0;
  int shakes = 0;

  bool isInvited = false;  // to the treasures, whatever the VIP level is

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mall, offers, treasureOffers, refreshes, treasureRefreshes, shakes,
                                              isInvited)
};

// --- Offers ---
// The columns of these lists are the kind of the goods, their id and number, the currency and the price.

// The mall has these goods every day, for players who lack the items for the primordial spirit (508) or for acupoints
// (6010). In the first case, the client even offers to open the mall.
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

void chooseGoods(World& world, Role& role) {
  constexpr size_t kOffers = 9;
  std::vector<Offer>& offers = role.state<Mall>().offers;
  offers = choose(world, role, kPermanentOffers, std::size(kPermanentOffers));
  std::ranges::sort(offers, {}, &Offer::id);  // the same places every day

  const std::vector<Offer> changingOffers = choose(world, role, kChangingOffers, kOffers - offers.size());
  offers.insert(offers.end(), changingOffers.begin(), changingOffers.end());
}

void chooseTreasures(World& world, Role& role) {
  constexpr size_t kOffers = 3;
  role.state<Mall>().treasureOffers = choose(world, role, kTreasureOffers, kOffers);
}

// Sends the offers of a shop, and how often the player has paid today for other offers.
void sendOffers(Session& session, MallMessage subId, int refreshes, const std::vector<Offer>& offers) {
  // Index of the next time at which the goods change. The table ShopRefreshTime has only one time, which is midnight.
  constexpr uint8_t kNextChange = 0;
  const Body list = goodsList(offers);
  session.send(12, subId, Body().u16(static_cast<uint16_t>(refreshes)).u8(kNextChange).raw(list.bytes()));
}

// --- Goods ---

void sendGoods(Session& session, Reader&) {
  const Mall& mall = session.role->state<Mall>();
  if (mall.offers.empty()) chooseGoods(session.world, *session.role);
  sendOffers(session, ListGoods, mall.refreshes, mall.offers);
}

void replaceGoods(Session& session, Reader&) {
  constexpr int kMall = 1;
  Mall& mall = session.role->state<Mall>();
  const std::optional<uint32_t> price = refreshPrice(session.world, kMall, mall.refreshes + 1);

  Transaction transaction(session);
  transaction.require(price.has_value(), Refusal::DoneForToday).addCost(ingots(price.value_or(0)));
  if (!transaction.commit()) return;

  ++mall.refreshes;
  chooseGoods(session.world, *session.role);
  session.send(12, ReplaceGoods, goodsList(mall.offers));
  transaction.sendBalances();
}

void buyGoods(Session& session, Reader& request) {
  sell(session, request, session.role->state<Mall>().offers, BuyGoods);
}

// --- Treasures ---

// VipShopTimes: replacements of treasures by VIP level. On each day, the n-th replacement costs n times the step.
namespace TreasureColumn {
enum : size_t { ReplacementsPerDay = 1, PriceStep = 2 };
}

bool canBuyTreasures(const Role& role) {
  constexpr int kVipLevel = 8;
  return role.vip >= kVipLevel || role.state<Mall>().isInvited;
}

void sendTreasures(Session& session) {
  const Mall& mall = session.role->state<Mall>();
  if (mall.treasureOffers.empty()) chooseTreasures(session.world, *session.role);
  sendOffers(session, ListTreasures, mall.treasureRefreshes, mall.treasureOffers);
}

void replaceTreasures(Session& session, Reader&) {
  Role& role = *session.role;
  Mall& mall = role.state<Mall>();
  const Row& row = session.world.tables["VipShopTimes"][role.vip];
  const int replacement = mall.treasureRefreshes + 1;
  const auto price = static_cast<uint32_t>(replacement * row.number(TreasureColumn::PriceStep));

  Transaction transaction(session);
  transaction.require(canBuyTreasures(role), Refusal::VipTooLow);
  transaction.require(replacement <= row.number(TreasureColumn::ReplacementsPerDay), Refusal::DoneForToday);
  transaction.addCost(ingots(price));
  if (!transaction.commit()) return;

  ++mall.treasureRefreshes;
  chooseTreasures(session.world, role);
  session.send(12, ReplaceTreasures);
  sendTreasures(session);
  transaction.sendBalances();
}

void buyTreasures(Session& session, Reader& request) {
  if (!canBuyTreasures(*session.role)) return session.refuse(Refusal::VipTooLow);
  sell(session, request, session.role->state<Mall>().treasureOffers, BuyTreasures);
}

// --- The money tree ---

// Moneytree: the shakes of a day.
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
  const int shakesPerDay = session.world.tables["Moneytreevip"][role.vip].number(MoneyTreeVipColumn::Shakes);
  const int shakesLeft = shakesPerDay - mall.shakes;
  const uint32_t requestedShakes = request.u32();
  const bool isAllowed = static_cast<int64_t>(requestedShakes) <= shakesLeft;

  uint32_t price = 0;
  uint32_t silverGained = 0;
  if (isAllowed) {
    for (int i = 1; i <= static_cast<int>(requestedShakes); ++i) {
      const Row& shake = session.world.tables["Moneytree"][mall.shakes + i];
      price += static_cast<uint32_t>(shake.number(ShakeColumn::Price));
      silverGained += silverFromShake(role.level, shake.number(ShakeColumn::Tier));
    }
  }

  Transaction transaction(session);
  transaction.require(requestedShakes > 0, Refusal::NotPossible).require(isAllowed, Refusal::DoneForToday);
  transaction.addCost(ingots(price)).addReward(silver(silverGained));
  if (!transaction.commit()) return;

  mall.shakes += static_cast<int>(requestedShakes);
  session.send(12, ShakeMoneyTree, Body().u32(static_cast<uint32_t>(mall.shakes)).u32(silverGained).u32(price));
  transaction.sendBalances();
}

// --- The player record and new days ---

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  record.set<uint32_t>(110, static_cast<uint32_t>(role.state<Mall>().shakes));
}

// Removes all offers, so that new ones are chosen as soon as the player looks at them.
void startDay(World&, Role& role) { role.state<Mall>() = {}; }

void sendNewDay(Session& session) { session.send(12, GoodsHaveChanged); }

const AddArea mall({
    .requestHandlers = {{12, ShakeMoneyTree, shakeMoneyTree},
                        {12, ListGoods, sendGoods},
                        {12, ReplaceGoods, replaceGoods},
                        {12, BuyGoods, buyGoods},
                        {12, ListTreasures, [](Session& session, Reader&) { sendTreasures(session); }},
                        {12, ReplaceTreasures, replaceTreasures},
                        {12, BuyTreasures, buyTreasures}},
    .fillPlayerRecord = fillPlayerRecord,
    .onDayStart = startDay,
    .sendNewDay = sendNewDay,
});

}  // namespace

void inviteToTreasures(Role& role) { role.state<Mall>().isInvited = true; }

}  // namespace peer
