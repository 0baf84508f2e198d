#include <algorithm>
#include <cstddef>
#include <string>

#include "Classes/Base/ScreenTools.h"
#include "Classes/GameLogic/Player.h"
#include "Classes/Replies/Messages.h"

// Messages about the events of a server's first days: main id 15. Two of the events are *races*, in which only the
// first players who reach a goal (a level or a combat power) get its reward. The others double the experience or the
// silver, and have no goals.
namespace Halvorn::GameNet {

using Data::g_player;

namespace {

// Returns the row of an event, which some functions of CPlayer expect in place of the id. Ids begin at 1, rows at 0.
constexpr int32_t rowOf(int32_t eventId) { return eventId - 1; }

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

// Stores the new state of a goal. Does nothing if the event or the goal doesn't exist.
void setGoal(int32_t eventId, int32_t goalIndex, const RaceGoal& goal) {
  const bool exists = g_player.FindServerEvent(eventId) != nullptr;
  if (!exists) return;
  g_player.SetKfHuodongLeftNum(rowOf(eventId), goalIndex, goal.rewardsLeft);
  g_player.SetKfHuodongFirstName(rowOf(eventId), goalIndex, goal.firstPlayer);
}

// Reads the state of one event, and replaces the list of its goals.
void readEvent(Net::Reader& in) {
  const int32_t running = in.I32();
  const int32_t eventId = in.I32();
  const int32_t goalCount = in.I32();

  Data::ServerEvent* event = g_player.FindServerEvent(eventId);
  if (!event) {
    in.Skip(RaceGoal::kSize * static_cast<size_t>(std::max(goalCount, 0)));
    return;
  }

  event->running = running;
  event->placesLeft.clear();
  event->firstPlayers.clear();
  for (int32_t i = 0; i < goalCount && in.BytesLeft() >= RaceGoal::kSize; ++i) {
    const RaceGoal goal = readGoal(in);
    g_player.AddKfHuodongLeftNum(rowOf(eventId), goal.rewardsLeft);
    g_player.AddKfHuodongFirstName(rowOf(eventId), goal.firstPlayer);
  }
}

// Handles the state of all events. The server sends it with each login, and also when the client logs in again after a
// lost connection.
void Recv_NET_GS_OPER_Send(Net::Reader& in) {
  // The message begins with an entry for each id from 0 to 9, although there is no event with the id 0.
  constexpr int kIds = 10;
  for (int eventId = 0; eventId < kIds; ++eventId) {
    const uint32_t claimedRewards = in.U32();  // a mask
    const int32_t secondsLeft = in.I32();
    if (Data::ServerEvent* event = g_player.FindServerEvent(eventId)) {
      event->claimed = claimedRewards;
      event->timeLeft = secondsLeft;
    }
  }
  g_player.LoadKfHuodongRewardState();  // decodes the masks

  const int16_t eventCount = in.I16();
  for (int i = 0; i < eventCount && in.BytesLeft() > 0; ++i) {
    readEvent(in);
  }
}

// Stores that the player has claimed the reward for a goal. The event has a mask of its claimed rewards, and also a
// list with a state for each reward.
void storeClaim(Data::ServerEvent& event, int32_t eventId, int32_t goalIndex) {
  constexpr int32_t kGoalsInMask = 32, kClaimedState = 1;
  if (goalIndex < kGoalsInMask) event.claimed |= 1u << goalIndex;
  g_player.SetKfHuodongRewardState(rowOf(eventId), goalIndex, kClaimedState);
}

// Handles the reply after the player has tried to claim a reward. The reply also contains the new state of the race.
void Recv_NET_GS_OPER_Award(Net::Reader& in) {
  constexpr uint32_t kClaimedText = 425, kNotClaimedText = 426;
  const int32_t running = in.I32();
  const int32_t eventId = in.I32();
  const int32_t goalCount = in.I32();

  Data::ServerEvent* event = g_player.FindServerEvent(eventId);
  if (event) event->running = running;
  for (int32_t i = 0; i < goalCount && in.BytesLeft() >= RaceGoal::kSize; ++i) {
    setGoal(eventId, i, readGoal(in));
  }

  const bool isClaimed = in.I32() != 0;
  const int32_t claimedGoal = in.I32();
  showTip(isClaimed ? kClaimedText : kNotClaimedText);
  if (isClaimed && event && claimedGoal >= 0) storeClaim(*event, eventId, claimedGoal);
}

// Handles the beginning or end of an event.
void Recv_NET_GS_OPER_Status(Net::Reader& in) {
  const int32_t eventId = in.I32();
  const int32_t running = in.I32();
  if (Data::ServerEvent* event = g_player.FindServerEvent(eventId)) event->running = running;
}

// Handles a change of one goal, because a player has reached it or claimed its reward.
void Recv_NET_GS_OPER_Fresh_AwardTimes(Net::Reader& in) {
  const int32_t eventId = in.I32();
  const int32_t goalIndex = in.I32();
  setGoal(eventId, goalIndex, readGoal(in));
}

}  // namespace

void initialize_NMT_GS_Oper(MessageTable& table) {
  table.Register(1, Recv_NET_GS_OPER_Send);
  table.Register(2, Recv_NET_GS_OPER_Award);
  table.Register(3, Recv_NET_GS_OPER_Status);
  table.Register(4, Recv_NET_GS_OPER_Fresh_AwardTimes);
}

}  // namespace Halvorn::GameNet
