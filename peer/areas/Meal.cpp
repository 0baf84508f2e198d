// The free meal. It is served twice a day, from 12 to 14 o'clock and from 18 to 20 o'clock. Each time, every player can
// collect three bottles of wine.
#include "peer/Area.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of main id 2, of the requests and of their replies. The server also sends MealStatus without a request.
enum MealRequest : uint8_t { EatMeal = 32, MealStatus = 33 };

enum MealOfDay : int { NoMeal = 0, Lunch = 1, Dinner = 2 };

// A role's meals.
struct Meal {
  static constexpr const char* kName = "meal";
  int eaten = NoMeal;  // last eaten meal of today
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Meal, eaten)
};

// The meal that was served when sendMealChange() last looked. All roles share this state.
struct Kitchen {
  static constexpr const char* kName = "kitchen";
  int serves = NoMeal;  // a MealOfDay
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Kitchen, serves)
};

// Returns the meal that is served at this time of the day.
MealOfDay currentMeal(const World& world) {
  constexpr int64_t kMillisecondsPerHour = 3600 * 1000;
  const int64_t hour = world.localNow() / kMillisecondsPerHour % 24;
  if (hour == 12 || hour == 13) return Lunch;
  if (hour == 18 || hour == 19) return Dinner;
  return NoMeal;
}

bool canEat(const Session& session) {
  const MealOfDay meal = currentMeal(session.world);
  return meal != NoMeal && session.role->state<Meal>().eaten != meal;
}

// Sends whether the player can eat now.
void sendMealStatus(Session& session) { session.send(2, MealStatus, Body().u32(canEat(session))); }

void eatMeal(Session& session, Reader&) {
  constexpr uint16_t kWine = 500;  // item id
  constexpr uint32_t kBottles = 3;
  constexpr uint32_t kIsEaten = 1;
  Transaction transaction(session);
  transaction.require(canEat(session), Refusal::NoMealNow).addReward(item(kWine, kBottles));
  if (!transaction.commit()) return;

  session.role->state<Meal>().eaten = currentMeal(session.world);
  transaction.sendGainedThings();
  session.send(2, EatMeal, Body().u32(kIsEaten));
}

// When a meal begins or ends, sends all players whether they can eat now.
void sendMealChange(World& world) {
  const MealOfDay meal = currentMeal(world);
  int& previousMeal = world.shared<Kitchen>().serves;
  if (previousMeal == meal) return;

  previousMeal = meal;
  for (const auto& [roleId, session] : world.activeSessions) {
    sendMealStatus(*session);
  }
}

void startDay(World&, Role& role) { role.state<Meal>().eaten = NoMeal; }

const AddArea meal({
    .requestHandlers = {{2, EatMeal, eatMeal},
                        {2, MealStatus, [](Session& session, Reader&) { sendMealStatus(session); }}},
    .onLogin = sendMealStatus,
    .onDayStart = startDay,
    .everySecond = sendMealChange,
});

}  // namespace
}  // namespace peer
