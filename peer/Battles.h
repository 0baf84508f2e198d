#pragma once

#include <span>
#include <utility>
#include <vector>

#include "peer/MissionRewards.h"
#include "peer/Playback.h"

// Battles against monsters, in all parts of the game. A *mission* describes one such battle: its monsters and its
// rewards.
namespace peer {

// --- Battles ---

// A battle against monsters: where it takes place, and what differs from the mission's row in the table.
struct Encounter {
  // The part of the game. Messages contain these numbers.
  enum Kind : uint8_t { Trial, Story, Valley, River, Dreamland, StoryBoss, NobleHouse };

  Kind kind = Story;
  int place = 0;    // number of the chapter, dungeon or stage
  int mission = 0;  // id in MissionBaseData

  // Strength of the monsters, in percent of what is usual at their level.
  int strength = 100;
  // A reward for a victory, in addition to those of the mission.
  Thing prize = {};
  // Bonuses for all heroes of the player, such as the powers that he has bought in the dreamland: a property, and its
  // increase in percent.
  std::vector<std::pair<Properties::Index, int>> powers = {};
};

// The result of a battle for the player.
struct FightOutcome {
  int stars = 0;  // 0 for a defeat
  MissionRewards rewards;
};

// Lets the player's lineup fight, and gives him the rewards of a victory. Sends him the record of the battle and
// everything that has changed. The interval until his next battle begins now.
FightOutcome fight(Session& session, const Encounter& encounter);

// Lets the role's lineup fight, without rewards and messages.
FoughtBattle simulateFight(const World& world, const Role& role, const Encounter& encounter, Random& random);

// --- Chapters of the story ---

// Returns the ids of the missions from which a chapter's idle battles are drawn. The boss's mission isn't one of them.
std::vector<int> missionsOf(const World& world, int chapter);

// Sends the chapter in which the role's idle battles take place, with its statistics. `chests` are the chests from the
// last battle.
void sendChapter(Session& session, std::span<const Chest> chests = {});
// Sends the highest open chapter, so that the client opens it, and then calls sendChapter(). The order matters, because
// clients continue the idle battles in the last chapter that they receive.
void sendStory(Session& session, std::span<const Chest> chests = {});

// The results of simulated idle battles in a chapter. They show whether the role's lineup is strong enough for it.
struct BattleForecast {
  static constexpr int kFights = 100;
  static constexpr int kMaxDefeats = 20;

  int defeats = 0;
  int experience = 0;  // from all victories together

  // Returns whether the heroes win often enough to fight in this chapter.
  bool isGoodEnough() const { return defeats <= kMaxDefeats; }
};
// Simulates 100 idle battles. Stops earlier if there are more than `maxDefeats` defeats.
BattleForecast forecastBattles(const World& world, const Role& role, int chapter,
                               int maxDefeats = BattleForecast::kFights);
// Returns whether the lineup would win often enough to fight in this chapter.
bool wouldWin(const World& world, const Role& role, int chapter);

// --- Settings and attempts ---

// The role's settings for battles, its attempts at bosses, and the progress of its idle battles.
struct StoryBattleState {
  static constexpr const char* kName = "battles";

  // The player's choices for found objects, as bits. Bits 0 to 3 mean that equipment of the qualities 1 to 4 is sold at
  // once, and bits 5 to 7 the same for wine, gems and books. Bit 4 means that chests stay closed.
  int settings = 0;

  // Number of attempts at bosses that the player has bought today.
  int bossesBought = 0;
  // Number of attempts among Role::bossAttempts that the player has bought or got for tickets. It can be too high,
  // because used attempts are only subtracted when a new day begins: see renewAttempts().
  uint32_t attemptsPaidFor = 0;

  // The highest chapter that was open when the player last chose a chapter for his idle battles. Afterwards, the
  // battles only move on by themselves to higher chapters than this one. The player has decided against all others.
  int newestWhenChosen = 0;

  // The old chapter of the idle battles if they have moved on after the last battle, and 0 otherwise. A client that
  // hasn't received the last battle yet still requests battles in the old chapter. Not saved.
  int previousChapter = 0;
  // The value of Role::lastBattle at the last login. As long as both are equal, the player hasn't fought since then.
  // Not saved.
  int64_t lastBattleAtLogin = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(StoryBattleState, settings, bossesBought, attemptsPaidFor,
                                              newestWhenChosen)
};

// Id of the item that gives the player another attempt at a chapter's boss.
constexpr uint16_t kBossTicket = 600;

// Gives the role attempts at bosses, for which it has already paid ingots or tickets. Sends the new number of attempts.
void addBossAttempts(Session& session, uint32_t paidAttempts);

}  // namespace peer
