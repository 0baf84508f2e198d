// Recharges: purchases of ingots or cards for real money.
//
// A purchase begins at the web server. The client requests an order there, and pays with the id of the order. Then the
// payment service reports the payment to the web server, and the player receives what he has bought.
//
// - Ingots: most offers bring twice their ingots when the player buys them for the first time.
// - Cards: the month card and the week card bring further ingots every day for a month or a week, and the supreme card
//   for ever. Welfare.cpp gives them to the player.
// - VIP levels: the sum of all recharges decides the player's level. For each level that he has reached, he can buy one
//   package of goods.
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

  uint32_t offers = 0;     // mask of bought offers: bit n for offer n + 1
  uint32_t vipGifts = 0;   // mask of bought VIP packages: bit n for VIP level n
  bool firstGift = false;  // the gift for the first recharge is claimed

  // The gifts that every recharge brings: how often the player has claimed each gift, and how many he has earned. The
  // index is the position of the gift's row in Chargegift. This table has only one row, but messages have room for ten
  // gifts.
  static constexpr size_t kMaxGifts = 10;
  std::array<int, kMaxGifts> giftsTaken{};
  std::array<int, kMaxGifts> giftsAllowed{};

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
  Tag = 8
};
}

// Returns whether the first purchase of an offer brings twice its ingots.
bool isFirstPurchaseDoubled(const Row& offer) {
  constexpr int kLowestDoubledTag = 2;
  return offer.number(OfferColumn::Tag) >= kLowestDoubledTag;
}

// Returns the offer with this number of ingots, or null. No two offers have the same number.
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

// Offsets in the player record.
enum RecordOffset : size_t {
  ExplorationsLeft = 46,
  AptitudeTrainingsLeft = 108,
  GiftCounts = 120,  // two bytes for each gift
  FirstRecharge = 219,
  BoughtOffers = 481,
  BoughtVipPackages = 560
};

// Returns whether the player has ever recharged, and whether he has claimed the gift for it, as two flags in a byte.
uint8_t firstRechargeFlags(const Role& role) {
  constexpr uint8_t kHasRecharged = 0x10, kIsGiftClaimed = 0x01;
  uint8_t flags = 0;
  if (role.recharged > 0) flags |= kHasRecharged;
  if (role.state<Recharges>().firstGift) flags |= kIsGiftClaimed;
  return flags;
}

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  const Recharges& recharges = role.state<Recharges>();
  Body giftCounts;
  for (size_t i = 0; i < Recharges::kMaxGifts; ++i) {
    giftCounts.u8(static_cast<uint8_t>(recharges.giftsTaken[i])).u8(static_cast<uint8_t>(recharges.giftsAllowed[i]));
  }
  record.put(GiftCounts, giftCounts);
  record.set<uint8_t>(FirstRecharge, firstRechargeFlags(role));
  record.set<uint32_t>(BoughtOffers, recharges.offers);
  record.set<uint32_t>(BoughtVipPackages, recharges.vipGifts);
}

// Sends how many aptitude trainings and explorations the player has left today, and how often he can claim the gifts
// for recharges. A recharge can change all of these, because the daily limits depend on the VIP level.
void sendLimitsAndGifts(Session& session) {
  constexpr size_t kTrainingsSize = 2, kExplorationsSize = 4, kGiftCountsSize = 2 * Recharges::kMaxGifts;

  // The message repeats three parts of the player record. Other areas calculate the first two.
  const std::string record = roleRecord(session.world, *session.role).bytes();
  Body body;
  body.raw(record.substr(AptitudeTrainingsLeft, kTrainingsSize));
  body.raw(record.substr(ExplorationsLeft, kExplorationsSize));
  body.raw(record.substr(GiftCounts, kGiftCountsSize));
  session.send(12, LimitsAndGifts, body);
}

// Sends everything that a recharge has changed.
void sendRechargeEffects(Session& session, const std::string& orderId) {
  const Role& role = *session.role;
  sendTripleRecharge(session);
  session.send(12, RechargeReceived, Body().u8(firstRechargeFlags(role)).u32(role.state<Recharges>().offers));
  sendMoney(session, orderId);
  sendLevel(session);
  sendBonusDays(session);  // after sendLevel(), because clients compare the days with the VIP level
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
// The very first purchase of most offers brings twice their ingots. While the board event "triple recharge" runs, the
// first purchase of an offer in each week brings three times its ingots instead. Cards never bring more.
void giveIngots(World& world, Role& role, const Row& offer) {
  const int offerId = offer.number(OfferColumn::Id);
  const uint32_t bit = offerBit(offerId);
  uint32_t& boughtOffers = role.state<Recharges>().offers;
  uint32_t& tripledOffers = role.state<Ledger>().tripled;
  const bool wasBought = (boughtOffers & bit) != 0;
  const bool wasTripledThisWeek = (tripledOffers & bit) != 0;
  const bool isTripled = !isCard(offerId) && isTripleRechargeRunning(world) && !wasTripledThisWeek;
  const bool isDoubled = !isCard(offerId) && isFirstPurchaseDoubled(offer) && !wasBought;

  auto ingotCount = static_cast<uint32_t>(offer.number(OfferColumn::Ingots));
  if (isTripled) {
    ingotCount *= 3;
    tripledOffers |= bit;
  } else if (isDoubled) {
    ingotCount *= 2;
  }
  boughtOffers |= bit;
  give(world, role, ingots(ingotCount));
}

// Gives the player the card that an offer contains. Does nothing if the offer has only ingots.
void giveCard(Cards& cards, int offerId) {
  if (offerId == MonthCard) cards.month.days += 30;
  if (offerId == WeekCard) cards.week.days += 7;
  if (offerId == SupremeCard) cards.supreme = true;
}

// Gives the role what it has bought. If the player is in the game, also sends him the changes.
void receiveRecharge(World& world, Role& role, const Row& offer, const std::string& orderId) {
  // The recharge must count for today. But if the player is away, his role is still at the day on which he left. So
  // today begins for the role first.
  Session* session = world.sessionOf(role.id);
  if (!session) startNewDayIfDue(world, role);

  const auto ingotCount = static_cast<uint32_t>(offer.number(OfferColumn::Ingots));
  const auto price = static_cast<uint32_t>(offer.number(OfferColumn::Price));
  giveIngots(world, role, offer);
  giveCard(role.state<Cards>(), offer.number(OfferColumn::Id));
  ++role.state<Recharges>().giftsAllowed.front();  // Chargegift has only one gift
  role.state<Ledger>().recharge(ingotCount, price);

  // The role can have a higher VIP level than it has paid for. A recharge must not lower this level.
  role.recharged += price;
  role.vip = static_cast<uint8_t>(std::max<int>(role.vip, vipLevelFor(world, role.recharged)));
  beginVipDays(world, role);

  if (session) sendRechargeEffects(*session, orderId);
}

// --- Orders ---

// An order that isn't paid yet.
struct Order {
  uint32_t role = 0;  // role id
  int ingots = 0;     // ingots of the offer
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Order, role, ingots)
};

// The unpaid orders of all players.
struct Orders {
  static constexpr const char* kName = "orders";
  std::map<std::string, Order> open;  // keys are order ids
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Orders, open)
};

// Program option that simulates a faulty web server. With the value "refuse", the web server refuses all orders. With
// "silent", it never replies to them.
constexpr const char* kOrdersOption = "--orders";

// Returns the fault that kOrdersOption simulates, "refuse" or "silent". Returns "" without this option.
std::string simulatedFault(const World& world) {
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
  char id[2 * kRandomBytes + 1];  // two hexadecimal digits per byte, and the final zero
  randombytes_buf(bytes, sizeof bytes);
  sodium_bin2hex(id, sizeof id, bytes, sizeof bytes);
  return id;
}

// Web page on which clients order an offer. Returns the id of the new order, or "fail". Returns nothing if the client
// must not receive a reply.
std::optional<std::string> createOrder(World& world, const WebPage::Form& form) {
  const std::string fault = simulatedFault(world);
  if (fault == "silent") return std::nullopt;

  const Order order{.role = static_cast<uint32_t>(numberIn(form, "playerId")), .ingots = numberIn(form, "ingots")};
  const bool isValid = world.roles.find(order.role) && findOffer(world, order.ingots);
  if (fault == "refuse" || !isValid) return "fail";

  const std::string id = makeOrderId();
  world.shared<Orders>().open[id] = order;
  return id;
}

// Web page on which the payment service reports that an order is paid. The service can report the same order several
// times, but the player must receive his purchase only once. So the first report removes the order.
std::optional<std::string> confirmPayment(World& world, const WebPage::Form& form) {
  const auto field = form.find("order");
  if (field == form.end()) return "unknown";

  const std::string& orderId = field->second;
  std::map<std::string, Order>& openOrders = world.shared<Orders>().open;
  const auto openOrder = openOrders.find(orderId);
  if (openOrder == openOrders.end()) return "unknown";

  const Order order = openOrder->second;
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
  Price = 2,  // ingots
  Goods = 3   // up to five things
};
}

// Sells the player the package for a VIP level that he has reached. He can buy each package only once, although the
// refusal of a second purchase speaks of today.
void buyVipPackage(Session& session, Reader& request) {
  constexpr size_t kThings = 5;
  const int vipLevel = request.u8();
  const Table& packages = session.world.tables["VipGift"];
  const Row& package = packages[vipLevel];
  const bool isKnown = vipLevel > 0 && packages.has(vipLevel);

  // The mask of bought packages has a bit for each VIP level up to 31. The packages for higher levels can't be sold,
  // because nothing would show that they are bought.
  uint32_t& boughtPackages = session.role->state<Recharges>().vipGifts;
  const uint32_t bit = vipLevel < 32 ? 1u << vipLevel : 0;
  const bool isAvailable = bit != 0 && (boughtPackages & bit) == 0;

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

// Chargegift: the gifts that every recharge brings.
namespace RechargeGiftColumn {
enum : size_t {
  Rewards = 2,  // up to six things
  Limit = 20    // number of times that a player can claim the gift
};
}

// Returns the record of a received thing for the reply of claimRechargeGift(). The record counts the kinds of things
// from 0. Its last field is the uid of a hero's innate skill, and the count of any other thing.
Body rechargeGiftRecord(const Gain& gain) {
  const auto kindFromZero = static_cast<uint8_t>(gain.thing.kind - Thing::Item);
  const uint64_t skillOrCount = gain.thing.kind == Thing::Hero ? gain.innateSkill : gain.thing.count;
  return Body().u8(kindFromZero).u16(gain.thing.id).u64(gain.uid).u64(skillOrCount);
}

// Handles the claim of a gift that every recharge brings. The player can claim it once for each recharge, up to a
// limit.
void claimRechargeGift(Session& session, Reader& request) {
  constexpr size_t kThings = 6;
  const size_t giftIndex = request.u8();
  const Table& gifts = session.world.tables["Chargegift"];
  if (giftIndex >= gifts.size() || giftIndex >= Recharges::kMaxGifts) return session.refuse(Refusal::NotPossible);

  const Row& gift = gifts.at(giftIndex);
  Recharges& recharges = session.role->state<Recharges>();
  const int earnedGifts = std::min(recharges.giftsAllowed[giftIndex], gift.number(RechargeGiftColumn::Limit));
  int& claimedGifts = recharges.giftsTaken[giftIndex];

  Transaction transaction(session);
  transaction.require(claimedGifts < earnedGifts, Refusal::NotPossible).sendStatsLater();
  transaction.addReward(thingsAt(gift, RechargeGiftColumn::Rewards, kThings));
  if (!transaction.commit()) return;

  ++claimedGifts;
  Body reply;
  reply.u8(static_cast<uint8_t>(giftIndex)).u8(static_cast<uint8_t>(transaction.gains().size()));
  for (const Gain& gain : transaction.gains()) {
    reply.raw(rechargeGiftRecord(gain).bytes());
  }
  session.send(12, ClaimRechargeGift, reply);
}

// Handles the claim of the gift for the player's first recharge.
void claimFirstGift(Session& session, Reader&) {
  // Clients show the last row of the table. It has no id, so the things begin in column 0.
  constexpr size_t kFirstThing = 0, kThings = 10;
  const Row& gift = session.world.tables["firstchargegift"].back();
  bool& isClaimed = session.role->state<Recharges>().firstGift;
  const bool hasRecharged = session.role->recharged > 0;

  Transaction transaction(session);
  transaction.require(hasRecharged && !isClaimed, Refusal::NotPossible).sendStatsLater();
  transaction.addReward(thingsAt(gift, kFirstThing, kThings));
  if (!transaction.commit()) return;

  isClaimed = true;
  constexpr size_t kRecordSize = 21;  // the reply has ten records, and unused ones are empty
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
