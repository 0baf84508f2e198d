// The heraldry exchange: players exchange heraldry, which they get from world bosses, for goods.
//
// Most goods have a limit per day. The others can be had only once.
#include <algorithm>
#include <map>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of main id 20.
enum HeraldryMessage : uint8_t { ExchangeCounts = 1, Exchange = 2 };

// The exchanges that a role has made.
struct Exchanges {
  static constexpr const char* kName = "heraldryExchanges";
  std::map<int, int> taken;  // number of exchanges, by id in HeraldryExchange
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Exchanges, taken)
};

// Sends how often the player has exchanged heraldry for each of the goods.
void sendExchangeCounts(Session& session) {
  constexpr int kGoodsInMessage = 24;
  auto& taken = session.role->state<Exchanges>().taken;
  Body body;
  for (int id = 0; id < kGoodsInMessage; ++id) {
    body.u8(static_cast<uint8_t>(taken[id]));
  }
  session.send(20, ExchangeCounts, body);
}

void exchange(Session& session, Reader& request) {
  constexpr uint8_t kSuccess = 1;
  const uint8_t id = request.u8();
  const uint8_t count = request.u8();
  const Table& allGoods = session.world.tables["HeraldryExchange"];
  const Row& goods = allGoods[id];
  const uint32_t price = static_cast<uint32_t>(goods.number(HeraldryColumn::Price)) * count;
  const uint32_t itemCount = static_cast<uint32_t>(goods.number(HeraldryColumn::Count)) * count;
  const auto itemId = static_cast<uint16_t>(goods.number(HeraldryColumn::Item));

  // Goods without a daily limit can be had only once.
  const int dailyLimit = goods.number(HeraldryColumn::Limit);
  const int limit = dailyLimit > 0 ? dailyLimit : 1;
  int& taken = session.role->state<Exchanges>().taken[id];
  Transaction transaction(session);
  transaction.require(allGoods.has(id) && count > 0, Refusal::NotPossible)
      .require(taken + count <= limit, Refusal::DoneForToday)
      .addCost({.kind = Thing::Heraldry, .count = price})
      .addReward(item(itemId, itemCount));
  if (!transaction.commit()) return;

  taken += count;
  transaction.sendGainedThings();
  session.send(20, Exchange, Body().u8(kSuccess));
}

// Gives a new role enough heraldry for a first exchange.
void onRoleCreated(World&, Role& role) { role.heraldry = 200; }

// Forgets the exchanges of goods with a daily limit.
void onDayStart(World& world, Role& role) {
  const Table& allGoods = world.tables["HeraldryExchange"];
  const auto hasDailyLimit = [&](const auto& exchange) {
    const int id = exchange.first;
    return allGoods[id].number(HeraldryColumn::Limit) > 0;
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
