// Story battles: the fight, what it brings, and the record that clients play back.
#include <algorithm>

#include "peer/Area.h"
#include "peer/Deal.h"
#include "peer/Reports.h"

namespace peer {
namespace {

constexpr int kWinsToPassChapter = 3;
constexpr int kDropChance = 25;

// Milliseconds by which a client's clock may run ahead.
constexpr int64_t kTolerance = 1000;

struct Battle {
  int chapter = 0;
  bool boss = false;
  int mission = 0;
  std::vector<Fighter> heroes;
  std::vector<Fighter> monsters;
  FightRecord record;
};

struct Spoils {
  std::vector<Gain> things;  // in the bag already
  std::vector<Chest> chests;
  uint32_t silver = 0;
  uint32_t experience = 0;
  bool risen = false;  // to another level

  int pieces() const { return static_cast<int>(things.size() + chests.size()); }
};

std::vector<int> missionsOf(const Row& chapter) { return chapter.numbers(14, 20); }
std::vector<int> monstersOf(const Row& mission) { return mission.numbers(20, 8, 3); }

std::vector<Fighter> lineup(const World& world, const Role& role) {
  std::vector<Fighter> fighters;
  for (const Hero& hero : role.heroes) {
    if (hero.position == Hero::kResting) continue;
    std::vector<int> skills;
    for (const uint64_t uid : hero.battleSkills) {
      if (const Skill* skill = find(role.skills, uid)) skills.push_back(skill->id);
    }
    fighters.emplace_back(static_cast<uint8_t>(hero.position), hero.id, strength(world, role, hero), std::move(skills));
  }
  std::ranges::sort(fighters, {}, &Fighter::slot);
  return fighters;
}

// A mission is as hard as the level of its monsters says, however many they are; but they have good days and bad days.
std::vector<Fighter> opponents(World& world, const std::vector<int>& monsters, bool boss) {
  // Clients put a boss and its followers into the last places.
  const size_t firstSlot = boss ? 13 : 8;
  const size_t count = std::min(monsters.size(), 16 - firstSlot);
  const double strength = (boss ? 170 : world.random.between(80, 190)) / 100.0 / static_cast<double>(count);
  std::vector<Fighter> fighters;
  for (size_t i = 0; i < count; ++i) {
    fighters.push_back(monsterFighter(world.tables, static_cast<uint8_t>(firstSlot + i), monsters[i], strength));
  }
  return fighters;
}

void sendUnits(Session& session, const Battle& battle) {
  Body body;
  body.u8(static_cast<uint8_t>(battle.heroes.size() + battle.monsters.size()));
  for (const auto* side : {&battle.heroes, &battle.monsters}) {
    // The two fields after the life heal a unit in every round: nobody does here.
    for (const Fighter& fighter : *side)
      body.u16(fighter.id).i32(fighter.fullLife).u32(0).u32(0);
  }
  session.send(8, 2, body);
}

std::string packed(const FightRecord::Round& round) {
  Body body;
  body.u8(static_cast<uint8_t>(round.size()));
  for (const FightRecord::Action& action : round) {
    body.u8(action.slot).u16(action.skill).i32(action.ownChange).u8(static_cast<uint8_t>(action.targets.size()));
    for (const uint32_t state : action.states)
      body.u32(state);
    for (const auto& target : action.targets)
      body.u8(target.slot).u8(target.flags).i32(target.change);
  }
  return body.bytes();
}

// In as many packets as the rounds take.
void sendRecord(Session& session, const Battle& battle) {
  constexpr uint8_t kAgainstMonsters = 1, kStory = 1, kBoss = 5;
  constexpr size_t kFirstHead = 28;
  std::vector<std::string> rounds;
  for (const FightRecord::Round& round : battle.record.rounds)
    rounds.push_back(packed(round));

  for (size_t next = 0; next < rounds.size();) {
    const bool first = next == 0;
    std::string bytes;
    uint8_t count = 0;
    while (next < rounds.size() && (count == 0 || kFirstHead + bytes.size() + rounds[next].size() <= kLongestBody) &&
           !(session.misbehaviour.shortPackets && count == 1)) {
      bytes += rounds[next++];
      ++count;
    }
    Body body;
    body.u8(first).u8(count).u8(battle.record.stars).u8(static_cast<uint8_t>(rounds.size()));
    if (first) {
      body.u8(kAgainstMonsters).u8(battle.boss ? kBoss : kStory);
      body.u16(static_cast<uint16_t>(battle.chapter)).u16(battle.boss).u16(static_cast<uint16_t>(battle.mission));
      body.to(kFirstHead);
    }
    session.send(8, 3, body.raw(bytes));
  }
}

// Puts into the bag what the monsters leave behind.
void plunder(World& world, Role& role, int drops, Spoils& spoils) {
  const Row& row = world.tables["DesignDrop"][drops];
  for (int i = 0; i < row.number(1); ++i) {
    const size_t column = 2 + 4 * static_cast<size_t>(i);
    const Thing thing = thingAt(row, column);
    const bool isHero = thing.kind == Thing::Hero;
    if (thing.kind != Thing::Item && thing.kind != Thing::Equipment && !isHero) continue;
    if (!world.random.chance(isHero ? row.number(column + 3) : kDropChance)) continue;
    if (const int key = thing.kind == Thing::Item ? world.tables["ItemBaseData"][thing.id].number(28) : 0) {
      const bool open = role.takeItem(static_cast<uint16_t>(key));
      spoils.chests.push_back({thing.id, open ? static_cast<uint32_t>(world.random.between(50, 200)) : 0});
      spoils.silver += spoils.chests.back().silver;
      if (open) continue;
    }
    give(world, role, thing, spoils.things);
  }
}

// A won boss battle opens the next chapter; so do some ordinary ones, once the level is right.
void openNextChapter(const World& world, Role& role, const Battle& battle) {
  const Table& chapters = world.tables["StoryBaseData"];
  const int next = role.highestChapter + 1;
  if (battle.chapter != role.highestChapter || !chapters.has(next)) return;
  const bool ready = role.chapters[battle.chapter].wins >= kWinsToPassChapter && role.level >= chapters[next].number(3);
  if (battle.boss || ready) role.chapter = role.highestChapter = next;
}

void win(World& world, Role& role, int mission, Spoils& spoils) {
  const Row& row = world.tables["MissionBaseData"][mission];
  plunder(world, role, row.number(14), spoils);
  spoils.silver += static_cast<uint32_t>(row.number(11));
  spoils.experience += static_cast<uint32_t>(row.number(9));
}

// Gives the role what it has won in a chapter.
void pay(const World& world, Role& role, ChapterRecord& past, Spoils& spoils) {
  spoils.risen = gainExperience(world, role, spoils.experience);
  role.silver += spoils.silver;
  past.drops += spoils.pieces();
  past.silver += spoils.silver;
  past.experience += spoils.experience;
}

// Writes down what the battle has changed.
Spoils settle(World& world, Role& role, const Battle& battle) {
  Spoils spoils;
  role.chapter = battle.chapter;
  role.lastBattle = world.now();
  ChapterRecord& past = role.chapters[battle.chapter];
  ++past.fights;
  if (battle.record.stars > 0) {
    win(world, role, battle.mission, spoils);
    pay(world, role, past, spoils);
    if (battle.boss) --role.bossAttempts;
    ++past.wins;
    role.did(battle.boss ? Deed::BossFight : Deed::Battle);
    openNextChapter(world, role, battle);
  }
  return spoils;
}

void fightStory(Session& session, Reader& request) {
  World& world = session.world;
  Role& role = *session.role;
  Battle battle;
  battle.chapter = request.u16();
  battle.boss = request.u16() != 0;

  if (battle.chapter > role.highestChapter) return session.refuse(Refusal::NotOpen);
  const int64_t next = role.lastBattle + battleInterval(world, battle.chapter) * int64_t{1000};
  if (world.now() + kTolerance < next) return session.refuse(Refusal::TooEarly);
  const Row& chapter = world.tables["StoryBaseData"][battle.chapter];
  const std::vector<int> missions = missionsOf(chapter);
  if (battle.boss) {
    battle.mission = chapter.number(12);
  } else if (!missions.empty()) {
    battle.mission = world.random.oneOf(missions);
  }
  const std::vector<int> monsters = monstersOf(world.tables["MissionBaseData"][battle.mission]);
  if (monsters.empty() || (battle.boss && role.bossAttempts == 0)) return session.refuse(Refusal::NotPossible);

  battle.heroes = lineup(world, role);
  battle.monsters = opponents(world, monsters, battle.boss);
  sendUnits(session, battle);
  battle.record = fight(battle.heroes, battle.monsters, world.tables["SkillBaseData"], world.random);
  const Spoils spoils = settle(world, role, battle);

  // The loot comes before the record, so that clients can show it when the playback has ended.
  if (spoils.pieces() > 0) sendGains(session, spoils.things);
  sendRecord(session, battle);
  sendMoney(session);
  sendLevel(session);
  if (spoils.risen) callAreas(&Area::levelRisen, session);
  sendChapter(session, spoils.chests);
}

// --- Battles that nobody watches ---

void sendSweep(Session& session, const Spoils& spoils, int battles) {
  constexpr size_t kTiers = 5;  // of equipment; here all of it is of the first
  const int seconds = battles * battleInterval(session.world, session.role->chapter);
  const auto isPiece = [](const Gain& gain) { return gain.thing.kind == Thing::Equipment; };
  Body body;
  body.u32(spoils.experience).u32(spoils.silver);
  body.u32(static_cast<uint32_t>(seconds)).u32(static_cast<uint32_t>(battles));
  body.i16(static_cast<int16_t>(std::ranges::count_if(spoils.things, isPiece))).i16(0).zeros((kTiers - 1) * 4);
  session.send(8, 8, body.raw(chestList(spoils.chests)));
}

// Many battles at once, won as often as those before. The first of a day are free.
void fightQuickly(Session& session, Reader& request) {
  constexpr int kBattles = 20;
  World& world = session.world;
  Role& role = *session.role;
  const auto past = role.chapters.find(request.u16());
  const std::vector<int> missions = missionsOf(world.tables["StoryBaseData"][role.chapter]);
  if (past == role.chapters.end() || past->first != role.chapter || missions.empty())
    return session.refuse(Refusal::NotOpen);

  const Table& offers = world.tables["Fastbattlebuyvip"];  // by VIP level
  const Table& prices = world.tables["Fastbattlebuy"];     // of the first that is not free, the second, ...
  const Row& offer = offers.at(std::min<size_t>(role.vip, offers.size() - 1));
  const int bought = static_cast<int>(role.quickBattles), paid = bought - offer.number(2);
  const int price = paid < 0 ? 0 : prices.at(std::min<size_t>(paid, prices.size() - 1)).number(1);
  Deal deal(session);
  deal.needs(bought < offer.number(1), Refusal::DoneForToday).takes(ingots(static_cast<uint32_t>(price)));
  if (!deal.done()) return;
  ++role.quickBattles;

  ChapterRecord& record = past->second;
  const int64_t wins = kBattles * record.wins / record.fights;
  Spoils spoils;
  for (int64_t i = 0; i < wins; ++i)
    win(world, role, world.random.oneOf(missions), spoils);
  pay(world, role, record, spoils);
  record.fights += kBattles;
  record.wins += wins;

  session.send(8, 7, Body().u32(role.quickBattles).zeros(4));
  if (spoils.pieces() > 0) sendGains(session, spoils.things);
  sendMoney(session);
  sendLevel(session);
  if (spoils.risen) callAreas(&Area::levelRisen, session);
  sendSweep(session, spoils, kBattles);
}

void renewAttempts(World&, Role& role) {
  role.bossAttempts = 3;
  role.quickBattles = 0;
}

const AddArea battle({
    .answers = {{8, 1, fightStory}, {8, 7, fightQuickly}},
    .newDay = renewAttempts,
    .dayTurned = sendPoints,
});

}  // namespace
}  // namespace peer
