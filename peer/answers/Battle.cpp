// Story battles: the fight, what it brings, and the record that clients play back.
#include <algorithm>

#include "peer/Fight.h"
#include "peer/answers/Answers.h"
#include "peer/answers/Player.h"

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

struct Loot {
  std::vector<Item> items;  // how many came of each, not how many there are now
  std::vector<Equipment> equipment;
  std::vector<Chest> chests;
  uint32_t silver = 0;

  int pieces() const { return static_cast<int>(items.size() + equipment.size() + chests.size()); }
  void add(uint64_t pile, uint16_t item) {
    const auto known = std::ranges::find(items, pile, &Item::uid);
    if (known != items.end()) {
      ++known->count;
    } else {
      items.push_back({pile, item, 1});
    }
  }
};

std::vector<Fighter> lineup(const Role& role, const Tables& tables) {
  std::vector<Fighter> fighters;
  for (const Hero& hero : role.heroes) {
    if (hero.position == Hero::kResting) continue;
    std::vector<int> skills;
    for (const Skill& skill : hero.skills)
      skills.push_back(skill.id);
    fighters.emplace_back(static_cast<uint8_t>(hero.position), hero.id,
                          heroProperties(rowOf(tables.heroes, hero.id), role.level), std::move(skills));
  }
  std::ranges::sort(fighters, {}, &Fighter::slot);
  return fighters;
}

// A mission is as hard as the level of its monsters says, however many they are; but they have good days and bad days.
std::vector<Fighter> opponents(World& world, const Tables::Mission& mission, bool boss) {
  // Clients put a boss and its followers into the last places.
  const size_t firstSlot = boss ? 13 : 8;
  const size_t count = std::min(mission.monsters.size(), 16 - firstSlot);
  const int percent = boss ? 170 : world.random.between(80, 190);
  std::vector<Fighter> fighters;
  for (size_t i = 0; i < count; ++i) {
    const int id = mission.monsters[i];
    fighters.push_back(monsterFighter(static_cast<uint8_t>(firstSlot + i), id, rowOf(world.tables.monsters, id),
                                      percent / 100.0 / static_cast<double>(count)));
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
void plunder(World& world, Role& role, int drops, Loot& loot) {
  for (const Tables::Drop& drop : rowOf(world.tables.drops, drops)) {
    if (!world.random.chance(kDropChance)) continue;
    const uint16_t id = static_cast<uint16_t>(drop.id);
    if (drop.kind == Tables::Drop::Equipment) {
      Equipment piece{.uid = role.newUid(), .id = id};
      for (int32_t& stat : piece.stats)
        stat = world.random.between(1, 5 + role.level);
      role.equipment.push_back(piece);
      loot.equipment.push_back(piece);
      continue;
    }
    if (const int key = rowOf(world.tables.keys, id)) {
      const bool open = role.takeItem(static_cast<uint16_t>(key));
      loot.chests.push_back({id, open ? static_cast<uint32_t>(world.random.between(50, 200)) : 0});
      loot.silver += loot.chests.back().silver;
      if (open) continue;
    }
    loot.add(role.addItem(id), id);
  }
}

void sendLoot(Session& session, const Loot& loot) {
  constexpr uint8_t kItem = 0, kEquipment = 1;
  Body body;
  body.u16(static_cast<uint16_t>(loot.items.size()));
  for (const Item& item : loot.items)
    body.u16(item.id).u32(item.count).u8(kItem).u64(item.uid);
  body.u16(static_cast<uint16_t>(loot.equipment.size()));
  for (const Equipment& piece : loot.equipment) {
    body.u16(piece.id).u32(1).u8(kEquipment).u64(piece.uid);
    for (const int32_t stat : piece.stats)
      body.i32(stat);
    body.u32(0);  // places for gems
  }
  body.u16(0).u16(0).u16(0).u16(0);  // skills, heroes, an unused number, other things
  session.send(2, 16, body);
}

// A won boss battle opens the next chapter; so do some ordinary ones, once the level is right.
void openNextChapter(Role& role, const Tables& tables, const Battle& battle) {
  const auto next = tables.chapters.upper_bound(role.highestChapter);
  if (battle.chapter != role.highestChapter || next == tables.chapters.end()) return;
  const bool ready = role.chapters[battle.chapter].wins >= kWinsToPassChapter && role.level >= next->second.level;
  if (battle.boss || ready) role.chapter = role.highestChapter = next->first;
}

struct Gain {
  Loot loot;
  uint32_t experience = 0;
  bool risen = false;
};

void win(World& world, Role& role, const Tables::Mission& mission, Gain& gain) {
  plunder(world, role, mission.drops, gain.loot);
  gain.loot.silver += static_cast<uint32_t>(mission.silver);
  gain.experience += static_cast<uint32_t>(mission.experience);
}

// Gives the role what it has won in a chapter. The loot is in the bag already.
void pay(World& world, Role& role, ChapterRecord& past, Gain& gain) {
  gain.risen = role.gainExperience(gain.experience, world.tables.experienceForLevel);
  role.silver += gain.loot.silver;
  past.drops += gain.loot.pieces();
  past.silver += gain.loot.silver;
  past.experience += gain.experience;
}

// Writes down what the battle has changed.
Gain settle(World& world, Role& role, const Battle& battle) {
  Gain gain;
  role.chapter = battle.chapter;
  role.lastBattle = wallClock();
  ChapterRecord& past = role.chapters[battle.chapter];
  ++past.fights;
  if (battle.record.stars > 0) {
    win(world, role, rowOf(world.tables.missions, battle.mission), gain);
    pay(world, role, past, gain);
    if (battle.boss) --role.bossAttempts;
    ++past.wins;
    openNextChapter(role, world.tables, battle);
  }
  world.roles.save(role);
  return gain;
}

void fightStory(Session& session, Reader& request) {
  World& world = session.world;
  const Tables& tables = world.tables;
  Role& role = *session.role;
  Battle battle;
  battle.chapter = request.u16();
  battle.boss = request.u16() != 0;

  const Tables::Chapter& chapter = rowOf(tables.chapters, battle.chapter);
  if (battle.chapter > role.highestChapter) return session.refuse(Refusal::NotOpen);
  const int64_t next = role.lastBattle + battleInterval(world, battle.chapter) * int64_t{1000};
  if (wallClock() + kTolerance < next) return session.refuse(Refusal::TooEarly);
  if (battle.boss) {
    battle.mission = chapter.bossMission;
  } else if (!chapter.missions.empty()) {
    battle.mission = world.random.oneOf(chapter.missions);
  }
  const Tables::Mission& mission = rowOf(tables.missions, battle.mission);
  turnDay(role);
  if (mission.monsters.empty() || (battle.boss && role.bossAttempts == 0)) return session.refuse(Refusal::NotPossible);

  battle.heroes = lineup(role, tables);
  battle.monsters = opponents(world, mission, battle.boss);
  sendUnits(session, battle);
  battle.record = fight(battle.heroes, battle.monsters, tables.skills, world.random);
  const Gain gain = settle(world, role, battle);

  // The loot comes before the record, so that clients can show it when the playback has ended.
  if (gain.loot.pieces() > 0) sendLoot(session, gain.loot);
  sendRecord(session, battle);
  sendMoney(session);
  sendLevel(session);
  if (gain.risen) sendHeroProperties(session);
  sendChapter(session, gain.loot.chests);
}

// --- Battles that nobody watches ---

void sendSweep(Session& session, const Gain& gain, int battles) {
  constexpr size_t kTiers = 5;  // of equipment; here all of it is of the first
  const int seconds = battles * battleInterval(session.world, session.role->chapter);
  Body body;
  body.u32(gain.experience)
      .u32(gain.loot.silver)
      .u32(static_cast<uint32_t>(seconds))
      .u32(static_cast<uint32_t>(battles));
  body.i16(static_cast<int16_t>(gain.loot.equipment.size())).i16(0).zeros((kTiers - 1) * 4);
  session.send(8, 8, body.raw(chestList(gain.loot.chests)));
}

// Many battles at once, won as often as those before. The first of a day are free.
void fightQuickly(Session& session, Reader& request) {
  constexpr int kBattles = 20;
  World& world = session.world;
  const Tables& tables = world.tables;
  Role& role = *session.role;
  const auto past = role.chapters.find(request.u16());
  const auto& missions = rowOf(tables.chapters, role.chapter).missions;
  if (past == role.chapters.end() || past->first != role.chapter || missions.empty())
    return session.refuse(Refusal::NotOpen);

  turnDay(role);
  const auto& offer = tables.quickBattles[std::min<size_t>(role.vip, tables.quickBattles.size() - 1)];
  const int bought = static_cast<int>(role.quickBattles), paid = bought - offer.free;
  const auto& prices = tables.quickBattlePrices;
  const uint32_t price = paid < 0 ? 0 : static_cast<uint32_t>(prices[std::min<size_t>(paid, prices.size() - 1)]);
  if (bought >= offer.aDay || price > role.ingots) return session.refuse(Refusal::NotPossible);
  role.ingots -= price;
  ++role.quickBattles;

  ChapterRecord& record = past->second;
  const int64_t wins = kBattles * record.wins / record.fights;
  Gain gain;
  for (int64_t i = 0; i < wins; ++i)
    win(world, role, rowOf(tables.missions, world.random.oneOf(missions)), gain);
  pay(world, role, record, gain);
  record.fights += kBattles;
  record.wins += wins;
  world.roles.save(role);

  session.send(8, 7, Body().u32(role.quickBattles).zeros(4));
  if (gain.loot.pieces() > 0) sendLoot(session, gain.loot);
  sendMoney(session);
  sendLevel(session);
  if (gain.risen) sendHeroProperties(session);
  sendSweep(session, gain, kBattles);
}

}  // namespace

Answers battleAnswers() {
  // To answer another message, write its function above and its line here.
  static constexpr Answer kAnswers[]{
      {8, 1, Answer::Player, fightStory},
      {8, 7, Answer::Player, fightQuickly},
  };
  return kAnswers;
}

}  // namespace peer
