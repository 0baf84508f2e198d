// Heart methods, the primordial spirit and reincarnation: what makes heroes stronger beside levels and equipment.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/HeartMethods.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cultivation.h"

namespace peer {
namespace {

void strengthenBy(Properties& properties, int property, int value) {
  if (property >= 0 && static_cast<size_t>(property) < properties.size()) {
    properties[static_cast<size_t>(property)] += static_cast<float>(value);
  }
}

// --- Heart methods ---

constexpr int kHighestLevel = 10;

// Whoever breaks through goes on practising.
void rename(Session& session, uint64_t before, const Hero& now) {
  bool practised = false;
  for (HeartMethod& method : session.role->state<Cultivation>().methods) {
    if (method.hero != before) continue;
    method.hero = now.uid;
    practised = true;
  }
  if (practised) sendHeartMethods(session);
}

// What somebody practised who has left is there for others. Tells whether there was any.
bool freeMethods(Role& role) {
  bool isFreed = false;
  for (HeartMethod& method : role.state<Cultivation>().methods) {
    if (method.hero == 0 || find(role.heroes, method.hero)) continue;
    method.hero = method.slot = 0;
    isFreed = true;
  }
  return isFreed;
}

void practise(Session& session, Reader& request) {
  constexpr int kSlots = 7;
  Role& role = *session.role;
  auto& methods = role.state<Cultivation>().methods;
  const Hero* hero = find(role.heroes, request.u64());
  HeartMethod* method = find(methods, request.u64());
  request.u64();  // the one that is there
  const uint8_t slot = request.u8();
  if (!hero || !method || slot < 1 || slot > kSlots) return session.refuse(Refusal::NotPossible);
  for (HeartMethod& other : methods) {
    if (other.hero == hero->uid && other.slot == slot) other.hero = other.slot = 0;
  }
  method->hero = hero->uid;
  method->slot = slot;
  sendHeroProperties(session, *hero);
  sendHeartMethods(session);
  session.send(2, 69);
}

// As much as the next level takes, or all that there is.
void raise(Session& session, Reader& request) {
  Role& role = *session.role;
  Cultivation& state = role.state<Cultivation>();
  HeartMethod* method = find(state.methods, request.u64());
  const Hero* hero = method ? find(role.heroes, method->hero) : nullptr;
  if (!hero || state.stored == 0 || method->level >= kHighestLevel) return session.refuse(Refusal::NotPossible);
  const Row& row = rowOf(session.world, *method);
  const int needed = beginOf(row, method->level + 1) - beginOf(row, method->level) - method->experience;
  const int used = std::min(needed, state.stored);
  state.stored -= used;
  method->experience += used;
  if (used == needed) {
    ++method->level;
    method->experience = 0;
  }
  sendHeroProperties(session, *hero);
  sendHeartMethods(session);
  session.send(2, 70);
}

void convert(Session& session, Reader& request) {
  Cultivation& state = session.role->state<Cultivation>();
  const uint64_t uid = request.u64();
  const HeartMethod* method = find(state.methods, uid);
  if (!method || method->hero) return session.refuse(Refusal::NotPossible);
  state.stored += worthOf(session.world, *method);
  std::erase_if(state.methods, [&](const HeartMethod& each) { return each.uid == uid; });
  session.send(2, 71);
  sendHeartMethods(session);
}

// --- Reincarnation ---

namespace PrimordialSpiritColumn {
enum : size_t { Experience = 1, Values = 2 };
}

const Row& rebirthRow(const World& world, int level) { return world.tables["ReincarnationSpirit"][level]; }

// The spirit rises as far as the next rebirth asks, and gathers there what the level after that takes.
int spiritLimit(const World& world, const Cultivation& state) {
  return rebirthRow(world, state.rebirths + 1).number(ReincarnationLevelColumn::SpiritLevel);
}

int spiritNeeds(const World& world, const Cultivation& state) {
  return world.tables["PrimordialSpirit"][state.spiritLevel].number(PrimordialSpiritColumn::Experience);
}

// Not after the last rebirth, for which there is no limit.
std::optional<Refusal> refusesPills(const World& world, const Role& role) {
  const auto& state = role.state<Cultivation>();
  if (state.spiritLevel < spiritLimit(world, state)) return {};
  return Refusal::NotPossible;
}

void swallowPills(Session& session, uint32_t count) {
  constexpr int kWorth = 500;
  const World& world = session.world;
  Cultivation& state = session.role->state<Cultivation>();
  state.spiritExperience += static_cast<int>(count) * kWorth;
  while (state.spiritLevel < spiritLimit(world, state) && state.spiritExperience >= spiritNeeds(world, state)) {
    state.spiritExperience -= spiritNeeds(world, state);
    ++state.spiritLevel;
  }
  state.spiritExperience = std::min(state.spiritExperience, spiritNeeds(world, state));
  sendHeroProperties(session, session.role->heroes.front());
  sendReincarnation(session);
  session.send(2, 89);
}

namespace ResetRuleColumn {
enum : size_t { Item = 2, ItemCount = 3 };
}
namespace ResetVipColumn {
enum : size_t { Resets = 1 };  // a day
}
namespace RandomPropertyColumn {
enum : size_t { Id = 0, Property = 3, Value = 4 };
}

// What so many won stages or more pay out when they begin anew.
constexpr int kFewestPaid = 4;
Thing prizeOfStages(const World& world, const Role& role) {
  const int won = role.state<Cultivation>().stagesWon;
  const Row& stage = world.tables["Reincarnation"][won + kReincarnationStages * difficulty(world, role)];
  const Row& rule = world.tables["ReincarnationLevelReset"][stage.number(ReincarnationStageColumn::ResetRule)];
  return item(static_cast<uint16_t>(rule.number(ResetRuleColumn::Item)),
              static_cast<uint32_t>(rule.number(ResetRuleColumn::ItemCount)));
}

void tellPrizeOfStages(Session& session, const Gain& prize) {
  session.send(2, 91, Body().u8(1).raw(reward(prize).bytes()));
}

void beReborn(Session& session, Reader&) {
  const World& world = session.world;
  Cultivation& state = session.role->state<Cultivation>();
  const Row& next = rebirthRow(world, state.rebirths + 1);
  Transaction transaction(session);
  if (state.stagesWon >= kFewestPaid) transaction.addReward(prizeOfStages(world, *session.role));
  transaction.require(next.number(ReincarnationLevelColumn::Id) != 0 &&
                          state.spiritLevel >= next.number(ReincarnationLevelColumn::SpiritLevel),
                      Refusal::NotPossible);
  transaction.addCost(item(static_cast<uint16_t>(next.number(ReincarnationLevelColumn::Item)),
                           static_cast<uint32_t>(next.number(ReincarnationLevelColumn::ItemCount))));
  if (!transaction.commit()) return;
  ++state.rebirths;
  state.stagesWon = 0;
  sendHeroProperties(session, session.role->heroes.front());
  sendReincarnation(session);
  if (!transaction.gains().empty()) tellPrizeOfStages(session, transaction.gains().front());
  session.send(2, 93);
}

void resetStages(Session& session, Reader&) {
  const World& world = session.world;
  Role& role = *session.role;
  Cultivation& state = role.state<Cultivation>();
  Transaction transaction(session);
  transaction.require(state.stagesWon >= kFewestPaid, Refusal::NotPossible);
  transaction.require(
      state.resets < world.tables["ReincarnationLevelResetVip"][role.vip].number(ResetVipColumn::Resets),
      Refusal::DoneForToday);
  transaction.addReward(prizeOfStages(world, role));
  if (!transaction.commit()) return;
  state.stagesWon = 0;
  ++state.resets;
  sendReincarnation(session);
  tellPrizeOfStages(session, transaction.gains().front());
}

namespace PropertyPriceColumn {
enum : size_t { Price = 1 };
}

void drawProperty(Session& session, Reader& request) {
  World& world = session.world;
  Cultivation& state = session.role->state<Cultivation>();
  const uint8_t slot = request.u8();
  const Table& prices = world.tables["Propertyextract"];
  const int price = prices.at(std::min<size_t>(static_cast<size_t>(state.draws), prices.size() - 1))
                        .number(PropertyPriceColumn::Price);
  Transaction transaction(session);
  transaction.require(slot < state.properties.size() && (slot == 0 || state.properties[slot - 1u]),
                      Refusal::NotPossible);
  transaction.addCost(ingots(static_cast<uint32_t>(price)));
  if (!transaction.commit()) return;
  ++state.draws;
  std::vector<uint8_t> others;  // whoever pays for another one gets another one
  for (const Row& row : world.tables["ReincarnationProperty"]) {
    if (row.number(RandomPropertyColumn::Id) != state.properties[slot]) {
      others.push_back(static_cast<uint8_t>(row.number(RandomPropertyColumn::Id)));
    }
  }
  state.properties[slot] = world.random.oneOf(others);
  transaction.sendBalances();
  sendHeroProperties(session, session.role->heroes.front());
  sendReincarnation(session);
  session.send(2, 92, Body().u8(slot));
}

void strengthen(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  constexpr size_t kSpirit[] = {1, 3, 0, 2};  // the properties that its four values raise
  const auto& state = role.state<Cultivation>();
  for (const HeartMethod& method : state.methods) {
    const Row& row = rowOf(world, method);
    if (method.hero == hero.uid) {
      strengthenBy(properties, row.number(HeartMethodColumn::Property),
                   row.number(HeartMethodColumn::Value) + method.level * row.number(HeartMethodColumn::Growth));
    }
  }
  if (hero.uid != role.heroes.front().uid) return;
  const Row& spirit = world.tables["PrimordialSpirit"][state.spiritLevel];
  for (size_t i = 0; i < std::size(kSpirit); ++i) {
    properties[kSpirit[i]] += static_cast<float>(spirit.number(PrimordialSpiritColumn::Values + i));
  }
  for (const uint8_t drawn : state.properties) {
    const Row& row = world.tables["ReincarnationProperty"][drawn];
    if (drawn) {
      strengthenBy(properties, row.number(RandomPropertyColumn::Property), row.number(RandomPropertyColumn::Value));
    }
  }
}

// Each rebirth adds a share of all that the lead hero has, and lets him suffer less.
void multiply(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  constexpr size_t kFirstShare = 18;
  if (hero.uid != role.heroes.front().uid) return;
  const Properties whole = properties;
  for (int level = 1; level <= role.state<Cultivation>().rebirths; ++level) {
    const Row& rebirth = rebirthRow(world, level);
    for (size_t column = ReincarnationLevelColumn::Bonuses; column < ReincarnationLevelColumn::Bonuses + 6;
         column += 2) {
      const auto property = static_cast<size_t>(rebirth.number(column));
      const float share = static_cast<float>(rebirth.number(column + 1)) / 100;
      properties.at(property) += property < kFirstShare ? whole[property] * share : share;
      // The rows name the most harm that a blow does: the least grows with it.
      if (property == Properties::HighAttack) properties[Properties::LowAttack] += whole[Properties::LowAttack] * share;
    }
  }
}

const AddArea cultivation({
    .requestHandlers = {{2, 69, practise},
                        {2, 70, raise},
                        {2, 71, convert},
                        {2, 90, [](Session& session, Reader&) { sendReincarnation(session); }},
                        {2, 91, resetStages},
                        {2, 92, drawProperty},
                        {2, 93, beReborn}},
    .uses = {{.item = 10710, .happens = swallowPills, .refuses = refusesPills}},
    .onLogin =
        [](Session& session) {
          freeMethods(*session.role);
          if (storeSurplus(session.world, session.role->state<Cultivation>())) session.send(2, 71);
          sendHeartMethods(session);
          sendReincarnation(session);
        },
    .onDayStart = [](World&, Role& role) { role.state<Cultivation>().resets = role.state<Cultivation>().draws = 0; },
    .sendNewDay = sendReincarnation,
    .onBreakthrough = rename,
    .onHeroesRemoved =
        [](Session& session) {
          if (freeMethods(*session.role)) sendHeartMethods(session);
        },
    .addProperties = strengthen,
    .multiplyProperties = multiply,
});

}  // namespace

// --- What the trials need of it ---

int difficulty(const World& world, const Role& role) {
  return rebirthRow(world, role.state<Cultivation>().rebirths).number(ReincarnationLevelColumn::Chapter);
}

void sendHeartMethods(Session& session) {
  const auto& state = session.role->state<Cultivation>();
  Body body;
  body.i32(state.stored).u8(static_cast<uint8_t>(state.methods.size()));
  for (const HeartMethod& method : state.methods) {
    body.u32(method.id).u32(static_cast<uint32_t>(method.level)).u32(static_cast<uint32_t>(method.experience));
    body.u64(method.uid).u64(method.hero).u8(method.slot);
  }
  session.send(2, 68, body);
}

void sendReincarnation(Session& session) {
  const Role& role = *session.role;
  const auto& state = role.state<Cultivation>();
  // After the last rebirth the spirit rises no more: all that it takes is there.
  const bool isPerfect = rebirthRow(session.world, state.rebirths + 1).number(ReincarnationLevelColumn::Id) == 0;
  const int experience = isPerfect ? spiritNeeds(session.world, state) : state.spiritExperience;
  Body body;
  body.u8(static_cast<uint8_t>(state.rebirths));
  for (const uint8_t property : state.properties) {
    body.u8(property);
  }
  body.u16(static_cast<uint16_t>(state.spiritLevel));
  body.u16(static_cast<uint16_t>(state.stagesWon + kReincarnationStages * difficulty(session.world, role)));
  body.u32(static_cast<uint32_t>(experience)).u8(static_cast<uint8_t>(state.resets));
  body.u16(static_cast<uint16_t>(state.draws)).u16(static_cast<uint16_t>(state.highestStage));
  session.send(2, 90, body);
}

}  // namespace peer
