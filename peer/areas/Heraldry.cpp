// The heraldry exchange. Heraldry is a currency, which players get from world bosses and exchange for items.
//
// Most offers have a limit per day. The player can accept each of the others only once.
#include <algorithm>
#include <map>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"

namespace peer {
namespace {

// Sub ids of main id 20.
enum HeraldryMessage : uint8_t { ExchangeCounts = 1, Exchange = 2 };

// How often a role has accepted each offer: today if the offer has a daily limit, and ever if it has none.
struct Exchanges {
  static constexpr const char* kName = "heraldryExchanges";
  std::map<int, int> taken;  // number of exchanges, by offer id
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Exchanges, taken)
};

// Sends how often the player has accepted each offer.
void sendExchangeCounts(Session& session) {
  constexpr int kOffersInMessage = 24;  // the table has fewer
  auto& taken = session.role->state<Exchanges>().taken;
  Body body;
  for (int id = 0; id < kOffersInMessage; ++id) {
    body.u8(static_cast<uint8_t>(taken[id]));
  }
  session.send(20, ExchangeCounts, body);
}

// Gives the player the items of an offer for heraldry, once or several times.
void exchange(Session& session, Reader& request) {
  constexpr uint8_t kSuccess = 1;
  const uint8_t id = request.u8();
  const uint8_t newExchanges = request.u8();
  const Table& offers = session.world.tables["HeraldryExchange"];
  const Row& offer = offers[id];
  const uint32_t price = amountAt(offer, HeraldryColumn::Price) * newExchanges;
  const uint32_t itemCount = amountAt(offer, HeraldryColumn::Count) * newExchanges;

  // The player can accept an offer without a daily limit only once.
  const int dailyLimit = offer.number(HeraldryColumn::Limit);
  const int limit = dailyLimit > 0 ? dailyLimit : 1;
  int& exchangesSoFar = session.role->state<Exchanges>().taken[id];
  Transaction transaction(session);
  transaction.require(offers.has(id) && newExchanges > 0, Refusal::NotPossible)
      .require(exchangesSoFar + newExchanges <= limit, Refusal::DoneForToday)
      .addCost({.kind = Thing::Heraldry, .count = price})
      .addReward(item(idAt(offer, HeraldryColumn::Item), itemCount));
  if (!transaction.commit()) return;

  exchangesSoFar += newExchanges;
  transaction.sendGainedThings();
  session.send(20, Exchange, Body().u8(kSuccess));
}

// Gives a new role enough heraldry for a first exchange.
void onRoleCreated(World&, Role& role) { role.heraldry = 200; }

// Forgets the exchanges of offers with a daily limit, so that the player can accept them again.
void onDayStart(World& world, Role& role) {
  const Table& offers = world.tables["HeraldryExchange"];
  const auto hasDailyLimit = [&](const auto& exchange) {
    const int id = exchange.first;
    return offers[id].number(HeraldryColumn::Limit) > 0;
  };
  std::erase_if(role.state<Exchanges>().taken, hasDailyLimit);
}

const AddArea heraldry({
    .requestHandlers = {{20, Exchange, exchange}},
    .onRoleCreated = onRoleCreated,
    .onLogin = sendExchangeCounts,
    .onDayStart = onDayStart,
    .sendNewDay = sendExchangeCounts,
});

}  // namespace
}  // namespace peer
