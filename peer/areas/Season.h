#pragma once

#include <string>
#include <vector>

#include "peer/Shops.h"

// The season: a week of duels between the players of several servers. On these test servers, bots play the other ones.
namespace peer {

struct SeasonDuelResult {
  std::string name;  // the opponent's name
  bool won = false;
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(SeasonDuelResult, name, won)
};

constexpr uint32_t kSeasonDuelsPerDay = 5;

// A role's own state in the season.
struct Season {
  static constexpr const char* kName = "season";

  // Number of the season to which all other values belong, except the points and the goods.
  int64_t number = 1;
  bool joined = false;
  int group = 0;              // 1 to 5; valid once the role has joined
  uint32_t points = 0;        // currency of the season's shop
  uint32_t score = 0;         // decides the rank
  uint32_t levelRewards = 0;  // number of rewards received for the score

  // Today's duels.
  uint32_t fightsLeft = kSeasonDuelsPerDay;
  uint32_t changes = 0;  // how often the player has paid for another opponent

  uint32_t rival = 0;                    // role id of the next opponent, or 0 before the first duel
  bool isDue = false;                    // whether the duel against him is announced, but not fought yet
  std::vector<SeasonDuelResult> fights;  // latest first

  std::vector<Offer> offers;  // today's goods in the season's shop
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(Season, number, joined, group, points, score, levelRewards, fightsLeft,
                                              changes, rival, isDue, fights, offers)
};

// What players can do in the season. By default, they can sign up and fight at the same time: only the option --season
// brings about the phase SigningUp.
enum class SeasonPhase { SigningUp, Duels, Closed };
SeasonPhase seasonPhase(const World& world);

// Returns the group of a role, from 1 to 5. Roles compete only within their group.
int seasonGroup(const Role& role);

// Returns the ingots that the player has to pay for another opponent.
uint32_t opponentPrice(const Season& season);

// Returns the number of a player's server.
uint32_t serverOf(const World& world, const Role& player);

// Columns of CrossPKReward: what a duel changes, by group and score.
namespace SeasonGradeColumn {
enum : size_t { Group = 1, Score = 2, WinScore = 4, WinPoints = 5, LoseScore = 6, LosePoints = 7 };
}
// Returns the row of CrossPKReward for a group and a score, or null for an unknown group.
const Row* findSeasonGrade(const World& world, int group, uint32_t score);

}  // namespace peer
