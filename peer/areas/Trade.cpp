// The trade skills of heroes.
//
// - Heroes can learn to escort goods or to gather herbs. The table BusinessSkillRoleData says who can learn what.
// - Each trip raises the hero's skill by one level, up to the limit of its quality. At the limit, the player can pay
//   for the next quality, which opens further maps.
#include "peer/areas/Trade.h"

#include <algorithm>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Text.h"
#include "peer/Transaction.h"

namespace peer {
namespace {

// Columns of BusinessSkillRoleData, which has a row for each hero.
namespace TradeHeroColumn {
enum : size_t { Kinds = 1 };  // text with the number of each TradeKind that the hero can learn
}

// Columns of BusinessSkillBase, which has a row for each kind of trade. Each cell has several lists, separated by "|":
// one for each quality of the skill, beginning with quality 0. "0|1|1,2" in the column Maps means that a hero can go to
// map 1 with quality 1, and to the maps 1 and 2 with quality 2.
namespace TradeSkillColumn {
enum : size_t { Maps = 2, LevelLimits = 3 };
}

// Columns of BusinessSkillLearn, which has a row for each kind of trade. A *lesson* raises the quality of a hero's
// skill by one. Each cell has several lists, separated by "|": one for each lesson, beginning with the lesson for
// quality 1.
namespace TradeLessonColumn {
enum : size_t {
  PlayerLevels = 2,  // required player level, and an unused number
  Costs = 3          // three numbers for each cost: kind, id and count
};
}

// Returns the numbers of one list in a table cell. In the cell, lists are separated by "|", and numbers by "," or "#".
// Returns no numbers if the cell has no list with this index.
std::vector<int> numbersInList(std::string_view cell, size_t listIndex) {
  for (size_t i = 0; i < listIndex; ++i) {
    takePart(cell, '|');
  }
  std::string list(takePart(cell, '|'));
  std::ranges::replace(list, '#', ',');

  std::vector<int> numbers;
  std::string_view rest = list;
  while (!rest.empty()) {
    const std::string number(takePart(rest, ','));
    numbers.push_back(std::atoi(number.c_str()));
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

TradeSkill* findOrAddTradeSkill(const World& world, Role& role, uint64_t heroUid, TradeKind kind) {
  const Hero* hero = find(role.heroes, heroUid);
  if (!hero) return nullptr;

  const auto kindNumber = static_cast<uint8_t>(kind);
  const char kindDigit = static_cast<char>('0' + kindNumber);
  const std::string& learnableKinds = world.tables["BusinessSkillRoleData"][hero->id].text(TradeHeroColumn::Kinds);
  const bool canLearn = learnableKinds.find(kindDigit) != std::string::npos;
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
  const TradeSkill* skill = findOrAddTradeSkill(world, role, heroUid, kind);
  if (!skill || skill->quality == 0 || isAway(world, role, heroUid)) return false;

  constexpr size_t kOnlyList = 0;  // the first cell has a single list
  const int kindNumber = static_cast<int>(kind);
  const std::string& kindsOnMap = world.tables["BusinessSkillMap"][map].text(TradeMapColumn::Kinds);
  const std::string& mapsByQuality = world.tables["BusinessSkillBase"][kindNumber].text(TradeSkillColumn::Maps);
  const std::vector<int> permittedKinds = numbersInList(kindsOnMap, kOnlyList);
  const std::vector<int> openMaps = numbersInList(mapsByQuality, skill->quality);
  return contains(permittedKinds, kindNumber) && contains(openMaps, map);
}

int64_t tripDuration(const World& world, uint8_t map) {
  return int64_t{world.tables["BusinessSkillMap"][map].number(TradeMapColumn::Duration)} * 1000;
}

uint32_t secondsSince(const World& world, int64_t moment) {
  return static_cast<uint32_t>(std::max<int64_t>(world.now() - moment, 0) / 1000);
}

std::vector<Thing> tripEarnings(const World& world, TradeKind kind, uint8_t map) {
  // Item ids. Each trip brings the first item and one of the others. Maps of worth 1, 2 and 3 bring the second, third
  // and fourth item, and all better maps bring the last one.
  constexpr uint16_t kHerbs[] = {501, 500, 1500, 6010, 507};
  constexpr uint16_t kGoods[] = {502, 503, 504, 604, 509};
  constexpr uint32_t kSilverPerWorth = 3000;
  const auto& items = kind == TradeKind::Herbs ? kHerbs : kGoods;

  const auto worth = static_cast<uint32_t>(world.tables["BusinessSkillMap"][map].number(TradeMapColumn::Worth));
  const uint16_t usualItem = items[0];
  const uint16_t specialItem = items[std::min<size_t>(worth, std::size(items) - 1)];
  return {silver(kSilverPerWorth * worth), item(usualItem, 2 * worth), item(specialItem, 1 + worth / 2)};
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
    // The message identifies heroes by their ids. If several heroes have the same id, clients give the skills to the
    // first one. So the message must not contain the skills of the others.
    const bool isFirstWithId = &hero == &*std::ranges::find(role.heroes, hero.id, &Hero::id);
    if (!isFirstWithId) continue;

    Body skillRecords;
    uint8_t skillCount = 0;
    for (const TradeKind kind : {TradeKind::Escort, TradeKind::Herbs}) {
      const TradeSkill* skill = findOrAddTradeSkill(session.world, role, hero.uid, kind);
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

// Returns whether the player has the level that he needs for a hero's next lesson. `quality` is the present quality of
// the hero's skill.
bool hasLevelForLesson(const Role& role, const Row& lessons, uint8_t quality) {
  const std::vector<int> levels = numbersInList(lessons.text(TradeLessonColumn::PlayerLevels), quality);
  return !levels.empty() && role.level >= levels.front();
}

// Returns the costs of a hero's next lesson. `quality` is the present quality of the hero's skill.
std::vector<Thing> lessonCosts(const Row& lessons, uint8_t quality) {
  // If the lesson has only one cost, the list ends with three zeros. They become 0 silver, which Transaction ignores.
  constexpr size_t kNumbersPerCost = 3;
  const std::vector<int> numbers = numbersInList(lessons.text(TradeLessonColumn::Costs), quality);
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
  const uint8_t kindNumber = request.u8();
  const std::optional<TradeKind> kind = findTradeKind(kindNumber);
  TradeSkill* skill = kind ? findOrAddTradeSkill(world, role, heroUid, *kind) : nullptr;
  if (!skill || skill->quality >= kHighestQuality) return session.refuse(Refusal::NotPossible);

  const Row& lessons = world.tables["BusinessSkillLearn"][kindNumber];
  Transaction transaction(session);
  transaction.require(hasLevelForLesson(role, lessons, skill->quality), Refusal::LevelTooLow)
      .require(skill->level >= levelLimit(world, *skill), Refusal::NotPossible);

  uint16_t material = 0;  // item id, or 0 if the lesson costs no items
  for (const Thing& cost : lessonCosts(lessons, skill->quality)) {
    if (cost.kind == Thing::Item) material = cost.id;
    transaction.addCost(cost);
  }

  // The reply contains the uid of the material's pile. Find it now, because the transaction may use up the whole pile.
  const auto pile = std::ranges::find(role.items, material, &Item::id);
  const uint64_t pileUid = pile == role.items.end() ? 0 : pile->uid;
  if (!transaction.commit()) return;

  ++skill->quality;
  transaction.sendBalances();

  // The reply ends with a list of the used materials. A lesson never needs more than one.
  const uint8_t materialCount = material != 0 ? 1 : 0;
  Body reply;
  reply.u64(heroUid).u8(kindNumber).u8(skill->quality).u8(materialCount);
  if (materialCount > 0) reply.u64(pileUid).u8(Thing::Item).u32(role.countOf(material));
  session.send(24, LearnSkill, reply);
}

// --- Changes of heroes ---

// Calls a function for each TradeSkill, HerbTrip and Escort::Member of the role's heroes. All these records have the
// fields `uid` and `hero`, which is the hero's id.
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

// Handles a hero's breakthrough, which gives him a new uid and a new id. Updates his records, so that he keeps his
// trade skills and continues his trip.
void onBreakthrough(Session& session, uint64_t formerUid, const Hero& hero) {
  forEachHeroRecord(session.world, *session.role, [&](auto& record) {
    if (record.uid != formerUid) return;
    record.uid = hero.uid;
    record.hero = hero.id;
  });
  sendTradeSkills(session);  // clients have removed the former hero with his skills
}

// Returns the hero to whom a record without a uid belongs, or null. `recordedId` is the hero id in the record.
//
// Such records are from older servers, where recruits had no trade skills. So the record belongs to one of the heroes
// with whom the player began. But these servers confused heroes with the same id: when a recruit broke through, they
// also changed the id in the record of the other hero. So the function accepts both the hero's id and the one after his
// breakthrough.
const Hero* findHeroOfOldRecord(const World& world, const Role& role, uint16_t recordedId) {
  for (const Hero& hero : role.heroes) {
    const bool isRecruit = hero.level != 0;  // only recruits have their own level
    if (isRecruit) continue;
    const int idAfterBreakthrough = world.tables["HeroBaseData"][hero.id].number(HeroColumn::BreakThroughHero);
    if (recordedId == hero.id || recordedId == idAfterBreakthrough) return &hero;
  }
  return nullptr;
}

// Adds the uids that are missing in files of older servers.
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
