// The skills of heroes.
//
// Each hero has an innate skill. The lead hero learns further skills by himself when the player reaches certain levels.
// He has two sets of skill slots: one for battles against monsters, and one for duels. The player arranges the skills
// in four slots of each set, which open one after another. If the player gets a higher level of a skill that the lead
// hero uses, it replaces the lower one.
//
// The player raises the level of a skill by feeding other skills to it.
//
// Partners don't learn skills by themselves. The player can *refresh* a partner's skills for ingots: random new skills
// replace them. He can also raise single skills of a partner with skill books.
//
// Players get new skills from explorations (Exploration.cpp) and in a shop (SkillExchange.cpp).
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

// Sub ids of requests, and of their replies.
enum SkillRequest : uint8_t {
  ArrangeForBattles = 1,
  Feed = 2,
  ArrangeForDuels = 5,
  RefreshPartnerSkills = 6,
  RaisePartnerSkill = 8,
};

// A set of skill slots: Hero::battleSkills for battles against monsters, or Hero::arenaSkills for duels. The elements
// are unique ids of skills, or 0 for empty slots. The player can only arrange the first four slots.
using SkillSlots = std::array<uint64_t, 5>;
constexpr size_t kArrangedSlots = 4;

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

// Returns the hero who has a skill in one of his slots, or null if no hero uses the skill.
const Hero* findUser(const Role& role, uint64_t skillUid) {
  const auto usesSkill = [skillUid](const Hero& hero) {
    return std::ranges::count(hero.battleSkills, skillUid) > 0 || std::ranges::count(hero.arenaSkills, skillUid) > 0;
  };
  const auto hero = std::ranges::find_if(role.heroes, usesSkill);
  return hero == role.heroes.end() ? nullptr : &*hero;
}

bool isUsedByPartner(const Role& role, uint64_t skillUid) {
  const Hero* user = findUser(role, skillUid);
  const Hero& leadHero = role.heroes.front();
  return user && user != &leadHero;
}

// Puts a skill into the lead hero's slots if he uses a lower level of the same skill there. Does nothing if a partner
// uses the skill. Returns whether the slots have changed.
bool replaceLowerLevel(const World& world, Role& role, uint64_t skillUid) {
  const Skill* newSkill = find(role.skills, skillUid);
  if (!newSkill || isUsedByPartner(role, skillUid)) return false;

  const int family = skillFamily(world, newSkill->id);
  const int newLevel = skillLevel(world, newSkill->id);
  const auto hasLowerLevel = [&](uint64_t uid) {
    const Skill* skill = find(role.skills, uid);
    return skill && skillFamily(world, skill->id) == family && skillLevel(world, skill->id) < newLevel;
  };

  bool hasChanged = false;
  Hero& leadHero = role.heroes.front();
  for (SkillSlots* slots : {&leadHero.battleSkills, &leadHero.arenaSkills}) {
    const bool isAlreadyUsed = std::ranges::count(*slots, skillUid) > 0;
    const auto slot = std::ranges::find_if(*slots, hasLowerLevel);
    if (isAlreadyUsed || slot == slots->end()) continue;
    *slot = skillUid;
    hasChanged = true;
  }
  return hasChanged;
}

// --- Learning skills ---

// Puts a skill into this slot of both sets, unless the slot has another skill already.
void putIntoFreeSlots(Hero& hero, size_t slot, uint64_t skillUid) {
  if (slot >= kArrangedSlots) return;
  for (SkillSlots* slots : {&hero.battleSkills, &hero.arenaSkills}) {
    uint64_t& usedSkill = (*slots)[slot];
    if (usedSkill == 0) usedSkill = skillUid;
  }
}

// Gives the lead hero the skills that he learns by himself up to the player's level, unless he has received them
// before. Each skill has a certain slot, and goes there if the slot is free. Returns whether he has learned any skill.
bool learnNewSkills(World& world, Role& role) {
  int& receivedUpToLevel = role.state<SkillState>().learnt;
  Hero& leadHero = role.heroes.front();
  const int innateSkill = world.tables["HeroBaseData"][leadHero.id].number(HeroColumn::Skill);
  bool hasLearned = false;
  for (const Row& row : world.tables["HeroskillBasedata"]) {
    const int requiredLevel = row.number(HeroSkillColumn::Level);
    const bool isForHero = row.number(HeroSkillColumn::Hero) == leadHero.id;
    const bool isNew = requiredLevel > receivedUpToLevel && requiredLevel <= role.level;
    const uint16_t skillId = idAt(row, HeroSkillColumn::Skill);
    if (!isForHero || !isNew || skillId == innateSkill) continue;

    const uint64_t skillUid = role.skills.emplace_back(role.newUid(), skillId).uid;
    const auto slotNumber = static_cast<size_t>(row.number(HeroSkillColumn::Slot));  // from 1
    putIntoFreeSlots(leadHero, slotNumber - 1, skillUid);
    hasLearned = true;
  }
  receivedUpToLevel = std::max<int>(receivedUpToLevel, role.level);
  return hasLearned;
}

// Lets the lead hero use higher levels of his skills if the player has them. Returns whether his slots have changed.
bool useHigherLevels(const World& world, Role& role) {
  bool hasChanged = false;
  for (const Skill& skill : role.skills) {
    if (replaceLowerLevel(world, role, skill.uid)) hasChanged = true;
  }
  return hasChanged;
}

void onRoleCreated(World& world, Role& role) {
  learnNewSkills(world, role);
  useHigherLevels(world, role);
}

void sendLeadHeroAndSkills(Session& session) {
  sendSkills(session);
  sendHero(session, session.role->heroes.front());
}

// Lets the lead hero learn the skills for the player's level, and sends the changes.
void learnAndSendSkills(Session& session) {
  const bool hasLearned = learnNewSkills(session.world, *session.role);

  // If the player has found a higher level of a skill before the hero learns it, the hero uses the higher level at
  // once.
  const bool hasReplaced = useHigherLevels(session.world, *session.role);
  if (hasLearned || hasReplaced) sendLeadHeroAndSkills(session);
}

// --- Arranging skills ---

// Returns the number of skill slots that the lead hero can use at the player's level. A slot opens at the level at
// which he learns the first skill for it.
int openSkillSlots(const World& world, const Role& role) {
  int slots = 0;
  for (const Row& row : world.tables["HeroskillBasedata"]) {
    const bool isForHero = row.number(HeroSkillColumn::Hero) == role.heroes.front().id;
    const bool isLevelReached = row.number(HeroSkillColumn::Level) <= role.level;
    if (isForHero && isLevelReached) slots = std::max(slots, row.number(HeroSkillColumn::Slot));
  }
  return slots;
}

// Puts the requested skills into one of the lead hero's two sets of slots. `slots` is the member of Hero with this set.
void arrange(Session& session, Reader& request, SkillSlots Hero::* slots, SkillRequest subId) {
  Role& role = *session.role;
  Hero& leadHero = role.heroes.front();
  const uint64_t heroUid = request.u64();
  if (heroUid != leadHero.uid) return session.refuse(Refusal::NotPossible);

  std::array<uint64_t, kArrangedSlots> skillUids{};  // 0 for an empty slot
  for (uint64_t& skillUid : skillUids) {
    skillUid = request.u64();
  }

  int skillCount = 0;
  for (const uint64_t skillUid : skillUids) {
    if (skillUid == 0) continue;
    const bool isAvailable = find(role.skills, skillUid) && !isUsedByPartner(role, skillUid);
    const bool isDuplicate = std::ranges::count(skillUids, skillUid) > 1;
    if (!isAvailable || isDuplicate) return session.refuse(Refusal::NotPossible);
    ++skillCount;
  }
  if (skillCount > openSkillSlots(session.world, role)) return session.refuse(Refusal::NotOpen);

  std::ranges::copy(skillUids, (leadHero.*slots).begin());
  Body reply;
  reply.u64(heroUid);
  for (const uint64_t skillUid : skillUids) {
    reply.u64(skillUid);
  }
  session.send(6, subId, reply);
}

void arrangeForBattles(Session& session, Reader& request) {
  arrange(session, request, &Hero::battleSkills, ArrangeForBattles);
}
void arrangeForDuels(Session& session, Reader& request) {
  arrange(session, request, &Hero::arenaSkills, ArrangeForDuels);
}

// --- Feeding skills ---

// Returns the experience that a skill needs for its next level, or 0 if it has the highest one.
uint32_t experienceForNextLevel(const World& world, const Skill& skill) {
  return amountAt(skillRow(world, skill.id), SkillColumn::Experience);
}

// Raises a skill as far as `experience` allows. The skill keeps the remaining experience for its next level, but loses
// it at the highest level.
void raiseWithExperience(const World& world, Skill& skill, uint32_t experience) {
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

// Feeds skills (the food) to another skill (the eater), which gets their experience. The food disappears. A skill can
// only be food if no hero uses it, and if its quality isn't higher than that of the eater.
void feed(Session& session, Reader& request) {
  const World& world = session.world;
  Role& role = *session.role;
  const uint8_t skillCount = request.u8();  // the eater and the food
  const uint64_t formerUid = request.u64();
  const Skill* eater = find(role.skills, formerUid);
  const bool canRise = eater && experienceForNextLevel(world, *eater) > 0;
  if (!canRise || skillCount < 2) return session.refuse(Refusal::NotPossible);

  const int highestQuality = skillRow(world, eater->id).number(SkillColumn::Quality);
  uint32_t experience = eater->experience;
  Transaction transaction(session);
  for (const uint64_t foodUid : readUids(request, skillCount - 1u)) {
    const Skill* food = find(role.skills, foodUid);
    const bool isUnused = food && food != eater && !findUser(role, foodUid);
    const bool canBeEaten = isUnused && skillRow(world, food->id).number(SkillColumn::Quality) <= highestQuality;
    transaction.require(canBeEaten, Refusal::NotPossible).addCost(foodUid);
    if (!canBeEaten) continue;
    experience += food->experience + amountAt(skillRow(world, food->id), SkillColumn::OfferedExperience);
  }
  if (!transaction.commit()) return;

  // The food was removed from the list, so the eater must be found again.
  Skill& skill = *find(role.skills, formerUid);
  raiseWithExperience(world, skill, experience);
  changeUid(role, skill);  // clients replace the eater by a new skill
  replaceLowerLevel(world, role, skill.uid);

  transaction.sendLostThings();
  Body reply;
  reply.u32(skill.id).u64(skill.uid).u64(formerUid);

  // The reply also lists the skills in all slots of the lead hero, because the eater can have taken a slot.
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

// Returns the ids of the skills that a refresh can give to a partner, all at level 1. Leaves out the skills that are
// only for lead heroes. These are the skills that a lead hero learns by himself, and for which there is no book.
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
    const bool isOnlyForLeadHeroes = !hasBook && isLearnedByLeadHero(skillId);
    if (!isOnlyForLeadHeroes) skillIds.push_back(skillId);
  }
  return skillIds;
}

// Removes all levels of a skill from a list of skill ids.
void removeFamily(const World& world, std::vector<int>& skillIds, int family) {
  std::erase_if(skillIds, [&](int skillId) { return skillFamily(world, skillId) == family; });
}

// RefreshSkillCost: the prices of refreshes in ingots. They rise with the number of refreshes that the player has ever
// made, so each row has the numbers of the first and the last refresh to which it applies. The row's first price is for
// replacing all skills, its second one for keeping one skill, and so on.
namespace RefreshCostColumn {
enum : size_t { FirstRefresh = 0, LastRefresh = 1, Prices = 2 };
}

// Returns the row with the prices of a refresh, or null if the table has none. Refreshes are numbered from 1.
const Row* findRefreshCost(const World& world, int refreshNumber) {
  const Table& costs = world.tables["RefreshSkillCost"];
  const auto cost = std::ranges::find_if(costs, [refreshNumber](const Row& row) {
    return row.number(RefreshCostColumn::FirstRefresh) <= refreshNumber &&
           refreshNumber <= row.number(RefreshCostColumn::LastRefresh);
  });
  return cost == costs.end() ? nullptr : &*cost;
}

// Replaces the skills in some slots of a partner by random new ones. Returns the records of the new skills for the
// reply.
Body drawSkills(World& world, Role& role, Hero& partner, const std::vector<size_t>& slots) {
  // The partner doesn't get another level of a skill that he has, not even of one that is replaced now.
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

// Replaces the skills of a partner by random ones for ingots, except for those that the player wants to keep.
void refreshPartnerSkills(Session& session, Reader& request) {
  constexpr std::array<int, kArrangedSlots> kRequiredPlayerLevels = {25, 25, 30, 35};  // by slot
  World& world = session.world;
  Role& role = *session.role;
  const uint64_t heroUid = request.u64();
  std::vector<size_t> refreshedSlots;
  size_t keptSkills = 0;
  for (size_t slot = 0; slot < kArrangedSlots; ++slot) {
    const bool isKept = request.u8() != 0;
    const bool isOpen = role.level >= kRequiredPlayerLevels[slot];
    if (isKept) {
      ++keptSkills;
    } else if (isOpen) {
      refreshedSlots.push_back(slot);
    }
  }

  // The price rises with each refresh, and with the number of kept skills.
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
  session.send(6, RefreshPartnerSkills,
               Body()
                   .u64(heroUid)
                   .u16(static_cast<uint16_t>(refreshes))
                   .u8(static_cast<uint8_t>(refreshedSlots.size()))
                   .raw(newSkills.bytes()));
}

// Raises a partner's skill by one level. This uses up a book of this skill.
void raisePartnerSkill(Session& session, Reader& request) {
  constexpr int kLowestPlayerLevel = 50;
  constexpr int kHighestLevelFromBooks = 5;
  World& world = session.world;
  Role& role = *session.role;
  const Hero* hero = find(role.heroes, request.u64());
  request.u64();  // pile of the book, which the server finds by the skill
  const uint8_t slot = request.u8();
  Skill* skill = hero && slot < kArrangedSlots ? find(role.skills, hero->battleSkills[slot]) : nullptr;
  if (!skill) return session.refuse(Refusal::NotPossible);

  const uint16_t book = idAt(skillRow(world, skill->id), SkillColumn::BookItem);
  const uint16_t nextId = nextLevelId(world, skill->id);
  const bool isBelowLimit = skillLevel(world, skill->id) < kHighestLevelFromBooks;
  const bool canRise = book != 0 && nextId != 0 && isBelowLimit;
  Transaction transaction(session);
  transaction.require(role.level >= kLowestPlayerLevel, Refusal::LevelTooLow)
      .require(canRise, Refusal::NotPossible)
      .addCost(item(book));
  if (!transaction.commit()) return;

  skill->id = nextId;
  session.send(6, RaisePartnerSkill, Body().u8(slot).u16(nextId));
}

void fillPlayerRecord(const World&, const Role& role, Record& record) {
  constexpr size_t kSkillRefreshes = 567;  // offset
  record.set<uint16_t>(kSkillRefreshes, static_cast<uint16_t>(role.state<SkillState>().refreshes));
}

const AddArea skills({
    .requestHandlers = {{6, ArrangeForBattles, arrangeForBattles},
                        {6, Feed, feed},
                        {6, ArrangeForDuels, arrangeForDuels},
                        {6, RefreshPartnerSkills, refreshPartnerSkills},
                        {6, RaisePartnerSkill, raisePartnerSkill}},
    .onRoleCreated = onRoleCreated,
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
