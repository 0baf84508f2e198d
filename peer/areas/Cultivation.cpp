// Heart methods, and the reincarnation of the lead hero.
//
// Heart methods are techniques. A hero can practise seven of them, each in a slot of its own, for better properties.
// The player can convert a method to stored experience, and raise the levels of other methods with this experience.
//
// The lead hero can be reborn several times. Each rebirth raises his properties by some percent. It costs items, and
// the hero's spirit must have reached a certain level. Pills raise this spirit. The player gets the pills at the stages
// of the reincarnation, which he fights one after another (see Trials.cpp). Once he has won four stages, he can begin
// with the first one again, and gets a reward for those that he has won.
//
// The lead hero also has three slots for random properties, which the player draws for ingots.
#include "peer/areas/Cultivation.h"

#include <algorithm>
#include <optional>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/HeartMethods.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"

namespace peer {
namespace {

enum HeartMethodMessage : uint8_t { MethodList = 68, Practise = 69, RaiseMethod = 70, ConvertMethod = 71 };
enum ReincarnationMessage : uint8_t {
  SpiritFed = 89,
  ReincarnationState = 90,
  ResetStages = 91,
  DrawProperty = 92,
  Reincarnate = 93,
};

// --- Heart methods ---

void stopPractising(HeartMethod& method) {
  method.hero = 0;
  method.slot = 0;
}

// A breakthrough gives the hero a new unique id. He goes on practising his methods.
void keepPractising(Session& session, uint64_t formerUid, const Hero& hero) {
  bool hasMethods = false;
  for (HeartMethod& method : session.role->state<Cultivation>().methods) {
    if (method.hero != formerUid) continue;
    method.hero = hero.uid;
    hasMethods = true;
  }
  if (hasMethods) sendHeartMethods(session);
}

// Makes the methods of missing heroes available to others. Returns whether there were any.
bool releaseMethodsOfMissingHeroes(Role& role) {
  bool isAnyReleased = false;
  for (HeartMethod& method : role.state<Cultivation>().methods) {
    const bool isHeroMissing = method.hero != 0 && !find(role.heroes, method.hero);
    if (!isHeroMissing) continue;
    stopPractising(method);
    isAnyReleased = true;
  }
  return isAnyReleased;
}

// Lets a hero practise a method, in place of the one in the same slot.
void practise(Session& session, Reader& request) {
  constexpr int kSlots = 7;
  Role& role = *session.role;
  auto& methods = role.state<Cultivation>().methods;
  const Hero* hero = find(role.heroes, request.u64());
  HeartMethod* method = find(methods, request.u64());
  request.u64();  // the method that is in the slot now
  const uint8_t slot = request.u8();
  if (!hero || !method || slot < 1 || slot > kSlots) return session.refuse(Refusal::NotPossible);

  for (HeartMethod& other : methods) {
    if (other.hero == hero->uid && other.slot == slot) stopPractising(other);
  }
  method->hero = hero->uid;
  method->slot = slot;
  sendHeroProperties(session, *hero);
  sendHeartMethods(session);
  session.send(2, Practise);
}

// Gives stored experience to a method: as much as its next level needs, or all if that is too little.
void raiseMethod(Session& session, Reader& request) {
  constexpr int kHighestLevel = 10;
  Role& role = *session.role;
  Cultivation& state = role.state<Cultivation>();
  HeartMethod* method = find(state.methods, request.u64());
  const Hero* hero = method ? find(role.heroes, method->hero) : nullptr;
  const bool canRise = hero && method->level < kHighestLevel;
  if (!canRise || state.stored == 0) return session.refuse(Refusal::NotPossible);

  const Row& row = rowOf(session.world, *method);
  const int levelLength = beginOf(row, method->level + 1) - beginOf(row, method->level);
  const int needed = levelLength - method->experience;
  const int used = std::min(needed, state.stored);
  state.stored -= used;
  method->experience += used;
  if (used == needed) {
    ++method->level;
    method->experience = 0;
  }
  sendHeroProperties(session, *hero);
  sendHeartMethods(session);
  session.send(2, RaiseMethod);
}

// Turns a method that nobody practises into stored experience.
void convertMethod(Session& session, Reader& request) {
  Cultivation& state = session.role->state<Cultivation>();
  const uint64_t uid = request.u64();
  const HeartMethod* method = find(state.methods, uid);
  if (!method || method->hero) return session.refuse(Refusal::NotPossible);

  state.stored += worthOf(session.world, *method);
  std::erase_if(state.methods, [uid](const HeartMethod& other) { return other.uid == uid; });
  session.send(2, ConvertMethod);
  sendHeartMethods(session);
}

// --- The spirit for the reincarnation ---

// PrimordialSpirit, by level of this spirit
namespace SpiritColumn {
enum : size_t { Experience = 1, Bonuses = 2 };
}

// Returns the row of a rebirth, counted from 1. The row is empty if there is no such rebirth.
const Row& rebirthRow(const World& world, int number) { return world.tables["ReincarnationSpirit"][number]; }

const Row& nextRebirthRow(const World& world, const Cultivation& state) {
  return rebirthRow(world, state.rebirths + 1);
}

bool hasNextRebirth(const World& world, const Cultivation& state) {
  return nextRebirthRow(world, state).number(ReincarnationLevelColumn::Id) != 0;
}

// Returns the highest level that the spirit can reach now: the one that the next rebirth requires. Returns 0 after the
// last rebirth.
int spiritLevelLimit(const World& world, const Cultivation& state) {
  return nextRebirthRow(world, state).number(ReincarnationLevelColumn::SpiritLevel);
}

// Returns the experience that the spirit needs for its next level.
int experienceForNextSpiritLevel(const World& world, const Cultivation& state) {
  return world.tables["PrimordialSpirit"][state.spiritLevel].number(SpiritColumn::Experience);
}

// Refuses to feed pills to a spirit that has reached its limit, because they would be wasted.
std::optional<Refusal> refusePills(const World& world, const Role& role) {
  const auto& state = role.state<Cultivation>();
  if (state.spiritLevel < spiritLevelLimit(world, state)) return {};
  return Refusal::NotPossible;
}

// Feeds pills to the spirit. At its highest level, it keeps at most the experience for one further level, which counts
// after the next rebirth.
void feedPills(Session& session, uint32_t count) {
  constexpr int kExperiencePerPill = 500;
  const World& world = session.world;
  Cultivation& state = session.role->state<Cultivation>();
  state.spiritExperience += static_cast<int>(count) * kExperiencePerPill;

  const int limit = spiritLevelLimit(world, state);
  while (state.spiritLevel < limit && state.spiritExperience >= experienceForNextSpiritLevel(world, state)) {
    state.spiritExperience -= experienceForNextSpiritLevel(world, state);
    ++state.spiritLevel;
  }
  state.spiritExperience = std::min(state.spiritExperience, experienceForNextSpiritLevel(world, state));

  sendHeroProperties(session, session.role->heroes.front());
  sendReincarnation(session);
  session.send(2, SpiritFed);
}

// --- Stages and rebirths ---

// ReincarnationLevelReset
namespace StageRewardColumn {
enum : size_t { Item = 2, ItemCount = 3 };
}

// ReincarnationLevelResetVip, by VIP level
namespace ResetVipColumn {
enum : size_t { ResetsPerDay = 1 };
}

constexpr int kFewestRewardedStages = 4;

// Returns the reward for the stages that the player has won since he began with the first one. It depends on the last
// stage.
Thing rewardForStages(const World& world, const Role& role) {
  const int lastStage = role.state<Cultivation>().stagesWon + kReincarnationStages * difficulty(world, role);
  const int rewardId = world.tables["Reincarnation"][lastStage].number(ReincarnationStageColumn::ResetRule);
  const Row& row = world.tables["ReincarnationLevelReset"][rewardId];
  return item(idAt(row, StageRewardColumn::Item), amountAt(row, StageRewardColumn::ItemCount));
}

void sendRewardForStages(Session& session, const Gain& gain) {
  constexpr uint8_t kGains = 1;
  session.send(2, ResetStages, Body().u8(kGains).raw(reward(gain).bytes()));
}

// Begins with the first stage again.
void resetStages(Session& session, Reader&) {
  const World& world = session.world;
  Role& role = *session.role;
  Cultivation& state = role.state<Cultivation>();
  const int resetsPerDay = world.tables["ReincarnationLevelResetVip"][role.vip].number(ResetVipColumn::ResetsPerDay);
  Transaction transaction(session);
  transaction.require(state.stagesWon >= kFewestRewardedStages, Refusal::NotPossible)
      .require(state.resets < resetsPerDay, Refusal::DoneForToday)
      .addReward(rewardForStages(world, role));
  if (!transaction.commit()) return;

  state.stagesWon = 0;
  ++state.resets;
  sendReincarnation(session);
  sendRewardForStages(session, transaction.gains().front());
}

// Lets the lead hero be reborn. This also begins with the first stage again.
void reincarnate(Session& session, Reader&) {
  const World& world = session.world;
  Cultivation& state = session.role->state<Cultivation>();
  const Row& rebirth = nextRebirthRow(world, state);
  const bool isSpiritReady = state.spiritLevel >= rebirth.number(ReincarnationLevelColumn::SpiritLevel);
  const bool hasRewardedStages = state.stagesWon >= kFewestRewardedStages;
  Transaction transaction(session);
  transaction.require(hasNextRebirth(world, state) && isSpiritReady, Refusal::NotPossible)
      .addCost(
          item(idAt(rebirth, ReincarnationLevelColumn::Item), amountAt(rebirth, ReincarnationLevelColumn::ItemCount)));
  if (hasRewardedStages) transaction.addReward(rewardForStages(world, *session.role));
  if (!transaction.commit()) return;

  ++state.rebirths;
  state.stagesWon = 0;
  sendHeroProperties(session, session.role->heroes.front());
  sendReincarnation(session);
  if (hasRewardedStages) sendRewardForStages(session, transaction.gains().front());
  session.send(2, Reincarnate);
}

// --- Random properties ---

// Propertyextract, by number of the day's draw
namespace DrawPriceColumn {
enum : size_t { Price = 1 };
}

// ReincarnationProperty
namespace RandomPropertyColumn {
enum : size_t { Id = 0, Property = 3, Value = 4 };
}

// Draws a property for a slot. It always differs from the former one, because the player pays for a change.
void drawProperty(Session& session, Reader& request) {
  World& world = session.world;
  Cultivation& state = session.role->state<Cultivation>();
  const uint8_t slot = request.u8();
  const bool isSlotOpen = slot < state.properties.size() && (slot == 0 || state.properties[slot - 1u] != 0);

  // The last price stays the same for all further draws of the day.
  const Table& prices = world.tables["Propertyextract"];
  const size_t priceIndex = std::min<size_t>(static_cast<size_t>(state.draws), prices.size() - 1);
  Transaction transaction(session);
  transaction.require(isSlotOpen, Refusal::NotPossible)
      .addCost(ingots(amountAt(prices.at(priceIndex), DrawPriceColumn::Price)));
  if (!transaction.commit()) return;

  ++state.draws;
  std::vector<uint8_t> candidates;
  for (const Row& row : world.tables["ReincarnationProperty"]) {
    const int id = row.number(RandomPropertyColumn::Id);
    if (id != state.properties[slot]) candidates.push_back(static_cast<uint8_t>(id));
  }
  state.properties[slot] = world.random.oneOf(candidates);
  transaction.sendBalances();
  sendHeroProperties(session, session.role->heroes.front());
  sendReincarnation(session);
  session.send(2, DrawProperty, Body().u8(slot));
}

// --- Effects on the heroes' properties ---

void addToProperty(Properties& properties, int property, int value) {
  const bool isValid = property >= 0 && static_cast<size_t>(property) < properties.size();
  if (isValid) properties[static_cast<size_t>(property)] += static_cast<float>(value);
}

// Adds the effects of the heart methods that the hero practises. For the lead hero, also adds those of the spirit and
// of the random properties.
void addCultivationProperties(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  const auto& state = role.state<Cultivation>();
  for (const HeartMethod& method : state.methods) {
    if (method.hero != hero.uid) continue;
    const Row& row = rowOf(world, method);
    const int growth = method.level * row.number(HeartMethodColumn::Growth);
    addToProperty(properties, row.number(HeartMethodColumn::Property), row.number(HeartMethodColumn::Value) + growth);
  }

  const bool isLeadHero = hero.uid == role.heroes.front().uid;
  if (!isLeadHero) return;

  // The attributes that the spirit raises, in the order of their columns: agility, stamina, strength, intelligence.
  constexpr size_t kAttributes[] = {1, 3, 0, 2};
  const Row& spirit = world.tables["PrimordialSpirit"][state.spiritLevel];
  for (size_t i = 0; i < std::size(kAttributes); ++i) {
    properties[kAttributes[i]] += static_cast<float>(spirit.number(SpiritColumn::Bonuses + i));
  }

  for (const uint8_t id : state.properties) {
    if (id == 0) continue;
    const Row& row = world.tables["ReincarnationProperty"][id];
    addToProperty(properties, row.number(RandomPropertyColumn::Property), row.number(RandomPropertyColumn::Value));
  }
}

// Columns of a rebirth's bonus, counted from its first column in ReincarnationSpirit.
namespace RebirthBonusOffset {
enum : size_t { Property = 0, Percent = 1, Width = 2 };
}

// Adds the bonuses of all rebirths to the lead hero's properties. They are percentages of what he has without them.
void addRebirthBonuses(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  constexpr size_t kBonuses = 3;
  constexpr size_t kFirstFraction = 18;  // this property and all later ones are fractions themselves
  const bool isLeadHero = hero.uid == role.heroes.front().uid;
  if (!isLeadHero) return;

  const Properties before = properties;
  for (int number = 1; number <= role.state<Cultivation>().rebirths; ++number) {
    const Row& rebirth = rebirthRow(world, number);
    for (size_t i = 0; i < kBonuses; ++i) {
      const size_t column = ReincarnationLevelColumn::Bonuses + RebirthBonusOffset::Width * i;
      const auto property = static_cast<size_t>(rebirth.number(column + RebirthBonusOffset::Property));
      const float fraction = static_cast<float>(rebirth.number(column + RebirthBonusOffset::Percent)) / 100;
      const bool isFraction = property >= kFirstFraction;
      properties.at(property) += isFraction ? fraction : before[property] * fraction;

      // The table names only the highest damage of an attack, but the lowest damage rises with it.
      const bool isDamage = property == Properties::HighAttack;
      if (isDamage) properties[Properties::LowAttack] += before[Properties::LowAttack] * fraction;
    }
  }
}

// --- Events ---

void onLogin(Session& session) {
  releaseMethodsOfMissingHeroes(*session.role);
  const bool isAnyConverted = storeSurplus(session.world, session.role->state<Cultivation>());
  if (isAnyConverted) session.send(2, ConvertMethod);
  sendHeartMethods(session);
  sendReincarnation(session);
}

void onDayStart(World&, Role& role) {
  Cultivation& state = role.state<Cultivation>();
  state.resets = 0;
  state.draws = 0;
}

void onHeroesRemoved(Session& session) {
  const bool isAnyReleased = releaseMethodsOfMissingHeroes(*session.role);
  if (isAnyReleased) sendHeartMethods(session);
}

constexpr uint16_t kSpiritPill = 10710;

const AddArea cultivation({
    .requestHandlers = {{2, Practise, practise},
                        {2, RaiseMethod, raiseMethod},
                        {2, ConvertMethod, convertMethod},
                        {2, ReincarnationState, [](Session& session, Reader&) { sendReincarnation(session); }},
                        {2, ResetStages, resetStages},
                        {2, DrawProperty, drawProperty},
                        {2, Reincarnate, reincarnate}},
    .uses = {{.item = kSpiritPill, .happens = feedPills, .refuses = refusePills}},
    .onLogin = onLogin,
    .onDayStart = onDayStart,
    .sendNewDay = sendReincarnation,
    .onBreakthrough = keepPractising,
    .onHeroesRemoved = onHeroesRemoved,
    .addProperties = addCultivationProperties,
    .multiplyProperties = addRebirthBonuses,
});

}  // namespace

// --- Functions for other areas ---

int difficulty(const World& world, const Role& role) {
  return rebirthRow(world, role.state<Cultivation>().rebirths).number(ReincarnationLevelColumn::Chapter);
}

void sendHeartMethods(Session& session) {
  const auto& state = session.role->state<Cultivation>();
  Body body;
  body.i32(state.stored).u8(static_cast<uint8_t>(state.methods.size()));
  for (const HeartMethod& method : state.methods) {
    body.u32(method.id)
        .u32(static_cast<uint32_t>(method.level))
        .u32(static_cast<uint32_t>(method.experience))
        .u64(method.uid)
        .u64(method.hero)
        .u8(method.slot);
  }
  session.send(2, MethodList, body);
}

void sendReincarnation(Session& session) {
  const World& world = session.world;
  const Role& role = *session.role;
  const auto& state = role.state<Cultivation>();

  // After the last rebirth, the spirit can't rise any more. The client then shows it as complete.
  const bool canSpiritRise = hasNextRebirth(world, state);
  const int experience = canSpiritRise ? state.spiritExperience : experienceForNextSpiritLevel(world, state);
  const int stagesOfAllDifficulties = state.stagesWon + kReincarnationStages * difficulty(world, role);
  const auto& [firstProperty, secondProperty, thirdProperty] = state.properties;
  session.send(2, ReincarnationState,
               Body()
                   .u8(static_cast<uint8_t>(state.rebirths))
                   .u8(firstProperty)
                   .u8(secondProperty)
                   .u8(thirdProperty)
                   .u16(static_cast<uint16_t>(state.spiritLevel))
                   .u16(static_cast<uint16_t>(stagesOfAllDifficulties))
                   .u32(static_cast<uint32_t>(experience))
                   .u8(static_cast<uint8_t>(state.resets))
                   .u16(static_cast<uint16_t>(state.draws))
                   .u16(static_cast<uint16_t>(state.highestStage)));
}

}  // namespace peer
