// The herb trips of the guild's trade.
//
// - A member of a guild can send a hero to gather herbs, if the hero's trade skill is good enough for the map. During
//   the trip, the hero can't make another one.
// - When the trip is over, the player collects silver and items, and the hero's trade skill rises by one level. If the
//   player has left his guild, he receives everything automatically.
#include <algorithm>

#include "peer/Area.h"
#include "peer/areas/Trade.h"

namespace peer {
namespace {

// Sub ids of main id 24. A reply has the same sub id as its request.
enum HerbMessage : uint8_t { TripState = 3, StartTrip = 4, TripReport = 5, CollectHerbs = 6 };

// Returns the hero whose uid the request contains. Refuses the request and returns null if the role has no such hero.
const Hero* requireHero(Session& session, Reader& request) {
  const uint64_t uid = request.u64();
  const Hero* hero = find(session.role->heroes, uid);
  if (!hero) session.refuse(Refusal::NotPossible);
  return hero;
}

HerbTrip* findTrip(Role& role, const Hero& hero) {
  std::vector<HerbTrip>& trips = role.state<Trade>().herbs;
  const auto found = std::ranges::find(trips, hero.uid, &HerbTrip::uid);
  return found == trips.end() ? nullptr : &*found;
}

bool isFinished(const World& world, const HerbTrip& trip) {
  return world.hasPassed(trip.start + tripDuration(world, trip.map));
}

// Returns the hero's trip. Refuses the request and returns null if the hero has no trip, or hasn't finished it yet.
const HerbTrip* requireFinishedTrip(Session& session, const Hero& hero) {
  const HerbTrip* trip = findTrip(*session.role, hero);
  if (trip && isFinished(session.world, *trip)) return trip;
  session.refuse(Refusal::NotPossible);
  return nullptr;
}

void sendTripState(Session& session, const Hero& hero) {
  enum State : uint8_t { Idle, Gathering, Finished };
  State state = Idle;
  uint8_t map = 0;
  uint32_t secondsAway = 0;
  if (const HerbTrip* trip = findTrip(*session.role, hero)) {
    state = isFinished(session.world, *trip) ? Finished : Gathering;
    map = trip->map;
    secondsAway = secondsSince(session.world, trip->start);
  }
  session.send(24, TripState, Body().u16(hero.id).zeros(1).u8(map).u8(state).u32(secondsAway));
}

void sendRequestedTripState(Session& session, Reader& request) {
  if (const Hero* hero = requireHero(session, request)) sendTripState(session, *hero);
}

// Sends a hero to gather herbs.
void startTrip(Session& session, Reader& request) {
  const Hero* hero = requireHero(session, request);
  if (!hero) return;
  const World& world = session.world;
  Role& role = *session.role;

  const uint8_t map = request.u8();
  if (!requireMembership(session)) return;
  if (!canStartTrip(world, role, hero->uid, TradeKind::Herbs, map)) return session.refuse(Refusal::NotPossible);

  role.state<Trade>().herbs.push_back({hero->uid, hero->id, map, world.now()});
  role.countAction(DailyAction::HerbGathering);
  session.send(24, StartTrip);
  sendTripState(session, *hero);
}

// Sends the report of a finished trip: what the player will receive for it, and the new level of the hero's skill.
void sendTripReport(Session& session, Reader& request) {
  const Hero* hero = requireHero(session, request);
  if (!hero) return;
  const HerbTrip* trip = requireFinishedTrip(session, *hero);
  if (!trip) return;
  const World& world = session.world;

  std::vector<Gain> gains;
  for (const Thing& thing : tripEarnings(world, TradeKind::Herbs, trip->map)) {
    gains.push_back({thing});
  }
  const auto seconds = static_cast<uint32_t>(tripDuration(world, trip->map) / 1000);
  const TradeSkill* skill = findOrAddTradeSkill(world, *session.role, hero->uid, TradeKind::Herbs);
  const uint8_t newLevel = levelAfterTrip(world, skill);
  session.send(24, TripReport,
               Body().u16(hero->id).zeros(1).u8(trip->map).u32(seconds).u8(newLevel).raw(rewardRecords(gains).bytes()));
}

// Ends a hero's trip: gives the player the earnings, and raises the level of the hero's trade skill.
void finishTrip(Session& session, const Hero& hero, const HerbTrip& trip) {
  World& world = session.world;
  Role& role = *session.role;
  TradeSkill* skill = findOrAddTradeSkill(world, role, hero.uid, TradeKind::Herbs);
  const uint8_t newLevel = levelAfterTrip(world, skill);
  if (skill) skill->level = newLevel;

  std::vector<Gain> gains;
  for (const Thing& thing : tripEarnings(world, TradeKind::Herbs, trip.map)) {
    give(world, role, thing, gains);
  }
  std::erase_if(role.state<Trade>().herbs, [&](const HerbTrip& other) { return other.uid == hero.uid; });

  sendMoney(session);
  session.send(24, CollectHerbs, Body().u16(hero.id).u8(newLevel).raw(rewardRecords(gains).bytes()));
  sendTripState(session, hero);
}

void collectHerbs(Session& session, Reader& request) {
  const Hero* hero = requireHero(session, request);
  if (!hero) return;
  const HerbTrip* trip = requireFinishedTrip(session, *hero);
  if (trip) finishTrip(session, *hero, *trip);
}

// Ends the finished trips of online players who are in no guild. They can't collect the herbs themselves, because
// clients show the trips only in the guild hall.
void finishTripsWithoutGuild(World& world) {
  for (const auto& [roleId, session] : world.activeSessions) {
    if (findGuildByMember(world, roleId)) continue;
    for (const Hero& hero : session->role->heroes) {
      const HerbTrip* trip = findTrip(*session->role, hero);
      if (trip && isFinished(world, *trip)) finishTrip(*session, hero, *trip);
    }
  }
}

const AddArea herbs({
    .requestHandlers = {{24, TripState, sendRequestedTripState},
                        {24, StartTrip, startTrip},
                        {24, TripReport, sendTripReport},
                        {24, CollectHerbs, collectHerbs}},
    .everySecond = finishTripsWithoutGuild,
});

}  // namespace
}  // namespace peer
