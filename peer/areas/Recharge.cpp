// Recharges: purchases of ingots or cards for real money.
//
// A purchase begins at the web server. The client asks it for an order, and pays with the number of the order. Then the
// payment service reports the payment to the web server, and the player receives what he has bought.
//
// The first purchase of most offers brings twice their ingots. The month card and the week card bring further ingots
// every day for a month or a week, and the supreme card for ever. The sum of all recharges decides the VIP level, and
// each VIP level has a package of goods that the player can buy once. There are also gifts: a large one for the first
// recharge, and a small one for each recharge, up to a limit.
#include <sodium.h>

#include <algorithm>
#include <array>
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

// Sub ids of the requests and messages. The replies have the sub ids of their requests.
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
  static constexpr size_t kGifts = 10;

  uint32_t offers = 0;     // offers that the player has bought: bit n for offer n + 1
  uint32_t vipGifts = 0;   // packages that he has bought: bit n for VIP level n
  bool firstGift = false;  // he has claimed the gift for the first recharge

  // The gifts for each recharge, by their index in Chargegift: how often he has claimed them, and how often his
  // recharges allow it. Only the first one is in use.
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

// Returns the offer with this number of ingots, or null. The number identifies the offer.
const Row* findOffer(const World& world, int ingotCount) {
  for (const Row& offer : world.tables["ShopRecharge"]) {
    if (offer.number(OfferColumn::Ingots) == ingotCount) return &offer;
  }
  return nullptr;
}

bool isCard(int offerId) { return offerId == WeekCard || offerId == MonthCard || offerId == SupremeCard; }

uint32_t offerBit(int offerId) { return 1u << (offerId - 1); }

// --- Messages ---

// Returns the states of the first recharge and its gift: bit 4 is set if the player has recharged, and bit 0 if he has
// claimed the gift.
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

// Sends the remaining aptitude trainings and explorations of the day, whose numbers depend on the VIP level, and the
// gifts for recharges. The message consists of three parts of the player record.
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

void sendRecharge(Session& session, const std::string& orderId) {
  const Role& role = *session.role;
  sendTriple(session);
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

// Gives the role the ingots of an offer, and marks the offer as bought. Except for cards, the first purchase can bring
// three times the ingots during a certain board event, or else twice.
void giveIngots(World& world, Role& role, const Row& offer) {
  const int offerId = offer.number(OfferColumn::Id);
  const uint32_t bit = offerBit(offerId);
  uint32_t& boughtOffers = role.state<Recharges>().offers;
  uint32_t& tripledOffers = role.state<Ledger>().tripled;
  const bool isTripled = !isCard(offerId) && isTripleRunning(world) && !(tripledOffers & bit);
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

void addCardDays(Cards& cards, int offerId) {
  if (offerId == MonthCard) cards.month.days += 30;
  if (offerId == WeekCard) cards.week.days += 7;
  if (offerId == SupremeCard) cards.supreme = true;
}

// Gives the role what it has bought, and tells the player if he is in the game.
void receiveRecharge(World& world, Role& role, const Row& offer, const std::string& orderId) {
  // The role of a player who is away is still in its last day. But the recharge belongs to today.
  Session* session = world.sessionOf(role.id);
  if (!session) startNewDayIfDue(world, role);

  const auto ingotCount = static_cast<uint32_t>(offer.number(OfferColumn::Ingots));
  const auto price = static_cast<uint32_t>(offer.number(OfferColumn::Price));
  giveIngots(world, role, offer);
  addCardDays(role.state<Cards>(), offer.number(OfferColumn::Id));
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
  std::map<std::string, Order> open;  // by order id
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Orders, open)
};

// Option of the program that simulates faults. With the value "refuse", the web server refuses all orders. With
// "silent", it never replies to them.
constexpr const char* kOrdersOption = "--orders";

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

// Web page: creates an order and returns its id, or returns "fail".
std::optional<std::string> createOrder(World& world, const WebPage::Form& form) {
  const auto option = world.settings.more.find(kOrdersOption);
  const std::string fault = option == world.settings.more.end() ? "" : option->second;
  if (fault == "silent") return std::nullopt;

  const Order order{.role = static_cast<uint32_t>(numberIn(form, "playerId")), .ingots = numberIn(form, "ingots")};
  const bool isValid = world.roles.find(order.role) && findOffer(world, order.ingots);
  if (fault == "refuse" || !isValid) return "fail";

  const std::string id = makeOrderId();
  world.shared<Orders>().open[id] = order;
  return id;
}

// Web page: the payment service reports that an order is paid. It may report the same order several times, so the order
// is removed.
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

// --- Packages and gifts ---

// VipGift: a package of goods for each VIP level.
namespace PackageColumn {
enum : size_t {
  VipLevel = 0,
  Price = 2,  // ingots
  Goods = 3   // five things
};
}

// Chargegift: the gifts for each recharge.
namespace RechargeGiftColumn {
enum : size_t {
  Rewards = 2,  // six things
  Limit = 20    // number of times that a player can claim the gift
};
}

void buyVipPackage(Session& session, Reader& request) {
  constexpr size_t kThings = 5;
  const int vipLevel = request.u8();
  const Row& package = session.world.tables["VipGift"][vipLevel];
  uint32_t& boughtPackages = session.role->state<Recharges>().vipGifts;
  const bool isKnown = vipLevel > 0 && package.number(PackageColumn::VipLevel) == vipLevel;
  const bool canBeMarked = vipLevel < 32;  // has a bit in the mask
  const bool isNew = canBeMarked && !(boughtPackages >> vipLevel & 1);

  Transaction transaction(session);
  transaction.require(isKnown, Refusal::NotPossible);
  transaction.require(session.role->vip >= vipLevel, Refusal::VipTooLow);
  transaction.require(isNew, Refusal::DoneForToday);
  transaction.addCost(ingots(static_cast<uint32_t>(package.number(PackageColumn::Price))));
  transaction.addReward(thingsAt(package, PackageColumn::Goods, kThings));
  if (!transaction.commit()) return;

  boughtPackages |= 1u << vipLevel;
  Body reply;
  reply.u8(static_cast<uint8_t>(vipLevel)).u8(static_cast<uint8_t>(transaction.gains().size()));
  for (const Gain& gain : transaction.gains()) {
    reply.raw(rewardWithStats(gain).bytes());
  }
  session.send(2, BuyVipPackage, reply);
  transaction.sendBalances();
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
  transaction.require(timesClaimed < timesAllowed, Refusal::NotPossible).withoutStats();
  transaction.addReward(thingsAt(gift, RechargeGiftColumn::Rewards, kThings));
  if (!transaction.commit()) return;

  ++timesClaimed;
  Body reply;
  reply.u8(static_cast<uint8_t>(index)).u8(static_cast<uint8_t>(transaction.gains().size()));
  for (const Gain& gain : transaction.gains()) {
    const auto kindInMessage = static_cast<uint8_t>(gain.thing.kind - Thing::Item);
    const uint64_t skillOrCount = gain.thing.kind == Thing::Hero ? gain.innateSkill : gain.thing.count;
    reply.u8(kindInMessage).u16(gain.thing.id).u64(gain.uid).u64(skillOrCount);
  }
  session.send(12, ClaimRechargeGift, reply);
}

void claimFirstGift(Session& session, Reader&) {
  constexpr size_t kFirstColumn = 0, kThings = 10, kRecordSize = 21;
  const Row& gift = session.world.tables["firstchargegift"].back();
  bool& isClaimed = session.role->state<Recharges>().firstGift;

  Transaction transaction(session);
  transaction.require(session.role->recharged > 0 && !isClaimed, Refusal::NotPossible).withoutStats();
  transaction.addReward(thingsAt(gift, kFirstColumn, kThings));
  if (!transaction.commit()) return;

  isClaimed = true;
  Body reply;
  for (const Gain& gain : transaction.gains()) {
    const auto count = static_cast<uint16_t>(gain.thing.count);
    reply.u8(gain.thing.kind).u16(gain.thing.id).u64(gain.uid).u16(count).u64(gain.innateSkill);
  }
  session.send(12, ClaimFirstGift, reply.to(kThings * kRecordSize));
}

const AddArea recharge({
    .requestHandlers = {{2, BuyVipPackage, buyVipPackage},
                        {12, ClaimRechargeGift, claimRechargeGift},
                        {12, ClaimFirstGift, claimFirstGift}},
    .pages = {{"/order", createOrder}, {"/paid", confirmPayment}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = sendTriple,
    .sendNewDay = sendLimitsAndGifts,
    .options = {{kOrdersOption, "what the web server does with orders of recharges: refuse, or silent"}},
});

}  // namespace
}  // namespace peer
