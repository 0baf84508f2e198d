// The skills of heroes: learning, arranging and feeding them, caves where they are found, and what changes those of
// partners.
#include <algorithm>
#include <map>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Skills.h"

namespace peer {
namespace {

constexpr size_t kSlots = 4;  // that players arrange; heroes have one more

struct Mastery {
  static constexpr const char* kName = "mastery";
  int learnt = 0;        // up to the skills of that level
  int cave = 0;          // where the next exploration leads
  int64_t restedAt = 0;  // milliseconds since 1970
  int silverTrips = 0;   // today
  int goldTrips = 0;
  int refreshes = 0;   // of the skills of partners
  bool omens = false;  // the next exploration finds one more skill
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Mastery, learnt, cave, restedAt, silverTrips, goldTrips, refreshes, omens)
};

// --- What skills are ---

const Row& baseOf(const World& world, const Skill& skill) { return world.tables["SkillBaseData"][skill.id]; }

// The same skill, one level higher; 0 when it has no more.
uint16_t betterThan(const World& world, const Skill& skill) {
  const Row& row = baseOf(world, skill);
  for (const Row& other : world.tables["SkillBaseData"]) {
    if (other.number(SkillColumn::Family) == row.number(SkillColumn::Family) &&
        other.number(SkillColumn::Level) == row.number(SkillColumn::Level) + 1) {
      return static_cast<uint16_t>(other.number(SkillColumn::Id));
    }
  }
  return 0;
}

const Hero* carrierOf(const Role& role, uint64_t skill) {
  const auto carries = [&](const Hero& hero) {
    return std::ranges::count(hero.battleSkills, skill) + std::ranges::count(hero.arenaSkills, skill) > 0;
  };
  const auto hero = std::ranges::find_if(role.heroes, carries);
  return hero == role.heroes.end() ? nullptr : &*hero;
}

// The lead hero carries this one in place of a lower copy, unless it is a partner's. Tells whether there was any.
bool takeUp(const World& world, Role& role, uint64_t uid) {
  const Skill* better = find(role.skills, uid);
  Hero& lead = role.heroes.front();
  const Hero* carrier = carrierOf(role, uid);
  if (!better || (carrier && carrier != &lead)) return false;
  const Row& row = baseOf(world, *better);
  const auto isLower = [&](uint64_t carried) {
    const Skill* skill = find(role.skills, carried);
    return skill && baseOf(world, *skill).number(SkillColumn::Family) == row.number(SkillColumn::Family) &&
           baseOf(world, *skill).number(SkillColumn::Level) < row.number(SkillColumn::Level);
  };
  bool isTaken = false;
  for (auto* carried : {&lead.battleSkills, &lead.arenaSkills}) {
    const auto lower = std::ranges::find_if(*carried, isLower);
    if (lower == carried->end() || std::ranges::count(*carried, uid) > 0) continue;
    *lower = uid;
    isTaken = true;
  }
  return isTaken;
}

// --- Learning ---

// The lead hero learns by himself as he rises, and carries what there is room for, or the better copy that he has found
// before. Tells whether there was something.
bool learn(World& world, Role& role) {
  int& learnt = role.state<Mastery>().learnt;
  Hero& lead = role.heroes.front();
  const int innate = world.tables["HeroBaseData"][lead.id].number(HeroColumn::Skill);
  const size_t known = role.skills.size();
  for (const Row& row : world.tables["HeroskillBasedata"]) {
    const int level = row.number(HeroSkillColumn::Level), skill = row.number(HeroSkillColumn::Skill);
    if (row.number(HeroSkillColumn::Hero) != lead.id || skill == innate || level <= learnt || level > role.level) {
      continue;
    }
    const uint64_t uid = role.skills.emplace_back(role.newUid(), static_cast<uint16_t>(skill)).uid;
    const auto slot = static_cast<size_t>(row.number(HeroSkillColumn::Slot)) - 1;
    for (auto* carried : {&lead.battleSkills, &lead.arenaSkills}) {
      if (slot < kSlots && (*carried)[slot] == 0) (*carried)[slot] = uid;
    }
  }
  learnt = std::max<int>(learnt, role.level);
  bool isNew = role.skills.size() > known;
  for (const Skill& skill : role.skills) {
    isNew |= takeUp(world, role, skill.uid);
  }
  return isNew;
}

void tellLearnt(Session& session) {
  if (!learn(session.world, *session.role)) return;
  sendSkills(session);
  sendHero(session, session.role->heroes.front());
}

// --- Arranging ---

int openSlots(const World& world, const Role& role) {
  int slots = 0;
  for (const Row& row : world.tables["HeroskillBasedata"]) {
    if (row.number(HeroSkillColumn::Hero) == role.heroes.front().id &&
        row.number(HeroSkillColumn::Level) <= role.level) {
      slots = std::max(slots, row.number(HeroSkillColumn::Slot));
    }
  }
  return slots;
}

template <uint8_t Sub, std::array<uint64_t, 5> Hero::* Carried>
void arrange(Session& session, Reader& request) {
  Role& role = *session.role;
  Hero& lead = role.heroes.front();
  if (request.u64() != lead.uid) return session.refuse(Refusal::NotPossible);
  std::array<uint64_t, kSlots> wanted{};
  int count = 0;
  for (uint64_t& skill : wanted) {
    skill = request.u64();
    if (skill == 0) continue;
    const Hero* carrier = carrierOf(role, skill);
    const bool mayCarry = find(role.skills, skill) && (!carrier || carrier == &lead);
    if (!mayCarry || std::ranges::count(wanted, skill) > 1) return session.refuse(Refusal::NotPossible);
    ++count;
  }
  if (count > openSlots(session.world, role)) return session.refuse(Refusal::NotOpen);
  std::ranges::copy(wanted, (lead.*Carried).begin());
  Body reply;
  reply.u64(lead.uid);
  for (const uint64_t skill : wanted) {
    reply.u64(skill);
  }
  session.send(6, Sub, reply);
}

// --- Feeding ---

// The others give their experience to the first one, which becomes a new skill.
void feed(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const int count = request.u8();
  const uint64_t uid = request.u64();
  const Skill* fed = find(role.skills, uid);
  if (!fed || count < 2 || baseOf(world, *fed).number(SkillColumn::Experience) == 0) {
    return session.refuse(Refusal::NotPossible);
  }

  const int quality = baseOf(world, *fed).number(SkillColumn::Quality);
  uint32_t experience = fed->experience;
  Transaction transaction(session);
  for (int i = 1; i < count; ++i) {
    const uint64_t food = request.u64();
    const Skill* eaten = find(role.skills, food);
    const bool isFood =
        eaten && food != uid && !carrierOf(role, food) && baseOf(world, *eaten).number(SkillColumn::Quality) <= quality;
    transaction.require(isFood, Refusal::NotPossible).addCost(food);
    if (eaten) {
      experience +=
          eaten->experience + static_cast<uint32_t>(baseOf(world, *eaten).number(SkillColumn::OfferedExperience));
    }
  }
  if (!transaction.commit()) return;

  Skill& better = *find(role.skills, uid);  // the others have left the list
  better.uid = role.newUid();
  const auto needed = [&] { return static_cast<uint32_t>(baseOf(world, better).number(SkillColumn::Experience)); };
  while (needed() > 0 && experience >= needed()) {
    experience -= needed();
    better.id = betterThan(world, better);
  }
  better.experience = needed() > 0 ? experience : 0;
  for (Hero& hero : role.heroes) {
    std::ranges::replace(hero.battleSkills, uid, better.uid);
    std::ranges::replace(hero.arenaSkills, uid, better.uid);
  }
  takeUp(world, role, better.uid);
  transaction.sendLostThings();
  Body reply;
  reply.u32(better.id).u64(better.uid).u64(uid);
  const Hero& lead = role.heroes.front();
  for (const auto* carried : {&lead.battleSkills, &lead.arenaSkills}) {
    for (const uint64_t skill : *carried) {
      reply.u64(skill);
    }
  }
  session.send(6, 2, reply);
  sendSkills(session);  // the reply has no room for its experience
}

// --- Exploration ---

constexpr uint16_t kPieces = 2;  // of skills, an item
constexpr int kCaves = 6;

namespace CaveColumn {
enum : size_t { Price = 3, Finds = 4 };
}
namespace TripsColumn {
enum : size_t { Silver = 1, Prices = 2, Gold = 13 };
}

const Row& tripsOf(const World& world, const Role& role) { return world.tables["SkillExploreVip"][role.vip]; }

struct Left {
  int silver, gold;
};
Left tripsLeft(const World& world, const Role& role) {
  const auto& done = role.state<Mastery>();
  const Row& today = tripsOf(world, role);
  return {std::max(today.number(TripsColumn::Silver) - done.silverTrips, 0),
          std::max(today.number(TripsColumn::Gold) - done.goldTrips, 0)};
}

uint32_t restLeft(const World& world, const Role& role) { return world.secondsUntil(role.state<Mastery>().restedAt); }

void explore(Session& session, Reader& request) {
  constexpr int64_t kRest = 5 * 60 * 1000, kMostRest = 30 * 60 * 1000;
  World& world = session.world;
  Role& role = *session.role;
  Mastery& state = role.state<Mastery>();
  const bool isGold = request.u8() != 0;
  const Row& cave = world.tables["SkillExplore"].at(static_cast<size_t>(state.cave));
  const Left left = tripsLeft(world, role);
  const auto band = static_cast<size_t>((left.gold + 49) / 50);
  Transaction transaction(session);
  transaction.require(world.hasPassed(state.restedAt - kMostRest), Refusal::NotYet);
  transaction.require((isGold ? left.gold : left.silver) > 0, Refusal::DoneForToday);
  if (isGold) {
    transaction.addCost(ingots(static_cast<uint32_t>(tripsOf(world, role).number(TripsColumn::Prices + band))));
  } else {
    transaction.addCost(silver(static_cast<uint32_t>(cave.number(CaveColumn::Price))));
  }
  // The first find is what lies about everywhere; who pays in gold also brings home one of the others.
  const auto find = [&](size_t place) {
    const size_t column = CaveColumn::Finds + 2 * place;
    return Thing{static_cast<Thing::Kind>(cave.number(column)), static_cast<uint16_t>(cave.number(column + 1)), 1};
  };
  if (world.random.chance(isGold ? 100 : 80)) transaction.addReward(find(0));
  for (int skills = world.random.chance(isGold ? 100 : 40) + state.omens; skills > 0; --skills) {
    transaction.addReward(find(static_cast<size_t>(world.random.between(1, 3))));
  }
  if (!transaction.commit()) return;

  ++(isGold ? state.goldTrips : state.silverTrips);
  if (!isGold) state.restedAt = std::max(state.restedAt, world.now()) + kRest;
  state.omens = state.cave == kCaves - 1;  // who has seen the deepest cave takes its inscriptions to heart
  const bool goesDeeper = world.random.chance(isGold ? 80 : 50);
  state.cave = goesDeeper ? (state.cave + 1) % kCaves : 0;
  transaction.sendGainedThings();
  transaction.sendBalances();
  const Left now = tripsLeft(world, role);
  Body reply;
  reply.u64(restLeft(world, role)).u8(static_cast<uint8_t>(state.cave)).u8(0);
  reply.u16(static_cast<uint16_t>(now.silver)).u16(static_cast<uint16_t>(now.gold)).u8(state.omens);
  session.send(6, 3, reply);
  carry(session, transaction.gains());
}

// --- Exchange ---

void tellPile(Session& session, uint16_t id) {
  const auto& items = session.role->items;
  const auto pile = std::ranges::find(items, id, &Item::id);
  const bool isLeft = pile != items.end();
  session.send(6, 4, Body().u32(id).u64(isLeft ? pile->uid : 0).u32(isLeft ? pile->count : 0));
}

// The table has both: skills, and pages of books.
namespace SkillOfferColumn {
enum : size_t { Skill = 0, Price = 1 };
}
namespace BookPageColumn {
enum : size_t { Race = 1, Quality = 2, Books = 3 };
}

void buyWithPieces(Session& session, uint16_t skill) {
  const Row& offer = session.world.tables["SkillExchange"][skill];
  const bool isSkill = session.world.tables["SkillBaseData"][skill].number(SkillColumn::Id) != 0;  // or a page of books
  Transaction transaction(session);
  transaction.require(isSkill && offer.number(SkillOfferColumn::Skill) != 0, Refusal::NotPossible);
  transaction.addCost(item(kPieces, static_cast<uint32_t>(offer.number(SkillOfferColumn::Price))))
      .addReward({Thing::Skill, skill});
  if (!transaction.commit()) return;
  transaction.sendGainedThings();
  tellPile(session, kPieces);
  carry(session, transaction.gains());
}

void buyWithPoints(Session& session, int race, int quality, int place) {
  constexpr size_t kWidth = 3, kOffers = 20;
  const Table& pages = session.world.tables["SkillExchange"];
  const auto page = std::ranges::find_if(pages, [&](const Row& row) {
    return row.number(BookPageColumn::Race) == race && row.number(BookPageColumn::Quality) == quality;
  });
  if (page == pages.end() || race != session.role->race) return session.refuse(Refusal::NotPossible);
  for (size_t column = BookPageColumn::Books; column < BookPageColumn::Books + kWidth * kOffers; column += kWidth) {
    const auto book = static_cast<uint16_t>(page->number(column));
    if (book == 0 || place-- > 0) continue;
    Transaction transaction(session);
    transaction.addCost({Thing::SkillPoints, 0, static_cast<uint32_t>(page->number(column + 2))}).addReward(item(book));
    if (!transaction.commit()) return;
    transaction.sendBalances();
    return tellPile(session, book);
  }
  session.refuse(Refusal::NotPossible);
}

// Two shops share this message. Skills have small ids, so that the second byte tells which one it is.
void exchange(Session& session, Reader& request) {
  const uint8_t low = request.u8(), high = request.u8();
  const uint16_t rest = request.u16();
  if (high == 0) return buyWithPieces(session, low);
  buyWithPoints(session, low, high, rest);
}

// --- Fusing books ---

namespace SkillsMergeColumn {
enum : size_t { Chance = 3 };  // in hundredths of a percent, for each book
}

// Books of one quality leave points behind, and the more there are, the likelier a better one for the player's own
// trade. Legends have none.
void fuse(Session& session, Reader& request) {
  constexpr int kType = 7;
  constexpr uint32_t kPoints = 5;  // for a book, by quality
  World& world = session.world;
  Role& role = *session.role;
  const Table& items = world.tables["ItemBaseData"];
  std::map<uint64_t, uint16_t> used;  // by pile
  Transaction transaction(session);
  int quality = 0, count = 0;
  for (int i = 0; i < 5; ++i) {
    const uint64_t uid = request.u64();
    if (uid == 0) continue;
    const Item* pile = find(role.items, uid);
    if (!pile || items[pile->id].number(ItemColumn::Type) != kType) return session.refuse(Refusal::NotPossible);
    const Row& book = items[pile->id];
    transaction.require(count == 0 || book.number(ItemColumn::Quality) == quality, Refusal::NotPossible);
    transaction.addCost(item(pile->id));
    quality = book.number(ItemColumn::Quality);
    ++used[uid];
    ++count;
  }
  const uint32_t points = kPoints * static_cast<uint32_t>(quality * count);
  if (count == 0) return session.refuse(Refusal::NotPossible);
  transaction.addReward({Thing::SkillPoints, 0, points});
  if (world.random.chance(count * world.tables["SkillsMergeData"][quality].number(SkillsMergeColumn::Chance) / 100)) {
    std::vector<uint16_t> better;
    for (const Row& row : items) {
      if (row.number(ItemColumn::Type) == kType && row.number(ItemColumn::Quality) == quality + 1 &&
          row.number(ItemColumn::Race) == role.race) {
        better.push_back(static_cast<uint16_t>(row.number(ItemColumn::Id)));
      }
    }
    transaction.addReward(item(world.random.oneOf(better)));
  }
  if (!transaction.commit()) return;
  transaction.sendGainedThings();
  transaction.sendBalances();
  Body reply;
  reply.u8(static_cast<uint8_t>(used.size()));
  for (const auto& [uid, books] : used) {
    reply.u64(uid).u16(books);
  }
  session.send(6, 7, reply.u16(static_cast<uint16_t>(points)));
}

// --- Partners ---

// What a partner can be taught: what no lead hero learns by himself, and the first level of what has books.
std::vector<int> teachable(const World& world) {
  const Table& learnt = world.tables["HeroskillBasedata"];
  const auto isLearnt = [&](int skill) {
    return std::ranges::any_of(learnt, [&](const Row& row) {
      return row.number(HeroSkillColumn::Skill) == skill && row.number(HeroSkillColumn::Hero) <= kLastLeadHero;
    });
  };
  std::vector<int> skills;
  for (const Row& row : world.tables["SkillBaseData"]) {
    if (row.number(SkillColumn::Level) == 1 &&
        (row.number(SkillColumn::BookItem) != 0 || !isLearnt(row.number(SkillColumn::Id)))) {
      skills.push_back(row.number(SkillColumn::Id));
    }
  }
  return skills;
}

namespace RefreshCostColumn {
enum : size_t { From = 0, To = 1, Prices = 2 };
}

void refreshPartner(Session& session, Reader& request) {
  constexpr std::array kOpensAt = {25, 25, 30, 35};
  World& world = session.world;
  Role& role = *session.role;
  int& refreshes = role.state<Mastery>().refreshes;
  const uint64_t uid = request.u64();
  Hero* hero = find(role.heroes, uid);
  std::vector<size_t> slots;
  size_t kept = 0;
  for (size_t slot = 0; slot < kSlots; ++slot) {
    if (request.u8()) {
      ++kept;
    } else if (role.level >= kOpensAt[slot]) {
      slots.push_back(slot);
    }
  }
  if (!hero || hero->id <= kLastLeadHero || slots.empty()) return session.refuse(Refusal::NotPossible);
  const Table& prices = world.tables["RefreshSkillCost"];
  const auto price = std::ranges::find_if(prices, [&](const Row& row) {
    return row.number(RefreshCostColumn::From) <= refreshes + 1 && refreshes + 1 <= row.number(RefreshCostColumn::To);
  });
  Transaction transaction(session);
  transaction.require(price != prices.end(), Refusal::NotPossible);
  if (price != prices.end())
    transaction.addCost(ingots(static_cast<uint32_t>(price->number(RefreshCostColumn::Prices + kept))));
  if (!transaction.commit()) return;

  ++refreshes;
  // Something new for each place, and nothing twice.
  std::vector<int> skills = teachable(world);
  const auto strike = [&](const Skill& known) {
    const int family = baseOf(world, known).number(SkillColumn::Family);
    std::erase_if(skills,
                  [&](int id) { return world.tables["SkillBaseData"][id].number(SkillColumn::Family) == family; });
  };
  for (const uint64_t carried : hero->battleSkills) {
    if (const Skill* skill = find(role.skills, carried)) strike(*skill);
  }
  Body reply;
  reply.u64(uid).u16(static_cast<uint16_t>(refreshes)).u8(static_cast<uint8_t>(slots.size()));
  for (const size_t slot : slots) {
    if (hero->battleSkills[slot]) role.remove(hero->battleSkills[slot]);
    const auto id = static_cast<uint16_t>(world.random.oneOf(skills));
    const Skill& skill = role.skills.emplace_back(role.newUid(), id);
    hero->battleSkills[slot] = skill.uid;
    strike(skill);
    reply.u8(static_cast<uint8_t>(slot)).u32(id).u64(hero->battleSkills[slot]);
  }
  transaction.sendBalances();
  session.send(6, 6, reply);
}

// The next level of a skill, for its book.
void raisePartner(Session& session, Reader& request) {
  constexpr int kPlayerLevel = 50, kHighestByBook = 4;
  World& world = session.world;
  Role& role = *session.role;
  const Hero* hero = find(role.heroes, request.u64());
  request.u64();  // the book; the skill knows which one it is
  const uint8_t slot = request.u8();
  Skill* skill = hero && slot < kSlots ? find(role.skills, hero->battleSkills[slot]) : nullptr;
  if (!skill) return session.refuse(Refusal::NotPossible);
  const auto book = static_cast<uint16_t>(baseOf(world, *skill).number(SkillColumn::BookItem));
  const uint16_t better = betterThan(world, *skill);
  Transaction transaction(session);
  transaction.require(role.level >= kPlayerLevel, Refusal::LevelTooLow);
  transaction.require(book && better && baseOf(world, *skill).number(SkillColumn::Level) <= kHighestByBook,
                      Refusal::NotPossible);
  transaction.addCost(item(book));
  if (!transaction.commit()) return;
  skill->id = better;
  session.send(6, 8, Body().u8(slot).u16(better));
}

void describe(const World& world, const Role& role, Record& record) {
  const auto& state = role.state<Mastery>();
  const Left left = tripsLeft(world, role);
  record.set<int64_t>(37, restLeft(world, role)).set<uint8_t>(45, static_cast<uint8_t>(state.cave));
  record.set<uint16_t>(46, static_cast<uint16_t>(left.silver)).set<uint16_t>(48, static_cast<uint16_t>(left.gold));
  record.set<uint16_t>(567, static_cast<uint16_t>(state.refreshes));
}

const AddArea skills({
    .requestHandlers = {{6, 1, arrange<1, &Hero::battleSkills>},
                        {6, 2, feed},
                        {6, 3, explore},
                        {6, 4, exchange},
                        {6, 5, arrange<5, &Hero::arenaSkills>},
                        {6, 6, refreshPartner},
                        {6, 7, fuse},
                        {6, 8, raisePartner}},
    .onRoleCreated = [](World& world, Role& role) { learn(world, role); },
    .fillPlayerRecord = describe,
    .onLogin = tellLearnt,
    .onDayStart = [](World&, Role& role) { role.state<Mastery>().silverTrips = role.state<Mastery>().goldTrips = 0; },
    .onLevelUp = tellLearnt,
});

}  // namespace

void carry(Session& session, const std::vector<Gain>& gains) {
  bool isCarried = false;
  for (const Gain& gain : gains) {
    isCarried |= takeUp(session.world, *session.role, gain.uid);
  }
  if (!isCarried) return;
  sendSkills(session);
  sendHero(session, session.role->heroes.front());
}

}  // namespace peer
