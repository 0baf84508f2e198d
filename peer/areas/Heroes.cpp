// The lineup, and the growth of single heroes.
//
// - The player can move partners within the lineup, and from the reserve into it. The lead hero always has the first
//   slot.
// - An evolution raises a hero's potential, and often the highest level that his primordial spirit can reach. It costs
//   materials. From VIP level 5 on, the player can pay ingots for missing materials.
// - The *primordial spirit* is a second level of each hero. The player raises it by feeding items to it.
// - A breakthrough turns a hero into a hero of the next quality. It costs silver, stones and duplicates (other heroes
//   with the same id). It sometimes fails, and the price is lost.
// - A power transfer gives the experience of some partners to another partner, for silver. The givers disappear.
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

// Moves a partner to a slot of the lineup. The hero in this slot gets the partner's former slot, or goes to the reserve
// if the partner comes from there.
void moveInLineup(Session& session, Reader& request) {
  Role& role = *session.role;
  request.i16();  // the partner's former slot, which the server knows
  const int16_t newSlot = request.i16();
  const uint64_t heroUid = request.u64();

  // The lead hero can't leave slot 0.
  Hero* hero = find(role.heroes, heroUid);
  const bool isPartner = hero && hero->position != 0;
  const bool isPartnerSlot = newSlot > 0 && newSlot < openLineupSlots(session.world, role.level);
  if (!isPartner || !isPartnerSlot) return session.refuse(Refusal::NotPossible);

  const int requiredLevel = heroRow(session.world, *hero).number(HeroColumn::OpenLevel);
  if (requiredLevel > role.level) return session.refuse(Refusal::NotOpen);

  const int16_t formerSlot = hero->position;
  const auto heroInNewSlot = std::ranges::find(role.heroes, newSlot, &Hero::position);
  if (heroInNewSlot != role.heroes.end()) heroInNewSlot->position = formerSlot;
  hero->position = newSlot;
  session.send(5, MoveInLineup, Body().i16(formerSlot).i16(newSlot).u64(heroUid));
}

void fillPlayerRecord(const World& world, const Role& role, Record& record) {
  constexpr size_t kOpenLineupSlots = 29;  // offset
  record.set<uint8_t>(kOpenLineupSlots, static_cast<uint8_t>(openLineupSlots(world, role.level)));
}

// Sends what changes when the player reaches a new level: the number of open lineup slots, and the heroes who always
// have the player's level.
void onLevelUp(Session& session) {
  constexpr uint8_t kPlayerNumbers = 15;  // sub id
  constexpr uint8_t kLineupSlots = 3;     // kind of number
  const Role& role = *session.role;
  const auto openSlots = static_cast<uint8_t>(openLineupSlots(session.world, role.level));
  session.send(2, kPlayerNumbers, Body().u8(kLineupSlots).zeros(4).u8(openSlots));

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

// Returns the column of a hero's next evolution that corresponds to a column of his first one. A row of HeroEvolution
// has a group of columns for each evolution, and HeroEvolutionColumn names those of the first group.
size_t nextEvolutionColumn(const Hero& hero, size_t columnOfFirst) {
  return columnOfFirst + HeroEvolutionColumn::StepWidth * hero.evolutions;
}

// Returns the materials for the hero's next evolution. `evolutions` is his row in HeroEvolution.
std::vector<EvolutionMaterial> nextEvolutionMaterials(const Row& evolutions, const Hero& hero) {
  enum : size_t { Item = 0, Count = 1, Ingots = 2, Width = 3 };  // columns of a material
  constexpr size_t kMaterials = 5;
  const size_t firstColumn = nextEvolutionColumn(hero, HeroEvolutionColumn::Materials);
  std::vector<EvolutionMaterial> materials;
  for (size_t i = 0; i < kMaterials; ++i) {
    const size_t column = firstColumn + Width * i;
    const EvolutionMaterial material{.itemId = idAt(evolutions, column + Item),
                                     .count = amountAt(evolutions, column + Count),
                                     .ingotsPerItem = amountAt(evolutions, column + Ingots)};
    if (material.itemId != 0 && material.count != 0) materials.push_back(material);
  }
  return materials;
}

// A pile from which the player pays for an evolution.
struct UsedPile {
  uint64_t uid;
  uint16_t itemId;
};

// Adds the price of an evolution to the transaction: the materials, and ingots for those that the player lacks. Only
// players of VIP level 5 or more can pay ingots. Returns the piles of the materials for the reply.
std::vector<UsedPile> addEvolutionPrice(Transaction& transaction, const Role& role,
                                        const std::vector<EvolutionMaterial>& materials) {
  constexpr int kVipLevelForIngots = 5;
  std::vector<UsedPile> usedPiles;
  uint32_t ingotPrice = 0;
  for (const EvolutionMaterial& material : materials) {
    const uint32_t usedCount = std::min(role.countOf(material.itemId), material.count);
    const uint32_t missingCount = material.count - usedCount;
    ingotPrice += missingCount * material.ingotsPerItem;
    if (usedCount == 0) continue;
    transaction.addCost(item(material.itemId, usedCount));
    usedPiles.push_back({.uid = pileUidOf(role, material.itemId), .itemId = material.itemId});
  }

  const bool canPayIngots = role.vip >= kVipLevelForIngots;
  transaction.require(ingotPrice == 0 || canPayIngots, Refusal::VipTooLow).addCost(ingots(ingotPrice));
  return usedPiles;
}

// Lets a hero evolve, which raises his potential.
void evolve(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  request.u8();  // number of materials
  Hero* hero = find(role.heroes, request.u64());
  if (!hero) return session.refuse(Refusal::NotPossible);

  // The request contains the hero's number of evolutions, on which the price depends. If the client has another number
  // than the server, the player has seen another price.
  const uint8_t evolutionsSeen = request.u8();
  const bool hasSeenPrice = evolutionsSeen == hero->evolutions;
  const int limit = heroRow(world, *hero).number(HeroColumn::EvolutionLimit);
  if (!hasSeenPrice || hero->evolutions >= limit) return session.refuse(Refusal::NotPossible);

  const Row& evolutions = world.tables["HeroEvolution"][hero->id];
  Transaction transaction(session);
  const std::vector<UsedPile> usedPiles =
      addEvolutionPrice(transaction, role, nextEvolutionMaterials(evolutions, *hero));
  if (!transaction.commit()) return;

  hero->potential += evolutions.number(nextEvolutionColumn(*hero, HeroEvolutionColumn::Potential));
  ++hero->evolutions;
  transaction.sendBalances();
  Body reply;
  reply.u8(static_cast<uint8_t>(usedPiles.size())).u64(hero->uid).u8(static_cast<uint8_t>(hero->evolutions));
  for (const UsedPile& pile : usedPiles) {
    reply.u64(pile.uid).u16(role.cappedCountOf(pile.itemId));
  }
  session.send(5, Evolve, reply);
}

// --- The primordial spirit ---

// HeroAptitude, by level of the spirit, from 0: the price of one feeding, and the experience for the next level.
namespace SpiritLevelColumn {
enum : size_t { Food = 1, FoodCount = 2, Experience = 3 };
}

// HeroAptitudeDetail, by hero: what the spirit adds to his four attributes, in hundredths of a point. Each level of the
// spirit has eight columns: what each point of experience adds to the four attributes, and what they gain when the
// spirit completes the level.
namespace SpiritBonusColumn {
enum : size_t { PerExperience = 1, ForCompletion = 5, LevelWidth = 8 };
}

// Returns the points that the spirit adds to one of the hero's attributes. Each of the spirit's levels, from 0 to the
// present one, gives points for the experience that the spirit has gained there, and more points for its completion.
int spiritBonus(const World& world, const Hero& hero, size_t attribute) {
  const Table& levels = world.tables["HeroAptitude"];
  const Row& bonuses = world.tables["HeroAptitudeDetail"][hero.id];
  const auto pointsAt = [&](size_t column, size_t level) {
    const int hundredths = bonuses.number(column + SpiritBonusColumn::LevelWidth * level + attribute);
    return hundredths / 100.0;
  };

  // The client cuts the sum to a whole number after each addition, so this must happen here, too.
  int sum = 0;
  for (size_t level = 0; level <= hero.spiritLevel && level < levels.size(); ++level) {
    if (level > 0) {
      const size_t completedLevel = level - 1;
      sum = static_cast<int>(sum + pointsAt(SpiritBonusColumn::ForCompletion, completedLevel));
    }

    const bool isPresentLevel = level == hero.spiritLevel;
    const double experience =
        isPresentLevel ? hero.spiritExperience : levels.at(level).number(SpiritLevelColumn::Experience);
    sum = static_cast<int>(sum + pointsAt(SpiritBonusColumn::PerExperience, level) * experience);
  }
  return sum;
}

void addSpiritBonuses(const World& world, const Role&, const Hero& hero, Properties& properties) {
  constexpr size_t kAttributes = 4;  // the first indexes in `properties`
  for (size_t attribute = 0; attribute < kAttributes; ++attribute) {
    properties[attribute] += static_cast<float>(spiritBonus(world, hero, attribute));
  }
}

// Feeds some items to a hero's primordial spirit. The spirit gains one point of experience, and sometimes two.
void feedSpirit(Session& session, Reader& request) {
  constexpr int kPercentForTwoPoints = 20;
  World& world = session.world;
  Role& role = *session.role;
  Hero* hero = find(role.heroes, request.u64());
  const Table& levels = world.tables["HeroAptitude"];
  if (!hero || hero->spiritLevel >= levels.size()) return session.refuse(Refusal::NotPossible);

  const Row& levelRow = levels.at(hero->spiritLevel);
  const uint16_t food = idAt(levelRow, SpiritLevelColumn::Food);
  const uint64_t foodPileUid = pileUidOf(role, food);  // read now, because commit() can remove the pile
  Transaction transaction(session);
  transaction.require(hero->spiritLevel < spiritLimitOf(world, *hero), Refusal::NotPossible)
      .addCost(item(food, amountAt(levelRow, SpiritLevelColumn::FoodCount)));
  if (!transaction.commit()) return;

  const uint32_t gained = world.random.percentChance(kPercentForTwoPoints) ? 2 : 1;
  const uint32_t needed = amountAt(levelRow, SpiritLevelColumn::Experience);
  hero->spiritExperience += gained;
  if (hero->spiritExperience >= needed) {
    hero->spiritExperience -= needed;
    ++hero->spiritLevel;
  }

  const uint16_t foodLeft = role.cappedCountOf(food);
  session.send(5, FeedSpirit, Body().u64(hero->uid).u64(foodPileUid).u16(foodLeft).u8(hero->spiritLevel).u32(gained));

  // When the client receives the reply, it computes the hero's new properties itself. The correct properties must
  // follow after the reply, so that they replace the computed ones.
  sendHeroProperties(session, *hero);
}

// --- Breakthrough ---

constexpr const char* kFailuresOption = "--breakthrough-failures";

// Returns how many of a hundred breakthroughs fail.
int failurePercent(const World& world) {
  constexpr int kDefault = 15;
  return world.settings.numberOption(kFailuresOption, kDefault);
}

// Turns a hero into the hero of the next quality, with the table id `nextId`. He keeps his slot, his equipment and his
// skills. But he gets a new unique id, because clients replace the old hero by a new one.
void becomeNextHero(Role& role, Hero& hero, uint16_t nextId) {
  const uint64_t formerUid = std::exchange(hero.uid, role.newUid());
  for (Equipment& piece : role.equipment) {
    if (piece.wearer == formerUid) piece.wearer = hero.uid;
  }
  hero.id = nextId;
  ++hero.breakthroughs;
}

// Takes the price of a breakthrough: silver, stones and the duplicates. Returns false if the request was refused.
bool payForBreakthrough(Session& session, const Hero& hero, const std::vector<uint64_t>& duplicateUids) {
  const Role& role = *session.role;
  const Row& row = heroRow(session.world, hero);
  const bool hasNextHero = row.number(HeroColumn::BreakThroughHero) != 0;
  const auto neededDuplicates = static_cast<size_t>(row.number(HeroColumn::BreakThroughCopies));
  const auto isDuplicate = [&](uint64_t uid) {
    const Hero* other = find(role.heroes, uid);
    return other && other->uid != hero.uid && other->id == hero.id;
  };

  Transaction transaction(session);
  transaction.require(hasNextHero && duplicateUids.size() == neededDuplicates, Refusal::NotPossible)
      .require(std::ranges::all_of(duplicateUids, isDuplicate), Refusal::NotPossible)
      .addCost(silver(amountAt(row, HeroColumn::BreakThroughPrice)))
      .addCost(item(kBreakthroughStone, amountAt(row, HeroColumn::BreakThroughStones)));
  for (const uint64_t uid : duplicateUids) {
    transaction.addCost(uid);
  }
  if (!transaction.commit()) return false;

  transaction.sendBalances();
  transaction.sendLostThings();
  return true;
}

// Tries to turn a hero into the hero of the next quality. If the breakthrough fails, the player still loses its price.
void breakThrough(Session& session, Reader& request) {
  constexpr uint16_t kSucceeded = 0, kFailed = 1;
  constexpr uint64_t kNoNewSkill = 0;
  World& world = session.world;
  Role& role = *session.role;
  const uint64_t formerUid = request.u64();
  request.raw(10);  // an empty field, and the number of stones, which the server knows
  const uint8_t duplicateCount = request.u8();
  const std::vector<uint64_t> duplicateUids = readUids(request, duplicateCount);

  const Hero* oldHero = find(role.heroes, formerUid);
  if (!oldHero) return session.refuse(Refusal::NotPossible);
  const uint16_t nextId = idAt(heroRow(world, *oldHero), HeroColumn::BreakThroughHero);
  if (!payForBreakthrough(session, *oldHero, duplicateUids)) return;

  const uint16_t stonesLeft = role.cappedCountOf(kBreakthroughStone);
  const bool hasFailed = world.random.percentChance(failurePercent(world));
  if (hasFailed) {
    const Body lostHeroes = uidList(duplicateUids);
    return session.send(5, BreakThrough, Body().u16(kFailed).zeros(16).u16(stonesLeft).raw(lostHeroes.bytes()));
  }

  // The duplicates were removed from the list, so the hero must be found again.
  Hero& hero = *find(role.heroes, formerUid);
  becomeNextHero(role, hero, nextId);
  session.send(5, BreakThrough,
               Body().u16(kSucceeded).zeros(16).u16(stonesLeft).u64(hero.uid).zeros(2).u64(kNoNewSkill));
  callAreas(&Area::onBreakthrough, session, formerUid, hero);

  // The client has removed the old hero together with his innate skill. But the new hero still has this skill, so the
  // client must receive it again.
  sendSkills(session);
  sendHero(session, hero);
}

// --- Power transfer ---

// HeroExp, by level of the hero: the experience that the next level requires.
namespace HeroExpColumn {
enum : size_t { Experience = 1 };
}

// Returns the experience that a hero needs from this level to the next one, or 0 at the highest level.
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

// Returns all experience that a hero has ever gained, including that for his former levels.
int64_t totalExperience(const World& world, const Role& role, const Hero& hero) {
  return experienceToReach(world, role.levelOf(hero)) + hero.experience;
}

// Returns the most experience that a hero can still gain. He can't rise above the player's level, so his total
// experience must stay below that for the next level.
int64_t highestGain(const World& world, const Role& role, const Hero& hero) {
  const int64_t highestTotal = experienceToReach(world, role.level + 1) - 1;
  return std::max<int64_t>(highestTotal - totalExperience(world, role, hero), 0);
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

// Gives the experience of some heroes, the givers, to another one, the receiver. Each point costs one silver, and the
// givers disappear.
void transferPower(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const uint64_t receiverUid = request.u64();
  const uint8_t giverCount = request.u8();
  const std::vector<uint64_t> giverUids = readUids(request, giverCount);

  // A hero without a level of his own always has the player's level, so experience would be useless to him.
  const Hero* receiver = find(role.heroes, receiverUid);
  const bool hasOwnLevel = receiver && receiver->level != 0;
  if (!hasOwnLevel || giverCount == 0) return session.refuse(Refusal::NotPossible);

  Transaction transaction(session);
  int64_t offered = 0;
  for (const uint64_t giverUid : giverUids) {
    const Hero* giver = find(role.heroes, giverUid);
    const bool canGive = giver && giver != receiver;
    transaction.require(canGive, Refusal::NotPossible).addCost(giverUid);
    if (!canGive) continue;
    offered += totalExperience(world, role, *giver) + heroRow(world, *giver).number(HeroColumn::TransferExperience);
  }

  // The receiver can't use more experience than highestGain(). The rest is lost, but costs nothing.
  const auto gained = static_cast<uint32_t>(std::clamp<int64_t>(offered, 0, highestGain(world, role, *receiver)));
  const bool isBelowLimit = role.levelOf(*receiver) < heroRow(world, *receiver).number(HeroColumn::LevelUpLimit);
  transaction.require(gained > 0 && isBelowLimit, Refusal::LevelTooLow).addCost(silver(gained));
  if (!transaction.commit()) return;

  // The givers were removed from the list, so the receiver must be found again.
  Hero& changedReceiver = *find(role.heroes, receiverUid);
  gainHeroExperience(world, role, changedReceiver, gained);

  // The reply needs no balance of silver, because the client subtracts the price itself.
  session.send(5, TransferPower, Body().u64(receiverUid).raw(uidList(giverUids).bytes()).u32(gained));
  sendHeroProperties(session, changedReceiver);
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
