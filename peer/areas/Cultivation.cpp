// Heart methods, and the reincarnation of the lead hero.
//
// Heart methods are techniques that heroes practise for better properties. Each hero has seven slots for them. The
// player can convert a method to stored experience, and use this experience to raise the levels of other methods.
//
// The lead hero can be reborn several times. Each rebirth raises some of his properties by a percentage. It costs
// items, and requires a certain level of his *reincarnation spirit*. The player raises this spirit by feeding pills to
// it. He gets the pills at the stages of the reincarnation, which he fights one after another (see Reincarnation.cpp).
// After four stages or more, he can *reset* them: he begins with the first stage again, and gets a reward for those
// that he has won.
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

// Sub ids of main id 2.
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

// Lets a hero practise a method in one of his slots. The method replaces the former one in this slot.
void practise(Session& session, Reader& request) {
  constexpr int kSlots = 7;
  Role& role = *session.role;
  auto& methods = role.state<Cultivation>().methods;
  const Hero* hero = find(role.heroes, request.u64());
  HeartMethod* method = find(methods, request.u64());
  request.u64();  // the former method, which the server finds by the slot
  const uint8_t slot = request.u8();
  const bool isSlotValid = slot >= 1 && slot <= kSlots;
  if (!hero || !method || !isSlotValid) return session.refuse(Refusal::NotPossible);

  for (HeartMethod& other : methods) {
    if (other.hero == hero->uid && other.slot == slot) stopPractising(other);
  }
  method->hero = hero->uid;
  method->slot = slot;

  // When the client receives the reply, it shows how the properties have changed. So the new ones must arrive before.
  sendHeroProperties(session, *hero);
  sendHeartMethods(session);
  session.send(2, Practise);
}

// Gives stored experience to a method: as much as the method needs for its next level, or all if there isn't enough.
// Clients only offer this for methods that a hero practises.
void raiseMethod(Session& session, Reader& request) {
  constexpr int kHighestLevel = 10;
  Role& role = *session.role;
  Cultivation& state = role.state<Cultivation>();
  HeartMethod* method = find(state.methods, request.u64());
  const Hero* hero = method ? find(role.heroes, method->hero) : nullptr;
  const bool canRise = hero && method->level < kHighestLevel;
  if (!canRise || state.stored == 0) return session.refuse(Refusal::NotPossible);

  const Row& row = rowOf(session.world, *method);
  const int experienceOfLevel = experienceAtLevel(row, method->level + 1) - experienceAtLevel(row, method->level);
  const int needed = experienceOfLevel - method->experience;
  const int used = std::min(needed, state.stored);
  state.stored -= used;
  method->experience += used;
  const bool isLevelReached = used == needed;
  if (isLevelReached) {
    ++method->level;
    method->experience = 0;
  }

  // When the client receives the reply, it finds out from the list of methods whether the level has risen. So the list
  // must arrive before.
  sendHeroProperties(session, *hero);
  sendHeartMethods(session);
  session.send(2, RaiseMethod);
}

// Converts a method that no hero practises to stored experience.
void convertMethod(Session& session, Reader& request) {
  Cultivation& state = session.role->state<Cultivation>();
  const uint64_t uid = request.u64();
  const HeartMethod* method = find(state.methods, uid);
  const bool canConvert = method && method->hero == 0;
  if (!canConvert) return session.refuse(Refusal::NotPossible);

  state.stored += storedExperienceOf(session.world, *method);
  std::erase_if(state.methods, [uid](const HeartMethod& other) { return other.uid == uid; });
  session.send(2, ConvertMethod);
  sendHeartMethods(session);
}

// Lets a hero go on practising his methods after a breakthrough, which has given him a new unique id.
void moveMethodsToNewUid(Session& session, uint64_t formerUid, const Hero& hero) {
  bool hasMethods = false;
  for (HeartMethod& method : session.role->state<Cultivation>().methods) {
    if (method.hero != formerUid) continue;
    method.hero = hero.uid;
    hasMethods = true;
  }
  if (hasMethods) sendHeartMethods(session);
}

// Frees the methods of heroes whom the player no longer has, so that other heroes can practise them. Returns whether
// any method was freed.
bool freeMethodsOfMissingHeroes(Role& role) {
  bool isAnyFreed = false;
  for (HeartMethod& method : role.state<Cultivation>().methods) {
    const bool isHeroMissing = method.hero != 0 && !find(role.heroes, method.hero);
    if (!isHeroMissing) continue;
    stopPractising(method);
    isAnyFreed = true;
  }
  return isAnyFreed;
}

// --- The reincarnation spirit ---

// The names of two tables mislead: PrimordialSpirit has the levels of the reincarnation spirit, and ReincarnationSpirit
// has the rebirths.

// PrimordialSpirit, by level of the reincarnation spirit: the experience for the next level, and the bonuses for the
// four attributes.
namespace SpiritColumn {
enum : size_t { Experience = 1, Bonuses = 2 };
}

// Returns the row of a rebirth. Rebirths are numbered from 1. The row is empty if there is no such rebirth.
const Row& rebirthRow(const World& world, int number) { return world.tables["ReincarnationSpirit"][number]; }

const Row& nextRebirthRow(const World& world, const Cultivation& state) {
  return rebirthRow(world, state.rebirths + 1);
}

bool hasNextRebirth(const World& world, const Cultivation& state) {
  return nextRebirthRow(world, state).number(RebirthColumn::Id) != 0;
}

// Returns the highest level that the spirit can reach now, which is the required level for the next rebirth. Returns 0
// after the last rebirth.
int spiritLevelLimit(const World& world, const Cultivation& state) {
  return nextRebirthRow(world, state).number(RebirthColumn::SpiritLevel);
}

// Returns the experience that the spirit needs for its next level.
int experienceForNextSpiritLevel(const World& world, const Cultivation& state) {
  return world.tables["PrimordialSpirit"][state.spiritLevel].number(SpiritColumn::Experience);
}

// Returns why the player can't feed pills to the spirit now, or nothing if he can. While the spirit can't rise, the
// pills would be wasted.
std::optional<Refusal> findPillRefusal(const World& world, const Role& role) {
  const auto& state = role.state<Cultivation>();
  const bool canRise = state.spiritLevel < spiritLevelLimit(world, state);
  if (canRise) return {};
  return Refusal::NotPossible;
}

// Feeds pills to the reincarnation spirit. Until the next rebirth, the spirit can't rise above a certain level. At this
// level, it keeps the remaining experience for later, but at most as much as the next level requires.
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

// Returns the number of the last stage that the player has won. If he has won no stage of his difficulty yet, returns
// the number before its first stage: that of the last stage of the easier difficulty, or 0.
int lastStageWon(const World& world, const Role& role) { return nextReincarnationStage(world, role) - 1; }

// ReincarnationLevelReset: the rewards for won stages.
namespace StageRewardColumn {
enum : size_t { Item = 2, ItemCount = 3 };
}

// ReincarnationLevelResetVip, by VIP level: how often the player can reset the stages.
namespace ResetVipColumn {
enum : size_t { ResetsPerDay = 1 };
}

// Number of stages that the player must win before he can reset them, or get a reward for them at a rebirth.
constexpr int kFewestRewardedStages = 4;

// Returns the reward for the stages that the player has won. He gets it when a reset or a rebirth takes him back to the
// first stage. The reward depends on the last stage that he has won.
Thing rewardForStages(const World& world, const Role& role) {
  const Row& lastStage = world.tables["Reincarnation"][lastStageWon(world, role)];
  const Row& row = world.tables["ReincarnationLevelReset"][lastStage.number(ReincarnationStageColumn::ResetReward)];
  return item(idAt(row, StageRewardColumn::Item), amountAt(row, StageRewardColumn::ItemCount));
}

void sendRewardForStages(Session& session, const Gain& reward) {
  constexpr uint8_t kRewardCount = 1;
  session.send(2, ResetStages, Body().u8(kRewardCount).raw(rewardRecord(reward).bytes()));
}

// Lets the player begin with the first stage again, and gives him the reward for the stages that he has won.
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

// Lets the lead hero be reborn, for some items. Afterwards, the player begins with the first stage again. If he has won
// enough stages for a reset, he also gets the same reward as for a reset.
void reincarnate(Session& session, Reader&) {
  const World& world = session.world;
  Cultivation& state = session.role->state<Cultivation>();
  const Row& rebirth = nextRebirthRow(world, state);
  const uint16_t itemId = idAt(rebirth, RebirthColumn::Item);
  const uint32_t itemCount = amountAt(rebirth, RebirthColumn::ItemCount);
  const bool isSpiritReady = state.spiritLevel >= rebirth.number(RebirthColumn::SpiritLevel);
  const bool hasRewardedStages = state.stagesWon >= kFewestRewardedStages;
  Transaction transaction(session);
  transaction.require(hasNextRebirth(world, state) && isSpiritReady, Refusal::NotPossible)
      .addCost(item(itemId, itemCount));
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

// Propertyextract: the prices in ingots of the day's first draw, of the second one, and so on.
namespace DrawPriceColumn {
enum : size_t { Ingots = 1 };
}

// ReincarnationProperty: the properties that the player can draw, and the points that they add.
namespace RandomPropertyColumn {
enum : size_t { Id = 0, Property = 3, Points = 4 };
}

// Returns the price of the next draw. All draws after the last price in the table cost the same.
Thing nextDrawPrice(const World& world, const Cultivation& state) {
  const Table& prices = world.tables["Propertyextract"];
  const size_t index = std::min(static_cast<size_t>(state.draws), prices.size() - 1);
  return ingots(amountAt(prices.at(index), DrawPriceColumn::Ingots));
}

// Draws a random property for a slot. It always differs from the former property in this slot, because the player pays
// for a change.
void drawProperty(Session& session, Reader& request) {
  World& world = session.world;
  Cultivation& state = session.role->state<Cultivation>();
  const uint8_t slot = request.u8();

  // The first slot is always open. Each further slot opens when the slot before it has a property.
  const bool isSlotValid = slot < state.properties.size();
  const bool isSlotOpen = isSlotValid && (slot == 0 || state.properties[slot - 1u] != 0);
  Transaction transaction(session);
  transaction.require(isSlotOpen, Refusal::NotPossible).addCost(nextDrawPrice(world, state));
  if (!transaction.commit()) return;

  ++state.draws;
  std::vector<uint8_t> candidates;  // ids in ReincarnationProperty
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

bool isLeadHero(const Role& role, const Hero& hero) { return hero.uid == role.heroes.front().uid; }

// Adds points to a property. Does nothing if a table names a property that doesn't exist.
void addToProperty(Properties& properties, int property, int points) {
  const bool isValid = property >= 0 && static_cast<size_t>(property) < properties.size();
  if (isValid) properties[static_cast<size_t>(property)] += static_cast<float>(points);
}

void addHeartMethodEffects(const World& world, const Cultivation& state, const Hero& hero, Properties& properties) {
  for (const HeartMethod& method : state.methods) {
    if (method.hero != hero.uid) continue;
    const Row& row = rowOf(world, method);
    const int growth = method.level * row.number(HeartMethodColumn::Growth);
    addToProperty(properties, row.number(HeartMethodColumn::Property), row.number(HeartMethodColumn::Value) + growth);
  }
}

void addReincarnationSpiritEffects(const World& world, const Cultivation& state, Properties& properties) {
  // The attributes in the order of the table's columns.
  constexpr size_t kAttributes[] = {Properties::Agility, Properties::Stamina, Properties::Strength,
                                    Properties::Intelligence};
  const Row& row = world.tables["PrimordialSpirit"][state.spiritLevel];
  for (size_t i = 0; i < std::size(kAttributes); ++i) {
    properties[kAttributes[i]] += static_cast<float>(row.number(SpiritColumn::Bonuses + i));
  }
}

void addRandomPropertyEffects(const World& world, const Cultivation& state, Properties& properties) {
  for (const uint8_t id : state.properties) {
    if (id == 0) continue;
    const Row& row = world.tables["ReincarnationProperty"][id];
    addToProperty(properties, row.number(RandomPropertyColumn::Property), row.number(RandomPropertyColumn::Points));
  }
}

void addCultivationProperties(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  const auto& state = role.state<Cultivation>();
  addHeartMethodEffects(world, state, hero, properties);
  if (!isLeadHero(role, hero)) return;
  addReincarnationSpiritEffects(world, state, properties);
  addRandomPropertyEffects(world, state, properties);
}

// Returns by how much a bonus of a rebirth raises a property. `bonus` is a fraction, such as 0.1 for 10 percent, and
// `value` is the property's value without rebirths.
float rebirthIncrease(size_t property, float value, float bonus) {
  // The properties from this index on are fractions themselves, such as the part of the damage that the hero avoids.
  // The bonus is added to them as it is.
  constexpr size_t kFirstFraction = 18;
  return property >= kFirstFraction ? bonus : value * bonus;
}

// Adds the bonuses of all rebirths to the lead hero's properties.
void addRebirthBonuses(const World& world, const Role& role, const Hero& hero, Properties& properties) {
  // ReincarnationSpirit has three bonuses for each rebirth, with two columns each.
  constexpr size_t kBonuses = 3;
  enum : size_t { Property = 0, Percent = 1, Width = 2 };
  if (!isLeadHero(role, hero)) return;

  const Properties withoutRebirths = properties;
  for (int number = 1; number <= role.state<Cultivation>().rebirths; ++number) {
    const Row& rebirth = rebirthRow(world, number);
    for (size_t i = 0; i < kBonuses; ++i) {
      const size_t column = RebirthColumn::Bonuses + Width * i;
      const auto property = static_cast<size_t>(rebirth.number(column + Property));
      const float bonus = static_cast<float>(rebirth.number(column + Percent)) / 100;
      properties.at(property) += rebirthIncrease(property, withoutRebirths.at(property), bonus);

      // The table names only the highest damage of an attack, but the lowest damage rises with it.
      const bool isDamage = property == Properties::HighAttack;
      if (isDamage) properties[Properties::LowAttack] += withoutRebirths[Properties::LowAttack] * bonus;
    }
  }
}

// --- Events ---

void onLogin(Session& session) {
  freeMethodsOfMissingHeroes(*session.role);

  // A saved game can have more methods than a role may own. The surplus ones are converted to stored experience. The
  // client shows the same tip as if the player had converted them himself.
  const bool isAnyConverted = convertSurplusMethods(session.world, session.role->state<Cultivation>());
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
  const bool isAnyFreed = freeMethodsOfMissingHeroes(*session.role);
  if (isAnyFreed) sendHeartMethods(session);
}

const AddArea cultivation({
    .requestHandlers = {{2, Practise, practise},
                        {2, RaiseMethod, raiseMethod},
                        {2, ConvertMethod, convertMethod},
                        {2, ReincarnationState, [](Session& session, Reader&) { sendReincarnation(session); }},
                        {2, ResetStages, resetStages},
                        {2, DrawProperty, drawProperty},
                        {2, Reincarnate, reincarnate}},
    .itemEffects = {{.item = kSpiritPill, .applyEffect = feedPills, .findRefusal = findPillRefusal}},
    .onLogin = onLogin,
    .onDayStart = onDayStart,
    .sendNewDay = sendReincarnation,
    .onBreakthrough = moveMethodsToNewUid,
    .onHeroesRemoved = onHeroesRemoved,
    .addProperties = addCultivationProperties,
    .multiplyProperties = addRebirthBonuses,
});

}  // namespace

// --- Functions for other areas ---

int nextReincarnationStage(const World& world, const Role& role) {
  const auto& state = role.state<Cultivation>();
  const int difficulty = rebirthRow(world, state.rebirths).number(RebirthColumn::Difficulty);  // 0 to 2
  const int stagesOfEasierDifficulties = kStagesPerDifficulty * difficulty;
  return stagesOfEasierDifficulties + state.stagesWon + 1;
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

  // After the last rebirth, the spirit can't rise any more. The message then has the full experience of its level, so
  // that the client shows the spirit as complete.
  const bool canSpiritRise = hasNextRebirth(world, state);
  const int experience = canSpiritRise ? state.spiritExperience : experienceForNextSpiritLevel(world, state);
  const auto& [firstProperty, secondProperty, thirdProperty] = state.properties;
  session.send(2, ReincarnationState,
               Body()
                   .u8(static_cast<uint8_t>(state.rebirths))
                   .u8(firstProperty)
                   .u8(secondProperty)
                   .u8(thirdProperty)
                   .u16(static_cast<uint16_t>(state.spiritLevel))
                   .u16(static_cast<uint16_t>(lastStageWon(world, role)))
                   .u32(static_cast<uint32_t>(experience))
                   .u8(static_cast<uint8_t>(state.resets))
                   .u16(static_cast<uint16_t>(state.draws))
                   .u16(static_cast<uint16_t>(state.highestStage)));
}

}  // namespace peer
