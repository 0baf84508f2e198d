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
// The four *attributes* of a hero are strength, agility, intelligence and stamina. Arrays of attributes have this
// order.
namespace peer {

// --- Objects ---

// A pile of items: all items in the bag that have the same id.
struct Item {
  uint64_t uid = 0;
  uint16_t id = 0;  // row of ItemBaseData
  uint32_t count = 0;
};

// A piece of equipment.
struct Equipment {
  // An increase of one of the wearer's properties. Here, property 0 means that there is no increase, although 0 is the
  // index of the strength elsewhere.
  struct Value {
    uint8_t property = 0;  // a Properties::Index
    uint32_t value = 0;
  };

  uint64_t uid = 0;
  uint16_t id = 0;      // row of EquipBaseData
  uint64_t wearer = 0;  // uid of a hero, or 0

  // Level of enhancement, and the main properties of the piece, which grow with this level.
  uint16_t enhancement = 0;
  std::array<Value, 2> main{};

  // The *stats* of the piece: random increases of the four attributes.
  std::array<int32_t, 4> stats{};

  // Number of open gem slots, and the item id of the gem in each slot, or 0.
  uint8_t holes = 0;
  std::array<uint16_t, 6> gems{};

  // The stages of up to two *divine attributes*, which are special properties of the piece. Each stage is an id in
  // ArtifactBasedata, or 0. If the player feeds other divine pieces to this piece, its experience rises. With enough
  // experience, the first attribute reaches its next stage. The second attribute always stays at the same stage.
  std::array<uint16_t, 2> divine{};
  uint32_t divineExperience = 0;

  // The *best enhancement*, a further bonus for strongly enhanced pieces. The first number is the property that it
  // increases (a Properties::Index). The second one is its grade, or 0 if the piece has no such bonus.
  std::array<uint8_t, 2> best{};

  bool hasGems() const { return gems != std::array<uint16_t, 6>{}; }
  // Returns whether the piece can be sold or smelted: nobody wears it, and it has neither gems nor divine attributes.
  bool isPlain() const { return !wearer && !divine[0] && !hasGems(); }
};

// A skill that a hero can use in battles. Each level of a skill has an id of its own.
struct Skill {
  uint64_t uid = 0;
  uint16_t id = 0;  // row of SkillBaseData
  uint32_t experience = 0;
};

// A hero: the lead hero, who is the player's own character, or a partner, as all other heroes are called.
struct Hero {
  static constexpr int16_t kOutsideLineup = -1;

  uint64_t uid = 0;
  uint16_t id = 0;                    // row of HeroBaseData
  int16_t position = kOutsideLineup;  // slot in the lineup, from 0

  // The hero's own level, or 0 if he always has the player's level. Role::levelOf() returns the level that applies.
  uint16_t level = 0;

  // The uids of the skills for battles against monsters, and for duels. A new hero has only his innate skill, in the
  // first slot.
  std::array<uint64_t, 5> battleSkills{};
  std::array<uint64_t, 5> arenaSkills{};

  uint32_t experience = 0;  // within his own level
  uint16_t evolutions = 0;
  uint16_t breakthroughs = 0;

  // Points for aptitude training that the hero has got from evolutions, minus all points that the player has spent. The
  // number can be negative, because the points from the hero's levels are left out: potentialOf() adds them.
  int32_t potential = 0;

  // The *primordial spirit*, a second level of the hero. It rises when the player feeds items to it.
  uint8_t spiritLevel = 0;
  uint32_t spiritExperience = 0;

  // The results of attribute training: points added to the attributes.
  std::array<uint16_t, 4> attributes{};
  // The results of aptitude training: points for critical hits, and for toughness.
  std::array<uint16_t, 2> innate{};
  // The results of special training: values for critical hits, attack, hitting, life and blocking.
  std::array<uint8_t, 5> enhancements{};
};

// --- Counters ---

// Statistics of the *idle battles* in one chapter. These battles start by themselves, again and again. Clients show the
// averages.
struct ChapterRecord {
  int64_t fights = 0;
  int64_t wins = 0;
  int64_t experience = 0;
  int64_t silver = 0;

  // Number of found pieces of equipment, in hundredths. The day's bonus is left out, because clients multiply the
  // number by this bonus.
  int64_t pieces = 0;
  // Number of fights whose equipment is missing in `pieces`, because older versions of the servers didn't count it.
  int64_t unsearched = 0;
};

// An action that counts for daily tasks and for *vitality*, the points that all daily actions bring. The numbers are
// the ids of the daily tasks. Task 19 isn't open yet.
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
  Venture,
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
  uint32_t recharged = 0;   // yuan paid so far
  uint8_t vip = 0;          // VIP level, depends on `recharged`

  // Currencies and points.
  uint32_t silver = 1000;
  uint32_t ingots = 100;
  uint32_t honour = 0;
  uint32_t forgePoints = 0;  // also shown as realm points
  uint32_t smeltingPoints = 0;
  uint32_t heraldry = 0;
  uint32_t contribution = 0;  // points for contributions to the guild
  uint32_t skillPoints = 0;
  uint32_t partnerCoins = 0;  // glint, the platform's currency
  uint32_t stamina = 100;     // pays for sweeps
  uint32_t arenaEnergy = 10;  // remaining duels in the arena

  // The story. `chapter` is the chapter of the idle battles, and `highestChapter` the highest open one. When the player
  // has beaten all bosses, `highestChapter` is the number after the last chapter.
  int chapter = 1;
  int highestChapter = 1;
  std::map<int, ChapterRecord> chapters;

  // Start of the last battle of any kind, in milliseconds since 1970.
  int64_t lastBattle = 0;

  // The role's current day, in days since 1970, and its counters. If the player is away at midnight, his day ends when
  // he comes back.
  int64_t today = 0;
  uint32_t bossAttempts = 0;  // remaining attempts at chapters' bosses
  uint32_t quickBattles = 0;  // used quick battles
  std::map<int, int> deeds;   // number of actions, by DailyAction

  // The objects that the role owns.
  std::vector<Hero> heroes;  // the lead hero first
  std::vector<Skill> skills;
  std::vector<Item> items;
  std::vector<Equipment> equipment;
  uint8_t bagExpansions = 0;
  uint32_t objectsMade = 0;  // number of uids assigned so far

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

  // Returns a new uid. No other object of any role has it.
  uint64_t newUid() {
    ++objectsMade;
    return uint64_t{id} << 32 | objectsMade;
  }

  uint16_t levelOf(const Hero& hero) const { return hero.level ? hero.level : level; }
  void countAction(DailyAction action, int times = 1) { deeds[static_cast<int>(action)] += times; }

  // Returns the number of items with this id in the bag.
  uint32_t countOf(uint16_t item) const;
  // Returns the result of countOf(), but at most 65535, for messages that have only two bytes for the number.
  uint16_t cappedCountOf(uint16_t item) const {
    return static_cast<uint16_t>(std::min<uint32_t>(countOf(item), UINT16_MAX));
  }
  // Adds items to the bag, and returns the uid of their pile.
  uint64_t addItem(uint16_t item, uint32_t count = 1);
  // Removes items from the bag. If there are too few, removes none and returns false.
  bool removeItem(uint16_t item, uint32_t count = 1);

  // Returns the number of pieces of equipment for which the bag still has room.
  size_t freeEquipmentSlots() const {
    constexpr size_t kInitialCapacity = 50, kSlotsPerExpansion = 10;
    const size_t capacity = kInitialCapacity + kSlotsPerExpansion * bagExpansions;
    return capacity - std::min(capacity, equipment.size());
  }

  // Removes a hero, a skill or a piece of equipment. A hero is removed together with his innate skill. The role keeps
  // his other skills and his equipment.
  void remove(uint64_t uid);
};

// Returns the object with this uid from one of a role's lists (heroes, skills, items or equipment), or null.
template <class Objects>
auto find(Objects& objects, uint64_t uid) -> decltype(&objects.front()) {
  const auto found = std::ranges::find_if(objects, [&](const auto& object) { return object.uid == uid; });
  return found == objects.end() ? nullptr : &*found;
}

// Gives a player the free attempts of a new day, such as duels in the arena. Free attempts that he hasn't used on the
// old day are lost, but bought attempts aren't.
//
// `attempts` is the number of all attempts that the player has left. `boughtAttempts` is the number of bought attempts
// among them. It can be too high, because used attempts are only subtracted here.
inline void renewAttempts(uint32_t& attempts, uint32_t& boughtAttempts, uint32_t freePerDay) {
  // Bought attempts are only used when no free ones are left. Then all remaining attempts are bought ones.
  boughtAttempts = std::min(boughtAttempts, attempts);
  attempts = std::max(attempts, freePerDay + boughtAttempts);
}

}  // namespace peer
