// What players buy for money: the web server makes out orders, and the publisher tells it which are paid. Also the VIP
// levels that come of it, and their gifts.
#include <sodium.h>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Recharges.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/FirstDays.h"

namespace peer {
namespace {

struct Recharges {
  static constexpr const char* kName = "recharges";
  static constexpr size_t kTiers = 10;
  uint32_t offers = 0;    // bit n: offer n + 1 was bought
  uint32_t vipGifts = 0;  // bit n: that of level n
  bool firstGift = false;
  std::array<int, kTiers> giftsTaken{}, giftsAllowed{};
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Recharges, offers, vipGifts, firstGift, giftsTaken, giftsAllowed)
};

struct Order {
  uint32_t role = 0;
  int ingots = 0;  // which tell the offers apart
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Order, role, ingots)
};
struct Orders {
  static constexpr const char* kName = "orders";
  std::map<std::string, Order> open;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Orders, open)
};

enum Offer { WeekCard = 1, MonthCard = 2, SupremeCard = 10 };
constexpr const char* kOrders = "--orders";

namespace OfferColumn {
enum : size_t { Id = 0, Ingots = 2, Price = 3, Tag = 8 };  // a tag above 1: doubled the first time
}

const Row* offerOf(const World& world, int ingots) {
  for (const Row& offer : world.tables["ShopRecharge"]) {
    if (offer.number(OfferColumn::Ingots) == ingots) return &offer;
  }
  return nullptr;
}

int number(const WebPage::Form& form, const std::string& field) {
  const auto found = form.find(field);
  return found == form.end() ? 0 : std::atoi(found->second.c_str());
}

// --- Orders ---

std::optional<std::string> makeOut(World& world, const WebPage::Form& form) {
  const auto wanted = world.settings.areaOptions.find(kOrders);
  if (wanted != world.settings.areaOptions.end() && wanted->second == "silent") return std::nullopt;
  const Order order{.role = static_cast<uint32_t>(number(form, "playerId")), .ingots = number(form, "ingots")};
  const bool refuses = wanted != world.settings.areaOptions.end() && wanted->second == "refuse";
  if (refuses || !world.roles.find(order.role) || !offerOf(world, order.ingots)) return "fail";

  unsigned char bytes[12];
  char id[2 * sizeof bytes + 1];
  randombytes_buf(bytes, sizeof bytes);  // who guesses it has bought it
  sodium_bin2hex(id, sizeof id, bytes, sizeof bytes);
  world.shared<Orders>().open[id] = order;
  return id;
}

// --- The credit ---

uint8_t firstRecharge(const Role& role) {
  return static_cast<uint8_t>((role.recharged > 0) << 4 | role.state<Recharges>().firstGift);
}

int vipFor(const World& world, uint32_t recharged) {
  int vip = 0;
  for (const Row& level : world.tables["VipInfo"]) {
    if (recharged >= static_cast<uint32_t>(level.number(VipLevelColumn::Recharge))) {
      vip = std::max(vip, level.number(VipLevelColumn::Level));
    }
  }
  return vip;
}

void sendGiftWords(Session& session) {
  constexpr size_t kTrainings = 108, kExplorations = 46, kGifts = 120;
  const std::string record = roleRecord(session.world, *session.role).bytes();
  Body body;
  body.raw(record.substr(kTrainings, 2)).raw(record.substr(kExplorations, 4));
  session.send(12, 7, body.raw(record.substr(kGifts, 2 * Recharges::kTiers)));
}

void credit(World& world, Role& role, const Row& offer, const std::string& order) {
  if (!world.sessionOf(role.id)) startNewDayIfDue(world, role);  // the payment is one of today
  Recharges& recharges = role.state<Recharges>();
  Cards& cards = role.state<Cards>();
  const int id = offer.number(OfferColumn::Id);
  const uint32_t bit = 1u << (id - 1);
  const bool isCard = id == MonthCard || id == WeekCard || id == SupremeCard;
  const bool isDoubled = !isCard && offer.number(OfferColumn::Tag) > 1 && !(recharges.offers & bit);
  uint32_t& tripled = role.state<Ledger>().tripled;
  const bool isTripled = !isCard && isTripleRechargeRunning(world) && !(tripled & bit);
  if (isTripled) tripled |= bit;
  const auto sold = static_cast<uint32_t>(offer.number(OfferColumn::Ingots));
  give(world, role, ingots(sold * (isTripled ? 3 : isDoubled ? 2 : 1)));
  const auto price = static_cast<uint32_t>(offer.number(OfferColumn::Price));
  role.recharged += price;
  role.vip = static_cast<uint8_t>(std::max<int>(role.vip, vipFor(world, role.recharged)));
  beginVipDays(world, role);
  role.state<Ledger>().recharge(static_cast<uint32_t>(offer.number(OfferColumn::Ingots)), price);
  recharges.offers |= bit;
  ++recharges.giftsAllowed[0];
  if (id == MonthCard) cards.month.days += 30;
  if (id == WeekCard) cards.week.days += 7;
  if (id == SupremeCard) cards.supreme = true;

  Session* session = world.sessionOf(role.id);
  if (!session) return;
  sendTripleRecharge(*session);
  session->send(12, 8, Body().u8(firstRecharge(role)).u32(recharges.offers));
  sendMoney(*session, order);
  sendLevel(*session);
  sendDayBonuses(*session);  // which the VIP level lets through
  sendCards(*session);
  sendGiftWords(*session);
}

// The publisher may tell of a payment more than once.
std::optional<std::string> paid(World& world, const WebPage::Form& form) {
  auto& open = world.shared<Orders>().open;
  const auto id = form.find("order");
  const auto order = id == form.end() ? open.end() : open.find(id->second);
  if (order == open.end()) return "unknown";
  Role* role = world.roles.find(order->second.role);
  const Row* offer = offerOf(world, order->second.ingots);
  const std::string name = order->first;
  open.erase(order);
  if (role && offer) credit(world, *role, *offer, name);
  return "ok";
}

// --- Gifts ---

namespace VipGiftColumn {
enum : size_t { Level = 0, Price = 2, Rewards = 3 };
}
namespace RechargeGiftColumn {
enum : size_t { Rewards = 2, Times = 20 };
}
namespace FirstGiftColumn {
enum : size_t { Rewards = 0 };
}

void buyVipGift(Session& session, Reader& request) {
  Role& role = *session.role;
  Recharges& recharges = role.state<Recharges>();
  const int level = request.u8();
  const Row& gift = session.world.tables["VipGift"][level];
  Transaction transaction(session);
  transaction.require(level > 0 && gift.number(VipGiftColumn::Level) == level, Refusal::NotPossible)
      .require(role.vip >= level, Refusal::VipTooLow);
  transaction.require(level < 32 && !(recharges.vipGifts >> level & 1), Refusal::DoneForToday);
  transaction.addCost(ingots(static_cast<uint32_t>(gift.number(VipGiftColumn::Price))));
  transaction.addReward(thingsAt(gift, VipGiftColumn::Rewards, 5));
  if (!transaction.commit()) return;
  recharges.vipGifts |= 1u << level;
  Body reply;
  reply.u8(static_cast<uint8_t>(level)).u8(static_cast<uint8_t>(transaction.gains().size()));
  for (const Gain& gain : transaction.gains()) {
    reply.raw(rewardWithStats(gain).bytes());
  }
  session.send(2, 44, reply);
  transaction.sendBalances();
}

void takeRechargeGift(Session& session, Reader& request) {
  Recharges& recharges = session.role->state<Recharges>();
  const size_t tier = request.u8();
  const Table& gifts = session.world.tables["Chargegift"];
  if (tier >= gifts.size() || tier >= Recharges::kTiers) return session.refuse(Refusal::NotPossible);
  const Row& gift = gifts.at(tier);
  int& taken = recharges.giftsTaken[tier];
  Transaction transaction(session);
  transaction
      .require(taken < std::min(recharges.giftsAllowed[tier], gift.number(RechargeGiftColumn::Times)),
               Refusal::NotPossible)
      .sendStatsLater();
  transaction.addReward(thingsAt(gift, RechargeGiftColumn::Rewards, 6));
  if (!transaction.commit()) return;
  ++taken;
  Body reply;
  reply.u8(static_cast<uint8_t>(tier)).u8(static_cast<uint8_t>(transaction.gains().size()));
  for (const Gain& gain : transaction.gains()) {
    reply.u8(gain.thing.kind - Thing::Item).u16(gain.thing.id).u64(gain.uid);
    reply.u64(gain.thing.kind == Thing::Hero ? gain.innateSkill : gain.thing.count);
  }
  session.send(12, 5, reply);
}

void takeFirstGift(Session& session, Reader&) {
  constexpr size_t kPlaces = 10, kRecord = 21;
  Role& role = *session.role;
  bool& taken = role.state<Recharges>().firstGift;
  const Row& gift = session.world.tables["firstchargegift"].back();
  Transaction transaction(session);
  transaction.require(role.recharged > 0 && !taken, Refusal::NotPossible).sendStatsLater();
  transaction.addReward(thingsAt(gift, FirstGiftColumn::Rewards, kPlaces));
  if (!transaction.commit()) return;
  taken = true;
  Body reply;
  for (const Gain& gain : transaction.gains()) {
    reply.u8(gain.thing.kind)
        .u16(gain.thing.id)
        .u64(gain.uid)
        .u16(static_cast<uint16_t>(gain.thing.count))
        .u64(gain.innateSkill);
  }
  session.send(12, 9, reply.padTo(kPlaces * kRecord));
}

void describe(const World&, const Role& role, Record& record) {
  const Recharges& recharges = role.state<Recharges>();
  for (size_t tier = 0; tier < Recharges::kTiers; ++tier) {
    record.set<uint8_t>(120 + 2 * tier, static_cast<uint8_t>(recharges.giftsTaken[tier]));
    record.set<uint8_t>(121 + 2 * tier, static_cast<uint8_t>(recharges.giftsAllowed[tier]));
  }
  record.set<uint8_t>(219, firstRecharge(role));
  record.set<uint32_t>(481, recharges.offers).set<uint32_t>(560, recharges.vipGifts);
}

const AddArea recharge({
    .requestHandlers = {{2, 44, buyVipGift}, {12, 5, takeRechargeGift}, {12, 9, takeFirstGift}},
    .pages = {{"/order", makeOut}, {"/paid", paid}},
    .fillPlayerRecord = describe,
    .onLogin = sendTripleRecharge,
    .sendNewDay = sendGiftWords,  // what a VIP level allows each day begins anew
    .options = {{kOrders, "what the web server does with orders of recharges: refuse, or silent"}},
});

}  // namespace
}  // namespace peer
