// The lineup, and the growth of single heroes.
//
// - The player can move partners within the lineup and into it. The lead hero always has the first slot.
// - An evolution raises a hero's potential, and often the limit of his primordial spirit. It costs materials. From VIP
//   level 5 on, the player can pay ingots for missing ones.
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

namespace peer {
namespace {

// Sub ids of requests, and of their replies.
enum HeroRequest : uint8_t { Evolve = 1, MoveInLineup = 2, FeedSpirit = 7, BreakThrough = 8, TransferPower = 9 };

const Row& heroRow(const World& world, const Hero& hero) { return world.tables["HeroBaseData"][hero.id]; }

// --- The lineup ---

// Moves a partner to a slot of the lineup. If the slot has another hero, the two change places.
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

// Sends what changes with the player's level: the number of open slots, and the heroes who have the same level as he.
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

// Columns of a material, counted from its first column in HeroEvolution. The price is for one missing item, in ingots.
namespace MaterialOffset {
enum : size_t { Item = 0, Count = 1, Price = 2, Width = 3 };
}

void evolve(Session& session, Reader& request) {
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
  const size_t step = HeroEvolutionColumn::StepWidth * hero->evolutions;  // offset of the next evolution's columns
  const size_t firstMaterial = step + HeroEvolutionColumn::Materials;
  const size_t materialsEnd = step + HeroEvolutionColumn::SpiritLimit;
  Transaction transaction(session);
  std::vector<std::pair<uint64_t, uint16_t>> usedPiles;  // unique ids, and ids of the items
  uint32_t price = 0;
  for (size_t column = firstMaterial; column < materialsEnd; column += MaterialOffset::Width) {
    const uint16_t itemId = idAt(evolutions, column + MaterialOffset::Item);
    const uint32_t needed = amountAt(evolutions, column + MaterialOffset::Count);
    if (itemId == 0 || needed == 0) continue;

    const uint32_t used = std::min(role.countOf(itemId), needed);
    price += (needed - used) * amountAt(evolutions, column + MaterialOffset::Price);
    if (used == 0) continue;
    transaction.addCost(item(itemId, used));
    usedPiles.emplace_back(pileUidOf(role, itemId), itemId);
  }
  const bool mayPay = price == 0 || role.vip >= kVipLevelForPaying;
  transaction.require(mayPay, Refusal::VipTooLow).addCost(ingots(price));
  if (!transaction.commit()) return;

  ++hero->evolutions;
  hero->potential += evolutions.number(step + HeroEvolutionColumn::Potential);
  transaction.sendBalances();
  Body reply;
  reply.u8(static_cast<uint8_t>(usedPiles.size())).u64(hero->uid).u8(static_cast<uint8_t>(hero->evolutions));
  for (const auto& [pileUid, itemId] : usedPiles) {
    reply.u64(pileUid).u16(role.shortCountOf(itemId));
  }
  session.send(5, Evolve, reply);
}

// --- The primordial spirit ---

// HeroAptitude, by spirit level from 0: what a feeding costs, and the experience needed for the next level
namespace SpiritLevelColumn {
enum : size_t { Food = 1, FoodCount = 2, Experience = 3 };
}

// HeroAptitudeDetail, by hero: the bonuses of spirit level 0 for four attributes, in hundredths of a point. There is
// one bonus for each point of experience within the level, and one for passing the level. The columns of each further
// level are `Width` columns after those of the level before it.
namespace SpiritBonusColumn {
enum : size_t { PerExperience = 1, ForPassing = 5, Width = 8 };
}

// Adds the bonuses of a hero's spirit to his attributes. The sum is cut to a whole number after each step, because the
// client computes it in this way.
void addSpiritBonuses(const World& world, const Role&, const Hero& hero, Properties& properties) {
  constexpr size_t kAttributes = 4;
  const Row& bonuses = world.tables["HeroAptitudeDetail"][hero.id];
  const Table& levels = world.tables["HeroAptitude"];
  for (size_t attribute = 0; attribute < kAttributes; ++attribute) {
    int sum = 0;
    for (size_t level = 0; level <= hero.spiritLevel && level < levels.size(); ++level) {
      const size_t offset = SpiritBonusColumn::Width * level + attribute;
      if (level > 0) {
        const size_t formerLevelOffset = offset - SpiritBonusColumn::Width;
        const int hundredths = bonuses.number(SpiritBonusColumn::ForPassing + formerLevelOffset);
        sum = static_cast<int>(sum + hundredths / 100.0);
      }

      const bool isPassed = level < hero.spiritLevel;
      const double experience =
          isPassed ? levels.at(level).number(SpiritLevelColumn::Experience) : hero.spiritExperience;
      const int hundredths = bonuses.number(SpiritBonusColumn::PerExperience + offset);
      sum = static_cast<int>(sum + hundredths / 100.0 * experience);
    }
    properties[attribute] += static_cast<float>(sum);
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

  const uint32_t gained = world.random.chance(kPercentForTwoPoints) ? 2 : 1;
  const uint32_t needed = amountAt(level, SpiritLevelColumn::Experience);
  hero->spiritExperience += gained;
  if (hero->spiritExperience >= needed) {
    hero->spiritExperience -= needed;
    ++hero->spiritLevel;
  }

  // The client adds the bonuses of the spirit itself when it receives the reply, so the total must come after it.
  const uint16_t foodLeft = role.shortCountOf(food);
  session.send(5, FeedSpirit, Body().u64(hero->uid).u64(foodPile).u16(foodLeft).u8(hero->spiritLevel).u32(gained));
  sendHeroProperties(session, *hero);
}

// --- Breakthrough ---

constexpr const char* kFailuresOption = "--breakthrough-failures";

int failurePercent(const World& world) {
  constexpr int kDefault = 15;
  return world.settings.number(kFailuresOption, kDefault);
}

// Turns a hero into the hero of the next quality. He gets a new unique id, but keeps slot, equipment and skills.
void becomeNextHero(Role& role, Hero& hero, uint16_t nextId) {
  const uint64_t formerUid = std::exchange(hero.uid, role.newUid());
  for (Equipment& piece : role.equipment) {
    if (piece.wearer == formerUid) piece.wearer = hero.uid;
  }
  hero.id = nextId;
  ++hero.breakthroughs;
}

// Pays for a breakthrough. Returns false if the player was refused.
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
  constexpr uint64_t kSameSkill = 0;  // in place of the unique id of a new innate skill
  World& world = session.world;
  Role& role = *session.role;
  const uint64_t heroUid = request.u64();
  request.raw(10);  // the number of stones, and an unused field
  const uint8_t duplicateCount = request.u8();
  std::vector<uint64_t> duplicates;
  Body duplicateUids;
  for (int i = 0; i < duplicateCount; ++i) {
    duplicates.push_back(request.u64());
    duplicateUids.u64(duplicates.back());
  }

  const Hero* oldHero = find(role.heroes, heroUid);
  if (!oldHero) return session.refuse(Refusal::NotPossible);
  const uint16_t nextId = idAt(heroRow(world, *oldHero), HeroColumn::BreakThroughHero);
  if (!payForBreakthrough(session, *oldHero, duplicates)) return;

  const uint16_t stonesLeft = role.shortCountOf(kBreakthroughStone);
  const bool hasFailed = world.random.chance(failurePercent(world));
  if (hasFailed) {
    return session.send(5, BreakThrough,
                        Body().u16(kFailed).zeros(16).u16(stonesLeft).u8(duplicateCount).raw(duplicateUids.bytes()));
  }

  Hero& hero = *find(role.heroes, heroUid);  // removing the duplicates has moved him in the list
  becomeNextHero(role, hero, nextId);
  session.send(5, BreakThrough, Body().u16(kDone).zeros(16).u16(stonesLeft).u64(hero.uid).zeros(2).u64(kSameSkill));
  callAreas(&Area::onBreakthrough, session, heroUid, hero);

  // The client has removed the innate skill together with the old hero.
  sendSkills(session);
  sendHero(session, hero);
}

// --- Power transfer ---

// HeroExp, by level of the hero
namespace HeroExpColumn {
enum : size_t { Experience = 1 };  // needed for the next level
}

int64_t experienceToPass(const World& world, int level) {
  return world.tables["HeroExp"][level].number(HeroExpColumn::Experience);
}

// Returns the total experience with which a level begins.
int64_t experienceAtStartOf(const World& world, int level) {
  int64_t sum = 0;
  for (int passed = 1; passed < level; ++passed) {
    sum += experienceToPass(world, passed);
  }
  return sum;
}

// Returns the experience that the hero gives to another one.
int64_t transferredExperience(const World& world, const Role& role, const Hero& hero) {
  return experienceAtStartOf(world, role.levelOf(hero)) + hero.experience +
         heroRow(world, hero).number(HeroColumn::TransferExperience);
}

// Gives experience to a hero, and raises his level accordingly.
void gainHeroExperience(const World& world, const Role& role, Hero& hero, uint32_t gained) {
  int level = role.levelOf(hero);
  int64_t experience = int64_t{hero.experience} + gained;
  while (experienceToPass(world, level) > 0 && experience >= experienceToPass(world, level)) {
    experience -= experienceToPass(world, level);
    ++level;
  }
  hero.experience = static_cast<uint32_t>(experience);
  hero.level = static_cast<uint16_t>(level);
}

// Gives the experience of other heroes to one hero, for one silver per point. He can reach the player's level, but
// not exceed it.
void transferPower(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const uint64_t heroUid = request.u64();
  const uint8_t consumedCount = request.u8();

  Transaction transaction(session);
  Body consumedUids;
  int64_t offered = 0;
  for (int i = 0; i < consumedCount; ++i) {
    const uint64_t uid = request.u64();
    const Hero* consumed = find(role.heroes, uid);
    transaction.require(consumed && uid != heroUid, Refusal::NotPossible).addCost(uid);
    if (consumed) offered += transferredExperience(world, role, *consumed);
    consumedUids.u64(uid);
  }

  const Hero* oldHero = find(role.heroes, heroUid);
  const bool hasOwnLevel = oldHero && oldHero->level != 0;  // the others always have the player's level
  if (!hasOwnLevel || consumedCount == 0) return session.refuse(Refusal::NotPossible);

  const int heroLevel = role.levelOf(*oldHero);
  const int64_t present = experienceAtStartOf(world, heroLevel) + oldHero->experience;
  const int64_t highest = experienceAtStartOf(world, role.level + 1) - 1;
  const int64_t room = std::max<int64_t>(highest - present, 0);
  const auto gained = static_cast<uint32_t>(std::clamp<int64_t>(offered, 0, room));
  const bool isBelowLimit = heroLevel < heroRow(world, *oldHero).number(HeroColumn::LevelUpLimit);
  transaction.require(gained > 0 && isBelowLimit, Refusal::LevelTooLow).addCost(silver(gained));
  if (!transaction.commit()) return;

  Hero& hero = *find(role.heroes, heroUid);  // removing the others has moved him in the list
  gainHeroExperience(world, role, hero, gained);
  session.send(5, TransferPower, Body().u64(heroUid).u8(consumedCount).raw(consumedUids.bytes()).u32(gained));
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
