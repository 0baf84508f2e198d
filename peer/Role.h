#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace peer {

struct Item {
  uint64_t uid = 0;
  uint16_t id = 0;
  uint32_t count = 0;
};

struct Equipment {
  uint64_t uid = 0;
  uint16_t id = 0;
  std::array<int32_t, 4> stats{};
};

struct Skill {
  uint64_t uid = 0;
  uint16_t id = 0;
};

struct Hero {
  static constexpr int16_t kResting = -1;

  uint64_t uid = 0;
  uint16_t id = 0;
  int16_t position = kResting;  // in the lineup
  std::vector<Skill> skills;    // at most 5
};

// What the battles of a chapter have brought so far.
struct ChapterRecord {
  int64_t fights = 0;
  int64_t wins = 0;
  int64_t drops = 0;
  int64_t experience = 0;
  int64_t silver = 0;
};

// Everything the game server remembers of a player's figure. A new field also wants its place in the list at the top of
// Roles.cpp, which writes and reads the files.
struct Role {
  static constexpr int kPlaces = 2;  // in the lineup; the lead hero has the first

  uint32_t id = 0;
  std::string account;
  std::string name;
  uint8_t sex = 1;
  uint8_t race = 1;
  uint16_t level = 1;
  uint32_t experience = 0;
  uint32_t silver = 1000;
  uint32_t ingots = 100;
  uint8_t vip = 0;

  int chapter = 1;         // where the battles take place
  int highestChapter = 1;  // that is open
  int64_t lastBattle = 0;  // milliseconds of the wall clock
  int64_t today = 0;       // the day to which the next two belong
  uint32_t bossAttempts = 0;
  uint32_t quickBattles = 0;
  std::map<int, ChapterRecord> chapters;

  std::vector<Hero> heroes;  // the lead hero first
  std::vector<Item> items;
  std::vector<Equipment> equipment;
  uint32_t objectsMade = 0;

  // No other object of any role has the same one.
  uint64_t newUid() { return uint64_t{id} << 32 | ++objectsMade; }
  // Puts one more on the pile of such items and returns the pile's uid.
  uint64_t addItem(uint16_t item);
  // False when there is none.
  bool takeItem(uint16_t item);
  // Returns whether the level has risen. `needed` tells the experience to pass level 1, 2, ...
  bool gainExperience(uint32_t gained, const std::vector<int>& needed);
};

}  // namespace peer
