// The races of a new server, in its first week: one for the level, and one for the combat power.
//
// - Each race has several goals, which are levels or combat powers. A player can claim a reward for each goal that he
//   has reached. For some goals, only the first players who claim the reward receive it.
// - Clients show the name of the first player who has reached a goal.
// - At the end of the week, players receive by mail the rewards that they haven't claimed.
#include <algorithm>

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
constexpr int kUnlimited = -1;  // stands for an unlimited number of rewards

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
  bool isOver = false;                     // whether endRaces has ended the races
  std::map<int, std::vector<Goal>> goals;  // keys are Race values
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Races, ends, isOver, goals)
};

// The rewards that a role has received.
struct RaceRewards {
  static constexpr const char* kName = "raceRewards";
  std::map<int, uint32_t> claimed;  // a mask for each race, in which bit n is set after the reward for goal n
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(RaceRewards, claimed)
};

// --- Goals ---

// Columns of RankLevel and RankZhanli, the tables of the two races. Goals are numbered by their rows, from 0 on.
namespace GoalColumn {
enum : size_t {
  Required = 1,       // level or combat power that the player must reach
  RewardedRoles = 2,  // number of players who can receive the reward, or kUnlimited
  Rewards = 3         // four things
};
}

const Table& goalTable(const World& world, Race race) {
  return world.tables[race == Level ? "RankLevel" : "RankZhanli"];
}

// Returns how far a role is in a race: its level or its combat power.
int progress(const World& world, const Role& role, Race race) {
  return race == Level ? role.level : combatPower(world, role);
}

// Returns the state of a race's goals. The first call in a new world creates it: then a bot can have reached a goal
// before all players. Each goal has another bot. They are the strongest ones, because these have the lowest ids.
std::vector<Goal>& goalsOf(World& world, Race race) {
  std::vector<Goal>& goals = world.shared<Races>().goals[race];
  const Table& table = goalTable(world, race);
  while (goals.size() < table.size()) {
    const size_t goal = goals.size();
    const auto botId = static_cast<uint32_t>(goal + 1);
    const Role& bot = *world.player(botId);
    const bool hasBotReachedGoal = progress(world, bot, race) >= table[goal].number(GoalColumn::Required);
    goals.push_back({.first = hasBotReachedGoal ? bot.name : ""});
  }
  return goals;
}

// Returns how many players can still receive the reward for a goal, or kUnlimited.
int rewardsLeft(World& world, Race race, size_t goal) {
  const int limit = goalTable(world, race)[goal].number(GoalColumn::RewardedRoles);
  if (limit == kUnlimited) return kUnlimited;
  return std::max(0, limit - goalsOf(world, race)[goal].claimed);
}

// Returns whether a role has received the reward for a goal. `claimed` is the role's mask in RaceRewards.
bool isClaimed(uint32_t claimed, size_t goal) { return (claimed >> goal & 1) != 0; }

// Stores that a role has received the reward for a goal. `claimed` is the role's mask in RaceRewards.
void storeClaim(World& world, Race race, size_t goal, uint32_t& claimed) {
  claimed |= 1u << goal;
  ++goalsOf(world, race)[goal].claimed;
}

std::vector<Thing> rewardsFor(const Row& goal) { return thingsAt(goal, GoalColumn::Rewards, 4); }

// Returns the seconds until the end of the races.
int secondsLeft(const World& world) {
  const int64_t milliseconds = world.shared<Races>().ends - world.now();
  return static_cast<int>(std::max<int64_t>(0, milliseconds / 1000));
}

// --- Messages ---

Body goalRecord(World& world, Race race, size_t goal) {
  return Body().i32(rewardsLeft(world, race, goal)).text(goalsOf(world, race)[goal].first, 24);
}

Body goalRecords(World& world, Race race) {
  Body records;
  for (size_t goal = 0; goal < goalTable(world, race).size(); ++goal) {
    records.raw(goalRecord(world, race, goal).bytes());
  }
  return records;
}

void sendGoalToEverybody(World& world, Race race, size_t goal) {
  const Body body = Body().i32(race).i32(static_cast<int>(goal)).raw(goalRecord(world, race, goal).bytes());
  for (const auto& [id, session] : world.activeSessions) {
    session->send(15, GoalUpdate, body);
  }
}

// Stores the player's name for all goals that he is the first to reach.
void updateFirstPlayers(Session& session) {
  World& world = session.world;
  for (const Race race : kRaces) {
    const int reached = progress(world, *session.role, race);
    std::vector<Goal>& goals = goalsOf(world, race);
    for (size_t goal = 0; goal < goals.size(); ++goal) {
      const bool isReached = goalTable(world, race)[goal].number(GoalColumn::Required) <= reached;
      if (!goals[goal].first.empty() || !isReached) continue;
      goals[goal].first = session.role->name;
      sendGoalToEverybody(world, race, goal);
    }
  }
}

void sendRaces(Session& session) {
  // The message has a place for ten events. The races are two of them, and the others don't exist on this server.
  constexpr int kEvents = 10;
  constexpr int64_t kDuration = int64_t{7} * 24 * 3600 * 1000;  // milliseconds
  World& world = session.world;
  Races& races = world.shared<Races>();
  if (races.ends == 0) races.ends = world.now() + kDuration;

  Body body;
  const std::map<int, uint32_t>& claimed = session.role->state<RaceRewards>().claimed;
  for (int id = 0; id < kEvents; ++id) {
    const auto claimedRewards = claimed.find(id);
    const bool isRace = id == Level || id == Power;
    body.u32(claimedRewards == claimed.end() ? 0 : claimedRewards->second).i32(isRace ? secondsLeft(world) : 0);
  }

  const bool isRunning = secondsLeft(world) > 0;
  body.i16(kRaces.size());
  for (const Race race : kRaces) {
    const auto goalCount = static_cast<int>(goalTable(world, race).size());
    body.i32(isRunning).i32(race).i32(goalCount).raw(goalRecords(world, race).bytes());
  }
  session.send(15, AllRaces, body);
  updateFirstPlayers(session);
}

// --- Rewards ---

void claimReward(Session& session, Reader& request) {
  constexpr int kIsRunning = 1, kIsClaimed = 1;
  World& world = session.world;
  Role& role = *session.role;
  const int raceNumber = request.i32();
  const int required = request.i32();  // level or combat power of the goal
  if (raceNumber != Level && raceNumber != Power) return session.refuse(Refusal::NotPossible);

  const auto race = static_cast<Race>(raceNumber);
  const Table& table = goalTable(world, race);
  const auto row =
      std::ranges::find(table, required, [](const Row& goal) { return goal.number(GoalColumn::Required); });
  if (row == table.end()) return session.refuse(Refusal::NotPossible);

  const auto goal = static_cast<size_t>(row - table.begin());
  const bool isReached = progress(world, role, race) >= required;
  uint32_t& claimed = role.state<RaceRewards>().claimed[race];
  Transaction transaction(session);
  transaction.require(secondsLeft(world) > 0 && isReached, Refusal::NotPossible)
      .require(!isClaimed(claimed, goal), Refusal::NotPossible)
      .require(rewardsLeft(world, race, goal) != 0, Refusal::OthersWereFaster)
      .addReward(rewardsFor(*row));
  if (!transaction.commit()) return;

  storeClaim(world, race, goal, claimed);
  transaction.sendChanges();
  const auto goalCount = static_cast<int>(table.size());
  const auto claimedGoal = static_cast<int>(goal);
  session.send(15, ClaimReward,
               Body()
                   .i32(kIsRunning)
                   .i32(race)
                   .i32(goalCount)
                   .raw(goalRecords(world, race).bytes())
                   .i32(kIsClaimed)
                   .i32(claimedGoal));
  sendGoalToEverybody(world, race, goal);
}

// Sends a role all rewards of a race that it has earned and not claimed, in one mail.
void mailRewards(World& world, Role& role, Race race) {
  const Table& table = goalTable(world, race);
  const int reached = progress(world, role, race);
  uint32_t& claimed = role.state<RaceRewards>().claimed[race];
  std::vector<Thing> things;
  int highestReached = 0;  // level or combat power of the last goal in the mail
  for (size_t goal = 0; goal < table.size(); ++goal) {
    const int required = table[goal].number(GoalColumn::Required);
    const bool canClaim = !isClaimed(claimed, goal) && reached >= required && rewardsLeft(world, race, goal) != 0;
    if (!canClaim) continue;
    storeClaim(world, race, goal, claimed);
    highestReached = required;
    std::ranges::copy(rewardsFor(table[goal]), std::back_inserter(things));
  }
  if (things.empty()) return;

  const std::string raceName = race == Level ? "等级" : "战力";
  const std::string text =
      "竞赛已经结束，你的" + raceName + "达到了" + std::to_string(highestReached) + "，没有领取的奖励随信附上。";
  sendMail(world, role, {.title = raceName + "竞赛奖励", .text = text, .things = std::move(things)});
}

// --- The area ---

// Ends the races at the end of the week.
void endRaces(World& world) {
  constexpr int kIsOver = 0;
  Races& races = world.shared<Races>();
  const bool isEndDue = !races.isOver && races.ends != 0 && races.ends <= world.now();
  if (!isEndDue) return;
  races.isOver = true;

  for (const auto& [id, readOnlyRole] : world.roles.all()) {
    Role& role = *world.roles.find(id);
    for (const Race race : kRaces) {
      mailRewards(world, role, race);
    }
  }
  for (const auto& [id, session] : world.activeSessions) {
    for (const Race race : kRaces) {
      session->send(15, RaceState, Body().i32(race).i32(kIsOver));
    }
  }
}

// Replaces the former name of a player where he was the first to reach a goal.
void renameFirstPlayer(World& world, const std::string& formerName, const std::string& name) {
  for (const Race race : kRaces) {
    std::vector<Goal>& goals = goalsOf(world, race);
    for (size_t goal = 0; goal < goals.size(); ++goal) {
      if (goals[goal].first != formerName) continue;
      goals[goal].first = name;
      sendGoalToEverybody(world, race, goal);
    }
  }
}

const AddArea races({
    .requestHandlers = {{15, ClaimReward, claimReward}},
    .onLogin = sendRaces,
    .onLevelUp = updateFirstPlayers,
    .onRenamed = renameFirstPlayer,
    .everySecond = endRaces,
});

}  // namespace
}  // namespace peer
