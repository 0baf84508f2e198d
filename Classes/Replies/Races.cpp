#include <algorithm>
#include <cstddef>
#include <string>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Replies/Messages.h"

// The events of a server's first days: main id 15. Two of them are *races*, in which only the first players who reach a
// goal (a level or a combat power) get its reward.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// A goal of a race, as messages contain it.
struct RaceGoal {
  static constexpr size_t kNameSize = 24;
  static constexpr size_t kSize = sizeof(int32_t) + kNameSize;  // bytes in a message

  int32_t rewardsLeft;
  std::string firstPlayer;  // the first player who has reached the goal
};

RaceGoal readGoal(Net::Reader& in) {
  RaceGoal goal;
  goal.rewardsLeft = in.I32();
  goal.firstPlayer = in.Text(RaceGoal::kNameSize);
  return goal;
}

// Replaces a stored goal. Does nothing if the event or the goal doesn't exist.
void setGoal(int32_t eventId, int32_t index, const RaceGoal& goal) {
  if (!g_player.GetServerRace(eventId)) return;
  const int32_t row = eventId - 1;
  g_player.SetKfHuodongLeftNum(row, index, goal.rewardsLeft);
  g_player.SetKfHuodongFirstName(row, index, goal.firstPlayer);
}

// Reads the state of one event, and replaces all its goals.
void readEvent(Net::Reader& in) {
  const int32_t isRunning = in.I32();
  const int32_t eventId = in.I32();
  const int32_t goals = in.I32();

  Data::ServerRace* event = g_player.GetServerRace(eventId);
  if (!event) {
    in.Skip(RaceGoal::kSize * static_cast<size_t>(std::max(goals, 0)));
    return;
  }

  event->running = isRunning;
  event->placesLeft.clear();
  event->firstPlayers.clear();
  for (int32_t i = 0; i < goals && in.Left() >= RaceGoal::kSize; ++i) {
    const RaceGoal goal = readGoal(in);
    g_player.AddKfHuodongLeftNum(eventId - 1, goal.rewardsLeft);
    g_player.AddKfHuodongFirstName(eventId - 1, goal.firstPlayer);
  }
}

// Handles the state of all events. The server sends it with each login, also after a lost connection.
void Recv_NET_GS_OPER_Send(Net::Reader& in) {
  constexpr int kEvents = 10;
  for (int eventId = 0; eventId < kEvents; ++eventId) {
    const uint32_t claimedRewards = in.U32();
    const int32_t secondsLeft = in.I32();
    if (Data::ServerRace* event = g_player.GetServerRace(eventId)) {
      event->claimed = claimedRewards;
      event->timeLeft = secondsLeft;
    }
  }
  g_player.LoadKfHuodongRewardState();

  const int16_t events = in.I16();
  for (int i = 0; i < events && in.Left() > 0; ++i) {
    readEvent(in);
  }
}

// Handles the reply to the claim of a reward. It also contains the new state of the race.
void Recv_NET_GS_OPER_Award(Net::Reader& in) {
  constexpr uint32_t kClaimed = 425, kNotClaimed = 426;
  const int32_t isRunning = in.I32();
  const int32_t eventId = in.I32();
  const int32_t goals = in.I32();

  Data::ServerRace* event = g_player.GetServerRace(eventId);
  if (event) event->running = isRunning;
  for (int32_t i = 0; i < goals && in.Left() >= RaceGoal::kSize; ++i) {
    setGoal(eventId, i, readGoal(in));
  }

  const bool isClaimed = in.I32() != 0;
  const int32_t claimedGoal = in.I32();
  showTip(isClaimed ? kClaimed : kNotClaimed);
  if (!isClaimed || !event || claimedGoal < 0) return;

  constexpr int32_t kGoalsInMask = 32;
  if (claimedGoal < kGoalsInMask) event->claimed |= 1u << claimedGoal;
  g_player.SetKfHuodongRewardState(eventId - 1, claimedGoal, 1);
}

// Handles the beginning or end of an event.
void Recv_NET_GS_OPER_Status(Net::Reader& in) {
  const int32_t eventId = in.I32();
  const int32_t isRunning = in.I32();
  if (Data::ServerRace* event = g_player.GetServerRace(eventId)) event->running = isRunning;
}

// Handles a change of one goal, because a player has reached it or claimed its reward.
void Recv_NET_GS_OPER_Fresh_AwardTimes(Net::Reader& in) {
  const int32_t eventId = in.I32();
  const int32_t index = in.I32();
  setGoal(eventId, index, readGoal(in));
}

}  // namespace

void initialize_NMT_GS_Oper(MessageTable& table) {
  table.Register(1, Recv_NET_GS_OPER_Send);
  table.Register(2, Recv_NET_GS_OPER_Award);
  table.Register(3, Recv_NET_GS_OPER_Status);
  table.Register(4, Recv_NET_GS_OPER_Fresh_AwardTimes);
}

}  // namespace Halvorn::GameNet
