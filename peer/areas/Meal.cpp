// The free meal at noon and in the evening.
#include <utility>

#include "peer/Area.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

struct Meal {
  static constexpr const char* kName = "meal";
  int eaten = 0;  // today's last one: 1 at noon, 2 in the evening
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Meal, eaten)
};

// 0 when none is served.
int servedNow(const World& world) {
  const auto hour = world.localNow() / (3600 * 1000) % 24;
  return hour == 12 || hour == 13 ? 1 : hour == 18 || hour == 19 ? 2 : 0;
}

bool canEat(const Session& session) {
  const int meal = servedNow(session.world);
  return meal != 0 && session.role->state<Meal>().eaten != meal;
}

void sendMeal(Session& session) { session.send(2, 33, Body().u32(canEat(session))); }

// What all share.
struct Kitchen {
  static constexpr const char* kName = "kitchen";
  int serves = 0;  // the meal that everybody has been told of
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Kitchen, serves)
};

// Who waits at the table is let in, and whoever comes late no longer.
void open(World& world) {
  const int now = servedNow(world);
  if (std::exchange(world.shared<Kitchen>().serves, now) == now) return;
  for (const auto& [id, session] : world.activeSessions) {
    sendMeal(*session);
  }
}

void eat(Session& session, Reader&) {
  constexpr uint16_t kWine = 500;
  Transaction transaction(session);
  transaction.require(canEat(session), Refusal::NoMealNow).addReward(item(kWine, 3));
  if (!transaction.commit()) return;
  session.role->state<Meal>().eaten = servedNow(session.world);
  transaction.sendGainedThings();
  session.send(2, 32, Body().u32(1));
}

const AddArea meal({
    .requestHandlers = {{2, 32, eat}, {2, 33, [](Session& session, Reader&) { sendMeal(session); }}},
    .onLogin = sendMeal,
    .onDayStart = [](World&, Role& role) { role.state<Meal>().eaten = 0; },
    .everySecond = open,
});

}  // namespace
}  // namespace peer
