// The trade skills of heroes.
//
// - Heroes can learn to escort goods and to gather herbs. Some heroes can learn only one of the two.
// - Each trip raises the hero's skill by one level, up to the limit of its quality. At the limit, the player can pay
//   for the next quality, which opens further maps.
#include "peer/areas/Trade.h"

#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Columns of BusinessSkillRoleData, by hero id.
namespace TradeHeroColumn {
enum : size_t { Kinds = 1 };  // text with the number of each TradeKind that the hero can learn
}

// Columns of BusinessSkillBase, by kind of trade. Each cell contains one list for each quality from 0 on.
namespace TradeSkillColumn {
enum : size_t { Maps = 2, LevelLimits = 3 };
}

// Columns of BusinessSkillLearn, by kind of trade. A lesson raises the quality by one. Each cell contains one list for
// each quality that a skill can have before a lesson.
namespace TradeLessonColumn {
enum : size_t {
  PlayerLevels = 2,  // the list begins with the level that the player needs
  Costs = 3          // the list has three numbers for each cost: its kind, id and count
};
}

// Returns the numbers of one list in a table cell. In the cell, lists are separated by "|", and numbers by "," or "#".
// Returns no numbers if the cell has no list with this index.
std::vector<int> numbersInList(const std::string& cell, size_t listIndex) {
  size_t begin = 0;
  for (size_t i = 0; i < listIndex; ++i) {
    const size_t bar = cell.find('|', begin);
    if (bar == std::string::npos) return {};
    begin = bar + 1;
  }
  const std::string list = cell.substr(begin, cell.find('|', begin) - begin);

  std::vector<int> numbers;
  size_t next = 0;
  while (next < list.size()) {
    numbers.push_back(std::atoi(list.c_str() + next));
    const size_t separator = list.find_first_of(",#", next);
    next = separator == std::string::npos ? list.size() : separator + 1;
  }
  return numbers;
}

bool contains(const std::vector<int>& numbers, int number) {
  return std::ranges::find(numbers, number) != numbers.end();
}

int levelLimit(const World& world, const TradeSkill& skill) {
  const std::string& limits = world.tables["BusinessSkillBase"][skill.kind].text(TradeSkillColumn::LevelLimits);
  const std::vector<int> limit = numbersInList(limits, skill.quality);
  return limit.empty() ? 0 : limit.front();
}

}  // namespace

// --- Trade skills ---

TradeSkill* findTradeSkill(const World& world, Role& role, uint64_t heroUid, TradeKind kind) {
  const Hero* hero = find(role.heroes, heroUid);
  if (!hero) return nullptr;

  const auto kindNumber = static_cast<uint8_t>(kind);
  const char kindDigit = static_cast<char>('0' + kindNumber);
  const std::string& kinds = world.tables["BusinessSkillRoleData"][hero->id].text(TradeHeroColumn::Kinds);
  const bool canLearn = kinds.find(kindDigit) != std::string::npos;
  if (!canLearn) return nullptr;

  std::vector<TradeSkill>& skills = role.state<Trade>().skills;
  for (TradeSkill& skill : skills) {
    if (skill.uid == heroUid && skill.kind == kindNumber) return &skill;
  }
  return &skills.emplace_back(TradeSkill{heroUid, hero->id, kindNumber});
}

uint8_t levelAfterTrip(const World& world, const TradeSkill* skill) {
  if (!skill) return 0;
  const bool canRise = skill->level < levelLimit(world, *skill);
  return static_cast<uint8_t>(canRise ? skill->level + 1 : skill->level);
}

// --- Trips ---

bool isAway(const World& world, const Role& role, uint64_t heroUid) {
  const std::vector<HerbTrip>& herbTrips = role.state<Trade>().herbs;
  if (std::ranges::find(herbTrips, heroUid, &HerbTrip::uid) != herbTrips.end()) return true;

  for (const Escort& escort : world.shared<Escorts>().all) {
    for (const Escort::Member& member : escort.members) {
      if (member.role == role.id && member.uid == heroUid) return true;
    }
  }
  return false;
}

bool canStartTrip(const World& world, Role& role, uint64_t heroUid, TradeKind kind, uint8_t map) {
  const TradeSkill* skill = findTradeSkill(world, role, heroUid, kind);
  if (!skill || skill->quality == 0 || isAway(world, role, heroUid)) return false;

  const int kindNumber = static_cast<int>(kind);
  const std::string& kindsOnMap = world.tables["BusinessSkillMap"][map].text(TradeMapColumn::Kinds);
  const std::string& mapsByQuality = world.tables["BusinessSkillBase"][kindNumber].text(TradeSkillColumn::Maps);
  return contains(numbersInList(kindsOnMap, 0), kindNumber) &&
         contains(numbersInList(mapsByQuality, skill->quality), map);
}

int64_t tripDuration(const World& world, uint8_t map) {
  return int64_t{world.tables["BusinessSkillMap"][map].number(TradeMapColumn::Duration)} * 1000;
}

uint32_t secondsSince(const World& world, int64_t start) {
  return static_cast<uint32_t>(std::max<int64_t>(world.now() - start, 0) / 1000);
}

std::vector<Thing> tripEarnings(const World& world, TradeKind kind, uint8_t map) {
  // Item ids. Each trip brings the first item and another one, which is better on more valuable maps.
  constexpr uint16_t kHerbs[] = {501, 500, 1500, 6010, 507};
  constexpr uint16_t kGoods[] = {502, 503, 504, 604, 509};
  const auto& items = kind == TradeKind::Herbs ? kHerbs : kGoods;

  const auto worth = static_cast<uint32_t>(world.tables["BusinessSkillMap"][map].number(TradeMapColumn::Worth));
  const uint16_t specialItem = items[std::min<size_t>(worth, std::size(items) - 1)];
  return {silver(3000 * worth), item(items[0], 2 * worth), item(specialItem, 1 + worth / 2)};
}

Body rewardRecords(const std::vector<Gain>& gains) {
  Body body;
  body.u8(static_cast<uint8_t>(gains.size()));
  for (const Gain& gain : gains) {
    body.raw(rewardRecord(gain).bytes());
  }
  return body;
}

namespace {

// Sub ids of main id 24. A reply has the same sub id as its request.
enum TradeMessage : uint8_t { ListSkills = 1, LearnSkill = 2 };

// --- Requests ---

// Sends the trade skills of the player's heroes, learnt or not.
void sendTradeSkills(Session& session) {
  Role& role = *session.role;
  Body heroRecords;
  uint8_t heroCount = 0;
  for (const Hero& hero : role.heroes) {
    // The message contains only the ids of heroes. If several heroes have the same id, clients change the first one.
    const bool isFirstWithId = &hero == &*std::ranges::find(role.heroes, hero.id, &Hero::id);
    if (!isFirstWithId) continue;

    Body skillRecords;
    uint8_t skillCount = 0;
    for (const TradeKind kind : {TradeKind::Escort, TradeKind::Herbs}) {
      const TradeSkill* skill = findTradeSkill(session.world, role, hero.uid, kind);
      if (!skill) continue;
      skillRecords.u8(skill->kind).u8(skill->quality).u8(skill->level);
      ++skillCount;
    }
    if (skillCount == 0) continue;
    heroRecords.u16(hero.id).u8(skillCount).raw(skillRecords.bytes());
    ++heroCount;
  }
  session.send(24, ListSkills, Body().u8(heroCount).raw(heroRecords.bytes()));
}

// Returns the costs of a lesson. `numbers` is a list of TradeLessonColumn::Costs.
std::vector<Thing> lessonCosts(const std::vector<int>& numbers) {
  constexpr size_t kNumbersPerCost = 3;
  std::vector<Thing> costs;
  for (size_t i = 0; i + kNumbersPerCost <= numbers.size(); i += kNumbersPerCost) {
    const int kind = numbers[i];
    const auto id = static_cast<uint16_t>(numbers[i + 1]);
    const auto count = static_cast<uint32_t>(numbers[i + 2]);
    if (kind == Thing::Item) {
      costs.push_back(item(id, count));
    } else if (kind == Thing::Ingots) {
      costs.push_back(ingots(count));
    } else {
      costs.push_back(silver(count));
    }
  }
  return costs;
}

// Returns the kind of trade with this number, or nothing if there is none.
std::optional<TradeKind> findTradeKind(uint8_t number) {
  for (const TradeKind kind : {TradeKind::Escort, TradeKind::Herbs}) {
    if (static_cast<uint8_t>(kind) == number) return kind;
  }
  return std::nullopt;
}

// Gives a hero a lesson, which raises the quality of his trade skill by one.
void learnSkill(Session& session, Reader& request) {
  constexpr uint8_t kHighestQuality = 5;
  const World& world = session.world;
  Role& role = *session.role;

  const uint64_t heroUid = request.u64();
  const Hero* hero = find(role.heroes, heroUid);
  if (!hero) return session.refuse(Refusal::NotPossible);

  const uint8_t kindNumber = request.u8();
  const std::optional<TradeKind> kind = findTradeKind(kindNumber);
  TradeSkill* skill = kind ? findTradeSkill(world, role, heroUid, *kind) : nullptr;
  if (!skill || skill->quality >= kHighestQuality) return session.refuse(Refusal::NotPossible);

  const Row& lesson = world.tables["BusinessSkillLearn"][kindNumber];
  const std::vector<int> playerLevels = numbersInList(lesson.text(TradeLessonColumn::PlayerLevels), skill->quality);
  const std::vector<int> costNumbers = numbersInList(lesson.text(TradeLessonColumn::Costs), skill->quality);
  const bool isPlayerLevelReached = !playerLevels.empty() && role.level >= playerLevels.front();
  Transaction transaction(session);
  transaction.require(isPlayerLevelReached, Refusal::LevelTooLow)
      .require(skill->level >= levelLimit(world, *skill), Refusal::NotPossible);

  uint16_t material = 0;  // item id, or 0 if the lesson costs no items
  for (const Thing& cost : lessonCosts(costNumbers)) {
    if (cost.kind == Thing::Item) material = cost.id;
    transaction.addCost(cost);
  }
  // Find the uid of the material's pile for the reply now, because the transaction removes the pile if it uses it up.
  const auto pile = std::ranges::find(role.items, material, &Item::id);
  const uint64_t pileUid = pile == role.items.end() ? 0 : pile->uid;
  if (!transaction.commit()) return;

  ++skill->quality;
  transaction.sendBalances();

  const bool hasCostMaterial = material != 0;
  Body reply;
  reply.u64(heroUid).u8(kindNumber).u8(skill->quality).u8(hasCostMaterial);
  if (hasCostMaterial) reply.u64(pileUid).u8(Thing::Item).u32(role.countOf(material));
  session.send(24, LearnSkill, reply);
}

// --- Changes of heroes ---

// Calls a function for each record of the trade that contains one of the role's heroes: his trade skills, his herb
// trips and his places in escorts. All these records have the members `uid` and `hero`, which is the hero's id.
template <class Function>
void forEachHeroRecord(World& world, Role& role, Function function) {
  Trade& trade = role.state<Trade>();
  std::ranges::for_each(trade.skills, function);
  std::ranges::for_each(trade.herbs, function);
  for (Escort& escort : world.shared<Escorts>().all) {
    for (Escort::Member& member : escort.members) {
      if (member.role == role.id) function(member);
    }
  }
}

// Handles a hero's breakthrough, which gives him a new uid and a new id. He keeps his trade skills and continues his
// trips.
void onBreakthrough(Session& session, uint64_t formerUid, const Hero& hero) {
  forEachHeroRecord(session.world, *session.role, [&](auto& record) {
    if (record.uid != formerUid) return;
    record.uid = hero.uid;
    record.hero = hero.id;
  });
  sendTradeSkills(session);  // clients have removed the former hero with his skills
}

// Returns the hero to whom a record of an older server belongs, or null. `recordedId` is the hero id in the record.
//
// Such a record always belongs to a hero without a level of his own, because the others, the recruits, had no trade
// skills then. But its id can be wrong: if a recruit with the same id broke through, the older server also wrote his
// new id into this record.
const Hero* findHeroOfOldRecord(const World& world, const Role& role, uint16_t recordedId) {
  for (const Hero& hero : role.heroes) {
    const bool isRecruit = hero.level != 0;
    if (isRecruit) continue;
    const int idAfterBreakthrough = world.tables["HeroBaseData"][hero.id].number(HeroColumn::BreakThroughHero);
    if (recordedId == hero.id || recordedId == idAfterBreakthrough) return &hero;
  }
  return nullptr;
}

// Adds the uids that records of older servers lack.
void addMissingUids(World& world, Role& role) {
  forEachHeroRecord(world, role, [&](auto& record) {
    const bool isUidMissing = record.uid == 0 && record.hero != 0;
    if (!isUidMissing) return;
    const Hero* hero = findHeroOfOldRecord(world, role, record.hero);
    if (!hero) return;
    record.uid = hero->uid;
    record.hero = hero->id;
  });
}

void onLogin(Session& session) {
  Role& role = *session.role;
  addMissingUids(session.world, role);

  // Remove the skills and the trips of heroes whom the player has sold.
  const auto hasNoHero = [&](const auto& record) { return !find(role.heroes, record.uid); };
  std::erase_if(role.state<Trade>().skills, hasNoHero);
  std::erase_if(role.state<Trade>().herbs, hasNoHero);
  sendTradeSkills(session);
}

const AddArea trade({
    .requestHandlers = {{24, ListSkills, [](Session& session, Reader&) { sendTradeSkills(session); }},
                        {24, LearnSkill, learnSkill}},
    .onLogin = onLogin,
    .onBreakthrough = onBreakthrough,
});

}  // namespace
}  // namespace peer
