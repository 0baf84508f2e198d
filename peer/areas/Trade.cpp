// What heroes learn for the trade of their guild, and the herbs that they gather.
#include "peer/areas/Trade.h"

#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

namespace TradeHeroColumn {
enum : size_t { Kinds = 1 };
}
namespace TradeSkillColumn {
enum : size_t { Maps = 2, LevelCaps = 3 };
}
namespace TradeLessonColumn {
enum : size_t { Levels = 2, Costs = 3 };
}

}  // namespace

bool Escort::has(uint32_t role) const { return std::ranges::find(members, role, &Member::role) != members.end(); }

TradeSkill* tradeSkill(const World& world, Role& role, uint64_t uid, TradeKind kind) {
  const auto number = static_cast<uint8_t>(kind);
  const Hero* hero = find(role.heroes, uid);
  if (!hero) return nullptr;
  const std::string& kinds = world.tables["BusinessSkillRoleData"][hero->id].text(TradeHeroColumn::Kinds);
  if (kinds.find(static_cast<char>('0' + number)) == std::string::npos) return nullptr;
  auto& skills = role.state<Trade>().skills;
  const auto known =
      std::ranges::find_if(skills, [&](const TradeSkill& skill) { return skill.uid == uid && skill.kind == number; });
  return known != skills.end() ? &*known : &skills.emplace_back(TradeSkill{uid, hero->id, number});
}

namespace {

// A cell of lists: those of each quality stand between bars.
std::vector<int> numbersOf(const std::string& cell, size_t quality) {
  size_t from = 0;
  for (; quality > 0 && from != std::string::npos; --quality) {
    from = cell.find('|', from) == std::string::npos ? std::string::npos : cell.find('|', from) + 1;
  }
  std::vector<int> numbers;
  if (from == std::string::npos) return numbers;
  const std::string piece = cell.substr(from, cell.find('|', from) - from);
  for (size_t at = 0; at < piece.size(); ++at) {
    numbers.push_back(std::atoi(piece.c_str() + at));
    at = std::min(piece.find_first_of(",#", at), piece.size());
  }
  return numbers;
}

int levelCap(const World& world, const TradeSkill& skill) {
  const auto caps =
      numbersOf(world.tables["BusinessSkillBase"][skill.kind].text(TradeSkillColumn::LevelCaps), skill.quality);
  return caps.empty() ? 0 : caps.front();
}

bool has(const std::vector<int>& numbers, int wanted) { return std::ranges::find(numbers, wanted) != numbers.end(); }

}  // namespace

uint8_t nextLevel(const World& world, const TradeSkill* skill) {
  if (!skill) return 0;
  return static_cast<uint8_t>(skill->level + (skill->level < levelCap(world, *skill)));
}

bool isAway(const World& world, const Role& role, uint64_t hero) {
  const auto& herbs = role.state<Trade>().herbs;
  const auto isMember = [&](const Escort::Member& member) { return member.role == role.id && member.uid == hero; };
  return std::ranges::find(herbs, hero, &HerbTrip::uid) != herbs.end() ||
         std::ranges::any_of(world.shared<Escorts>().all,
                             [&](const Escort& escort) { return std::ranges::any_of(escort.members, isMember); });
}

bool mayWork(const World& world, Role& role, uint64_t hero, TradeKind kind, uint8_t map) {
  const TradeSkill* skill = tradeSkill(world, role, hero, kind);
  const int number = static_cast<int>(kind);
  const Row& place = world.tables["BusinessSkillMap"][map];
  return skill && skill->quality > 0 && !isAway(world, role, hero) &&
         has(numbersOf(place.text(TradeMapColumn::Kinds), 0), number) &&
         has(numbersOf(world.tables["BusinessSkillBase"][number].text(TradeSkillColumn::Maps), skill->quality), map);
}

int64_t duration(const World& world, uint8_t map) {
  return int64_t{world.tables["BusinessSkillMap"][map].number(TradeMapColumn::Duration)} * 1000;
}

uint32_t secondsSince(const World& world, int64_t start) {
  return static_cast<uint32_t>(std::max<int64_t>(world.now() - start, 0) / 1000);
}

std::vector<Thing> earnings(const World& world, TradeKind kind, uint8_t map) {
  constexpr uint16_t kHerbs[] = {501, 500, 1500, 6010, 507}, kGoods[] = {502, 503, 504, 604, 509};
  const auto worth = static_cast<uint32_t>(world.tables["BusinessSkillMap"][map].number(TradeMapColumn::Worth));
  const auto& things = kind == TradeKind::Herbs ? kHerbs : kGoods;
  return {silver(3000 * worth), item(things[0], 2 * worth), item(things[std::min<size_t>(worth, 4)], 1 + worth / 2)};
}

Body rewards(const std::vector<Gain>& gains) {
  Body body;
  body.u8(static_cast<uint8_t>(gains.size()));
  for (const Gain& gain : gains) {
    body.raw(reward(gain).bytes());
  }
  return body;
}

namespace {

Hero* findHero(Session& session, Reader& request) {
  Hero* hero = find(session.role->heroes, request.u64());
  if (!hero) session.refuse(Refusal::NotPossible);
  return hero;
}

void sendSkills(Session& session, Reader&) {
  Role& role = *session.role;
  Body body;
  uint8_t heroes = 0;
  for (const Hero& hero : role.heroes) {
    // Clients take an id for the first hero who has it.
    if (&hero != &*std::ranges::find(role.heroes, hero.id, &Hero::id)) continue;
    Body skills;
    uint8_t count = 0;
    for (const TradeKind kind : {TradeKind::Escort, TradeKind::Herbs}) {
      const TradeSkill* skill = tradeSkill(session.world, role, hero.uid, kind);
      if (!skill) continue;
      skills.u8(skill->kind).u8(skill->quality).u8(skill->level);
      ++count;
    }
    if (count == 0) continue;
    body.u16(hero.id).u8(count).raw(skills.bytes());
    ++heroes;
  }
  session.send(24, 1, Body().u8(heroes).raw(body.bytes()));
}

void learn(Session& session, Reader& request) {
  constexpr int kItem = 1, kIngots = 5;
  constexpr uint8_t kHighest = 5;
  const Hero* hero = findHero(session, request);
  if (!hero) return;
  const World& world = session.world;
  Role& role = *session.role;
  const uint8_t kind = request.u8();
  const bool isKind = kind == 1 || kind == 2;
  TradeSkill* skill = isKind ? tradeSkill(world, role, hero->uid, static_cast<TradeKind>(kind)) : nullptr;
  if (!skill || skill->quality >= kHighest) return session.refuse(Refusal::NotPossible);

  const Row& row = world.tables["BusinessSkillLearn"][kind];
  const auto required = numbersOf(row.text(TradeLessonColumn::Levels), skill->quality),
             costs = numbersOf(row.text(TradeLessonColumn::Costs), skill->quality);
  Transaction transaction(session);
  transaction.require(!required.empty() && role.level >= required.front(), Refusal::LevelTooLow);
  transaction.require(skill->level >= levelCap(world, *skill), Refusal::NotPossible);
  uint16_t material = 0;
  for (size_t i = 0; i + 2 < costs.size(); i += 3) {
    const auto count = static_cast<uint32_t>(costs[i + 2]);
    if (costs[i] == kItem) material = static_cast<uint16_t>(costs[i + 1]);
    transaction.addCost(costs[i] == kItem     ? item(material, count)
                        : costs[i] == kIngots ? ingots(count)
                                              : silver(count));
  }
  const auto pile = std::ranges::find(role.items, material, &Item::id);
  const uint64_t pileUid = pile == role.items.end() ? 0 : pile->uid;
  if (!transaction.commit()) return;
  ++skill->quality;
  transaction.sendBalances();
  Body reply;
  reply.u64(hero->uid).u8(kind).u8(skill->quality).u8(material != 0);
  if (material != 0) reply.u64(pileUid).u8(kItem).u32(role.countOf(material));
  session.send(24, 2, reply);
}

// --- Herbs ---

HerbTrip* tripOf(Role& role, const Hero& hero) {
  auto& trips = role.state<Trade>().herbs;
  const auto found = std::ranges::find(trips, hero.uid, &HerbTrip::uid);
  return found == trips.end() ? nullptr : &*found;
}

bool isOver(const World& world, const HerbTrip& trip) {
  return world.hasPassed(trip.start + duration(world, trip.map));
}

void sendState(Session& session, const Hero& hero) {
  enum State : uint8_t { Idle, Gathering, Finished };
  const HerbTrip* trip = tripOf(*session.role, hero);
  Body body;
  body.u16(hero.id).u8(0).u8(trip ? trip->map : 0);
  body.u8(!trip ? Idle : isOver(session.world, *trip) ? Finished : Gathering);
  session.send(24, 3, body.u32(trip ? secondsSince(session.world, trip->start) : 0));
}

void giveState(Session& session, Reader& request) {
  if (const Hero* hero = findHero(session, request)) sendState(session, *hero);
}

void gather(Session& session, Reader& request) {
  const Hero* hero = findHero(session, request);
  if (!hero) return;
  Role& role = *session.role;
  const uint8_t map = request.u8();
  const bool canGo = requireMembership(session) && mayWork(session.world, role, hero->uid, TradeKind::Herbs, map);
  if (!canGo) return session.refuse(Refusal::NotPossible);
  role.state<Trade>().herbs.push_back({hero->uid, hero->id, map, session.world.now()});
  role.countAction(DailyAction::HerbGathering);
  session.send(24, 4);
  sendState(session, *hero);
}

// The trip of that hero, if he is back.
HerbTrip* finishedTrip(Session& session, const Hero* hero) {
  HerbTrip* trip = hero ? tripOf(*session.role, *hero) : nullptr;
  if (trip && isOver(session.world, *trip)) return trip;
  if (hero) session.refuse(Refusal::NotPossible);
  return nullptr;
}

void tellHerbs(Session& session, Reader& request) {
  const Hero* hero = findHero(session, request);
  const HerbTrip* trip = finishedTrip(session, hero);
  if (!trip) return;
  const World& world = session.world;
  const uint8_t level = nextLevel(world, tradeSkill(world, *session.role, hero->uid, TradeKind::Herbs));
  std::vector<Gain> gains;
  for (const Thing& thing : earnings(world, TradeKind::Herbs, trip->map)) {
    gains.push_back({thing});
  }
  Body body;
  body.u16(hero->id).u8(0).u8(trip->map).u32(static_cast<uint32_t>(duration(world, trip->map) / 1000)).u8(level);
  session.send(24, 5, body.raw(rewards(gains).bytes()));
}

void bring(Session& session, const Hero& hero, const HerbTrip& trip) {
  Role& role = *session.role;
  TradeSkill* skill = tradeSkill(session.world, role, hero.uid, TradeKind::Herbs);
  const uint8_t level = nextLevel(session.world, skill);
  if (skill) skill->level = level;
  std::vector<Gain> gains;
  for (const Thing& thing : earnings(session.world, TradeKind::Herbs, trip.map)) {
    give(session.world, role, thing, gains);
  }
  std::erase_if(role.state<Trade>().herbs, [&](const HerbTrip& other) { return other.uid == hero.uid; });
  sendMoney(session);
  session.send(24, 6, Body().u16(hero.id).u8(level).raw(rewards(gains).bytes()));
  sendState(session, hero);
}

void bringHerbs(Session& session, Reader& request) {
  const Hero* hero = findHero(session, request);
  if (const HerbTrip* trip = finishedTrip(session, hero)) bring(session, *hero, *trip);
}

// Whoever is in no guild has no hall in which he could fetch them.
void bringHome(World& world) {
  for (const auto& [id, session] : world.activeSessions) {
    if (guildOf(world, id)) continue;
    for (const Hero& hero : session->role->heroes) {
      const HerbTrip* trip = tripOf(*session->role, hero);
      if (trip && isOver(world, *trip)) bring(*session, hero, *trip);
    }
  }
}

// --- Who they are ---

// What the trade remembers of a role's heroes.
template <class Change>
void changeAll(World& world, Role& role, Change change) {
  Trade& trade = role.state<Trade>();
  std::ranges::for_each(trade.skills, change);
  std::ranges::for_each(trade.herbs, change);
  for (Escort& escort : world.shared<Escorts>().all) {
    for (Escort::Member& member : escort.members) {
      if (member.role == role.id) change(member);
    }
  }
}

// Whoever breaks through knows what he knew, and stays where he is.
void rename(Session& session, uint64_t before, const Hero& now) {
  changeAll(session.world, *session.role, [&](auto& record) {
    if (record.uid != before) return;
    record.uid = now.uid;
    record.hero = now.id;
  });
  Reader none("");
  sendSkills(session, none);  // clients forget them with the hero that he was
}

// Recruits never traded while heroes were known by id alone. But a recruit's breakthrough made everybody forget that
// the partner of the same name had not gone with him.
const Hero* partnerNamed(const World& world, const Role& role, uint16_t id) {
  const auto isHe = [&](const Hero& hero) {
    return hero.level == 0 &&
           (hero.id == id || world.tables["HeroBaseData"][hero.id].number(HeroColumn::BreakThroughHero) == id);
  };
  const auto found = std::ranges::find_if(role.heroes, isHe);
  return found == role.heroes.end() ? nullptr : &*found;
}

void enter(Session& session) {
  Reader none("");
  Role& role = *session.role;
  changeAll(session.world, role, [&](auto& record) {
    const bool isKnown = record.uid != 0 || record.hero == 0;
    const Hero* hero = isKnown ? nullptr : partnerNamed(session.world, role, record.hero);
    if (!hero) return;
    record.uid = hero->uid;
    record.hero = hero->id;
  });
  const auto hasGone = [&](const auto& record) { return !find(role.heroes, record.uid); };
  std::erase_if(role.state<Trade>().skills, hasGone);
  std::erase_if(role.state<Trade>().herbs, hasGone);
  sendSkills(session, none);
}

const AddArea trade({
    .requestHandlers = {{24, 1, sendSkills},
                        {24, 2, learn},
                        {24, 3, giveState},
                        {24, 4, gather},
                        {24, 5, tellHerbs},
                        {24, 6, bringHerbs}},
    .onLogin = enter,
    .onBreakthrough = rename,
    .everySecond = bringHome,
});

}  // namespace
}  // namespace peer
