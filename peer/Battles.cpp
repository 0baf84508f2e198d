#include "peer/Battles.h"

#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/areas/FirstDays.h"
#include "peer/areas/Skills.h"

namespace peer {
namespace {

std::vector<int> monstersOf(const Row& mission) { return mission.numbers(MissionColumn::Monsters, 8, 3); }

// All together are worth as many heroes as may fight at their level, however many they are. Those of the chapters have
// good days and bad days.
std::vector<Fighter> opponents(const World& world, const Encounter& encounter, Random& random) {
  const std::vector<int> monsters = monstersOf(world.tables["MissionBaseData"][encounter.mission]);
  // Clients put a boss and its followers into the last places.
  const size_t firstSlot = encounter.kind == Encounter::StoryBoss ? 13 : 8;
  const size_t count = std::min(monsters.size(), 16 - firstSlot);
  constexpr double kPartner = 0.5;  // of the lead hero, who wears more
  const int today = encounter.kind == Encounter::Story ? random.between(80, 120) : 100;
  std::vector<Fighter> fighters;
  for (size_t i = 0; i < count; ++i) {
    const int places =
        openLineupSlots(world, world.tables["MonsterBaseData"][monsters[i]].number(MonsterColumn::Level));
    fighters.push_back(monsterFighter(world.tables, static_cast<uint8_t>(firstSlot + i), monsters[i],
                                      (1 + (places - 1) * kPartner) / static_cast<double>(count),
                                      encounter.strength * today / 10000.0));
  }
  return fighters;
}

void sendRecord(Session& session, const Encounter& encounter, const FightRecord& record) {
  constexpr uint8_t kAgainstMonsters = 1;
  Body head;
  head.u8(kAgainstMonsters).u8(encounter.kind).u16(static_cast<uint16_t>(encounter.place));
  head.u16(encounter.kind == Encounter::StoryBoss).u16(static_cast<uint16_t>(encounter.mission));
  sendRecord(session, record, head.zeros(16));
}

// Items may be sold at once.
bool sell(const World& world, const Role& role, const Thing& thing, MissionRewards& rewards) {
  enum Type { Wine = 1, Gem = 4, Book = 7 };
  constexpr int kAdvancedGem = 5;  // the quality that no fusing of broken ones brings
  enum Setting { SellWine = 1 << 5, SellGems = 1 << 6, SellBooks = 1 << 7 };
  if (thing.kind != Thing::Item) return false;
  const Row& row = world.tables["ItemBaseData"][thing.id];
  const int type = row.number(ItemColumn::Type);
  const bool isGem = type == Gem && row.number(ItemColumn::Quality) < kAdvancedGem;
  const int sells = role.state<BattleRules>().settings & (type == Wine   ? SellWine
                                                          : isGem        ? SellGems
                                                          : type == Book ? SellBooks
                                                                         : 0);
  if (sells) rewards.silver += thing.count * priceOf(world, thing.kind, thing.id);
  return sells != 0;
}

// So may equipment, by its quality. Of the rest the best pieces get the places that are left, whenever they were found.
void stow(World& world, Role& role, MissionRewards& rewards) {
  const Table& table = world.tables["EquipBaseData"];
  const int settings = role.state<BattleRules>().settings;
  std::ranges::stable_sort(rewards.pieces, std::greater{}, [&](uint16_t piece) {
    return std::pair(table[piece].number(EquipmentColumn::Quality), table[piece].number(EquipmentColumn::LevelLimit));
  });
  for (const uint16_t piece : std::exchange(rewards.pieces, {})) {
    const int tier = std::clamp(table[piece].number(EquipmentColumn::Quality) - 1, 0, 4);
    const bool sells = role.room() == 0 || (tier < 4 && settings & 1 << tier);
    MissionRewards::Tier& found = rewards.equipment[static_cast<size_t>(tier)];
    ++found.found;
    if (sells) {
      ++found.sold;
      rewards.silver += priceOf(world, Thing::Equipment, piece);
    } else {
      give(world, role, {Thing::Equipment, piece, 1}, rewards.things);
    }
  }
}

// Gives what it holds, as a chest that the player opens. False when it stays closed and goes into the bag.
bool openChest(World& world, Role& role, uint16_t id, MissionRewards& rewards) {
  constexpr int kKeepKeys = 1 << 4;
  constexpr size_t kMost = 300;  // that one message can tell of
  if (!rewards.opensChests) return false;
  const Row& row = world.tables["ItemBaseData"][id];
  const auto content = static_cast<uint16_t>(row.number(ItemColumn::GiftBoxItem)),
             key = static_cast<uint16_t>(row.number(ItemColumn::NeedItem));
  const bool keepsKeys = role.state<BattleRules>().settings & kKeepKeys || rewards.chests.size() >= kMost;
  if (!keepsKeys && content && role.takeItem(key)) {
    rewards.chests.push_back({.item = id, .held = content});
    give(world, role, item(content), rewards.things);
    return true;
  }
  const auto same =
      std::ranges::find_if(rewards.chests, [id](const Chest& chest) { return chest.item == id && chest.held == 0; });
  if (same == rewards.chests.end()) {
    rewards.chests.push_back({.item = id});
  } else {
    ++same->count;
  }
  return false;
}

// What the monsters leave behind.
void plunder(World& world, Role& role, int drops, MissionRewards& rewards) {
  const Row& row = world.tables["DesignDrop"][drops];
  const int luck = rewards.luck = multiplier(world, role, DayBonus::Drops);
  for (int i = 0; i < row.number(DropColumn::Count); ++i) {
    const size_t column = DropColumn::Drops + 4 * static_cast<size_t>(i);
    const Thing thing = thingAt(row, column);
    if (!world.random.chance(luck * row.number(column + 3))) continue;
    const bool isChest =
        thing.kind == Thing::Item && world.tables["ItemBaseData"][thing.id].number(ItemColumn::NeedItem) != 0;
    if (isChest && openChest(world, role, thing.id, rewards)) continue;
    if (thing.kind == Thing::Equipment) {
      rewards.pieces.insert(rewards.pieces.end(), thing.count, thing.id);
    } else if (!sell(world, role, thing, rewards)) {
      give(world, role, thing, rewards.things);
    }
  }
}

}  // namespace

void addBossAttempts(Session& session, uint32_t paidFor) {
  Role& role = *session.role;
  role.bossAttempts += paidFor;
  role.state<BattleRules>().attemptsPaidFor += paidFor;
  const int attempts = static_cast<int>(std::min<uint32_t>(role.bossAttempts, INT8_MAX));
  session.send(
      2, 35,
      Body().u8(static_cast<uint8_t>(attempts)).u8(static_cast<uint8_t>(role.state<BattleRules>().bossesBought)));
}

void sendChapter(Session& session, std::span<const Chest> chests) {
  const Role& role = *session.role;
  const auto known = role.chapters.find(role.chapter);
  const ChapterRecord past = known == role.chapters.end() ? ChapterRecord{} : known->second;
  const int interval = battleInterval(session.world, role.chapter);
  const int battlesAnHour = 3600 / std::max(interval, 1);
  const auto aBattle = [&](int64_t total) { return total / std::max<int64_t>(past.fights, 1); };

  Body body;
  body.u16(static_cast<uint16_t>(role.chapter)).zeros(4);
  body.u16(static_cast<uint16_t>(battlesAnHour)).u16(static_cast<uint16_t>(interval));
  body.u16(static_cast<uint16_t>(aBattle(100 * past.wins + past.fights / 2)));
  body.u16(static_cast<uint16_t>(100 * past.pieces / std::max<int64_t>(past.fights - past.unsearched, 1)));
  body.u32(static_cast<uint32_t>(battlesAnHour * aBattle(past.experience)));
  body.u32(static_cast<uint32_t>(battlesAnHour * aBattle(past.silver)));
  session.send(2, 11, body.raw(chestList(chests)));
}

void sendStory(Session& session, std::span<const Chest> chests) {
  Role& role = *session.role;
  if (role.chapter != role.highestChapter && session.world.tables["StoryBaseData"].has(role.highestChapter)) {
    const int here = std::exchange(role.chapter, role.highestChapter);
    sendChapter(session);
    role.chapter = here;
  }
  sendChapter(session, chests);
}

std::vector<int> missionsOf(const World& world, int chapter) {
  return world.tables["StoryBaseData"][chapter].numbers(StoryColumn::Missions, 20);
}

Duel simulateFight(const World& world, const Role& role, const Encounter& encounter, Random& random) {
  Duel battle{.own = lineup(world, role), .rival = opponents(world, encounter, random), .record = {}};
  for (Fighter& hero : battle.own) {
    for (const auto& [property, percent] : encounter.powers) {
      hero.raise(property, percent);
    }
  }
  battle.record = fight(battle.own, battle.rival, world.tables, random);
  return battle;
}

Prospect prospect(const World& world, const Role& role, int chapter, int mostLost) {
  Random random(role.level);  // the game's own chance goes on as if nobody had asked
  const std::vector<int> missions = missionsOf(world, chapter);
  if (missions.empty()) return {.lost = Prospect::kFights};
  Prospect result;
  for (int i = 0; i < Prospect::kFights && result.lost <= mostLost; ++i) {
    const int mission = random.oneOf(missions);
    if (simulateFight(world, role, {Encounter::Story, chapter, mission}, random).isWon()) {
      result.experience += world.tables["MissionBaseData"][mission].number(MissionColumn::Experience);
    } else {
      ++result.lost;
    }
  }
  return result;
}

// Asked after each victory, few fights would soon say yes by luck.
bool wouldWin(const World& world, const Role& role, int chapter) {
  return prospect(world, role, chapter, Prospect::kBearable).isBearable();
}

void win(World& world, Role& role, int mission, MissionRewards& rewards) {
  const Row& row = world.tables["MissionBaseData"][mission];
  plunder(world, role, row.number(MissionColumn::Drop), rewards);
  rewards.silver += static_cast<uint32_t>(row.number(MissionColumn::Silver));
  rewards.experience += static_cast<uint32_t>(row.number(MissionColumn::Experience));
}

void pay(World& world, Role& role, MissionRewards& rewards) {
  stow(world, role, rewards);
  const auto times = [&](DayBonus bonus) { return static_cast<uint32_t>(multiplier(world, role, bonus)); };
  const bool isHighest = !world.tables["PlayerBaseData"].has(role.level + 1);
  rewards.experience *= isHighest ? 0 : times(DayBonus::Experience);
  rewards.silver *= times(DayBonus::Silver);
  rewards.risen = gainExperience(world, role, rewards.experience);
  addCapped(role.silver, rewards.silver);
}

std::string thingList(const MissionRewards& rewards) {
  std::vector<Gain> things = rewards.things;
  std::erase_if(
      things, [](const Gain& gain) { return gain.thing.kind != Thing::Item && gain.thing.kind != Thing::HeartMethod; });
  Body list;
  list.u16(static_cast<uint16_t>(things.size()));
  for (const Gain& gain : things) {
    list.u16(gain.thing.id).u32(gain.thing.count).u16(0);
  }
  return list.bytes();
}

void sendSweepResult(Session& session, SweptStage kind, int stage, const MissionRewards& rewards) {
  const auto result = static_cast<uint8_t>(kind);
  sendGains(session, rewards.things);
  session.send(8, result + 1, Body().raw(thingList(rewards)));
  session.send(8, result, Body().u8(1).u16(static_cast<uint16_t>(stage)).u32(rewards.experience).u32(rewards.silver));
}

void keep(ChapterRecord& past, const MissionRewards& rewards) {
  for (const MissionRewards::Tier& tier : rewards.equipment) {
    past.pieces += 100 * tier.found / rewards.luck;  // clients multiply them by the bonus of the day
  }
  past.silver += rewards.silver;
  past.experience += rewards.experience;
}

void report(Session& session, const MissionRewards& rewards) {
  sendMoney(session);
  sendLevel(session);
  carry(session, rewards.things);
  if (rewards.risen) callAreas(&Area::onLevelUp, session);
}

FightOutcome fight(Session& session, const Encounter& encounter) {
  World& world = session.world;
  Role& role = *session.role;
  const Duel battle = simulateFight(world, role, encounter, world.random);
  sendUnits(session, {&battle.own, &battle.rival});

  FightOutcome fought{.stars = battle.record.stars};
  fought.rewards.opensChests = encounter.kind == Encounter::Story || encounter.kind == Encounter::StoryBoss;
  role.lastBattle = world.now();
  if (fought.stars > 0) {
    win(world, role, encounter.mission, fought.rewards);
    if (encounter.prize.kind) give(world, role, encounter.prize, fought.rewards.things);
    pay(world, role, fought.rewards);
  }
  // The loot comes before the record, so that clients can show it when the playback has ended.
  if (!fought.rewards.things.empty()) sendGains(session, fought.rewards.things);
  sendRecord(session, encounter, battle.record);
  report(session, fought.rewards);
  return fought;
}

}  // namespace peer
