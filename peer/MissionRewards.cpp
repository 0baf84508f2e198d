#include "peer/MissionRewards.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "peer/Area.h"
#include "peer/Battles.h"
#include "peer/Columns.h"
#include "peer/areas/FirstDays.h"
#include "peer/areas/Skills.h"

namespace peer {
namespace {

// Bits of StoryBattleState::settings. Bits 0 to 3 are for equipment: see isSoldAtOnce().
enum Setting { KeepChestsClosed = 1 << 4, SellWine = 1 << 5, SellGems = 1 << 6, SellBooks = 1 << 7 };

// --- Items ---

// Returns the setting that sells such an item at once, or 0 if there is none.
int sellSettingOf(const Row& item) {
  enum Type { Wine = 1, Gem = 4, Book = 7 };
  // Gems of this quality are never sold, because the player can't get them by merging others.
  constexpr int kSpecialGem = 5;
  switch (item.number(ItemColumn::Type)) {
    case Wine:
      return SellWine;
    case Gem:
      return item.number(ItemColumn::Quality) < kSpecialGem ? SellGems : 0;
    case Book:
      return SellBooks;
    default:
      return 0;
  }
}

// Sells an item if the player has chosen this, and returns whether it is sold.
bool sellIfChosen(const World& world, const Role& role, const Thing& item, MissionRewards& rewards) {
  const int setting = sellSettingOf(world.tables["ItemBaseData"][item.id]);
  const bool isSold = (role.state<StoryBattleState>().settings & setting) != 0;
  if (isSold) rewards.silver += item.count * sellPriceOf(world, item.kind, item.id);
  return isSold;
}

bool isChest(const Row& item) { return item.number(ItemColumn::Key) != 0; }

// Opens a found chest with the player's key, and gives the role the content. Returns false if the chest stays closed.
bool openChest(World& world, Role& role, uint16_t chest, MissionRewards& rewards) {
  constexpr size_t kMaxChests = 300;  // more don't fit into one message
  const bool areChestsKeptClosed = (role.state<StoryBattleState>().settings & KeepChestsClosed) != 0;
  if (areChestsKeptClosed || rewards.chests.size() >= kMaxChests) return false;

  const Row& row = world.tables["ItemBaseData"][chest];
  const auto content = static_cast<uint16_t>(row.number(ItemColumn::Content));
  const auto key = static_cast<uint16_t>(row.number(ItemColumn::Key));
  if (content == 0 || !role.removeItem(key)) return false;

  rewards.chests.push_back({.item = chest, .content = content});
  give(world, role, item(content), rewards.things);
  return true;
}

// Adds a closed chest to the list of found chests.
void listClosedChest(uint16_t chest, MissionRewards& rewards) {
  const auto isSameClosedChest = [&](const Chest& other) { return other.item == chest && other.content == 0; };
  const auto closedChests = std::ranges::find_if(rewards.chests, isSameClosedChest);
  if (closedChests == rewards.chests.end()) {
    rewards.chests.push_back({.item = chest});
  } else {
    ++closedChests->count;
  }
}

// Opens or sells an item that monsters have left behind, or gives it to the role. A chest that can't be opened is
// treated like any other item, but clients show it in their list of chests, too.
void addItemDrop(World& world, Role& role, const Thing& item, MissionRewards& rewards) {
  if (rewards.opensChests && isChest(world.tables["ItemBaseData"][item.id])) {
    if (openChest(world, role, item.id, rewards)) return;
    listClosedChest(item.id, rewards);
  }
  if (sellIfChosen(world, role, item, rewards)) return;
  give(world, role, item, rewards.things);
}

// Adds a thing that monsters have left behind to the rewards.
void addDrop(World& world, Role& role, const Thing& thing, MissionRewards& rewards) {
  switch (thing.kind) {
    case Thing::Item:
      addItemDrop(world, role, thing, rewards);
      break;
    case Thing::Equipment:
      rewards.pendingPieces.insert(rewards.pendingPieces.end(), thing.count, thing.id);
      break;
    default:
      give(world, role, thing, rewards.things);
  }
}

// Draws the things that the monsters of a mission leave behind. `dropId` is the id of a row in DesignDrop.
void drawDrops(World& world, Role& role, int dropId, MissionRewards& rewards) {
  const Row& row = world.tables["DesignDrop"][dropId];
  rewards.dropFactor = dayBonusFactor(world, role, DayBonus::Drops);
  for (int i = 0; i < row.number(DropColumn::Count); ++i) {
    const size_t offset = DropColumn::DropWidth * static_cast<size_t>(i);
    const int chance = row.number(DropColumn::Chances + offset);
    const bool isFound = world.random.percentChance(rewards.dropFactor * chance);
    if (isFound) addDrop(world, role, thingAt(row, DropColumn::Drops + offset), rewards);
  }
}

// --- Equipment ---

constexpr int kBestTier = 4;

// Returns the index of a piece in MissionRewards::equipmentTiers. `piece` is its row in EquipBaseData.
int tierOf(const Row& piece) { return std::clamp(piece.number(EquipmentColumn::Quality) - 1, 0, kBestTier); }

// Returns whether a found piece is sold at once, because the bag is full or the player has chosen this for its tier. He
// can't choose it for the best tier.
bool isSoldAtOnce(const Role& role, int tier) {
  const int setting = 1 << tier;
  const bool isChosen = tier < kBestTier && (role.state<StoryBattleState>().settings & setting) != 0;
  return role.freeEquipmentSlots() == 0 || isChosen;
}

// Gives the role the found pieces of equipment, or sells them. Begins with the best ones, so that they get the last
// free slots in the bag.
void giveEquipment(World& world, Role& role, MissionRewards& rewards) {
  const Table& table = world.tables["EquipBaseData"];
  const auto qualityAndLevel = [&](uint16_t id) {
    return std::pair(table[id].number(EquipmentColumn::Quality), table[id].number(EquipmentColumn::LevelLimit));
  };
  std::vector<uint16_t> pieces = std::exchange(rewards.pendingPieces, {});
  std::ranges::stable_sort(pieces, std::greater{}, qualityAndLevel);

  for (const uint16_t id : pieces) {
    const int tier = tierOf(table[id]);
    MissionRewards::Tier& counts = rewards.equipmentTiers[static_cast<size_t>(tier)];
    ++counts.found;
    if (isSoldAtOnce(role, tier)) {
      ++counts.sold;
      rewards.silver += sellPriceOf(world, Thing::Equipment, id);
    } else {
      give(world, role, {Thing::Equipment, id, 1}, rewards.things);
    }
  }
}

}  // namespace

void addMissionRewards(World& world, Role& role, int mission, MissionRewards& rewards) {
  const Row& row = world.tables["MissionBaseData"][mission];
  drawDrops(world, role, row.number(MissionColumn::Drop), rewards);
  rewards.silver += static_cast<uint32_t>(row.number(MissionColumn::Silver));
  rewards.experience += static_cast<uint32_t>(row.number(MissionColumn::Experience));
}

void grantRewards(World& world, Role& role, MissionRewards& rewards) {
  giveEquipment(world, role, rewards);

  const auto factor = [&](DayBonus bonus) { return static_cast<uint32_t>(dayBonusFactor(world, role, bonus)); };
  rewards.silver *= factor(DayBonus::Silver);
  rewards.experience *= factor(DayBonus::Experience);
  const bool isHighestLevel = !world.tables["PlayerBaseData"].has(role.level + 1);
  if (isHighestLevel) rewards.experience = 0;
  rewards.hasLevelRisen = gainExperience(world, role, rewards.experience);
  addCapped(role.silver, rewards.silver);
}

void sendRewardEffects(Session& session, const MissionRewards& rewards) {
  sendMoney(session);
  sendLevel(session);
  useBetterSkills(session, rewards.things);
  if (rewards.hasLevelRisen) callAreas(&Area::onLevelUp, session);
}

void addToStatistics(ChapterRecord& statistics, const MissionRewards& rewards) {
  for (const MissionRewards::Tier& tier : rewards.equipmentTiers) {
    // `pieces` counts hundredths of a piece, without the day's bonus, because clients multiply it by this bonus.
    statistics.pieces += 100 * tier.found / rewards.dropFactor;
  }
  statistics.silver += rewards.silver;
  statistics.experience += rewards.experience;
}

std::string sweepRewardList(const MissionRewards& rewards) {
  uint16_t count = 0;
  Body records;
  for (const Gain& gain : rewards.things) {
    const Thing& thing = gain.thing;
    if (thing.kind != Thing::Item && thing.kind != Thing::HeartMethod) continue;
    records.u16(thing.id).u32(thing.count).zeros(2);
    ++count;
  }
  return Body().u16(count).raw(records.bytes()).bytes();
}

void sendSweepResult(Session& session, SweptStage kind, int stage, const MissionRewards& rewards) {
  constexpr uint8_t kDone = 1;
  const auto resultId = static_cast<uint8_t>(kind);
  const auto listId = static_cast<uint8_t>(resultId + 1);  // sub id of the message with the found objects
  sendGains(session, rewards.things);
  // Clients show the list when they receive the result, so the list must arrive first.
  session.send(8, listId, Body().raw(sweepRewardList(rewards)));
  session.send(8, resultId,
               Body().u8(kDone).u16(static_cast<uint16_t>(stage)).u32(rewards.experience).u32(rewards.silver));
}

}  // namespace peer
