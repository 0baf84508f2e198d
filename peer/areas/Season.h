#pragma once

#include <string>
#include <vector>

#include "peer/Shops.h"

// The season: a week of duels between the players of several servers. Here, the players of the other servers are bots.
namespace peer {

// The result of one of a player's duels.
struct SeasonDuelResult {
  std::string name;  // the opponent's name
  bool won = false;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(SeasonDuelResult, name, won)
};

constexpr uint32_t kSeasonDuelsPerDay = 5;

// A role's state in the season.
struct Season {
  static constexpr const char* kName = "season";

  // Number of the season to which the other fields belong. When a new one begins, they are reset, except the points.
  int64_t number = 1;
  bool joined = false;
  int group = 0;              // 1 to 5, or 0 before the role has joined
  uint32_t points = 0;        // currency of the season's shop
  uint32_t score = 0;         // decides the rank
  uint32_t levelRewards = 0;  // number of rewards that the player has received for his score

  // Today's duels.
  uint32_t fightsLeft = kSeasonDuelsPerDay;
  uint32_t changes = 0;  // number of times that the player has paid for another opponent

  uint32_t rival = 0;                    // role id of the next opponent, or 0 before the first duel
  bool isDue = false;                    // whether the duel against the next opponent is announced
  std::vector<SeasonDuelResult> fights;  // the latest first

  std::vector<Offer> offers;  // today's goods in the season's shop
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Season, number, joined, group, points, score, levelRewards, fightsLeft,
                                              changes, rival, isDue, fights, offers)
};

// Phase of the season. Players can join in each phase except Closed. In the phase SigningUp, they can't
// fight yet. It exists only if the option --season demands it.
enum class SeasonPhase { SigningUp, Duels, Closed };
SeasonPhase seasonPhase(const World& world);

// Returns a role's group, from 1 to 5. Roles compete only within their group.
int seasonGroup(const Role& role);

// Returns how many ingots the next change of the opponent costs.
uint32_t opponentPrice(const Season& season);

// Returns the number of the server on which a player or a bot plays.
uint32_t serverOf(const World& world, const Role& player);

// Columns of CrossPKReward: by how much a duel changes a player's score and points. This depends on his group, and on
// the score that he has before the duel.
namespace SeasonGradeColumn {
enum : size_t { Group = 1, Score = 2, WinScore = 4, WinPoints = 5, LoseScore = 6, LosePoints = 7 };
}
// Returns the row of CrossPKReward for a group and a score. Returns null if the table lacks the group.
const Row* findSeasonGrade(const World& world, int group, uint32_t score);

}  // namespace peer
