// Escorts of other guilds are looked for, and robbed.
#include <algorithm>
#include <climits>

#include "peer/Area.h"
#include "peer/Playback.h"
#include "peer/areas/Trade.h"

namespace peer {
namespace {

constexpr int kRobberiesADay = 3;

void sendRobberies(Session& session) {
  session.send(25, 10, Body().u8(static_cast<uint8_t>(session.role->state<Trade>().robberies)));
}

// Of some who are made up and belong to other guilds, the one who is nearest to a third of the player's
// strength: robbers look for easy prey. Whoever was found lately may have to wait for his robbery: he is nobody new.
uint32_t findPrey(World& world, const Role& role, Guild& own) {
  constexpr int kLooks = 30;
  const int power = combatPower(world, role) / 3;
  const auto& known = role.state<Trade>().preys;
  uint32_t best = 0;
  int distance = INT_MAX;
  for (int i = 0; i < kLooks; ++i) {
    const auto id = static_cast<uint32_t>(world.random.between(1, Bots::kLast));
    const int other = std::abs(power - leadHeroCombatPower(world, *world.player(id)));
    if (own.member(id) || other >= distance || std::ranges::find(known, id, &Prey::id) != known.end()) continue;
    best = id;
    distance = other;
  }
  return best;
}

// A robbery waits for its turn, and the robber may look for others meanwhile: for this many at the most.
void remember(Trade& trade, const Prey& found) {
  constexpr size_t kMost = 50;
  if (trade.preys.size() == kMost) trade.preys.erase(trade.preys.begin());
  trade.preys.push_back(found);
}

void search(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  const uint8_t map = request.u8();
  const Membership membership = requireMembership(session);
  if (!membership) return;
  const uint32_t prey = isOpen(world, *membership.guild, map) ? findPrey(world, role, *membership.guild) : 0;
  if (prey == 0) return session.send(25, 5, Body().u8(1));
  const Role& owner = *world.player(prey);
  Escort escort{.id = prey, .map = map, .start = world.now() - duration(world, map) / 2};
  escort.members[0] = {prey, owner.heroes.front().id};
  remember(role.state<Trade>(), {prey, map});
  const auto power = static_cast<uint32_t>(leadHeroCombatPower(world, owner));
  session.send(25, 5, Body().u8(0).raw(record(world, escort).bytes()).u32(power));
}

void rob(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  Trade& trade = role.state<Trade>();
  const uint32_t id = request.u32();
  const auto prey = std::ranges::find(trade.preys, id, &Prey::id);
  if (prey == trade.preys.end()) return session.refuse(Refusal::NotPossible);
  if (trade.robberies == 0) return session.refuse(Refusal::DoneForToday);
  if (!isBattleDue(world, role)) return session.refuse(Refusal::TooEarly);
  --trade.robberies;
  const uint8_t map = prey->map;
  trade.preys.erase(prey);
  role.lastBattle = world.now();
  role.countAction(DailyAction::Robbery);

  const Role& owner = *world.player(id);
  const Duel duel = fightDuel(world, role, owner, {.rivals = 1, .isStrongerFirst = false});
  const Fighter& defender = duel.rival.front();
  sendUnits(session, {&duel.own});
  Record guard(1040);
  guard.set<uint32_t>(0, id)
      .text(4, owner.name, 24)
      .set<uint32_t>(37, static_cast<uint32_t>(leadHeroCombatPower(world, owner)));
  guard.set<uint16_t>(41, defender.id).set<uint32_t>(49, static_cast<uint32_t>(defender.fullLife));
  session.send(25, 6, Body().raw(guard.bytes()));

  Body result;
  result.u8(duel.isWon());
  if (duel.isWon()) {
    std::vector<Gain> loot;
    for (const Thing& thing : earnings(world, TradeKind::Escort, map)) {
      give(world, role, thing, loot);
    }
    sendMoney(session);
    result.raw(rewards(loot).bytes());
  }
  session.send(25, 12, result);
  sendRecord(session, duel);
  sendRobberies(session);
}

const AddArea robberies({
    .requestHandlers = {{25, 5, search},
                        {25, 6, rob},
                        {25, 10, [](Session& session, Reader&) { sendRobberies(session); }}},
    .fillPlayerRecord =
        [](const World&, const Role& role, Record& record) {
          record.set<uint8_t>(579, static_cast<uint8_t>(role.state<Trade>().robberies));
        },
    .onDayStart = [](World&, Role& role) { role.state<Trade>().robberies = kRobberiesADay; },
    .sendNewDay = sendRobberies,
});

}  // namespace
}  // namespace peer
