// Robberies, a part of the guild's trade: attacks on the escorts of other guilds.
//
// - A member of a guild can search for an escort of another guild. He chooses one of the maps to which his own guild
//   can send escorts. The escorts that he finds belong to bots.
// - He can rob three of them each day. His lineup fights against the owner's lead hero.
// - If he wins, he receives the same rewards as for an escort of his own to this map.
#include <algorithm>
#include <climits>
#include <cstdlib>

#include "peer/Area.h"
#include "peer/Playback.h"
#include "peer/areas/Trade.h"

namespace peer {
namespace {

// Sub ids of main id 25. A reply has the same sub id as its request.
enum RobberyMessage : uint8_t { SearchEscort = 5, RobEscort = 6, RobberiesLeft = 10, RobberyResult = 12 };

void sendRobberiesLeft(Session& session) {
  const auto left = static_cast<uint8_t>(session.role->state<Trade>().robberies);
  session.send(25, RobberiesLeft, Body().u8(left));
}

// --- The search ---

// Returns the id of a bot whose escort the player can rob, or 0 if none is found.
//
// Robbers look for easy opponents. So the function compares 30 random bots, and returns the one whose lead hero's
// combat power is closest to a third of that of the player's lineup.
uint32_t findBotToRob(World& world, const Role& role, Guild& ownGuild) {
  constexpr int kBotsToTry = 30;
  const int wantedPower = combatPower(world, role) / 3;
  const std::vector<FoundEscort>& foundBefore = role.state<Trade>().preys;
  uint32_t bestId = 0;
  int leastDifference = INT_MAX;
  for (int i = 0; i < kBotsToTry; ++i) {
    const auto id = static_cast<uint32_t>(world.random.between(1, Bots::kLast));
    const int difference = std::abs(wantedPower - leadHeroCombatPower(world, *world.player(id)));
    // The player may still want to rob the escort of a bot whom he has found before, so it isn't offered again.
    const bool isFoundBefore = std::ranges::find(foundBefore, id, &FoundEscort::id) != foundBefore.end();
    const bool canBeOffered = !isFoundBefore && !ownGuild.findMember(id);
    if (canBeOffered && difference < leastDifference) {
      bestId = id;
      leastDifference = difference;
    }
  }
  return bestId;
}

// Stores an escort that the player has found, so that he can rob it later. There can be several such escorts, because
// he can search at any time, but must wait between battles. If the list is full, its oldest escort is removed.
void storeFoundEscort(Trade& trade, const FoundEscort& found) {
  constexpr size_t kMostEscorts = 50;
  std::vector<FoundEscort>& foundEscorts = trade.preys;
  if (foundEscorts.size() == kMostEscorts) foundEscorts.erase(foundEscorts.begin());
  foundEscorts.push_back(found);
}

// Finds an escort that the player can rob, and sends its record.
void searchEscort(Session& session, Reader& request) {
  enum Result : uint8_t { Found = 0, NothingFound = 1 };
  World& world = session.world;
  Role& role = *session.role;
  const uint8_t map = request.u8();
  const Membership membership = requireMembership(session);
  if (!membership) return;

  Guild& guild = *membership.guild;
  const uint32_t ownerId = isMapOpen(world, guild, map) ? findBotToRob(world, role, guild) : 0;
  if (ownerId == 0) return session.send(25, SearchEscort, Body().u8(NothingFound));
  storeFoundEscort(role.state<Trade>(), {ownerId, map});

  // The escort is invented for this message. Half of its time is over, because robbers attack at this moment.
  const Role& owner = *world.player(ownerId);
  const int64_t start = world.now() - tripDuration(world, map) / 2;
  Escort escort{.id = ownerId, .map = map, .start = start};
  escort.members[0] = {ownerId, owner.heroes.front().id};
  const auto power = static_cast<uint32_t>(leadHeroCombatPower(world, owner));
  session.send(25, SearchEscort, Body().u8(Found).raw(escortRecord(world, escort).bytes()).u32(power));
}

// --- The robbery ---

// Returns the record of an escort's owner, and of his lead hero, who defends the escort.
Body defenderRecord(const World& world, const Role& owner, const Fighter& hero) {
  constexpr size_t kRecordSize = 1040;
  const auto power = static_cast<uint32_t>(leadHeroCombatPower(world, owner));
  const auto life = static_cast<uint32_t>(hero.fullLife);
  return Body()
      .u32(owner.id)
      .text(owner.name, 24)
      .zeros(9)
      .u32(power)
      .u16(hero.id)
      .zeros(6)
      .u32(life)
      .padTo(kRecordSize);
}

// Gives the player the rewards for an escort to this map, and returns their records.
Body giveLoot(Session& session, uint8_t map) {
  std::vector<Gain> loot;
  for (const Thing& thing : tripEarnings(session.world, TradeKind::Escort, map)) {
    give(session.world, *session.role, thing, loot);
  }
  sendMoney(session);
  return rewardRecords(loot);
}

// Lets the player fight for an escort that he has found before. If he wins, he receives the rewards for its map.
void robEscort(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  std::vector<FoundEscort>& foundEscorts = role.state<Trade>().preys;
  int& robberiesLeft = role.state<Trade>().robberies;

  const uint32_t ownerId = request.u32();
  const auto found = std::ranges::find(foundEscorts, ownerId, &FoundEscort::id);
  if (found == foundEscorts.end()) return session.refuse(Refusal::NotPossible);
  if (robberiesLeft == 0) return session.refuse(Refusal::DoneForToday);
  if (!isBattleDue(world, role)) return session.refuse(Refusal::BattleTooEarly);

  const uint8_t map = found->map;
  foundEscorts.erase(found);
  --robberiesLeft;
  role.lastBattle = world.now();
  role.countAction(DailyAction::Robbery);

  // Only the owner's lead hero defends the escort. In robberies, clients always show the player's heroes first.
  constexpr DuelRules kRules{.maxOpponents = 1, .isStrongerFirst = false};
  const Role& owner = *world.player(ownerId);
  const FoughtBattle duel = fightDuel(world, role, owner, kRules);
  sendUnits(session, {&duel.own});  // the next message contains the defender
  session.send(25, RobEscort, defenderRecord(world, owner, duel.opponents.front()));

  Body result;
  result.u8(duel.isWon());
  if (duel.isWon()) result.raw(giveLoot(session, map).bytes());
  session.send(25, RobberyResult, result);
  finishDuel(session, duel);
  sendRobberiesLeft(session);
}

// --- The player record and new days ---

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kRobberiesLeftOffset = 579;
  record.set<uint8_t>(kRobberiesLeftOffset, static_cast<uint8_t>(role.state<Trade>().robberies));
}

const AddArea robberies({
    .requestHandlers = {{25, SearchEscort, searchEscort},
                        {25, RobEscort, robEscort},
                        {25, RobberiesLeft, [](Session& session, Reader&) { sendRobberiesLeft(session); }}},
    .fillPlayerRecord = fillPlayerRecord,
    .onDayStart = [](World&, Role& role) { role.state<Trade>().robberies = kRobberiesPerDay; },
    .sendNewDay = sendRobberiesLeft,
});

}  // namespace
}  // namespace peer
