// Recharges: purchases of ingots or cards for real money.
//
// A purchase begins at the web server. The client asks it for an order, and pays with the number of the order. Then the
// payment service reports the payment to the web server, and the player receives what he has bought.
//
// - Ingots: the first purchase of most offers brings twice their ingots.
// - Cards: the month card and the week card bring further ingots every day for a month or a week, and the supreme card
//   for ever. Welfare.cpp pays them.
// - VIP levels: the sum of all recharges decides the player's level. For each level, he can buy a package of goods
// once.
// - Gifts: a large one for the first recharge, and a small one for each recharge, up to a limit.
#include <sodium.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <map>
#include <optional>
#include <string>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Recharges.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/FirstDays.h"

namespace peer {
namespace {

// Sub ids of the requests and messages. A reply has the sub id of its request.
enum PlayerMessage : uint8_t { BuyVipPackage = 44 };  // main id 2
enum ShopMessage : uint8_t {                          // main id 12
  ClaimRechargeGift = 5,
  LimitsAndGifts = 7,
  RechargeReceived = 8,
  ClaimFirstGift = 9,
};

// A role's recharges, and the gifts for them.
struct Recharges {
  static constexpr const char* kName = "recharges";

  uint32_t offers = 0;     // mask of the offers that the player has bought: bit n for offer n + 1
  uint32_t vipGifts = 0;   // mask of the VIP packages that he has bought: bit n for VIP level n
  bool firstGift = false;  // he has claimed the gift for the first recharge

  // The gifts for each recharge, by index of their row in Chargegift: how often the player has claimed them, and how
  // often his recharges allow it. The table has only the first one, but messages have room for ten.
  static constexpr size_t kGifts = 10;
  std::array<int, kGifts> giftsTaken{};
  std::array<int, kGifts> giftsAllowed{};

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Recharges, offers, vipGifts, firstGift, giftsTaken, giftsAllowed)
};

// --- Offers ---

// Ids of the offers that are cards.
enum CardOffer : int { WeekCard = 1, MonthCard = 2, SupremeCard = 10 };

// ShopRecharge: the offers.
namespace OfferColumn {
enum : size_t {
  Id = 0,
  Ingots = 2,
  Price = 3,  // yuan
  Tag = 8     // 2 or more if the first purchase brings twice the ingots
};
}

// Returns the offer with this number of ingots, or null. Each offer has another number.
const Row* findOffer(const World& world, int ingotCount) {
  for (const Row& offer : world.tables["ShopRecharge"]) {
    if (offer.number(OfferColumn::Ingots) == ingotCount) return &offer;
  }
  return nullptr;
}

bool isCard(int offerId) { return offerId == WeekCard || offerId == MonthCard || offerId == SupremeCard; }

// Returns the bit of an offer in masks of bought offers.
uint32_t offerBit(int offerId) { return 1u << (offerId - 1); }

// --- Messages ---

// Returns two flags for clients: bit 4 is set if the player has ever recharged, and bit 0 if he has claimed the gift
// for it.
uint8_t firstRechargeState(const Role& role) {
  const bool hasRecharged = role.recharged > 0;
  const bool isGiftClaimed = role.state<Recharges>().firstGift;
  return static_cast<uint8_t>(hasRecharged << 4 | isGiftClaimed);
}

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  const Recharges& recharges = role.state<Recharges>();
  for (size_t i = 0; i < Recharges::kGifts; ++i) {
    record.set<uint8_t>(120 + 2 * i, static_cast<uint8_t>(recharges.giftsTaken[i]));
    record.set<uint8_t>(121 + 2 * i, static_cast<uint8_t>(recharges.giftsAllowed[i]));
  }
  record.set<uint8_t>(219, firstRechargeState(role));
  record.set<uint32_t>(481, recharges.offers);
  record.set<uint32_t>(560, recharges.vipGifts);
}

// Sends how many aptitude trainings and explorations the player has left today, and how often he can claim the gifts
// for recharges. His VIP level decides the daily numbers. The message consists of three parts of the player record.
void sendLimitsAndGifts(Session& session) {
  constexpr size_t kTrainings = 108, kTrainingsSize = 2;
  constexpr size_t kExplorations = 46, kExplorationsSize = 4;
  constexpr size_t kGifts = 120, kGiftsSize = 2 * Recharges::kGifts;
  const std::string record = roleRecord(session.world, *session.role).bytes();

  Body body;
  body.raw(record.substr(kTrainings, kTrainingsSize));
  body.raw(record.substr(kExplorations, kExplorationsSize));
  body.raw(record.substr(kGifts, kGiftsSize));
  session.send(12, LimitsAndGifts, body);
}

// Sends everything that a recharge has changed.
void sendRecharge(Session& session, const std::string& orderId) {
  const Role& role = *session.role;
  sendTripleRecharge(session);
  session.send(12, RechargeReceived, Body().u8(firstRechargeState(role)).u32(role.state<Recharges>().offers));
  sendMoney(session, orderId);
  sendLevel(session);
  sendDayBonuses(session);  // after the VIP level, on which they depend
  sendCards(session);
  sendLimitsAndGifts(session);
}

// --- Receiving a recharge ---

// Returns the VIP level for a sum of recharges in yuan.
int vipLevelFor(const World& world, uint32_t recharged) {
  int vipLevel = 0;
  for (const Row& row : world.tables["VipInfo"]) {
    const bool isReached = recharged >= static_cast<uint32_t>(row.number(VipLevelColumn::Recharge));
    if (isReached) vipLevel = std::max(vipLevel, row.number(VipLevelColumn::Level));
  }
  return vipLevel;
}

// Gives the role the ingots of an offer, and marks the offer as bought.
//
// While the board event "triple recharge" runs, the first purchase of an offer in each week brings three times its
// ingots. Otherwise, the very first purchase of most offers brings twice their ingots. Cards never bring more.
void giveIngots(World& world, Role& role, const Row& offer) {
  const int offerId = offer.number(OfferColumn::Id);
  const uint32_t bit = offerBit(offerId);
  uint32_t& boughtOffers = role.state<Recharges>().offers;
  uint32_t& tripledOffers = role.state<Ledger>().tripled;
  const bool isTripled = !isCard(offerId) && isTripleRechargeRunning(world) && !(tripledOffers & bit);
  const bool isDoubled = !isCard(offerId) && offer.number(OfferColumn::Tag) > 1 && !(boughtOffers & bit);

  uint32_t factor = 1;
  if (isTripled) {
    factor = 3;
    tripledOffers |= bit;
  } else if (isDoubled) {
    factor = 2;
  }
  boughtOffers |= bit;
  give(world, role, ingots(factor * static_cast<uint32_t>(offer.number(OfferColumn::Ingots))));
}

// Gives the player the card that the offer contains, if it does.
void giveCard(Cards& cards, int offerId) {
  if (offerId == MonthCard) cards.month.days += 30;
  if (offerId == WeekCard) cards.week.days += 7;
  if (offerId == SupremeCard) cards.supreme = true;
}

// Gives the role what it has bought. If the player is in the game, also sends him the changes.
void receiveRecharge(World& world, Role& role, const Row& offer, const std::string& orderId) {
  // The role of a player who is away is still in the day on which he left. The recharge belongs to today, so today
  // begins first.
  Session* session = world.sessionOf(role.id);
  if (!session) startNewDayIfDue(world, role);

  const auto ingotCount = static_cast<uint32_t>(offer.number(OfferColumn::Ingots));
  const auto price = static_cast<uint32_t>(offer.number(OfferColumn::Price));
  giveIngots(world, role, offer);
  giveCard(role.state<Cards>(), offer.number(OfferColumn::Id));
  ++role.state<Recharges>().giftsAllowed[0];
  role.state<Ledger>().recharge(ingotCount, price);

  role.recharged += price;
  role.vip = static_cast<uint8_t>(std::max<int>(role.vip, vipLevelFor(world, role.recharged)));
  beginVipDays(world, role);

  if (session) sendRecharge(*session, orderId);
}

// --- Orders ---

// An order that isn't paid yet.
struct Order {
  uint32_t role = 0;  // role id
  int ingots = 0;     // identifies the offer
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Order, role, ingots)
};

// The state that all roles share.
struct Orders {
  static constexpr const char* kName = "orders";
  std::map<std::string, Order> open;  // keys are order ids
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Orders, open)
};

// Program option for a faulty web server. With the value "refuse", it refuses all orders. With "silent", it never
// replies to them.
constexpr const char* kOrdersOption = "--orders";

// Returns the value of kOrdersOption, or "" without the option.
std::string faultOfOrders(const World& world) {
  const auto option = world.settings.areaOptions.find(kOrdersOption);
  return option == world.settings.areaOptions.end() ? "" : option->second;
}

// Returns a number from a web form, or 0 if the form lacks the field.
int numberIn(const WebPage::Form& form, const std::string& field) {
  const auto value = form.find(field);
  return value == form.end() ? 0 : std::atoi(value->second.c_str());
}

// Returns a new order id. It is random, because everybody who knows it can report the order as paid.
std::string makeOrderId() {
  constexpr size_t kRandomBytes = 12;
  unsigned char bytes[kRandomBytes];
  char id[2 * kRandomBytes + 1];
  randombytes_buf(bytes, sizeof bytes);
  sodium_bin2hex(id, sizeof id, bytes, sizeof bytes);
  return id;
}

// Web page on which clients order an offer. Returns the id of the new order, or "fail". Returns nothing if the client
// must not receive a reply.
std::optional<std::string> createOrder(World& world, const WebPage::Form& form) {
  const std::string fault = faultOfOrders(world);
  if (fault == "silent") return std::nullopt;

  const Order order{.role = static_cast<uint32_t>(numberIn(form, "playerId")), .ingots = numberIn(form, "ingots")};
  const bool isValid = world.roles.find(order.role) && findOffer(world, order.ingots);
  if (fault == "refuse" || !isValid) return "fail";

  const std::string id = makeOrderId();
  world.shared<Orders>().open[id] = order;
  return id;
}

// Web page on which the payment service reports that an order is paid. The service can report the same order several
// times, but the player must receive it only once. So the order is removed.
std::optional<std::string> confirmPayment(World& world, const WebPage::Form& form) {
  std::map<std::string, Order>& openOrders = world.shared<Orders>().open;
  const auto field = form.find("order");
  const auto openOrder = field == form.end() ? openOrders.end() : openOrders.find(field->second);
  if (openOrder == openOrders.end()) return "unknown";

  const auto [orderId, order] = *openOrder;
  openOrders.erase(openOrder);
  Role* role = world.roles.find(order.role);
  const Row* offer = findOffer(world, order.ingots);
  if (role && offer) receiveRecharge(world, *role, *offer, orderId);
  return "ok";
}

// --- VIP packages ---

// VipGift: a package of goods for each VIP level.
namespace PackageColumn {
enum : size_t {
  VipLevel = 0,
  Price = 2,  // ingots
  Goods = 3   // first of five things
};
}

void buyVipPackage(Session& session, Reader& request) {
  constexpr size_t kThings = 5;
  const int vipLevel = request.u8();
  const Row& package = session.world.tables["VipGift"][vipLevel];
  const bool isKnown = vipLevel > 0 && package.number(PackageColumn::VipLevel) == vipLevel;

  // A package that has no bit in the mask can't be marked as bought. So the player can't buy it.
  uint32_t& boughtPackages = session.role->state<Recharges>().vipGifts;
  const uint32_t bit = vipLevel < 32 ? 1u << vipLevel : 0;
  const bool isAvailable = bit != 0 && !(boughtPackages & bit);

  Transaction transaction(session);
  transaction.require(isKnown, Refusal::NotPossible);
  transaction.require(session.role->vip >= vipLevel, Refusal::VipTooLow);
  transaction.require(isAvailable, Refusal::DoneForToday);
  transaction.addCost(ingots(static_cast<uint32_t>(package.number(PackageColumn::Price))));
  transaction.addReward(thingsAt(package, PackageColumn::Goods, kThings));
  if (!transaction.commit()) return;

  boughtPackages |= bit;
  Body reply;
  reply.u8(static_cast<uint8_t>(vipLevel)).u8(static_cast<uint8_t>(transaction.gains().size()));
  for (const Gain& gain : transaction.gains()) {
    reply.raw(rewardWithStats(gain).bytes());
  }
  session.send(2, BuyVipPackage, reply);
  transaction.sendBalances();
}

// --- Gifts ---

// Chargegift: the gifts for each recharge.
namespace RechargeGiftColumn {
enum : size_t {
  Rewards = 2,  // first of six things
  Limit = 20    // number of times that a player can claim the gift
};
}

void claimRechargeGift(Session& session, Reader& request) {
  constexpr size_t kThings = 6;
  const size_t index = request.u8();
  const Table& gifts = session.world.tables["Chargegift"];
  if (index >= gifts.size() || index >= Recharges::kGifts) return session.refuse(Refusal::NotPossible);

  const Row& gift = gifts.at(index);
  Recharges& recharges = session.role->state<Recharges>();
  int& timesClaimed = recharges.giftsTaken[index];
  const int timesAllowed = std::min(recharges.giftsAllowed[index], gift.number(RechargeGiftColumn::Limit));

  Transaction transaction(session);
  transaction.require(timesClaimed < timesAllowed, Refusal::NotPossible).sendStatsLater();
  transaction.addReward(thingsAt(gift, RechargeGiftColumn::Rewards, kThings));
  if (!transaction.commit()) return;

  ++timesClaimed;
  Body reply;
  reply.u8(static_cast<uint8_t>(index)).u8(static_cast<uint8_t>(transaction.gains().size()));
  for (const Gain& gain : transaction.gains()) {
    const auto kindFromZero = static_cast<uint8_t>(gain.thing.kind - Thing::Item);
    const uint64_t skillOrCount = gain.thing.kind == Thing::Hero ? gain.innateSkill : gain.thing.count;
    reply.u8(kindFromZero).u16(gain.thing.id).u64(gain.uid).u64(skillOrCount);
  }
  session.send(12, ClaimRechargeGift, reply);
}

void claimFirstGift(Session& session, Reader&) {
  constexpr size_t kFirstColumn = 0, kThings = 10, kRecordSize = 21;
  const Row& gift = session.world.tables["firstchargegift"].back();  // the only row
  bool& isClaimed = session.role->state<Recharges>().firstGift;
  const bool hasRecharged = session.role->recharged > 0;

  Transaction transaction(session);
  transaction.require(hasRecharged && !isClaimed, Refusal::NotPossible).sendStatsLater();
  transaction.addReward(thingsAt(gift, kFirstColumn, kThings));
  if (!transaction.commit()) return;

  isClaimed = true;
  Body reply;
  for (const Gain& gain : transaction.gains()) {
    const auto count = static_cast<uint16_t>(gain.thing.count);
    reply.u8(gain.thing.kind).u16(gain.thing.id).u64(gain.uid).u16(count).u64(gain.innateSkill);
  }
  session.send(12, ClaimFirstGift, reply.padTo(kThings * kRecordSize));
}

const AddArea recharge({
    .requestHandlers = {{2, BuyVipPackage, buyVipPackage},
                        {12, ClaimRechargeGift, claimRechargeGift},
                        {12, ClaimFirstGift, claimFirstGift}},
    .pages = {{"/order", createOrder}, {"/paid", confirmPayment}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = sendTripleRecharge,
    .sendNewDay = sendLimitsAndGifts,
    .options = {{kOrdersOption, "what the web server does with orders of recharges: refuse, or silent"}},
});

}  // namespace
}  // namespace peer
