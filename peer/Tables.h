#pragma once

#include <array>
#include <filesystem>
#include <map>
#include <vector>

namespace peer {

// What the servers read of the game's content, each map by id. What `content` lacks is made up, so that the peer can
// also run without any.
struct Tables {
  struct Hero {
    int openLevel = 0;
    std::array<double, 7> base{};    // the properties 0 to 6 at level 1
    std::array<double, 7> growth{};  // and what each level adds
  };
  struct Monster {
    int level = 1;
    std::vector<int> skills;
  };
  struct Skill {
    enum Effect { Damage = 1, Healing = 2 };  // others play without any numbers
    int effect = Damage;
    int cost = 0;
  };
  struct Mission {
    int experience = 0;
    int silver = 0;
    int drops = 0;
    std::vector<int> monsters;
  };
  struct Chapter {
    int level = 1;
    int interval = 0;  // seconds from the start of one battle to the next
    int bossMission = 0;
    std::vector<int> missions;
  };
  struct Drop {
    enum Kind { Item = 1, Equipment = 2 };  // rows of other kinds are left out
    int kind = Item;
    int id = 0;
  };

  struct QuickBattles {
    int aDay = 0;
    int free = 0;  // of them, the first ones
  };

  static Tables load(const std::filesystem::path& content);

  // Template ids above this belong to partners, those below to the heroes that players begin with.
  static constexpr int kLastLeadHero = 9;
  static constexpr size_t kHighestLevel = 100;

  std::map<int, Hero> heroes;
  std::map<int, Monster> monsters;
  std::map<int, Skill> skills;
  std::map<int, Mission> missions;
  std::map<int, Chapter> chapters;
  std::map<int, std::vector<Drop>> drops;
  std::map<int, int> keys;                 // of each chest, the item that opens it
  std::vector<int> experienceForLevel;     // to pass level 1, 2, ...
  std::vector<QuickBattles> quickBattles;  // by VIP level
  std::vector<int> quickBattlePrices;      // of the first that is not free, the second, ...
};

// An empty row when the table has none for the id.
template <typename Row>
const Row& rowOf(const std::map<int, Row>& table, int id) {
  static const Row kNone{};
  const auto found = table.find(id);
  return found == table.end() ? kNone : found->second;
}

}  // namespace peer
