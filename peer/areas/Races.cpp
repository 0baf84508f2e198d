// The races of a new server: who reaches a level or a combat power gets a reward, as long as there are places.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Mails.h"

namespace peer {
namespace {

enum Race : int { Level = 1, Power = 2 };
constexpr int64_t kLasts = 7 * 24 * 3600;  // seconds
constexpr int kNoLimit = -1;

struct Goal {
  int claimed = 0;
  std::string first;  // who has reached it before all others
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Goal, claimed, first)
};

struct Races {
  static constexpr const char* kName = "races";
  int64_t ends = 0;     // milliseconds since 1970
  bool isOver = false;  // and everybody has been told
  std::map<int, std::vector<Goal>> goals;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Races, ends, isOver, goals)
};

struct RaceRewards {
  static constexpr const char* kName = "raceRewards";
  std::map<int, uint32_t> claimed;  // a bit for each goal
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(RaceRewards, claimed)
};

namespace GoalColumn {
enum : size_t { Required = 1, Places = 2, Rewards = 3 };
}

const Table& goalsOf(const World& world, int race) { return world.tables[race == Level ? "RankLevel" : "RankZhanli"]; }

int reached(const World& world, const Role& role, int race) {
  return race == Level ? role.level : combatPower(world, role);
}

// Those who are made up were here before everybody else, and the best of them have got far.
std::vector<Goal>& stateOf(World& world, int race) {
  auto& goals = world.shared<Races>().goals[race];
  const Table& rows = goalsOf(world, race);
  while (goals.size() < rows.size()) {
    const Role& other = *world.player(static_cast<uint32_t>(goals.size() + 1));
    const bool wasFirst = reached(world, other, race) >= rows[goals.size()].number(GoalColumn::Required);
    goals.push_back({.first = wasFirst ? other.name : ""});
  }
  return goals;
}

int secondsLeft(const World& world) {
  return static_cast<int>(std::max<int64_t>(0, (world.shared<Races>().ends - world.now()) / 1000));
}

int placesLeft(World& world, int race, size_t goal) {
  const int places = goalsOf(world, race)[goal].number(GoalColumn::Places);
  return places == kNoLimit ? kNoLimit : std::max(0, places - stateOf(world, race)[goal].claimed);
}

Body goalRecord(World& world, int race, size_t goal) {
  return Body().i32(placesLeft(world, race, goal)).text(stateOf(world, race)[goal].first, 24);
}

void tellAll(World& world, int race, size_t goal) {
  for (const auto& [id, session] : world.activeSessions) {
    session->send(15, 4, Body().i32(race).i32(static_cast<int>(goal)).raw(goalRecord(world, race, goal).bytes()));
  }
}

// Whoever has just got somewhere may be the first.
void lookForFirst(Session& session) {
  World& world = session.world;
  for (const int race : {Level, Power}) {
    const int now = reached(world, *session.role, race);
    auto& goals = stateOf(world, race);
    for (size_t goal = 0; goal < goals.size(); ++goal) {
      if (!goals[goal].first.empty() || goalsOf(world, race)[goal].number(GoalColumn::Required) > now) continue;
      goals[goal].first = session.role->name;
      tellAll(world, race, goal);
    }
  }
}

void sendRaces(Session& session) {
  constexpr int kEvents = 10;
  World& world = session.world;
  Races& races = world.shared<Races>();
  if (races.ends == 0) races.ends = world.now() + 1000 * kLasts;
  const auto& claimed = session.role->state<RaceRewards>().claimed;
  Body body;
  for (int id = 0; id < kEvents; ++id) {
    const auto mask = claimed.find(id);
    const bool isRace = id == Level || id == Power;
    body.u32(mask == claimed.end() ? 0 : mask->second).i32(isRace ? secondsLeft(world) : 0);
  }
  body.i16(2);
  for (const int race : {Level, Power}) {
    const size_t goals = goalsOf(world, race).size();
    body.i32(secondsLeft(world) > 0).i32(race).i32(static_cast<int>(goals));
    for (size_t goal = 0; goal < goals; ++goal) {
      body.raw(goalRecord(world, race, goal).bytes());
    }
  }
  session.send(15, 1, body);
  lookForFirst(session);
}

std::vector<Thing> thingsOf(const Row& goal) { return thingsAt(goal, GoalColumn::Rewards, 4); }

void claim(Session& session, Reader& request) {
  World& world = session.world;
  const int race = request.i32(), required = request.i32();
  if (race != Level && race != Power) return session.refuse(Refusal::NotPossible);
  const Table& rows = goalsOf(world, race);
  const auto row = std::ranges::find(rows, required, [](const Row& goal) { return goal.number(GoalColumn::Required); });
  if (row == rows.end()) return session.refuse(Refusal::NotPossible);
  const auto goal = static_cast<size_t>(row - rows.begin());
  uint32_t& claimed = session.role->state<RaceRewards>().claimed[race];

  Transaction transaction(session);
  transaction.require(secondsLeft(world) > 0 && reached(world, *session.role, race) >= required, Refusal::NotPossible);
  transaction.require(!(claimed >> goal & 1), Refusal::NotPossible)
      .require(placesLeft(world, race, goal) != 0, Refusal::TooSlow);
  transaction.addReward(thingsOf(*row));
  if (!transaction.commit()) return;
  claimed |= 1u << goal;
  ++stateOf(world, race)[goal].claimed;
  transaction.sendChanges();
  Body reply;
  reply.i32(1).i32(race).i32(static_cast<int>(rows.size()));
  for (size_t i = 0; i < rows.size(); ++i) {
    reply.raw(goalRecord(world, race, i).bytes());
  }
  session.send(15, 2, reply.i32(1).i32(static_cast<int>(goal)));
  tellAll(world, race, goal);
}

// What somebody has reached and not fetched comes by mail, as long as there are places.
void mailRewards(World& world, Role& role, int race) {
  std::vector<Thing> things;
  const Table& rows = goalsOf(world, race);
  uint32_t& claimed = role.state<RaceRewards>().claimed[race];
  int best = 0;
  for (size_t goal = 0; goal < rows.size(); ++goal) {
    const int required = rows[goal].number(GoalColumn::Required);
    if (claimed >> goal & 1 || reached(world, role, race) < required || placesLeft(world, race, goal) == 0) continue;
    claimed |= 1u << goal;
    ++stateOf(world, race)[goal].claimed;
    best = required;
    std::ranges::copy(thingsOf(rows[goal]), std::back_inserter(things));
  }
  if (things.empty()) return;
  const std::string what = race == Level ? "等级" : "战力";
  sendMail(world, role,
           {.title = what + "竞赛奖励",
            .text = "竞赛已经结束，你的" + what + "达到了" + std::to_string(best) + "，没有领取的奖励随信附上。",
            .things = std::move(things)});
}

void endInTime(World& world) {
  Races& races = world.shared<Races>();
  if (races.isOver || races.ends == 0 || races.ends > world.now()) return;
  races.isOver = true;
  for (const auto& [id, known] : world.roles.all()) {
    for (const int race : {Level, Power}) {
      mailRewards(world, *world.roles.find(id), race);
    }
  }
  for (const auto& [id, session] : world.activeSessions) {
    for (const int race : {Level, Power}) {
      session->send(15, 3, Body().i32(race).i32(false));
    }
  }
}

void renameFirst(World& world, const std::string& before, const std::string& now) {
  for (const int race : {Level, Power}) {
    auto& goals = stateOf(world, race);
    for (size_t goal = 0; goal < goals.size(); ++goal) {
      if (goals[goal].first != before) continue;
      goals[goal].first = now;
      tellAll(world, race, goal);
    }
  }
}

const AddArea races({
    .requestHandlers = {{15, 2, claim}},
    .onLogin = sendRaces,
    .onLevelUp = lookForFirst,
    .onRenamed = renameFirst,
    .everySecond = endInTime,
});

}  // namespace
}  // namespace peer
