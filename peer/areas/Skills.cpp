// The skills of heroes.
//
// Each hero has an innate skill. The lead hero learns further skills by himself when the player reaches certain levels.
// He has two sets of skill slots: one for battles against monsters, and one for duels. The player arranges the skills
// in four slots of each set, which open one after another. If he gets a higher level of a skill that the lead hero
// uses, it replaces the lower one.
//
// The player raises the level of a skill by feeding other skills to it.
//
// Partners don't learn skills by themselves. The player can *refresh* a partner's skills for ingots: random new ones
// replace them. He can also raise them with skill books.
//
// Exploration.cpp and SkillExchange.cpp have the ways to get new skills.
#include "peer/areas/Skills.h"

#include <algorithm>
#include <array>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"
#include "peer/areas/UidList.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies. The skills for duels are the `PvP` ones.
enum SkillRequest : uint8_t {
  ArrangeNormal = 1,
  Feed = 2,
  ArrangePvP = 5,
  RefreshPartner = 6,
  RaisePartner = 8,
};

using SkillSlots = std::array<uint64_t, 5>;  // unique ids of skills, or 0
constexpr size_t kArrangedSlots = 4;         // players can't arrange the fifth slot

// --- Skills and the heroes who use them ---

const Row& skillRow(const World& world, int skillId) { return world.tables["SkillBaseData"][skillId]; }

// Returns the family of a skill. All levels of a skill belong to the same family.
int skillFamily(const World& world, int skillId) { return skillRow(world, skillId).number(SkillColumn::Family); }

int skillLevel(const World& world, int skillId) { return skillRow(world, skillId).number(SkillColumn::Level); }

// Returns the id of the same skill at the next level, or 0 if this is the highest one.
uint16_t nextLevelId(const World& world, int skillId) {
  const int family = skillFamily(world, skillId);
  const int nextLevel = skillLevel(world, skillId) + 1;
  for (const Row& row : world.tables["SkillBaseData"]) {
    const bool isNextLevel = row.number(SkillColumn::Family) == family && row.number(SkillColumn::Level) == nextLevel;
    if (isNextLevel) return idAt(row, SkillColumn::Id);
  }
  return 0;
}

// Returns the hero who has the skill in one of his slots, or null if nobody uses it.
const Hero* findUser(const Role& role, uint64_t skillUid) {
  const auto usesSkill = [skillUid](const Hero& hero) {
    return std::ranges::count(hero.battleSkills, skillUid) > 0 || std::ranges::count(hero.arenaSkills, skillUid) > 0;
  };
  const auto hero = std::ranges::find_if(role.heroes, usesSkill);
  return hero == role.heroes.end() ? nullptr : &*hero;
}

// Puts a skill into the lead hero's slots, in place of a lower level of the same skill. Does nothing with a partner's
// skill. Returns whether the slots have changed.
bool replaceLowerLevel(const World& world, Role& role, uint64_t skillUid) {
  Hero& leadHero = role.heroes.front();
  const Skill* newSkill = find(role.skills, skillUid);
  const Hero* user = findUser(role, skillUid);
  const bool isPartnersSkill = user && user != &leadHero;
  if (!newSkill || isPartnersSkill) return false;

  const auto isLowerLevel = [&](uint64_t uid) {
    const Skill* skill = find(role.skills, uid);
    if (!skill) return false;
    const bool isSameSkill = skillFamily(world, skill->id) == skillFamily(world, newSkill->id);
    return isSameSkill && skillLevel(world, skill->id) < skillLevel(world, newSkill->id);
  };

  bool hasChanged = false;
  for (SkillSlots* slots : {&leadHero.battleSkills, &leadHero.arenaSkills}) {
    const auto lowerSkill = std::ranges::find_if(*slots, isLowerLevel);
    const bool isInUse = std::ranges::count(*slots, skillUid) > 0;
    if (lowerSkill == slots->end() || isInUse) continue;
    *lowerSkill = skillUid;
    hasChanged = true;
  }
  return hasChanged;
}

// --- Learning ---

// Gives the lead hero the skills that he learns up to the player's present level, and puts them into free slots.
// Returns whether there were any new ones.
bool learnNewSkills(World& world, Role& role) {
  int& learnedLevel = role.state<SkillState>().learnt;
  Hero& leadHero = role.heroes.front();
  const int innateSkill = world.tables["HeroBaseData"][leadHero.id].number(HeroColumn::Skill);
  bool hasLearned = false;
  for (const Row& row : world.tables["HeroskillBasedata"]) {
    const int level = row.number(HeroSkillColumn::Level);
    const bool isForHero = row.number(HeroSkillColumn::Hero) == leadHero.id;
    const bool isNew = level > learnedLevel && level <= role.level;
    const uint16_t skillId = idAt(row, HeroSkillColumn::Skill);
    if (!isForHero || !isNew || skillId == innateSkill) continue;

    const uint64_t skillUid = role.skills.emplace_back(role.newUid(), skillId).uid;
    const auto slot = static_cast<size_t>(row.number(HeroSkillColumn::Slot)) - 1;
    for (SkillSlots* slots : {&leadHero.battleSkills, &leadHero.arenaSkills}) {
      const bool isFree = slot < kArrangedSlots && (*slots)[slot] == 0;
      if (isFree) (*slots)[slot] = skillUid;
    }
    hasLearned = true;
  }
  learnedLevel = std::max<int>(learnedLevel, role.level);
  return hasLearned;
}

// Lets the lead hero learn his new skills. If the player has already found a higher level of one of them, the hero uses
// that one. Returns whether the hero's skills or his slots have changed.
bool learnSkills(World& world, Role& role) {
  bool hasChanged = learnNewSkills(world, role);
  for (const Skill& skill : role.skills) {
    if (replaceLowerLevel(world, role, skill.uid)) hasChanged = true;
  }
  return hasChanged;
}

void sendLeadHeroAndSkills(Session& session) {
  sendSkills(session);
  sendHero(session, session.role->heroes.front());
}

void learnAndSendSkills(Session& session) {
  const bool hasChanged = learnSkills(session.world, *session.role);
  if (hasChanged) sendLeadHeroAndSkills(session);
}

// --- Arranging ---

// Returns the number of skill slots that the lead hero can use at the player's level.
int openSkillSlots(const World& world, const Role& role) {
  int slots = 0;
  for (const Row& row : world.tables["HeroskillBasedata"]) {
    const bool isForHero = row.number(HeroSkillColumn::Hero) == role.heroes.front().id;
    const bool isLevelReached = row.number(HeroSkillColumn::Level) <= role.level;
    if (isForHero && isLevelReached) slots = std::max(slots, row.number(HeroSkillColumn::Slot));
  }
  return slots;
}

// Puts the requested skills into the lead hero's slots. `slots` is the set of slots, for battles against monsters or
// for duels.
void arrange(Session& session, Reader& request, SkillSlots Hero::* slots, SkillRequest subId) {
  Role& role = *session.role;
  Hero& leadHero = role.heroes.front();
  const uint64_t heroUid = request.u64();
  if (heroUid != leadHero.uid) return session.refuse(Refusal::NotPossible);

  std::array<uint64_t, kArrangedSlots> skills{};  // 0 for an empty slot
  Body skillUids;
  int skillCount = 0;
  for (uint64_t& skill : skills) {
    skill = request.u64();
    skillUids.u64(skill);
    if (skill == 0) continue;

    const Hero* user = findUser(role, skill);
    const bool isAvailable = find(role.skills, skill) && (!user || user == &leadHero);
    const bool isDuplicate = std::ranges::count(skills, skill) > 1;
    if (!isAvailable || isDuplicate) return session.refuse(Refusal::NotPossible);
    ++skillCount;
  }
  if (skillCount > openSkillSlots(session.world, role)) return session.refuse(Refusal::NotOpen);

  std::ranges::copy(skills, (leadHero.*slots).begin());
  session.send(6, subId, Body().u64(heroUid).raw(skillUids.bytes()));
}

void arrangeNormal(Session& session, Reader& request) { arrange(session, request, &Hero::battleSkills, ArrangeNormal); }
void arrangePvP(Session& session, Reader& request) { arrange(session, request, &Hero::arenaSkills, ArrangePvP); }

// --- Feeding ---

// Returns the experience that a skill needs for its next level, or 0 if it has the highest one.
uint32_t experienceForNextLevel(const World& world, const Skill& skill) {
  return amountAt(skillRow(world, skill.id), SkillColumn::Experience);
}

// Sets the experience of a skill, and raises its level as far as this allows.
void setExperience(const World& world, Skill& skill, uint32_t experience) {
  uint32_t needed = experienceForNextLevel(world, skill);
  while (needed > 0 && experience >= needed) {
    experience -= needed;
    skill.id = nextLevelId(world, skill.id);
    needed = experienceForNextLevel(world, skill);
  }
  const bool isHighestLevel = needed == 0;
  skill.experience = isHighestLevel ? 0 : experience;
}

// Gives a skill a new unique id, also in the slots of the hero who uses it.
void changeUid(Role& role, Skill& skill) {
  const uint64_t formerUid = skill.uid;
  skill.uid = role.newUid();
  for (Hero& hero : role.heroes) {
    std::ranges::replace(hero.battleSkills, formerUid, skill.uid);
    std::ranges::replace(hero.arenaSkills, formerUid, skill.uid);
  }
}

// Feeds skills to another skill, which gets their experience and a new unique id. The others disappear. Nobody may use
// them, and their quality can't be higher than that of the fed skill.
void feed(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const uint8_t skillCount = request.u8();  // includes the fed skill
  const uint64_t formerUid = request.u64();
  const Skill* fedSkill = find(role.skills, formerUid);
  const bool canRise = fedSkill && experienceForNextLevel(world, *fedSkill) > 0;
  if (!canRise || skillCount < 2) return session.refuse(Refusal::NotPossible);

  const int quality = skillRow(world, fedSkill->id).number(SkillColumn::Quality);
  uint32_t experience = fedSkill->experience;
  Transaction transaction(session);
  for (const uint64_t foodUid : readUids(request, skillCount - 1u)) {
    const Skill* food = find(role.skills, foodUid);
    const bool isUnused = food && food != fedSkill && !findUser(role, foodUid);
    const bool isFood = isUnused && skillRow(world, food->id).number(SkillColumn::Quality) <= quality;
    transaction.require(isFood, Refusal::NotPossible).addCost(foodUid);
    if (isFood) experience += food->experience + amountAt(skillRow(world, food->id), SkillColumn::OfferedExperience);
  }
  if (!transaction.commit()) return;

  Skill& skill = *find(role.skills, formerUid);  // removing the food has moved it in the list
  setExperience(world, skill, experience);
  changeUid(role, skill);
  replaceLowerLevel(world, role, skill.uid);

  transaction.sendLostThings();
  Body reply;
  reply.u32(skill.id).u64(skill.uid).u64(formerUid);
  const Hero& leadHero = role.heroes.front();
  for (const SkillSlots* slots : {&leadHero.battleSkills, &leadHero.arenaSkills}) {
    for (const uint64_t uid : *slots) {
      reply.u64(uid);
    }
  }
  session.send(6, Feed, reply);
  sendSkills(session);  // the reply lacks the skill's experience
}

// --- The skills of partners ---

// Returns the ids of the skills that a refresh can bring, all at level 1. They are the skills for which there are
// books, and those that no lead hero learns by himself.
std::vector<int> skillsForPartners(const World& world) {
  const Table& learnedSkills = world.tables["HeroskillBasedata"];
  const auto isLearnedByLeadHero = [&](int skillId) {
    return std::ranges::any_of(learnedSkills, [skillId](const Row& row) {
      return row.number(HeroSkillColumn::Skill) == skillId && row.number(HeroSkillColumn::Hero) <= kLastLeadHero;
    });
  };

  std::vector<int> skillIds;
  for (const Row& row : world.tables["SkillBaseData"]) {
    if (row.number(SkillColumn::Level) != 1) continue;
    const int skillId = row.number(SkillColumn::Id);
    const bool hasBook = row.number(SkillColumn::BookItem) != 0;
    if (hasBook || !isLearnedByLeadHero(skillId)) skillIds.push_back(skillId);
  }
  return skillIds;
}

void removeFamily(const World& world, std::vector<int>& skillIds, int family) {
  std::erase_if(skillIds, [&](int skillId) { return skillFamily(world, skillId) == family; });
}

// RefreshSkillCost: the prices of refreshes, in ingots. The player's refreshes are numbered from 1, and a row is for
// those with the numbers `From` to `To`. Its first price is for keeping none of the skills, the second one for keeping
// one skill, and so on.
namespace RefreshCostColumn {
enum : size_t { From = 0, To = 1, Prices = 2 };
}

// Returns the row with the prices of a refresh, or null if the table lacks this number.
const Row* findRefreshCost(const World& world, int refreshNumber) {
  const Table& costs = world.tables["RefreshSkillCost"];
  const auto cost = std::ranges::find_if(costs, [refreshNumber](const Row& row) {
    return row.number(RefreshCostColumn::From) <= refreshNumber && refreshNumber <= row.number(RefreshCostColumn::To);
  });
  return cost == costs.end() ? nullptr : &*cost;
}

// Puts random new skills into some slots of a partner. None of them is a skill that he has already, at whatever level.
// This includes the skills that he loses now. Returns the records of the new skills for the reply.
Body drawSkills(World& world, Role& role, Hero& partner, const std::vector<size_t>& slots) {
  std::vector<int> candidates = skillsForPartners(world);
  for (const uint64_t skillUid : partner.battleSkills) {
    const Skill* skill = find(role.skills, skillUid);
    if (skill) removeFamily(world, candidates, skillFamily(world, skill->id));
  }

  Body records;
  for (const size_t slot : slots) {
    const uint64_t formerSkill = partner.battleSkills[slot];
    if (formerSkill) role.remove(formerSkill);

    const auto skillId = static_cast<uint16_t>(world.random.oneOf(candidates));
    const uint64_t skillUid = role.skills.emplace_back(role.newUid(), skillId).uid;
    partner.battleSkills[slot] = skillUid;
    removeFamily(world, candidates, skillFamily(world, skillId));
    records.u8(static_cast<uint8_t>(slot)).u32(skillId).u64(skillUid);
  }
  return records;
}

// Replaces the skills of a partner by random ones, except for those that the player wants to keep.
void refreshPartner(Session& session, Reader& request) {
  // Player levels from which partners can use their slots.
  constexpr std::array<int, kArrangedSlots> kSlotLevels = {25, 25, 30, 35};
  World& world = session.world;
  Role& role = *session.role;
  const uint64_t heroUid = request.u64();
  std::vector<size_t> refreshedSlots;
  size_t keptSkills = 0;
  for (size_t slot = 0; slot < kArrangedSlots; ++slot) {
    const bool isKept = request.u8() != 0;
    if (isKept) {
      ++keptSkills;
    } else if (role.level >= kSlotLevels[slot]) {
      refreshedSlots.push_back(slot);
    }
  }

  int& refreshes = role.state<SkillState>().refreshes;
  const Row* cost = findRefreshCost(world, refreshes + 1);
  Hero* hero = find(role.heroes, heroUid);
  const bool isPartner = hero && hero->id > kLastLeadHero;
  if (!isPartner || refreshedSlots.empty() || !cost) return session.refuse(Refusal::NotPossible);

  Transaction transaction(session);
  transaction.addCost(ingots(amountAt(*cost, RefreshCostColumn::Prices + keptSkills)));
  if (!transaction.commit()) return;

  ++refreshes;
  const Body newSkills = drawSkills(world, role, *hero, refreshedSlots);
  transaction.sendBalances();
  session.send(6, RefreshPartner,
               Body()
                   .u64(heroUid)
                   .u16(static_cast<uint16_t>(refreshes))
                   .u8(static_cast<uint8_t>(refreshedSlots.size()))
                   .raw(newSkills.bytes()));
}

// Raises a partner's skill by one level. This uses up a book of the skill.
void raisePartner(Session& session, Reader& request) {
  constexpr int kLowestPlayerLevel = 50;
  constexpr int kHighestRaisedLevel = 4;
  World& world = session.world;
  Role& role = *session.role;
  const Hero* hero = find(role.heroes, request.u64());
  request.u64();  // the pile of books; the table says which book the skill needs
  const uint8_t slot = request.u8();
  Skill* skill = hero && slot < kArrangedSlots ? find(role.skills, hero->battleSkills[slot]) : nullptr;
  if (!skill) return session.refuse(Refusal::NotPossible);

  const uint16_t book = idAt(skillRow(world, skill->id), SkillColumn::BookItem);
  const uint16_t nextId = nextLevelId(world, skill->id);
  const bool isLevelAllowed = skillLevel(world, skill->id) <= kHighestRaisedLevel;
  const bool canRise = book != 0 && nextId != 0 && isLevelAllowed;
  Transaction transaction(session);
  transaction.require(role.level >= kLowestPlayerLevel, Refusal::LevelTooLow)
      .require(canRise, Refusal::NotPossible)
      .addCost(item(book));
  if (!transaction.commit()) return;

  skill->id = nextId;
  session.send(6, RaisePartner, Body().u8(slot).u16(nextId));
}

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kSkillRefreshes = 567;  // offset
  record.set<uint16_t>(kSkillRefreshes, static_cast<uint16_t>(role.state<SkillState>().refreshes));
}

const AddArea skills({
    .requestHandlers = {{6, ArrangeNormal, arrangeNormal},
                        {6, Feed, feed},
                        {6, ArrangePvP, arrangePvP},
                        {6, RefreshPartner, refreshPartner},
                        {6, RaisePartner, raisePartner}},
    .onRoleCreated = [](World& world, Role& role) { learnSkills(world, role); },
    .fillPlayerRecord = fillPlayerRecord,
    .onLogin = learnAndSendSkills,
    .onLevelUp = learnAndSendSkills,
});

}  // namespace

void useBetterSkills(Session& session, const std::vector<Gain>& gains) {
  bool hasChanged = false;
  for (const Gain& gain : gains) {
    if (replaceLowerLevel(session.world, *session.role, gain.uid)) hasChanged = true;
  }
  if (hasChanged) sendLeadHeroAndSkills(session);
}

}  // namespace peer
