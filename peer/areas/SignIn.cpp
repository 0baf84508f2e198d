// The calendar of the month. The player can sign in once a day, and gets a reward for it. The rewards depend on the
// number of his sign-ins in this month. From certain VIP levels on, some of them are doubled.
#include <chrono>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of the messages. The request and the reply for a sign-in have the same one.
enum SignInMessage : uint8_t { SignInState = 63, SignIn = 64 };

// A role's sign-ins.
struct Signs {
  static constexpr const char* kName = "signs";
  unsigned month = 0;  // current month, 1 to 12
  int days = 0;        // number of sign-ins in this month
  bool today = false;  // whether the player has signed in today
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Signs, month, days, today)
};

// SignIn: the rewards of a month, by number of the sign-in.
namespace SignInColumn {
enum : size_t {
  Reward = 1,
  DoubleVipLevel = 4  // VIP level from which the reward is doubled, or 0
};
}

void sendSignInState(Session& session) {
  const Signs& signs = session.role->state<Signs>();
  session.send(2, SignInState, Body().i32(signs.days).u8(signs.today));
}

void signIn(Session& session, Reader& request) {
  Signs& signs = session.role->state<Signs>();
  const int number = request.u8();
  const Table& rewards = session.world.tables["SignIn"];
  const Row& row = rewards[number];
  const bool isNext = number == signs.days + 1;

  Thing thing = thingAt(row, SignInColumn::Reward);
  const int doubleVipLevel = row.number(SignInColumn::DoubleVipLevel);
  const bool isDoubled = doubleVipLevel > 0 && session.role->vip >= doubleVipLevel;
  if (isDoubled) thing.count *= 2;

  Transaction transaction(session);
  transaction.require(!signs.today, Refusal::DoneForToday);
  transaction.require(isNext && rewards.has(number), Refusal::NotPossible);
  transaction.addReward(thing).withoutStats();
  if (!transaction.commit()) return;

  signs.days = number;
  signs.today = true;
  session.send(2, SignIn, reward(transaction.gains().front()));  // the client adds this object to the bag
  transaction.sendBalances();
}

void startDay(World& world, Role& role) {
  Signs& signs = role.state<Signs>();
  signs.today = false;

  const std::chrono::sys_days today{std::chrono::days(world.today())};
  const auto month = static_cast<unsigned>(std::chrono::year_month_day(today).month());
  if (signs.month == month) return;
  signs.month = month;
  signs.days = 0;
}

const AddArea signs({
    .requestHandlers = {{2, SignIn, signIn}},
    .onLogin = sendSignInState,
    .onDayStart = startDay,
    .sendNewDay = sendSignInState,
});

}  // namespace
}  // namespace peer
