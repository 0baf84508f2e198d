// The skills of heroes.
//
// Each hero has an innate skill. The lead hero learns further skills when the player reaches certain levels. He has two
// sets of four skill slots: one for battles against monsters, and one for duels. The slots open one after another, and
// the player arranges the skills in them. If he gets a higher level of a skill that the lead hero uses, it takes the
// place of the lower one.
//
// The player raises the level of a skill by feeding other skills to it.
//
// Partners don't learn skills by themselves. The player can replace theirs by random ones for ingots, and raise them
// with skill books.
//
// Exploration.cpp and SkillExchange.cpp are about getting skills.
#include "peer/areas/Skills.h"

#include <algorithm>
#include <array>
#include <vector>

#include "peer/Area.h"
#include "peer/Columns.h"
#include "peer/Reports.h"
#include "peer/Transaction.h"
#include "peer/areas/Cells.h"

namespace peer {
namespace {

// Sub ids of requests, and of their replies.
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
const Row& skillRow(const World& world, const Skill& skill) { return skillRow(world, skill.id); }

// All levels of a skill are one family.
int skillFamily(const World& world, int skillId) { return skillRow(world, skillId).number(SkillColumn::Family); }

// Returns the id of the skill's next level, or 0 if it has the highest one.
uint16_t nextLevelOf(const World& world, const Skill& skill) {
  const int family = skillRow(world, skill).number(SkillColumn::Family);
  const int nextLevel = skillRow(world, skill).number(SkillColumn::Level) + 1;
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

  const Row& newRow = skillRow(world, *newSkill);
  const auto isLowerLevel = [&](uint64_t uid) {
    const Skill* skill = find(role.skills, uid);
    if (!skill) return false;
    const Row& row = skillRow(world, *skill);
    return row.number(SkillColumn::Family) == newRow.number(SkillColumn::Family) &&
           row.number(SkillColumn::Level) < newRow.number(SkillColumn::Level);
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

// Gives the lead hero the skills that he has learned since the last call, and puts them into free slots. Returns
// whether his skills or his slots have changed.
bool learnSkills(World& world, Role& role) {
  int& learnedLevel = role.state<Mastery>().learnt;
  Hero& leadHero = role.heroes.front();
  const int innateSkill = world.tables["HeroBaseData"][leadHero.id].number(HeroColumn::Skill);
  bool hasChanged = false;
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
    hasChanged = true;
  }
  learnedLevel = std::max<int>(learnedLevel, role.level);

  // The player may have found higher levels of the new skills before.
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

// Puts skills into the lead hero's slots: those for battles against monsters, or those for duels.
void arrange(Session& session, Reader& request, SkillSlots Hero::* slots, SkillRequest subId) {
  Role& role = *session.role;
  Hero& leadHero = role.heroes.front();
  const uint64_t heroUid = request.u64();
  if (heroUid != leadHero.uid) return session.refuse(Refusal::NotPossible);

  std::array<uint64_t, kArrangedSlots> skills{};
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
  return amountAt(skillRow(world, skill), SkillColumn::Experience);
}

// Sets the experience of a skill, and raises its level accordingly.
void setExperience(const World& world, Skill& skill, uint32_t experience) {
  uint32_t needed = experienceForNextLevel(world, skill);
  while (needed > 0 && experience >= needed) {
    experience -= needed;
    skill.id = nextLevelOf(world, skill);
    needed = experienceForNextLevel(world, skill);
  }
  const bool isHighestLevel = needed == 0;
  skill.experience = isHighestLevel ? 0 : experience;
}

// Gives the experience of other skills to one skill, which gets a new unique id. The others disappear. Nobody may use
// them, and their quality can't be higher than that of the fed skill.
void feed(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const uint8_t skillCount = request.u8();  // includes the fed skill
  const uint64_t formerUid = request.u64();
  const Skill* fedSkill = find(role.skills, formerUid);
  const bool canRise = fedSkill && experienceForNextLevel(world, *fedSkill) > 0;
  if (!canRise || skillCount < 2) return session.refuse(Refusal::NotPossible);

  const int quality = skillRow(world, *fedSkill).number(SkillColumn::Quality);
  uint32_t experience = fedSkill->experience;
  Transaction transaction(session);
  for (int i = 1; i < skillCount; ++i) {
    const uint64_t foodUid = request.u64();
    const Skill* food = find(role.skills, foodUid);
    const bool isUnused = food && food != fedSkill && !findUser(role, foodUid);
    const bool isFood = isUnused && skillRow(world, *food).number(SkillColumn::Quality) <= quality;
    transaction.require(isFood, Refusal::NotPossible).addCost(foodUid);
    if (isFood) experience += food->experience + amountAt(skillRow(world, *food), SkillColumn::OfferedExperience);
  }
  if (!transaction.commit()) return;

  Skill& skill = *find(role.skills, formerUid);  // removing the food has moved it in the list
  skill.uid = role.newUid();
  setExperience(world, skill, experience);
  for (Hero& hero : role.heroes) {
    std::ranges::replace(hero.battleSkills, formerUid, skill.uid);
    std::ranges::replace(hero.arenaSkills, formerUid, skill.uid);
  }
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
  sendSkills(session);  // the reply doesn't contain the skill's experience
}

// --- The skills of partners ---

// Returns the skills that a partner can get by chance, all at level 1. They are the skills for which there are books,
// and those that no lead hero learns by himself.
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

// RefreshSkillCost: the prices for the player's refreshes with the numbers `From` to `To`. The first one is for keeping
// no skill, and each further one for keeping one skill more.
namespace RefreshCostColumn {
enum : size_t { From = 0, To = 1, Prices = 2 };
}

// Returns the prices for the player's refresh with this number, counted from 1. Returns null if the table lacks it.
const Row* findRefreshCost(const World& world, int number) {
  const Table& costs = world.tables["RefreshSkillCost"];
  const auto cost = std::ranges::find_if(costs, [number](const Row& row) {
    return row.number(RefreshCostColumn::From) <= number && number <= row.number(RefreshCostColumn::To);
  });
  return cost == costs.end() ? nullptr : &*cost;
}

// Puts random new skills into some slots of a partner. He gets no skill that he has or had, at whatever level. Returns
// the records of the new skills for the reply.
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

// Replaces the skills of a partner by random ones, except those that the player wants to keep.
void refreshPartner(Session& session, Reader& request) {
  constexpr std::array<int, kArrangedSlots> kSlotLevels = {25, 25, 30, 35};  // required player levels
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

  int& refreshes = role.state<Mastery>().refreshes;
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

// Raises a partner's skill by a level, for the skill's book.
void raisePartner(Session& session, Reader& request) {
  constexpr int kLowestPlayerLevel = 50;
  constexpr int kLastLevelWithBook = 4;
  World& world = session.world;
  Role& role = *session.role;
  const Hero* hero = find(role.heroes, request.u64());
  request.u64();  // the pile of books; the table says which book the skill needs
  const uint8_t slot = request.u8();
  Skill* skill = hero && slot < kArrangedSlots ? find(role.skills, hero->battleSkills[slot]) : nullptr;
  if (!skill) return session.refuse(Refusal::NotPossible);

  const uint16_t book = idAt(skillRow(world, *skill), SkillColumn::BookItem);
  const uint16_t nextLevelId = nextLevelOf(world, *skill);
  const bool isLevelAllowed = skillRow(world, *skill).number(SkillColumn::Level) <= kLastLevelWithBook;
  const bool canRise = book != 0 && nextLevelId != 0 && isLevelAllowed;
  Transaction transaction(session);
  transaction.require(role.level >= kLowestPlayerLevel, Refusal::LevelTooLow)
      .require(canRise, Refusal::NotPossible)
      .addCost(item(book));
  if (!transaction.commit()) return;

  skill->id = nextLevelId;
  session.send(6, RaisePartner, Body().u8(slot).u16(nextLevelId));
}

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kSkillRefreshes = 567;  // offset
  record.set<uint16_t>(kSkillRefreshes, static_cast<uint16_t>(role.state<Mastery>().refreshes));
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

void carry(Session& session, const std::vector<Gain>& gains) {
  bool hasChanged = false;
  for (const Gain& gain : gains) {
    if (replaceLowerLevel(session.world, *session.role, gain.uid)) hasChanged = true;
  }
  if (hasChanged) sendLeadHeroAndSkills(session);
}

}  // namespace peer
