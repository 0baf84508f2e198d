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
bool sell(const World& world, const Role& role, const Thing& thing, Spoils& spoils) {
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
  if (sells) spoils.silver += thing.count * priceOf(world, thing.kind, thing.id);
  return sells != 0;
}

// So may equipment, by its quality. Of the rest the best pieces get the places that are left, whenever they were found.
void stow(World& world, Role& role, Spoils& spoils) {
  const Table& table = world.tables["EquipBaseData"];
  const int settings = role.state<BattleRules>().settings;
  std::ranges::stable_sort(spoils.pieces, std::greater{}, [&](uint16_t piece) {
    return std::pair(table[piece].number(EquipmentColumn::Quality), table[piece].number(EquipmentColumn::LevelLimit));
  });
  for (const uint16_t piece : std::exchange(spoils.pieces, {})) {
    const int tier = std::clamp(table[piece].number(EquipmentColumn::Quality) - 1, 0, 4);
    const bool sells = role.room() == 0 || (tier < 4 && settings & 1 << tier);
    Spoils::Tier& found = spoils.equipment[static_cast<size_t>(tier)];
    ++found.found;
    if (sells) {
      ++found.sold;
      spoils.silver += priceOf(world, Thing::Equipment, piece);
    } else {
      give(world, role, {Thing::Equipment, piece, 1}, spoils.things);
    }
  }
}

// Gives what it holds, as a chest that the player opens. False when it stays closed and goes into the bag.
bool openChest(World& world, Role& role, uint16_t id, Spoils& spoils) {
  constexpr int kKeepKeys = 1 << 4;
  constexpr size_t kMost = 300;  // that one message can tell of
  if (!spoils.opensChests) return false;
  const Row& row = world.tables["ItemBaseData"][id];
  const auto content = static_cast<uint16_t>(row.number(ItemColumn::GiftBoxItem)),
             key = static_cast<uint16_t>(row.number(ItemColumn::NeedItem));
  const bool keepsKeys = role.state<BattleRules>().settings & kKeepKeys || spoils.chests.size() >= kMost;
  if (!keepsKeys && content && role.takeItem(key)) {
    spoils.chests.push_back({.item = id, .held = content});
    give(world, role, item(content), spoils.things);
    return true;
  }
  const auto same =
      std::ranges::find_if(spoils.chests, [id](const Chest& chest) { return chest.item == id && chest.held == 0; });
  if (same == spoils.chests.end()) {
    spoils.chests.push_back({.item = id});
  } else {
    ++same->count;
  }
  return false;
}

// What the monsters leave behind.
void plunder(World& world, Role& role, int drops, Spoils& spoils) {
  const Row& row = world.tables["DesignDrop"][drops];
  const int luck = spoils.luck = multiplier(world, role, DayBonus::Drops);
  for (int i = 0; i < row.number(DropColumn::Count); ++i) {
    const size_t column = DropColumn::Drops + 4 * static_cast<size_t>(i);
    const Thing thing = thingAt(row, column);
    if (!world.random.chance(luck * row.number(column + 3))) continue;
    const bool isChest =
        thing.kind == Thing::Item && world.tables["ItemBaseData"][thing.id].number(ItemColumn::NeedItem) != 0;
    if (isChest && openChest(world, role, thing.id, spoils)) continue;
    if (thing.kind == Thing::Equipment) {
      spoils.pieces.insert(spoils.pieces.end(), thing.count, thing.id);
    } else if (!sell(world, role, thing, spoils)) {
      give(world, role, thing, spoils.things);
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

Duel rehearse(const World& world, const Role& role, const Encounter& encounter, Random& random) {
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
    if (rehearse(world, role, {Encounter::Story, chapter, mission}, random).isWon()) {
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

void win(World& world, Role& role, int mission, Spoils& spoils) {
  const Row& row = world.tables["MissionBaseData"][mission];
  plunder(world, role, row.number(MissionColumn::Drop), spoils);
  spoils.silver += static_cast<uint32_t>(row.number(MissionColumn::Silver));
  spoils.experience += static_cast<uint32_t>(row.number(MissionColumn::Experience));
}

void pay(World& world, Role& role, Spoils& spoils) {
  stow(world, role, spoils);
  const auto times = [&](DayBonus bonus) { return static_cast<uint32_t>(multiplier(world, role, bonus)); };
  const bool isHighest = !world.tables["PlayerBaseData"].has(role.level + 1);
  spoils.experience *= isHighest ? 0 : times(DayBonus::Experience);
  spoils.silver *= times(DayBonus::Silver);
  spoils.risen = gainExperience(world, role, spoils.experience);
  addCapped(role.silver, spoils.silver);
}

std::string thingList(const Spoils& spoils) {
  std::vector<Gain> things = spoils.things;
  std::erase_if(
      things, [](const Gain& gain) { return gain.thing.kind != Thing::Item && gain.thing.kind != Thing::HeartMethod; });
  Body list;
  list.u16(static_cast<uint16_t>(things.size()));
  for (const Gain& gain : things) {
    list.u16(gain.thing.id).u32(gain.thing.count).u16(0);
  }
  return list.bytes();
}

void tellSweep(Session& session, SweptStage kind, int stage, const Spoils& spoils) {
  const auto result = static_cast<uint8_t>(kind);
  sendGains(session, spoils.things);
  session.send(8, result + 1, Body().raw(thingList(spoils)));
  session.send(8, result, Body().u8(1).u16(static_cast<uint16_t>(stage)).u32(spoils.experience).u32(spoils.silver));
}

void keep(ChapterRecord& past, const Spoils& spoils) {
  for (const Spoils::Tier& tier : spoils.equipment) {
    past.pieces += 100 * tier.found / spoils.luck;  // clients multiply them by the bonus of the day
  }
  past.silver += spoils.silver;
  past.experience += spoils.experience;
}

void report(Session& session, const Spoils& spoils) {
  sendMoney(session);
  sendLevel(session);
  carry(session, spoils.things);
  if (spoils.risen) callAreas(&Area::onLevelUp, session);
}

Fought fight(Session& session, const Encounter& encounter) {
  World& world = session.world;
  Role& role = *session.role;
  const Duel battle = rehearse(world, role, encounter, world.random);
  sendUnits(session, {&battle.own, &battle.rival});

  Fought fought{.stars = battle.record.stars};
  fought.spoils.opensChests = encounter.kind == Encounter::Story || encounter.kind == Encounter::StoryBoss;
  role.lastBattle = world.now();
  if (fought.stars > 0) {
    win(world, role, encounter.mission, fought.spoils);
    if (encounter.prize.kind) give(world, role, encounter.prize, fought.spoils.things);
    pay(world, role, fought.spoils);
  }
  // The loot comes before the record, so that clients can show it when the playback has ended.
  if (!fought.spoils.things.empty()) sendGains(session, fought.spoils.things);
  sendRecord(session, encounter, battle.record);
  report(session, fought.spoils);
  return fought;
}

}  // namespace peer
