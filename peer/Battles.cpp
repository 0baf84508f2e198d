#include "peer/Battles.h"

#include <algorithm>

#include "peer/Columns.h"

namespace peer {
namespace {

// --- Monsters ---

// Returns how many lead heroes are as strong as a full lineup of this level.
double leadHeroesPerLineup(const World& world, int level) {
  constexpr double kLeadHeroesPerPartner = 0.5;  // partners wear less equipment
  const int partners = openLineupSlots(world, level) - 1;
  return 1 + partners * kLeadHeroesPerPartner;
}

// Returns the factor by which all monsters of a battle are stronger than usual. In idle battles, it is partly random.
double drawStrength(const Encounter& encounter, Random& random) {
  const bool isIdleBattle = encounter.kind == Encounter::Story;
  const int randomPercent = isIdleBattle ? random.between(80, 120) : 100;
  return encounter.strength * randomPercent / 10000.0;  // both factors are percentages
}

// Returns the monsters of a battle. However many they are, all of them together are as strong as a full lineup of their
// level.
std::vector<Fighter> createMonsters(const World& world, const Encounter& encounter, Random& random) {
  // Clients move a chapter's boss and its followers to the last slots.
  constexpr size_t kFirstSlot = 8, kFirstBossSlot = 13, kSlotsEnd = 16;
  constexpr size_t kMaxMonsters = 8;
  const size_t firstSlot = encounter.kind == Encounter::StoryBoss ? kFirstBossSlot : kFirstSlot;

  const Row& mission = world.tables["MissionBaseData"][encounter.mission];
  const std::vector<int> ids =
      mission.nonZeroNumbers(MissionColumn::Monsters, kMaxMonsters, MissionColumn::MonsterWidth);
  const size_t count = std::min(ids.size(), kSlotsEnd - firstSlot);

  const double strength = drawStrength(encounter, random);
  std::vector<Fighter> monsters;
  for (size_t i = 0; i < count; ++i) {
    const int level = world.tables["MonsterBaseData"][ids[i]].number(MonsterColumn::Level);
    const double heroesPerMonster = leadHeroesPerLineup(world, level) / static_cast<double>(count);
    const auto slot = static_cast<uint8_t>(firstSlot + i);
    monsters.push_back(makeMonster(world.tables, slot, ids[i], heroesPerMonster, strength));
  }
  return monsters;
}

// --- Messages ---

// Sends the record of a battle, and says where it has taken place.
void sendBattleRecord(Session& session, const Encounter& encounter, const FightRecord& record) {
  constexpr uint8_t kAgainstMonsters = 1;
  const bool isBoss = encounter.kind == Encounter::StoryBoss;
  Body origin;
  origin.u8(kAgainstMonsters).u8(encounter.kind).u16(static_cast<uint16_t>(encounter.place));
  origin.u16(isBoss).u16(static_cast<uint16_t>(encounter.mission)).zeros(16);
  sendRecord(session, record, origin);
}

// Sends a chapter with the statistics of its idle battles, and a list of chests.
void sendStatistics(Session& session, int chapter, std::span<const Chest> chests) {
  constexpr int kSecondsPerHour = 3600;
  const auto found = session.role->chapters.find(chapter);
  const ChapterRecord record = found == session.role->chapters.end() ? ChapterRecord{} : found->second;

  // Divisors of the averages below. They are at least 1, even before the first battle.
  const int64_t fights = std::max<int64_t>(record.fights, 1);
  const int64_t fightsWithCountedPieces = std::max<int64_t>(record.fights - record.unsearched, 1);

  const int secondsPerFight = battleInterval(session.world, chapter);
  const int fightsPerHour = kSecondsPerHour / std::max(secondsPerFight, 1);
  const int64_t winPercent = (100 * record.wins + record.fights / 2) / fights;  // rounded
  // Found pieces per battle, in hundredths of a percent. `pieces` counts hundredths of a piece already.
  const int64_t dropRate = 100 * record.pieces / fightsWithCountedPieces;
  const int64_t experiencePerHour = fightsPerHour * (record.experience / fights);
  const int64_t silverPerHour = fightsPerHour * (record.silver / fights);

  Body body;
  body.u16(static_cast<uint16_t>(chapter)).zeros(4);
  body.u16(static_cast<uint16_t>(fightsPerHour)).u16(static_cast<uint16_t>(secondsPerFight));
  body.u16(static_cast<uint16_t>(winPercent)).u16(static_cast<uint16_t>(dropRate));
  body.u32(static_cast<uint32_t>(experiencePerHour)).u32(static_cast<uint32_t>(silverPerHour));
  session.send(2, 11, body.raw(chestList(chests)));
}

}  // namespace

// --- Battles ---

FightOutcome fight(Session& session, const Encounter& encounter) {
  World& world = session.world;
  Role& role = *session.role;
  const FoughtBattle battle = simulateFight(world, role, encounter, world.random);
  sendUnits(session, {&battle.own, &battle.opponents});

  FightOutcome outcome{.stars = battle.record.stars};
  MissionRewards& rewards = outcome.rewards;

  // In other parts of the game, chests stay closed, because the client doesn't receive a list of them.
  rewards.opensChests = encounter.kind == Encounter::Story || encounter.kind == Encounter::StoryBoss;

  role.lastBattle = world.now();
  if (outcome.stars > 0) {
    addMissionRewards(world, role, encounter.mission, rewards);
    if (encounter.prize.kind != Thing::Nothing) give(world, role, encounter.prize, rewards.things);
    grantRewards(world, role, rewards);
  }

  // Clients need the found objects before the record, because they show them at the end of the playback.
  if (!rewards.things.empty()) sendGains(session, rewards.things);
  sendBattleRecord(session, encounter, battle.record);
  sendRewardEffects(session, rewards);
  return outcome;
}

FoughtBattle simulateFight(const World& world, const Role& role, const Encounter& encounter, Random& random) {
  FoughtBattle battle{.own = lineup(world, role), .opponents = createMonsters(world, encounter, random), .record = {}};
  for (Fighter& hero : battle.own) {
    for (const auto& [property, percent] : encounter.powers) {
      hero.increaseProperty(property, percent);
    }
  }
  battle.record = fight(battle.own, battle.opponents, world.tables, random);
  return battle;
}

// --- Chapters of the story ---

std::vector<int> missionsOf(const World& world, int chapter) {
  constexpr size_t kMaxMissions = 20;
  return world.tables["StoryBaseData"][chapter].nonZeroNumbers(StoryColumn::Missions, kMaxMissions);
}

void sendChapter(Session& session, std::span<const Chest> chests) {
  sendStatistics(session, session.role->chapter, chests);
}

void sendStory(Session& session, std::span<const Chest> chests) {
  const Role& role = *session.role;

  // After the victory over the last boss, `highestChapter` is the number of a chapter that doesn't exist.
  const bool doesHighestExist = session.world.tables["StoryBaseData"].has(role.highestChapter);
  if (role.chapter != role.highestChapter && doesHighestExist) sendStatistics(session, role.highestChapter, {});
  sendChapter(session, chests);
}

BattleForecast forecastBattles(const World& world, const Role& role, int chapter, int maxDefeats) {
  // A forecast with nothing but defeats keeps the idle battles out of a chapter without missions.
  const std::vector<int> missions = missionsOf(world, chapter);
  if (missions.empty()) return {.defeats = BattleForecast::kFights};

  // The simulation has random numbers of its own, so that it doesn't change what happens in the game afterwards.
  Random random(role.level);
  BattleForecast result;
  for (int i = 0; i < BattleForecast::kFights && result.defeats <= maxDefeats; ++i) {
    const int mission = random.oneOf(missions);
    const Encounter encounter{.kind = Encounter::Story, .place = chapter, .mission = mission};
    if (simulateFight(world, role, encounter, random).isWon()) {
      result.experience += world.tables["MissionBaseData"][mission].number(MissionColumn::Experience);
    } else {
      ++result.defeats;
    }
  }
  return result;
}

// The forecast needs many battles, because the servers call this function after each victory. With only a few simulated
// battles, a lineup that is too weak would soon have a lucky forecast.
bool wouldWin(const World& world, const Role& role, int chapter) {
  return forecastBattles(world, role, chapter, BattleForecast::kMaxDefeats).isGoodEnough();
}

// --- Attempts ---

void addBossAttempts(Session& session, uint32_t paidAttempts) {
  Role& role = *session.role;
  StoryBattleState& state = role.state<StoryBattleState>();
  role.bossAttempts += paidAttempts;
  state.attemptsPaidFor += paidAttempts;

  // Clients read the number as a signed byte.
  const auto shownAttempts = static_cast<uint8_t>(std::min<uint32_t>(role.bossAttempts, INT8_MAX));
  const auto purchasesToday = static_cast<uint8_t>(state.bossesBought);
  session.send(2, 35, Body().u8(shownAttempts).u8(purchasesToday));
}

}  // namespace peer
