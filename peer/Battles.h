#pragma once

#include <array>
#include <string>
#include <utility>
#include <vector>

#include "peer/Playback.h"
#include "peer/Reports.h"

namespace peer {

// Fights against monsters, whatever area they belong to.

// What a fight is about. Clients know it again by these three.
struct Encounter {
  enum Kind : uint8_t { Trial, Story, Valley, River, Dreamland, StoryBoss, NobleHouse };

  Kind kind = Story;
  int place = 0;  // chapter, dungeon or stage
  int mission = 0;
  int strength = 100;  // percent of what the level of the monsters says
  Thing prize = {};    // that a victory brings besides
  // What the heroes have more of there, in percent.
  std::vector<std::pair<Properties::Index, int>> powers = {};
};

// What a role has settled for its battles, and used up today.
struct BattleRules {
  static constexpr const char* kName = "battles";
  // Finds that are sold at once: bits 0 to 3 equipment by quality, 5 to 7 wine, gems and books. With bit 4 chests stay
  // closed, and keys are kept.
  int settings = 0;
  int bossesBought = 0;          // today
  uint32_t attemptsPaidFor = 0;  // at bosses, of which some may be used
  int newestWhenChosen = 0;  // the last chapter that was open when the player chose his: he wanted none of the others
  // Nobody has to know these for long.
  int ledFrom = 0;              // the chapter that the last battle has led on from
  int64_t lastBeforeLogin = 0;  // when the last battle was that the session before has asked for
  NLOHMANN_DEFINE_TYPE_INTRUSIVE_WITH_DEFAULT(BattleRules, settings, bossesBought, attemptsPaidFor, newestWhenChosen)
};

constexpr uint16_t kBossTicket = 600;
void addBossAttempts(Session& session, uint32_t paidFor);

// What won battles bring.
struct MissionRewards {
  bool opensChests = false;      // where the player is told of them, and of the keys that they take
  std::vector<Gain> things;      // in the bag already
  std::vector<uint16_t> pieces;  // of equipment, which wait for a place there
  std::vector<Chest> chests;
  struct Tier {
    int found = 0, sold = 0;
  };
  std::array<Tier, 5> equipment;  // by quality
  int luck = 1;                   // so many times more was found than on other days
  uint32_t silver = 0;
  uint32_t experience = 0;
  bool risen = false;  // to another level
};

// The chapter in which the role fights, with the chests of the battle just over.
void sendChapter(Session& session, std::span<const Chest> chests = {});
// Before it the newest one: clients learn from it that it is open, and take the last that they hear of for the one in
// which the battles go on.
void sendStory(Session& session, std::span<const Chest> chests = {});

// Those of a chapter without its boss.
std::vector<int> missionsOf(const World& world, int chapter);

// A fight that nobody hears of.
Duel simulateFight(const World& world, const Role& role, const Encounter& encounter, Random& random);
// What the lineup would make of a hundred battles of a chapter, or of as many as it takes to lose more than `mostLost`.
struct Prospect {
  static constexpr int kFights = 100, kBearable = 20;  // defeats of who can live on them
  int lost = 0;
  int experience = 0;
  bool isBearable() const { return lost <= kBearable; }
};
Prospect prospect(const World& world, const Role& role, int chapter, int mostLost = Prospect::kFights);
// Whether it can live on them.
bool wouldWin(const World& world, const Role& role, int chapter);

// Adds the rewards of a mission, and puts what its monsters leave behind into the bag, but for equipment.
void win(World& world, Role& role, int mission, MissionRewards& rewards);
// When all is won: the best pieces of equipment get the places that the bag has left, and the others are sold. Gives
// the silver and the experience: in the player's first days several times as much, which the spoils then tell.
void pay(World& world, Role& role, MissionRewards& rewards);
// Counts them for the statistics of a chapter.
void keep(ChapterRecord& past, const MissionRewards& rewards);
// What there was in the sweep of a stage: the things, and then the result, which shows them.
enum class SweptStage : uint8_t { NobleHouse = 15, Trial = 18 };
void sendSweepResult(Session& session, SweptStage kind, int stage, const MissionRewards& rewards);
std::string thingList(
    const MissionRewards& rewards);  // items and methods, as in reports of sweeps: their ids have no kind
// Tells the player of the money and the level that he has now. His lead hero carries what he has found of better
// skills.
void report(Session& session, const MissionRewards& rewards);

// Lets the lineup fight, gives what a victory brings, and sends the player the record with all that has changed. The
// next battle of his chapter has to wait for its interval.
struct FightOutcome {
  int stars = 0;  // 0: lost
  MissionRewards rewards;
};
FightOutcome fight(Session& session, const Encounter& encounter);

}  // namespace peer
