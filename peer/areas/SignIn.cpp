// The sign-in calendar. The player can sign in once a day, and gets a reward for it. The reward depends on the number
// of his sign-ins in this month. Players from a certain VIP level on get twice the reward on some days.
#include <chrono>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Sub ids of main id 2. The reply to SignIn has the same sub id.
enum SignInMessage : uint8_t { SignInState = 63, SignIn = 64 };

// A role's sign-ins.
struct Signs {
  static constexpr const char* kName = "signs";
  unsigned month = 0;  // month of `days`, 1 to 12
  int days = 0;        // number of sign-ins this month
  bool today = false;  // the player has signed in today
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Signs, month, days, today)
};

// SignIn: a reward for each sign-in of a month. The id of a row is the number of the sign-in.
namespace SignInColumn {
enum : size_t {
  Reward = 1,
  VipLevelForDouble = 4  // 0 if the reward is never doubled
};
}

void sendSignInState(Session& session) {
  const Signs& signs = session.role->state<Signs>();
  session.send(2, SignInState, Body().i32(signs.days).u8(signs.today));
}

// Returns the player's reward in a row of the table SignIn.
Thing signInReward(const Row& row, const Role& role) {
  const int vipLevelForDouble = row.number(SignInColumn::VipLevelForDouble);
  const bool isDoubled = vipLevelForDouble > 0 && role.vip >= vipLevelForDouble;
  Thing thing = thingAt(row, SignInColumn::Reward);
  if (isDoubled) thing.count *= 2;
  return thing;
}

void signIn(Session& session, Reader& request) {
  Signs& signs = session.role->state<Signs>();
  const int signInNumber = request.u8();  // 1 for the month's first sign-in
  const Table& rewards = session.world.tables["SignIn"];
  const bool isNext = signInNumber == signs.days + 1;

  Transaction transaction(session);
  transaction.require(!signs.today, Refusal::DoneForToday);
  transaction.require(isNext && rewards.has(signInNumber), Refusal::NotPossible);
  transaction.addReward(signInReward(rewards[signInNumber], *session.role)).sendStatsLater();
  if (!transaction.commit()) return;

  signs.days = signInNumber;
  signs.today = true;
  session.send(2, SignIn, rewardRecord(transaction.gains().front()));  // the client adds the reward to the bag
  transaction.sendBalances();
}

// Returns the number of the current month, 1 to 12.
unsigned currentMonth(const World& world) {
  const std::chrono::sys_days today{std::chrono::days(world.today())};
  return static_cast<unsigned>(std::chrono::year_month_day(today).month());
}

// Lets the player sign in again. In a new month, the calendar begins anew.
void startDay(World& world, Role& role) {
  Signs& signs = role.state<Signs>();
  signs.today = false;

  const unsigned month = currentMonth(world);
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
