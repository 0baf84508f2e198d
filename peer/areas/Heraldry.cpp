// Heraldry, which the world boss gives, is exchanged for goods.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

struct Exchanges {
  static constexpr const char* kName = "heraldryExchanges";
  std::map<int, int> taken;  // by id of the goods
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Exchanges, taken)
};

void sendTaken(Session& session) {
  constexpr int kGoods = 24;
  auto& taken = session.role->state<Exchanges>().taken;
  Body body;
  for (int id = 0; id < kGoods; ++id) {
    body.u8(static_cast<uint8_t>(taken[id]));
  }
  session.send(20, 1, body);
}

void exchange(Session& session, Reader& request) {
  const uint8_t id = request.u8(), count = request.u8();
  const Table& table = session.world.tables["HeraldryExchange"];
  const Row& goods = table[id];
  int& taken = session.role->state<Exchanges>().taken[id];
  const uint32_t price = static_cast<uint32_t>(goods.number(HeraldryColumn::Price)) * count;
  Transaction transaction(session);
  transaction.require(table.has(id) && count > 0, Refusal::NotPossible);
  transaction.require(taken + count <= std::max(goods.number(HeraldryColumn::Limit), 1), Refusal::DoneForToday);
  transaction.addCost({Thing::Heraldry, 0, price});
  transaction.addReward(item(static_cast<uint16_t>(goods.number(HeraldryColumn::Item)),
                             static_cast<uint32_t>(goods.number(HeraldryColumn::Count)) * count));
  if (!transaction.commit()) return;
  taken += count;
  transaction.sendGainedThings();
  session.send(20, 2, Body().u8(1));
}

// What can be had once stays taken.
void renew(World& world, Role& role) {
  std::erase_if(role.state<Exchanges>().taken, [&](const auto& entry) {
    return world.tables["HeraldryExchange"][entry.first].number(HeraldryColumn::Limit) > 0;
  });
}

const AddArea heraldry({
    .requestHandlers = {{20, 2, exchange}},
    .onRoleCreated = [](World&, Role& role) { role.heraldry = 200; },
    .onLogin = sendTaken,
    .onDayStart = renew,
    .sendNewDay = sendTaken,
});

}  // namespace
}  // namespace peer
