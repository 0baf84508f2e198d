#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "peer/States.h"

namespace peer {

struct Item {
  uint64_t uid = 0;
  uint16_t id = 0;
  uint32_t count = 0;
};

struct Equipment {
  struct Value {
    uint8_t property = 0;
    uint32_t value = 0;
  };

  uint64_t uid = 0;
  uint16_t id = 0;
  uint64_t wearer = 0;  // a hero, or 0
  uint16_t enhancement = 0;
  std::array<Value, 2> main{};
  std::array<int32_t, 4> stats{};
  uint8_t holes = 0;
  std::array<uint16_t, 6> gems{};  // item ids
  std::array<uint16_t, 2> divine{};
  uint32_t divineExperience = 0;
  std::array<uint8_t, 2> best{};  // enhancements

  bool hasGems() const { return gems != std::array<uint16_t, 6>{}; }
  bool isPlain() const { return !wearer && !divine[0] && !hasGems(); }  // only such can be sold and smelted
};

struct Skill {
  uint64_t uid = 0;
  uint16_t id = 0;
  uint32_t experience = 0;
};

struct Hero {
  static constexpr int16_t kOutsideLineup = -1;

  uint64_t uid = 0;
  uint16_t id = 0;
  int16_t position = kOutsideLineup;       // in the lineup
  uint16_t level = 0;                      // 0: that of its player
  std::array<uint64_t, 5> battleSkills{};  // uids; the innate one first
  std::array<uint64_t, 5> arenaSkills{};
  uint32_t experience = 0;
  uint16_t evolutions = 0;
  uint16_t breakthroughs = 0;
  int32_t potential = 0;  // besides what his levels give: less once it is spent
  uint8_t spiritLevel = 0;
  uint32_t spiritExperience = 0;
  std::array<uint16_t, 4> attributes{};  // what cultivation has added to them
  std::array<uint16_t, 2> innate{};      // what training of the aptitude has added: critical hits and toughness
  std::array<uint8_t, 5> enhancements{};
};

// What the battles of a chapter have brought so far.
struct ChapterRecord {
  int64_t fights = 0;
  int64_t wins = 0;
  int64_t pieces = 0;  // of equipment that was found, in hundredths, without the bonus of the day
  int64_t experience = 0;
  int64_t silver = 0;
  int64_t unsearched = 0;  // of the fights: those from before finds were counted
};

// What daily tasks and vitality count. The numbers are those of the daily tasks.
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

// A player's figure: what several areas deal with. What only one of them remembers is a struct of its own, see `state`.
// A new field also wants its place in the list at the top of Roles.cpp, which writes and reads the files.
struct Role {
  uint32_t id = 0;
  std::string account;
  std::string name;
  std::string signature;
  uint8_t sex = 1;
  uint8_t race = 1;
  uint16_t level = 1;
  uint32_t experience = 0;
  uint8_t vip = 0;
  uint32_t recharged = 0;

  uint32_t silver = 1000;
  uint32_t ingots = 100;
  uint32_t honour = 0;
  uint32_t forgePoints = 0;  // clients also show them as realm points
  uint32_t smeltingPoints = 0;
  uint32_t heraldry = 0;
  uint32_t contribution = 0;  // to the guild
  uint32_t skillPoints = 0;
  uint32_t partnerCoins = 0;
  uint32_t stamina = 100;
  uint32_t arenaEnergy = 10;

  int chapter = 1;         // where the battles take place
  int highestChapter = 1;  // that is open; one more than there are when all bosses are beaten
  int64_t lastBattle = 0;  // milliseconds since 1970
  std::map<int, ChapterRecord> chapters;

  int64_t today = 0;  // the day to which all below belongs
  uint32_t bossAttempts = 0;
  uint32_t quickBattles = 0;
  std::map<int, int> deeds;  // how often each was done

  std::vector<Hero> heroes;  // the lead hero first
  std::vector<Skill> skills;
  std::vector<Item> items;
  std::vector<Equipment> equipment;
  uint8_t bagExpansions = 0;
  uint32_t objectsMade = 0;

  // What an area remembers of this role: role.state<Signs>().days. States.h says what such a struct looks like.
  template <class T>
  T& state() {
    return states.get<T>();
  }
  template <class T>
  const T& state() const {
    return states.get<T>();
  }
  States<Role> states;

  // No other object of any role has the same one.
  uint64_t newUid() { return uint64_t{id} << 32 | ++objectsMade; }
  uint16_t levelOf(const Hero& hero) const { return hero.level ? hero.level : level; }
  void countAction(DailyAction deed, int times = 1) { deeds[static_cast<int>(deed)] += times; }

  uint32_t countOf(uint16_t item) const;
  // For messages that have two bytes for it: of more than fit they tell the most.
  uint16_t shortCountOf(uint16_t item) const {
    return static_cast<uint16_t>(std::min<uint32_t>(countOf(item), UINT16_MAX));
  }
  // Puts some more on the pile of such items and returns the pile's uid.
  uint64_t addItem(uint16_t item, uint32_t count = 1);
  // False when there are fewer.
  bool takeItem(uint16_t item, uint32_t count = 1);
  // How many more pieces of equipment the bag takes.
  size_t room() const {
    const size_t size = 50u + 10u * bagExpansions;
    return size - std::min(size, equipment.size());
  }
  // A hero, a skill or a piece of equipment. Nobody wears or knows it any longer, nor does it wear or know anything. A
  // hero takes his first skill along.
  void remove(uint64_t uid);
};

// The one with this uid among a role's heroes, skills, items or equipment; null when there is none.
template <class Objects>
auto find(Objects& objects, uint64_t uid) -> decltype(&objects.front()) {
  const auto found = std::ranges::find_if(objects, [&](const auto& object) { return object.uid == uid; });
  return found == objects.end() ? nullptr : &*found;
}

// At the beginning of a day. The attempts that were paid for are used last, so that they are left.
inline void renewAttempts(uint32_t& attempts, uint32_t& paidFor, uint32_t aDay) {
  paidFor = std::min(paidFor, attempts);
  attempts = std::max(attempts, aDay + paidFor);
}

}  // namespace peer
