#pragma once

#include <array>
#include <string>
#include <vector>

#include "peer/Reports.h"

// Rewards of battles against monsters.
namespace peer {

// The rewards of one or several battles. A handler adds those of each won battle, gives them to the role, and tells the
// player:
//
//   MissionRewards rewards;
//   win(world, role, mission, rewards);
//   pay(world, role, rewards);
//   sendGains(session, rewards.things);
//   report(session, rewards);
struct MissionRewards {
  // Whether found chests are opened at once with the player's keys. Set this only if a message with `chests` follows:
  // nothing else tells the player that he has lost keys.
  bool opensChests = false;

  // Found objects that the role has received already.
  std::vector<Gain> things;
  // Ids of found pieces of equipment. pay() decides which of them the role receives, and sells the others.
  std::vector<uint16_t> pieces;
  // Found chests, opened or not.
  std::vector<Chest> chests;

  // The number of pieces of equipment of one quality that were found, and the number that was sold at once.
  struct Tier {
    int found = 0;
    int sold = 0;
  };
  std::array<Tier, 5> equipment;  // by quality - 1

  // The day's bonus. The chance of each find is multiplied by it.
  int dropFactor = 1;

  uint32_t silver = 0;
  uint32_t experience = 0;
  bool hasLevelRisen = false;
};

// Adds the rewards of a won mission. The role receives all found objects except equipment.
void win(World& world, Role& role, int mission, MissionRewards& rewards);
// Gives the role the rest: silver, experience and equipment. Call this once, after all battles. The best pieces of
// equipment get the free places in the bag, and the others are sold. Bonuses of the day multiply the silver and the
// experience, also in `rewards`.
void pay(World& world, Role& role, MissionRewards& rewards);
// Tells the player about his new balances and his level, after pay(). His lead hero replaces skills by better copies
// that he has found.
void report(Session& session, const MissionRewards& rewards);

// Adds the rewards to the statistics of a chapter.
void keep(ChapterRecord& statistics, const MissionRewards& rewards);

// Returns the number of found items and heart methods, and their records, as reports of sweeps contain them. Other
// objects are left out, because these records don't say what kind of object they describe.
std::string thingList(const MissionRewards& rewards);

// The kinds of stages whose sweeps have a message for the result. The values are the sub ids of these messages.
enum class SweptStage : uint8_t { NobleHouse = 15, Trial = 18 };
// Sends the rewards and the result of a sweep.
void sendSweepResult(Session& session, SweptStage kind, int stage, const MissionRewards& rewards);

}  // namespace peer
