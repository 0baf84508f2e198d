#pragma once

#include <span>
#include <utility>
#include <vector>

#include "peer/MissionRewards.h"
#include "peer/Playback.h"

// Battles against monsters, in all parts of the game. A *mission* is one such battle, with its monsters and its
// rewards.
namespace peer {

// --- Battles ---

// A battle that the player fights.
struct Encounter {
  // Messages contain these numbers.
  enum Kind : uint8_t { Trial, Story, Valley, River, Dreamland, StoryBoss, NobleHouse };

  Kind kind = Story;
  int place = 0;    // chapter, dungeon or stage
  int mission = 0;  // id

  // Strength of the monsters, in percent of what is usual at their level.
  int strength = 100;
  // A reward for a victory, in addition to those of the mission.
  Thing prize = {};
  // Increases of the properties of all the player's heroes, in percent.
  std::vector<std::pair<Properties::Index, int>> powers = {};
};

// The result of a battle.
struct FightOutcome {
  int stars = 0;  // 0 for a defeat
  MissionRewards rewards;
};

// Lets the player's lineup fight, gives him the rewards of a victory, and sends him the record of the battle with all
// changes. From then on, the interval until his next battle runs.
FightOutcome fight(Session& session, const Encounter& encounter);

// Simulates a battle of the role's lineup. Nobody gets a reward or a message.
Duel simulateFight(const World& world, const Role& role, const Encounter& encounter, Random& random);

// --- Chapters of the story ---

// Returns the missions of a chapter's idle battles. The mission of its boss isn't one of them.
std::vector<int> missionsOf(const World& world, int chapter);

// Sends the chapter of the role's idle battles with its statistics, and the chests from the last battle.
void sendChapter(Session& session, std::span<const Chest> chests = {});
// Does the same, but sends the highest open chapter first, so that the client opens it. The order matters: clients
// continue the idle battles in the last chapter that they receive.
void sendStory(Session& session, std::span<const Chest> chests = {});

// An estimate of how the role's lineup would do in the idle battles of a chapter.
struct Prospect {
  static constexpr int kFights = 100;
  static constexpr int kMaxDefeats = 20;

  int defeats = 0;
  int experience = 0;  // from all victories together

  // Returns whether the heroes win often enough to continue in this chapter.
  bool isBearable() const { return defeats <= kMaxDefeats; }
};
// Simulates 100 idle battles. Stops earlier if there are more than `maxDefeats` defeats.
Prospect prospect(const World& world, const Role& role, int chapter, int maxDefeats = Prospect::kFights);
// Returns whether the lineup would win enough idle battles of the chapter.
bool wouldWin(const World& world, const Role& role, int chapter);

// --- Settings and attempts ---

// The role's settings for battles, and its attempts at bosses.
struct BattleRules {
  static constexpr const char* kName = "battles";

  // What happens to found objects. If a bit is set: bits 0 to 3 sell equipment of qualities 1 to 4 at once, bit 4 keeps
  // chests closed, and bits 5 to 7 sell wine, gems and books.
  int settings = 0;

  // Attempts at bosses that the player has bought today, and all bought ones that he may not have used yet.
  int bossesBought = 0;
  uint32_t attemptsPaidFor = 0;

  // The highest chapter that was open when the player last chose a chapter for his idle battles. The battles move on by
  // themselves only to higher chapters, because the player has decided against the others.
  int newestWhenChosen = 0;

  // The chapter from which the idle battles have moved on after the last one, or 0 if they haven't. It isn't saved.
  int ledFrom = 0;
  // The value of Role::lastBattle at the last login. It isn't saved.
  int64_t lastBeforeLogin = 0;

  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(BattleRules, settings, bossesBought, attemptsPaidFor, newestWhenChosen)
};

// Id of the item that gives the player another attempt at a chapter's boss.
constexpr uint16_t kBossTicket = 600;

// Gives the role attempts at bosses that it has paid for, and tells the client.
void addBossAttempts(Session& session, uint32_t paidFor);

}  // namespace peer
