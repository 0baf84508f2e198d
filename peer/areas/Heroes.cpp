// The lineup, and how one hero grows: evolution, spirit, breakthrough, and the strength that others give him.
#include <algorithm>
#include <cstdlib>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Fight.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

const Row& baseOf(const World& world, const Hero& hero) { return world.tables["HeroBaseData"][hero.id]; }

// The first item with this id, as replies name it.
uint64_t pileOf(const Role& role, int item) {
  const auto pile = std::ranges::find(role.items, item, &Item::id);
  return pile == role.items.end() ? 0 : pile->uid;
}

// --- The lineup ---

void moveHero(Session& session, Reader& request) {
  Role& role = *session.role;
  request.i16();  // where the client believes the hero to be
  const int16_t to = request.i16();
  const uint64_t uid = request.u64();
  Hero* hero = find(role.heroes, uid);
  const bool possible = hero && hero->position != 0 && to > 0 && to < openLineupSlots(session.world, role.level);
  if (!possible) return session.refuse(Refusal::NotPossible);
  if (baseOf(session.world, *hero).number(HeroColumn::OpenLevel) > role.level) return session.refuse(Refusal::NotOpen);

  const int16_t from = hero->position;
  const auto there = std::ranges::find(role.heroes, to, &Hero::position);
  if (there != role.heroes.end()) there->position = from;
  hero->position = to;
  session.send(5, 2, Body().i16(from).i16(to).u64(uid));
}

void describeLineup(const World& world, const Role& role, Record& record) {
  record.set<uint8_t>(29, static_cast<uint8_t>(openLineupSlots(world, role.level)));
}

// Those who have the player's level grow with it.
void growWithPlayer(Session& session) {
  constexpr uint8_t kLineup = 3;
  const Role& role = *session.role;
  session.send(2, 15, Body().u8(kLineup).zeros(4).u8(static_cast<uint8_t>(openLineupSlots(session.world, role.level))));
  for (const Hero& hero : role.heroes) {
    if (hero.level == 0) sendHero(session, hero);
  }
}

// --- Evolution ---

// Missing materials can be paid for.
void evolve(Session& session, Reader& request) {
  constexpr int kVip = 5;
  request.u8();
  const World& world = session.world;
  Role& role = *session.role;
  Hero* hero = find(role.heroes, request.u64());
  const bool isNext = hero && request.u8() == hero->evolutions;
  if (!isNext || hero->evolutions >= baseOf(world, *hero).number(HeroColumn::EvolutionLimit)) {
    return session.refuse(Refusal::NotPossible);
  }

  const Row& row = world.tables["HeroEvolution"][hero->id];
  const size_t step = HeroEvolutionColumn::StepWidth * hero->evolutions;
  Transaction transaction(session);
  std::vector<std::pair<uint64_t, uint16_t>> piles;  // with the ids of their items
  uint32_t price = 0;
  for (size_t column = step + HeroEvolutionColumn::Materials; column < step + HeroEvolutionColumn::SpiritLimit;
       column += 3) {
    const auto id = static_cast<uint16_t>(row.number(column));
    const auto needed = static_cast<uint32_t>(row.number(column + 1));
    if (id == 0 || needed == 0) continue;
    const uint32_t owned = std::min(role.countOf(id), needed);
    price += (needed - owned) * static_cast<uint32_t>(row.number(column + 2));
    if (owned == 0) continue;
    transaction.addCost(item(id, owned));
    piles.emplace_back(pileOf(role, id), id);
  }
  transaction.require(price == 0 || role.vip >= kVip, Refusal::VipTooLow).addCost(ingots(price));
  if (!transaction.commit()) return;

  ++hero->evolutions;
  hero->potential += row.number(step + HeroEvolutionColumn::Potential);
  transaction.sendBalances();
  Body body;
  body.u8(static_cast<uint8_t>(piles.size())).u64(hero->uid).u8(static_cast<uint8_t>(hero->evolutions));
  for (const auto& [uid, id] : piles) {
    body.u64(uid).u16(role.shortCountOf(id));
  }
  session.send(5, 1, body);
}

// --- The primordial spirit ---

namespace HeroAptitudeColumn {
enum : size_t { Food = 1, FoodCount = 2, Steps = 3 };
}
namespace HeroAptitudeDetailColumn {
enum : size_t { Bonuses = 1 };
}

// Every share is cut to a whole number before the next one.
void strengthenBySpirit(const World& world, const Role&, const Hero& hero, Properties& properties) {
  constexpr size_t kBonuses = 4;
  const Row& row = world.tables["HeroAptitudeDetail"][hero.id];
  const Table& levels = world.tables["HeroAptitude"];
  for (size_t bonus = 0; bonus < kBonuses; ++bonus) {
    int sum = 0;
    for (size_t level = 0; level <= hero.spiritLevel && level < levels.size(); ++level) {
      const size_t column = HeroAptitudeDetailColumn::Bonuses + 2 * kBonuses * level + bonus;
      if (level > 0) sum = static_cast<int>(sum + row.number(column - kBonuses) / 100.0);
      const double experience =
          level < hero.spiritLevel ? levels.at(level).number(HeroAptitudeColumn::Steps) : hero.spiritExperience;
      sum = static_cast<int>(sum + row.number(column) / 100.0 * experience);
    }
    properties[bonus] += static_cast<float>(sum);
  }
}

void raiseSpirit(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  Hero* hero = find(role.heroes, request.u64());
  const Table& levels = world.tables["HeroAptitude"];
  if (!hero || hero->spiritLevel >= levels.size()) return session.refuse(Refusal::NotPossible);
  const Row& level = levels.at(hero->spiritLevel);
  const auto food = static_cast<uint16_t>(level.number(HeroAptitudeColumn::Food));
  const uint64_t pile = pileOf(role, food);
  Transaction transaction(session);
  transaction.require(hero->spiritLevel < spiritLimitOf(world, *hero), Refusal::NotPossible);
  transaction.addCost(item(food, static_cast<uint32_t>(level.number(HeroAptitudeColumn::FoodCount))));
  if (!transaction.commit()) return;

  const uint32_t gained = session.world.random.chance(20) ? 2 : 1;
  const auto needed = static_cast<uint32_t>(level.number(HeroAptitudeColumn::Steps));
  hero->spiritExperience += gained;
  if (hero->spiritExperience >= needed) {
    hero->spiritExperience -= needed;
    ++hero->spiritLevel;
  }
  session.send(5, 7, Body().u64(hero->uid).u64(pile).u16(role.shortCountOf(food)).u8(hero->spiritLevel).u32(gained));
  sendHeroProperties(session, *hero);  // afterwards: the client itself adds what the spirit gives
}

// --- Breakthrough ---

constexpr const char* kFailures = "--breakthrough-failures";

int failureChance(const World& world) {
  constexpr int kUsual = 15;
  return world.settings.number(kFailures, kUsual);
}

// He stays where he is, and keeps what he wears and knows.
void become(Role& role, Hero& hero, uint16_t next) {
  const uint64_t before = std::exchange(hero.uid, role.newUid());
  for (Equipment& piece : role.equipment) {
    if (piece.wearer == before) piece.wearer = hero.uid;
  }
  hero.id = next;
  ++hero.breakthroughs;
}

void breakThrough(Session& session, Reader& request) {
  constexpr uint16_t kDone = 0, kFailed = 1;
  World& world = session.world;
  Role& role = *session.role;
  const uint64_t uid = request.u64();
  request.raw(10);
  std::vector<uint64_t> copies(request.u8());
  for (uint64_t& copy : copies) {
    copy = request.u64();
  }
  const Hero* hero = find(role.heroes, uid);
  if (!hero) return session.refuse(Refusal::NotPossible);

  const Row& row = baseOf(world, *hero);
  const auto next = static_cast<uint16_t>(row.number(HeroColumn::BreakThroughHero));
  const auto isCopy = [&](uint64_t copy) {
    const Hero* other = find(role.heroes, copy);
    return other && copy != uid && other->id == hero->id;
  };
  Transaction transaction(session);
  transaction.require(next != 0 && copies.size() == static_cast<size_t>(row.number(HeroColumn::BreakThroughCopies)),
                      Refusal::NotPossible);
  transaction.require(std::ranges::all_of(copies, isCopy), Refusal::NotPossible);
  transaction.addCost(silver(static_cast<uint32_t>(row.number(HeroColumn::BreakThroughPrice))));
  transaction.addCost(item(kBreakthroughStone, static_cast<uint32_t>(row.number(HeroColumn::BreakThroughStones))));
  for (const uint64_t copy : copies) {
    transaction.addCost(copy);
  }
  if (!transaction.commit()) return;

  transaction.sendBalances();
  transaction.sendLostThings();
  const auto stones = role.shortCountOf(kBreakthroughStone);
  Body body;
  if (world.random.chance(failureChance(world))) {
    body.u16(kFailed).to(18).u16(stones).u8(static_cast<uint8_t>(copies.size()));
    for (const uint64_t copy : copies) {
      body.u64(copy);
    }
    return session.send(5, 8, body);
  }
  Hero& better = *find(role.heroes, uid);  // the copies have left the list
  become(role, better, next);
  constexpr uint64_t kNoNewSkill = 0;
  session.send(5, 8, body.u16(kDone).to(18).u16(stones).u64(better.uid).u16(0).u64(kNoNewSkill));
  callAreas(&Area::onBreakthrough, session, uid, better);
  sendSkills(session);  // clients forget the first one with the hero that he was
  sendHero(session, better);
}

// --- Power transfer ---

namespace HeroExpColumn {
enum : size_t { Experience = 1 };
}

// Others give him all their experience, for as much silver. He stays below the level that the player does not have.
void feed(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const uint64_t uid = request.u64();
  const Hero* hero = find(role.heroes, uid);
  std::vector<uint64_t> consumed(request.u8());
  const Table& levels = world.tables["HeroExp"];
  const auto toPass = [&](int level) { return int64_t{levels[level].number(HeroExpColumn::Experience)}; };
  const auto upTo = [&](int level) {
    int64_t sum = 0;
    for (int passed = 1; passed < level; ++passed) {
      sum += toPass(passed);
    }
    return sum;
  };
  int64_t worth = 0;
  Transaction transaction(session);
  for (uint64_t& other : consumed) {
    other = request.u64();
    const Hero* given = find(role.heroes, other);
    transaction.require(given && other != uid, Refusal::NotPossible).addCost(other);
    if (given) {
      worth +=
          upTo(role.levelOf(*given)) + given->experience + baseOf(world, *given).number(HeroColumn::TransferExperience);
    }
  }
  // Partners grow with the player.
  if (!hero || hero->level == 0 || consumed.empty()) return session.refuse(Refusal::NotPossible);
  const int64_t room = upTo(role.level + 1) - upTo(role.levelOf(*hero)) - hero->experience - 1;
  const auto gained = static_cast<uint32_t>(std::clamp<int64_t>(worth, 0, std::max<int64_t>(room, 0)));
  transaction
      .require(gained > 0 && role.levelOf(*hero) < baseOf(world, *hero).number(HeroColumn::LevelUpLimit),
               Refusal::LevelTooLow)
      .addCost(silver(gained));
  if (!transaction.commit()) return;

  Hero& fed = *find(role.heroes, uid);  // the others have left the list
  int level = role.levelOf(fed);
  int64_t experience = fed.experience + int64_t{gained};
  for (; toPass(level) > 0 && experience >= toPass(level); ++level) {
    experience -= toPass(level);
  }
  fed.experience = static_cast<uint32_t>(experience);
  fed.level = static_cast<uint16_t>(level);
  Body body;
  body.u64(uid).u8(static_cast<uint8_t>(consumed.size()));
  for (const uint64_t other : consumed) {
    body.u64(other);
  }
  session.send(5, 9, body.u32(gained));
  sendHeroProperties(session, fed);
}

const AddArea heroes({
    .requestHandlers = {{5, 1, evolve}, {5, 2, moveHero}, {5, 7, raiseSpirit}, {5, 8, breakThrough}, {5, 9, feed}},
    .fillPlayerRecord = describeLineup,
    .onLevelUp = growWithPlayer,
    .addProperties = strengthenBySpirit,
    .options = {{kFailures, "how many of a hundred breakthroughs fail"}},
});

}  // namespace
}  // namespace peer
