// The calendar of the month: a reward for every day on which the player signs in.
#include <chrono>
#include <utility>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

struct Signs {
  static constexpr const char* kName = "signs";
  unsigned month = 0;
  int days = 0;        // signed in it
  bool today = false;  // is signed
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Signs, month, days, today)
};

enum Column : size_t { Reward = 1, DoubleVipLevel = 4 };

void sendSigns(Session& session) {
  const Signs& signs = session.role->state<Signs>();
  session.send(2, 63, Body().i32(signs.days).u8(signs.today));
}

void signIn(Session& session, Reader& request) {
  Role& role = *session.role;
  Signs& signs = role.state<Signs>();
  const int day = request.u8();
  const Table& rewards = session.world.tables["SignIn"];
  const Row& row = rewards[day];
  const int doubledFor = row.number(DoubleVipLevel);  // and above
  const uint32_t times = doubledFor > 0 && role.vip >= doubledFor ? 2 : 1;

  Transaction transaction(session);
  transaction.require(!signs.today, Refusal::DoneForToday);
  transaction.require(day == signs.days + 1 && rewards.has(day), Refusal::NotPossible);
  Thing thing = thingAt(row, Reward);
  thing.count *= times;
  transaction.addReward(thing).sendStatsLater();
  if (!transaction.commit()) return;
  signs.days = day;
  signs.today = true;
  session.send(2, 64, rewardRecord(transaction.gains().front()));  // clients put it into the bag
  transaction.sendBalances();
}

void beginDay(World& world, Role& role) {
  Signs& signs = role.state<Signs>();
  signs.today = false;
  const std::chrono::year_month_day date{std::chrono::sys_days(std::chrono::days(world.today()))};
  const auto month = static_cast<unsigned>(date.month());
  if (std::exchange(signs.month, month) != month) signs.days = 0;
}

const AddArea signs({
    .requestHandlers = {{2, 64, signIn}},
    .onLogin = sendSigns,
    .onDayStart = beginDay,
    .sendNewDay = sendSigns,
});

}  // namespace
}  // namespace peer
