// The races of a new server, in its first week: one for the level, and one for the combat power.
//
// - Each race has several goals, which are levels or combat powers. A player can claim a reward for each goal that he
//   has reached. The rewards for some goals are limited to the first players who claim them.
// - Clients show the name of the first player who has reached a goal.
// - At the end of the week, players receive by mail the rewards that they haven't claimed.
#include <algorithm>
#include <array>
#include <iterator>
#include <map>
#include <optional>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

// Sub ids of main id 15. A reply has the same sub id as its request.
enum RaceMessage : uint8_t { AllRaces = 1, ClaimReward = 2, RaceState = 3, GoalUpdate = 4 };

// The races, by their ids in messages and saved files.
enum Race : int { Level = 1, Power = 2 };
constexpr std::array kRaces{Level, Power};

bool isRace(int id) { return id == Level || id == Power; }

// State of a goal, which all players share.
struct Goal {
  int claimed = 0;    // number of claimed rewards
  std::string first;  // name of the first player who has reached the goal, or ""
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Goal, claimed, first)
};

// State of the races, which all players share.
struct Races {
  static constexpr const char* kName = "races";
  int64_t ends = 0;                        // milliseconds since 1970, or 0 before the first login
  bool isOver = false;                     // the last rewards are mailed
  std::map<int, std::vector<Goal>> goals;  // keys are Race values
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Races, ends, isOver, goals)
};

// The rewards that a role has received.
struct RaceRewards {
  static constexpr const char* kName = "raceRewards";
  // For each Race, a mask of the goals whose rewards the role has received. Bit n stands for the goal with index n.
  std::map<int, uint32_t> claimed;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(RaceRewards, claimed)
};

// --- Goals ---

// Columns of RankLevel and RankZhanli, the tables of the two races. Each row is a goal. Its id is the goal's index in
// Races::goals.
namespace GoalColumn {
enum : size_t {
  Required = 1,       // level or combat power that the player must reach
  RewardedRoles = 2,  // number of players who can receive the reward, or kUnlimited
  Rewards = 3         // up to four things
};
}
constexpr int kUnlimited = -1;

const Table& goalTable(const World& world, Race race) {
  return world.tables[race == Level ? "RankLevel" : "RankZhanli"];
}

const Row& goalRow(const World& world, Race race, size_t goalIndex) {
  return goalTable(world, race)[static_cast<int>(goalIndex)];
}

// Returns how far a role is in a race: its level or its combat power.
int progress(const World& world, const Role& role, Race race) {
  return race == Level ? role.level : combatPower(world, role);
}

// Returns the state of a goal at the beginning of a race. If a bot is strong enough for the goal, the bot counts as the
// first player who has reached it. Only one bot is considered for each goal: the strongest one, which has the id 1, for
// the first goal, bot 2 for the second goal, and so on.
Goal newGoal(const World& world, Race race, size_t goalIndex) {
  const auto botId = static_cast<uint32_t>(goalIndex + 1);
  const Role& bot = *world.player(botId);
  const bool hasBotReachedGoal =
      progress(world, bot, race) >= goalRow(world, race, goalIndex).number(GoalColumn::Required);
  return {.first = hasBotReachedGoal ? bot.name : ""};
}

// Returns the states of a race's goals. The first call in a new world creates them.
std::vector<Goal>& goalsOf(World& world, Race race) {
  std::vector<Goal>& goals = world.shared<Races>().goals[race];
  while (goals.size() < goalTable(world, race).size()) {
    goals.push_back(newGoal(world, race, goals.size()));
  }
  return goals;
}

// Returns how many players can still receive the reward for a goal, or kUnlimited.
int rewardsLeft(World& world, Race race, size_t goalIndex) {
  const int limit = goalRow(world, race, goalIndex).number(GoalColumn::RewardedRoles);
  if (limit == kUnlimited) return kUnlimited;
  return std::max(0, limit - goalsOf(world, race)[goalIndex].claimed);
}

bool isRewardLeft(World& world, Race race, size_t goalIndex) {
  return rewardsLeft(world, race, goalIndex) != 0;  // also true for kUnlimited
}

// Returns whether a role has received the reward for a goal. `claimedMask` is the role's mask for the race.
bool isClaimed(uint32_t claimedMask, size_t goalIndex) { return (claimedMask & (1u << goalIndex)) != 0; }

// Stores that a role receives the reward for a goal, and counts this reward for rewardsLeft(). `claimedMask` is the
// role's mask for the race.
void storeClaim(World& world, Race race, size_t goalIndex, uint32_t& claimedMask) {
  claimedMask |= 1u << goalIndex;
  ++goalsOf(world, race)[goalIndex].claimed;
}

std::vector<Thing> rewardsFor(const Row& goal) {
  constexpr size_t kThings = 4;
  return thingsAt(goal, GoalColumn::Rewards, kThings);
}

// Returns the seconds until the end of the races.
int secondsLeft(const World& world) {
  const int64_t milliseconds = world.shared<Races>().ends - world.now();
  return static_cast<int>(std::max<int64_t>(0, milliseconds / 1000));
}

// --- Messages ---

Body goalRecord(World& world, Race race, size_t goalIndex) {
  constexpr size_t kNameSize = 24;
  const std::string& firstPlayer = goalsOf(world, race)[goalIndex].first;
  return Body().i32(rewardsLeft(world, race, goalIndex)).text(firstPlayer, kNameSize);
}

// Returns the state of a race with all its goals.
Body raceRecord(World& world, Race race, bool isRunning) {
  const size_t goalCount = goalTable(world, race).size();
  Body record;
  record.i32(isRunning).i32(race).i32(static_cast<int>(goalCount));
  for (size_t goalIndex = 0; goalIndex < goalCount; ++goalIndex) {
    record.raw(goalRecord(world, race, goalIndex).bytes());
  }
  return record;
}

void sendGoalToEverybody(World& world, Race race, size_t goalIndex) {
  const Body record = goalRecord(world, race, goalIndex);
  const Body body = Body().i32(race).i32(static_cast<int>(goalIndex)).raw(record.bytes());
  for (const auto& [roleId, session] : world.activeSessions) {
    session->send(15, GoalUpdate, body);
  }
}

// Stores the player's name for all goals that he is the first to reach, and sends these goals to everybody.
void updateFirstPlayers(Session& session) {
  World& world = session.world;
  for (const Race race : kRaces) {
    const int reachedValue = progress(world, *session.role, race);
    std::vector<Goal>& goals = goalsOf(world, race);
    for (size_t goalIndex = 0; goalIndex < goals.size(); ++goalIndex) {
      const bool isReached = reachedValue >= goalRow(world, race, goalIndex).number(GoalColumn::Required);
      std::string& firstPlayer = goals[goalIndex].first;
      if (!isReached || !firstPlayer.empty()) continue;
      firstPlayer = session.role->name;
      sendGoalToEverybody(world, race, goalIndex);
    }
  }
}

// Returns the mask of the rewards that the player has claimed in an event, or 0 if he has claimed none.
uint32_t claimedMaskOf(const Role& role, int eventId) {
  const std::map<int, uint32_t>& claimedMasks = role.state<RaceRewards>().claimed;
  const auto claimedMask = claimedMasks.find(eventId);
  return claimedMask == claimedMasks.end() ? 0 : claimedMask->second;
}

// Sends the state of both races, and which of their rewards the player has claimed.
void sendRaces(Session& session) {
  World& world = session.world;
  const int secondsUntilEnd = secondsLeft(world);

  // The message begins with the claimed rewards and the remaining seconds of ten events. Two of them are the races. The
  // others don't exist on this server, so their fields are 0.
  constexpr int kEvents = 10;
  Body body;
  for (int eventId = 0; eventId < kEvents; ++eventId) {
    const int secondsOfEvent = isRace(eventId) ? secondsUntilEnd : 0;
    body.u32(claimedMaskOf(*session.role, eventId)).i32(secondsOfEvent);
  }

  const bool isRunning = secondsUntilEnd > 0;
  body.i16(kRaces.size());
  for (const Race race : kRaces) {
    body.raw(raceRecord(world, race, isRunning).bytes());
  }
  session.send(15, AllRaces, body);
}

// --- Rewards ---

// Returns the index of the goal that requires exactly this level or combat power, or nothing if there is none.
std::optional<size_t> findGoal(const World& world, Race race, int required) {
  const Table& goals = goalTable(world, race);
  for (size_t goalIndex = 0; goalIndex < goals.size(); ++goalIndex) {
    if (goals.at(goalIndex).number(GoalColumn::Required) == required) return goalIndex;
  }
  return std::nullopt;
}

// Sends the reply after the player has claimed the reward for a goal. The reply also contains the state of the race.
void sendClaimedGoal(Session& session, Race race, size_t goalIndex) {
  constexpr bool kIsRunning = true;
  constexpr int kIsClaimed = 1;
  Body reply = raceRecord(session.world, race, kIsRunning);
  reply.i32(kIsClaimed).i32(static_cast<int>(goalIndex));
  session.send(15, ClaimReward, reply);
}

// Handles the claim of a reward. The request identifies the goal by the level or the combat power that it requires.
void claimReward(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const int raceId = request.i32();
  const int required = request.i32();
  if (!isRace(raceId)) return session.refuse(Refusal::NotPossible);

  const auto race = static_cast<Race>(raceId);
  const std::optional<size_t> goalIndex = findGoal(world, race, required);
  if (!goalIndex) return session.refuse(Refusal::NotPossible);

  const bool isRunning = secondsLeft(world) > 0;
  const bool isReached = progress(world, role, race) >= required;
  uint32_t& claimedMask = role.state<RaceRewards>().claimed[race];
  Transaction transaction(session);
  transaction.require(isRunning && isReached, Refusal::NotPossible);
  transaction.require(!isClaimed(claimedMask, *goalIndex), Refusal::NotPossible);
  transaction.require(isRewardLeft(world, race, *goalIndex), Refusal::OthersWereFaster);
  transaction.addReward(rewardsFor(goalTable(world, race).at(*goalIndex)));
  if (!transaction.commit()) return;

  storeClaim(world, race, *goalIndex, claimedMask);
  transaction.sendChanges();
  sendClaimedGoal(session, race, *goalIndex);
  sendGoalToEverybody(world, race, *goalIndex);
}

// At the end of a race, mails a role all rewards that it has earned, but not claimed.
void mailRewards(World& world, Role& role, Race race) {
  const int reachedValue = progress(world, role, race);
  uint32_t& claimedMask = role.state<RaceRewards>().claimed[race];
  std::vector<Thing> rewards;
  int highestRewardedValue = 0;  // the mail names the level or combat power of the highest goal with a reward
  for (size_t goalIndex = 0; goalIndex < goalTable(world, race).size(); ++goalIndex) {
    const Row& goal = goalRow(world, race, goalIndex);
    const int required = goal.number(GoalColumn::Required);
    const bool isEarned = reachedValue >= required && !isClaimed(claimedMask, goalIndex);
    if (!isEarned || !isRewardLeft(world, race, goalIndex)) continue;

    storeClaim(world, race, goalIndex, claimedMask);
    std::ranges::copy(rewardsFor(goal), std::back_inserter(rewards));
    highestRewardedValue = required;
  }
  if (rewards.empty()) return;

  const std::string raceName = race == Level ? "等级" : "战力";
  const std::string text =
      "竞赛已经结束，你的" + raceName + "达到了" + std::to_string(highestRewardedValue) + "，没有领取的奖励随信附上。";
  sendMail(world, role, {.title = raceName + "竞赛奖励", .text = text, .things = std::move(rewards)});
}

// --- The beginning and the end of the races ---

// The first login on a new server starts the races.
void startRacesIfNew(World& world) {
  constexpr int64_t kDuration = int64_t{7} * 24 * 3600 * 1000;  // milliseconds
  Races& races = world.shared<Races>();
  if (races.ends == 0) races.ends = world.now() + kDuration;
}

void onLogin(Session& session) {
  startRacesIfNew(session.world);
  sendRaces(session);
  updateFirstPlayers(session);
}

// Ends the races after a week. Mails the rewards that players haven't claimed, and sends the end of the races to those
// who are in the game.
void endRacesIfDue(World& world) {
  Races& races = world.shared<Races>();
  const bool isEndDue = !races.isOver && races.ends != 0 && races.ends <= world.now();
  if (!isEndDue) return;
  races.isOver = true;

  for (const uint32_t roleId : std::views::keys(world.roles.all())) {
    for (const Race race : kRaces) {
      mailRewards(world, *world.roles.find(roleId), race);
    }
  }
  constexpr int kNotRunning = 0;
  for (const auto& [roleId, session] : world.activeSessions) {
    for (const Race race : kRaces) {
      session->send(15, RaceState, Body().i32(race).i32(kNotRunning));
    }
  }
}

// Replaces a player's old name where he was the first to reach a goal.
void renameFirstPlayer(World& world, const std::string& oldName, const std::string& newName) {
  for (const Race race : kRaces) {
    std::vector<Goal>& goals = goalsOf(world, race);
    for (size_t goalIndex = 0; goalIndex < goals.size(); ++goalIndex) {
      if (goals[goalIndex].first != oldName) continue;
      goals[goalIndex].first = newName;
      sendGoalToEverybody(world, race, goalIndex);
    }
  }
}

const AddArea races({
    .requestHandlers = {{15, ClaimReward, claimReward}},
    .onLogin = onLogin,
    .onLevelUp = updateFirstPlayers,
    .onRenamed = renameFirstPlayer,
    .everySecond = endRacesIfDue,
});

}  // namespace
}  // namespace peer
