#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "peer/States.h"

// Roles: the characters of the players, with everything that they own.
//
// A `uid` is the unique id of one object that a role owns. An `id` is the id of the object's row in a table. So two
// equal swords have the same `id`, but different uids.
//
// The four *attributes* of heroes are strength, agility, intelligence and stamina, always in this order.
namespace peer {

// --- Objects ---

// All items of one kind in the bag.
struct Item {
  uint64_t uid = 0;
  uint16_t id = 0;  // in ItemBaseData
  uint32_t count = 0;
};

// A piece of equipment.
struct Equipment {
  // The increase of one of the wearer's properties.
  struct Value {
    uint8_t property = 0;  // a Properties::Index, or 0 for no increase
    uint32_t value = 0;
  };

  uint64_t uid = 0;
  uint16_t id = 0;      // in EquipBaseData
  uint64_t wearer = 0;  // uid of a hero, or 0

  // The level of enhancement, and the main properties of the piece, which grow with this level.
  uint16_t enhancement = 0;
  std::array<Value, 2> main{};

  // Random increases of the four attributes.
  std::array<int32_t, 4> stats{};

  // The number of open gem slots, and the item id of the gem in each slot, or 0.
  uint8_t holes = 0;
  std::array<uint16_t, 6> gems{};

  // The stage of each divine attribute (an id in ArtifactBasedata, or 0), and the experience for the next stage.
  std::array<uint16_t, 2> divine{};
  uint32_t divineExperience = 0;

  // The best enhancement: the property that it increases, and its grade. Grade 0 stands for none.
  std::array<uint8_t, 2> best{};

  bool hasGems() const { return gems != std::array<uint16_t, 6>{}; }
  // Returns whether the piece can be sold or smelted: nobody wears it, and it has neither gems nor divine attributes.
  bool isPlain() const { return !wearer && !divine[0] && !hasGems(); }
};

// A skill that a hero can use in battles.
struct Skill {
  uint64_t uid = 0;
  uint16_t id = 0;  // in SkillBaseData, which has a row for each level of a skill
  uint32_t experience = 0;
};

// A hero: the lead hero, who is the player's own character, or a partner.
struct Hero {
  static constexpr int16_t kOutsideLineup = -1;

  uint64_t uid = 0;
  uint16_t id = 0;                    // in HeroBaseData
  int16_t position = kOutsideLineup;  // slot in the lineup, from 0

  // The hero's own level. 0 means that he always has the player's level: Role::levelOf returns the level that applies.
  uint16_t level = 0;

  // The uids of the skills for battles against monsters, and for duels. The first slot has the innate skill.
  std::array<uint64_t, 5> battleSkills{};
  std::array<uint64_t, 5> arenaSkills{};

  uint32_t experience = 0;  // within his own level
  uint16_t evolutions = 0;
  uint16_t breakthroughs = 0;

  // Potential from evolutions, minus the potential that aptitude training has spent. So it can be negative. The
  // potential from the hero's levels isn't included: potentialOf() adds it.
  int32_t potential = 0;

  // The primordial spirit.
  uint8_t spiritLevel = 0;
  uint32_t spiritExperience = 0;

  // The results of the three kinds of training.
  std::array<uint16_t, 4> attributes{};   // attribute training: increases of the attributes
  std::array<uint16_t, 2> innate{};       // aptitude training: points for critical hits and for toughness
  std::array<uint8_t, 5> enhancements{};  // special training: critical hits, attack, hitting, life, blocking
};

// --- Counters ---

// Statistics of the idle battles in one chapter. Clients show their averages.
struct ChapterRecord {
  int64_t fights = 0;
  int64_t wins = 0;
  int64_t pieces = 0;  // found equipment in hundredths of a piece, without the day's bonus
  int64_t experience = 0;
  int64_t silver = 0;
  int64_t unsearched = 0;  // fights of which `pieces` says nothing, because older servers didn't count the equipment
};

// What daily tasks and vitality count. The numbers are the ids of the daily tasks.
enum class DailyAction {
  BossFight = 1,
  Chat,
  Battle,
  ArenaFight,
  PartnerTraining,
  WorldBoss,
  Smelting,
  Purchase,
  NobleHouse,
  HerbGathering,
  Escort,
  Robbery,
  GuildCheckIn,
  HeartDemon,
  RushRiver,
  Forging,
  Enhancement,
  Meridian,
  WealthGod = 20,
  Reincarnation,
};

// --- The role ---

// A role, with everything that concerns several areas of the game. What only one area needs is in a struct of that
// area: see state().
//
// When you add a field, add it to the list in Roles.cpp, too. Otherwise it isn't saved.
struct Role {
  uint32_t id = 0;
  std::string account;
  std::string name;
  std::string signature;
  uint8_t sex = 1;   // 0 female, 1 male
  uint8_t race = 1;  // character class
  uint16_t level = 1;
  uint32_t experience = 0;  // within the level
  uint8_t vip = 0;          // VIP level
  uint32_t recharged = 0;   // yuan paid so far, which decide the VIP level

  // Currencies and points.
  uint32_t silver = 1000;
  uint32_t ingots = 100;
  uint32_t honour = 0;
  uint32_t forgePoints = 0;  // also shown as realm points
  uint32_t smeltingPoints = 0;
  uint32_t heraldry = 0;
  uint32_t contribution = 0;  // to the guild
  uint32_t skillPoints = 0;
  uint32_t partnerCoins = 0;  // glint, the currency of the platform that sells the game
  uint32_t stamina = 100;
  uint32_t arenaEnergy = 10;  // remaining duels in the arena

  // The story.
  int chapter = 1;         // chapter of the idle battles
  int highestChapter = 1;  // highest open chapter, or the number after the last one if all bosses are beaten
  int64_t lastBattle = 0;  // start of the last battle, in milliseconds since 1970
  std::map<int, ChapterRecord> chapters;

  // The current day, in days since 1970, and its counters.
  int64_t today = 0;
  uint32_t bossAttempts = 0;  // remaining battles against bosses of chapters
  uint32_t quickBattles = 0;  // used quick battles
  std::map<int, int> deeds;   // number of times that the player has done each DailyAction

  // The objects that the role owns.
  std::vector<Hero> heroes;  // the lead hero first
  std::vector<Skill> skills;
  std::vector<Item> items;
  std::vector<Equipment> equipment;
  uint8_t bagExpansions = 0;
  uint32_t objectsMade = 0;  // number of uids given so far

  // Returns the struct in which an area stores its part of the role: `role.state<Signs>().days`. States.h shows how to
  // declare such a struct.
  template <class T>
  T& state() {
    return states.get<T>();
  }
  template <class T>
  const T& state() const {
    return states.get<T>();
  }
  States<Role> states;

  // Returns a uid that no other object of any role has.
  uint64_t newUid() {
    ++objectsMade;
    return uint64_t{id} << 32 | objectsMade;
  }

  uint16_t levelOf(const Hero& hero) const { return hero.level ? hero.level : level; }
  void countAction(DailyAction action, int times = 1) { deeds[static_cast<int>(action)] += times; }

  // Returns the number of items with this id in the bag.
  uint32_t countOf(uint16_t item) const;
  // Returns the same, but at most 65535, for messages that have only two bytes for the number.
  uint16_t shortCountOf(uint16_t item) const {
    return static_cast<uint16_t>(std::min<uint32_t>(countOf(item), UINT16_MAX));
  }
  // Adds items to the bag, and returns the uid of their pile.
  uint64_t addItem(uint16_t item, uint32_t count = 1);
  // Removes items from the bag. If there are too few, removes none and returns false.
  bool takeItem(uint16_t item, uint32_t count = 1);

  // Returns the number of pieces of equipment for which the bag still has room.
  size_t room() const {
    const size_t size = 50u + 10u * bagExpansions;
    return size - std::min(size, equipment.size());
  }

  // Removes a hero, a skill or a piece of equipment. A hero's innate skill is removed with him. His equipment and his
  // other skills stay in the bag.
  void remove(uint64_t uid);
};

// Returns the object with this uid from one of a role's lists (heroes, skills, items or equipment), or null.
template <class Objects>
auto find(Objects& objects, uint64_t uid) -> decltype(&objects.front()) {
  const auto found = std::ranges::find_if(objects, [&](const auto& object) { return object.uid == uid; });
  return found == objects.end() ? nullptr : &*found;
}

// Refills a role's attempts at the beginning of a day. The player keeps those that he has paid for. `paidFor` is their
// number. Of this number, only unused attempts remain afterwards, and the free ones count as used first.
inline void renewAttempts(uint32_t& attempts, uint32_t& paidFor, uint32_t freePerDay) {
  paidFor = std::min(paidFor, attempts);
  attempts = std::max(attempts, freePerDay + paidFor);
}

}  // namespace peer
