#pragma once

#include <array>
#include <string>
#include <vector>

#include "peer/Reports.h"

// Rewards of battles against monsters.
namespace peer {

// The rewards of one or several battles. A handler adds those of each won battle, gives them to the role, and sends
// them to the player:
//
//   MissionRewards rewards;
//   addMissionRewards(world, role, mission, rewards);
//   grantRewards(world, role, rewards);
//   sendGains(session, rewards.things);
//   sendRewardEffects(session, rewards);
struct MissionRewards {
  // Whether found chests are opened at once with the player's keys. Set this only if a message with `chests` follows,
  // because clients subtract the used keys when they receive this message.
  bool opensChests = false;

  // Found objects that the role has received already.
  std::vector<Gain> things;
  // Ids of found pieces of equipment that the role hasn't received yet. grantRewards() gives the role some of them, and
  // sells the others.
  std::vector<uint16_t> pendingPieces;
  // Found chests, opened and closed ones.
  std::vector<Chest> chests;

  // Numbers of pieces of equipment with a certain quality.
  struct Tier {
    int found = 0;  // found pieces, including sold ones
    int sold = 0;   // pieces that were sold at once
  };
  // The index is the quality - 1. The last element counts all pieces of the qualities 5 and 6.
  std::array<Tier, 5> equipmentTiers;

  // Factor by which the day's bonus for drops has multiplied the chance of each drop (see FirstDays.h).
  int dropFactor = 1;

  uint32_t silver = 0;
  uint32_t experience = 0;
  bool hasLevelRisen = false;
};

// Adds the rewards of a won mission to `rewards`. Equipment, silver and experience wait there for grantRewards(). All
// other objects are given to the role or sold at once.
void addMissionRewards(World& world, Role& role, int mission, MissionRewards& rewards);
// Gives the role the equipment, the silver and the experience. Call this only once, after all battles, so that the best
// pieces of equipment get the free slots in the bag. The other pieces are sold. Before the role gets the silver and the
// experience, the function multiplies both numbers in `rewards` by the day's bonuses.
void grantRewards(World& world, Role& role, MissionRewards& rewards);
// Sends the player's new balances and level. Call this after grantRewards(). The function also handles two effects of
// the rewards: if the player has found a higher level of a skill that his lead hero uses, the lead hero uses it from
// now on. And if the player has reached a new level, Area::onLevelUp is called.
void sendRewardEffects(Session& session, const MissionRewards& rewards);

// Adds the rewards to the statistics of a chapter.
void addToStatistics(ChapterRecord& statistics, const MissionRewards& rewards);

// Returns the list of found items and heart methods for the result of a sweep. Other objects are left out, because the
// records in this list don't contain the kind of an object.
std::string sweepRewardList(const MissionRewards& rewards);

// The kinds of stages whose sweeps have a message of their own for the result. The values are the sub ids of these
// messages.
enum class SweptStage : uint8_t { NobleHouse = 15, Trial = 18 };
// Sends the rewards and the result of a sweep.
void sendSweepResult(Session& session, SweptStage kind, int stage, const MissionRewards& rewards);

}  // namespace peer
