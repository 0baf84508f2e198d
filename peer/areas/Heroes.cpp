// The lineup, and the growth of single heroes.
//
// - The player can move partners within the lineup and into it. The lead hero always has the first slot.
// - An evolution raises a hero's potential, and often the highest level that his primordial spirit can reach. It costs
//   materials. From VIP level 5 on, the player can pay ingots for missing ones.
// - The *primordial spirit* is a second level of each hero. The player raises it by feeding items to it.
// - A breakthrough turns a hero into a hero of the next quality. It costs silver, stones and duplicates (other heroes
//   with the same id), and sometimes fails.
// - A power transfer gives the experience of some partners to another one. Those who give it disappear.
#include <algorithm>
#include <array>
#include <utility>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Bag.h"
#include "peer/areas/Cells.h"
#include "peer/areas/UidList.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies.
enum HeroRequest : uint8_t { Evolve = 1, MoveInLineup = 2, FeedSpirit = 7, BreakThrough = 8, TransferPower = 9 };

const Row& heroRow(const World& world, const Hero& hero) { return world.tables["HeroBaseData"][hero.id]; }

// --- The lineup ---

// Moves a partner to a slot of the lineup. If there is another hero in this slot, the two change places.
void moveInLineup(Session& session, Reader& request) {
  Role& role = *session.role;
  request.i16();  // the hero's present slot, as the client knows it
  const int16_t to = request.i16();
  const uint64_t heroUid = request.u64();

  Hero* hero = find(role.heroes, heroUid);
  const bool isPartner = hero && hero->position != 0;
  const bool isPartnerSlot = to > 0 && to < openLineupSlots(session.world, role.level);
  if (!isPartner || !isPartnerSlot) return session.refuse(Refusal::NotPossible);

  const int requiredLevel = heroRow(session.world, *hero).number(HeroColumn::OpenLevel);
  if (requiredLevel > role.level) return session.refuse(Refusal::NotOpen);

  const int16_t from = hero->position;
  const auto heroInSlot = std::ranges::find(role.heroes, to, &Hero::position);
  if (heroInSlot != role.heroes.end()) heroInSlot->position = from;
  hero->position = to;
  session.send(5, MoveInLineup, Body().i16(from).i16(to).u64(heroUid));
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  constexpr size_t kOpenLineupSlots = 29;  // offset
  record.set<uint8_t>(kOpenLineupSlots, static_cast<uint8_t>(openLineupSlots(world, role.level)));
}

// Sends everything here that depends on the player's level: the number of open slots, and all heroes without a level of
// their own.
void onLevelUp(Session& session) {
  constexpr uint8_t kRefreshNumbers = 15, kLineup = 3;
  const Role& role = *session.role;
  const auto openSlots = static_cast<uint8_t>(openLineupSlots(session.world, role.level));
  session.send(2, kRefreshNumbers, Body().u8(kLineup).zeros(4).u8(openSlots));

  for (const Hero& hero : role.heroes) {
    const bool hasPlayersLevel = hero.level == 0;
    if (hasPlayersLevel) sendHero(session, hero);
  }
}

// --- Evolution ---

struct EvolutionMaterial {
  uint16_t itemId;
  uint32_t count;
  uint32_t ingotsPerItem;  // price of a missing item
};

// Returns the materials for an evolution. `evolutions` is the hero's row in HeroEvolution. `offset` is the number of
// columns between the first evolution in the row and this one.
std::vector<EvolutionMaterial> evolutionMaterials(const Row& evolutions, size_t offset) {
  enum : size_t { Item = 0, Count = 1, Ingots = 2, Width = 3 };  // columns of a material
  constexpr size_t kMaterials = (HeroEvolutionColumn::SpiritLimit - HeroEvolutionColumn::Materials) / Width;
  std::vector<EvolutionMaterial> materials;
  for (size_t i = 0; i < kMaterials; ++i) {
    const size_t column = HeroEvolutionColumn::Materials + offset + Width * i;
    const EvolutionMaterial material{.itemId = idAt(evolutions, column + Item),
                                     .count = amountAt(evolutions, column + Count),
                                     .ingotsPerItem = amountAt(evolutions, column + Ingots)};
    if (material.itemId != 0 && material.count != 0) materials.push_back(material);
  }
  return materials;
}

void evolve(Session& session, Reader& request) {
  struct UsedPile {
    uint64_t uid;
    uint16_t itemId;
  };
  constexpr int kVipLevelForPaying = 5;
  const World& world = session.world;
  Role& role = *session.role;
  request.u8();  // number of materials
  Hero* hero = find(role.heroes, request.u64());
  if (!hero) return session.refuse(Refusal::NotPossible);

  // If the client has named another number of evolutions, the player has seen another price.
  const uint8_t evolutionsSeen = request.u8();
  const bool hasSeenPrice = evolutionsSeen == hero->evolutions;
  const int limit = heroRow(world, *hero).number(HeroColumn::EvolutionLimit);
  if (!hasSeenPrice || hero->evolutions >= limit) return session.refuse(Refusal::NotPossible);

  const Row& evolutions = world.tables["HeroEvolution"][hero->id];
  const size_t offset = HeroEvolutionColumn::StepWidth * hero->evolutions;
  Transaction transaction(session);
  std::vector<UsedPile> usedPiles;
  uint32_t ingotPrice = 0;
  for (const EvolutionMaterial& material : evolutionMaterials(evolutions, offset)) {
    const uint32_t usedCount = std::min(role.countOf(material.itemId), material.count);
    const uint32_t missingCount = material.count - usedCount;
    ingotPrice += missingCount * material.ingotsPerItem;
    if (usedCount == 0) continue;
    transaction.addCost(item(material.itemId, usedCount));
    usedPiles.push_back({.uid = pileUidOf(role, material.itemId), .itemId = material.itemId});
  }

  const bool mayPay = ingotPrice == 0 || role.vip >= kVipLevelForPaying;
  transaction.require(mayPay, Refusal::VipTooLow).addCost(ingots(ingotPrice));
  if (!transaction.commit()) return;

  ++hero->evolutions;
  hero->potential += evolutions.number(HeroEvolutionColumn::Potential + offset);
  transaction.sendBalances();
  Body reply;
  reply.u8(static_cast<uint8_t>(usedPiles.size())).u64(hero->uid).u8(static_cast<uint8_t>(hero->evolutions));
  for (const UsedPile& pile : usedPiles) {
    reply.u64(pile.uid).u16(role.cappedCountOf(pile.itemId));
  }
  session.send(5, Evolve, reply);
}

// --- The primordial spirit ---

// HeroAptitude, by level of the spirit, from 0: what one feeding costs, and the experience that the next level
// requires.
namespace SpiritLevelColumn {
enum : size_t { Food = 1, FoodCount = 2, Experience = 3 };
}

// HeroAptitudeDetail, by hero: what the spirit adds to his four attributes, in hundredths of a point. For each level of
// the spirit, there are four bonuses per point of experience, and four for completing the level.
namespace SpiritBonusColumn {
enum : size_t { PerExperience = 1, ForCompletion = 5, LevelWidth = 8 };
}

// Returns what the spirit adds to one of the hero's attributes.
int spiritBonus(const World& world, const Hero& hero, size_t attribute) {
  const Table& levels = world.tables["HeroAptitude"];
  const Row& bonuses = world.tables["HeroAptitudeDetail"][hero.id];
  const auto bonusAt = [&](size_t column, size_t level) {
    return bonuses.number(column + SpiritBonusColumn::LevelWidth * level + attribute) / 100.0;
  };

  // The client cuts the sum to a whole number after each step, so this must happen here, too.
  int sum = 0;
  for (size_t level = 0; level <= hero.spiritLevel && level < levels.size(); ++level) {
    if (level > 0) sum = static_cast<int>(sum + bonusAt(SpiritBonusColumn::ForCompletion, level - 1));

    const bool isCompleted = level < hero.spiritLevel;
    const double experience =
        isCompleted ? levels.at(level).number(SpiritLevelColumn::Experience) : hero.spiritExperience;
    sum = static_cast<int>(sum + bonusAt(SpiritBonusColumn::PerExperience, level) * experience);
  }
  return sum;
}

void addSpiritBonuses(const World& world, const Role&, const Hero& hero, Properties& properties) {
  constexpr size_t kAttributes = 4;  // the first properties
  for (size_t attribute = 0; attribute < kAttributes; ++attribute) {
    properties[attribute] += static_cast<float>(spiritBonus(world, hero, attribute));
  }
}

// Feeds a hero's spirit once. It gains a point of experience, and sometimes two.
void feedSpirit(Session& session, Reader& request) {
  constexpr int kPercentForTwoPoints = 20;
  World& world = session.world;
  Role& role = *session.role;
  Hero* hero = find(role.heroes, request.u64());
  const Table& levels = world.tables["HeroAptitude"];
  if (!hero || hero->spiritLevel >= levels.size()) return session.refuse(Refusal::NotPossible);

  const Row& level = levels.at(hero->spiritLevel);
  const uint16_t food = idAt(level, SpiritLevelColumn::Food);
  const uint64_t foodPile = pileUidOf(role, food);
  Transaction transaction(session);
  transaction.require(hero->spiritLevel < spiritLimitOf(world, *hero), Refusal::NotPossible)
      .addCost(item(food, amountAt(level, SpiritLevelColumn::FoodCount)));
  if (!transaction.commit()) return;

  const uint32_t gained = world.random.percentChance(kPercentForTwoPoints) ? 2 : 1;
  const uint32_t needed = amountAt(level, SpiritLevelColumn::Experience);
  hero->spiritExperience += gained;
  if (hero->spiritExperience >= needed) {
    hero->spiritExperience -= needed;
    ++hero->spiritLevel;
  }

  // When the client receives the reply, it adds the new bonuses of the spirit itself. So the hero's correct properties
  // must come after it.
  const uint16_t foodLeft = role.cappedCountOf(food);
  session.send(5, FeedSpirit, Body().u64(hero->uid).u64(foodPile).u16(foodLeft).u8(hero->spiritLevel).u32(gained));
  sendHeroProperties(session, *hero);
}

// --- Breakthrough ---

constexpr const char* kFailuresOption = "--breakthrough-failures";

int failurePercent(const World& world) {
  constexpr int kDefault = 15;
  return world.settings.number(kFailuresOption, kDefault);
}

// Turns a hero into the hero of the next quality. He gets a new unique id, but keeps his slot, equipment and skills.
void becomeNextHero(Role& role, Hero& hero, uint16_t nextId) {
  const uint64_t formerUid = std::exchange(hero.uid, role.newUid());
  for (Equipment& piece : role.equipment) {
    if (piece.wearer == formerUid) piece.wearer = hero.uid;
  }
  hero.id = nextId;
  ++hero.breakthroughs;
}

// Takes the price of a breakthrough: silver, stones and the duplicates. Returns false if the player was refused.
bool payForBreakthrough(Session& session, const Hero& hero, const std::vector<uint64_t>& duplicates) {
  const Role& role = *session.role;
  const Row& row = heroRow(session.world, hero);
  const bool hasNextHero = row.number(HeroColumn::BreakThroughHero) != 0;
  const auto neededDuplicates = static_cast<size_t>(row.number(HeroColumn::BreakThroughCopies));
  const auto isDuplicate = [&](uint64_t uid) {
    const Hero* other = find(role.heroes, uid);
    return other && other->uid != hero.uid && other->id == hero.id;
  };

  Transaction transaction(session);
  transaction.require(hasNextHero && duplicates.size() == neededDuplicates, Refusal::NotPossible)
      .require(std::ranges::all_of(duplicates, isDuplicate), Refusal::NotPossible)
      .addCost(silver(amountAt(row, HeroColumn::BreakThroughPrice)))
      .addCost(item(kBreakthroughStone, amountAt(row, HeroColumn::BreakThroughStones)));
  for (const uint64_t duplicate : duplicates) {
    transaction.addCost(duplicate);
  }
  if (!transaction.commit()) return false;

  transaction.sendBalances();
  transaction.sendLostThings();
  return true;
}

void breakThrough(Session& session, Reader& request) {
  constexpr uint16_t kDone = 0, kFailed = 1;
  constexpr uint64_t kNoNewSkill = 0;
  World& world = session.world;
  Role& role = *session.role;
  const uint64_t heroUid = request.u64();
  request.raw(10);  // an unused field, and the number of stones
  const uint8_t duplicateCount = request.u8();
  const std::vector<uint64_t> duplicates = readUids(request, duplicateCount);

  const Hero* oldHero = find(role.heroes, heroUid);
  if (!oldHero) return session.refuse(Refusal::NotPossible);
  const uint16_t nextId = idAt(heroRow(world, *oldHero), HeroColumn::BreakThroughHero);
  if (!payForBreakthrough(session, *oldHero, duplicates)) return;

  const uint16_t stonesLeft = role.cappedCountOf(kBreakthroughStone);
  const bool hasFailed = world.random.percentChance(failurePercent(world));
  if (hasFailed) {
    const Body lostHeroes = uidList(duplicates);
    return session.send(5, BreakThrough, Body().u16(kFailed).zeros(16).u16(stonesLeft).raw(lostHeroes.bytes()));
  }

  Hero& hero = *find(role.heroes, heroUid);  // removing the duplicates has moved him in the list
  becomeNextHero(role, hero, nextId);
  session.send(5, BreakThrough, Body().u16(kDone).zeros(16).u16(stonesLeft).u64(hero.uid).zeros(2).u64(kNoNewSkill));
  callAreas(&Area::onBreakthrough, session, heroUid, hero);

  // The client has removed the old hero together with his innate skill, which the new one still has.
  sendSkills(session);
  sendHero(session, hero);
}

// --- Power transfer ---

// HeroExp, by level of the hero: the experience that the next level requires.
namespace HeroExpColumn {
enum : size_t { Experience = 1 };
}

// Returns the experience that a hero needs to get from this level to the next one, or 0 at the highest level.
int64_t experienceForNextLevel(const World& world, int level) {
  return world.tables["HeroExp"][level].number(HeroExpColumn::Experience);
}

// Returns the total experience that a hero needs to reach a level.
int64_t experienceToReach(const World& world, int level) {
  int64_t sum = 0;
  for (int passed = 1; passed < level; ++passed) {
    sum += experienceForNextLevel(world, passed);
  }
  return sum;
}

int64_t totalExperience(const World& world, const Role& role, const Hero& hero) {
  return experienceToReach(world, role.levelOf(hero)) + hero.experience;
}

// Returns the most experience that the hero can still gain. He can reach the player's level, but not exceed it.
int64_t highestGain(const World& world, const Role& role, const Hero& hero) {
  const int64_t highest = experienceToReach(world, role.level + 1) - 1;
  return std::max<int64_t>(highest - totalExperience(world, role, hero), 0);
}

// Gives experience to a hero, and raises his level accordingly.
void gainHeroExperience(const World& world, const Role& role, Hero& hero, uint32_t gained) {
  int level = role.levelOf(hero);
  int64_t experience = int64_t{hero.experience} + gained;
  int64_t needed = experienceForNextLevel(world, level);
  while (needed > 0 && experience >= needed) {
    experience -= needed;
    ++level;
    needed = experienceForNextLevel(world, level);
  }
  hero.experience = static_cast<uint32_t>(experience);
  hero.level = static_cast<uint16_t>(level);
}

// Gives the experience of other heroes to one hero, for one silver per point.
void transferPower(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const uint64_t heroUid = request.u64();
  const uint8_t giverCount = request.u8();
  const std::vector<uint64_t> giverUids = readUids(request, giverCount);
  const Hero* oldHero = find(role.heroes, heroUid);
  const bool hasOwnLevel = oldHero && oldHero->level != 0;  // otherwise, he always has the player's level
  if (!hasOwnLevel || giverCount == 0) return session.refuse(Refusal::NotPossible);

  Transaction transaction(session);
  int64_t offered = 0;
  for (const uint64_t giverUid : giverUids) {
    const Hero* giver = find(role.heroes, giverUid);
    transaction.require(giver && giver != oldHero, Refusal::NotPossible).addCost(giverUid);
    if (!giver) continue;
    offered += totalExperience(world, role, *giver) + heroRow(world, *giver).number(HeroColumn::TransferExperience);
  }

  const auto gained = static_cast<uint32_t>(std::clamp<int64_t>(offered, 0, highestGain(world, role, *oldHero)));
  const bool isBelowLimit = role.levelOf(*oldHero) < heroRow(world, *oldHero).number(HeroColumn::LevelUpLimit);
  transaction.require(gained > 0 && isBelowLimit, Refusal::LevelTooLow).addCost(silver(gained));
  if (!transaction.commit()) return;

  Hero& hero = *find(role.heroes, heroUid);  // removing the others has moved him in the list
  gainHeroExperience(world, role, hero, gained);

  // The client takes the silver from the balance itself when it receives the reply.
  session.send(5, TransferPower, Body().u64(heroUid).raw(uidList(giverUids).bytes()).u32(gained));
  sendHeroProperties(session, hero);
}

const AddArea heroes({
    .requestHandlers = {{5, Evolve, evolve},
                        {5, MoveInLineup, moveInLineup},
                        {5, FeedSpirit, feedSpirit},
                        {5, BreakThrough, breakThrough},
                        {5, TransferPower, transferPower}},
    .fillPlayerRecord = fillPlayerRecord,
    .onLevelUp = onLevelUp,
    .addProperties = addSpiritBonuses,
    .options = {{kFailuresOption, "how many of a hundred breakthroughs fail"}},
});

}  // namespace
}  // namespace peer
