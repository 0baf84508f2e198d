#pragma once

#include <string>
#include <vector>

#include "peer/Shops.h"

// The season: a week of duels between the players of several servers. The players of the other servers are bots.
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

  // Number of the season to which the other fields belong. When a new season begins, all of them except the points are
  // reset.
  int64_t number = 1;
  bool joined = false;
  int group = 0;              // 1 to 5, or 0 before the role has joined
  uint32_t points = 0;        // currency of the season's shop
  uint32_t score = 0;         // decides the rank
  uint32_t levelRewards = 0;  // number of rewards that the player has received for his score

  // Duels that the player can still fight today, and the number of times that he has paid today for another opponent.
  uint32_t fightsLeft = kSeasonDuelsPerDay;
  uint32_t changes = 0;

  // The next duel. It is first *announced*, so that the player sees his opponent, and then fought.
  uint32_t rival = 0;  // role id of the opponent, or 0 if none has been chosen yet
  bool isDue = false;  // true from the announcement to the fight

  std::vector<SeasonDuelResult> fights;  // the last duels, the latest first

  std::vector<Offer> offers;  // today's goods in the season's shop
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Season, number, joined, group, points, score, levelRewards, fightsLeft,
                                              changes, rival, isDue, fights, offers)
};

// Phase of the season. Players can join in the phases SigningUp and Duels, and fight only in the phase Duels. The phase
// SigningUp exists only if the option --season asks for it.
enum class SeasonPhase { SigningUp, Duels, Closed };
SeasonPhase seasonPhase(const World& world);

// Returns a role's group, from 1 to 5. Each group has its own ranking.
int seasonGroup(const Role& role);

// Returns how many ingots the player pays for another opponent. The price rises with each change on the same day.
uint32_t opponentPrice(const Season& season);

// Returns the number of the server on which a player or a bot plays.
uint32_t serverOf(const World& world, const Role& player);

// Columns of CrossPKReward. Each row is a *grade* of a group, which players reach with a certain score. The grade
// decides by how much a victory raises a player's score and points, and by how much a defeat lowers them.
namespace SeasonGradeColumn {
enum : size_t { Group = 1, Score = 2, WinScore = 4, WinPoints = 5, LoseScore = 6, LosePoints = 7 };
}
// Returns the highest grade of the group that players reach with this score, or null if the table lacks the group.
const Row* findSeasonGrade(const World& world, int group, uint32_t score);

}  // namespace peer
